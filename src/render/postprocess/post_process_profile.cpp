/*
 * Edits the list of effect settings in a profile and keeps it to one object per class. Both ways
 * of adding pass through CheckIsNew, and adding or removing marks the profile as dirty. Lookups
 * here go through the predicate from IsOf.
 */
#include "render/postprocess/post_process_profile.h"

#include "host/object/describe.h"
#include "host/object/hide_flags.h"

#include <algorithm>

namespace Draxen::PostProcessing
{

// Matches the exact class, so settings of a derived class count as another effect, and null
// entries never match. The predicate refers to the type and must not outlive it.
static auto IsOf(const Type& type)
{
    return [&type](const Ref<PostProcessEffectSettings>& effect) { return effect && effect->Class() == &type; };
}

void PostProcessProfile::OnEnable()
{
    std::erase(settings, nullptr);
}

void PostProcessProfile::CheckIsNew(const Type& type) const
{
    if (HasSettings(type)) throw std::logic_error("Effect already exists in the stack");
}

Ref<PostProcessEffectSettings> PostProcessProfile::AddSettings(const Type& type)
{
    // Checked before anything is created, so a duplicate leaves no stray object behind. The
    // overload called at the end checks again for effects that come from outside.
    CheckIsNew(type);
    const Ref<PostProcessEffectSettings> effect = type.Create().As<PostProcessEffectSettings>();
    effect->hideFlags = HideFlags::NotListed | HideFlags::NotInspected;
    effect->name = type.ShortName();
    effect->enabled.value = true;
    return AddSettings(effect);
}

Ref<PostProcessEffectSettings> PostProcessProfile::AddSettings(Ref<PostProcessEffectSettings> effect)
{
    // The effect is dereferenced here and so must not be null.
    CheckIsNew(*effect->Class());
    settings.push_back(effect);
    isDirty = true;
    return effect;
}

void PostProcessProfile::RemoveSettings(const Type& type)
{
    const auto found = std::ranges::find_if(settings, IsOf(type));
    if (found == settings.end()) throw std::logic_error("Effect doesn't exist in the profile");
    // Only the profile's reference goes; the settings object itself is not destroyed here.
    settings.erase(found);
    isDirty = true;
}

bool PostProcessProfile::HasSettings(const Type& type) const
{
    return std::ranges::any_of(settings, IsOf(type));
}

void PostProcessProfile::Describe(TypeBuilder<PostProcessProfile>& t)
{
    t.Name("Host.PostProcessing.PostProcessProfile").Base<DataAsset>();
    t.Saved("settings", &PostProcessProfile::settings);
}

static const Registered<PostProcessProfile> registered;

}
