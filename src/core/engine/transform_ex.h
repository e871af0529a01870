#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>

namespace Draxen
{

/// Steps on transforms that scripts take in one call.
class TransformEx
{
public:
    static Ref<Transform> FindRecursive(Transform* root, std::string_view name);  // below the root, depth first
    static void ChangeLayersRecursively(Transform& trans, int layer);
    static void ChangeLayersRecursivelyFromTo(Transform& trans, int fromLayer, int toLayer);
    static void ResetValue(Transform& trans);
    static void LookAtPos(Transform& trans, float x, float y, float z);
    static void RotateForLua(Transform& t, Vector3 axis, float degree, int space);  // 0 the world's axes, 1 its own
    static std::string PathFromRoot(const Transform* t);
    static std::string PathFromSubRoot(const Transform& t);  // without the top-most object

    static void Describe(TypeBuilder<TransformEx>& t);
};

}
