/*
 * Creates an effect's instance when the amount first passes 0.001, then toggles it. Apply calls
 * the virtual PrepareParticleResources, so a subclass can gather its parts from the new instance
 * before Apply goes on. On release the subclass drops its references first, then the base tells
 * the listeners and destroys the instance.
 */
#include "weather/effects/particle_renderers.h"

#include "effects/components/effect_level_setting.h"
#include "host/assets/instantiate.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "weather/weather_const.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

void ParticleRendererBase::SetParticlePath(std::string_view path)
{
    if (path == particlePath_) return;
    // This also forgets a failed load, so the new path gets its own try.
    ReleaseParticleResources();
    particlePath_ = path;
}

bool ParticleRendererBase::Apply(float amount)
{
    const bool wasPlaying = std::exchange(isPlaying_, amount > 0.001f);
    if (isPlaying_) PrepareParticleResources();
    // An instance that was off and stays off isn't touched.
    if (particleObj && (isPlaying_ || wasPlaying)) particleObj->SetActive(isPlaying_);
    return isPlaying_;
}

bool ParticleRendererBase::PrepareParticleResources()
{
    // An existing instance gives false too, so subclasses do their setup once per instance.
    if (particleObj || resMissing || particlePath_.empty()) return false;
    const Ref<GameObject> prefab = WeatherUtils::TryLoadResources<GameObject>(particlePath_);
    resMissing = !prefab;
    if (resMissing) return false;

    particleObj = Instantiate(prefab.Get(), root.Get(), false);
    // The local pose is reset, so the effect sits exactly on its root whatever pose the template
    // has.
    particleObj->transform().SetLocalPosition(Vector3::Zero);
    particleObj->transform().SetLocalRotation(Quaternion::Identity);
    particleObj->transform().SetLocalScale(Vector3::One);
    particleObj->SetActive(isPlaying_);
    onResourcesLoaded.Raise(particleObj.Get());
    return true;
}

void ParticleRendererBase::ReleaseParticleResources()
{
    // Comes before the early return: after a failed load there is no instance, yet a release must
    // allow another try.
    resMissing = false;
    if (!particleObj) return;
    // Raised while the instance still exists, so that listeners can let go of its parts.
    onResourcesWillUnload.Raise(particleObj.Get());
    WeatherUtils::DestroyObject(particleObj);
    isPlaying_ = false;
}

bool WeatherParticleRenderer::Apply(float amount)
{
    if (!ParticleRendererBase::Apply(amount)) return false;
    for (const Ref<Renderer>& renderer : renderers) {
        if (const Ref<Material> material = WeatherUtils::GetRuntimeSharedMaterial(renderer.Get()))
            material->SetFloat(Ids::PARTICLE_ALPHA, amount);
    }
    return true;
}

bool WeatherParticleRenderer::PrepareParticleResources()
{
    if (!ParticleRendererBase::PrepareParticleResources()) return false;
    particleObj->Collect(renderers);
    effectLevelSetting = particleObj->InChildren<EffectLevel::EffectLevelSetting>();
    // The level may have been chosen before this instance existed. A later change of currentLevel
    // needs another call of this on each renderer.
    RefreshEffectLevel();
    return true;
}

void WeatherParticleRenderer::ReleaseParticleResources()
{
    effectLevelSetting = nullptr;
    renderers.clear();
    ParticleRendererBase::ReleaseParticleResources();
}

void WeatherParticleRenderer::RefreshEffectLevel() const
{
    if (effectLevelSetting) effectLevelSetting->Show(currentLevel);
}

void WeatherParticleRenderer::SetPosition(Vector3 position) const
{
    if (particleObj) particleObj->transform().SetPosition(position);
}

Vector3 WeatherParticleRenderer::GetPosition() const
{
    return particleObj ? particleObj->transform().position() : Vector3::Zero;
}

}
