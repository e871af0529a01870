/*
 * Connects the tile choice of OceanTiles to a scene object, its materials and the draw calls.
 * StartTiles() prepares the materials and the layout, UpdateCacheAndCamera() moves the high window
 * at intervals, UpdateCulling() picks the tiles in the current frustum, and DrawOcean() submits
 * them. StartTiles() and EndTiles() form a pair: the latter withdraws the depth request and
 * destroys the copied material.
 */
#include "render/environment/ocean/tiled_ocean.h"

#include "app/const/layer_define.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/mesh.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "render/environment/ocean/ocean_material.h"
#include "render/owned_resources.h"
#include "render/pipeline/scene_render_target.h"

namespace FastOcean
{

TiledOcean::TiledOcean(const TileScheme& scheme) : tiles(scheme), depthResolve(Draxen::RenderPipeline::SceneRenderTarget::ByOcean)
{}

bool TiledOcean::isTiled() const
{
    return lodOceanOnCache && DeviceCaps::current().instancing;
}

void TiledOcean::SwitchMode(bool tiled)
{
    if (tiled == lodOceanOnCache) return;
    // End() still sees the old switch and Init() the new one, so each can tell from isTiled()
    // which mode it handles.
    End();
    lodOceanOnCache = tiled;
    Init();
}

void TiledOcean::StartTiles()
{
    lodRefreshTimeCache = lodRefreshTime;
    if (frontMaterial) {
        SetOceanPasses(*frontMaterial, false);
        // The depth switch belongs to the material, so changing it on frontMaterial would affect
        // the other tiles too. Values set later must go to both, through ForBothMaterials().
        frontMaterialZWriteOff = New<Material>(*frontMaterial);
        frontMaterialZWriteOff->SetFloat("_ZWrite"_id, 0);
    }
    tiles.Build(*this, transform().position());
}

void TiledOcean::EndTiles()
{
    if (frontMaterial) SetOceanPasses(*frontMaterial, false);
    depthResolve.Withdraw();
    Draxen::DestroyOwned(frontMaterialZWriteOff);
}

bool TiledOcean::UpdateCacheAndCamera()
{
    if (lodRefreshTimeCache > 0) {
        // The call that uses up the time still returns false: with 0.5 seconds and frames of 0.25,
        // the third call refreshes.
        lodRefreshTimeCache -= Time::deltaTime;
        return false;
    }
    // If there is no weather camera now, the last one stays in use for placing and culling.
    if (const Ref<Camera> current = Draxen::WeatherCamera()) camera = current;
    if (!player) player = Draxen::MainPlayerBody();
    if (camera) SlowUpdateHighLod();
    depthResolve.Raise(Draxen::WeatherCamera());
    lodRefreshTimeCache = lodRefreshTime;
    return true;
}

void TiledOcean::SlowUpdateHighLod()
{
    tiles.PlaceWindow(*this, transform().position(), camera->transform().position(),
                      player ? std::optional(player->position()) : std::nullopt);
    // Both materials draw high tiles, so both need the window: its center in x and z, then its
    // size twice.
    ForBothMaterials([&](Material& material) { material.SetVector(highLodCenter, tiles.highLodCenterRange()); });
}

void TiledOcean::UpdateCulling()
{
    // Without a camera the lists of the last culling remain.
    if (camera) tiles.Cull(camera->FrustumPlanes(), camera->transform().position());
}

void TiledOcean::DrawOcean() const
{
    const auto draw = [](const Ref<Mesh>& mesh, std::span<const Matrix4> places, const Ref<Material>& material) {
        if (!mesh || !material || places.empty()) return;
        Graphics::DrawMeshInstanced(
            mesh.Get(), places, material.Get(),
            {.layer = LayerDefine::LAYER_OCEAN_WATER, .shadows = ShadowCasting::Off, .receiveShadows = false});
    };
    draw(lowMeshLod, tiles.lowTiles(), frontMaterial);
    draw(highMeshLod, tiles.highTiles(), frontMaterial);
    // Cull() puts a high tile in one of the two lists, so none is drawn with both materials.
    draw(highMeshLod, tiles.noZWriteTiles(), frontMaterialZWriteOff);
}

// noHighLod has no entry among the layout fields; FoceanLod sets it in its constructor.
void TiledOcean::Describe(TypeBuilder<TiledOcean>& t)
{
    t.Name("FastOcean.TiledOcean").Base<Component>();
    t.Saved("lowMeshLod", &TiledOcean::lowMeshLod);
    t.Saved("highMeshLod", &TiledOcean::highMeshLod);
    t.Saved("frontMaterial", &TiledOcean::frontMaterial);
    t.Saved("lodRefreshTime", &TiledOcean::lodRefreshTime);
    t.Saved("oceanScale", &OceanLayout::oceanScale);
    t.Saved("noHighOriOceanScale", &OceanLayout::noHighOriOceanScale);
    t.Saved("lowTileSize", &OceanLayout::lowTileSize);
    t.Saved("highTileSize", &OceanLayout::highTileSize);
    t.Saved("lowLodBoundsMinSize", &OceanLayout::lowLodBoundsMinSize);
    t.Saved("highLodTileSizeCount", &OceanLayout::highLodTileSizeCount);
    t.Saved("noHighLodCenterOffset", &OceanLayout::noHighLodCenterOffset);
    t.Saved("noHighLodScale", &OceanLayout::noHighLodScale);
    t.Saved("noHighLodWorldPosition", &OceanLayout::noHighLodWorldPosition);
    t.Saved("noHighLodWorldPositionScale", &OceanLayout::noHighLodWorldPositionScale);
}

static const Registered<TiledOcean> registered;

}
