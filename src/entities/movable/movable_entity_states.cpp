/*
 * Moves an entity from one state to another. A request is checked against the table of refused
 * transitions, the old state is left while the wanted one waits in `nextEntityState`, and only
 * then is the new state stored. Stopping animation, navigation or movement on the way is done just
 * for an entity that the entity manager still finds under its id.
 */
#include "app/app_facade.h"
#include "entities/managers/entity_manager.h"
#include "entities/movable/movable_entity.h"
#include "host/object/finally.h"
#include "movement/motor/motor_view.h"

namespace Draxen::Entites
{

namespace
{

bool CanEnter(ENTITY_STATE from, ENTITY_STATE to)
{
    using enum ENTITY_STATE;
    // Both bounds are allowed themselves; a value outside them is refused whatever the current
    // state is.
    if (to < INIT || to > DEAD) return false;
    switch (from) {
        case LOCKED: return to != STICK_MOVE && !IsNavigationState(to);
        case STICK_MOVE: return to != CLICK_MOVE;
        // The dead can only go to `IDLE`, so a late `SKILL` or `CLICK_MOVE` request is refused.
        case DEAD: return to == IDLE;
        default: return true;
    }
}

}

bool MovableEntity::ChangeState(ENTITY_STATE state)
{
    // Leaving a state may stop the navigation, which asks for `IDLE`: the outer request wins.
    if (nextEntityState != ENTITY_STATE::NONE) return state == nextEntityState;
    if (state == entityState_) return state != ENTITY_STATE::NONE;
    if (!CanEnter(entityState_, state)) return false;

    {
        nextEntityState = state;
        const Finally ended([this] { nextEntityState = ENTITY_STATE::NONE; });  // also when a script fails meanwhile
        ExitState();
    }
    const ENTITY_STATE former = std::exchange(entityState_, state);
    const bool diesOnHisWay = state == ENTITY_STATE::DEAD && former == ENTITY_STATE::NAVI_MOVE;
    // This runs after the new state is stored, so whatever it calls already sees `SKILL` or
    // `DEAD`.
    if ((state == ENTITY_STATE::SKILL || diesOnHisWay) && IsRegistered()) StopMove();
    return true;
}

void MovableEntity::ExitState()
{
    if (StickMoving() && IsRegistered()) StopMoveAnim();

    const bool endsClickMove = entityState_ == ENTITY_STATE::CLICK_MOVE && !IsInFlyNaving();
    const bool endsChase = Chasing() && !NextEntityStateNaviAgentActive();
    const auto motor = motorView();
    if ((endsClickMove || endsChase) && motor && IsRegistered()) motor->StopNavigation(false, false, false);
}

bool MovableEntity::IsRegistered() const
{
    return AppFacade::entityManager->GetEntity(id).Get() == this;
}

void MovableEntity::LockMove(bool locked)
{
    if (locked == MoveLocked()) return;
    if (locked) StopMove();
    ChangeState(locked ? ENTITY_STATE::LOCKED : ENTITY_STATE::IDLE);
}

}
