/*
 * Keeps curves by name in two parallel lists, where a name and its curve share an index. Lookups
 * go through one linear search that yields the list's size for an unknown name, and the callers
 * turn that into an append, a no-op or an exception. Loaded lists are checked on enabling, because
 * the other methods use one index for both.
 */
#include "effects/components/particle_effect_data.h"

#include "core/text.h"
#include "host/object/describe.h"

#include <algorithm>

namespace Draxen::ParticleEffect
{

void ParticleEffectData::OnEnable()
{
    // Both lists are emptied before the throw, so a refused asset holds no curves instead of
    // mismatched ones.
    const auto refuse = [this](const std::string& why) {
        animCurves = {};
        throw std::invalid_argument(why);
    };
    const auto& [keys, values] = animCurves;
    if (keys.size() != values.size()) {
        refuse(
            Format("there are {0} keys and {1} values after deserialization. Make sure that both key and value types are "
                   "serializable.",
                   keys.size(), values.size()));
    }
    for (size_t i = 0; i < keys.size(); ++i) {
        // The search returns the first match, so a repeated key shows up at an earlier index: in
        // a, b, a the third key gives 0, not 2.
        if (PlaceOf(keys[i]) != i) refuse("An item with the same key has already been added. Key: " + keys[i]);
    }
}

size_t ParticleEffectData::PlaceOf(std::string_view ID) const
{
    return static_cast<size_t>(std::ranges::find(animCurves.keys, ID) - animCurves.keys.begin());
}

void ParticleEffectData::RegisterCurve(std::string_view ID, AnimationCurve value)
{
    const size_t place = PlaceOf(ID);
    // Both lists grow together, so the assignment below serves new and known names alike.
    if (place == animCurves.keys.size()) {
        animCurves.keys.emplace_back(ID);
        animCurves.values.emplace_back();
    }
    animCurves.values[place] = std::move(value);
}

void ParticleEffectData::UnRegister(std::string_view ID)
{
    const auto place = static_cast<ptrdiff_t>(PlaceOf(ID));
    if (place == std::ssize(animCurves.keys)) return;
    animCurves.keys.erase(animCurves.keys.begin() + place);
    animCurves.values.erase(animCurves.values.begin() + place);
}

const AnimationCurve& ParticleEffectData::GetCurve(std::string_view ID) const
{
    return animCurves.values.at(PlaceOf(ID));
}

void ParticleEffectData::DicStringAndCurve::Describe(TypeBuilder<DicStringAndCurve>& t)
{
    t.Name("Draxen.ParticleEffect.ParticleEffectData.DicStringAndCurve");
    t.Saved("keys", &DicStringAndCurve::keys);
    t.Saved("values", &DicStringAndCurve::values);
}

void ParticleEffectData::Describe(TypeBuilder<ParticleEffectData>& t)
{
    t.Name("Draxen.ParticleEffect.ParticleEffectData").Base<DataAsset>();
    t.Saved("animCurves", &ParticleEffectData::animCurves);
}

static const Registered<ParticleEffectData::DicStringAndCurve, ParticleEffectData> registered;

}
