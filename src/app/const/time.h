#pragma once

#include "core/names.h"
#include "host/scene/routine.h"

namespace Draxen::Const::GameConst
{

// Waits of routines in game time.
inline constexpr EndOfFrame WAIT_END_FRAME;
inline constexpr WaitSeconds WAIT_SEC_QUART{0.25f}, WAIT_SEC_TWO{2};
inline constexpr WaitSeconds WAIT_SEC_DOT_ONE{0.1f}, WAIT_SEC_DOT_ONE_HALF{0.05f};
inline constexpr WaitSeconds FLY_START_WAIT_FIRST{0.8f}, FLY_START_WAIT_SECOND{0.4f};  // when a mount takes off

// In real time: networks and disks are used in a pause, too.
inline constexpr WaitRealSeconds WAIT_SEC_ONE{1};
inline constexpr WaitRealSeconds PLAYER_PREF_FLUSH_DELAY{5};  // until buffered preferences are written

}
