/*
 * Finds a caller's cutscene by its own link first and otherwise through the cutscene manager, then
 * goes from the initializer by its player to the root transform.
 */
#include "cutscene/tracks/current_cutscene.h"

#include "app/app_facade.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/cutscene_lua_stub.h"
#include "cutscene/cutscene_manager.h"
#include "cutscene/cutscene_player.h"

namespace Draxen::Timeline
{

Ref<CutsceneInitializer> InitializerOf(const ICutsceneInitializer& caller)
{
    if (caller.cutsceneInitializer) return caller.cutsceneInitializer;
    const auto cutscene = AppFacade::cutsceneManager ? AppFacade::cutsceneManager->currentCutscene() : nullptr;
    return cutscene ? cutscene->initializer.Get() : nullptr;
}

Ref<Transform> CutsceneRootOf(const ICutsceneInitializer& caller)
{
    const auto initializer = InitializerOf(caller);
    // An initializer may have no player, which gives null too.
    return initializer && initializer->player ? initializer->player->transform() : nullptr;
}

}
