#include "entities/kinds/modelled_entity.h"

#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"

namespace Draxen::Entites
{

void ModelledEntity::CreateViewComponents()
{
    CreateDefaultMovableComponents();
    Utility::EntityUtility::CreateModelRelatedViews(this, false);
}

void ModelledEntity::InitializeViewComponents()
{
    InitDefaultMovableComponents();
    InitModelRelatedViews();
    ListenToSkeleton();
}

void ModelledEntity::LoadDefaultResources()
{
    ChangeModel(viewInfo.Get());
}

void ModelledEntity::ListenToSkeleton()
{
    modelView->eventSkeletonLoaded.Add(this, &ModelledEntity::OnSkeletonEvent);
}

Ref<Transform> ModelledEntity::skeletonRoot() const
{
    return skeletonView() ? skeletonView()->skeletonRoot : nullptr;
}

void ModelledEntity::OnSkeletonEvent()
{
    const Held<ModelledEntity> self = this;  // scripts may destroy it from their callback
    if (skeletonRoot()) OnModelSkeletonLoaded();
}

void ModelledEntity::OnModelSkeletonLoaded()
{
    OnAnimatorLoaded();
    OnSkeletonLoaded();
}

}
