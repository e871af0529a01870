/*
 * Covers the virtual machine as the client uses it: calling functions by dotted path, carrying
 * script errors over as exceptions, and reading tables through handles. Several tests compare the
 * height of the Lua stack before and after, since whatever a call leaves there would pile up. The
 * last one checks the garbage collector itself, using only Lua code.
 */
#include "support/script_test.h"

#include "script/lua_exception.h"
#include "script/lua_function.h"
#include "script/lua_table.h"
#include "support/captured_log.h"

#include <lua.hpp>

using namespace Draxen;

using LuaStateTest = ScriptTest;

TEST_F(LuaStateTest, CallsByPathFindWhatStandsThereNow)
{
    lua->DoString("dz = {cmd = {double = function(a) return 2 * a end}}");
    // Calling this replaces the function inside the same table, whereas the later script replaces
    // the whole dz.cmd table. The path has to lead to the new function in both cases: 2 * 21 = 42,
    // then 3 * 21 = 63, then the text.
    lua->DoString("function treble() dz.cmd.double = function(a) return 3 * a end end");
    const Value args[] = {Value::Of(21)};
    EXPECT_EQ(lua->Call("dz.cmd.double", args).As<int>(), 42);
    lua->Call("treble", {});
    EXPECT_EQ(lua->Call("dz.cmd.double", args).As<int>(), 63) << "a script has assigned another one";
    lua->DoString("dz.cmd = {double = function(a) return 'now ' .. a end}");
    EXPECT_EQ(lua->Call("dz.cmd.double", args).As<std::string>(), "now 21");

    // Each lookup of lazy.part runs __index and would raise the counter. Three calls leave it at
    // 1, so a path that has been resolved through a metamethod is not walked again.
    lua->DoString("looked = 0 lazy = setmetatable({}, {__index = function() looked = looked + 1 return {f = print} end})");
    for (int i = 0; i < 3; ++i) lua->Call("lazy.part.f", {});
    EXPECT_EQ(lua->DoString("return looked").As<int>(), 1);

    CapturedLog log;
    EXPECT_EQ(lua->Call("dz.cmd.missing", args).kind, Kind::None);
    // A quote in the path is an ordinary character of the name: the result is an empty value and a
    // warning, not a syntax error.
    EXPECT_EQ(lua->Call("dz.a\"b.c", args).kind, Kind::None);
    EXPECT_EQ(log.Count(LogType::Warning, "Lua function dz.cmd.missing not exists"), 1);
    EXPECT_EQ(log.Count(LogType::Warning, "Lua function dz.a\"b.c not exists"), 1);
}

TEST_F(LuaStateTest, ErrorsKeepTheirMessageAndLeaveTheStack)
{
    const int top = lua_gettop(lua->L());
    // Level 0 keeps Lua from putting a position before the text, so what() can be compared
    // exactly. The inner function is called without return, as a tail call would drop a frame from
    // the traceback.
    lua->DoString("function fail(text) local inner = function() error(text, 0) end inner() end");
    try {
        lua->Call("fail", std::array{Value::Of("no such hat")});
        FAIL();
    } catch (const LuaException& e) {
        EXPECT_STREQ(e.what(), "no such hat");
        EXPECT_NE(e.traceback.find("inner"), std::string::npos);
    }
    EXPECT_THROW(lua->DoString("this is no script"), LuaException);
    EXPECT_EQ(lua_gettop(lua->L()), top);
}

TEST_F(LuaStateTest, TablesReadByKeyAndIndex)
{
    const auto table = lua->DoString(R"(
        return setmetatable({1, 2, count = 7, name = "hat", speed = 1.5, on = false}, {__index = {speed2 = 3, other = "base"}})
    )")
                           .As<Held<LuaTable>>();
    EXPECT_EQ(table->RawGetInt("count", 1), 7);
    EXPECT_EQ(table->RawGetInt("missing", 1), 1);
    EXPECT_FLOAT_EQ(table->RawGetFloat("speed2", 9), 9);  // only reached through the metatable
    // A stored false counts as a value, so the default of true is not used; a value of the wrong
    // type, as in the next line, throws instead of giving the default.
    EXPECT_FALSE(table->RawGetBool("on", true));
    EXPECT_THROW(table->RawGetInt("name", 1), LuaException);
    // Unlike the raw getters, this one follows the metatable. An absent field gives an empty
    // string, but a boolean throws.
    EXPECT_EQ(table->GetStringField("other"), "base");
    EXPECT_EQ(table->GetStringField("nothing"), "");
    EXPECT_THROW(table->GetStringField("on"), LuaException);
    EXPECT_EQ(table->Get("speed2", 0), 3);
    // The table holds only 1 and 2 in its array part, so the third component comes from the
    // default, 9.
    EXPECT_EQ(table->LuaArrayToVector3({7, 8, 9}), (Vector3{1, 2, 9}));
    EXPECT_EQ(table->Length(), 2);
    // The returned array counts from 0, so place 1 holds what Lua keeps at index 2.
    EXPECT_EQ(table->ToArray()[1].As<int>(), 2);
    // Two array items and four named fields make six; what the metatable offers is not included.
    EXPECT_EQ(table->ToDictTable().size(), 6u);

    table->RawSet("call", lua->DoString("return function(a, b) return a - b end"));
    EXPECT_EQ(table->Invoke("call", 5, 3).As<int>(), 2);
    // The name leads to the string "base", which cannot be called; the result is an empty value
    // and no exception.
    EXPECT_EQ(table->Invoke("other", 5).kind, Kind::None);
    EXPECT_EQ(lua_gettop(lua->L()), 0);
}

TEST_F(LuaStateTest, HandlesEndWithTheVirtualMachine)
{
    const auto table = lua->DoString("return {}").As<Held<LuaTable>>();
    const auto function = lua->GetFunction("print");
    // Handles may be held longer than the machine. Using one afterwards throws instead of touching
    // freed Lua memory.
    lua->Dispose();
    EXPECT_THROW(table->Length(), MissingObject);
    EXPECT_THROW(function->Call(), MissingObject);
}

TEST_F(LuaStateTest, AssignedUpvaluesOutliveTheirCoroutine)
{
    // The setter writes to a local of a coroutine that is suspended at first and finished later,
    // so the variable moves off the coroutine's stack while the compiled call stays in use. The
    // loop then stores a fresh table there at a different point of a collection cycle each time,
    // ten steps apart, and drops the other strong reference. If the write did not tell the
    // collector about the new table, the cycle could free it, and the weak table would show nil.
    lua->DoString(R"(
        local coroutineOfKept = coroutine.wrap(function()
            local kept
            coroutine.yield(function(value) kept = value end)
        end)
        keep = coroutineOfKept()
        local given, weak, other = {{}}, setmetatable({}, {__mode = "v"}), {}
        local function give() keep(given[1]) end
        local function callFromC(times) string.gsub(("x"):rep(times), "x", give) end
        callFromC(200)  -- hot enough to be compiled
        coroutineOfKept()

        local function stepsToTheEndOfACycle()
            local steps = 0
            repeat steps = steps + 1 until collectgarbage "step"
            return steps
        end
        collectgarbage("setstepmul", 1)
        collectgarbage()
        for stepsBefore = 1, stepsToTheEndOfACycle(), 10 do
            collectgarbage()
            for _ = 1, stepsBefore do collectgarbage "step" end
            given[1] = {}
            weak[1] = given[1]
            callFromC(1)
            given[1] = other
            stepsToTheEndOfACycle()
            local isAlive = weak[1] ~= nil
            keep(nil)
            assert(isAlive, "what the upvalue holds was collected")
        end
    )");
}
