/*
 * Moves a weapon's node so that it trails its owner or sits on one of his bones, and gives it an
 * animation controller of its own. Init sets the owner, offsets and controller path; from then on
 * Update moves the node on each frame while it is free, and SetInAttachStatus switches between
 * free and attached. The controller is registered at once if its data is cached, otherwise after
 * an asynchronous load. Clear ends the tie to the owner and stops a load under way, and Init can
 * then be called anew.
 */
#include "character/model/attachments/secondary_weapon_view.h"

#include "app/app_facade.h"
#include "character/animation/controller/controller_util.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/manager/playable_manager.h"
#include "character/model/model_view.h"
#include "core/putil.h"
#include "entities/combat/combat_entity.h"
#include "host/animation/animator.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "resources/resources_manager.h"
#include "script/lua_arr_access.h"

namespace Draxen::Game
{

using DZ::Animations::ControllerUtil;
using Entites::MovableEntity;
using Manager::LoadSessionKey;

SecondaryWeaponView::SecondaryWeaponView() = default;
SecondaryWeaponView::~SecondaryWeaponView() = default;

void SecondaryWeaponView::Init(Entites::Entity* entity, int id, Vector3 offset, std::string_view controllerPath, bool withBody,
                               bool canAttach, std::string_view attachBone)
{
    wearer = Ref<Entites::Entity>(entity).As<MovableEntity>();
    weaponId = id;
    // The one offset given serves either the bone or the free flight: a weapon that can attach
    // floats with a zero offset from its owner.
    followArgs.originOffset = canAttach ? Vector3::Zero : offset;
    if (canAttach) followArgs.attachOffset = offset;
    attachHp = attachBone;
    isOnBone = false;  // until it is put on this one
    anim = gameObject().InChildren<Animator>(true);
    animatorPath = controllerPath;
    fullAnim = withBody;
    LoadAnimController();
    if (anim && !(entity && entity->modelView)) anim->skipFrame = SkipFrameMode::NotSkip;
    // Comes last because it needs the owner and the bone name set above. It applies the status
    // already held: an attached weapon goes to its bone, a free one fetches its follow values.
    SetInAttachStatus(followArgs.isInAttachStatus);
}

void SecondaryWeaponView::Clear()
{
    wearer = nullptr;
    followArgs = {};
    active = isOnBone = false;
    attachHp.clear();
    restoreOffset = {};
    // Cancelled so that a late callback can't give a controller to a weapon that has been cleared.
    // The manager is tested because this also runs on destruction.
    if (loadTaskId != 0 && AppFacade::resManager) AppFacade::resManager->CancelAssetAsyncTask(loadTaskId);
    loadTaskId = 0;
    ControllerUtil::DestroyPlayable(playableController);
}

void SecondaryWeaponView::OnDestroy()
{
    Clear();
    DZBehaviour::OnDestroy();
}

Ref<MovableEntity> SecondaryWeaponView::owner() const
{
    // The other methods ask here instead of reading wearer, and each copes with null.
    return Entites::Live(wearer);
}

// ---- Attached or free, shown or hidden

void SecondaryWeaponView::SetInAttachStatus(bool attach)
{
    const Ref<MovableEntity> entity = owner();
    // Without an owner, or without a bone name to attach to, the request is dropped and the old
    // status stays.
    if (!entity || (attach && attachHp.empty())) return;
    // Kept even if the bone isn't found below; the node then goes on trailing, at attachOffset.
    followArgs.isInAttachStatus = attach;
    if (!attach) {
        if (std::exchange(isOnBone, false)) transform().SetParent(freeParent.Get(), true);
        if (entity->modelView) InitFollowArgs(*entity);
    } else if (const Ref<Transform> bone = entity->GetBone(attachHp)) {
        // The parent is noted only on the way from free to attached. On a move from bone to bone
        // it would otherwise become the old bone, and the weapon would return there when freed.
        if (!std::exchange(isOnBone, true)) freeParent = transform().parent();
        followArgs.PutAt(transform(), bone->position());
        transform().SetParent(bone.Get());
        transform().SetLocalPosition(followArgs.attachOffset);
        transform().SetLocalEulerAngles(Vector3::Zero);
    }
}

void SecondaryWeaponView::InitFollowArgs(MovableEntity& entity)
{
    if (!entity.getWeaponFollowArgs) return;
    entity.getWeaponFollowArgs(weaponId);
    // The callback returns nothing directly: it leaves its answer in this shared array, which must
    // be read before another call fills it. A 0 in slot 1 means no values, and the present ones
    // stay.
    const auto answer = Utility::PUtil::luaArrAccess;
    if (!answer || answer->GetInt(1) == 0) return;
    FollwArgs& args = followArgs;
    // The values follow the flag in a fixed order, from radius in slot 2 to angularSpeed in slot
    // 8; the list below must keep that order.
    int slot = 2;
    for (float* value : {&args.radius, &args.followDelay, &args.minSpeed, &args.verticalRadius, &args.verticalFollowDelay,
                         &args.verticalMinSpeed, &args.angularSpeed})
        *value = static_cast<float>(answer->GetDouble(slot++));
}

void SecondaryWeaponView::onChangeActive(int id, bool isActive)
{
    // Ignores calls for other weapons and repeats of the present state, so the owner hears of each
    // change once.
    if (id != weaponId || isActive == active) return;
    active = isActive;
    if (active)
        OnWeaponActive();
    else if (const Ref<MovableEntity> entity = owner())
        entity->actionSecondWeaponChanged(false, transform().position());
}

void SecondaryWeaponView::OnWeaponActive()
{
    if (const Ref<MovableEntity> entity = owner()) {
        // A restoreOffset of zero counts as not set. Either offset is in the owner's frame and
        // becomes a world position below.
        const Vector3 offset = restoreOffset == Vector3::Zero ? followArgs.GetOffset() : restoreOffset;
        if (!isOnBone) followArgs.PutAt(transform(), entity->positionAgent->TransformPoint(offset));
        entity->actionSecondWeaponChanged(true, transform().position());
    }
    if (playableController) playableController->OnReactie();
}

// ---- Following

static void Trail(const MovableEntity& entity, Transform& node, SecondaryWeaponView::FollwArgs& args)
{
    constexpr float RunningSpeed = 3;
    const Transform& frame = *entity.positionAgent;
    // A node that has been lost is first put at its target, and the following then starts from
    // there.
    if (args.IsLost(node, frame)) args.PutAt(node, frame.TransformPoint(args.GetOffset()));

    // Below a speed of 3 the least speed grows with the owner's: 0 when he stands, 0.5 at 1.5.
    // From 3 on, args.minSpeed holds.
    const float leastSpeed = entity.moveSpeed < RunningSpeed ? entity.moveSpeed / RunningSpeed : args.minSpeed;
    args.Follow(node, {.owner = frame,
                       .offset = args.GetOffset(),
                       .horizontalClock = Time::time,
                       .leastSpeed = leastSpeed,
                       .leastVerticalSpeed = leastSpeed,
                       .arrival = 0.02f,
                       .maySnap = true,
                       .isOwnerJumping = entity.IsJumping()});
}

void SecondaryWeaponView::Update()
{
    // On a bone the parent moves it, and trailing would pull it off.
    if (isOnBone) return;
    if (const Ref<MovableEntity> entity = owner()) Trail(*entity, transform(), followArgs);
}

void SecondaryWeaponView::UpdatePosition(MovableEntity* entity, Transform* node)
{
    // Made once and kept between calls, since following needs what the last step left. The node
    // aims at (0, 1, -0.5) in the entity's frame.
    static FollwArgs effectArgs{{}, {0, 1, -0.5f}, {}};
    if (entity && node) Trail(*entity, *node, effectArgs);
}

// ---- Its controller

void SecondaryWeaponView::LoadAnimController()
{
    // A task id other than 0 means that a load is still running, and a second isn't begun.
    if (animatorPath.empty() || !anim || loadTaskId != 0) return;
    if (playableController || AppFacade::playableManager->HasCtrlCache(animatorPath))
        RegisterController();
    else
        AppFacade::resManager->LoadAssetAsync(animatorPath, TypeOf<TextAsset>(), loadTaskId,
                                              Call(this, &SecondaryWeaponView::OnControllerLoaded), LoadSessionKey::InvalidKey);
}

void SecondaryWeaponView::OnControllerLoaded(Ref<Object> asset)
{
    loadTaskId = 0;
    if (!asset) return;
    // The animator may have gone while the data loaded. The asset is released only after
    // registering, which still reads it.
    if (anim) RegisterController();  // finds the data in memory
    AppFacade::resManager->UnloadAsset(asset, LoadSessionKey::InvalidKey);
}

void SecondaryWeaponView::RegisterController()
{
    // An existing controller is kept, but the step below is repeated, so that a new owner gets it
    // too.
    if (!playableController) playableController = ControllerUtil::InitPlayableByPath(animatorPath, anim.Get(), playableGraph);
    const auto fighter = owner().As<Entites::CombatEntity>();
    // Only a fighter with an animator view takes over the controller; for other owners it merely
    // exists here.
    if (fighter && fighter->modelView && fighter->modelView->animatorView())
        fighter->SetWeaponAnim(weaponId, playableController.Get(), anim.Get(), fullAnim);
}

void SecondaryWeaponView::Describe(TypeBuilder<SecondaryWeaponView>& t)
{
    t.Name("Draxen.Game.SecondaryWeaponView").Base<DZBehaviour>();
}

static const Registered<SecondaryWeaponView> registered;

}
