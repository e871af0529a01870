#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"
#include "script/names.h"

#include <memory>
#include <optional>
#include <unordered_map>

namespace Draxen::Area
{
struct Area;
struct AreaLayer;
class AreaComponent;
}

namespace Draxen::Manager
{

/// Tells the scripts when entities enter and leave their areas, and updates the areas that are placed in the scene.
/// The callbacks may register and remove listeners and layers.
class AreaManager : public DZ::Core::BaseManager
{
public:
    using AreaCallback = Callback<void(int entId, int layerId, int areaId)>;
    using LayerCallback = Callback<void(int entId, int layerId)>;

    static constexpr int NO_LAYER = -1, NO_AREA = -2;

    void Destroy() override;
    void CommonUpdate() override;

    void RegisterCallback(AreaCallback enter, AreaCallback exit, LayerCallback layerRemove);
    void RegisterListener(int layerId, int entId);
    void RegisterListnerAllLayer(int entId, int layerCount);  // layers 1 to `layerCount`
    void UnregisterListener(int layerId, int entId);

    void CreateAreas(LuaCSMemory::LuaJitArrAccess* array);
    void RemoveAllAreaLayer();  // the listeners stay for later layers
    void ClearAll();

    void ForceCastLayer(int layerId, int entId);  // reports each area that holds the entity, also again
    int GetCastedAreaId(int layerId, Vector3 position) const;

    void RegisterArea(Area::AreaComponent* area);
    void UnRegisterArea(Area::AreaComponent* area);

    static void Describe(TypeBuilder<AreaManager>& t);

private:
    /// One entity watching one layer.
    struct Listener {
        int entId, layerId;
        std::optional<size_t> lastArea;  // its place in a layer that isn't additive
        bool isRegistered = true;
    };
    // Shared, so that a walk can keep what a callback removes under it.
    using ListenerPtr = std::shared_ptr<Listener>;
    using LayerPtr = std::shared_ptr<Area::AreaLayer>;

    LayerPtr FindLayer(int layerId) const;
    bool IsWatching(const Listener& listener, const LayerPtr& layer) const;
    void InclusiveCast(const Listener& listener, const LayerPtr& layer, Vector3 position, bool repeatEnter);
    void ExclusiveCast(Listener& listener, const LayerPtr& layer, Vector3 position);
    void LeaveLayer(Listener& listener, const LayerPtr& layer);
    void Dismiss(const std::vector<ListenerPtr>& removed);

    AreaCallback actionAreaEnter, actionAreaExit;
    LayerCallback actionLayerRemove;
    std::vector<ListenerPtr> listeners;
    std::unordered_map<int, LayerPtr> layers;
    std::vector<Ref<Area::AreaComponent>> legacyAreas, updatedAreas;
    bool removingLayers = false;
};

}
