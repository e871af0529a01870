#pragma once

#include "character/animation/manager/clip_ref_cache.h"
#include "character/animation/manager/controller_data_cache.h"

namespace DZ::Animations
{
struct ClipSource;
}

namespace Draxen::Manager
{

class PlayableManager;

/// Controllers and clips that are loaded before a model asks for them, and held until they are removed. All loads happen
/// within the call; a second preload of a path and a removal without one do nothing.
class AnimationPreloads
{
public:
    AnimationPreloads(PlayableManager& manager, ControllerDataCache& data) : manager(manager), data(data) {}

    void PreloadCtrl(std::string_view ctrlPath);  // with all its clips
    void RemovePreloadCtrl(std::string_view ctrlPath);
    void PreloadCtrlSkills(std::string_view ctrlPath);  // with the clips of its second layer
    void RemovePreloadCtrlSkills(std::string_view ctrlPath);
    void PreloadAnimatorCtrl(std::string_view ctrlPath);  // one of the host's, with all its clips
    void RemovePreloadAnimatorCtrl(std::string_view ctrlPath);
    void PreloadNormalClip(std::string_view clip);  // for good
    void PreloadPubgAnim(bool isPubg);              // the controllers of the battle-royale mode, without clips
    void ChangeRideFlyAnimCache(bool isRide, std::string_view animCtrl);
    void ClearRideFlyAnimCache();

    Ref<AnimatorController> FindAnimatorCtrl(std::string_view ctrlPath) const;

private:
    DZ::Animations::ControllerData PreloadData(std::string_view ctrlPath);
    void HoldClip(std::string_view ctrlPath, const DZ::Animations::ClipSource& source);
    void ReleaseClips(std::string_view ctrlPath);

    PlayableManager& manager;
    ControllerDataCache& data;
    NameMap<Ref<AnimatorController>> preloadAnimCtrl;
    NameMap<ClipRefDict> preloadClipRefDict;       // by controller path
    NameMap<Ref<AnimationClip>> preloadClipCache;  // single clips, by name
    std::string rideCacheCtrl, flyCacheCtrl;       // paths of the main player's
    bool pubgLoaded = false;
};

}
