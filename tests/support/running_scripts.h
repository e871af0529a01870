/*
 * Puts a Lua, a core and a game manager into the accessors of `AppFacade` and takes them out again
 * at the end. Construction only makes them, so a test can prepare more before `Start`. The
 * environment variable GAME_SOURCES must name the folder that contains "lua".
 */
#pragma once

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "app/lua_manager.h"
#include "host/scene/game_object.h"
#include "resources/extra_config.h"
#include "script/logic/core_manager.h"
#include "script/lua_file_utils.h"
#include "script/lua_utils.h"
#include "support/run_folder.h"

/// The managers that scripts need. `Start` runs the game's scripts.
class RunningScripts
{
public:
    RunningScripts()
    {
        Draxen::Load::ExtraConfigLoader::config().luaScriptFolder = std::string(getenv("GAME_SOURCES")) + "/lua/";
        Draxen::LuaFileUtils::Instance().IsDebugMode = true;
        Draxen::AppFacade::luaManager = scripts;
        Draxen::AppFacade::coreManager = core;
        Draxen::AppFacade::gameManager = holder->AddComponent<Draxen::Manager::GameManager>();
    }
    ~RunningScripts()
    {
        scripts->Destroy();
        core->Destroy();  // the logic must not keep the closed virtual machine
        host::DestroyNow(holder.Get());
        Draxen::LuaFileUtils::Instance().IsDebugMode = false;
        Draxen::AppFacade::luaManager = nullptr;
        Draxen::AppFacade::coreManager = nullptr;
        Draxen::AppFacade::gameManager = nullptr;
        // Dropped by hand, because as members they would be released only after `FreeEnded` has
        // run.
        scripts = nullptr;
        core = nullptr;
        host::FreeEnded();
    }
    RunningScripts(const RunningScripts&) = delete;

    void Start()
    {
        scripts->Init();
        core->InitStart();
        // Marked last, once both managers have started.
        Draxen::LuaUtils::SignLuaScriptAsInited();
    }

    // Declared first, so the paths are set before any manager is made, and the folder is removed
    // after them.
    RunFolder folder;
    host::Ref<host::GameObject> holder = host::GameObject::Create("GameManager");
    host::Held<Draxen::Manager::LuaManager> scripts = host::Make<Draxen::Manager::LuaManager>();
    host::Held<Draxen::Core::CoreManager> core = host::Make<Draxen::Core::CoreManager>();
};
