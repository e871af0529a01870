/*
 * Realigns the model root after the skeleton has loaded and after each change of scale, since
 * either can move the node it is aligned by.
 */
#include "entities/kinds/entity_microphone.h"

#include "core/putil.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityMicrophone::OnModelSkeletonLoaded()
{
    OnAnimatorLoaded();
    Mark(Mode::FreeFall, true);
    actionSkeletonLoaded();
    UpdateModelPos();
}

void EntityMicrophone::UpdateModelScale(Vector3 scale)
{
    MovableEntity::UpdateModelScale(scale);
    UpdateModelPos();
}

void EntityMicrophone::UpdateModelPos()
{
    if (!positionAgent || !modelRoot) return;
    // The offset is measured with the root at zero, or the last shift would be counted again. A
    // node found at (0, 1, 0) in the parent's space puts the root at (0, -1, 0). Without the node
    // the root stays at zero.
    modelRoot->SetLocalPosition(Vector3::Zero);
    if (const auto node = Utility::PUtil::FindByName(*transform, "HP_instrument"))
        modelRoot->SetLocalPosition(-modelRoot->parent()->InverseTransformPoint(node->position()));
}

void EntityMicrophone::Describe(TypeBuilder<EntityMicrophone>& t)
{
    t.Name("Draxen.Entites.EntityMicrophone").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityMicrophone::LoadDefaultResources);
    t.Method("UpdateModelScale", &EntityMicrophone::UpdateModelScale);
}

static const Registered<EntityMicrophone> registered;

}
