/*
 * Decides by polling which baked files the shared runtime should hold. OnEnable enters the
 * component for each kind it has files for, Start turns the names into switches, and Update, by
 * default about 30 times a second, lets the component that counts for a kind compare what it wants
 * with what it last asked for. Only a difference reaches the runtime. OnDisable hands each kind to
 * the component that counts next.
 */
#include "render/environment/lightmap/volumetric_lightmap_loader.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "weather/weather_context.h"

namespace Draxen::VolumetricLightmap
{

using Runtime = VolumetricLightmapRuntime;

void VolumetricLightmapLoader::OnEnable()
{
    if (loadBaseVlm && !vsmFile.empty()) ofShadowMap.Join(this);
    if (loadBaseVlm && !(vlmDaytimeFile.empty() && vlmNighttimeFile.empty())) ofBase.Join(this);
    if (loadOverrideVlm && !(vlmDaytimeOverrideFile.empty() && vlmNighttimeOverrideFile.empty())) ofOverride.Join(this);
}

void VolumetricLightmapLoader::Start()
{
    enableVlmDaytime = !vlmDaytimeFile.empty();
    enableVlmNighttime = !vlmNighttimeFile.empty();
    enableVsm = !vsmFile.empty();
    enableVlmDaytimeOverride = !vlmDaytimeOverrideFile.empty();
    enableVlmNighttimeOverride = !vlmNighttimeOverrideFile.empty();
}

void VolumetricLightmapLoader::Update()
{
    tickPassed += Time::deltaTime;
    if (tickPassed < tickInterval()) return;
    // Time left over is dropped, not carried on: at 10 ms a frame the fourth frame passes the
    // default 33.3 ms, and the next wait starts from 0.
    tickPassed = 0;
    if (ofShadowMap.Get() == this) UpdateShadowMap();
    if (ofBase.Get() == this) UpdateBase();
    if (ofOverride.Get() == this) UpdateOverride();
}

VolumetricLightmapLoader::Period VolumetricLightmapLoader::WantedPeriod(bool hasDay, bool hasNight)
{
    // Neither period stands in for the other: at 0.7 with only a day file the answer is None, and
    // the callers unload.
    if (Weather::WeatherContext::nightLightmap > 0.5f) return hasNight ? Period::Night : Period::None;
    return hasDay ? Period::Day : Period::None;
}

void VolumetricLightmapLoader::UpdateShadowMap()
{
    // The new state is noted before the load, so a file that fails is not requested again at every
    // tick.
    if (std::exchange(isVsmLoaded, enableVsm) == enableVsm) return;
    if (enableVsm)
        Runtime::instance().LoadVsmData(vsmFile);
    else
        Runtime::instance().UnloadVsmData();
}

void VolumetricLightmapLoader::UpdateBase()
{
    const Period wanted = WantedPeriod(enableVlmDaytime, enableVlmNighttime);
    if (std::exchange(loadedBase, wanted) == wanted) return;
    if (wanted == Period::None) return Runtime::instance().UnloadVlmData();
    Runtime::instance().LoadVlmData(wanted == Period::Day ? vlmDaytimeFile : vlmNighttimeFile);
}

void VolumetricLightmapLoader::UpdateOverride()
{
    const Period wanted = WantedPeriod(enableVlmDaytimeOverride, enableVlmNighttimeOverride);
    if (std::exchange(loadedOverride, wanted) == wanted) return;
    if (wanted == Period::None) return Runtime::instance().UnloadVlmOverrideData();
    Runtime::instance().LoadVlmOverrideData(wanted == Period::Day ? vlmDaytimeOverrideFile : vlmNighttimeOverrideFile);
}

void VolumetricLightmapLoader::OnDisable()
{
    isVsmLoaded = false;
    loadedBase = loadedOverride = Period::None;
    const bool hadShadowMap = ofShadowMap.Leave(this), hadBase = ofBase.Leave(this), hadOverride = ofOverride.Leave(this);
    if (!Runtime::ready()) return;  // while the game ends it may have gone first, and is not made again
    // Whoever counts now loads his own at his next update.
    if (hadShadowMap) {
        // Unloading also clears the name the runtime remembers; otherwise it would take the next
        // component's request for the same file as a repeat and not load it.
        Runtime::instance().UnloadVsmData();
        // The next component may still note a load from an earlier time when it counted; once
        // cleared, the note differs from its wish and Update loads again.
        if (ofShadowMap) ofShadowMap->isVsmLoaded = false;
    }
    if (hadBase) {
        Runtime::instance().UnloadVlmData();
        if (ofBase) ofBase->loadedBase = Period::None;
    }
    if (hadOverride) {
        Runtime::instance().UnloadVlmOverrideData();
        if (ofOverride) ofOverride->loadedOverride = Period::None;
    }
}

void VolumetricLightmapLoader::Describe(TypeBuilder<VolumetricLightmapLoader>& t)
{
    using Self = VolumetricLightmapLoader;
    t.Name("Draxen.VolumetricLightmap.VolumetricLightmapLoader").Base<DZBehaviour>();
    t.Saved("loadBaseVlm", &Self::loadBaseVlm);
    t.Saved("vlmDaytimeFile", &Self::vlmDaytimeFile);
    t.Saved("vlmNighttimeFile", &Self::vlmNighttimeFile);
    t.Saved("vsmFile", &Self::vsmFile);
    t.Saved("loadOverrideVlm", &Self::loadOverrideVlm);
    t.Saved("vlmDaytimeOverrideFile", &Self::vlmDaytimeOverrideFile);
    t.Saved("vlmNighttimeOverrideFile", &Self::vlmNighttimeOverrideFile);
}

static const Registered<VolumetricLightmapLoader> registered;

}
