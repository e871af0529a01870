/*
 * Keeps the list of registered volumes and blends them into a layer's settings. Volumes come and
 * go through Register and Unregister; a change that may upset the order only sets sortNeeded, and
 * SortedVolumes sorts at the next read. UpdateSettings puts a layer back to the default objects
 * made by ReloadBaseTypes, then lays the enabled volumes over them from the lowest priority up.
 * QuickVolume builds a volume with a profile of its own for code that requests an effect.
 */
#include "render/postprocess/post_process_manager.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/scene/game_object.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/runtime_utilities.h"

#include <algorithm>

namespace Draxen::PostProcessing
{

PostProcessManager& PostProcessManager::instance()
{
    // Allocated and never deleted, so volumes can still unregister while static objects are torn
    // down at exit.
    static PostProcessManager& manager = *new PostProcessManager;
    return manager;
}

void PostProcessManager::ReloadBaseTypes()
{
    // The old entries go first, or a second call would list each type twice. The new ones follow
    // the order of GetAllEffectTypes, which makes the position in the list the effect index.
    CleanBaseTypes();
    for (const Type* type : RuntimeUtilities::GetAllEffectTypes()) {
        const Ref<PostProcessEffectSettings> defaults = type->Built().Create().As<PostProcessEffectSettings>();
        defaults->SetAllOverridesTo(true);
        settingsTypes_.push_back({type, type->Attribute<PostProcessAttribute>(), defaults});
    }
}

void PostProcessManager::CleanBaseTypes()
{
    for (const SettingsType& type : settingsTypes_) DestroyLater(type.defaults.Get());
    settingsTypes_.clear();
}

Ref<PostProcessVolume> PostProcessManager::QuickVolume(PostProcessPriority priority,
                                                       const std::vector<Ref<PostProcessEffectSettings>>& settings)
{
    const Ref<GameObject> object = GameObject::Create(Format("{0}", priority));
    object->hideFlags = HideFlags::HiddenAndNotSaved;
    const Ref<PostProcessVolume> volume = object->AddComponent<PostProcessVolume>();
    volume->priority = static_cast<int>(priority);
    const Ref<PostProcessProfile> profile = volume->profile();
    // The effects go in as they are, not as copies, so destroying the profile with its effects
    // destroys the objects that were passed in. Two of one class make AddSettings throw.
    for (const Ref<PostProcessEffectSettings>& effect : settings) profile->AddSettings(effect);
    return volume;
}

void PostProcessManager::Register(PostProcessVolume* volume)
{
    volumes.push_back(volume);
    sortNeeded = true;
}

void PostProcessManager::Unregister(PostProcessVolume* volume)
{
    std::erase(volumes, Ref<PostProcessVolume>(volume));
}

void PostProcessManager::UpdateVolumeLayer(PostProcessVolume* volume)
{
    // Registering again moves the volume to the end of the list, so the stable sort leaves it last
    // among those of equal priority.
    Unregister(volume);
    Register(volume);
}

const std::vector<Ref<PostProcessVolume>>& PostProcessManager::SortedVolumes()
{
    // Null references must go before the sort, which reads the priority through each one.
    // Priorities 10, 0, 10 become 0, 10, 10, with the two tens still in their order of
    // registration.
    std::erase(volumes, nullptr);
    if (std::exchange(sortNeeded, false))
        std::ranges::stable_sort(volumes, {}, [](const Ref<PostProcessVolume>& volume) { return volume->priority; });
    return volumes;
}

void PostProcessManager::GetActiveVolumes(std::vector<Ref<PostProcessVolume>>& results, bool skipDisabled)
{
    for (const Ref<PostProcessVolume>& volume : SortedVolumes()) {
        if (volume->profileRef() && (!skipDisabled || volume->enabled())) results.push_back(volume);
    }
}

// Being const, it can neither sort nor drop null entries, so it scans the list in whatever order
// it has and skips them. With the strict comparisons passed in, the earliest of equals wins; the
// result is null when there is no volume.
Ref<PostProcessVolume> PostProcessManager::FirstVolume(bool (*isBefore)(int, int)) const
{
    Ref<PostProcessVolume> first;
    for (const Ref<PostProcessVolume>& volume : volumes) {
        if (volume && (!first || isBefore(volume->priority, first->priority))) first = volume;
    }
    return first;
}

Ref<PostProcessVolume> PostProcessManager::GetLowestPriorityVolume() const
{
    return FirstVolume([](int a, int b) { return a < b; });
}

Ref<PostProcessVolume> PostProcessManager::GetHighestPriorityVolume() const
{
    return FirstVolume([](int a, int b) { return a > b; });
}

void PostProcessManager::UpdateSettings(PostProcessLayer& layer)
{
    // Without this reset, values from a volume that has since gone would stay in the layer. Both
    // parameter lists come from settings of the same effect, so index i means the same parameter
    // in each.
    for (const SettingsType& type : settingsTypes_) {
        const auto defaults = type.defaults->parameters();
        const auto own = layer.BundleOf(*type.defaults).settings->parameters();
        for (size_t i = 0; i < own.size(); ++i) own[i]->SetValue(*defaults[i]);
    }
    // Where volumes at 5 and 10 override the same parameter, the one at 10 is laid later and wins.
    for (const Ref<PostProcessVolume>& volume : SortedVolumes()) {
        const Ref<PostProcessProfile> profile = volume->profileRef();
        if (profile && volume->enabled()) layer.OverrideSettings(profile->settings, 1);
    }
}

void Describe(TypeBuilder<PostProcessPriority>& t)
{
    using enum PostProcessPriority;
    t.Name("Host.PostProcessing.PostProcessPriority");
    t.Constant("GLOBAL", GLOBAL);
    t.Constant("WEATHER_SYSTEM", WEATHER_SYSTEM);
    t.Constant("CAMERA_EFFECT", CAMERA_EFFECT);
    t.Constant("PARTICLE_EFFECT", PARTICLE_EFFECT);
    t.Constant("ANIMATION", ANIMATION);
    t.Constant("TIMELINE", TIMELINE);
    t.Constant("TOP_PRIOPRITY", TOP_PRIOPRITY);
    t.Constant("CAMERA_EDITOR_PRIOPRITY", CAMERA_EDITOR_PRIOPRITY);
}

static const Registered<PostProcessPriority> registered;

}
