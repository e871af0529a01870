/*
 * Counts what lives in the client by kind and name, so that a later count can be held against an
 * earlier one. Take first has the scripts let go of garbage and gives every part an id, then the
 * counting methods add to one shared map, `kinds`. That order matters: counted sooner, garbage
 * would look like a leak and parts without an id would be missed. Totals and GrowthSince read the
 * map back with `at`, which throws for a Census that Take didn't make.
 */
#include "programs/client/census.h"

#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "core/text.h"
#include "host/assets/asset_bundle.h"
#include "host/object/living_objects.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/component.h"
#include "host/scene/game_object.h"
#include "host/scene/scenes.h"
#include "host/scene/waiting_routines.h"
#include "host/sound/sound_core.h"
#include "script/lua_state.h"
#include "script/lua_table.h"
#include "script/message_registry.h"

using namespace Draxen;

namespace
{

constexpr char SCENE_OBJECTS[] = "scene objects", COMPONENTS[] = "components", ASSETS[] = "assets", BUNDLES[] = "bundles",
               RENDER_TEXTURES[] = "render textures", SOUND_EVENTS[] = "sound events", ROUTINES[] = "routines",
               SCRIPT_REFERENCES[] = "script references", SHARED[] = "shared objects";
// Sets the order of the reports, and which kinds they mention: one that is counted but not listed
// here would never be printed.
constexpr const char* KINDS[] = {SCENE_OBJECTS, COMPONENTS,        ASSETS, BUNDLES, RENDER_TEXTURES, SOUND_EVENTS,
                                 ROUTINES,      SCRIPT_REFERENCES, SHARED};

int Sum(const std::map<std::string, int>& counts)
{
    int sum = 0;
    for (const auto& [name, count] : counts) sum += count;
    return sum;
}

/// Compiled code keeps the functions that it was made for, a callback what it uses, and the array of messages the last object.
void EndWhatScriptsDropped()
{
    // What the last two steps let go in the first round can only be collected by the scripts in
    // the second. Lua runs the finalizers of dead userdata in one collection and frees them in the
    // next, hence two calls in a row.
    for (int round = 0; round < 2; ++round) {
        AppFacade::luaManager->DoString("require('arrays').messages[1] = 0 jit.flush() collectgarbage() collectgarbage()");
        FreeEnded();
        LuaState::current()->messages().CollectLuaMessage();
    }
}

/// `LivingObjects` knows only what has an id. Most parts of a scene or template get theirs when something first refers to them.
void GiveIdsToAll()
{
    std::vector<Ref<Component>> components;  // referring to them is enough
    const auto refer = [&](const GameObject& object) {
        object.Id();
        object.AddComponentsTo(components);
        return false;
    };
    Scenes::Visit(true, refer);
    for (const Ref<Object>& object : LivingObjects()) {
        const Ref<GameObject> root = object.As<GameObject>();
        // Starts only at roots outside of any scene, such as templates. Their children are reached
        // from there, and the scenes were visited above.
        if (root && !root->transform().parent() && !root->scene()) root->Visit(true, refer);
    }
}

}

Census Census::Take()
{
    EndWhatScriptsDropped();
    GiveIdsToAll();

    Census census;
    // An empty entry for each kind, so that one of which nothing lives is reported as 0 and `at`
    // finds it.
    for (const char* kind : KINDS) census.kinds[kind] = {};
    census.CountObjects();
    census.CountShared();
    census.CountSoundEvents();
    census.CountScripts();
    census.kinds[ROUTINES]["of the client"] = CountWaitingRoutines();
    return census;
}

void Census::CountObjects()
{
    for (const Ref<Object>& object : LivingObjects()) {
        const std::string_view type = object->Class()->ShortName();
        if (object.As<GameObject>())
            ++kinds[SCENE_OBJECTS][object->GetName()];
        else if (object.As<Component>())
            ++kinds[COMPONENTS][std::string(type)];
        else if (object.As<AssetBundle>())
            ++kinds[BUNDLES][object->GetName()];
        else
            ++kinds[object.As<RenderTexture>() ? RENDER_TEXTURES : ASSETS][Format("{0} '{1}'", type, object->GetName())];
    }
}

void Census::CountShared()
{
    for (const auto [type, count] : LivingShared()) {
        // Those without a description can't be told apart, and the host's record of the latest platform calls holds some.
        if (type == &TypeOf<Shared>()) continue;
        const bool isScripts = type->Is(TypeOf<ScriptHandle>()) || type->Is(TypeOf<LuaTable>());
        // Adds instead of assigning, so types with the same short name share one count.
        kinds[isScripts ? SCRIPT_REFERENCES : SHARED][std::string(type->ShortName())] += count;
    }
}

void Census::CountSoundEvents()
{
    // Held until all instances are counted. Without a sound core the kind stays at 0.
    const std::lock_guard lock(SoundCore::mutex);
    if (!SoundCore::current) return;
    SoundCore::current->instances.ForEach(
        [this](uint64_t, const InstanceState& instance) { ++kinds[SOUND_EVENTS][instance.content->path]; });
}

void Census::CountScripts()
{
    kinds[SCRIPT_REFERENCES]["in the registry"] = AppFacade::luaManager->InvokeFunction<int>("tour.countReferences");
    kinds[ROUTINES]["of the scripts"] = AppFacade::luaManager->InvokeFunction<int>("countRoutines");
}

std::string Census::Totals() const
{
    std::vector<std::string> totals;
    for (const char* kind : KINDS) totals.push_back(Format("{0} {1}", Sum(kinds.at(kind)), kind));
    return Join(totals, ", ");
}

std::string Census::GrowthSince(const Census& earlier) const
{
    std::string lines;
    for (const char* kind : KINDS) {
        const CountByName &before = earlier.kinds.at(kind), &now = kinds.at(kind);
        // Only a larger sum counts as growth; names that merely replace each other go unreported.
        if (Sum(now) <= Sum(before)) continue;
        CountByName growth = now;
        // Names that have gone are entered here with a negative count. From a 2, b 1 to a 3, c 1
        // the line ends in "a +1, b -1, c +1", with 4 now and 3 before.
        for (const auto& [name, count] : before) growth[name] -= count;
        std::vector<std::string> changes;
        for (const auto& [name, count] : growth) {
            if (count != 0) changes.push_back(Format("{0} {1}{2}", name, count > 0 ? "+" : "", count));
        }
        lines += Format("  {0} {1}, before {2}: {3}\n", Sum(now), kind, Sum(before), Join(changes, ", "));
    }
    return lines;
}
