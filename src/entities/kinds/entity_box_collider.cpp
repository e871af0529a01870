/*
 * Switches a box collider on the skeleton root on or off. Before the root exists the call does
 * nothing and isn't remembered.
 */
#include "entities/kinds/entity_box_collider.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityBoxCollider::RefreshBoxCollider(bool enable)
{
    if (!SkeletonRoot()) return;
    GameObject& root = SkeletonRoot()->gameObject();
    // Only enabling may add a collider. Disabling keeps an existing one for later and leaves a
    // root without one as it is.
    const auto box = enable ? GameObjectEx::GetOrAddComponent<BoxCollider>(root) : root.GetComponent<BoxCollider>();
    if (box) box->SetEnabled(enable);
}

void EntityBoxCollider::Describe(TypeBuilder<EntityBoxCollider>& t)
{
    t.Name("Draxen.Entites.EntityBoxCollider").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityBoxCollider::LoadDefaultResources);
    t.Method("RefreshBoxCollider", &EntityBoxCollider::RefreshBoxCollider);
}

static const Registered<EntityBoxCollider> registered;

}
