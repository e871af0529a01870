/*
 * Gives its subclasses one order of set-up: movable components before model views, first created,
 * then initialised.
 */
#include "entities/kinds/modelled_entity.h"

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
    // Asks for the model whatever its id is; EntityMissile overrides this to skip an id of 0.
    ChangeModel(viewInfo.Get());
}

}
