#pragma once

#include "app/base_manager.h"
#include "core/engine/current.h"

namespace Draxen::VolumetricLightmap
{

/// Loads the baked volumes of a scene that is not streamed, by the time of day. An empty file name is no data. Of several
/// with data of a kind, the last enabled one counts.
class VolumetricLightmapLoader : public DZ::Core::DZBehaviour
{
public:
    bool loadBaseVlm = true;  // and the shadow map
    std::string vlmDaytimeFile, vlmNighttimeFile, vsmFile;
    bool loadOverrideVlm = false;
    std::string vlmDaytimeOverrideFile, vlmNighttimeOverrideFile;

    // Set at the start for each file that is named; tools may switch them afterwards.
    bool enableVlmDaytime = false, enableVlmNighttime = false, enableVsm = false;
    bool enableVlmDaytimeOverride = false, enableVlmNighttimeOverride = false;

    virtual float tickInterval() const { return 1 / 30.0f; }

    static void Describe(TypeBuilder<VolumetricLightmapLoader>& t);

protected:
    void Start() override;
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

private:
    enum class Period : uint8_t { None, Day, Night };

    static Period WantedPeriod(bool hasDay, bool hasNight);
    void UpdateShadowMap();
    void UpdateBase();
    void UpdateOverride();

    inline static Current<VolumetricLightmapLoader> ofShadowMap, ofBase, ofOverride;

    float tickPassed = 0;
    bool isVsmLoaded = false;
    Period loadedBase = Period::None, loadedOverride = Period::None;
};

}
