#include "host/physics/cloth_settings.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

ClothSettings& ClothSettings::current()
{
    static ClothSettings& settings = *new ClothSettings;
    return settings;
}

void ClothSettings::AddColliderPriorityGroup()
{
    colliderPriorityGroups.emplace_back();
    colliderPriorityGroupNames.emplace_back();
}

void ClothSettings::RemoveColliderPriorityGroupByIndex(int index)
{
    if (index < 0 || static_cast<size_t>(index) >= colliderPriorityGroups.size()) return;
    colliderPriorityGroups.erase(colliderPriorityGroups.begin() + index);
    colliderPriorityGroupNames.erase(colliderPriorityGroupNames.begin() + index);
}

int ClothSettings::GetTurbulenceWavesConfigIndexByName(std::string_view name, bool create)
{
    const auto found =
        std::find_if(turbulenceWaves.begin(), turbulenceWaves.end(), [&](const WaveSet& set) { return set.name == name; });
    if (found != turbulenceWaves.end()) return static_cast<int>(found - turbulenceWaves.begin());
    if (!create) return -1;
    turbulenceWaves.push_back({std::string(name), {}});
    return static_cast<int>(turbulenceWaves.size()) - 1;
}

void ClothSettings::PriorityGroup::Describe(TypeBuilder<PriorityGroup>& t)
{
    t.Name("Host.ClothPriorityGroup");
    t.Saved("boneNames", &PriorityGroup::boneNames);
    t.Saved("priorities", &PriorityGroup::priorities);
}

void ClothSettings::Wave::Describe(TypeBuilder<Wave>& t)
{
    t.Name("Host.ClothWave");
    t.Saved("direction", &Wave::direction);
    t.Saved("amplitude", &Wave::amplitude);
    t.Saved("frequency", &Wave::frequency);
    t.Saved("speed", &Wave::speed);
}

void ClothSettings::WindTemplate::Describe(TypeBuilder<WindTemplate>& t)
{
    t.Name("Host.ClothWindTemplate");
    t.Saved("name", &WindTemplate::name);
    t.Saved("velocity", &WindTemplate::velocity);
    t.Saved("duration", &WindTemplate::duration);
}

static const Registered<ClothSettings::PriorityGroup, ClothSettings::Wave, ClothSettings::WindTemplate> registered;

}
