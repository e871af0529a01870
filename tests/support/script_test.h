/*
 * Opens a Lua state on the scripts below GAME_SOURCES for each test and closes it afterwards,
 * without the game's managers.
 */
#pragma once

#include "resources/extra_config.h"
#include "script/binding/lua_binder.h"
#include "script/lua_file_utils.h"
#include "script/lua_state.h"

#include <gtest/gtest.h>

/// Gives each test a virtual machine with every class and the scripts' base library.
class ScriptTest : public testing::Test
{
protected:
    ScriptTest()
    {
        Draxen::Load::ExtraConfigLoader::config().luaScriptFolder = std::string(getenv("GAME_SOURCES")) + "/lua/";
        Draxen::LuaFileUtils::Instance().IsDebugMode = true;
        // Classes and search paths go in before `Start`, so they are there when it runs.
        Draxen::LuaBinder::Bind(*lua);
        for (const char* folder : {"", "tolua/"}) lua->AddSearchPath(folder);
        lua->Start();
    }
    ~ScriptTest() override
    {
        lua->Dispose();
        // Follows `Dispose`, to include what closing the machine lets go.
        host::FreeEnded();
        Draxen::LuaFileUtils::Instance().IsDebugMode = false;
    }

    host::Held<Draxen::LuaState> lua = host::Make<Draxen::LuaState>();
};
