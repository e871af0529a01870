/*
 * Runs a character whose model comes on demand, and adds flight, footprints and a path animation
 * to it. CustomizedLoadResources() makes the model's views on the first call, then changes the
 * model. Taking off runs through the FlyStart() coroutine, which shares the fly pose lock and
 * flyForbidMove with StartFlyAnimImmediately(). Footsteps go from PlayFootsteps(), which decides
 * whether they count, to LeaveFootprint(), which finds and plays the effects.
 */
#include "entities/kinds/creatures/entity_puppet.h"

#include "app/app_facade.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/footsteps_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "core/game_log.h"
#include "effects/manager/effect_generator.h"
#include "entities/managers/entity_utility.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/effect_item_info.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "world/props/tween_path_view.h"

namespace Draxen::Entites
{

using Game::AnimatorView;
using Game::PoseLock;
using Game::TweenPathView;

void EntityPuppet::CustomizedLoadResources(bool forceSync)
{
    if (isTornDown()) return;
    if (!modelView) CustomizedInitializeComponents();
    // This has to be set before ChangeModel(), which starts the load it applies to.
    modelView->forceSyncLoad = forceSync;
    ChangeModel(viewInfo.Get());
}

void EntityPuppet::CustomizedInitializeComponents()
{
    Utility::EntityUtility::CreateModelRelatedViews(this, modelUsesLowShadow);
    InitModel();
    // The hair is sorted against the world camera, and only if both the entity and the quality
    // settings ask for it.
    if (HasUltraHair() && AppFacade::qualityManager->settings().charMeshTex.localNpcTriangleSortOn)
        shaderView()->EnableTriangleSort(&Manager::CameraManager::worldCamera()->transform());
}

void EntityPuppet::CommonUpdate()
{
    CombatEntity::CommonUpdate();
    // The base update may tear the entity down, and nothing below may then run.
    if (isTornDown()) return;
    UpdateInteractiveAction();
    // While the two fly together the puppet leads, and the player is put at its place on each
    // update.
    if (const auto me = doubleFly ? AppFacade::me() : nullptr) me->SetAgentPositionAndRotation(GetPositionVec4());
}

// ---- Flight

void EntityPuppet::StartFlyAnimImmediately(bool fly, bool noStartAnim)
{
    if (isTornDown()) return;
    if (const auto view = animatorView(); view && fly) view->StopOuterAction();

    // A lock left by FlyStart() or PlayDoubleFlyAction() would hold the old pose through the
    // change.
    LockPose(PoseLock::Fly, false);
    if (!fly) {
        // Without this a routine that still waits would trigger the take-off after the landing.
        EndFlyStart();
        flyForbidMove = false;
        // A dead body keeps its pose instead of standing up to idle.
        if (!InDeadState()) PlayAnimation(AnimatorView::IDLE_HASH, 0, 0);
    } else if (noStartAnim) {
        ForcePlayAnimation(AnimatorView::FLY_IDLE_HASH, 0, 0);
        flyForbidMove = false;
    } else {
        EndFlyStart();
        flyStartRoutine = AppFacade::coroutineManager->BeginEntityCoroutine(FlyStart(), Id());
    }
    actionChangeFlyMode(fly);
    // The callback may have destroyed the entity, so this is asked again.
    if (!isTornDown()) CheckOnFlyChange(fly);
}

Routine EntityPuppet::FlyStart()
{
    // One that floats already skips the ready pose, but still goes through both waits.
    if (!CheckFloatingState()) {
        SetAnimatorTrigger(AnimatorView::FLY_START_HASH, false);  // of a start that had no use for it
        ForcePlayAnimation(AnimatorView::FLY_START_READY_HASH, 0, 0);
        LockPose(PoseLock::Fly, true);
    }
    co_await WaitSeconds(GameConst::FLY_START_WAIT_FIRST);
    LockPose(PoseLock::Fly, false);
    SetAnimatorTrigger(AnimatorView::FLY_START_HASH, true);
    co_await WaitSeconds(GameConst::FLY_START_WAIT_SECOND);
    // Movement is freed only after the second wait. A routine that is ended early doesn't get
    // here, so StartFlyAnimImmediately() frees it itself on landing.
    flyForbidMove = false;
}

void EntityPuppet::EndFlyStart()
{
    // The reference is emptied as it is passed on, so a second call does nothing.
    if (flyStartRoutine) AppFacade::coroutineManager->EndEntityCoroutine(std::exchange(flyStartRoutine, {}), Id());
}

void EntityPuppet::PlayDoubleFlyAction(std::string_view action)
{
    if (const auto view = animatorView()) view->PlayOuterAction({}, action, false, false, 0.2f, true);
    LockPose(PoseLock::Fly, true);
}

// ---- Footprints

void EntityPuppet::PlayFootsteps(int right)
{
    if (isInRide() || isFly() || InCombat() || !hasFootSteps || !AppFacade::footstepsManager) return;
    if (!AppFacade::qualityManager || AppFacade::qualityManager->LowDeviceMode()) return;
    try {
        // Only 1 means the right foot; 0 and all else mean the left.
        LeaveFootprint(right == 1);
    } catch (const std::exception& error) {
        GameLog::DevError("EntityNpc.PlayFootsteps error {0}", error.what());
    }
}

void EntityPuppet::LeaveFootprint(bool right)
{
    auto& footsteps = *AppFacade::footstepsManager;
    const auto record = footsteps.GetNpcFootstepInfo(footsteps.GetMaterialIDWithWeather(materialId));
    if (!record) return;

    const std::string key = right ? record->rightFx : record->leftFx;
    for (const Held<EffectItemInfo>& effect : FootStepInfo(GetFootStepInfo(key))) {
        effect->PrepareStep();
        // The manager has the first try; an effect that it doesn't take is played as an ordinary
        // one.
        if (!footsteps.EmitFootStep(effect.Get(), GetEffectGenerator().Get())) PlayEffect(key, effect.Get(), false);
    }
}

// ---- The path animation

void EntityPuppet::OnChangeTimeId(int newTimeId)
{
    if (const auto path = gameObject->InChildren<TweenPathView>()) path->OnChangeTimeId(newTimeId);
}

void EntityPuppet::ChangeWhaleVisible(bool visible)
{
    if (const auto path = gameObject->InChildren<TweenPathView>()) path->ChangeCutsceneVisible(visible);
}

void EntityPuppet::PlayWhaleAudio(std::string_view audio, float repeatInterval)
{
    if (const auto path = gameObject->InChildren<TweenPathView>()) path->PlayWhaleAudio(audio, repeatInterval);
}

void EntityPuppet::Describe(TypeBuilder<EntityPuppet>& t)
{
    t.Name("Draxen.Entites.EntityPuppet").Base<EntitySprite>();
    t.Constructor<GameObject*>();
    t.Method("ChangeWhaleVisible", &EntityPuppet::ChangeWhaleVisible);
    t.Method("CustomizedLoadResources", &EntityPuppet::CustomizedLoadResources);
    t.Method("CustomizedUnloadResources", &EntityPuppet::CustomizedUnloadResources);
    t.Method("LoadDefaultResources", &EntityPuppet::LoadDefaultResources);
    t.Method("OnChangeTimeId", &EntityPuppet::OnChangeTimeId);
    t.Method("PlayDoubleFlyAction", &EntityPuppet::PlayDoubleFlyAction);
    t.Method("PlayWhaleAudio", &EntityPuppet::PlayWhaleAudio);
    t.Method("StartFlyAnimImmediately", &EntityPuppet::StartFlyAnimImmediately);
    t.Field<Access::Write>("hasFootSteps", &EntityPuppet::hasFootSteps);
}

static const Registered<EntityPuppet> registered;

}
