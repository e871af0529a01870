#pragma once

namespace Draxen::Entites
{

/// What moves a movable entity at the moment. `NONE` is the state before the first, and can't be entered.
enum class ENTITY_STATE : int { INIT, IDLE, LOCKED, STICK_MOVE, CLICK_MOVE, NAVI_MOVE, SKILL, CHASE, DEAD, NONE = 999 };

/// The states in which the navigation agent moves the entity.
constexpr bool IsNavigationState(ENTITY_STATE state)
{
    return state == ENTITY_STATE::CLICK_MOVE || state == ENTITY_STATE::NAVI_MOVE || state == ENTITY_STATE::CHASE;
}

}
