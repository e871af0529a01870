#include "script/lua_message.h"

#include "host/object/describe.h"
#include "script/lua_state.h"

namespace Draxen
{

LuaMessage::~LuaMessage()
{
    if (state) state->messages().CollectLuaMessage(msgId);
}

void LuaMessage::Invoke(const Value* args, int count, Value& answer)
{
    if (state) answer = state->messages().Send(msgId, {args, static_cast<size_t>(count)}, result);
}

Value LuaMessage::Send(LuaMsgId id, std::span<const Value> args, const Holds& result)
{
    LuaState* state = LuaState::current();
    return state ? state->messages().Send(static_cast<int>(id), args, result) : Value();
}

LuaEvent::~LuaEvent()
{
    if (state && state->isOpen()) state->messages().ForgetEvent(owner.Id(), event, msgId);
}

void LuaEvent::Invoke(const Value* args, int count, Value&)
{
    if (state) state->messages().Send(msgId, {args, static_cast<size_t>(count)});
}

void LuaEvent::Add(lua_State* L, int position)
{
    state->messages().RegisterLuaMessage(L, position, msgId, MessageRegistry::SignOf(*event.event->listener));
    if (listener) return;
    Value self;
    new (&self.script) Held<ScriptHandle>(this);
    self.kind = Kind::Script;
    listener = event.event->add(Place(), self);
}

void LuaEvent::Remove(lua_State* L, int position)
{
    if (!state->messages().UnregisterLuaMessage(L, position, msgId) && listener)
        event.event->remove(Place(), std::exchange(listener, 0));
}

void LuaEvent::RemoveAll()
{
    state->messages().UnregisterLuaMessageAll(msgId);
    if (listener) event.event->remove(Place(), std::exchange(listener, 0));
}

void* LuaEvent::Place() const
{
    return event.In(event.isStatic ? nullptr : owner.operator->());
}

void LuaEvent::Describe(TypeBuilder<LuaEvent>& t)
{
    t.Name("Draxen.LuaEvent").Base<ScriptHandle>();
}

static const Registered<LuaEvent> registered;

}
