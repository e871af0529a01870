/*
 * Owns the Lua virtual machine and is the way into it for the client. Chunks pass through Load and
 * functions through PushFunction or a LuaReference; Run then calls what was pushed and turns a
 * script error into a LuaException with its traceback. The constructor also sets up `require` so
 * that modules come from LuaFileUtils. The pointer `open` names the one live state, and
 * LuaReference takes its owner from there. Callers put a KeepTop around this work because the
 * helpers may leave extra values on the stack.
 */
#include "script/lua_state.h"

#include "core/text.h"
#include "host/device/log.h"
#include "host/object/finally.h"
#include "script/binding/lua_stack.h"
#include "script/lua_exception.h"
#include "script/lua_file_utils.h"
#include "script/lua_function.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_table.h"
#include "script/message_registry.h"
#include "script/upvalue_stores.h"

#include <lua.hpp>

namespace Draxen
{

namespace
{

LuaState* open = nullptr;

/// Where `require` finds scripts: the same files as everyone else.
int FindScript(lua_State* L)
{
    size_t length;
    const char* name = luaL_checklstring(L, 1, &length);
    std::string_view module(name, length);
    // "ui.main.lua" and "ui.main" both become the file name "ui/main".
    if (module.ends_with(".lua")) module.remove_suffix(4);
    std::string fileName(module);
    std::replace(fileName.begin(), fileName.end(), '.', '/');

    // A module is loaded here without passing through Load, so the remembered tables have to be
    // dropped here too.
    open->ForgetFunctions();
    const LuaFileUtils& files = LuaFileUtils::Instance();
    const auto script = files.ReadFile(fileName);
    if (!script) {
        const std::string why = files.FindFileError(fileName);
        if (std::string path; files.FindFile(fileName, path) != LoadMethod::None)
            throw LuaException("error loading module '" + std::string(module) + "':" + why);
        // A string tells `require` that this loader has nothing; it goes on and quotes the text in
        // its own error. A file that is found but cannot be read throws instead.
        lua_pushstring(L, why.c_str());
    } else if (luaL_loadbuffer(L, script->data(), script->size(), ("@" + fileName).c_str()) != 0) {
        throw LuaException("error loading module '" + std::string(module) + "':\n\t" + lua_tostring(L, -1));
    }
    return 1;
}

/// Follows a dotted path down from the globals. Leaves the table that has its end below the end. Scripts may answer for what is
/// not there yet, or raise an error.
int Follow(lua_State* L)
{
    size_t length;
    const char* text = lua_tolstring(L, 1, &length);
    // The view stays valid because the text remains at index 1 until the function returns.
    std::string_view path(text, length);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    for (;;) {
        const size_t dot = std::min(path.find('.'), path.size());
        lua_pushlstring(L, path.data(), dot);
        lua_gettable(L, -2);
        if (dot == path.size() || lua_isnil(L, -1)) return 2;
        // For "dz.cmd.changeScene" the rounds leave the globals with dz, dz with cmd, and at last
        // cmd with changeScene. Dropping the lower table each time keeps just the pair that is
        // returned.
        lua_remove(L, -2);
        path.remove_prefix(dot + 1);
    }
}

/// Leaves the message as it is and keeps the traceback for the exception.
int KeepTraceback(lua_State* L)
{
    if (!lua_isstring(L, 1)) {
        if (!luaL_callmeta(L, 1, "__tostring")) lua_pushfstring(L, "error object is a %s value", luaL_typename(L, 1));
        lua_replace(L, 1);
    }
    // The handler runs before the stack unwinds. Once lua_pcall has returned, the failing calls
    // could no longer be listed.
    luaL_traceback(L, L, nullptr, 1);
    size_t length;
    const char* text = lua_tolstring(L, -1, &length);
    // The upvalue points at the state's lastTraceback, from which Run moves the text into the
    // exception.
    static_cast<std::string*>(lua_touserdata(L, lua_upvalueindex(1)))->assign(text, length);
    lua_settop(L, 1);
    return 1;
}

}

LuaState::LuaState() : registry(std::make_unique<MessageRegistry>(*this))
{
    if (open) throw LuaException("a Lua virtual machine is open already");
    vm = luaL_newstate();
    if (!vm) throw LuaException("no memory for the Lua virtual machine");
    luaL_openlibs(vm);

    lua_pushlightuserdata(vm, &lastTraceback);
    lua_pushcclosure(vm, KeepTraceback, 1);
    // This has to come before the first DoString, because Run fetches the handler by this key.
    errorHandler = luaL_ref(vm, LUA_REGISTRYINDEX);
    DoString(InterpretUpvalueStores, "=upvalue_stores");

    // Modules are preloaded ones or script files. The file layer takes over the patterns that stay below its roots.
    lua_getglobal(vm, "package");
    lua_getfield(vm, -1, "path");
    for (std::string_view pattern : Split(lua_tostring(vm, -1), ';')) {
        // "./?.lua" is handed on as "?.lua", while an absolute pattern such as
        // "/usr/share/lua/?.lua" is left out.
        if (pattern.starts_with("./")) pattern.remove_prefix(2);
        if (!pattern.empty() && !pattern.starts_with('/')) LuaFileUtils::Instance().AddSearchPath(pattern);
    }
    lua_pushliteral(vm, "");
    lua_setfield(vm, -3, "path");
    lua_pop(vm, 1);
    lua_getfield(vm, -1, "loaders");
    lua_pushcfunction(vm, Safe<FindScript>);
    lua_rawseti(vm, -2, 2);
    // Slot 1 stays the loader for preloaded modules and slot 2 is now FindScript. With the usual
    // four loaders, i runs 4 and 3; going from the top down leaves no hole in the list.
    for (int i = static_cast<int>(lua_objlen(vm, -1)); i > 2; --i) {
        lua_pushnil(vm);
        lua_rawseti(vm, -2, i);
    }
    lua_settop(vm, 0);
    LuaJitArrAccess::SetEncoding(vm);
    open = this;
}

LuaState::~LuaState()
{
    Dispose();
}

LuaState* LuaState::current()
{
    return open;
}

lua_State* LuaState::L() const
{
    if (!vm) throw MissingObject("the Lua virtual machine is closed");
    return vm;
}

void LuaState::Dispose()
{
    // The destructor comes here too, so after an explicit Dispose it finds nothing left to do.
    if (!vm) return;
    lua_close(vm);  // finalizers of the scripts still find the state open
    LuaJitArrAccess::UnpinAll();
    vm = nullptr;
    open = nullptr;
    LuaFileUtils::Instance().Dispose();
}

void LuaState::AddSearchPath(std::string_view folder)
{
    std::string pattern(folder);
    if (!pattern.empty() && !pattern.ends_with('/')) pattern += '/';
    LuaFileUtils::Instance().AddSearchPath(pattern + "?.lua");
}

void LuaState::SetGlobal(const char* name, const Value& value)
{
    PushValue(L(), value);
    lua_setglobal(vm, name);
}

void LuaState::Preload(const char* module, int (*opener)(lua_State*))
{
    const KeepTop keep(L());
    lua_getglobal(vm, "package");
    lua_getfield(vm, -1, "preload");
    lua_pushcfunction(vm, opener);
    lua_setfield(vm, -2, module);
}

void LuaState::Run(int args, int results)
{
    constexpr int Deepest = 200;  // as many as Lua allows where it calls itself through C; our own stack holds more
    static int depth = 0;
    // With 5 values on the stack and 2 arguments the function is at 3. The handler goes in at 3
    // and moves the function to 4; after the call, removing 3 leaves the results where the
    // function was.
    const int function = lua_gettop(vm) - args;
    if (depth == Deepest) {
        lua_settop(vm, function - 1);
        throw LuaException("stack overflow: the scripts call themselves through the client");
    }
    ++depth;
    // Lowers the depth on the throwing path as well; otherwise every script error would use up a
    // level for good.
    const Finally left([] { --depth; });
    lua_rawgeti(vm, LUA_REGISTRYINDEX, errorHandler);
    lua_insert(vm, function);
    const int code = lua_pcall(vm, args, results, function);
    if (code == 0) {
        lua_remove(vm, function);
        return;
    }
    // Copied before the stack is cut, since Lua may free the text once it is off the stack.
    const std::string message = lua_isstring(vm, -1) ? lua_tostring(vm, -1) : "unknown error";
    lua_settop(vm, function - 1);
    // Lua skips the handler when memory runs out. Emptying lastTraceback here keeps such an error
    // from carrying the traceback of an earlier one.
    throw LuaException(message, std::exchange(lastTraceback, {}));
}

void LuaState::Load(std::string_view chunk, const std::string& chunkName)
{
    ForgetFunctions();
    if (luaL_loadbuffer(L(), chunk.data(), chunk.size(), chunkName.c_str()) == 0) return;
    const std::string message = lua_tostring(vm, -1);
    lua_pop(vm, 1);
    throw LuaException(message);
}

Value LuaState::DoString(std::string_view chunk, const char* chunkName)
{
    const KeepTop keep(L());
    Load(chunk, chunkName);
    Run(0, 1);
    return ToValue(vm, -1);
}

void LuaState::LoadFile(std::string_view fileName)
{
    const LuaFileUtils& files = LuaFileUtils::Instance();
    const auto script = files.ReadFile(fileName);
    if (!script) throw LuaException("cannot open " + std::string(fileName) + files.FindFileError(fileName));
    Load(*script, "@" + std::string(fileName));
}

Value LuaState::DoFile(std::string_view fileName)
{
    const KeepTop keep(L());
    LoadFile(fileName);
    Run(0, 1);
    return ToValue(vm, -1);
}

Value LuaState::Call(const LuaFunction& function, std::span<const Value> args)
{
    // Push has already put the function on the stack, so KeepTop is told to count one value as its
    // own.
    const KeepTop keep(function.Push(), 1);
    for (const Value& arg : args) PushValue(vm, arg);
    Run(static_cast<int>(args.size()), 1);
    return ToValue(vm, -1);
}

Value LuaState::Call(std::string_view path, std::span<const Value> args)
{
    const KeepTop keep(L());
    if (!PushFunction(path, true)) return {};
    for (const Value& arg : args) PushValue(vm, arg);
    Run(static_cast<int>(args.size()), 1);
    return ToValue(vm, -1);
}

void LuaState::PushPath(std::string_view path)
{
    lua_pushcfunction(L(), Follow);
    lua_pushlstring(vm, path.data(), path.size());
    // Success leaves two values, the holder and the end, but this branch leaves a single nil.
    // Callers may look below the top only after they have checked the top.
    if (lua_pcall(vm, 1, 2, 0) != 0) {  // something on the way is no table
        lua_pop(vm, 1);
        lua_pushnil(vm);
    }
}

// On true the function is on top, with other values possibly below it; on false the leftovers stay
// as well. The caller's KeepTop clears both.
bool LuaState::PushFunction(std::string_view path, bool logMiss)
{
    if (const auto known = holders.find(path); known != holders.end()) {
        // "dz.cmd.changeScene" gives "changeScene". Without a dot rfind answers npos, which plus 1
        // wraps to 0, so the whole path is the name.
        const std::string_view name = path.substr(path.rfind('.') + 1);
        lua_rawgeti(L(), LUA_REGISTRYINDEX, known->second);
        lua_pushlstring(vm, name.data(), name.size());
        // A raw read runs no metamethod and so cannot raise a script error here, outside a
        // protected call. If it finds no function, the full path is followed again.
        lua_rawget(vm, -2);  // the scripts may have another function there by now
        if (lua_isfunction(vm, -1)) return true;
    }
    PushPath(path);
    if (!lua_isfunction(vm, -1)) {
        if (logMiss) Log::Write(LogType::Warning, "Lua function " + std::string(path) + " not exists");
        return false;
    }
    // Other holders, such as userdata, are not remembered because lua_rawget above works on tables
    // alone.
    if (lua_istable(vm, -2) && !holders.contains(path)) {
        lua_pushvalue(vm, -2);
        holders.emplace(path, luaL_ref(vm, LUA_REGISTRYINDEX));
    }
    return true;
}

void LuaState::ForgetFunctions()
{
    // Each key pins its table in the registry, so it has to be released before the map forgets it.
    for (const auto& [path, key] : holders) luaL_unref(vm, LUA_REGISTRYINDEX, key);
    holders.clear();
}

Held<LuaFunction> LuaState::GetFunction(std::string_view path, bool logMiss)
{
    const KeepTop keep(L());
    return PushFunction(path, logMiss) ? Make<LuaFunction>(vm, -1) : nullptr;
}

Held<LuaTable> LuaState::GetTable(std::string_view path)
{
    const KeepTop keep(L());
    PushPath(path);
    if (lua_istable(vm, -1)) return Make<LuaTable>(vm, -1);
    Log::Write(LogType::Warning, "Lua table " + std::string(path) + " not exists");
    return nullptr;
}

LuaReference::LuaReference(lua_State* L, int position) : owner(open)
{
    // luaL_ref pops what it stores, so it gets a copy and the caller's stack stays as it was.
    lua_pushvalue(L, position);
    key = luaL_ref(L, LUA_REGISTRYINDEX);
}

LuaReference::~LuaReference()
{
    // Closing the machine takes its registry along, and after that there is no key to release.
    if (owner && owner->isOpen()) luaL_unref(owner->L(), LUA_REGISTRYINDEX, key);
}

lua_State* LuaReference::Push() const
{
    lua_State* L = owner->L();
    lua_rawgeti(L, LUA_REGISTRYINDEX, key);
    return L;
}

}
