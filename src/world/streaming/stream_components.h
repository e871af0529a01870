#pragma once

#include "core/names.h"
#include "host/maths/values.h"

// The records of a placed asset's row in the entity store.

namespace Draxen::JobStream
{

/// Gives each layer an archetype of its own, so a block holds assets of one layer. The block's value is that layer.
template <int layer>
struct LayerTag {};
using LayerBase = LayerTag<0>;

struct ObjectConfig {
    int objId;
};

struct DistanceConfig {
    Vector3 center;
    int chunkId;
};

/// Metres, with the view scale applied.
struct LodConfig {
    float bounding;
    float lod1Range, lod2Range, shaderLod1Range, shaderLod2Range;
};

/// Not in the base layer, whose assets are always loaded.
struct RangeConfig {
    float loadRange;
    bool important;
};

struct DistanceInfo {
    float distance;  // the largest float outside the chunks around the player
};

/// Between the two ranges an asset keeps its state.
struct RangeInfo {
    bool inLoadRange, outUnloadRange;
};

struct LodInfo {
    uint8_t assetLodLv, lastAssetLodLv, shaderLodLv, lastShaderLodLv;

    bool CheckLodChanged() const { return assetLodLv != lastAssetLodLv || shaderLodLv != lastShaderLodLv; }
    void MarkLodUpdated()
    {
        lastAssetLodLv = assetLodLv;
        lastShaderLodLv = shaderLodLv;
    }
    void MarkLodOutdated() { lastAssetLodLv = UINT8_MAX; }  // it counts as changed until it is marked as updated
};

enum class AssetState : uint8_t {
    INIT,       // not wanted
    LOADING,    // waits for its turn to load
    ASYNC,      // its first variant is on its way
    LOADED,     // shown; another variant may be on its way
    CROSSFADE,  // fades in, or from one variant to another
    UNLOADING,  // still shown, waits for its turn to go
    Count
};

struct FSMComponent {
    AssetState state;
};

}
