/*
 * Shows a model or a template and reports the skeleton as loaded in either case. A model reports
 * through eventSkeletonLoaded, a template through OnInstantiated. The listener is added in
 * InitializeViewComponents, which therefore has to run before LoadDefaultResources.
 */
#include "entities/kinds/entity_mechanism.h"

#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityMechanism::CreateViewComponents()
{
    Utility::EntityUtility::CreateModelRelatedViews(this, false);
}

void EntityMechanism::InitializeViewComponents()
{
    InitModelRelatedViews();
    modelView->eventSkeletonLoaded.Add(this, &EntityMechanism::OnMechsnismSkeletonLoaded);
}

void EntityMechanism::LoadDefaultResources()
{
    // A model id other than 0 wins, even if the array names a path as well.
    if (viewInfo->modelId != 0) return ChangeModel(viewInfo.Get());
    const std::string path = shareMem.modelPath();
    // With nothing to load neither callback would come, so the entity reports here.
    if (path.empty()) return OnSkeletonLoaded();
    LoadTemplate(path);
}

void EntityMechanism::OnMechsnismSkeletonLoaded()
{
    if (!skeletonView() || !skeletonView()->skeletonRoot) return;
    OnAnimatorLoaded();
    OnSkeletonLoaded();
}

void EntityMechanism::UpdateModelScale(Vector3 scale)
{
    // The same choice as in loading: without a model id the agent itself is scaled.
    if (viewInfo->modelId != 0) return Entity::UpdateModelScale(scale);
    SetAgentLocalScale(scale);
}

void EntityMechanism::Describe(TypeBuilder<EntityMechanism>& t)
{
    t.Name("Draxen.Entites.EntityMechanism").Base<Entity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityMechanism::LoadDefaultResources);
    t.Method("OnDestroyEntity", &EntityMechanism::OnDestroyEntity);
    t.Method("SetShareMemArr", &EntityMechanism::SetShareMemArr);
    t.Method("UpdateModelScale", &EntityMechanism::UpdateModelScale);
}

static const Registered<EntityMechanism> registered;

}
