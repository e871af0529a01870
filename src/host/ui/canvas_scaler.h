#pragma once

#include "host/ui/ui_component.h"

namespace host
{

enum class ScaleMode : int { ConstantPixelSize, WithScreenSize };
enum class ScreenMatch : int { WidthOrHeight, Expand, Shrink };

/// Chooses the scale factor of the canvas on its object, so that an interface drawn for one size fits every screen.
class CanvasScaler : public UiComponent
{
public:
    ScaleMode uiScaleMode = ScaleMode::WithScreenSize;
    ScreenMatch screenMatchMode = ScreenMatch::WidthOrHeight;
    Vector2 referenceResolution{800, 600};
    float matchWidthOrHeight = 0;  // 0: as wide as the reference, 1: as high
    float scaleFactor = 1;         // of the constant size
    float referencePixelsPerUnit = 100;

    float FactorFor(Vector2 screen) const;  // pixels for each unit of its canvas
    void Apply();                           // also done every frame

    static void Describe(TypeBuilder<CanvasScaler>& t);

protected:
    void OnEnable() override { Apply(); }
};

}
