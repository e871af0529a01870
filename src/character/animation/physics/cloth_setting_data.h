#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/physics/cloth_settings.h"

namespace Draxen::ClothPhysic
{

struct WindTurbulenceWavesConfig {
    std::string name;
    std::vector<WindTurbulenceWave> waves;

    static void Describe(TypeBuilder<WindTurbulenceWavesConfig>& t);
};

struct WindVelocityTemplateCurves {
    std::vector<AnimationCurve> curves;  // by template type

    static void Describe(TypeBuilder<WindVelocityTemplateCurves>& t);
};

/// The game's tuning of the host's cloth and wind simulation.
class ClothSettingData : public DataAsset, public ClothSettings
{
public:
    std::vector<WindTurbulenceWavesConfig> waveConfigs;
    WindVelocityTemplateCurves windTemplateCurves;
    std::vector<ColliderPriority> colliderPriorityCache;
    uint64_t forceDisabledBuiltinKernelMask = 1;

    void SaveToEngine() const;  // throws when there are fewer priority groups than names
    void LoadFromEngine();      // for authoring

    static void Describe(TypeBuilder<ClothSettingData>& t);

private:
    void SavePriorityGroups(ClothSettings& settings) const;
};

}
