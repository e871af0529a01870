/*
 * Turns or scales targets by the place of a dragged handle or of two fingers. The drag components
 * let one finger through, bring the pointer into the coordinates of the target's parent with
 * PointBeside and measure the way to the target: its direction gives the angle, its length the
 * scale. Rotation subtracts an offset measured at the first move, and scaling divides by the size
 * that the target had when it was taken. The other targets share these values but report nothing.
 */
#include "ui/widgets/drag/rotate_and_scale.h"

#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace Draxen
{

// Counterclockwise, from -180 to 180. A way of no length gives 0.
static float DegreesFromRight(Vector2 way)
{
    return std::atan2(way.y, way.x) * Mathx::RadiansToDegrees;
}

void UIRotateByDragComponent::SetTarget(Transform* target)
{
    if (!target) return;
    targetTransform = target;
    // The offset belongs to the old target. The next move measures it afresh, even if the same
    // target is set again.
    offsetAngle.reset();
}

void UIRotateByDragComponent::OnClear()
{
    onRotateChanged = nullptr;
    actionBeginChange = actionEndChange = nullptr;
}

// The way is brought into the parent's space as a direction, because Turn measures there too.
// Subtracting the target's own angle makes Turn give back that angle while the pointer is on the
// handle, so the target doesn't jump.
float UIRotateByDragComponent::AngleBeside(const Transform& target) const
{
    const Vector3 way = target.position() - transform().position();
    const Transform* const panel = target.parent();
    return DegreesFromRight((panel ? panel->InverseTransformVector(way) : way).XY()) - target.localEulerAngles().z;
}

// With a handle to the right of an unturned target, the way to the target points left and the
// offset is 180. A pointer straight above gives -90 - 180 = -270, a quarter turn counterclockwise.
// Without a main target the offset counts as 0.
float UIRotateByDragComponent::Turn(Transform& target, Vector2 pointer) const
{
    const float angle = DegreesFromRight(target.localPosition().XY() - PointBeside(target, pointer)) - offsetAngle.value_or(0);
    target.SetLocalEulerAngles({0, target.localEulerAngles().y, angle});
    return angle;
}

void UIRotateByDragComponent::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event)) return;
    // Measured before the first Turn, which changes the angle that it depends on. Later drags keep
    // it.
    if (targetTransform && !offsetAngle) offsetAngle = AngleBeside(*targetTransform);
    // Repeat brings the degrees into one turn first: -270 becomes 90 and is reported as 0.25.
    if (targetTransform) onRotateChanged(Mathx::Repeat(Turn(*targetTransform, event.position), 360) / 360);
    for (const Ref<Transform>& other : otherTargetTransform) {
        if (other) Turn(*other, event.position);
    }
}

void DistanceScaler::Start()
{
    // Measures a target that was set before the start, which has no originalSize yet or may have
    // changed its size since.
    TakeTarget(targetRectTransform.Get());
}

void DistanceScaler::TakeTarget(Transform* target)
{
    if (!target) return;
    targetRectTransform = target->gameObject().rectTransform();
    // Scaling changes localScale and not sizeDelta, so this size stays a fixed measure during a
    // drag.
    if (targetRectTransform) originalSize = targetRectTransform->sizeDelta();
}

// A size of 300 by 400 has a half diagonal of 250, so a distance of 375 gives 1.5. With the
// default limits, 1000 gives 2 and not 4, and 50 gives 0.5 and not 0.2. A target without a size
// gets fmaxScale, which avoids a division by zero.
float DistanceScaler::Scale(Transform& target, Vector2 way) const
{
    const float distance = way.Length(), halfDiagonal = originalSize.Length() / 2;
    const float scale = halfDiagonal > 0 ? Mathx::Clamp(distance / halfDiagonal, fminScale, fmaxScale) : fmaxScale;
    target.SetLocalScale({scale, scale, 0});
    return scale;
}

void UIScalerByDragComponent::SetTarget(Transform* target, float maxScale, float minScale)
{
    // Null keeps the old limits as well as the old target.
    if (!target) return;
    TakeTarget(target);
    fmaxScale = maxScale;
    fminScale = minScale;
}

// Sets the scale as given, without the limits and without calling onScaleChanged.
void UIScalerByDragComponent::SetScale(float scale)
{
    if (targetRectTransform) targetRectTransform->SetLocalScale({scale, scale, 0});
}

void UIScalerByDragComponent::OnClear()
{
    onScaleChanged = nullptr;
    actionBeginChange = actionEndChange = nullptr;
}

void UIScalerByDragComponent::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event)) return;
    // If the pivot is in the middle, a pointer on an unscaled corner gives 1, and the corner keeps
    // its distance equal to the pointer's. Other targets use their own distance but the main
    // target's size.
    const auto scale = [&](Transform& target) {
        return Scale(target, target.localPosition().XY() - PointBeside(target, event.position));
    };
    if (targetRectTransform) onScaleChanged(Vector2::One * scale(*targetRectTransform));
    for (const Ref<RectTransform>& other : otherTargetRectTransform) {
        if (other) scale(*other);
    }
}

// The scale follows the present distance between the first two touches, not its change since they
// began: 250 apart on a half diagonal of 250 gives 1. Further touches are ignored.
void UIScalerByFingerComponent::Update()
{
    const std::span<const Touch> touches = DeviceInput::touches();
    if (touches.size() < 2) return;
    // Scaling waits for the second finger to come down, so two fingers that already rest there
    // when the component starts do nothing.
    if (touches[1].phase == TouchPhase::Began) startScaler = true;
    if (startScaler && targetRectTransform) {
        Transform& target = *targetRectTransform;
        Scale(target, PointBeside(target, touches[0].position) - PointBeside(target, touches[1].position));
    }
    // Comes last, so the frame in which the second finger lifts still scales.
    if (touches[1].phase == TouchPhase::Ended) startScaler = false;
}

void UIRotateByDragComponent::Describe(TypeBuilder<UIRotateByDragComponent>& t)
{
    t.Name("Host.UI.UIRotateByDragComponent").Base<Component>();
    // The registered name is separate from the member's: mTargetTransform stands for
    // targetTransform.
    t.Saved<Access::None>("mTargetTransform", &UIRotateByDragComponent::targetTransform);
    t.Saved<Access::None>("otherTargetTransform", &UIRotateByDragComponent::otherTargetTransform);
    t.Field<Access::Write>("onRotateChanged", &UIRotateByDragComponent::onRotateChanged);
    t.Field<Access::Write>("actionBeginChange", &UIRotateByDragComponent::actionBeginChange);
    t.Field<Access::Write>("actionEndChange", &UIRotateByDragComponent::actionEndChange);
    t.Method("SetTarget", &UIRotateByDragComponent::SetTarget);
    t.Method("SetRotate", &UIRotateByDragComponent::SetRotate);
}

void UIScalerByDragComponent::Describe(TypeBuilder<UIScalerByDragComponent>& t)
{
    t.Name("Host.UI.UIScalerByDragComponent").Base<Component>();
    t.Saved<Access::None>("mTargetRectTransform", &UIScalerByDragComponent::targetRectTransform);
    t.Saved<Access::None>("otherTargetRectTransform", &UIScalerByDragComponent::otherTargetRectTransform);
    t.Saved<Access::None>("fmaxScale", &UIScalerByDragComponent::fmaxScale);
    t.Saved<Access::None>("fminScale", &UIScalerByDragComponent::fminScale);
    t.Field<Access::Write>("onScaleChanged", &UIScalerByDragComponent::onScaleChanged);
    t.Field<Access::Write>("actionBeginChange", &UIScalerByDragComponent::actionBeginChange);
    t.Field<Access::Write>("actionEndChange", &UIScalerByDragComponent::actionEndChange);
    t.Method("SetTarget", &UIScalerByDragComponent::SetTarget);
    t.Method("SetScale", &UIScalerByDragComponent::SetScale);
}

void UIScalerByFingerComponent::Describe(TypeBuilder<UIScalerByFingerComponent>& t)
{
    t.Name("Host.UI.UIScalerByFingerComponent").Base<Component>();
    t.Saved<Access::None>("mTargetRectTransform", &UIScalerByFingerComponent::targetRectTransform);
    t.Saved<Access::None>("fmaxScale", &UIScalerByFingerComponent::fmaxScale);
    t.Saved<Access::None>("fminScale", &UIScalerByFingerComponent::fminScale);
    t.Method("SetTarget", &UIScalerByFingerComponent::SetTarget);
    t.Method("SetScale", &UIScalerByFingerComponent::SetScale);
}

static const Registered<UIRotateByDragComponent, UIScalerByDragComponent, UIScalerByFingerComponent> registered;

}
