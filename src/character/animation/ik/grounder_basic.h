#pragma once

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
    /// A bone's local position or rotation. Where the animation doesn't write it, solves would otherwise add up.
    template <class T>
    struct AnimatedValue {
        T animated, solved;

        bool WasAnimated(const T& current) const { return current != solved; }
        const T& Unsolved(const T& current)
        {
            if (WasAnimated(current)) animated = current;
            return animated;
        }
    };

    Ref<Transform> rootTran;
    bool initiated = false;

private:
    Vector3 preRootPos;
    Quaternion preRootRotation{0, 0, 0, 0};  // equals no rotation, so the first test finds movement
};

}
