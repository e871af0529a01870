/*
 * Finds the parameters of a settings object through its class description, so that they can be
 * walked over without knowing the class. `OnEnable` fills the list; until it has run,
 * `SetAllOverridesTo` changes nothing and `GetHash` returns 17.
 */
#include "render/postprocess/settings/post_process_effect_settings.h"

#include "host/object/describe.h"
#include "render/postprocess/runtime_utilities.h"

#include <unordered_map>

namespace Draxen::PostProcessing
{

static const std::vector<const Member*>& ParameterMembers(PostProcessEffectSettings& settings)
{
    // Never freed, so it can still be used while other statics are destroyed at exit. References
    // to its entries stay valid when the map grows.
    static auto& byType = *new std::unordered_map<const Type*, std::vector<const Member*>>;
    const auto [entry, isNew] = byType.try_emplace(settings.Class());
    if (isNew) {
        for (const Member* member : settings.Class()->members()) {
            if (member->In<ParameterBase>(&settings)) entry->second.push_back(member);
        }
    }
    return entry->second;
}

void PostProcessEffectSettings::OnEnable()
{
    // Without this a second `OnEnable` would list each parameter twice.
    parameters_.clear();
    for (const Member* member : ParameterMembers(*this)) parameters_.push_back(static_cast<ParameterBase*>(member->In(this)));
    effectIndex_ = RuntimeUtilities::EffectIndexOf(*Class());
}

void PostProcessEffectSettings::SetAllOverridesTo(bool state, bool excludeEnabled)
{
    for (ParameterBase* parameter : parameters_) {
        // The list holds pointers into this object, so `enabled` is recognised by its address.
        if (!excludeEnabled || parameter != &enabled) parameter->overrideState = state;
    }
}

uint32_t PostProcessEffectSettings::GetHash() const
{
    uint32_t hash = 17;
    // The order of the parameters counts. `active` is no parameter and has no effect on the hash.
    for (const ParameterBase* parameter : parameters_) hash = hash * 23 + parameter->GetHash();
    return hash;
}

void PostProcessEffectSettings::Describe(TypeBuilder<PostProcessEffectSettings>& t)
{
    t.Name("Host.PostProcessing.PostProcessEffectSettings").Base<DataAsset>();
    t.Saved("active", &PostProcessEffectSettings::active);
    t.Saved("enabled", &PostProcessEffectSettings::enabled);
}

static const Registered<PostProcessEffectSettings> registered;

}
