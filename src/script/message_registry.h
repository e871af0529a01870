#pragma once

#include "host/object/value.h"
#include "script/names.h"

#include <map>
#include <mutex>
#include <span>
#include <unordered_map>

struct lua_State;

namespace Draxen
{

class LuaEvent;

/// Carries numbered messages to the functions that scripts registered for them, through an array that both sides share.
/// Ids below 10000 are fixed; higher ones stand for functions that scripts passed as callbacks, negative ones for events.
class MessageRegistry
{
public:
    /// How the arguments lie in the array. Bit 0: there is a result. Bits 1 to 3: how many parameters. Then 4 bits for each,
    /// the result first: 0 one slot, 1 Vector2, 2 Vector3, 3 Color.
    using Sign = uint64_t;
    static Sign SignOf(const Holds& function);

    static constexpr int minAutoLuaMsgId = 10000;

    explicit MessageRegistry(LuaState& state) : state(state) {}

    /// Messages are silent until scripts have set the array.
    void InitMsgBufferAccess(const Held<LuaArrAccess>& access);

    /// Writes the arguments from slot 1 on, calls the handlers, and reads the result from behind the arguments. None when no
    /// handler gave one. An error of a handler is thrown as `LuaException`.
    Value Send(int id, std::span<const Value> args, const Holds& result = {});

    void RegisterLuaMessage(lua_State* L, int position, int id, Sign sign);  // a function counts once
    bool UnregisterLuaMessage(lua_State* L, int position, int id);           // whether others remain
    void UnregisterLuaMessageAll(int id);

    /// What stands for a function of the scripts in a callback of the client: the same one as long as somebody holds it.
    Held<ScriptHandle> CallbackOf(lua_State* L, int position, const Holds& function);
    /// What scripts see of an event.
    Held<LuaEvent> EventOf(Referable* owner, const Member& event);
    void ForgetEvent(int32_t owner, const Member& event, int id);

    void CollectLuaMessage(int id);  // from any thread; the next frame releases it
    void CollectLuaMessage();

private:
    struct Handler {
        int function;  // registry key; 0 once it is unregistered
        const void* identity;
        Sign sign;
    };
    struct Handlers {
        std::vector<Handler> list;
        int running = 0;
    };

    using FunctionKey = std::pair<const void*, const Holds*>;  // with the type of the callback
    struct StandIn {
        Ref<ScriptHandle> message;
        FunctionKey function;
    };

    void SetMsgBufferData(int& index, const Value& value);
    Value GetMsgBufferData(int index, const Holds& holds) const;
    bool TriggerLuaMessage(int id);  // whether a handler gave a result
    int PeekLuaMessageId(const FunctionKey& function);
    void ReturnLuaMessageId(int id, const FunctionKey& function);
    void Sweep(int id);

    LuaState& state;
    Held<LuaJitArrAccess> msgBufferAccess;
    int buffer = 0;  // registry key of its table
    std::unordered_map<int, Handlers> handlers;

    std::map<FunctionKey, int> functionIds;
    std::unordered_map<int, StandIn> luaMsgMap;
    std::vector<int> freeIds;
    int nextId = minAutoLuaMsgId;

    std::map<std::pair<int32_t, const Member*>, Ref<LuaEvent>> eventMsgMap;
    int lastEventId = 0;

    std::mutex gcMutex;
    std::vector<int> gcLuaMsgList;
};

}
