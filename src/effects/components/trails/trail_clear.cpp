/*
 * Compares the object's position with that of the frame before, and has the derived class clear
 * its trail or particles when the step was too long.
 */
#include "effects/components/trails/trail_clear.h"

#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/particles/particle_system.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void TrailClear::OnEnable()
{
    // Starts afresh, so a move made while this was disabled does not count as a jump.
    lastPos = transform().position();
}

void TrailClear::Update()
{
    const Vector3 position = transform().position();
    // The exchange stores the new position and hands back the old one for the comparison. A
    // `clipDistance` of 10 lets steps of up to 100 units pass.
    if (Vector3::Distance(position, std::exchange(lastPos, position)) > clipDistance * clipDistance) Clear();
}

void TrailRendererClear::Clear()
{
    if (const auto trail = gameObject().GetComponent<TrailRenderer>()) trail->Clear();
}

void ParticleSystemTrailClear::Clear()
{
    if (const auto particles = gameObject().GetComponent<ParticleSystem>()) particles->Clear();
}

void TrailRendererClear::Describe(TypeBuilder<TrailRendererClear>& t)
{
    // The common base has no description of its own, so both classes name `Component` here and
    // save the inherited distance themselves.
    t.Name("TrailRendererClear").Base<Component>();
    t.Saved("clipDistance", &TrailRendererClear::clipDistance);
}

void ParticleSystemTrailClear::Describe(TypeBuilder<ParticleSystemTrailClear>& t)
{
    t.Name("ParticleSystemTrailClear").Base<Component>();
    t.Saved("clipDistance", &ParticleSystemTrailClear::clipDistance);
}

static const Registered<TrailRendererClear, ParticleSystemTrailClear> registered;

}
