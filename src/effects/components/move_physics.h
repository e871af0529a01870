#pragma once

#include "core/names.h"
#include "host/object/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Lets objects that hang from a moving root trail behind it, and swing back when it stops.
class MovePhysics : public Component
{
public:
    // TODO(effects/components): move and turn the objects each frame, and describe the class
    void Clear()
    {
        mainRoot = nullptr;
        targetobjs.clear();
        hangingPointList.clear();
        offsetList.clear();
    }

    Ref<GameObject> mainRoot;
    std::vector<Ref<GameObject>> targetobjs;
    std::vector<Ref<Transform>> hangingPointList;
    std::vector<Vector3> offsetList;
    float inertia = 2, reboundVelocity = 1, reboundAcc = 30, dampingTime = 5, fps = 60;
    Vector3 direct{0, -1, 0};
    float heigthDumpingTime = 1, heightInertia = 0.4f;
};

}
