/*
 * Compares the positions of registered entities with the areas of their layers on each update and
 * reports the changes through script callbacks. Listeners refer to layers by id, so either can
 * come first, and a listener without a layer is passed over. In an additive layer the entity lists
 * of the areas tell what was reported; in any other layer it is the listener's `lastArea`.
 * Callbacks may change listeners and layers at any time, so state is stored before a callback runs
 * and checked again after it. Areas placed in the scene are updated separately, after the
 * listeners.
 */
#include "movement/areas/area_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "core/guarded.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/object/describe.h"
#include "movement/areas/area_component.h"
#include "movement/areas/area_layer.h"
#include "script/lua_jit_arr_access.h"

namespace Draxen::Manager
{

static constexpr char TAG[] = "AreaManager";
static constexpr int MAX_LAYER_COUNT = 65536;

static std::optional<Vector3> PositionOf(int entId)
{
    const auto entity = AppFacade::entityManager->GetEntity(static_cast<uint32_t>(entId));
    return entity ? std::optional(entity->GetPositionVec3()) : std::nullopt;
}

void AreaManager::Destroy()
{
    // Dropping the callbacks first keeps the exits that ClearAll raises from reaching the scripts.
    RegisterCallback({}, {}, {});
    ClearAll();
}

void AreaManager::CommonUpdate()
{
    // The size is read anew on each pass because a callback may add or remove listeners. The
    // copied pointers keep the current listener and layer alive meanwhile.
    for (size_t i = 0; i < listeners.size(); ++i) {
        const ListenerPtr listener = listeners[i];
        const LayerPtr layer = FindLayer(listener->layerId);
        const std::optional<Vector3> position = layer ? PositionOf(listener->entId) : std::nullopt;
        // An entity that can't be found keeps its recorded areas, and no exit is reported for it
        // here.
        if (!position) continue;
        if (layer->additive)
            InclusiveCast(*listener, layer, *position, false);
        else
            ExclusiveCast(*listener, layer, *position);
    }

    updatedAreas = legacyAreas;               // their events may enable and disable areas
    for (const bool inRange : {true, false})  // leaves before enters
        for (const auto& area : updatedAreas)
            if (area && area->inRange == inRange && area->IsActiveAndEnabled()) area->CommonUpdate();
}

AreaManager::LayerPtr AreaManager::FindLayer(int layerId) const
{
    const auto found = layers.find(layerId);
    return found == layers.end() ? nullptr : found->second;
}

// Compares the layer itself and not just its id, so a cast also ends when a callback has put a new
// layer under the same id.
bool AreaManager::IsWatching(const Listener& listener, const LayerPtr& layer) const
{
    return listener.isRegistered && FindLayer(listener.layerId) == layer;
}

// The entity list changes before the callback, so a nested call sees the new state. With
// `repeatEnter` the entity is recorded once more: after a normal and a forced enter in an additive
// layer it is there twice, and the next two updates outside each remove one entry and report an
// exit.
void AreaManager::InclusiveCast(const Listener& listener, const LayerPtr& layer, Vector3 position, bool repeatEnter)
{
    for (Area::Area& area : layer->areas) {
        if (area.Overlap(position)) {
            if (!repeatEnter && area.Contains(listener.entId)) continue;
            area.listners.push_back(listener.entId);
            actionAreaEnter(listener.entId, layer->layerId, area.areaId);
        } else {
            if (!area.Remove(listener.entId)) continue;
            actionAreaExit(listener.entId, layer->layerId, area.areaId);
        }
        if (!IsWatching(listener, layer)) return;
    }
}

// A move from areas[0] to areas[2] reports the exit from the one and then the enter into the
// other. Staying in the same area, or outside all of them, reports nothing.
void AreaManager::ExclusiveCast(Listener& listener, const LayerPtr& layer, Vector3 position)
{
    Area::Area* const area = layer->Cast(position);
    if (area == (listener.lastArea ? &layer->areas[*listener.lastArea] : nullptr)) return;
    LeaveLayer(listener, layer);
    // The exit callback may have unregistered the listener or replaced the layer.
    if (!area || !IsWatching(listener, layer)) return;
    // Stored before the callback, so that unregistering from within it finds the area to leave.
    listener.lastArea = static_cast<size_t>(area - layer->areas.data());
    area->listners.push_back(listener.entId);
    actionAreaEnter(listener.entId, layer->layerId, area->areaId);
}

// `lastArea` is emptied before the callback, so a nested call can't report the same exit again.
// IsWatching is not asked here, because Dismiss passes listeners that are already unregistered.
void AreaManager::LeaveLayer(Listener& listener, const LayerPtr& layer)
{
    if (layer->additive) {
        for (Area::Area& area : layer->areas)
            if (area.Remove(listener.entId)) actionAreaExit(listener.entId, layer->layerId, area.areaId);
    } else if (const std::optional<size_t> last = std::exchange(listener.lastArea, {})) {
        Area::Area& area = layer->areas[*last];
        area.Remove(listener.entId);
        actionAreaExit(listener.entId, layer->layerId, area.areaId);
    }
}

void AreaManager::RegisterCallback(AreaCallback enter, AreaCallback exit, LayerCallback layerRemove)
{
    actionAreaEnter = std::move(enter);
    actionAreaExit = std::move(exit);
    actionLayerRemove = std::move(layerRemove);
}

// The same pair can be registered twice. Each listener then has its own `lastArea` and reports for
// itself in a layer that isn't additive.
void AreaManager::RegisterListener(int layerId, int entId)
{
    listeners.push_back(std::make_shared<Listener>(Listener{entId, layerId, {}}));
}

void AreaManager::RegisterListnerAllLayer(int entId, int layerCount)
{
    if (layerCount > MAX_LAYER_COUNT) throw std::invalid_argument(Format("Too many area layers: {0}", layerCount));
    for (int layerId = 1; layerId <= layerCount; ++layerId) RegisterListener(layerId, entId);
}

void AreaManager::UnregisterListener(int layerId, int entId)
{
    std::vector<ListenerPtr> removed;
    // Going down, the last entry that fills the gap has already been checked. Inserting at the
    // front gives the removed listeners their list order again, and callbacks wait until the list
    // is complete.
    for (size_t i = listeners.size(); i-- > 0;) {
        if (listeners[i]->layerId != layerId || listeners[i]->entId != entId) continue;
        removed.insert(removed.begin(), listeners[i]);
        listeners[i] = listeners.back();
        listeners.pop_back();
    }
    Dismiss(removed);
}

void AreaManager::Dismiss(const std::vector<ListenerPtr>& removed)
{
    // A callback may replace the layers, so each listener is paired with its own first.
    std::vector<LayerPtr> watched;
    // All are marked before the first callback, so that a nested cast passes over them.
    for (const ListenerPtr& listener : removed) {
        listener->isRegistered = false;
        watched.push_back(FindLayer(listener->layerId));
    }
    for (size_t i = 0; i < removed.size(); ++i)
        if (watched[i]) LeaveLayer(*removed[i], watched[i]);
}

void AreaManager::CreateAreas(LuaCSMemory::LuaJitArrAccess* array)
{
    if (!array) throw std::invalid_argument("CreateAreas needs a shared array");
    // Slot 1 holds the number of layers; their records follow from slot 2.
    int slot = 2;
    for (int left = array->GetInt(1); left > 0; --left) {
        // The record is read even when its id is taken, since that moves `slot` to the next one.
        // The existing layer stays.
        const auto layer = std::make_shared<Area::AreaLayer>(Area::AreaLayer::Read(*array, slot));
        if (!layers.try_emplace(layer->layerId, layer).second && GameLog::EnableLog(GameLog::LV_WARN))
            GameLog::LogWarning(TAG, Format("AreaLayer already exist! layerId = {0}", layer->layerId));
    }
}

void AreaManager::RemoveAllAreaLayer()
{
    // A nested call only drops the layers: each listener is told once.
    if (!std::exchange(removingLayers, true)) {
        for (const ListenerPtr& listener : std::vector(listeners)) {
            const LayerPtr layer = FindLayer(listener->layerId);
            if (!layer || !listener->isRegistered) continue;
            // A forced cast may have reported the exit already.
            if (listener->lastArea && !layer->areas[*listener->lastArea].Contains(listener->entId)) listener->lastArea.reset();
            Guarded("RemoveAllAreaLayer: ", [&] {
                LeaveLayer(*listener, layer);
                actionLayerRemove(listener->entId, listener->layerId);
            });
        }
        removingLayers = false;
    }
    layers.clear();
    // The index belongs to a dropped layer; a later one with the same id may have fewer areas.
    for (const ListenerPtr& listener : listeners) listener->lastArea.reset();
}

void AreaManager::ClearAll()
{
    // The listeners go while the layers still exist, otherwise their exits could not be reported.
    // RemoveAllAreaLayer then no longer finds them, so they get no layer callback.
    Dismiss(std::exchange(listeners, {}));
    RemoveAllAreaLayer();
    RegisterCallback({}, {}, {});
}

void AreaManager::ForceCastLayer(int layerId, int entId)
{
    const LayerPtr layer = FindLayer(layerId);
    const std::optional<Vector3> position = layer ? PositionOf(entId) : std::nullopt;
    if (!position) return;
    // Walks a copy, as callbacks may change the list. The inclusive cast is used for every kind of
    // layer and leaves `lastArea` alone.
    for (const ListenerPtr& listener : std::vector(listeners))
        if (listener->entId == entId && IsWatching(*listener, layer)) InclusiveCast(*listener, layer, *position, true);
}

int AreaManager::GetCastedAreaId(int layerId, Vector3 position) const
{
    const LayerPtr layer = FindLayer(layerId);
    if (!layer) return NO_LAYER;
    // Gives the first match even in an additive layer, and records nothing.
    const Area::Area* area = layer->Cast(position);
    return area ? area->areaId : NO_AREA;
}

void AreaManager::RegisterArea(Area::AreaComponent* area)
{
    legacyAreas.emplace_back(area);
    std::erase_if(legacyAreas, [](const auto& entry) { return !entry; });
}

void AreaManager::UnRegisterArea(Area::AreaComponent* area)
{
    std::erase_if(legacyAreas, [area](const auto& entry) { return !entry || entry.Get() == area; });
}

void AreaManager::Describe(TypeBuilder<AreaManager>& t)
{
    t.Name("Draxen.Manager.AreaManager").Base<DZ::Core::BaseManager>();
    t.Method("RegisterCallback", &AreaManager::RegisterCallback);
    t.Method("RegisterListener", &AreaManager::RegisterListener);
    t.Method("RegisterListnerAllLayer", &AreaManager::RegisterListnerAllLayer);
    t.Method("UnregisterListener", &AreaManager::UnregisterListener);
    t.Method("CreateAreas", &AreaManager::CreateAreas);
    t.Method("ClearAll", &AreaManager::ClearAll);
    t.Method("RemoveAllAreaLayer", &AreaManager::RemoveAllAreaLayer);
    t.Method("ForceCastLayer", &AreaManager::ForceCastLayer);
    t.Method("GetCastedAreaId", &AreaManager::GetCastedAreaId);
}

static const Registered<AreaManager> registered;

}
