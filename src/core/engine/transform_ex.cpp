/*
 * Searches, re-layers, places and names transforms. The search and the path functions work by
 * recursion, down through the children or up through the parents, while layer changes are left to
 * Layers. Describe lists five of the functions by name.
 */
#include "core/engine/transform_ex.h"

#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/layers.h"
#include "host/scene/transform.h"

namespace Draxen
{

using DZ::Utils::GameLog;

Ref<Transform> TransformEx::FindRecursive(Transform* root, std::string_view name)
{
    if (!root) return nullptr;
    // A child's whole subtree is searched before its next sibling, so a deep match under the first
    // child beats a direct second child. The root's own name isn't tested.
    for (Transform* child : root->children()) {
        if (child->NameEquals(name)) return child;
        if (const Ref<Transform> found = FindRecursive(child, name)) return found;
    }
    return nullptr;
}

void TransformEx::ChangeLayersRecursively(Transform& trans, int layer)
{
    // Layers run from 0 to 31; for others nothing below is touched.
    if (layer < 0 || layer > 31) {
        GameLog::DevError("ChangeLayersRecursively error, invalid layer {0} {1}", trans.name(), layer);
        return;
    }
    Layers::Change(trans, layer);
}

void TransformEx::ChangeLayersRecursivelyFromTo(Transform& trans, int fromLayer, int toLayer)
{
    Layers::Change(trans, toLayer, fromLayer);
}

void TransformEx::ResetValue(Transform& trans)
{
    // These are local values, so the object lands on its parent's origin, not the world's.
    trans.SetLocalPosition(Vector3::Zero);
    trans.SetLocalRotation(Quaternion::Identity);
    trans.SetLocalScale(Vector3::One);
}

void TransformEx::LookAtPos(Transform& trans, float x, float y, float z)
{
    trans.LookAt({x, y, z});
}

void TransformEx::RotateForLua(Transform& t, Vector3 axis, float degree, int space)
{
    // Any number but 0 means the object's own axes.
    t.Rotate(axis, degree, space == 0 ? Space::World : Space::Local);
}

std::string TransformEx::PathFromRoot(const Transform* t)
{
    if (!t) return {};
    // The parent's path is built first, so C below B below A gives A/B/C.
    return t->parent() ? PathFromRoot(t->parent()) + "/" + t->name() : t->name();
}

std::string TransformEx::PathFromSubRoot(const Transform& t)
{
    const Transform* parent = t.parent();
    if (!parent) return {};
    // The recursion stops one level below the top: A/B/C gives B/C, B gives B, and A itself gives
    // an empty path.
    return parent->parent() ? PathFromSubRoot(*parent) + "/" + t.name() : t.name();
}

void TransformEx::Describe(TypeBuilder<TransformEx>& t)
{
    t.Name("Host.TransformEx");
    t.Method("ChangeLayersRecursively", &TransformEx::ChangeLayersRecursively);
    t.Method("FindRecursive", &TransformEx::FindRecursive);
    t.Method("LookAtPos", &TransformEx::LookAtPos);
    t.Method("ResetValue", &TransformEx::ResetValue);
    t.Method("RotateForLua", &TransformEx::RotateForLua);
}

static const Registered<TransformEx> registered;

}
