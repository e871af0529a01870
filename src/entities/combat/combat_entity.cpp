/*
 * Turns orders about combat, body states and weapons into calls on the animator view and into mode
 * flags of the entity. The view is fetched anew by the methods that use it, and its part is
 * skipped while it is null; inCombat and the weapon masks are stored regardless. A change of the
 * dead, swimming or floating state also goes through SetDisengageLayer, in both directions.
 */
#include "entities/combat/combat_entity.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/time.h"

namespace Draxen::Entites
{

using Game::AnimatorView;

void CombatEntity::CommonUpdate()
{
    MovableEntity::CommonUpdate();
    // Asked after the base update, so that an entity torn down during it isn't updated further.
    if (!isTornDown()) UpdateVehicleEnt();
}

// ---- Combat

void CombatEntity::SetInCombat(bool combat)
{
    inCombat = combat;
    if (const auto view = animatorView()) view->OnCombatChanged(inCombat, isPlayer(), HasWeapon());
}

void CombatEntity::OnEnterCombat()
{
    SetInCombat(true);
}

void CombatEntity::OnLeaveCombat()
{
    SetInCombat(false);
}

void CombatEntity::ForceQuitCombat()
{
    SetInCombat(false);
    if (!isPlayer()) return;
    QuitEngage();
    SetAnimatorTrigger(AnimatorView::QUIT_DISENGAGE_HASH, true);
}

void CombatEntity::EnterEngage(bool forceEngage)
{
    const auto view = animatorView();
    if (!view || !(HasWeapon() || isPlayer())) return;
    // In flight the ready stance gives way to a fly animation and a locked fly pose, unless the
    // caller forces it.
    if (!isFly() || forceEngage) {
        view->OnEnterEngage(HasWeapon());
        return;
    }
    QuitEngage();
    ForcePlayAnimation(AnimatorView::FLY_ENGAGE, 0, 0.2f);
    LockPose(Game::PoseLock::Fly, true);
}

void CombatEntity::QuitEngage()
{
    const auto view = animatorView();
    if (view && (HasWeapon() || isPlayer())) view->OnQuitEngage(HasWeapon());
}

// ---- Body states

void CombatEntity::UpdateEntityDeadState(bool state, float delay, float duration)
{
    QuitEngage();
    ChangeState(state ? ENTITY_STATE::DEAD : ENTITY_STATE::IDLE);
    const auto view = animatorView();
    if (view) view->SetDisengageLayer();
    // Death ends here, so the lines below deal with revival only.
    if (state) return StopDamageShake();
    if (isPlayer() || !view || !view->usePlayable()) return;  // players have `OnAliveAction`
    view->ForcePlay([&] { view->UpdateParamValues(); });      // he takes up what he was doing
    StandIfLanded();
    if (view->playableController->GetGoalState(0) == "die") view->SetTrigger(AnimatorView::QUIT_DIE_HASH, true);
}

void CombatEntity::UpdateEntitySwimState(bool state)
{
    Mark(Mode::SwimPose, state);
    QuitEngage();
    if (const auto view = animatorView()) view->SetDisengageLayer();
}

void CombatEntity::ChangeFloatingState(bool state)
{
    const auto view = animatorView();
    if (!view && state) return;  // it begins only with an animator
    // The end of floating gets here even without an animator, so that the mode and the mask move
    // don't outlast a view that has gone.
    Mark(Mode::Float, state);
    if (state)
        StartMaskMove();
    else
        StopMaskMove();
    if (!view) return;
    // Stamped at the start and at the end alike, but not while flying or diving.
    if (!isFly() && !isInDiving()) changeFloatingTime = Time::time;
    view->SetDisengageLayer();
    LockPose(Game::PoseLock::Float, state);
    if (state) return;
    // A diver doesn't stand up; he returns to the diving idle animation, and the camera manager is
    // told.
    if (!isInDiving()) return StandIfLanded();
    ForcePlayAnimation(AnimatorView::DIVING_IDLE_HASH, 0, 0);
    AppFacade::cameraManager->OnChangeDivingState();
}

void CombatEntity::ChangeFlyCombatState(bool state)
{
    Mark(Mode::FlyCombat, state);
}

void CombatEntity::ChangeDivingCombatState(bool state)
{
    Mark(Mode::DiveCombat, state);
    if (state) LevelAgent();  // he may have sunk head first
}

// ---- Weapons

bool CombatEntity::HasWeapon() const
{
    return modelView && modelView->HasWeapon();
}

void CombatEntity::SetWeaponMask(int inCombatMask, int outCombatMask)
{
    weaponMaskInCombat = inCombatMask;
    weaponMaskOutCombat = outCombatMask;
}

void CombatEntity::HideWeaponVisibleByMask(int equipId)
{
    const int mask = inCombat ? weaponMaskInCombat : weaponMaskOutCombat;
    // Equip id 0 stays under masks 1 and 3, any other id under 2 and 3. With mask 1, id 0 matches
    // and stays, while id 4 would need 2 and is hidden. This method only hides: a kept weapon that
    // was hidden before stays hidden.
    const bool kept = mask == 3 || mask == (equipId == 0 ? 1 : 2);
    if (!kept) SetWeaponVisible(equipId, false);
}

void CombatEntity::SetWeaponAnim(int weaponId, DZ::Animations::PlayableController* controller, Animator* anim, bool fullAnim)
{
    if (const auto view = animatorView()) view->SetWeaponAnim(weaponId, controller, anim, inCombat, fullAnim);
}

void CombatEntity::DestroyWeaponAnim()
{
    if (const auto view = animatorView()) view->DestroyWeaponAnim();
}

void CombatEntity::PlayWeaponFullAnim(int animHash, float transitionDuration)
{
    if (const auto view = animatorView()) view->PlayWeaponFullAnim(animHash, transitionDuration);
}

void CombatEntity::SetWeaponFullAnim(int pType, int hash, float floatVal, bool boolVal)
{
    // The cast checks nothing, so pType must be the number of a ParameterType value.
    if (const auto view = animatorView())
        view->SetWeaponFullAnim(static_cast<AnimatorView::ParameterType>(pType), hash, floatVal, boolVal);
}

void CombatEntity::SetWeaponTrigger(int hash, bool value)
{
    SetWeaponFullAnim(static_cast<int>(AnimatorView::ParameterType::Trigger), hash, 0, value);
}

Vector3 CombatEntity::GetSecondaryWeaponPos() const
{
    // Without a skeleton or its replacement mesh, the entity's own position stands in for the
    // weapon's.
    const auto skeleton = skeletonView();
    return skeleton && skeleton->effectReplaceMesh ? skeleton->effectReplaceMesh->transform().position()
                                                   : positionAgent->position();
}

}
