#pragma once

#include "entities/movable/movable_entity.h"

using MovementMode = Draxen::Entites::MovableEntity::Mode;

struct BareMode : Draxen::Entites::MovableEntity {
    static constexpr auto mark = &BareMode::Mark;
};

/// Puts an entity into a mode or out of it, without what else belongs to the mode.
inline void SetMode(Draxen::Entites::MovableEntity& entity, MovementMode mode, bool on)
{
    (entity.*BareMode::mark)(mode, on);
}
