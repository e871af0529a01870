/*
 * Registers the idle state of an offline game with the object system.
 */
#include "app/boot/offline_game.h"

#include "host/object/describe.h"

namespace Draxen::GameState
{

void OfflineGame::Describe(TypeBuilder<OfflineGame>& t)
{
    t.Name("Draxen.GameState.OfflineGame").Base<State>();
}

static const Registered<OfflineGame> registered;

}
