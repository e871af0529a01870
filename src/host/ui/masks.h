#pragma once

#include "host/ui/rect_math.h"
#include "host/ui/ui_component.h"

namespace host
{

class PropertyValues;

/// Cuts off what reaches out of its rectangle, for all below it.
class RectMask : public UiComponent
{
public:
    /// What it leaves, in units of the outermost canvas; those above it cut too.
    const Rect& clip() const;
    uint32_t clipVersion() const { return clip(), version; }  // counts its changes

    bool IsHitAt(Vector2 screen, const Camera* camera) override { return RectMath::Contains(rectTransform(), screen, camera); }
    static void Describe(TypeBuilder<RectMask>& t);

protected:
    void OnEnable() override { transform().MarkTreeChanged(); }
    void OnDisable() override { transform().MarkTreeChanged(); }
    void Surround(CanvasPlace& own, CanvasPlace& below) const override;

private:
    // as the canvas was last put in order
    mutable const RectMask* above = nullptr;
    mutable const Canvas* canvas = nullptr;

    mutable Rect clip_;
    mutable uint32_t version = 0, seenPlace = 0, seenAbove = 0, seenCanvas = 0;
};

/// Shows what is below it only where its own graphic draws. While that is disabled, all of it.
class GraphicMask : public UiComponent
{
public:
    bool showMaskGraphic = true;

    bool IsHitAt(Vector2 screen, const Camera* camera) override
    {
        return !HasShape() || RectMath::Contains(rectTransform(), screen, camera);
    }
    /// What a graphic in that place is drawn with, whatever its material says; none outside of masks. `endsMask`: it takes
    /// its shape back.
    static const PropertyValues* Stencil(const CanvasPlace& place, bool endsMask);

    static void Describe(TypeBuilder<GraphicMask>& t);

protected:
    void OnEnable() override { transform().MarkTreeChanged(); }
    void OnDisable() override { transform().MarkTreeChanged(); }
    void Surround(CanvasPlace& own, CanvasPlace& below) const override;

private:
    bool HasShape() const;
};

}
