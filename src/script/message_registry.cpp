/*
 * Calls script functions through a shared array: arguments go into numbered slots, the handlers of
 * the id get them as parameters, and the answer comes back in the slot behind them. `Send` drives
 * this path. A `Sign` tells how many slots each parameter takes, so sender and handler must agree
 * on it. Callbacks and events are kept only by `Ref`, while their handlers stay until they are
 * collected or forgotten. Handlers may register, unregister and send during a message, so a list
 * is compacted only when no call for its id is under way.
 */
#include "script/message_registry.h"

#include "host/object/finally.h"
#include "host/object/member.h"
#include "script/binding/lua_stack.h"
#include "script/lua_exception.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_message.h"
#include "script/lua_state.h"

#include <lua.hpp>

namespace Draxen
{

namespace
{

// The position in both tables is the code in a sign: Vector3 is code 2 and takes 3 slots. Code 0
// covers all other kinds with one slot.
constexpr Kind KindOfCode[] = {Kind::None, Kind::Vector2, Kind::Vector3, Kind::Color};
constexpr int SlotsOfCode[] = {1, 2, 3, 4};

int CodeOf(Kind kind)
{
    for (int code = 1; code < 4; ++code) {
        if (KindOfCode[code] == kind) return code;
    }
    return 0;
}

/// Takes a signature apart.
struct Layout {
    // Example: a function that answers a number for a Vector3 and a number has the sign 0x205. Bit
    // 0 is the result, the 2 in bits 1 to 3 counts the parameters, then come the codes 0, 2 and 0.
    // `Slots` gives 3 + 1 = 4.
    MessageRegistry::Sign sign;

    bool hasResult() const { return sign & 1; }
    int params() const { return sign >> 1 & 7; }
    int ResultCode() const { return sign >> 4 & 3; }
    int Code(int param) const { return sign >> (4 * (param + 1 + hasResult())) & 3; }
    int Slots() const
    {
        int slots = 0;
        for (int i = 0; i < params(); ++i) slots += SlotsOfCode[Code(i)];
        return slots;
    }
};

/// Pushes a call's parameters out of the message's slots, which lie on the stack from `slot` on. Returns the place behind them.
int PushParameters(lua_State* L, const Layout& layout, int slot)
{
    for (int param = 0; param < layout.params(); ++param) {
        if (const int code = layout.Code(param)) {
            Value value;
            value.kind = KindOfCode[code];
            for (int f = 0; f < SlotsOfCode[code]; ++f) value.floats[f] = static_cast<float>(lua_tonumber(L, slot++));
            PushValue(L, value);
        } else {
            lua_pushvalue(L, slot++);
        }
    }
    return slot;
}

/// Pops a handler's result into the shared array.
void StoreResult(lua_State* L, int code, LuaJitArrAccess& buffer, int index)
{
    Value vector;
    if (code && ReadValue(L, lua_gettop(L), {KindOfCode[code]}, vector)) {
        for (int f = 0; f < SlotsOfCode[code]; ++f) buffer.SetDouble(index + f, vector.floats[f]);
        lua_pop(L, 1);
    } else {
        buffer.SetObject(L, index);
    }
}

}

MessageRegistry::Sign MessageRegistry::SignOf(const Holds& function)
{
    const bool hasResult = function.element->kind != Kind::None;
    Sign sign = hasResult | function.params << 1;
    // `element[0]` is the result and the parameters follow it, so without a result the codes start
    // from `element[1]`. Three bits hold the count, which limits a function to seven parameters.
    for (int i = !hasResult, shift = 4; i <= function.params; ++i, shift += 4)
        sign |= Sign(CodeOf(function.element[i].kind)) << shift;
    return sign;
}

void MessageRegistry::InitMsgBufferAccess(const Held<LuaArrAccess>& access)
{
    lua_State* L = state.L();
    // Cleared before the checks, so an absent or invalid array leaves `buffer` at 0 and `Send`
    // does nothing.
    if (buffer) luaL_unref(L, LUA_REGISTRYINDEX, std::exchange(buffer, 0));
    msgBufferAccess = access.As<LuaJitArrAccess>();
    if (!msgBufferAccess || !msgBufferAccess->IsValid()) return;
    LuaJitArrAccess::PushTable(L, msgBufferAccess->TableRawPtr);
    buffer = luaL_ref(L, LUA_REGISTRYINDEX);
}

void MessageRegistry::SetMsgBufferData(int& index, const Value& value)
{
    if (value.kind == Kind::Integer && FitsNumber(value.integer))
        return msgBufferAccess->SetDouble(index++, static_cast<double>(value.integer));
    switch (value.kind) {
        case Kind::Bool: msgBufferAccess->SetBool(index++, value.integer != 0); break;
        case Kind::Number: msgBufferAccess->SetDouble(index++, value.number); break;
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Color:
            for (int i = 0; i < SlotsOfCode[CodeOf(value.kind)]; ++i) msgBufferAccess->SetDouble(index++, value.floats[i]);
            break;
        default: PushValue(state.L(), value); msgBufferAccess->SetObject(state.L(), index++);
    }
}

/// A number, vector or text that the script answered with another type is the default.
Value MessageRegistry::GetMsgBufferData(int index, const Holds& holds) const
{
    if (const int code = CodeOf(holds.kind)) {
        if (!msgBufferAccess->IsNumber(index)) return {};
        Value vector;
        vector.kind = holds.kind;
        for (int i = 0; i < SlotsOfCode[code]; ++i) vector.floats[i] = static_cast<float>(msgBufferAccess->GetDouble(index + i));
        return vector;
    }
    if (holds.kind == Kind::Bool) return Value::Of(msgBufferAccess->GetBool(index));
    if (holds.kind == Kind::View) return Value::Of(msgBufferAccess->GetString(index));
    if (holds.kind == Kind::Integer || holds.kind == Kind::Number) {
        if (!msgBufferAccess->IsNumber(index)) {
            Value longId;
            Value::Of(msgBufferAccess->GetString(index)).Convert(holds, longId);
            return longId;
        }
        Value number = Value::Of(msgBufferAccess->GetDouble(index));
        // The bound lies just below 2^63, about 9.22e18, so what passes can be turned into a
        // 64-bit integer without overflow. Infinity and NaN fail the test and give none.
        return holds.kind == Kind::Number || std::fabs(number.number) < 9e18 ? number : Value();
    }
    lua_State* L = state.L();
    const KeepTop keep(L);
    msgBufferAccess->GetObject(L, index);
    return ToValue(L, -1);
}

Value MessageRegistry::Send(int id, std::span<const Value> args, const Holds& result)
{
    if (!buffer || !state.isOpen()) return {};
    // After the loop `index` is the slot behind the arguments, where `TriggerLuaMessage` leaves
    // the answer if the handler's sign takes as many slots. A Vector3 and a number fill 1 to 4, so
    // the answer starts at 5.
    int index = 1;
    for (const Value& arg : args) SetMsgBufferData(index, arg);
    return TriggerLuaMessage(id) && result.kind != Kind::None ? GetMsgBufferData(index, result) : Value();
}

bool MessageRegistry::TriggerLuaMessage(int id)
{
    const auto found = handlers.find(id);
    if (found == handlers.end()) return false;
    Handlers& its = found->second;
    ++its.running;  // handlers that go meanwhile are only marked
    const Finally ended([&] {
        if (--its.running == 0) Sweep(id);
    });

    lua_State* L = state.L();
    const KeepTop keep(L);
    lua_rawgeti(L, LUA_REGISTRYINDEX, buffer);
    const int table = lua_gettop(L);

    // All slots are read before the first call, and the answer is written after the last one: a message that a handler sends
    // writes over them.
    int slots = 0;
    for (const Handler& handler : its.list) slots = std::max(slots, Layout{handler.sign}.Slots());
    lua_checkstack(L, slots + 16);
    for (int i = 1; i <= slots; ++i) lua_rawgeti(L, table, i);

    // Reserves a place below the calls. Each result replaces the one before, so the last handler
    // with a result gives the answer.
    lua_pushnil(L);
    const int answer = lua_gettop(L);
    int code = 0, place = 0;  // of the answer in the array
    std::exception_ptr failure;
    // `count` is taken once, so a handler registered during the message waits for the next one;
    // its slots may not have been read.
    for (size_t i = 0, count = its.list.size(); i < count; ++i) {
        // A copy, since a handler that registers another can make the list reallocate.
        const Handler handler = its.list[i];
        if (!handler.function) continue;
        const Layout layout{handler.sign};
        lua_rawgeti(L, LUA_REGISTRYINDEX, handler.function);
        // Made relative to the table, the position is an array slot again: with the table at 5 and
        // 4 slots used, 10 - 5 gives 5.
        const int behind = PushParameters(L, layout, table + 1) - table;
        try {
            state.Run(layout.params(), layout.hasResult());
        } catch (const LuaException&) {  // the others are called all the same, except by a message that sends itself
            if (its.running > 1) throw;
            if (!failure) failure = std::current_exception();
            continue;
        }
        if (!layout.hasResult()) continue;
        lua_replace(L, answer);
        code = layout.ResultCode();
        place = behind;
    }
    if (failure) std::rethrow_exception(failure);
    if (place) StoreResult(L, code, *msgBufferAccess, place);
    return place != 0;
}

void MessageRegistry::RegisterLuaMessage(lua_State* L, int position, int id, Sign sign)
{
    // The pointer identifies the function while the registry key keeps it alive; once it is freed,
    // another function could get the same address.
    const void* identity = lua_topointer(L, position);
    auto& list = handlers[id].list;
    for (const Handler& handler : list) {
        if (handler.function && handler.identity == identity) return;
    }
    lua_pushvalue(L, position);
    list.push_back({luaL_ref(L, LUA_REGISTRYINDEX), identity, sign});
}

bool MessageRegistry::UnregisterLuaMessage(lua_State* L, int position, int id)
{
    const auto found = handlers.find(id);
    if (found == handlers.end()) return false;
    const void* identity = lua_topointer(L, position);
    bool hasOthers = false;
    for (Handler& handler : found->second.list) {
        if (!handler.function) continue;
        if (handler.identity == identity)
            luaL_unref(L, LUA_REGISTRYINDEX, std::exchange(handler.function, 0));
        else
            hasOthers = true;
    }
    Sweep(id);
    return hasOthers;
}

void MessageRegistry::UnregisterLuaMessageAll(int id)
{
    const auto found = handlers.find(id);
    if (found == handlers.end()) return;
    for (Handler& handler : found->second.list) {
        if (handler.function) luaL_unref(state.L(), LUA_REGISTRYINDEX, std::exchange(handler.function, 0));
    }
    Sweep(id);
}

void MessageRegistry::Sweep(int id)
{
    const auto found = handlers.find(id);
    // A running message goes through the list by position, so removing entries would make it skip
    // handlers. The outermost call sweeps when it ends.
    if (found == handlers.end() || found->second.running) return;
    std::erase_if(found->second.list, [](const Handler& handler) { return !handler.function; });
    if (found->second.list.empty()) handlers.erase(found);
}

int MessageRegistry::PeekLuaMessageId(const FunctionKey& function)
{
    int& id = functionIds[function];
    if (id) return id;
    if (freeIds.empty()) return id = nextId++;
    id = freeIds.back();
    freeIds.pop_back();
    return id;
}

void MessageRegistry::ReturnLuaMessageId(int id, const FunctionKey& function)
{
    functionIds.erase(function);
    // From here on another function may get the id, so the old handlers must be gone first.
    freeIds.push_back(id);
}

Held<ScriptHandle> MessageRegistry::CallbackOf(lua_State* L, int position, const Holds& function)
{
    // Another type of callback passes its arguments and reads its answer in another way: there the function has another id.
    const FunctionKey key{lua_topointer(L, position), function.element};
    const int id = PeekLuaMessageId(key);
    StandIn& known = luaMsgMap[id];
    // The message may have ended while its id still waits to be collected. Then a new one takes
    // over the id, and `RegisterLuaMessage` keeps the handler already there.
    if (known.message) return Held<ScriptHandle>(known.message);
    const auto message = Make<LuaMessage>(state, id, *function.element);
    known = {message, key};
    RegisterLuaMessage(L, position, id, SignOf(function));
    return message;
}

Held<LuaEvent> MessageRegistry::EventOf(Referable* owner, const Member& event)
{
    Ref<LuaEvent>& known = eventMsgMap[{owner ? owner->Id() : 0, &event}];
    if (known) return Held<LuaEvent>(known);
    const auto made = Make<LuaEvent>(state, --lastEventId, owner, event);
    known = made;
    return made;
}

void MessageRegistry::ForgetEvent(int32_t owner, const Member& event, int id)
{
    UnregisterLuaMessageAll(id);
    const auto found = eventMsgMap.find({owner, &event});
    // A new object for the same event may have taken the entry meanwhile; then it stays.
    if (found != eventMsgMap.end() && !found->second) eventMsgMap.erase(found);
}

void MessageRegistry::CollectLuaMessage(int id)
{
    // Only notes the id, because the Lua state must not be used from another thread while it is at
    // work.
    const std::lock_guard lock(gcMutex);
    gcLuaMsgList.push_back(id);
}

void MessageRegistry::CollectLuaMessage()
{
    std::vector<int> ended;
    {
        // The list is swapped out, so other threads can add ids without waiting for the releases
        // below.
        const std::lock_guard lock(gcMutex);
        ended.swap(gcLuaMsgList);
    }
    for (const int id : ended) {
        const auto found = luaMsgMap.find(id);
        if (found == luaMsgMap.end() || found->second.message) continue;  // released before, or the function has a new callback
        // The order matters: the handlers go before the id is free again, and the map entry goes
        // last because it holds the function's key.
        UnregisterLuaMessageAll(id);
        ReturnLuaMessageId(id, found->second.function);
        luaMsgMap.erase(found);
    }
}

}
