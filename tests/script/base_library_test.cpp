/*
 * Runs Lua snippets against the library that scripts lean on: vector maths, the update beat,
 * module loading, routines and the query for client classes. State is kept in Lua globals such as
 * log, so one DoString can set a scene and the next can drive or inspect it. Routines are moved on
 * by UpdateBeat:Run, whose argument is the time passed.
 */
#include "script/lua_exception.h"
#include "script/lua_table.h"
#include "support/script_test.h"

using namespace Draxen;

using BaseLibraryTest = ScriptTest;

TEST_F(BaseLibraryTest, VectorsCrossTheBorderByValue)
{
    const Vector3 turned = lua->DoString("return Quaternion.Euler(10, 20, 30) * Vector3(1, 2, 3)").As<Vector3>();
    EXPECT_EQ(turned, Quaternion::Euler(10, 20, 30) * Vector3(1, 2, 3));
    lua->SetGlobal("place", Value::Of(Vector3{1, 2, 2}));
    lua->SetGlobal("paint", Value::Of(Color{1, 0, 0, 0.5f}));
    lua->DoString("assert(place:Length() == 3 and place + Vector3(1) == Vector3(2, 2, 2) and paint == Color(1, 0, 0, 0.5))");
}

TEST_F(BaseLibraryTest, BeatsRunEveryListener)
{
    lua->DoString(R"(
        log = {}
        local function later() log[#log + 1] = "later" end
        local owner = {name = "owner"}
        local function first(self, time)
            log[#log + 1] = self.name .. time
            UpdateBeat:Remove(first, owner)
            UpdateBeat:Add(later)
        end
        UpdateBeat:Add(first, owner)
        UpdateBeat:Add(function() error("broken") end)
        UpdateBeat:Add(function(time) log[#log + 1] = time end)
    )");
    // The broken listener's error comes out after the run, as the third listener still logs 1. The
    // function added during the run waits for the next one.
    EXPECT_THROW(lua->DoString("UpdateBeat:Run(1)"), LuaException);
    EXPECT_EQ(lua->DoString("return table.concat(log, ' ')").As<std::string>(), "owner1 1");
    EXPECT_THROW(lua->DoString("UpdateBeat:Run(2)"), LuaException);
    EXPECT_EQ(lua->DoString("return table.concat(log, ' ')").As<std::string>(), "owner1 1 2 later");
}

TEST_F(BaseLibraryTest, ModulesLoadByDottedName)
{
    // With true as the second argument a missing module gives nil instead of an error.
    lua->DoString("assert(require_ex('base.classes') == true and require_ex('no.such', true) == nil)");
    EXPECT_THROW(lua->DoString("require_ex('no.such')"), LuaException);
}

TEST_F(BaseLibraryTest, RoutinesWaitInTheMiddleOfTheirWork)
{
    lua->DoString(R"(
        log = ""
        local function note(text) log = log .. text .. " " end
        local function work(name, seconds)
            note(name)
            wait(seconds)
            note(name .. waitUntil(function() return door end))
            error(name .. " fails")
        end
        startRoutine(work, "a", 0.4)
        startRoutine(work, "b", 1)
        stopped = startRoutine(work, "c", 0)
        stopped:stop()
    )");
    // Routine a gets past its 0.4 seconds here while door is still nil, so it goes on waiting; b
    // needs the full second.
    lua->DoString("UpdateBeat:Run(0.5) door = 'open'");
    EXPECT_THROW(lua->DoString("UpdateBeat:Run(0.5)"), LuaException);
    // Starting a routine runs it up to its first wait, hence a, b and c at once. c was stopped
    // there. The other two both note what waitUntil hands back before they fail, so one error
    // doesn't hold up the other routine.
    EXPECT_EQ(lua->DoString("return log").As<std::string>(), "a b c aopen bopen ");
    lua->DoString("UpdateBeat:Run(0.5)");  // those that failed have ended
}

TEST_F(BaseLibraryTest, ScriptsAskWhatTheClientHas)
{
    lua->DoString(R"(
        assert(has("Draxen.AppFacade") and has("Draxen.AppFacade", "luaManager"))
        assert(not has("Draxen.AppFacade", "mgrHolder") and not has("Draxen.NoSuch") and not has("Draxen.NoSuch", "luaManager")))");
}
