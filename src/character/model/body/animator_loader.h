#pragma once

#include "character/animation/manager/clip_ref_cache.h"
#include "character/animation/names.h"
#include "character/model/names.h"
#include "host/object/callback.h"

namespace Draxen::Game
{

/// Gives the animator of a model's body its controller: baked data for a playable controller, or one of the host's.
class AnimatorLoader : public Shared
{
public:
    static bool IsAnimatorNeedCache(int animFolder, std::string_view animatorName);

    /// Queues the record's controller unless it was the last to be asked for. Only the newest request runs.
    bool LoadAnimatorController(TaskQueuedScheduler& queue, const Entites::ViewInfoEntity& viewInfo, const ModelView& modelView);
    void SetAnimator(const Ref<Animator>& bodyAnimator);
    void DestroyAllModel();

    Ref<Animator> animator;
    Held<AnimatorView> animatorView;  // a new one for each controller
    Ref<AnimatorEventView> animatorEventView;
    Callback<void()> onAnimatorChanged;

private:
    class InitAnimTask;

    bool OnAnimWillInit(const Held<InitAnimTask>& task) const;
    void TryInitController(const Held<InitAnimTask>& task);
    bool InitPlayable(const InitAnimTask& task);
    bool InitAnimatorController(const InitAnimTask& task);
    void ReplaceView(bool playable, AnimatorController* controller);
    void ReleaseController();

    // of the newest request
    std::string lastBundlePath;
    DZ::Animations::ReplaceClipInfo replaceClipInfo;
    uint32_t entityId = 0;
    bool cacheAnimator = false, isMainPlayer = false, forceSyncLoad = false;

    Held<InitAnimTask> aniLoader;  // holds the asset in use
    std::string sharedPath;        // under which the playable manager counts the host's controller and its clips for this loader
    Ref<AnimatorController> sharedController;
    Manager::ClipRefDict clipRefDict;
};

}
