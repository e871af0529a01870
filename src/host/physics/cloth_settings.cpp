/*
 * Holds the one set of cloth settings and describes the small value types it is built from.
 * Callers reach the settings through current() and mostly write the fields directly. Two methods
 * guard lists that are addressed by number: one finds or appends a set of waves, the other grows
 * the curves to fit a type.
 */
#include "host/physics/cloth_settings.h"

#include "host/object/describe.h"

#include <algorithm>

namespace host
{

// Made at the first call and never destroyed, so references to it stay valid until the process
// ends.
ClothSettings& ClothSettings::current()
{
    static ClothSettings& settings = *new ClothSettings;
    return settings;
}

// The first set with the name wins. With `create`, a missing name is appended as an empty set:
// after two others it gets index 2.
int ClothSettings::GetTurbulenceWavesConfigIndexByName(std::string_view name, bool create)
{
    const auto found =
        std::find_if(turbulenceWaves.begin(), turbulenceWaves.end(), [&](const WaveSet& set) { return set.name == name; });
    if (found != turbulenceWaves.end()) return static_cast<int>(found - turbulenceWaves.begin());
    if (!create) return -1;
    turbulenceWaves.push_back({std::string(name), {}});
    return static_cast<int>(turbulenceWaves.size()) - 1;
}

void ClothSettings::SetWindVelocityTemplateCurve(int type, const AnimationCurve& curve)
{
    // Negative types count as 0. Of two curves, setting type 4 makes five, and types 2 and 3 hold
    // default curves until they are set.
    const size_t place = static_cast<size_t>(std::max(type, 0));
    if (place >= windVelocityTemplateCurves.size()) windVelocityTemplateCurves.resize(place + 1);
    windVelocityTemplateCurves[place] = curve;
}

void ColliderPriority::Describe(TypeBuilder<ColliderPriority>& t)
{
    t.Name("Host.ColliderPriority");
    t.Saved("boneName", &ColliderPriority::boneName);
    t.Saved("priority", &ColliderPriority::priority);
}

void ColliderPriorityGroup::Describe(TypeBuilder<ColliderPriorityGroup>& t)
{
    t.Name("Host.ColliderPriorityGroup");
    t.Saved("colliders", &ColliderPriorityGroup::colliders);
}

void WindTurbulenceWave::Describe(TypeBuilder<WindTurbulenceWave>& t)
{
    t.Name("Host.WindTurbulenceWave");
    t.Saved("direction", &WindTurbulenceWave::direction);
    t.Saved("amplitude", &WindTurbulenceWave::amplitude);
    t.Saved("frequency", &WindTurbulenceWave::frequency);
    t.Saved("speed", &WindTurbulenceWave::speed);
}

void WindVelocityTemplate::Describe(TypeBuilder<WindVelocityTemplate>& t)
{
    t.Name("Host.WindVelocityTemplate");
    t.Saved("name", &WindVelocityTemplate::name);
    t.Saved("velocity", &WindVelocityTemplate::velocity);
    t.Saved("duration", &WindVelocityTemplate::duration);
}

void ClothSettingsData::Describe(TypeBuilder<ClothSettingsData>& t)
{
    t.Name("Host.ClothSettingsData");
    t.Saved("values", &ClothSettingsData::values);
}

static const Registered<ColliderPriority, ColliderPriorityGroup, WindTurbulenceWave, WindVelocityTemplate, ClothSettingsData>
    registered;

}
