/*
 * Times the ways between C++ and Lua: methods, fields and vectors of a bound class, array reads,
 * calls by path and the start of a machine. All but the last share the machine that State() builds
 * on first use, along with the globals `lamp`, `written`, `array` and `access`. Loop compiles a
 * small script for each case. The start benchmark closes the shared machine, so it has to be
 * registered last.
 */
#include "host/object/describe.h"
#include "ratio.h"
#include "resources/extra_config.h"
#include "script/binding/lua_binder.h"
#include "script/lua_file_utils.h"
#include "script/lua_function.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_state.h"

#include <benchmark/benchmark.h>
#include <lua.hpp>

using namespace Draxen;

namespace
{

class Lamp : public Named
{
public:
    float level = 1;
    Vector3 place;

    float Dim(float by, int times)
    {
        // Called with 0.5 and 2, it lowers the level by 1, so the first call takes it from 1 to 0.
        level -= by * times;
        return level;
    }
    void Move(Vector3 to) { place = to; }
    Vector3 Place() const { return place; }

    static void Describe(TypeBuilder<Lamp>& t)
    {
        t.Name("Bench.Lamp").Base<Named>();
        t.Constructor<>();
        t.Field("level", &Lamp::level);
        t.Method("Dim", &Lamp::Dim);
        t.Method("Move", &Lamp::Move);
        t.Method("Place", &Lamp::Place);
    }
};
const Registered<Lamp> registered;

/// What the binder's `Dim` is measured against.
int HandWrittenDim(lua_State* L)
{
    // The userdata holds a pointer to the lamp, not the lamp itself, hence the second dereference.
    // With a colon call the object is argument 1, and the check raises a Lua error if its
    // metatable isn't this one.
    auto* lamp = *static_cast<Lamp**>(luaL_checkudata(L, 1, "HandWritten"));
    lua_pushnumber(L, lamp->Dim(static_cast<float>(luaL_checknumber(L, 2)), static_cast<int>(luaL_checkinteger(L, 3))));
    return 1;
}

LuaState& State()
{
    // Built once, at the first call. The folder, the binding and the search paths are set before
    // Start, and the globals are made after it.
    static const Held<LuaState> state = [] {
        auto made = Make<LuaState>();
        Load::ExtraConfigLoader::config().luaScriptFolder = GAME_SOURCES "/lua/";
        LuaFileUtils::Instance().IsDebugMode = true;
        LuaBinder::Bind(*made);
        for (const char* folder : {"", "tolua/"}) made->AddSearchPath(folder);
        made->Start();

        lua_State* L = made->L();
        // The metatable stays on the stack while a table with Dim becomes its __index, which is
        // where `written:Dim` is looked up.
        luaL_newmetatable(L, "HandWritten");
        lua_newtable(L);
        lua_pushcfunction(L, HandWrittenDim);
        lua_setfield(L, -2, "Dim");
        lua_setfield(L, -2, "__index");
        *static_cast<Lamp**>(lua_newuserdata(L, sizeof(Lamp*))) = New<Lamp>().Get();
        // Moves the new userdata below the metatable, because lua_setmetatable takes the metatable
        // from the top. After setglobal the stack is as it was at the start.
        lua_insert(L, -2);
        lua_setmetatable(L, -2);
        lua_setglobal(L, "written");
        made->DoString("lamp = Bench.Lamp() array, access = share(64, 1.5)");
        return made;
    }();
    return *state;
}

/// Runs the script's loop of a thousand rounds.
void Loop(benchmark::State& run, const char* body)
{
    // The chunk returns a function, so compiling happens once, outside the timing. The locals
    // spare each round a lookup of the globals `lamp` and `written`.
    const std::string script =
        std::string("return function() local lamp, written = lamp, written for i = 1, 1000 do ") + body + " end end";
    const auto loop = State().DoString(script).script.As<LuaFunction>();
    for (auto _ : run) loop->Call();
    // A call runs 1000 rounds, so the item rate is that of single rounds.
    run.SetItemsProcessed(run.iterations() * 1000);
}

}

// The name after Loop becomes part of the benchmark's name, "Loop/method_hand_written", and the
// ratio below has to spell it the same way.
BENCHMARK_CAPTURE(Loop, method_hand_written, "written:Dim(0.5, 2)");
BENCHMARK_CAPTURE(Loop, method_described, "lamp:Dim(0.5, 2)");
BENCHMARK_CAPTURE(Loop, field_read, "local x = lamp.level");
BENCHMARK_CAPTURE(Loop, field_written, "lamp.level = i");
BENCHMARK_CAPTURE(Loop, vector_argument, "lamp:Move(Vector3(1, 2, i))");
BENCHMARK_CAPTURE(Loop, vector_result, "local p = lamp:Place()");

static void ArrayRead(benchmark::State& run)
{
    const auto access = State().DoString("return access").As<Held<LuaArrAccess>>().As<LuaJitArrAccess>();
    LuaJitArrAccess& array = *access;
    for (auto _ : run) {
        float sum = 0;
        // Indices start at 1, as in Lua, and 64 is the size given to `share` in State().
        for (int i = 1; i <= 64; ++i) sum += array.GetFloat(i);
        benchmark::DoNotOptimize(sum);
    }
    run.SetItemsProcessed(run.iterations() * 64);
}
BENCHMARK(ArrayRead);

static void ArrayReadByApi(benchmark::State& run)
{
    lua_State* L = State().L();
    lua_getglobal(L, "array");
    for (auto _ : run) {
        float sum = 0;
        for (int i = 1; i <= 64; ++i) {
            // Pushes the element above the table. The pop below brings the table back to -1 for
            // the next read.
            lua_rawgeti(L, -1, i);
            sum += static_cast<float>(lua_tonumber(L, -1));
            lua_pop(L, 1);
        }
        benchmark::DoNotOptimize(sum);
    }
    lua_pop(L, 1);
    run.SetItemsProcessed(run.iterations() * 64);
}
BENCHMARK(ArrayReadByApi);

static void CallByPath(benchmark::State& run)
{
    // Defines the function behind the path before the loop, so only the lookup and the call are
    // timed.
    State().DoString("dz = {cmd = {onX = function(a) return a end}}");
    const Value args[] = {Value::Of(1)};
    for (auto _ : run) benchmark::DoNotOptimize(State().Call("dz.cmd.onX", args));
}
BENCHMARK(CallByPath);

/// A new virtual machine with every class and the base library, as at each start of the scripts.
static void Start(benchmark::State& run)
{
    // If nothing else has run, State() first builds the shared machine just to close it here. The
    // library may call a benchmark function more than once, so this has to bear a machine that is
    // closed already.
    State().Dispose();
    for (auto _ : run) {
        const auto state = Make<LuaState>();
        LuaBinder::Bind(*state);
        for (const char* folder : {"", "tolua/"}) state->AddSearchPath(folder);
        state->Start();
        // Closing is timed too, so that machines don't pile up.
        state->Dispose();
    }
}
BENCHMARK(Start);  // last: it closes the one that the others use

static const Ratio callingRatio("Loop/method_described", "Loop/method_hand_written");
static const Ratio readingRatio("ArrayRead", "ArrayReadByApi");
