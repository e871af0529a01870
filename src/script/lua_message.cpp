/*
 * Carries callbacks and events of the client to script functions that the state's MessageRegistry
 * keeps by number. A LuaMessage forwards one callback under its number. A LuaEvent puts a single
 * Relay into the client's event, however many functions scripts add, and the relay passes each
 * raise through the LuaEvent to the registry.
 */
#include "script/lua_message.h"

#include "host/object/describe.h"
#include "script/binding/lua_stack.h"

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

/// Ends with its place in the event, also when the client clears that.
class LuaEvent::Relay : public ScriptHandle
{
public:
    explicit Relay(LuaEvent* event) : event(event) {}
    void Invoke(const Value* args, int count, Value& answer) override { event->Invoke(args, count, answer); }

private:
    // Keeps the LuaEvent alive while the client's event has the relay. The way back is a Ref, so
    // the two do not hold each other.
    const Held<LuaEvent> event;
};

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
    // Without this, functions from before the clearing would be called again through the new
    // relay.
    if (!relay) state->messages().UnregisterLuaMessageAll(msgId);  // the client may have cleared the event
    state->messages().RegisterLuaMessage(L, position, msgId, MessageRegistry::SignOf(*event.event->listener));
    if (relay) return;
    const Held<ScriptHandle> added = Make<Relay>(this);
    relay = added.Get();
    listener = event.event->add(Place(), OfScript(added));
}

void LuaEvent::Remove(lua_State* L, int position)
{
    if (!state->messages().UnregisterLuaMessage(L, position, msgId)) StopListening();
}

void LuaEvent::RemoveAll()
{
    state->messages().UnregisterLuaMessageAll(msgId);
    StopListening();
}

/// While the event is raised it keeps the relay, which must not be taken for one that will be called again.
void LuaEvent::StopListening()
{
    relay = nullptr;
    // The id is zeroed as it is handed over, so a second call finds nothing to remove.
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
