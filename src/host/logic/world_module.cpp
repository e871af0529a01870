/*
 * Offers the one ClientWorld to Lua scripts as functions in a global table, and calls back the
 * functions that scripts add there. Arguments pass through small readers that raise a Lua error
 * instead of returning a bad value. Places become voxel places on the way in and world units again
 * on the way out.
 */
#include "host/logic/world_module.h"

#include "host/logic/client_world.h"
#include "host/logic/entries.h"

#include <lua.hpp>

// Places are in world units and yaws in degrees.

namespace host
{

namespace
{

// A double holds every whole number up to 2^53 exactly, so ids and times within it lose nothing in
// Lua's numbers.
constexpr double LargestWhole = 0x1p53;

ClientWorld& World()
{
    return ClientWorld::Get();
}

/// Raises a script error for a number outside of the range, and for not-a-number.
double NumberAt(lua_State* L, int i, double least, double most)
{
    const double number = luaL_checknumber(L, i);
    // Negated because a NaN fails both comparisons and must end up here too.
    if (!(number >= least && number <= most))
        luaL_argerror(L, i, lua_pushfstring(L, "%f is not between %f and %f", number, least, most));
    return number;
}

Vector3 PlaceAt(lua_State* L, int first)
{
    // At this limit a place is 1e8 hundredths, which 32 bits still hold.
    constexpr double Farthest = 1e6;  // voxel places are hundredths, in 32 bits
    const auto number = [L](int i) { return static_cast<float>(NumberAt(L, i, -Farthest, Farthest)); };
    return World().ToVoxel({number(first), number(first + 1), number(first + 2)});
}

int DirectionAt(lua_State* L, int i)
{
    // A full turn has 256 steps: 90 degrees give 64 and -90 give -64. A missing yaw counts as 0.
    return Mathx::FloorToInt(static_cast<float>(luaL_optnumber(L, i, 0)) * 256 / 360);
}

uint32_t IdAt(lua_State* L, int i)
{
    // The signed step gives negative numbers a defined result, wrapped to 32 bits: -1 and
    // 4294967295 mean the same actor.
    return static_cast<uint32_t>(static_cast<int64_t>(NumberAt(L, i, -LargestWhole, LargestWhole)));
}

Actor& ActorAt(lua_State* L, int i)
{
    Actor* const actor = World().Find(IdAt(L, i));
    // This raises a Lua error and doesn't return, so the pointer below is never null.
    if (!actor) luaL_argerror(L, i, "no such actor");
    return *actor;
}

int CreateActor(lua_State* L)
{
    // Read first, so that a bad place raises its error before the actors are touched.
    const Vector3 place = PlaceAt(L, 2);
    World().actors[IdAt(L, 1)].Place(place, DirectionAt(L, 5));
    return 0;
}

int RemoveActor(lua_State* L)
{
    World().actors.erase(IdAt(L, 1));
    return 0;
}

int SetMainActor(lua_State* L)
{
    World().mainActorId = IdAt(L, 1);
    return 0;
}

int SetSpeed(lua_State* L)
{
    constexpr double Fastest = 10000;
    // Kept in hundredths like voxel places: 5 is stored as 500.
    ActorAt(L, 1).speed = static_cast<float>(NumberAt(L, 2, 0, Fastest)) * 100;
    return 0;
}

int Place(lua_State* L)
{
    ActorAt(L, 1).Place(PlaceAt(L, 2), DirectionAt(L, 5));
    return 0;
}

/// Returns x, y, z and the yaw.
int Where(lua_State* L)
{
    const Actor& actor = ActorAt(L, 1);
    const Vector3 place = World().ToWorld(actor.position);
    // The yaw comes back in whole steps, so 100 degrees were stored as 71 and return as 99.84.
    for (const float value : {place.x, place.y, place.z, static_cast<float>(actor.dir) * 360 / 256}) lua_pushnumber(L, value);
    return 4;
}

/// The points are tables with x, y and z.
int Walk(lua_State* L)
{
    Actor& actor = ActorAt(L, 1);
    luaL_checktype(L, 2, LUA_TTABLE);
    std::vector<Vector3> points;
    points.reserve(lua_objlen(L, 2));
    for (size_t i = 1; i <= lua_objlen(L, 2); ++i) {
        lua_rawgeti(L, 2, static_cast<int>(i));
        luaL_checktype(L, -1, LUA_TTABLE);
        // The three coordinates land right above the point's table, where PlaceAt reads them like
        // arguments. A missing axis is nil there and raises an error.
        const int point = lua_gettop(L);
        for (const char* axis : {"x", "y", "z"}) lua_getfield(L, point, axis);
        points.push_back(PlaceAt(L, point + 1));
        // Drops the point's table and its three coordinates, so the stack stays level however many
        // points there are.
        lua_pop(L, 4);
    }
    actor.Walk(std::move(points));
    return 0;
}

int SetDoing(lua_State* L)
{
    ActorAt(L, 1).SetDoing(static_cast<uint8_t>(luaL_checkinteger(L, 2)));
    return 0;
}

/// Returns the scene's id and its minimum corner.
int EnterScene(lua_State* L)
{
    const char* const name = luaL_checkstring(L, 1);
    const Vector3 minimum = World().EnterScene(name).minimum;
    // VoxelWorld::Enter uses the same hash for its id.
    lua_pushinteger(L, SceneHash(name));
    for (const float corner : {minimum.x, minimum.y, minimum.z}) lua_pushnumber(L, corner);
    return 4;
}

int LeaveScene(lua_State*)
{
    World().LeaveScene();
    return 0;
}

int ServerTime(lua_State* L)
{
    lua_pushnumber(L, static_cast<double>(World().ServerTime()));
    return 1;
}

int SetServerTime(lua_State* L)
{
    World().SetServerTime(static_cast<uint64_t>(NumberAt(L, 1, 0, LargestWhole)));
    return 0;
}

}

void AddWorldModule(lua_State* L)
{
    constexpr luaL_Reg Functions[] = {
        {"CreateActor", CreateActor},
        {"RemoveActor", RemoveActor},
        {"SetMainActor", SetMainActor},
        {"SetSpeed", SetSpeed},
        {"Place", Place},
        {"Where", Where},
        {"Walk", Walk},
        {"SetDoing", SetDoing},
        {"EnterScene", EnterScene},
        {"LeaveScene", LeaveScene},
        {"ServerTime", ServerTime},
        {"SetServerTime", SetServerTime},
    };
    lua_newtable(L);
    for (const luaL_Reg& function : Functions) {
        lua_pushcfunction(L, function.func);
        lua_setfield(L, -2, function.name);
    }
    lua_setglobal(L, "world");
}

void CallWorldHook(lua_State* L, const char* name, double argument)
{
    if (!L) return;
    // The paths below leave different numbers of values on the stack; going back to this height
    // clears them all.
    const int top = lua_gettop(L);
    lua_getglobal(L, "world");
    if (lua_istable(L, -1)) lua_getfield(L, -1, name);
    if (lua_isfunction(L, -1)) {
        lua_pushnumber(L, argument);
        // A protected call, so an error in the script's function stops here and doesn't unwind
        // through the caller.
        if (lua_pcall(L, 1, 0, 0) != 0) {
            // Null when the script raised something other than a string or a number.
            const char* const error = lua_tostring(L, -1);
            // The client shows warnings only.
            World().Log(LogicLogLevel::Warning, std::string("world.") + name + ": " + (error ? error : "unknown error"));
        }
    }
    lua_settop(L, top);
}

}
