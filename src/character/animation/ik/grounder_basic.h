#pragma once

#include "character/animation/ik/animated_value.h"
#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// What the grounders of bipeds and mounts share.
class GrounderBasic : public Shared
{
public:
    bool isEnable = true;
    float weight = 0;

    bool IsInitiated() const { return initiated; }
    bool IsIKEnable() const { return initiated && weight > 0; }
    bool IsMoving(bool isConsiderY);  // since the last call that returned true

protected:
    Ref<Transform> rootTran;
    bool initiated = false;

private:
    Vector3 preRootPos;
    Quaternion preRootRotation{0, 0, 0, 0};  // equals no rotation, so the first test finds movement
};

}
