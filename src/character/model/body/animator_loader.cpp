/*
 * Chooses and loads the controller for a body's animator and builds a fresh animator view around
 * it. LoadAnimatorController records the request and queues a task; when the task's turn comes,
 * and again when its asset has arrived, OnAnimWillInit drops it if the animator is gone or a newer
 * path has been asked for. The surviving task goes either to InitPlayable or to
 * InitAnimatorController, and both work through the playable manager's caches. SetAnimator has to
 * come before the task's turn, or the task is refused.
 */
#include "character/model/body/animator_loader.h"

#include "app/app_facade.h"
#include "app/const/assets.h"
#include "character/animation/data/controller_file.h"
#include "character/animation/manager/playable_manager.h"
#include "character/animation/view/animator_event_view.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/model/tasks/asset_load_task.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "cutscene/references/asset_factory_base.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animation_clip.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/animation/animator_lod.h"

#include <algorithm>

namespace Draxen::Game
{

/// Loads a controller, unless the playable manager has it.
class AnimatorLoader::InitAnimTask : public AssetLoadTask<Object>
{
public:
    explicit InitAnimTask(bool playable) : playable(playable) {}

    bool TrySkipRoutine() override
    {
        const Manager::PlayableManager& manager = *AppFacade::playableManager;
        // With a cache hit nothing is loaded and the task has no asset, so the init methods must
        // look the controller up again.
        useCache = playable ? manager.HasCtrlCache(bundlePath) : manager.HasAnimatorControllerCache(bundlePath);
        return useCache || AssetLoadTask::TrySkipRoutine();
    }

    const bool playable;
    bool useCache = false;
};

bool AnimatorLoader::IsAnimatorNeedCache(int animFolder, std::string_view animatorName)
{
    using Controller = std::pair<int, std::string_view>;
    // Folder and name must both match an entry; folder 10005 is listed with two names.
    static constexpr Controller permanent[] = {{10004, GameConst::ANIMATOR_NPC_10004},
                                               {10005, GameConst::ANIMATOR_NPC_10005},
                                               {10005, GameConst::ANIMATOR_NPC_COMMON},
                                               {10006, GameConst::ANIMATOR_NPC_10006}};
    return std::ranges::find(permanent, Controller(animFolder, animatorName)) != std::end(permanent);
}

bool AnimatorLoader::LoadAnimatorController(TaskQueuedScheduler& queue, const Entites::ViewInfoEntity& viewInfo,
                                            const ModelView& modelView)
{
    constexpr int ModeWithReplacedClips = 2;
    if (viewInfo.animFolder == 0 || viewInfo.animatorName.empty()) return false;

    forceSyncLoad = modelView.forceSyncLoad;
    isMainPlayer = modelView.isMainPlayer;
    entityId = modelView.entityId;
    const bool hadClips = !std::exchange(replaceClipInfo, viewInfo.animClipInfo).empty();
    cacheAnimator =
        IsAnimatorNeedCache(viewInfo.animFolder, viewInfo.animatorName) || Utility::EntityUtility::HasModelPart(viewInfo);

    const bool playable = Utility::PUtil::UsePlayable(viewInfo.playableMode);
    const std::string path = PrefabLoadTask::CheckedPath(
        Format("character/{0}/ani/{1}{2}", viewInfo.animFolder, viewInfo.animatorName, playable ? ".bytes" : ".controller"));
    // Replaced clips can call for a reload of the same path. If the new record has none, the old
    // ones must be undone, so hadClips decides; if it has some, they count just in mode 2. Same
    // path, clips before and none now: queued. Same path, clips given and mode 1: not queued.
    const bool changesClips = replaceClipInfo.empty() ? hadClips : viewInfo.playableMode == ModeWithReplacedClips;
    if (path == lastBundlePath && !changesClips) return false;

    // Marks this request as the newest; tasks for other paths still in the queue fail the
    // comparison in OnAnimWillInit.
    lastBundlePath = path;
    const auto task = Make<InitAnimTask>(playable);
    task->SetAssetInfo(path, viewInfo.animatorName, forceSyncLoad);
    queue.PushTask(task, Call(this, &AnimatorLoader::OnAnimWillInit, task), Call(this, &AnimatorLoader::TryInitController, task));
    return true;
}

void AnimatorLoader::SetAnimator(const Ref<Animator>& bodyAnimator)
{
    animator = bodyAnimator;
    if (animator) animator->SetEnabled(true);
}

bool AnimatorLoader::OnAnimWillInit(const Held<InitAnimTask>& task) const
{
    return animator && task->bundlePath == lastBundlePath;
}

void AnimatorLoader::TryInitController(const Held<InitAnimTask>& task)
{
    if (!OnAnimWillInit(task)) return task->Destroy();  // overtaken while it loaded: the controller in use keeps its asset

    if (const auto previous = std::exchange(aniLoader, task)) previous->Destroy();
    if (task->playable ? InitPlayable(*task) : InitAnimatorController(*task)) onAnimatorChanged();
}

bool AnimatorLoader::InitPlayable(const InitAnimTask& task)
{
    Manager::PlayableManager& manager = *AppFacade::playableManager;
    const bool isCached = manager.HasCtrlCache(lastBundlePath);  // maybe by a model that waited for the same asset
    // The cache entry found before may have gone in the meantime. With no asset to fall back on,
    // the old controller is left untouched and no change is reported.
    if (task.useCache && !isCached) return false;

    // Taken first: ending the old controller may release the last reference to the same data.
    DZ::Animations::ControllerData data = isCached ? manager.GetCtrlCache(lastBundlePath) : nullptr;
    ReleaseController();
    ReplaceView(true, nullptr);
    const auto bytes = task.asset().As<TextAsset>();
    if (!data && bytes) data = DZ::Animations::ControllerFile::Read(bytes->bytes());
    if (!data) {
        GameLog::Warn("Playable bytes asset not found {0}", lastBundlePath);
        // The old controller is already gone, so the change is reported although the new view has
        // no data.
        return true;
    }
    animatorEventView = ComponentEx::GetOrAddComponent<AnimatorEventView>(*animator);
    animatorView->InitPlayable(data, replaceClipInfo.empty() ? nullptr : &replaceClipInfo, isMainPlayer, forceSyncLoad);
    if (!isCached) manager.AddCtrlCache(lastBundlePath, data, cacheAnimator);
    return true;
}

bool AnimatorLoader::InitAnimatorController(const InitAnimTask& task)
{
    Manager::PlayableManager& manager = *AppFacade::playableManager;
    const Ref<AnimatorController> controller =
        task.useCache ? manager.GetAnimatorControllerFromCache(lastBundlePath) : task.asset().As<AnimatorController>();
    if (task.useCache && !controller) return false;

    // The same controller can come back when its path is requested again. Its clips and reference
    // are then neither released nor counted a second time, which keeps the counts in balance.
    const bool isShared = controller && controller == sharedController;
    if (!isShared) ReleaseController();
    animatorEventView = ComponentEx::GetOrAddComponent<AnimatorEventView>(*animator);
    ReplaceView(false, controller.Get());
    if (isShared || !controller) return true;

    for (const Ref<AnimationClip>& clip : controller->clips) {
        if (clip) manager.AddClipCache(clip->name, clip, clipRefDict);
    }
    manager.AddAnimatorController(lastBundlePath, controller);
    // Kept apart from lastBundlePath, which a new request overwrites at once: with A in use and B
    // asked for, ReleaseController must still give back A.
    sharedPath = lastBundlePath;
    sharedController = controller;
    return true;
}

void AnimatorLoader::ReplaceView(bool playable, AnimatorController* controller)
{
    const Held<AnimatorView> former = std::exchange(animatorView, Make<AnimatorView>());
    if (former) {
        former->DestroyAllPlayable();
        animatorView->TakeOver(*former);
    }
    animator->SetController(controller);
    animatorView->InitAnimatorView(playable, isMainPlayer, entityId, animator.Get());
    Timeline::Loan<Timeline::AnimatorSetup>::Settle(animator);  // for a cutscene that poses him
}

void AnimatorLoader::ReleaseController()
{
    if (animator) animator->SetController(nullptr);
    const Ref<AnimatorController> controller = std::exchange(sharedController, nullptr);
    const Ref<Manager::PlayableManager> manager = AppFacade::playableManager;
    if (!controller || !manager) return;

    // Walks the same clip list as InitAnimatorController, so what was counted there is given back.
    // After a playable controller there is nothing shared, and the method has already ended above.
    for (const Ref<AnimationClip>& clip : controller->clips) {
        if (clip) manager->RemoveClipRef(clip, clipRefDict, Manager::ClipCacheReason::AnimatorLoader);
    }
    if (animator) animator->bakedBindings = nullptr;
    manager->DeleteAnimatorController(sharedPath, controller);
}

void AnimatorLoader::DestroyAllModel()
{
    // Runs while animator is still set, since it takes the controller off it.
    ReleaseController();
    if (const auto task = std::exchange(aniLoader, nullptr)) task->Destroy();
    if (const auto view = std::exchange(animatorView, nullptr)) {
        view->DestroyAllPlayable();
        view->OnDestroy();  // a freeze may outlast it, and the body get another wearer
    }
    if (const auto events = std::exchange(animatorEventView, nullptr)) events->OnDestroyView();
    // This static would otherwise go on pointing at a body the loader has given up.
    if (animator && AnimatorLod::center == &animator->transform()) AnimatorLod::center = nullptr;
    animator = nullptr;
    // Lets the same path be loaded again and, with the null animator, makes tasks still in the
    // queue fail OnAnimWillInit.
    lastBundlePath.clear();
}

}
