/*
 * Runs the frame passes against a looper component attached to a virtual machine and checks that
 * scripts subscribed to the global beat tables are called in step with them.
 */
#include "script/lua_looper.h"

#include "host/scene/game_object.h"
#include "host/scene/passes.h"
#include "support/captured_log.h"
#include "support/script_test.h"

using namespace Draxen;

using LuaLooperTest = ScriptTest;

TEST_F(LuaLooperTest, BeatsFollowTheFrame)
{
    const auto holder = GameObject::Create("GameManager");
    const auto looper = holder->AddComponent<LuaLooper>();
    looper->Attach(lua.Get());
    lua->SetGlobal("holder", Value::Of(holder));
    lua->DoString(R"(
        assert(holder:GetComponent(Draxen.LuaLooper) and not holder:GetComponent(Draxen.GlobalUpdater))
        log = ""
        UpdateBeat:Add(function(delta, unscaled) log = log .. "u" end)
        LateUpdateBeat:Add(function() log = log .. "l" end)
        FixedUpdateBeat:Add(function(step) log = log .. (step > 0 and "f" or "?") end)
    )");
    // Each run appends one letter, so the four passes in this order spell "fulu"; a step that is
    // not positive would show up as "?".
    for (const auto pass : {Passes::FixedUpdate, Passes::Update, Passes::LateUpdate, Passes::Update}) Passes::Run(pass);
    EXPECT_EQ(lua->DoString("return log").As<std::string>(), "fulu");

    lua->DoString("UpdateBeat = nil");
    looper->Attach(lua.Get());
    const CapturedLog log;
    // With the global gone the pass throws nothing to its caller: one exception is logged and the
    // looper ends, which turns the reference false.
    Passes::Run(Passes::Update);
    FreeEnded();
    EXPECT_EQ(log.Count(LogType::Exception, "Lua table UpdateBeat not exists"), 1);
    EXPECT_FALSE(looper);
    DestroyNow(holder.Get());
}
