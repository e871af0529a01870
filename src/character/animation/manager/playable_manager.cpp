/*
 * Runs the playable controllers once per update and then lets the clip cache mark and unload what
 * nobody uses. With baked bindings enabled, each pass is timed, and its duration decides how many
 * controllers the next pass may skip. The level links the passes: zero evaluates everything,
 * higher ones spread the controllers over 2, 4 or 8 frames. Skipped controllers receive the whole
 * elapsed time when their turn comes, so their animation keeps its pace.
 */
#include "character/animation/manager/playable_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Manager
{

static constexpr int MaxLevel = std::size(PlayableManager::FRAME_INTERVALS);

/// A controller that was skipped catches up; one that is new or has rested for long goes on by one frame.
static void Evaluate(DZ::Animations::PlayableController& controller)
{
    constexpr double maxCatchUp = 2;  // seconds: eight slow frames, the longest interval
    const double elapsed = Time::time - controller.lastUpdateTime;
    controller.UpdateGraph(elapsed < maxCatchUp ? static_cast<float>(elapsed) : Time::deltaTime, Time::frameCount);
    controller.lastUpdateTime = Time::time;
}

void PlayableManager::CommonUpdate()
{
    if (AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_BAKED_ANIM_BINDING))
        UpdateWithTimeLimit();
    else
        UpdateAllControllers();
    // Marking comes before unloading, but a clip marked here has no age yet and can't be unloaded
    // in the same update.
    assets->clips.TryFreeCache(CACHE_FREE_SIZE);
    assets->clips.TryUnloadCache();
}

void PlayableManager::Destroy()
{
    controllers.Clear();
    assets = std::make_unique<Assets>(*this);
    // This one is static and would otherwise carry a changed limit past `Destroy`.
    CACHE_FREE_SIZE = DEFAULT_CACHE_FREE_SIZE;
    lastUpdateTime = 0;
    currentUpdateLODLevel = overtimeFrame = 0;
}

void PlayableManager::AddPlayableController(PlayableController* controller)
{
    if (!controller) return;
    controllers.TryAdd(controller, controller);
    if (AppFacade::qualityManager)
        controller->OnApplyAnimationQuality(AppFacade::qualityManager->settings().charAnim.animationQuality);
}

// Call it once per controller: a second call finds nothing to remove but still releases a
// reference on the cached data.
void PlayableManager::DeletePlayableController(PlayableController* controller)
{
    if (!controller) return;
    controllers.Remove(controller);
    DeleteCtrlCache(controller->ctrlConstant);
}

void PlayableManager::OnApplyAnimationQuality(Quality::QualityLevel level)
{
    for (const auto& [key, controller] : controllers) controller->OnApplyAnimationQuality(level);
}

void PlayableManager::UpdateAllControllers()
{
    for (const auto& [key, controller] : controllers) Evaluate(*controller);
}

/// An overrun raises the level, from 0 straight to the highest; it falls again step by step.
void PlayableManager::UpdateWithTimeLimit()
{
    const double start = Time::realtimeSinceStartup();
    const int level = currentUpdateLODLevel;
    if (level == 0)
        UpdateAllControllers();
    else
        UpdateInTurns(FRAME_INTERVALS[level - 1], start);

    lastUpdateTime = Time::realtimeSinceStartup() - start;
    if (lastUpdateTime > MAX_UPDATE_TIME) {
        currentUpdateLODLevel = level == 0 ? MaxLevel : std::min(level + 1, MaxLevel);
        // Also set when the level is already at its highest, so that each overrun restarts the
        // wait. After a last overrun at frame 100, level 3 falls to 2 at frame 111, to 1 at 122
        // and to 0 at 133.
        overtimeFrame = Time::frameCount;
    } else if (level > 0 && Time::frameCount - overtimeFrame > OVERTIME_RECOVER_FRAME) {
        currentUpdateLODLevel = level - 1;
        overtimeFrame = Time::frameCount;
    }
}

/// Those that are due, and while there is time some that aren't yet: that spreads them evenly over the frames.
void PlayableManager::UpdateInTurns(int interval, double start)
{
    // The even share of one frame: 40 controllers at interval 4 make 10. If 6 are due, up to 4
    // others are brought forward. With fewer controllers than the interval the share is 0 and
    // nothing is brought forward.
    int quota = controllers.Count() / interval;
    for (const auto& [key, controller] : controllers) {
        // Due controllers are evaluated whatever the time, so none waits longer than the interval
        // while passes run in every frame. The main player is always due and uses up part of the
        // quota.
        if (!controller->isMainPlayer && Time::frameCount - controller->lastUpdateFrame < interval) continue;
        Evaluate(*controller);
        --quota;
    }
    if (quota <= 0 || Time::realtimeSinceStartup() - start >= MAX_UPDATE_TIME) return;
    for (const auto& [key, controller] : controllers) {
        if (controller->isMainPlayer || controller->lastUpdateFrame == Time::frameCount) continue;
        Evaluate(*controller);
        if (--quota == 0) return;
    }
}

void PlayableManager::Describe(TypeBuilder<PlayableManager>& t)
{
    t.Name("Draxen.Manager.PlayableManager").Base<DZ::Core::BaseManager>();
    t.Method("SetFPS", &PlayableManager::SetFPS);
    t.Method("CheckAndLoadOuterAction", &PlayableManager::CheckAndLoadOuterAction);
}

static const Registered<PlayableManager> registered;

}
