#pragma once

#include "render/postprocess/post_process_volume.h"

namespace Draxen::PostProcessing
{

class PostProcessLayer;

/// Volumes of higher priority override those of lower. Any number in between is valid too.
enum class PostProcessPriority : int {
    GLOBAL = 0,
    WEATHER_SYSTEM = 5,
    CAMERA_EFFECT = 10,
    PARTICLE_EFFECT = 15,
    ANIMATION = 16,
    TIMELINE = 20,
    TOP_PRIOPRITY = 99,
    CAMERA_EDITOR_PRIOPRITY = 999,
};

/// Knows the enabled volumes and blends them into the layers. To request an effect:
///
///     volume = PostProcessManager::instance().QuickVolume(PostProcessPriority::WEATHER_SYSTEM);
///     volume->profile()->GetOrAddSettings<Vignette>()->intensity.Override(0.3f);
///     ...
///     RuntimeUtilities::DestroyVolume(volume, true, true);
class PostProcessManager
{
public:
    struct SettingsType {
        const Type* type;
        const PostProcessAttribute* attribute;
        Ref<PostProcessEffectSettings> defaults;
    };

    static PostProcessManager& instance();

    /// A new volume on a hidden object that outlives scenes. The caller owns it.
    Ref<PostProcessVolume> QuickVolume(PostProcessPriority priority,
                                       const std::vector<Ref<PostProcessEffectSettings>>& settings = {});

    void Register(PostProcessVolume* volume);
    void Unregister(PostProcessVolume* volume);
    void UpdateVolumeLayer(PostProcessVolume* volume);
    void SetLayerDirty() { sortNeeded = true; }

    void GetActiveVolumes(std::vector<Ref<PostProcessVolume>>& results, bool skipDisabled = true);  // appends, lowest first
    Ref<PostProcessVolume> GetLowestPriorityVolume() const;
    Ref<PostProcessVolume> GetHighestPriorityVolume() const;
    static bool IsVolumeRenderedByCamera(const PostProcessVolume*, const Camera*) { return true; }

    /// Resets the layer's settings to the defaults and lays the volumes over them.
    void UpdateSettings(PostProcessLayer& layer);

    const std::vector<SettingsType>& settingsTypes() const { return settingsTypes_; }  // by `effectIndex`
    void ReloadBaseTypes();
    void CleanBaseTypes();

private:
    PostProcessManager() { ReloadBaseTypes(); }

    const std::vector<Ref<PostProcessVolume>>& SortedVolumes();
    Ref<PostProcessVolume> FirstVolume(bool (*isBefore)(int, int)) const;

    std::vector<Ref<PostProcessVolume>> volumes;
    bool sortNeeded = true;
    std::vector<SettingsType> settingsTypes_;
};

}
