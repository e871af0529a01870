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
    FindCamera();
}

/// Once for all; again when the next scene has brought another one.
void ParticleCustomizer::FindCamera() const
{
    if (useCamera || !pRenderer) return;
    if (const Ref<Camera> camera = Camera::Main()) useCamera = &camera->transform();
}

void ParticleCustomizer::Update()
{
    FindCamera();
    if (!pRenderer || !useCamera) return;
    const float distance = Vector3::Distance(useCamera->position(), transform().position());
    const bool isShown = distance <= maxDistance && distance >= std::min(minDistance, 1.0f);
    if (pRenderer->enabled() != isShown) pRenderer->SetEnabled(isShown);
}

void ParticleCustomizer::Describe(TypeBuilder<ParticleCustomizer>& t)
{
    t.Name("ParticleCustomize.ParticleCustomizer").Base<Component>();
    t.Saved("minDistance", &ParticleCustomizer::minDistance);
    t.Saved("maxDistance", &ParticleCustomizer::maxDistance);
}

static const Registered<ParticleCustomizer> registered;

}
