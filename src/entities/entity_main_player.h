#pragma once

#include "entities/movable_entity.h"
#include "host/object/callback.h"

namespace Draxen::Entites
{

/// The player of this client.
class EntityMainPlayer : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    bool isMainPlayer() const override { return true; }

    static inline bool logicControl = false;  // the native logic moves the main player
    static void SetLogicControlFlag(bool control) { logicControl = control; }

    Callback<void(bool)> actionNearWaterArea;                                 // near water with a trigger
    Callback<void(int)> actionKeyDown, actionPanelKeyDown, actionPanelKeyUp;  // with the action of a hot key
};

}
