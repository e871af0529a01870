/*
 * Drives the scripts' global beat tables from the component's frame callbacks. Each callback asks
 * HasBeats first, which fetches the three tables on first use, and then invokes Run with the table
 * itself as first argument, since Invoke does not pass it.
 */
#include "script/lua_looper.h"

#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_exception.h"
#include "script/lua_table.h"
#include "script/message_registry.h"

namespace Draxen
{

void LuaLooper::Attach(LuaState* state)
{
    lua = state;
    UpdateBeat = LateUpdateBeat = FixedUpdateBeat = nullptr;
}

bool LuaLooper::HasBeats()
{
    // FixedUpdateBeat is fetched last, so once it is set the other two are set as well.
    if (!lua || FixedUpdateBeat) return static_cast<bool>(lua);
    const auto fetch = [this](const char* name) {
        const Value beat = lua->DoString(std::string("return ") + name);
        if (beat.kind == Kind::Shared) return beat.As<Held<LuaTable>>();
        // With the state let go, a later callback returns at once instead of fetching and throwing
        // again.
        Attach(nullptr);
        DestroyLater(this);
        throw LuaException("Lua table " + std::string(name) + " not exists");
    };
    UpdateBeat = fetch("UpdateBeat");
    LateUpdateBeat = fetch("LateUpdateBeat");
    FixedUpdateBeat = fetch("FixedUpdateBeat");
    return true;
}

void LuaLooper::Update()
{
    if (!HasBeats()) return;
    lua->messages().CollectLuaMessage();
    UpdateBeat->Invoke("Run", UpdateBeat, Time::deltaTime, Time::unscaledDeltaTime);
}

void LuaLooper::LateUpdate()
{
    if (HasBeats()) LateUpdateBeat->Invoke("Run", LateUpdateBeat);
}

void LuaLooper::FixedUpdate()
{
    if (HasBeats()) FixedUpdateBeat->Invoke("Run", FixedUpdateBeat, Time::fixedDeltaTime);
}

void LuaLooper::Describe(TypeBuilder<LuaLooper>& t)
{
    t.Name("Draxen.LuaLooper").Base<Component>();
}

static const Registered<LuaLooper> registered;

}
