/*
 * Fits a canvas to the screen's aspect ratio, on waking and then on the window manager's size and
 * notch events. A 3D canvas gets its size and its camera's field of view directly; otherwise the
 * CanvasScaler on the object is adjusted. Scale sets that scaler's match and ModifyScaleResolution
 * its reference resolution, independently of each other.
 */
#include "ui/widgets/layout/canvas_scale_adapter.h"

#include "app/const/interface.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_scaler.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen
{

// 1.777 lies just below 16 / 9, so a screen of exactly 1920 by 1080 counts as wide.
static constexpr float Ratio_16_9 = 1.777f, Ratio_9_16 = 0.5625f;
static constexpr Vector2 Design{1920, 1080};

static float Aspect()
{
    return static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height);
}

bool CanvasScaleAdapter::IsWide() const
{
    return Aspect() >= (isPortrait ? Ratio_9_16 : Ratio_16_9);
}

void CanvasScaleAdapter::Awake()
{
    Scale();
    if (const Ref<Manager::WindowSizeManager> window = Manager::WindowSizeManager::instance) {
        window->onWindowSizeChanged.Add(this, &CanvasScaleAdapter::Scale);
        window->onNotchSizeSet.Add(this, &CanvasScaleAdapter::ModifyScaleResolution);
    }
}

void CanvasScaleAdapter::Scale()
{
    if (is3D) {
        const float aspect = Aspect(), height = Design.x / aspect;
        if (camera3DUI) {
            const float distance = -camera3DUI->transform().localPosition().z;
            // The view must just hold the canvas's height at its distance: a 4:3 screen gives
            // 1440, which from 1000 units away needs 2 * atan(0.72), about 71.5 degrees. The
            // camera must stand at a negative local z.
            camera3DUI->fieldOfView = 2 * std::atan(std::max(height, Design.y) / (2 * distance)) * Mathx::RadiansToDegrees;
        }
        rectTransform().SetSizeDelta(aspect >= Ratio_16_9 ? Vector2{aspect * Design.y, Design.y} : Vector2{Design.x, height});
    } else if (const Ref<CanvasScaler> scaler = gameObject().GetComponent<CanvasScaler>()) {
        scaler->matchWidthOrHeight = IsWide() ? 1 : 0;
    }
}

void CanvasScaleAdapter::ModifyScaleResolution(bool isNotch, Vector2 notchSize)
{
    const Ref<CanvasScaler> scaler = gameObject().GetComponent<CanvasScaler>();
    if (!scaler) return;
    const Vector2 notch = isNotch && !IsWide() ? notchSize : Vector2();
    // Built anew from the design size, so repeated calls don't add up. Where the notch counts,
    // (80, 0) gives 2000 by 1080 in landscape; in portrait its axes are swapped.
    scaler->referenceResolution = isPortrait ? GameConst::DESIGN_PORTRAIT + Vector2{notch.y, notch.x} : Design + notch;
}

void CanvasScaleAdapter::Describe(TypeBuilder<CanvasScaleAdapter>& t)
{
    t.Name("CanvasScaleAdapter").Base<UiComponent>();
    t.Saved("is3D", &CanvasScaleAdapter::is3D);
    t.Saved("isPortrait", &CanvasScaleAdapter::isPortrait);
    t.Saved("camera3DUI", &CanvasScaleAdapter::camera3DUI);
}

static const Registered<CanvasScaleAdapter> registered;

}
