#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen
{

/// Lets objects that hang from a moving root trail behind it, and swing back when it stops. It moves those that it had when it
/// was enabled. Times count in steps, of which a second has 15 / `fps`.
class MovePhysics : public Component
{
public:
    void Clear();
    static void AxisLookAt(Transform& tr_self, Vector3 lookPos, Vector3 directionAxis);

    Ref<GameObject> mainRoot;
    std::vector<Ref<GameObject>> targetobjs;
    std::vector<Ref<Transform>> hangingPointList;  // the root stands in for missing ones
    std::vector<Vector3> offsetList;               // from there, turned with the root
    float inertia = 2, heightInertia = 0.4f;       // the lag, by an object's place in the list
    float reboundVelocity = 1, reboundAcc = 30;
    float dampingTime = 5, heigthDumpingTime = 1;  // until it hangs still
    float fps = 60;
    Vector3 direct{0, -1, 0};  // the axis of each object that points at the root

    static void Describe(TypeBuilder<MovePhysics>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    struct Swing {
        Vector3 position, velocity;
        Quaternion atRest;  // local, with `direct` at the root
    };

    Vector3 TargetOf(size_t index) const;

    std::vector<Swing> swings;
    Vector3 mainRootLastPos;
    float stopTimer = 0;
};

}
