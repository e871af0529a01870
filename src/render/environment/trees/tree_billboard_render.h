#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

namespace Draxen
{

/// An atlas that shows a tree from all sides.
class TreeBillboardScriptableObject : public DataAsset
{
public:
    int xCeilCount = 4, yCeilCount = 4;  // columns and rows
    int version = 0;                     // below 2 the first tile always shows
    std::vector<int> tileIndex;          // for each sector around the tree

    static void Describe(TypeBuilder<TreeBillboardScriptableObject>& t);
};

}

namespace Draxen::TreeBillboard
{

/// Picks the tile that faces the camera whenever its billboard comes into view.
class TreeBillboardRender : public Component
{
public:
    Ref<TreeBillboardScriptableObject> settings;

    void RefreshLightmapScaleOffset();

    static void Describe(TypeBuilder<TreeBillboardRender>& t);

protected:
    void OnBecameVisible() override { RefreshLightmapScaleOffset(); }

private:
    float AngleToCamera() const;  // degrees around the tree from its front, up to 360
    std::optional<int> TileToShow() const;
};

}
