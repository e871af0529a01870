#pragma once

#include "app/base_manager.h"

namespace Draxen::FreeWalk
{

/// Lets a developer walk a scene without a server.
class FreeWalkManager : public DZ::Core::BaseManager
{
public:
    static inline bool FREE_WALK_MODE = false;  // it is on
    static inline bool NO_COLLIDER = false;     // forward flight ignores collisions
    static inline bool fullShadow = false;      // read by the scripts' shadow settings

    static void EnterFreeWalk();
    static void LeaveFreeWalk();
    static bool NoColliderMode() { return FREE_WALK_MODE && NO_COLLIDER; }

    // TODO(movement/freewalk): load a scene and a player without a server, with the login panel and the HUD

    static void Describe(TypeBuilder<FreeWalkManager>& t);
};

}
