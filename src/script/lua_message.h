#pragma once

#include "script/lua_msg_id.h"
#include "script/lua_state.h"
#include "script/message_registry.h"

namespace Draxen
{

/// A function of the scripts that stands in for a callback of the client. Also the client's way to send numbered messages.
class LuaMessage : public ScriptHandle
{
public:
    LuaMessage(LuaState& state, int msgId, const Holds& result) : msgId(msgId), state(&state), result(result) {}
    ~LuaMessage() override;

    void Invoke(const Value* args, int count, Value& answer) override;

    /// Nothing happens, and the answer is the default, while there are no scripts that take messages.
    template <class... A>
    static void CallMsg(LuaMsgId id, const A&... args)
    {
        const Value list[sizeof...(A) + 1] = {Value::Of(args)...};
        Send(id, {list, sizeof...(A)}, {});
    }
    template <class R, class... A>
    static R InvokeMsg(LuaMsgId id, const A&... args)
    {
        const Value list[sizeof...(A) + 1] = {Value::Of(args)...};
        return Send(id, {list, sizeof...(A)}, ValueKind<R>::holds).template OrDefault<R>();
    }

    const int msgId;

private:
    static Value Send(LuaMsgId id, std::span<const Value> args, const Holds& result);

    Ref<LuaState> state;
    const Holds& result;
};

/// An event of the client as scripts see it: `lamp.onLight = lamp.onLight + listener`, and `-` to take it away.
class LuaEvent : public ScriptHandle
{
public:
    LuaEvent(LuaState& state, int msgId, Referable* owner, const Member& event)
        : msgId(msgId), state(&state), owner(Ref<Referable>::FromUntyped(owner)), event(event)
    {}
    ~LuaEvent() override;

    void Invoke(const Value* args, int count, Value& answer) override;

    void Add(lua_State* L, int position);
    void Remove(lua_State* L, int position);
    void RemoveAll();

    static void Describe(TypeBuilder<LuaEvent>& t);

    const int msgId;

private:
    class Relay;

    void* Place() const;  // throws once the owner has ended
    void StopListening();

    Ref<LuaState> state;
    Ref<Referable> owner;
    const Member& event;
    Ref<ScriptHandle> relay;  // what the event holds while scripts listen
    int listener = 0;         // the event's id for that
};

}
