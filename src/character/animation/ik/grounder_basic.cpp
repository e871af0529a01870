/*
 * Detects movement of a grounder's root.
 */
#include "character/animation/ik/grounder_basic.h"

#include "host/scene/transform.h"

namespace Draxen::Game
{

bool GrounderBasic::IsMoving(bool isConsiderY)
{
    if (!rootTran) return false;
    Vector3 moved = rootTran->position() - preRootPos;
    if (!isConsiderY) moved.y = 0;
    // Under 2 cm counts as standing. The old pose is kept then, so slow drift adds up and is
    // noticed.
    if (moved.SquaredLength() < 0.0004f && rootTran->rotation() == preRootRotation) return false;
    preRootPos = rootTran->position();
    preRootRotation = rootTran->rotation();
    return true;
}

}
