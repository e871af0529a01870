/*
 * Limits drawing in two ways: by intersecting rectangles and by stencil bits. In both, Surround
 * hands the mask on through the CanvasPlace of what lies below, and clip and Stencil later work
 * from what was recorded there. Rectangles are recomputed when a version they depend on has
 * changed, while stencil values are built once for each combination.
 */
#include "host/ui/masks.h"

#include "host/object/describe.h"
#include "host/render/materials/property_values.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/graphic.h"

namespace host
{

// ---- by the rectangle

void RectMask::Surround(CanvasPlace& own, CanvasPlace& below) const
{
    // The mask in force at its own place becomes the next link upwards, and this one takes over
    // for what is below.
    above = own.clip;
    canvas = own.canvas->rootCanvas();
    below.clip = this;
}

const Rect& RectMask::clip() const
{
    const uint32_t place = transform().version(), canvasPlace = canvas ? canvas->transform().version() : 0;
    // Asking for the version brings the mask above up to date first, and so on up the chain. That
    // is why its clip_ can be read directly further down.
    const uint32_t aboveVersion = above ? above->clipVersion() : 0;
    if (place == seenPlace && canvasPlace == seenCanvas && aboveVersion == seenAbove) return clip_;
    seenPlace = place, seenCanvas = canvasPlace, seenAbove = aboveVersion;

    clip_ = canvas ? rectTransform().RectIn(canvas->transform()) : rectTransform().rect();
    if (above) {
        const Rect& outer = above->clip_;
        const Vector2 low = Vector2::Max(clip_.position(), outer.position());
        const Vector2 high = Vector2::Min({clip_.xMax(), clip_.yMax()}, {outer.xMax(), outer.yMax()});
        // Without overlap `high` lies below `low`: 0 to 10 against 20 to 30 gives 20 and 10. The
        // max turns this into an empty rectangle at 20 instead of one with a negative width.
        clip_ = Rect::MinMax(low.x, low.y, std::max(low.x, high.x), std::max(low.y, high.y));
    }
    ++version;
    return clip_;
}

// ---- by the picture

void GraphicMask::Surround(CanvasPlace& own, CanvasPlace& below) const
{
    if (!HasShape()) return;
    own.shape = this;
    below.masks = own.masks + 1;
}

bool GraphicMask::HasShape() const
{
    const Ref<host::Graphic> shape = gameObject().GetComponent<host::Graphic>();
    return shape && shape->enabled();
}

const PropertyValues* GraphicMask::Stencil(const CanvasPlace& place, bool endsMask)
{
    enum : int { Keep = 0, Zero = 1, Replace = 2, Equal = 3, Always = 8 };  // operations and comparisons
    if (!place.masks && !place.shape) return nullptr;
    // Each nesting level has its own bit. A shape inside two masks has around = 3 and own = 4: it
    // draws where both lower bits are set and writes the third. Depth is held at 7, so the highest
    // bit is 128 and fits into eight.
    const int above = std::min(place.masks, 7), around = (1 << above) - 1, own = place.shape ? 1 << above : 0;
    const bool isSeen = !place.shape || (place.shape->showMaskGraphic && !endsMask);

    // The indices must cover whatever the values depend on, because an entry is filled once and
    // then shared by all callers.
    static auto* const all = new PropertyValues[8][2][2][2];
    PropertyValues& values = all[above][own != 0][isSeen][endsMask];
    if (!values.IsEmpty()) return &values;
    values.SetInt("_Stencil", around | own);
    values.SetInt("_StencilComp", above || endsMask ? Equal : Always);
    // At its end a mask tests its own bit along with those around it, then zeroes just its own, so
    // outer masks stay intact.
    values.SetInt("_StencilOp", endsMask ? Zero : own ? Replace : Keep);
    values.SetInt("_StencilReadMask", endsMask ? around | own : around);
    values.SetInt("_StencilWriteMask", own);
    values.SetInt("_ColorMask", isSeen ? 15 : 0);
    return &values;
}

void RectMask::Describe(TypeBuilder<RectMask>& t)
{
    t.Name("Host.UI.RectMask").Base<UiComponent>();
}

void GraphicMask::Describe(TypeBuilder<GraphicMask>& t)
{
    t.Name("Host.UI.GraphicMask").Base<UiComponent>();
    t.Saved("showMaskGraphic", &GraphicMask::showMaskGraphic);
}

static const Registered<RectMask, GraphicMask> registered;

}
