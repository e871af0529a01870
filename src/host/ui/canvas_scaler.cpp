/*
 * Works out how many pixels a canvas unit covers and hands that to the outermost canvas on the
 * same object, which ignores a factor that has not changed.
 */
#include "host/ui/canvas_scaler.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"

#include <algorithm>

namespace host
{

float CanvasScaler::FactorFor(Vector2 screen) const
{
    if (uiScaleMode == ScaleMode::ConstantPixelSize) return scaleFactor;
    const float x = screen.x / referenceResolution.x, y = screen.y / referenceResolution.y;
    switch (screenMatchMode) {
        // A screen of 1600 by 900 against 800 by 600 has ratios 2 and 1.5: expanding takes 1.5,
        // shrinking 2.
        case ScreenMatch::Expand: return std::min(x, y);
        case ScreenMatch::Shrink: return std::max(x, y);
        // Blending logarithms treats doubling and halving alike: ratios 2 and 0.5 matched halfway
        // give 1, where a plain mean gives 1.25.
        default: return std::exp2(Mathx::Lerp(std::log2(x), std::log2(y), matchWidthOrHeight));
    }
}

void CanvasScaler::Apply()
{
    const Ref<Canvas> canvas = gameObject().GetComponent<Canvas>();
    if (!IsActive() || !canvas || !canvas->isRootCanvas() || canvas->renderMode() == CanvasMode::World) return;
    canvas->referencePixelsPerUnit = referencePixelsPerUnit;
    // The ratios divide by the reference, so without a size the last factor stays.
    if (uiScaleMode == ScaleMode::WithScreenSize && (referenceResolution.x <= 0 || referenceResolution.y <= 0)) return;
    canvas->SetScaleFactor(FactorFor(canvas->pixelRect().size()));
}

void CanvasScaler::Describe(TypeBuilder<CanvasScaler>& t)
{
    t.Name("Host.UI.CanvasScaler").Base<UiComponent>();
    t.Saved("uiScaleMode", &CanvasScaler::uiScaleMode);
    t.Saved("screenMatchMode", &CanvasScaler::screenMatchMode);
    t.Saved("referenceResolution", &CanvasScaler::referenceResolution);
    t.Saved("matchWidthOrHeight", &CanvasScaler::matchWidthOrHeight);
    t.Saved("scaleFactor", &CanvasScaler::scaleFactor);
    t.Saved("referencePixelsPerUnit", &CanvasScaler::referencePixelsPerUnit);
}

static const Registered<CanvasScaler> registered;

}
