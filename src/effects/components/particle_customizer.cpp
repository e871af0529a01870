/*
 * Each frame this measures how far its object is from the main camera and leaves the renderer out
 * while that distance is outside a band. The camera reference is static, so one instance finds it
 * for all.
 */
#include "effects/components/particle_customizer.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace ParticleCustomize
{

void ParticleCustomizer::Start()
{
    pRenderer = gameObject().GetComponent<Renderer>();
}

void ParticleCustomizer::Update()
{
    if (!useCamera && Camera::Main()) useCamera = &Camera::Main()->transform();  // again when the next scene has another one
    if (!pRenderer || !useCamera) return;
    const float distance = Vector3::Distance(useCamera->position(), transform().position());
    // With the defaults 5 and 60 the near limit is min(5, 1) = 1, so distances from 1 to 60 are
    // shown, both ends included.
    pRenderer->LeaveOut(Renderer::OutOfRange, distance > maxDistance || distance < std::min(minDistance, 1.0f));
}

void ParticleCustomizer::Describe(TypeBuilder<ParticleCustomizer>& t)
{
    t.Name("ParticleCustomize.ParticleCustomizer").Base<Component>();
    t.Saved("minDistance", &ParticleCustomizer::minDistance);
    t.Saved("maxDistance", &ParticleCustomizer::maxDistance);
}

static const Registered<ParticleCustomizer> registered;

}
