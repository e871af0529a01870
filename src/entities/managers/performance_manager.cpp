/*
 * Calls a script's callback when too few frames fill a time window, and hides groups of objects by
 * moving them to a hidden layer. CommonUpdate drives both: it ends the waiting time, measures the
 * frame if the monitor runs, and hides again whatever is flagged. The setters of the hide flags
 * only store a new true, which the next update acts on, but put the layers back themselves when a
 * flag falls. The monitor's switches all go through SetFrameCapture, which starts it with an empty
 * list.
 */
#include "entities/managers/performance_manager.h"

#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "core/engine/transform_ex.h"
#include "effects/manager/effect_generator.h"
#include "effects/manager/effect_manager.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen::Manager
{

namespace
{

using Group = PerformanceManager::DoActTargetGroup;
using Target = PerformanceManager::DoActTargetType;

// Indexed by DoActTargetGroup, so the order must follow that enum. The leading slash is part of
// the path for the search and is skipped where plain names are compared.
constexpr const char* groupRoots[] = {"/MainPlayer", "/Player", "/Monster", "/WorldEffectRoot"};

/// The groups of entities, with the layers on which they are seen.
constexpr std::pair<Group, int> entityGroups[] = {{Group::MAIN_PLAYER, LayerDefine::LAYER_MAIN_PLAYER},
                                                  {Group::PLAYER, LayerDefine::LAYER_PLAYER},
                                                  {Group::MONSTER, LayerDefine::LAYER_MONSTER}};

void SetHidden(Target target, bool hidden)
{
    constexpr int HiddenLayer = LayerDefine::LAYER_HIDE_ENTITY;
    for (const auto& [group, layer] : entityGroups)
        PerformanceManager::SetLayerOnTarget(hidden ? HiddenLayer : layer, group, target);
    if (target == Target::MODEL) return;
    // This group has no entry in the table of layers, so it is moved here only for hiding. When
    // showing, the loop below gives its effects their layers back, each by its own generator.
    if (hidden) PerformanceManager::SetLayerOnTarget(HiddenLayer, Group::CREATION, target);

    // The walk by levels misses effects on a bone, at their owner's feet and in the world.
    if (!AppFacade::effectManager) return;
    for (const auto& [ownerId, generator] : AppFacade::effectManager->GetGenerators()) {
        for (const auto& effect : generator->GetAllEffects()) {
            if (!effect->IsValid() || !effect->effectTrans) continue;
            const Transform& root = *effect->effectTrans->root();
            // Effects whose topmost parent is none of the four group roots are left alone in both
            // directions.
            if (std::ranges::none_of(groupRoots, [&](const char* path) { return root.NameEquals(path + 1); })) continue;
            hidden ? TransformEx::ChangeLayersRecursively(*effect->effectTrans, HiddenLayer) : generator->PutOnOwnLayer(*effect);
        }
    }
}

}

void PerformanceManager::Destroy()
{
    // Requests of the scripts, which end now.
    lowFpsAction = nullptr;
    isPlayerHiding = isEffectHiding = isAnimHiding = false;
}

void PerformanceManager::CommonUpdate()
{
    const double now = Time::realtimeSinceStartup();
    // This comes before the measuring, so the frame that ends the wait is already measured. If the
    // normal rate came back at second 100, measuring starts with the first frame from second 110
    // on.
    if (now - startWaitingDelayTime >= waitingForDelayDuration) isWaitingCaptureDelay = false;
    if (GetFrameCaptureState()) Measure(now);

    // every frame, for what has appeared since
    if (isPlayerHiding) SetHidden(Target::MODEL, true);
    if (isEffectHiding) SetHidden(Target::EFFECT, true);
}

void PerformanceManager::Measure(double now)
{
    const size_t earlier = frameList.size();
    frameList.push_back(now);
    if (frameList.size() > maxFrameCount) frameList.erase(frameList.begin());
    // The first two times after a clear are only recorded; checks begin with the third.
    if (earlier <= 1) return;

    while (!frameList.empty() && now - frameList.front() >= captureTime) {
        const double span = now - frameList.front();
        frameList.erase(frameList.begin());
        // The span was taken before the oldest time went, so what is left counts the frames within
        // it. With a window of 2 and a threshold of 3, times 0, 0.5, 1, 1.5 and 2 give a span of 2
        // and 4 frames; 3 * 2 = 6 is more than 4, so the callback runs. It may clear the list,
        // which the loop bears because it looks at the list afresh on each turn.
        if (fpsThreshold * span <= static_cast<double>(frameList.size())) continue;
        const Callback<void()> action = lowFpsAction;  // a copy, as it may start another capture
        action();
    }
}

void PerformanceManager::StartFrameCapture(float window, float threshold, Callback<void()> onLowFps)
{
    captureTime = window;
    fpsThreshold = threshold;
    lowFpsAction = std::move(onLowFps);
    SetFrameCapture(true);
}

void PerformanceManager::StopFrameCapture()
{
    SetFrameCapture(false);
}

void PerformanceManager::ChangeManualFpsState(bool isNormal)
{
    // The monitor is switched on at once, but GetFrameCaptureState stays false until the wait is
    // over, so frames from the change of rate aren't recorded.
    SetFrameCapture(isNormal);
    if (!isNormal) return;
    isWaitingCaptureDelay = true;
    startWaitingDelayTime = Time::realtimeSinceStartup();
}

void PerformanceManager::SetFrameCapture(bool enable)
{
    // The list is emptied even if the monitor was already on. Otherwise the time spent paused or
    // out of focus would count as one very long frame.
    frameList.clear();
    startFrameCapture = enable && AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_FPS_MONITOR);
}

void PerformanceManager::SetHidePlayerFlag(bool flag)
{
    // Layers are put back only when the flag falls from true to false. A repeated false does
    // nothing, so it can't disturb layers that others have set.
    if (std::exchange(isPlayerHiding, flag) && !flag) SetHidden(Target::MODEL, false);
}

void PerformanceManager::SetHideEffectFlag(bool flag)
{
    if (std::exchange(isEffectHiding, flag) && !flag) SetHidden(Target::EFFECT, false);
}

void PerformanceManager::SetLayerOnTarget(int layer, DoActTargetGroup group, DoActTargetType targetType)
{
    if (const Ref<GameObject> root = GameObject::Find(groupRoots[static_cast<int>(group)]))
        SetLayerOnTargetPart(root->transform(), layer, targetType == Target::MODEL);
}

void PerformanceManager::SetLayerOnTargetPart(const Transform& root, int layer, bool targetIsBody)
{
    const auto visit = [&](Transform& part) {
        // For models this takes only the parts named "ModelRoot", for effects only the other ones,
        // so the two kinds can be hidden independently.
        if (part.gameObject().NameEquals("ModelRoot") != targetIsBody) return;
        if (!targetIsBody) return SetLayerRecursively(&part.gameObject(), layer);
        if (part.gameObject().layer == LayerDefine::LAYER_HIDE_ENTITY) return;  // the camera hides him whole, and shows him again
        // Only the children move, and "ModelRoot" keeps its own layer. If it were moved to the
        // hidden layer as well, the check above would take it for the camera's work and the models
        // would never be shown again.
        for (Transform* model : part.children()) SetLayerRecursively(&model->gameObject(), layer);
    };
    for (const Transform* entity : root.children())
        for (const Transform* body : entity->children())
            for (Transform* part : body->children()) visit(*part);
}

void PerformanceManager::SetLayerRecursively(GameObject* object, int layer)
{
    if (object) TransformEx::ChangeLayersRecursively(object->transform(), layer);
}

void PerformanceManager::Describe(TypeBuilder<PerformanceManager>& t)
{
    t.Name("Draxen.Manager.PerformanceManager").Base<DZ::Core::BaseManager>();
    t.Method("StartFrameCapture", &PerformanceManager::StartFrameCapture);
    t.Method("StopFrameCapture", &PerformanceManager::StopFrameCapture);
    t.Method("GetFrameCaptureState", &PerformanceManager::GetFrameCaptureState);
    t.Method("SetHidePlayerFlag", &PerformanceManager::SetHidePlayerFlag);
    t.Method("SetHideEffectFlag", &PerformanceManager::SetHideEffectFlag);
    t.Method("SetHideAnimFlag", &PerformanceManager::SetHideAnimFlag);
    t.Method("GetPlayerFlag", &PerformanceManager::GetPlayerFlag);
    t.Method("GetEffectFlag", &PerformanceManager::GetEffectFlag);
    t.Method("GetAnimFlag", &PerformanceManager::GetAnimFlag);
}

static const Registered<PerformanceManager> registered;

}
