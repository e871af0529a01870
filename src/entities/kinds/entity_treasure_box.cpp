/*
 * Starts the dissolve with the delay and duration it is told, and takes the head node from the
 * skeleton when there is one.
 */
#include "entities/kinds/entity_treasure_box.h"

#include "character/model/skeleton_view.h"
#include "entities/kinds/dissolve.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityTreasureBox::OnEnterOpenedStatus(float delay, float duration)
{
    BeginDissolve(*this, delay, duration);
}

Ref<Transform> EntityTreasureBox::headNode() const
{
    // Until there is a skeleton view, only the base class has an answer.
    return skeletonView() ? skeletonView()->headNode : MovableEntity::headNode();
}

void EntityTreasureBox::Describe(TypeBuilder<EntityTreasureBox>& t)
{
    t.Name("Draxen.Entites.EntityTreasureBox").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityTreasureBox::LoadDefaultResources);
    t.Method("OnEnterOpenedStatus", &EntityTreasureBox::OnEnterOpenedStatus);
    // No setter is given, so the property can only be read.
    t.Property("headNode", &EntityTreasureBox::headNode, nullptr);
}

static const Registered<EntityTreasureBox> registered;

}
