#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>

namespace Draxen::Entites
{

/// Where and how an item hangs on a character's skeleton. Angles are in degrees.
struct HangData {
    std::string attachHp, hangHp;  // the hang points in use and put away
    std::string animator, anim;
    int hangOnRoot = 0;  // not 0: on the skeleton's root instead of a hang point
    float uiModelScale = 1;
    Vector3 offset, eulerAngle, uiModelOffset;
    std::string attachHp1, hangHp1;  // those of a weapon's second model

    std::string reverseHangBone;  // the item's bone on which the character hangs in turn; empty: it doesn't
    Vector3 reverseHangEulerAngle, reverseHangOffset;

    void Inflate();
};

}
