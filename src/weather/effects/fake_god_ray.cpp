/*
 * Decides when the underwater shafts of light are on and passes the work to a FakeGodRayUpdater on
 * the same object. That updater is created the first time they are switched on; until then the
 * calls meant for it do nothing. It reads the look from this component through its back pointer,
 * while Update notices a change between quad and particles and has the shafts rebuilt.
 */
#include "weather/effects/fake_god_ray.h"

#include "app/app_facade.h"
#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "weather/effects/fake_god_ray_updater.h"
#include "weather/effects/lens_flare.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

void FakeGodRay::SetGodRayEnable(bool enable)
{
    const auto& quality = AppFacade::qualityManager;
    // Without a quality manager or a current quality the wish alone decides. Otherwise godRayOn_
    // can stay false although `enable` is true, and shafts that are showing get hidden.
    godRayOn_ = enable && (!quality || !quality->current || quality->current->sceneMat.underWaterParticlesOn);
    if (godRayOn_)
        InitGodRayRending();
    else if (updater)
        updater->DisableGodRayRending();
}

void FakeGodRay::InitGodRayRending()
{
    const Ref<LensFlare> flare = gameObject().GetComponent<LensFlare>();
    // Runs only while no layer is set, and the result stays in the field. If the flare ignores
    // mask 0b100, the shafts are sheltered by all layers but that one.
    if (raycastLayers == 0 && flare) raycastLayers = ~flare->ignoreLayer;

    if (!updater) updater = ComponentEx::GetOrAddComponent<FakeGodRayUpdater>(*this);
    // Must precede the call below, which may build the shafts and reads their look through this
    // pointer.
    updater->fakeGodRay = this;
    updater->InitGodRayRending();
}

void FakeGodRay::Update()
{
    if (Time::frameCount % 5 == 0 || !updater || updater->usesParticles == useParticleGodRay) return;
    // The old look is cleared while `usesParticles` still describes it, since that flag tells
    // ClearGodRay whether the material is the updater's own. Shafts that are off are rebuilt when
    // they are next switched on.
    updater->ClearGodRay();
    updater->usesParticles = useParticleGodRay;
    if (godRayOn_) updater->InitGodRayRending();
}

void FakeGodRay::OnDestroy()
{
    WeatherUtils::DestroyObject(updater);
}

void FakeGodRay::ReleaseResources()
{
    // Switching off first keeps Update from building new shafts after the clearing. The updater
    // itself stays, so they can be enabled again later.
    SetGodRayEnable(false);
    if (!updater) return;
    updater->ClearGodRay();
    updater->ReleaseUnderWaterParticles();
}

Ref<GameObject> FakeGodRay::GetGodRayGO() const
{
    return updater ? updater->godRay() : nullptr;
}

void FakeGodRay::SetGodRayVisiable(bool visible)
{
    // The exchange stores the new state and yields the old one, so a repeated call ends before any
    // renderers are collected.
    if (std::exchange(godRayVisiable_, visible) == visible || !GetGodRayGO()) return;
    std::vector<Ref<Renderer>> renderers;
    GetGodRayGO()->Collect(renderers, true);
    for (const Ref<Renderer>& renderer : renderers) renderer->SetEnabled(visible);
}

void FakeGodRay::SetScreenParticlePaths(const std::vector<std::string>& paths) const
{
    if (updater) updater->SetScreenParticlePaths(paths);
}

void FakeGodRay::OnEnterShelter() const
{
    if (updater) updater->OnEnterShelter();
}

void FakeGodRay::OnLeaveShelter() const
{
    if (updater) updater->OnLeaveShelter();
}

void FakeGodRay::Describe(TypeBuilder<FakeGodRay>& t)
{
    t.Name("Draxen.Weather.FakeGodRay").Base<Component>();
    t.Saved("useParticleGodRay", &FakeGodRay::useParticleGodRay);
    t.Saved("godRayWidth", &FakeGodRay::godRayWidth);
    t.Saved("godRayLength", &FakeGodRay::godRayLength);
    t.Saved("godRayDensityPerQuad", &FakeGodRay::godRayDensityPerQuad);
    t.Saved("godRayBrightness", &FakeGodRay::godRayBrightness);
    t.Saved("godRaySunColorAmount", &FakeGodRay::godRaySunColorAmount);
    t.Saved("godRayColor", &FakeGodRay::godRayColor);
    t.Saved("godRayMainTexture", &FakeGodRay::godRayMainTexture);
    t.Saved("godRayMaskTexture", &FakeGodRay::godRayMaskTexture);
    t.Saved("godRayDistortionSpeed", &FakeGodRay::godRayDistortionSpeed);
    t.Saved("godRayDistortion", &FakeGodRay::godRayDistortion);
    t.Saved("fadeMaxHeight", &FakeGodRay::fadeMaxHeight);
    t.Saved("fadeMinHeight", &FakeGodRay::fadeMinHeight);
    t.Saved("particleEmitterHoverOffset", &FakeGodRay::particleEmitterHoverOffset);
    t.Saved("particleEmitterHoverHeight", &FakeGodRay::particleEmitterHoverHeight);
    t.Saved("particleEmitterMaxHeight", &FakeGodRay::particleEmitterMaxHeight);
    t.Saved("particleEmitterRadius", &FakeGodRay::particleEmitterRadius);
    t.Saved("particlePivotY", &FakeGodRay::particlePivotY);
    t.Saved("raycastLayers", &FakeGodRay::raycastLayers);
}

static const Registered<FakeGodRay> registered;

}
