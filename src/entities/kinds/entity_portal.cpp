/*
 * Builds a portal's view in three steps: make the model views, initialise them and listen for the
 * skeleton, then load the model of its record.
 */
#include "entities/kinds/entity_portal.h"

#include "character/model/model_view.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityPortal::CreateViewComponents()
{
    Utility::EntityUtility::CreateModelRelatedViews(this, false);
}

void EntityPortal::InitializeViewComponents()
{
    InitModelRelatedViews();
    // Belongs before ChangeModel, so that even a skeleton that is ready at once gets reported.
    modelView->eventSkeletonLoaded.Add(this, &Entity::OnSkeletonLoaded);
}

void EntityPortal::LoadDefaultResources()
{
    ChangeModel(viewInfo.Get());
}

void EntityPortal::Describe(TypeBuilder<EntityPortal>& t)
{
    t.Name("Draxen.Entites.EntityPortal").Base<Entity>();
    t.Constructor<GameObject*>();
    t.Method("LoadDefaultResources", &EntityPortal::LoadDefaultResources);
}

static const Registered<EntityPortal> registered;

}
