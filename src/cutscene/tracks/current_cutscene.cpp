#include "cutscene/tracks/current_cutscene.h"

#include "app/app_facade.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/cutscene_lua_stub.h"
#include "cutscene/cutscene_manager.h"

namespace Draxen::Timeline
{

static Held<CutsceneLuaStub> CurrentCutscene()
{
    return AppFacade::cutsceneManager ? AppFacade::cutsceneManager->currentCutscene() : nullptr;
}

Ref<CutsceneInitializer> CurrentInitializer()
{
    const auto cutscene = CurrentCutscene();
    return cutscene ? cutscene->initializer.Get() : nullptr;
}

Ref<Transform> CurrentCutsceneRoot()
{
    const auto cutscene = CurrentCutscene();
    return cutscene ? cutscene->cutsceneRoot() : nullptr;
}

}
