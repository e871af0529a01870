/*
 * Builds a grid mesh whose rows curve up towards the sides, and puts it in place of a flat image.
 * The switch makes the cloth from its prefab at the first hand-over, then passes the image's
 * texture on whenever the image's material is marked. The cloth takes its size from that texture
 * and tells its shader where it is and which part of the area the picture fills.
 */
#include "ui/effects/panels/ui_drape_fabric.h"

#include "core/game_log.h"
#include "host/assets/instantiate.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/vertex_stream.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "ui/effects/panels/staggered_grid.h"

namespace Draxen
{

Texture* UIDrapeFabric::mainTexture() const
{
    return texture_ ? texture_.Get() : Texture2D::white().Get();
}

void UIDrapeFabric::Start()
{
    halfScreenHeight = (canvas() ? canvas()->rectTransform().rect().height : static_cast<float>(ScreenInfo::height)) / 2;
    MarkVertices();
}

void UIDrapeFabric::Update()
{
    RectTransform& rect = rectTransform();
    // Without a texture the flag stays set, so the size is taken in the first frame that has one.
    if (texture_ && std::exchange(setNavtive, false)) {
        constexpr Vector2 middle{0.5f, 0.5f};
        rect.SetAnchorMin(middle);
        rect.SetAnchorMax(middle);
        rect.SetPivot(middle);
        rect.SetSizeDelta({static_cast<float>(texture_->width()), static_cast<float>(texture_->height())});
    }
    if (position == rect.position().XY()) return;
    position = rect.position().XY();
    material()->SetVector(
        "_Offset"_id, {position.x * halfScreenHeight, position.y * halfScreenHeight, material()->GetVector("_Offset"_id).z, 0});
}

void UIDrapeFabric::BuildMesh(VertexStream& mesh)
{
    mesh.Clear();
    const Rect area = rectTransform().rect();
    if (area.width == 0 || area.height == 0) return;
    // The margins become fractions of the area: a left margin of 20 on a width of 200 starts the
    // cloth at 0.1.
    const Rect cloth =
        Rect::MinMax(padding.x / area.width, padding.w / area.height, 1 - padding.y / area.width, 1 - padding.z / area.height);
    material()->SetVector("_Rect"_id, {cloth.x, cloth.y, cloth.xMax(), cloth.yMax()});

    const auto add = [&](Vector2 uv) {
        mesh.AddVertex({.position = (area.position() + Vector2::Scale(area.size(), uv)).WithZ(),
                        .color = Color32(color()),
                        .uv0 = {uv.x, uv.y, 0, 0},
                        .normal = {},
                        .tangent = {}});
    };
    const int cells = std::clamp(grid.x, 1, MaxGridCells), rows = std::clamp(grid.y, 1, MaxGridCells);
    for (int row = 0; row <= rows; ++row) {
        const float v = static_cast<float>(row) / static_cast<float>(rows);
        // Zero at v = 0 and v = 1, so the bottom and top rows stay straight. With both factors at
        // 0.9, v = 0.5 gives 0.9 * 0.25 * 1.45 = 0.326, by which the sides are raised while the
        // middle, across = 0.5, stays put.
        const float sag = parabolic.y * v * (1 - v) * ((1 - v) * parabolic.x + 1);
        const auto height = [&](float across) {
            return std::min(cloth.y + cloth.height * v + sag * (2 * across - 1) * (2 * across - 1), 1.0f);
        };
        if (!trim) add({0, height(0)});
        for (int column = 0; column <= cells + 1; ++column) {
            // Odd rows have their half cell at the start, even rows at the end, so both edges stay
            // straight. With 24 cells an even row runs 0, 1/24.5 ... 24/24.5, 1 and an odd one 0,
            // 0.5/24.5 ... 23.5/24.5, 1.
            const bool shifted = column == cells + 1 || (column > 0 && row % 2 == 1);
            const float across = (static_cast<float>(column) - (shifted ? 0.5f : 0)) / (static_cast<float>(cells) + 0.5f);
            add({cloth.x + cloth.width * across, height(across)});
        }
        if (!trim) add({1, height(0)});
    }

    // A trimmed row has cells + 2 vertices, an untrimmed one two more for the outer edges; the
    // number passed is one less.
    std::vector<int> indices = StaggeredTriangles(cells + (trim ? 1 : 3), rows);
    if (!trim) {
        // Four triangles fill the strip between the straight top row and the area's upper edge.
        // The row's first vertex lies cells + 3 before its last.
        const int rowEnd = mesh.count() - 1, rowStart = rowEnd - cells - 3, left = rowEnd + 1, right = rowEnd + 2;
        add({0, 1});
        add({1, 1});
        indices.insert(indices.end(), {left, rowStart + 1, rowStart, right, rowStart + 1, left, right, rowEnd - 1, rowStart + 1,
                                       right, rowEnd, rowEnd - 1});
    }
    for (size_t i = 0; i < indices.size(); i += 3) mesh.AddTriangle(indices[i], indices[i + 1], indices[i + 2]);
}

void UIDrapFabricSwitch::Start()
{
    useFabric = useFabric && uiFabricEnabled;
    if (!useFabric || !(image = gameObject().GetComponent<Image>())) return;
    image->materialMarked.Add(this, &UIDrapFabricSwitch::HandOverTexture);
    HandOverTexture();
}

void UIDrapFabricSwitch::HandOverTexture()
{
    if (!useFabric) return;
    // A copy that brought its cloth along skips this, so it gets no second one.
    if (!fabric) BuildFabric();
    const auto flag = fabric ? fabric->GetComponent<UIDrapeFabric>() : nullptr;
    if (!flag) return GameLog::Debug("UI Flag Mesh Component Missing");
    flag->SetTexture(image->mainTexture());
    flag->MarkMaterial();
}

void UIDrapFabricSwitch::BuildFabric()
{
    if (!fabricPrefab) return GameLog::Debug("UI Flag Prefab Missing");
    fabric = Instantiate(fabricPrefab.Get(), &transform(), false);
    fabric->name = "flag";
    fabric->transform().SetAsFirstSibling();
    // The image has to stay, as it still supplies the texture and the marks; only its colour goes.
    image->SetColor(Color::Clear);
}

void UIDrapFabricSwitch::OnDestroy()
{
    if (image) image->materialMarked.Remove(this);
    DestroyOwned(fabric);
}

void UIDrapeFabric::Describe(TypeBuilder<UIDrapeFabric>& t)
{
    t.Name("UIDrapeFabric").Base<Graphic>();
    t.Saved("m_Texture", &UIDrapeFabric::texture_);
    t.Saved("setNavtive", &UIDrapeFabric::setNavtive);
    t.Saved("padding", &UIDrapeFabric::padding);
    t.Saved("trim", &UIDrapeFabric::trim);
    t.Saved("grid", &UIDrapeFabric::grid);
    t.Saved("parabolic", &UIDrapeFabric::parabolic);
}

void UIDrapFabricSwitch::Describe(TypeBuilder<UIDrapFabricSwitch>& t)
{
    t.Name("UIDrapFabricSwitch").Base<Component>();
    t.Saved("fabricPrefab", &UIDrapFabricSwitch::fabricPrefab);
    t.Saved("useFabric", &UIDrapFabricSwitch::useFabric);
    t.Saved<Access::None>("fabric", &UIDrapFabricSwitch::fabric);
}

static const Registered<UIDrapeFabric, UIDrapFabricSwitch> registered;

}
