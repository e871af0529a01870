#include "host/particles/particle_renderer.h"

#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"

namespace host
{

Bounds ParticleRenderer::bounds() const
{
    if (!system) system = gameObject().GetComponent<ParticleSystem>();
    if (!system) return Renderer::bounds();
    return system->main.worldSpace ? system->bounds() : system->bounds().Placed(localToWorldMatrix());
}

void ParticleRenderer::Describe(TypeBuilder<ParticleRenderer>& t)
{
    t.Name("Host.ParticleRenderer").Base<Renderer>().RunsWhileEditing();
    t.Saved("mesh", &ParticleRenderer::shape);
    t.Saved("renderMode", &ParticleRenderer::renderMode);
    t.Saved("alignment", &ParticleRenderer::alignment);
    t.Saved("lengthScale", &ParticleRenderer::lengthScale);
    t.Saved("minParticleSize", &ParticleRenderer::minParticleSize);
    t.Saved("pivot", &ParticleRenderer::pivot);
    t.Saved("trailMaterial", &ParticleRenderer::trailMaterial);
}

static const Registered<ParticleRenderer> registered;

}
