/*
 * Three drag components that turn pointer positions into normalised values and report them. Each
 * Follow first applies the pointer to a transform, within limits, and then reports what it reads
 * back, so listeners get the limited value and not the raw pointer. The scale drag also depends on
 * order: Start must have measured the target, and a Begin step must precede the Move steps.
 */
#include "activities/puzzle/drag_handles.h"

#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/rect_math.h"

namespace Draxen::GUIs
{

// ---- LimitPositionDrag

Vector2 LimitPositionDrag::screenCenter()
{
    return Vector2{static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)} / 2;
}

void LimitPositionDrag::SetScreenPosition(Vector2 screenPos)
{
    // Limited in pixels before the conversion: on a 1920 x 1080 screen, (2000, -5) becomes (1920,
    // 0).
    const Vector2 onScreen = Vector2::Max({}, Vector2::Min(screenPos, screenCenter() * 2));
    target->SetLocalPosition(PointBeside(*target, onScreen).WithZ());
}

Vector2 LimitPositionDrag::GetNormalizeOffsetPosition() const
{
    return LocalToNormalize(target->localPosition().XY());
}

void LimitPositionDrag::ProcessMove(Vector2 local)
{
    // The root canvas gives the limit even when the target sits in a nested one. A root of 1280 x
    // 720 allows x from -640 to 640. The target needs a Canvas above it.
    const Canvas& screen = *target->gameObject().InParents<Canvas>(true)->rootCanvas();
    const Vector2 limit = screen.gameObject().rectTransform()->rect().size() / 2;
    target->SetLocalPosition(Vector2::Max(-limit, Vector2::Min(local, limit)).WithZ());
}

void LimitPositionDrag::Follow(DragStep step, const PointerEvent& event, const Report& report)
{
    // `mousePos` keeps the pointer as it came, before the limit. The other steps move nothing but
    // still report.
    if (step == DragStep::Move) SetScreenPosition(mousePos = event.position);
    report(GetNormalizeOffsetPosition());
}

void LimitPositionDrag::Describe(TypeBuilder<LimitPositionDrag>& t)
{
    t.Name("Draxen.GUIs.LimitPositionDrag").Base<Component>();
    DescribeReports(t);
    t.Saved<Access::None>("target", &LimitPositionDrag::target);
    t.Method("GetScreenPosition", &LimitPositionDrag::GetScreenPosition);
    t.Method("SetScreenPosition", &LimitPositionDrag::SetScreenPosition);
    t.Method("GetNormalizeOffsetPosition", &LimitPositionDrag::GetNormalizeOffsetPosition);
    t.Method("SetNormalizeOffsetPosition", &LimitPositionDrag::SetNormalizeOffsetPosition);
}

// ---- LimitRotateScaleDrag

void LimitRotateScaleDrag::Start()
{
    // Half the diagonal of the unscaled rectangle, the distance from middle to corner: 60 x 80
    // gives 50. ProcessScale divides by it.
    originSize = (target->rect().size() / 2).Length();
}

float LimitRotateScaleDrag::GetNormalizeRotate() const
{
    // Counts the opposite way to the euler angle: 90 gives 270. An unturned target gives 360, not
    // 0.
    return 360 - target->eulerAngles().z;
}

void LimitRotateScaleDrag::SetNormalizeRotate(float normalize)
{
    target->SetEulerAngles({0, 0, 360 - normalize});
}

float LimitRotateScaleDrag::GetNormalizeScale() const
{
    // The inverse of SetNormalizeScale, so the two limits must differ. With limits 0.5 and 2 and a
    // standard scale of 2, a scale of 2.5 gives (2.5 - 1) / 3 = 0.5.
    return (target->localScale().x - minScale * standardScale) / (standardScale * (maxScale - minScale));
}

void LimitRotateScaleDrag::SetNormalizeScale(float normalize)
{
    // Not limited, unlike a drag: with limits 0.5 and 2, a value of 1.2 gives 2.3 times the
    // standard scale.
    target->SetLocalScale(Vector3::One * (Mathx::LerpUnclamped(minScale, maxScale, normalize) * standardScale));
}

Vector3 LimitRotateScaleDrag::FromCenter(const PointerEvent& event) const
{
    Vector3 pointer;
    RectMath::ScreenToWorld(*target, event.position, event.pressCamera().Get(), pointer);
    return pointer - center->position();
}

void LimitRotateScaleDrag::Follow(DragStep step, const PointerEvent& event, const Report& report)
{
    if (step == DragStep::Begin) {
        // Both are kept for the whole drag. Each move turns the starting rotation by the full
        // angle since the press, so steps don't add up errors and the target doesn't jump when
        // grabbed.
        pressedVector = FromCenter(event).XY();
        pressedRotation = target->rotation();
    } else if (step == DragStep::Move) {
        ProcessRotate(event);
        ProcessScale(event);
    }
    report(GetNormalizeRotate(), GetNormalizeScale());
}

void LimitRotateScaleDrag::ProcessRotate(const PointerEvent& event)
{
    target->SetRotation(pressedRotation * Quaternion::FromTo(pressedVector.WithZ(), FromCenter(event)));
}

void LimitRotateScaleDrag::ProcessScale(const PointerEvent& event)
{
    const float reach = Vector2::Distance(target->localPosition().XY(), PointBeside(*target, event.position));
    // Makes the corner's distance match the pointer's: with `originSize` 50, a reach of 100 asks
    // for scale 2, before the limits apply.
    const float scale = Mathx::Clamp(reach / originSize, minScale * standardScale, maxScale * standardScale);
    target->SetLocalScale({scale, scale, 1});
}

void LimitRotateScaleDrag::Describe(TypeBuilder<LimitRotateScaleDrag>& t)
{
    using D = LimitRotateScaleDrag;
    t.Name("Draxen.GUIs.LimitRotateScaleDrag").Base<Component>();
    DescribeReports(t);
    t.Saved<Access::None>("target", &D::target);
    t.Saved<Access::None>("center", &D::center);
    t.Saved<Access::None>("dragScalePoint", &D::dragScalePoint);
    t.Saved<Access::None>("minScale", &D::minScale);
    t.Saved<Access::None>("maxScale", &D::maxScale);
    t.Method("GetNormalizeRotate", &D::GetNormalizeRotate);
    t.Method("SetNormalizeRotate", &D::SetNormalizeRotate);
    t.Method("GetNormalizeScale", &D::GetNormalizeScale);
    t.Method("SetNormalizeScale", &D::SetNormalizeScale);
}

// ---- RectangleHandleLocator

Rect RectangleHandleLocator::area() const
{
    // Without a RectTransform this is an empty rectangle, which LocalToNormalize answers with
    // zero.
    return gameObject().rectTransform() ? gameObject().rectTransform()->rect() : Rect();
}

Vector2 RectangleHandleLocator::NormalizeToLocal(Vector2 normalize) const
{
    return area().center() + Vector2::Scale(normalize, area().size() / 2);
}

Vector2 RectangleHandleLocator::LocalToNormalize(Vector2 local) const
{
    const Rect pad = area();
    if (pad.width == 0 || pad.height == 0) return {};
    // From -1 to 1 across the pad, with 0 at its middle wherever the pivot is. On a pad 200 wide
    // centred at x = 100, local 150 gives 0.5.
    return {(local.x - pad.center().x) * 2 / pad.width, (local.y - pad.center().y) * 2 / pad.height};
}

void RectangleHandleLocator::UpdateHandlePosition(Vector2 localPos)
{
    // A point outside goes to the nearest one on the pad. It is set in world space, so the handle
    // need not be a child of the pad.
    if (handleTransform && gameObject().rectTransform())
        handleTransform->SetPosition(transform().TransformPoint(area().ClosestPoint(localPos).WithZ()));
}

// The step is ignored, so a press moves the handle at once, without waiting for a move.
void RectangleHandleLocator::Follow(DragStep, const PointerEvent& event, const Report& report)
{
    const RectTransform* const pad = gameObject().rectTransform();
    if (!pad || !handleTransform) return;
    Vector2 pointer;
    RectMath::ScreenToLocal(*pad, event.position, event.pressCamera().Get(), pointer);
    UpdateHandlePosition(pointer);
    // Read back from the handle, whose world position is brought into the pad's space again.
    report(LocalToNormalize(pad->InverseTransformPoint(handleTransform->position()).XY()));
}

void RectangleHandleLocator::Describe(TypeBuilder<RectangleHandleLocator>& t)
{
    t.Name("Draxen.GUIs.RectangleHandleLocator").Base<Component>();
    DescribeReports(t);
    t.Saved<Access::None>("handleTransform", &RectangleHandleLocator::handleTransform);
    t.Method("SetHandlePos", &RectangleHandleLocator::SetHandlePos);
}

static const Registered<LimitPositionDrag, LimitRotateScaleDrag, RectangleHandleLocator> registered;

}
