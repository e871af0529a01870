#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/object/values.h"
#include "host/scene/component.h"

namespace Gazon
{

/// The grass of one area.
class GrassManagerData : public DataAsset
{
public:
    // TODO(render/environment): ask the culling tree
    bool isLoaded() const { return false; }
    bool IsPositionInCullerBound(Vector3 position, float radius) const { return false; }
};

/// Draws the grass of the current area.
class GrassManager : public Component
{
public:
    inline static Ref<GrassManager> instance;  // the one that is switched on

    Ref<GrassManagerData> data;

    // TODO(render/environment): keep which grass lies within the `cutsInfo` of `MowManager`
    bool IsGrassCuttable(Vector3 position, float radius) const { return false; }
    void updateGrassIsCut(const Bounds& changed) {}
    void ClearGrassCut() {}
};

}
