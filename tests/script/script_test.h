#pragma once

#include "script/lua_binder.h"
#include "script/lua_state.h"

#include <gtest/gtest.h>

/// Gives each test a virtual machine with every class.
class ScriptTest : public testing::Test
{
protected:
    ScriptTest() { Draxen::LuaBinder::Bind(*lua); }
    ~ScriptTest() override
    {
        lua->Dispose();
        host::FreeEnded();
    }

    host::Held<Draxen::LuaState> lua = host::Make<Draxen::LuaState>();
};
