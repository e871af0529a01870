/*
 * Copies a node's local position, rotation and scale into a value and writes all three back, with
 * a default scale of one rather than zero.
 */
#pragma once

#include "core/names.h"
#include "host/scene/transform.h"

namespace Draxen::Face
{

/// Where a node stands relative to its parent.
struct LocalPose {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale = Vector3::One;

    static LocalPose Of(const Transform& node) { return {node.localPosition(), node.localRotation(), node.localScale()}; }
    void ApplyTo(Transform& node) const
    {
        node.SetLocalPosition(position);
        node.SetLocalRotation(rotation);
        node.SetLocalScale(scale);
    }
};

}
