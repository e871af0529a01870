#pragma once

#include "host/ui/rect_math.h"
#include "host/ui/ui_component.h"

namespace host
{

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
    bool showMaskGraphic() const { return showMaskGraphic_; }
    void SetShowMaskGraphic(bool show);

    bool IsHitAt(Vector2 screen, const Camera* camera) override
    {
        return !HasShape() || RectMath::Contains(rectTransform(), screen, camera);
    }
    Material* ModifyMaterial(Material* material) override;
    /// The copy of a material that draws inside `masks` of them, or draws the shape of one more.
    static Material* Variant(Material* material, int masks, bool isShape = false, bool isVisible = true);
    static Material* Ending(Material* shape);  // the copy of one that draws a shape which takes the shape back

    static void Describe(TypeBuilder<GraphicMask>& t);

protected:
    void OnEnable() override { MarkShape(); }
    void OnDisable() override { MarkShape(); }
    void Surround(CanvasPlace& own, CanvasPlace& below) const override;

private:
    bool HasShape() const;
    void MarkShape() const;

    bool showMaskGraphic_ = true;
    mutable int masks = 0;  // above it
};

}
