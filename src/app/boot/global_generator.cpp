/*
 * Starts the game when the first scene wakes up, unless a root exists already.
 */
#include "app/boot/global_generator.h"

#include "app/boot/root.h"
#include "host/object/describe.h"

namespace Draxen
{

using GameState::Root;

void GlobalGenerator::Awake()
{
    // A restart loads this scene again while Root lives on, and must not start a second game.
    if (Root::HasInstance()) return;
    Root& root = Root::Instance();
    root.gameObject().name = "Root";
    root.StartGame(Root::GameMode::Online);
}

void GlobalGenerator::Describe(TypeBuilder<GlobalGenerator>& t)
{
    t.Name("Draxen.GlobalGenerator").Base<Component>();
}

static const Registered<GlobalGenerator> registered;

}
