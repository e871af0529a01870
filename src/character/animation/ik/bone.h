#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

namespace Draxen::IK
{

/// A bone of the scene, and the local pose that it can be put back to.
struct Point {
    Ref<Transform> transform;
    Vector3 defaultLocalPosition;
    Quaternion defaultLocalRotation;

    void StoreDefaultLocalState();
    void FixTransform() const;
};

/// One joint of a chain as a solver sees it. Poses are in world space.
struct Bone : Point {
    Vector3 readPosition, solverPosition;
    Quaternion readRotation, solverRotation;
    float length = 0, sqrMag = 0;  // to the next bone
    Vector3 axis = Vector3::Left;  // towards the next bone, in this bone's frame

    void Read(Vector3 position, const Quaternion& rotation);
    void Read();  // from the transform
    void Write() const;
};

}
