#include "render/environment/lightmap/volumetric_lightmap_loader.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "weather/weather_context.h"

namespace Draxen::VolumetricLightmap
{

using Runtime = VolumetricLightmapRuntime;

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
    tickPassed = 0;
    if (Counts(&VolumetricLightmapLoader::HasBase))
        UpdateBase();
    else
        isVsmLoaded = false, loadedBase = Period::None;
    if (Counts(&VolumetricLightmapLoader::HasOverride))
        UpdateOverride();
    else
        loadedOverride = Period::None;
}

bool VolumetricLightmapLoader::HasBase() const
{
    return loadBaseVlm && !(vlmDaytimeFile.empty() && vlmNighttimeFile.empty() && vsmFile.empty());
}

bool VolumetricLightmapLoader::HasOverride() const
{
    return loadOverrideVlm && !(vlmDaytimeOverrideFile.empty() && vlmNighttimeOverrideFile.empty());
}

bool VolumetricLightmapLoader::Counts(bool (VolumetricLightmapLoader::*has)() const) const
{
    const auto last =
        std::find_if(enabledOnes.rbegin(), enabledOnes.rend(), [&](const auto& one) { return one && (*one.*has)(); });
    return last != enabledOnes.rend() && last->Get() == this;
}

VolumetricLightmapLoader::Period VolumetricLightmapLoader::WantedPeriod(bool hasDay, bool hasNight)
{
    if (Weather::WeatherContext::nightLightmap > 0.5f) return hasNight ? Period::Night : Period::None;
    return hasDay ? Period::Day : Period::None;
}

void VolumetricLightmapLoader::UpdateBase()
{
    if (std::exchange(isVsmLoaded, enableVsm) != enableVsm) {
        if (enableVsm)
            Runtime::instance().LoadVsmData(vsmFile);
        else
            Runtime::instance().UnloadVsmData();
    }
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
    const bool hadBase = Counts(&VolumetricLightmapLoader::HasBase), hadOverride = Counts(&VolumetricLightmapLoader::HasOverride);
    std::erase(enabledOnes, this);
    isVsmLoaded = false;
    loadedBase = loadedOverride = Period::None;
    if (!Runtime::ready()) return;  // while the game ends it may have gone first, and is not made again
    if (hadBase) {
        Runtime::instance().UnloadVsmData();
        Runtime::instance().UnloadVlmData();
    }
    if (hadOverride) Runtime::instance().UnloadVlmOverrideData();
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
