#include "host/ui/masks.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"

#include <unordered_map>

namespace host
{

// ---- by the rectangle

void RectMask::Surround(CanvasPlace& own, CanvasPlace& below) const
{
    above = own.clip;
    canvas = own.canvas->rootCanvas();
    below.clip = this;
}

const Rect& RectMask::clip() const
{
    const uint32_t place = transform().version(), canvasPlace = canvas ? canvas->transform().version() : 0;
    const uint32_t aboveVersion = above ? above->clipVersion() : 0;
    if (place == seenPlace && canvasPlace == seenCanvas && aboveVersion == seenAbove) return clip_;
    seenPlace = place, seenCanvas = canvasPlace, seenAbove = aboveVersion;

    clip_ = canvas ? rectTransform().RectIn(canvas->transform()) : rectTransform().rect();
    if (above) {
        const Rect& outer = above->clip_;
        const Vector2 low = Vector2::Max(clip_.position(), outer.position());
        const Vector2 high = Vector2::Min({clip_.xMax(), clip_.yMax()}, {outer.xMax(), outer.yMax()});
        clip_ = Rect::MinMax(low.x, low.y, std::max(low.x, high.x), std::max(low.y, high.y));
    }
    ++version;
    return clip_;
}

// ---- by the picture

void GraphicMask::Surround(CanvasPlace& own, CanvasPlace& below) const
{
    masks = own.masks;
    below.masks = own.masks + HasShape();
}

bool GraphicMask::HasShape() const
{
    const Ref<host::Graphic> shape = gameObject().GetComponent<host::Graphic>();
    return shape && shape->enabled();
}

void GraphicMask::SetShowMaskGraphic(bool show)
{
    if (std::exchange(showMaskGraphic_, show) != show) MarkShape();
}

void GraphicMask::MarkShape() const
{
    transform().MarkTreeChanged();
    if (const Ref<host::Graphic> shape = gameObject().GetComponent<host::Graphic>()) shape->MarkMaterial();
}

Material* GraphicMask::ModifyMaterial(Material* material)
{
    return Variant(material, masks, true, showMaskGraphic_);
}

namespace
{

enum Stencil : int { Keep = 0, Zero = 1, Replace = 2, Equal = 3, Always = 8 };  // operations and comparisons

void SetStencil(Material& material, int value, Stencil compare, Stencil operation, int readBits, int writeBits)
{
    material.SetInt("_Stencil", value);
    material.SetInt("_StencilComp", compare);
    material.SetInt("_StencilOp", operation);
    material.SetInt("_StencilReadMask", readBits);
    material.SetInt("_StencilWriteMask", writeBits);
}

/// Copies of materials by what they are for. Those of materials that have ended go as new ones come.
template <class F>
Material* CopyFor(Material& material, int use, F&& change)
{
    struct Copy {
        Ref<Material> base, copy;
        uint64_t version;  // of the base, which may change while its copies are shown
    };
    static auto& copies = *new std::unordered_map<int64_t, Copy>;
    static size_t expected = 16;
    Copy& kept = copies[static_cast<int64_t>(material.Id()) << 6 | use];
    if (kept.copy && kept.version == material.version()) return kept.copy.Get();
    const Ref<Material> copy = kept.copy ? kept.copy : New<Material>(material);
    copy->CopyPropertiesFrom(material);
    change(*copy);
    kept = {&material, copy, material.version()};
    if (copies.size() > expected) {
        std::erase_if(copies, [](const auto& entry) {
            if (entry.second.base) return false;
            DestroyNow(entry.second.copy.Get(), true);
            return true;
        });
        expected = copies.size() * 2;
    }
    return copy.Get();
}

}

Material* GraphicMask::Variant(Material* material, int masks, bool isShape, bool isVisible)
{
    if (!material || (masks == 0 && !isShape)) return material;
    const int above = std::min(masks, 7), use = above << 2 | isShape << 1 | isVisible;
    return CopyFor(*material, use, [&](Material& copy) {
        const int inside = (1 << above) - 1, shape = isShape ? 1 << above : 0;
        SetStencil(copy, inside | shape, masks ? Equal : Always, isShape ? Replace : Keep, inside, isShape ? inside | shape : 0);
        copy.SetInt("_ColorMask", isVisible ? 15 : 0);
    });
}

Material* GraphicMask::Ending(Material* shape)
{
    constexpr int ForEnding = 32;
    if (!shape) return nullptr;
    return CopyFor(*shape, ForEnding, [](Material& copy) {
        const int bits = copy.GetInt("_Stencil");  // of this shape and those around it
        SetStencil(copy, bits, Equal, Zero, bits, bits & ~(bits >> 1));
        copy.SetInt("_ColorMask", 0);
    });
}

void RectMask::Describe(TypeBuilder<RectMask>& t)
{
    t.Name("Host.UI.RectMask").Base<UiComponent>();
}

void GraphicMask::Describe(TypeBuilder<GraphicMask>& t)
{
    t.Name("Host.UI.GraphicMask").Base<UiComponent>();
    t.SavedProperty("showMaskGraphic", &GraphicMask::showMaskGraphic_, &GraphicMask::showMaskGraphic,
                    &GraphicMask::SetShowMaskGraphic);
}

static const Registered<RectMask, GraphicMask> registered;

}
