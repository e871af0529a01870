/*
 * Draws strokes by stamping a brush material into a render texture that the canvas shows.
 * InitPaintViewData has to run first, since DragUpdate does nothing without the texture and the
 * material. While the button is held, DragUpdate stamps the pointer's place and fills the gap back
 * to lastPoint; DragEnd resets that point so that the next stroke isn't joined to this one.
 */
#include "ui/effects/gestures/paint_view.h"

#include "app/app_facade.h"
#include "core/text.h"
#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

static constexpr int Width = 1310, Height = 725;  // pixels
static constexpr float FirstBrushSize = 300;

// May be called again: existing materials and the painting are kept, while the spacing and the
// last point are set anew.
void PaintView::InitPaintViewData()
{
    // Half the sum of the sides over the first brush size: a 600 by 600 picture gives 1200 / 2 /
    // 300 = 2.
    if (_defaultBrushTex)  // a pixel at least, however small the picture is
        spacing = std::max(static_cast<float>(_defaultBrushTex->width() + _defaultBrushTex->height()) / 2 / FirstBrushSize, 1.0f);
    lastPoint = {};
    if (!paintMaterial && _paintBrushShader) {
        paintMaterial = New<Material>(_paintBrushShader.Get());
        paintMaterial->SetTexture("_BrushTex"_id, _defaultBrushTex.Get());
        // Applies a colour that was set before the material existed. A size set that early isn't
        // kept, so the first size is used.
        SetBrushColor(_defaultColor);
        SetBrushSize(FirstBrushSize);
    }
    if (!clearMaterial && _clearBrushShader) clearMaterial = New<Material>(_clearBrushShader.Get());
    if (painting) return;
    painting = RenderTexture::GetTemporary(Width, Height, 24);
    painting->name = Format("PaintView {0}x{1}", Width, Height);
    painting->Clear(Color::Clear);
    if (_paintCanvas) _paintCanvas->SetTexture(painting.Get());
}

void PaintView::OnDestroy()
{
    DestroyOwned(painting);
    DestroyOwned(paintMaterial);
    DestroyOwned(clearMaterial);
    DZBehaviour::OnDestroy();
}

void PaintView::SetBrushSize(float size)
{
    if (paintMaterial) paintMaterial->SetFloat("_Size"_id, size);
}

void PaintView::SetBrushColor(Color color)
{
    _defaultColor = color;
    if (paintMaterial) paintMaterial->SetColor("_Color"_id, color);
}

/// In pixels of the painting.
Vector2 PaintView::Pointer() const
{
    const Vector2 pointer = DeviceInput::mousePosition();
    if (!_paintCanvas || !AppFacade::uiManager) return pointer;
    const RectTransform& sheet = _paintCanvas->rectTransform();
    const Rect area = sheet.rect();
    // Measured from the corner of the sheet, then scaled: on a sheet 655 wide, 100 becomes 200 of
    // the 1310 pixels.
    const Vector2 place = AppFacade::uiManager->ScreenPointToLocalPoint(sheet, pointer) - area.position();
    return {place.x / std::max(area.width, 1.0f) * Width, place.y / std::max(area.height, 1.0f) * Height};
}

void PaintView::DragUpdate()
{
    if (!painting || !paintMaterial || !DeviceInput::mouse(0)) return;
    const Vector2 point = Pointer(), way = point - lastPoint;
    Stamp(point);
    if (lastPoint != Vector2::Zero && spacing > 0 && way.Length() > spacing) {
        // With a spacing of 2, a way of 7 gets three stamps, at 2, 4 and 6 from the last point;
        // its end is already stamped.
        const int stamps = Mathx::FloorToInt(way.Length() / spacing);
        for (int i = 1; i <= stamps; ++i) Stamp(lastPoint + way.Normalized() * (static_cast<float>(i) * spacing));
    }
    // Updated even when the point lies outside the painting, so a stroke that leaves or re-enters
    // is filled up to the edge.
    lastPoint = point;
}

void PaintView::DragEnd()
{
    if (DeviceInput::mouseUp(0)) lastPoint = {};
}

// Needs the painting and paintMaterial, which DragUpdate has checked. Points outside are skipped,
// not clamped, or strokes would smear along the border.
void PaintView::Stamp(Vector2 point)
{
    if (point.x < 0 || point.y < 0 || point.x > Width || point.y > Height) return;
    paintMaterial->SetVector("_UV"_id, {point.x / Width, point.y / Height, 0, 0});
    Graphics::Blit(painting.Get(), painting.Get(), paintMaterial.Get());
}

void PaintView::Describe(TypeBuilder<PaintView>& t)
{
    t.Name("PaintView").Base<DZBehaviour>();
    t.Saved<Access::None>("_paintBrushShader", &PaintView::_paintBrushShader);
    t.Saved<Access::None>("_clearBrushShader", &PaintView::_clearBrushShader);
    t.Saved<Access::None>("_defaultBrushTex", &PaintView::_defaultBrushTex);
    t.Saved<Access::None>("_defaultColor", &PaintView::_defaultColor);
    t.Saved<Access::None>("_paintCanvas", &PaintView::_paintCanvas);
    t.Method("SetBrushSize", &PaintView::SetBrushSize);
    t.Method<Access::None>("InitPaintViewData", &PaintView::InitPaintViewData);
    t.Method<Access::None>("SetBrushColor", &PaintView::SetBrushColor);
    t.Method<Access::None>("DragUpdate", &PaintView::DragUpdate);
    t.Method<Access::None>("DragEnd", &PaintView::DragEnd);
}

static const Registered<PaintView> registered;

}
