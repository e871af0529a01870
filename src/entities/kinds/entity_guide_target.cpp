/*
 * Gives a way point its box trigger when the view components are initialised, and loads an effect
 * template if one is named.
 */
#include "entities/kinds/entity_guide_target.h"

#include "app/const/entities.h"
#include "entities/triggers.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityGuideTarget::InitializeViewComponents()
{
    // The trigger hangs on the position agent, not on the effect, so it doesn't depend on one
    // being loaded.
    CreateBoxTrigger(GameConst::TRIGGER_GUIDE_WAY, positionAgent.Get(), {1, 2, 1}, 0);
}

void EntityGuideTarget::CreateEntityObject(std::string_view guideWayPointEffect)
{
    if (!guideWayPointEffect.empty()) LoadTemplate(guideWayPointEffect);
}

void EntityGuideTarget::Describe(TypeBuilder<EntityGuideTarget>& t)
{
    t.Name("Draxen.Entites.EntityGuideTarget").Base<Entity>();
    t.Constructor<GameObject*>();
    t.Method("CreateEntityObject", &EntityGuideTarget::CreateEntityObject);
    t.Method("OnDestroyEntity", &EntityGuideTarget::OnDestroyEntity);
}

static const Registered<EntityGuideTarget> registered;

}
