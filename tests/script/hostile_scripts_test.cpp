/*
 * Gives the client extreme and unfitting values from scripts and checks that it answers with a
 * readable Lua error or a log entry and keeps its state. One test runs a table of scripts, each
 * with a part of the message it must raise. The others watch the time scale and a Lua table that
 * is pinned for access from C++.
 */
#include "host/scene/time.h"
#include "script/lua_exception.h"
#include "script/lua_jit_arr_access.h"
#include "support/captured_log.h"
#include "support/script_test.h"

using namespace Draxen;
using HostileScripts = ScriptTest;

TEST_F(HostileScripts, GetAClearError)
{
    lua->DoString("object = Host.GameObject.Create('it')");
    const std::pair<const char*, const char*> cases[] = {
        {"Host.RenderTexture.GetTemporary(1, 1, 1, 99, true)", "99 is no Host.RenderTextureFormat"},
        {"Host.RenderTexture.GetTemporary(2^31 - 1, 2^31 - 1)", "a texture can't have the size"},
        {"getmetatable(Host.Light).__index({}, 'x')", "a class of the client is expected"},
        {"Host.Input.GetTouchFinger(-1)", "there is no element -1 in a list of 0"},
        {"object:AddComponent(Host.LineRenderer).positionCount = 2^31 - 1", "a line can't have"},
        {"local block = Host.PropertyBlock.New() block:SetFloat('_A', 1)\n"
         "object:AddComponent(Host.MeshRenderer):SetPropertyBlock(block, 2^31 - 1)",
         "a renderer has no material"},
    };
    for (const auto& [script, error] : cases) {
        try {
            lua->DoString(script);
            ADD_FAILURE() << script;
        } catch (const LuaException& refused) {
            EXPECT_NE(std::string_view(refused.what()).find(error), std::string_view::npos) << refused.what();
        }
    }
    // The scripts share this global object, so it is destroyed once they have all run.
    DestroyNow(lua->DoString("return object").As<Object*>());
}

TEST_F(HostileScripts, CantFreezeTheFrameByTheTimeScale)
{
    const CapturedLog log;
    // Too large, negative and not a number: each logs one error and leaves the scale at 1.
    lua->DoString("for _, scale in ipairs{1e9, -1, 0 / 0} do DZ.Utils.Utils.SetTimeScale(scale) end");
    EXPECT_EQ(log.Count(LogType::Error, "SetTimeScale"), 3);
    EXPECT_EQ(Time::timeScale, 1);
}

TEST_F(HostileScripts, APinnedTableIsNotReadAfterItsCollection)
{
    // The second round replaces the table's metatable after pinning, so noticing the collection
    // must not depend on it.
    for (const std::string afterPinning : {"", "setmetatable(t, {})"}) {
        lua->DoString(R"(
            local API = LuaCSMemory.LuaArrAccessAPI
            t, access = {7, 8}, API.CreateLuaShareAccess()
            API.PinFunction(API.AddressOf(t), access)
            assert(next(t, 2) == nil)
        )" + afterPinning);
        FreeEnded();
        // While t is held, the pin outlasts two full collections. Once t is nil, access must turn
        // invalid although the script still holds access itself.
        lua->DoString("collectgarbage() collectgarbage() assert(access:GetInt(1) == 7)");
        lua->DoString("t = nil collectgarbage() collectgarbage()");
        EXPECT_FALSE(lua->DoString("return access").As<Held<LuaCSMemory::LuaArrAccess>>()->IsValid()) << afterPinning;
    }
}
