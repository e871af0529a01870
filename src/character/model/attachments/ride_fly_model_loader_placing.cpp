/*
 * Puts a loaded mount, stack or pair of wings in place on the rider's model and changes his pose
 * and animators to match. ChangeVehicleState picks the hang point and hands over to SetHorse or
 * SetWing, which arrange the objects, start the controllers and, if there is an entity, go on to
 * StartRiding or StartFlying. Dismount and TakeOffWings undo this. The two halves meet in
 * placedEntity, playerModelTransform, movePhysicsCom, flyStartRoutine and the fields of modelView,
 * so whatever one side sets, the other has to clear. In the list of models the front is the top
 * one, which carries the rider, and the back is the bottom one, which walks; for a single model
 * both are the same.
 */
#include "character/model/attachments/ride_fly_model_loader.h"

#include "app/app_facade.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "effects/components/scene/move_physics.h"
#include "effects/manager/effect_generator.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"

#include <algorithm>

namespace Draxen::Game
{

using DZ::Animations::PlayableController;
using Entites::CombatEntity;
using Entites::EntityMainPlayer;
using Utility::PUtil;

/// The scale at which a rider keeps his size on that model.
static float RiderScale(const RideFlyModelLoadTask& carrier)
{
    // The rider sits inside the scaled model, so the inverse cancels its scale: at a modelScale of
    // 2 he gets 0.5, and 2 * 0.5 = 1. A scale of 0 has no inverse and gives 1.
    return carrier.info.modelScale != 0 ? 1 / carrier.info.modelScale : 1;
}

// The test for an empty list is needed because all_of is true for one. A stack is listed from its
// request on, so some of its tasks may still lack their piece or object.
bool RideFlyModelLoader::IsComplete() const
{
    return !models.empty() && std::ranges::all_of(models, [](const Held<Task>& task) { return task->piece && task->modelObj; });
}

// Notes the state even when nothing can be placed yet, so that a later placing can use it. An
// incomplete set stays hidden, so a stack never shows with models lacking.
void RideFlyModelLoader::ChangeVehicleState(bool active)
{
    vehicleStates = active;
    if (!IsComplete()) return SetObjectsActive(false);
    // A copy, not a reference into the list: holdPosition below points into this task, and the
    // calls that follow reach code which may change the list.
    const Held<Task> top = models.front();
    const std::string& holdPosition = active ? top->hang.attachHp : top->hang.hangHp;
    // An empty hang point means that the model is not shown in this state: its objects go inactive
    // and nothing is placed.
    SetObjectsActive(!holdPosition.empty());
    if (holdPosition.empty()) return;

    // A stack goes to SetHorse even if its top model is marked as wings.
    if (top->info.isWing && !stackRideInfo)
        SetWing(holdPosition);
    else
        SetHorse(holdPosition);
}

void RideFlyModelLoader::SeatLateBody()
{
    // A mount counts as seated only once SeatRider has returned a skeleton. One that was placed
    // before the body came has left playerModelTransform null and is placed again here, in the
    // state last asked for.
    const bool isSeated = playerModelTransform || placed == Placed::Wings;
    if (!isSeated && IsComplete() && modelView->physiqueModel->rider()) ChangeVehicleState(vehicleStates);
}

Ref<PlayableController> RideFlyModelLoader::StartController(Task& task) const
{
    // Models without an animator name yield null, which the callers store as "no controller".
    if (task.info.animator.empty()) return nullptr;
    return task.piece->StartController(Task::CheckedPath(Format("character/{0}.bytes", task.info.animator)),
                                       task.modelObj->GetComponent<Animator>().Get());
}

/// Starts the controller of the model that walks or flies, and passes on the events of its clips.
Ref<PlayableController> RideFlyModelLoader::StartLeadingController(Task& task) const
{
    // Reads placedEntity, so SetHorse and SetWing must set that before they call this.
    const Ref<PlayableController> controller = StartController(task);
    if (controller && placedEntity && placedEntity->isMainPlayer()) controller->isMainPlayer = true;
    if (const auto animator = task.modelObj->GetComponent<Animator>()) task.piece->ForwardAnimatorEvents(*animator);
    return controller;
}

// ---- Mounts and stacks

void RideFlyModelLoader::SetHorse(const std::string& holdPosition)
{
    const Held<Task> top = models.front(), bottom = models.back();
    const Ref<Transform> seat = PUtil::FindByName(top->piece->transform(), holdPosition);
    // A missing seat ends the placing before any state has changed, so there is nothing to undo.
    if (!seat) {
        return GameLog::Error(stackRideInfo ? "找不到对应的堆叠坐骑挂点 {0} {1}" : "找不到对应的坐骑挂点 {0} {1}", top->assetName,
                              holdPosition);
    }
    placed = Placed::Mount;
    placedEntity = entity();
    modelView->isInRide = true;
    if (placedEntity && placedEntity->isMainPlayer()) top->piece->AddColliders();
    top->piece->RegisterSkeleton();
    for (const Held<Task>& task : models) {
        // Each model of a stack goes directly under the model root with its own scale; none
        // becomes the child of another, so their scales don't multiply. Their heights come from
        // SetUpSway.
        PlaceUnder(task->piece->transform(), modelView->modelRoot.Get(), task->info.modelScale);
        // The bottom model is left out here because StartLeadingController starts it below;
        // otherwise it would be started twice.
        if (task.Get() != bottom.Get()) StartController(*task);
    }
    playerModelTransform = top->piece->SeatRider(seat.Get(), RiderScale(*top));
    if (stackRideInfo) SetUpSway();
    modelView->horseAnim = bottom->modelObj->GetComponent<Animator>();
    modelView->horseController = StartLeadingController(*bottom);

    if (placedEntity)
        StartRiding(*placedEntity, *seat);
    else if (modelView->showInUI && modelView->RideChangeHandler)
        modelView->RideChangeHandler->OnRideChange(false);
    // The calls above reach the rider and the UI handler, and the task may have expired since.
    // Hiding the owner is then skipped, as it is the mount's own Dismount that shows him again.
    if (!top->info.hideOwnerModel || top->expired) return;
    modelView->SetShowOnlyRideFly(true);
    if (const auto generator = modelView->GetEffectGenerator()) generator->HideAllEffects();
}

void RideFlyModelLoader::SetUpSway()
{
    const Entites::StackRideListInfo& stack = *stackRideInfo;
    movePhysicsCom = ComponentEx::GetOrAddComponent<MovePhysics>(*modelView->modelRoot);
    MovePhysics& sway = *movePhysicsCom;
    // Stays off while its lists are rebuilt. They are cleared first because the component is
    // reused when the stack is placed again, and the loop below appends.
    sway.SetEnabled(false);
    sway.Clear();
    sway.mainRoot = &modelView->modelRoot->gameObject();
    sway.inertia = stack.inertia;
    sway.reboundVelocity = stack.reboundVelocity;
    sway.reboundAcc = stack.reboundAcc;
    sway.dampingTime = stack.dampingTime;
    sway.fps = stack.fps;
    sway.direct = stack.direct;
    sway.heigthDumpingTime = stack.heigthDumpingTime;
    sway.heightInertia = stack.heightInertia;

    Ref<Transform> standsOn = modelView->modelRoot;
    // Runs from the bottom model to the top one, for three models i = 2, 1, 0, because each needs
    // the bone of the model below it, already in position. The entries of infoList are in the same
    // order as the models.
    for (size_t i = models.size(); i-- > 0;) {
        const Entites::StackRideInfo& element = stack.infoList[i];
        sway.targetobjs.push_back(models[i]->modelObj);
        sway.offsetList.push_back(element.offset);
        sway.hangingPointList.push_back(standsOn);
        const Transform& base = standsOn ? *standsOn : *modelView->modelRoot;  // or all would stand in each other at first
        // The offset turns with the root, not with the bone: with the root turned half round about
        // the vertical, (0, 0, 1) is added as (0, 0, -1).
        models[i]->piece->transform().SetPosition(base.position() + modelView->modelRoot->rotation() * element.offset);
        // Without a mountBone the next model gets a null hanging point, and its starting position
        // is taken from the root.
        standsOn = element.mountBone.empty() ? nullptr : PUtil::FindByName(models[i]->piece->transform(), element.mountBone);
    }
    sway.SetEnabled(true);
}

// In a stack the bottom model decides the pose, although he sits on the top one. Without a model
// or an animation name there, the common riding state is used.
int RideFlyModelLoader::RiderPose(const Entites::MovableEntity& rider)
{
    const auto loader = rider.modelView ? rider.modelView->rideFlyModel : nullptr;
    const bool hasOwn = loader && !loader->models.empty() && !loader->models.back()->hang.anim.empty();
    return hasOwn ? NameHash(loader->models.back()->hang.anim) : AnimatorView::ANIM_RIDE_HASH;
}

void RideFlyModelLoader::StartRiding(CombatEntity& rider, const Transform& seat)
{
    const Held<Task> walker = models.back();
    if (const auto me = placedEntity.As<EntityMainPlayer>()) me->InitRideFootTrans(&walker->piece->transform());
    modelView->mountAssetName = walker->GetOriginAssetName();
    // Height of the seat above the origin of the top model: a seat at 1.8 on a model at 0.3 gives
    // 1.5.
    modelView->rideHangUpOffset = seat.position().y - models.front()->piece->transform().position().y;

    rider.SetAnimatorTrigger(AnimatorView::QUIT_DISENGAGE_HASH, true);
    if (!rider.InCombat()) {
        rider.ChangeWeaponState(0, false);
        rider.ChangeWeaponState(1, false);
    }
    // StopRiding sets this trigger. If it still waited from the last ride, it could end the new
    // one at once.
    rider.SetAnimatorTrigger(AnimatorView::RIDE_END_HASH, false);
    rider.SetAnimatorTrigger(AnimatorView::ANIM_SWIM_ENTER_TRIGGER, false);  // it may still wait, as for an outer action
    rider.StopOuterAction();
    // The dead keep their pose, here as in SwimOn and StopFlying.
    if (!rider.InDeadState()) rider.ForcePlayAnimation(RiderPose(rider), 0, 0);
    modelView->ManualUpdateAnimator();  // so that no frame shows him standing on it
    rider.LockPose(PoseLock::Ride, true);
    rider.CheckOnRideChange(false);
    if (rider.modelView) rider.modelView->CreateAndInitGrounderQuadView();
}

static void SwimOn(CombatEntity& swimmer, float transition)
{
    // Diving is asked first, so it wins when both states hold. The lock below follows swimming
    // alone.
    const int pose = swimmer.isInDiving() ? AnimatorView::DIVING_IDLE_HASH : AnimatorView::ANIM_SWIM_HASH;
    if (!swimmer.InDeadState()) swimmer.ForcePlayAnimation(pose, 0, transition);
    swimmer.LockPose(PoseLock::Swim, swimmer.isSwimming());  // wings have lifted it
}

static void StopRiding(CombatEntity& rider)
{
    rider.LockPose(PoseLock::Ride, false);
    rider.SetAnimatorTrigger(AnimatorView::RIDE_END_HASH, true);
    rider.SetAnimatorBool(AnimatorView::RIDE_MOVING_HASH, false);
    rider.SetAnimatorBool(AnimatorView::BOOST_HASH, false);
    rider.SetAnimatorTrigger(AnimatorView::QUIT_DISENGAGE_HASH, false);
    // Free fall goes before water; on firm ground no state is forced and the end-of-ride trigger
    // does the work.
    if (rider.isFreeFall()) {
        rider.SetAnimatorTrigger(AnimatorView::FREE_FALL_END_HASH, false);
        rider.PlayAnimation(AnimatorView::ANIM_FREE_FALL_NORMAL_HASH, 0, 0);
    } else if (rider.isSwimming() || rider.isInDiving()) {
        SwimOn(rider, 0);
    }
}

void RideFlyModelLoader::Dismount(Task& top)
{
    // Ends the sway before the rider is unseated, so that it no longer moves the models he is
    // being taken from.
    if (const Ref<MovePhysics> sway = std::exchange(movePhysicsCom, nullptr)) {
        sway->SetEnabled(false);
        sway->Clear();
    }
    modelView->isInRide = false;
    SetHorsePlayerModelVisible(true);  // nothing could show him afterwards
    playerModelTransform = nullptr;
    // A task whose object never arrived has neither seated him nor registered a skeleton.
    if (top.modelObj) {
        top.piece->UnseatRider();
        modelView->skeletonView->UnregisterSkeleton(&top.piece->transform());
    }
    modelView->horseAnim = nullptr;
    modelView->horseController = nullptr;
    // placedEntity is emptied before the rider is told, so that code called from here finds nobody
    // riding any more. CheckOnRideChange comes last, when pose and fields have settled.
    if (const Ref<CombatEntity> rider = std::exchange(placedEntity, nullptr)) {
        modelView->DestroyGrounderQuadView();
        if (const auto me = rider.As<EntityMainPlayer>()) me->ClearRideFootTrans();
        StopRiding(*rider);
        modelView->ManualUpdateAnimator();
        rider->CheckOnRideChange(true);
    } else if (modelView->showInUI && modelView->RideChangeHandler) {
        modelView->RideChangeHandler->OnRideChange(true);
    }
    if (top.info.hideOwnerModel) modelView->SetShowOnlyRideFly(false);
}

// ---- Wings

void RideFlyModelLoader::SetWing(const std::string& holdPosition)
{
    const Held<Task> wings = models.front();
    ModelPiece& piece = *wings->piece;
    // The hang point of wings is looked up on the rider's skeleton, while SetHorse looks for its
    // seat on the model.
    const Ref<Transform> bone = modelView->skeletonView->GetBone(holdPosition);
    if (!bone) {
        const Ref<Transform> skeleton = modelView->skeletonView->skeletonRoot;
        return GameLog::Error("找不到对应Entity上的翅膀挂点: {0} entityId: {1}", skeleton ? skeleton->name() : "",
                              modelView->entityId);
    }
    placed = Placed::Wings;
    placedEntity = entity();
    piece.RegisterSkeleton();
    // Wings with an idle animation and no special start carry the rider: they go under the model
    // root and he is seated in them. Other wings hang on his bone, lined up by their own node of
    // the same name.
    if (!wings->hang.anim.empty() && !wings->info.specialStartAnim) {
        piece.UnseatRider();  // or his bone of that name would be found in place of the seat
        PlaceUnder(piece.transform(), modelView->modelRoot.Get(), wings->info.modelScale);
        piece.SeatRider(PUtil::FindByName(piece.transform(), holdPosition).Get(), RiderScale(*wings));
    } else if (!bone->IsChildOf(piece.transform())) {
        PlaceUnder(piece.transform(), bone.Get(), wings->info.modelScale);
        MeetAnchor(piece.transform(), holdPosition);
    }
    const Ref<Animator> animator = modelView->wingAnim = wings->modelObj->GetComponent<Animator>();
    modelView->mountAssetName = wings->GetOriginAssetName();
    modelView->wingController = StartLeadingController(*wings);

    // A copy, because TakeOffWings empties placedEntity and may run inside the calls below.
    const Ref<CombatEntity> flier = placedEntity;
    if (!flier) {
        if (animator) animator->culling = AnimatorCulling::AlwaysAnimate;
        return;
    }
    StartFlying(*flier, wings);
    flier->actionChangeFlyMode(true);
    // Changing the fly mode can remove the flier or replace the wings. Going on would register an
    // animator that is no longer worn.
    if (!flier || wings->expired) return;
    if (const auto view = modelView->animatorView()) view->RegistAnimatorByType(animator.Get(), ANIMATOR_TYPE::WING, false);
    flier->CheckOnFlyChange(true);
}

void RideFlyModelLoader::LetFlierMove() const
{
    const bool isTakingOff = flyStartRoutine && !flyStartRoutine.finished();
    if (const auto flier = entity(); flier && !isTakingOff) flier->flyForbidMove = false;
}

void RideFlyModelLoader::StartFlying(CombatEntity& flier, const Held<Task>& wings)
{
    constexpr float Folded = 0.001f;
    const std::string& idle = wings->hang.anim;
    // Such wings play nothing and lock no pose, so the flier may move at once.
    if (wings->info.forbidAnim) {
        flier.flyForbidMove = false;
        return;
    }
    flier.StopOuterAction();
    flier.SetAnimatorTrigger(AnimatorView::ANIM_SWIM_ENTER_TRIGGER, false);
    if (flier.isSwimming()) flier.LockPose(PoseLock::Swim, false);
    // Only wings with neither an idle animation nor noStartAnim take off in steps. An earlier
    // routine is stopped first, or two would drive the same flier; flyForbidMove is then left to
    // the new one.
    if (idle.empty() && !wings->info.noStartAnim) {
        Routines::Stop(flyStartRoutine);
        wings->piece->transform().SetLocalScale(Vector3::One * Folded);
        flyStartRoutine = AppFacade::coroutineManager->BeginCoroutine(FlyStartRoutine(&flier, wings));
        return;
    }

    modelView->SetVehicleAnimTrigger(AnimatorView::NO_FLY_START_HASH, true, ANIM_TYPE::WING);
    if (idle.empty()) {
        flier.PlayAnimation(AnimatorView::FLY_IDLE_HASH, 0, 0);
    } else {
        if (wings->info.specialStartAnim) {
            if (flier.isFlyBoost) flier.ChangeBoostState(true);
            modelView->PlayVehicleAnim(idle, ANIM_TYPE::WING);
        }
        flier.PlayAnimation(idle, 0, 0);
    }
    flier.LockPose(PoseLock::Fly, true);
    flier.flyForbidMove = false;
}

// Takes its arguments by value: the routine outlives the call that began it, and references would
// dangle after the first wait.
Routine RideFlyModelLoader::FlyStartRoutine(Ref<CombatEntity> flier, Held<Task> wings)
{
    // Read before the wait. A flier already in the air skips the preparing pose.
    const bool isFromGround = !flier->CheckFloatingState();
    if (isFromGround) {
        flier->SetAnimatorTrigger(AnimatorView::FLY_START_HASH, false);  // of a start that had no use for it
        flier->PlayAnimation(AnimatorView::FLY_START_READY_HASH, 0, 0);
        flier->LockPose(PoseLock::Fly, true);
    }
    co_await GameConst::FLY_START_WAIT_FIRST;
    // Both may have gone during the wait, so they are tested again after it.
    if (!flier || !wings->modelObj) co_return;

    wings->modelObj->transform().SetLocalScale(Vector3::One * wings->info.modelScale);
    modelView->SetVehicleAnimTrigger(AnimatorView::FLY_START_HASH, true, ANIM_TYPE::WING);
    flier->SetAnimatorTrigger(AnimatorView::FLY_START_HASH, true);
    co_await GameConst::FLY_START_WAIT_SECOND;
    if (flier) flier->flyForbidMove = false;
}

static void StopFlying(CombatEntity& flier)
{
    constexpr float IntoSwimming = 0.2f;  // seconds
    flier.flyForbidMove = false;
    flier.LockPose(PoseLock::Fly, false);
    // The first state that fits wins. Idle is left for one who stands on the ground: in a vehicle,
    // on a mount, dead, diving or floating he keeps the pose he has.
    if (flier.isFreeFall())
        flier.PlayFreeFallAnim();
    else if (flier.isSwimming())
        SwimOn(flier, IntoSwimming);
    else if (!flier.inVehicle && !flier.isInRide() && !flier.InDeadState() && !flier.isInDiving() && !flier.CheckFloatingState())
        flier.PlayAnimation(AnimatorView::IDLE_HASH, 0, 0);
}

void RideFlyModelLoader::TakeOffWings(Task& wings)
{
    if (wings.modelObj) {
        wings.piece->UnseatRider();
        modelView->skeletonView->UnregisterSkeleton(&wings.piece->transform());
    }
    // Stopped before StopFlying, or the routine could wake later and set off the start animation
    // without wings. The handle is emptied too, so LetFlierMove sees no take-off.
    Routines::Stop(std::exchange(flyStartRoutine, {}));
    modelView->wingAnim = nullptr;
    modelView->wingController = nullptr;
    if (const auto view = modelView->animatorView()) view->UnregistAnimatorByType(ANIMATOR_TYPE::WING);
    if (const Ref<CombatEntity> flier = std::exchange(placedEntity, nullptr)) {
        StopFlying(*flier);
        flier->actionChangeFlyMode(false);
        // actionChangeFlyMode may have ended the flier, hence the second test.
        if (flier) flier->CheckOnFlyChange(false);
    }
    if (wings.info.hideOwnerModel) modelView->SetShowOnlyRideFly(false);
}

}
