#pragma once

#include "core/names.h"
#include "host/scene/game_object.h"
#include "script/lua_table.h"

#include <span>

namespace Draxen::Game
{

/// The table that came with a state. Without one, every field has its default.
class EventParams
{
public:
    explicit EventParams(const LuaTable* table) : table(table) {}

    bool Bool(std::string_view key, bool missing) const { return table ? table->RawGetBool(key, missing) : missing; }
    int Int(std::string_view key, int missing = 0) const { return table ? table->RawGetInt(key, missing) : missing; }
    float Float(std::string_view key, float missing = 0) const { return table ? table->RawGetFloat(key, missing) : missing; }

    template <class T>
    T Get(std::string_view key) const
    {
        return table ? table->RawGet(key, T()) : T();
    }

private:
    const LuaTable* table;
};

// Missing objects are skipped by all of these.
void Show(const Ref<GameObject>& object, bool shown);
void Show(const Ref<Transform>& node, bool shown);
/// Shows that object, wherever it stands in the list, and hides the others; an index beyond the list hides all.
void ShowOnly(std::span<const Ref<GameObject>> objects, int index);
void ShowFirst(std::span<const Ref<GameObject>> objects, int64_t count);
void HideAll(std::span<const Ref<GameObject>> objects);

/// Logs an error when the state selects none of the mechanism's objects.
bool CheckState(const Component& mechanism, std::span<const Ref<GameObject>> objects, int state);

/// The object's clip player, which then no longer plays by itself.
Ref<ClipPlayer> TakeClipPlayer(GameObject* object);
std::vector<Ref<ClipPlayer>> TakeClipPlayers(std::span<const Ref<GameObject>> objects);  // one entry for each

enum class ClipEnd { First, Last };
void StopAt(ClipPlayer* player, ClipEnd end);  // of its default clip

}
