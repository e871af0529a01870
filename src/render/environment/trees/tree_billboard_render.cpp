/*
 * Chooses a tile of a tree atlas from the camera's direction and points the billboard's texture at
 * it. `RefreshLightmapScaleOffset` runs when the billboard becomes visible: `AngleToCamera` gives
 * the angle, `TileToShow` turns it into a sector and looks up the tile, and the result goes to the
 * renderer. The tile therefore stays the same while the billboard remains in view, unless the
 * method is called again.
 */
#include "render/environment/trees/tree_billboard_render.h"

#include "camera/camera_manager.h"
#include "core/math_util.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/surroundings.h"
#include "render/property_id.h"
#include "world/render_ex.h"

namespace Draxen
{

void TreeBillboardScriptableObject::Describe(TypeBuilder<TreeBillboardScriptableObject>& t)
{
    t.Name("TreeBillboardScriptableObject").Base<DataAsset>();
    t.Saved("xCeilCount", &TreeBillboardScriptableObject::xCeilCount);
    t.Saved("yCeilCount", &TreeBillboardScriptableObject::yCeilCount);
    t.Saved("version", &TreeBillboardScriptableObject::version);
    t.Saved("tileIndex", &TreeBillboardScriptableObject::tileIndex);
}

}

namespace Draxen::TreeBillboard
{

float TreeBillboardRender::AngleToCamera() const
{
    Ref<Camera> camera = WeatherCamera();
    if (!camera) camera = Manager::CameraManager::worldCamera();
    const Vector3 front = Level(-transform().forward()).Normalized();
    const Vector3 toCamera = camera ? Level(camera->transform().position() - transform().position()).Normalized() : Vector3::Back;
    const float angle = Vector3::Angle(front, toCamera);
    // The unsigned angle ends at 180, so the cross product's sign tells the sides apart. Straight
    // ahead gives 360 rather than 0.
    return Vector3::Cross(front, toCamera).y > 0 ? angle : 360 - angle;
}

std::optional<int> TreeBillboardRender::TileToShow() const
{
    if (settings->version < 2) return 0;
    if (settings->xCeilCount <= 0 || settings->yCeilCount <= 0) return {};
    const float step = 360.0f / static_cast<float>(settings->xCeilCount) / static_cast<float>(settings->yCeilCount);
    const int64_t sectors = int64_t{settings->xCeilCount} * settings->yCeilCount;
    // Half a step centres each sector on its direction. With 4 by 4 tiles a step is 22.5 degrees:
    // 30 gives sector 1, while 350 gives 16, which the remainder wraps to 0.
    const int64_t sector = Mathx::FloorToInt((step / 2 + AngleToCamera()) / step) % sectors;
    // A table shorter than the number of sectors gives no tile, and the renderer keeps its last
    // one.
    if (sector >= std::ssize(settings->tileIndex)) return {};
    return settings->tileIndex[sector];
}

void TreeBillboardRender::RefreshLightmapScaleOffset()
{
    const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>();
    if (!settings || !renderer) return;
    renderer->lightmapIndex = 0;
    const auto tile = TileToShow();
    if (!tile) return;
    IRenderEx::SetCustomProps(*renderer, RenderCustomProps::TREE_BILLBOARD, {static_cast<float>(*tile), 0, 0, 0});
    // Also keeps the divisions below from zero counts, which `TileToShow` checks only from version
    // 2 on.
    if (settings->version < 2) return;                                                    // one tree in the whole picture
    const int column = *tile % settings->xCeilCount, row = *tile / settings->xCeilCount;  // from the upper left
    const float width = 1 / static_cast<float>(settings->xCeilCount), height = 1 / static_cast<float>(settings->yCeilCount);
    // Rows count from the top but the offset from the bottom. Tile 5 of 4 by 4 is column 1, row 1:
    // scale 0.25, offset 0.25 and 1 - 2 * 0.25 = 0.5.
    renderer->EditBlock().SetVector("_MainTex_ST"_id, {width, height, column * width, 1 - (row + 1) * height});
}

void TreeBillboardRender::Describe(TypeBuilder<TreeBillboardRender>& t)
{
    t.Name("Draxen.TreeBillboard.TreeBillboardRender").Base<Component>();
    t.Saved("settings", &TreeBillboardRender::settings);
}

static const Registered<TreeBillboardScriptableObject, TreeBillboardRender> registered;

}
