/*
 * Makes the main player's type, its base, its constructor from a game object and its script
 * callbacks known by name. The callback fields named here are the same ones that OnDestroyEntity
 * clears, so a callback added to this list for scripts to fill needs clearing there too.
 */
#include "entities/entity_main_player.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

void EntityMainPlayer::Describe(TypeBuilder<EntityMainPlayer>& t)
{
    t.Name("Draxen.Entites.EntityMainPlayer").Base<EntityPlayer>();
    t.Constructor<GameObject*>();
    t.Field("actionTriggerEnter", &EntityMainPlayer::actionTriggerEnter);
    t.Field("actionTriggerExit", &EntityMainPlayer::actionTriggerExit);
    t.Field("actionNearWaterArea", &EntityMainPlayer::actionNearWaterArea);
    t.Field("actionKeyDown", &EntityMainPlayer::actionKeyDown);
    t.Field("actionPanelKeyDown", &EntityMainPlayer::actionPanelKeyDown);
    t.Field("actionPanelKeyUp", &EntityMainPlayer::actionPanelKeyUp);
    t.Field("actionPosReset", &EntityMainPlayer::actionPosReset);
    t.Field("actionGMBridgeFunc1", &EntityMainPlayer::actionGMBridgeFunc1);
    t.Field("actionGMBridgeFunc2", &EntityMainPlayer::actionGMBridgeFunc2);
}

static const Registered<EntityMainPlayer> registered;

}
