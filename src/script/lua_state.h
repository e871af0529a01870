#pragma once

#include "host/object/name_map.h"
#include "host/object/value.h"
#include "script/names.h"

#include <memory>
#include <span>

struct lua_State;

namespace Draxen
{

/// The Lua virtual machine of the client. Only one is open at a time.
class LuaState : public Shared
{
public:
    LuaState();
    ~LuaState() override;

    static LuaState* current();  // none while no virtual machine is open

    lua_State* L() const;  // throws `MissingObject` once it is closed
    bool isOpen() const { return vm; }
    void Dispose();

    void AddSearchPath(std::string_view folder);
    void SetGlobal(const char* name, const Value& value);
    void Preload(const char* module, int (*open)(lua_State*));
    void Start();  // runs the scripts' own base library

    // These raise a script's error as `LuaException` and answer the first result.
    Value DoString(std::string_view chunk, const char* chunkName = "LuaState");
    Value DoFile(std::string_view fileName);
    Value Call(const LuaFunction& function, std::span<const Value> args);
    /// Calls the global function at a dotted path, for example "dz.cmd.changeScene". A missing one is logged and returns none.
    /// The table that has it is remembered until more scripts are loaded: those may put others in its place.
    Value Call(std::string_view path, std::span<const Value> args);
    void ForgetFunctions();

    Held<LuaFunction> GetFunction(std::string_view path, bool logMiss = true);
    Held<LuaTable> GetTable(std::string_view path);

    MessageRegistry& messages() const { return *registry; }

    /// Calls what lies on the stack below its arguments. An error takes both off the stack and is thrown as `LuaException`.
    void Run(int args, int results);

private:
    void PushPath(std::string_view path);
    bool PushFunction(std::string_view path, bool logMiss);
    void Load(std::string_view chunk, const std::string& chunkName);
    void LoadFile(std::string_view fileName);

    lua_State* vm = nullptr;
    int errorHandler = 0;
    std::string lastTraceback;
    std::unique_ptr<MessageRegistry> registry;
    NameMap<int> holders;  // registry keys of the tables that have the functions, by these functions' paths
};

/// Keeps a value of the virtual machine from being collected.
class LuaReference
{
public:
    LuaReference(lua_State* L, int position);
    LuaReference(const LuaReference&) = delete;
    LuaReference& operator=(const LuaReference&) = delete;
    ~LuaReference();

    LuaState& state() const { return *owner; }
    lua_State* Push() const;  // throws `MissingObject` once the virtual machine is closed

private:
    Ref<LuaState> owner;
    int key;
};

}
