#pragma once

#include "host/render/materials/property_values.h"
#include "host/scene/component.h"
#include "render/environment/ocean/ocean_tiles.h"
#include "render/environment/surroundings.h"

namespace FastOcean
{

/// An open sea around its object, drawn as instanced tiles. Where the device or the quality rules that out, the derived class
/// shows a fallback; it also makes the waves.
class TiledOcean : public Component, public OceanLayout
{
public:
    Ref<Mesh> lowMeshLod, highMeshLod;  // each as large as its tile
    Ref<Material> frontMaterial;
    float lodRefreshTime = 0.5f;  // seconds between moves of the window

    bool isTiled() const;

    static void Describe(TypeBuilder<TiledOcean>& t);

protected:
    explicit TiledOcean(const TileScheme& scheme);

    virtual void Init() = 0;  // starts the mode in force
    virtual void End() = 0;
    void OnEnable() override { Init(); }
    void OnDisable() override { End(); }

    void SwitchMode(bool tiled);
    void StartTiles();
    void EndTiles();
    bool UpdateCacheAndCamera();  // true at a slow refresh
    void UpdateCulling();
    void DrawOcean() const;

    template <class F>
    void ForBothMaterials(F&& change) const
    {
        if (frontMaterial) change(*frontMaterial);
        if (frontMaterialZWriteOff) change(*frontMaterialZWriteOff);
    }

    bool lodOceanOnCache = false;  // the switch in force
    Ref<Material> frontMaterialZWriteOff;
    Ref<Camera> camera;
    PropertyKey highLodCenter = "_HighLodCenter";

private:
    void SlowUpdateHighLod();

    OceanTiles tiles;
    Ref<Transform> player;
    float lodRefreshTimeCache = 0;
    Draxen::DepthResolveRequest depthResolve;
};

}
