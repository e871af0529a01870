#include "app/game_manager.h"

#include "host/object/describe.h"

namespace Draxen::Manager
{

void GameManager::Describe(TypeBuilder<GameManager>& t)
{
    t.Name("Draxen.Manager.GameManager").Base<DZ::Core::BaseMonoManager>();
}

static const Registered<GameManager> registered;

}
