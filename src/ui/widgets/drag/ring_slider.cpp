/*
 * Turns pointer moves around the centre of the background into a running total of degrees and puts
 * the knob where the total says. A drag stores the first pointer angle in lastAngle; later moves
 * add the difference from it to cumulativeRotation, so full turns add up. The start point shifts
 * the knob and has no part in the total.
 */
#include "ui/widgets/drag/ring_slider.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/ui/image.h"
#include "host/ui/rect_math.h"

namespace Draxen
{

static float DegreesOf(RingSliderStartPoint point)
{
    switch (point) {
        case RingSliderStartPoint::Left: return 180;
        case RingSliderStartPoint::Top: return 90;
        case RingSliderStartPoint::Bottom: return 270;
        default: return 0;
    }
}

void RingSlider::Start()
{
    UpdateHandlePosition(shownRotation);
}

Vector2 RingSlider::Centre() const
{
    return background->rectTransform().rect().center();
}

// Full turns are dropped for the place of the knob: from Left, both 90 and 450 give 180 + 90 =
// 270, straight below the centre. cumulativeRotation is left alone, so the next drag continues
// from the total and not from the degrees given here.
void RingSlider::UpdateHandlePosition(float degrees)
{
    shownRotation = degrees;
    const float angle = Mathx::Repeat(degrees, 360) + DegreesOf(startPoint), radians = angle * Mathx::DegreesToRadians;
    handle->SetAnchoredPosition(Centre() + Vector2{std::cos(radians), std::sin(radians)} * radius);
    handle->SetLocalEulerAngles({0, 0, -angle});
}

void RingSlider::ResetRotation()
{
    cumulativeRotation = lastAngle = 0;
    UpdateHandlePosition(0);
}

void RingSlider::OnClear()
{
    actionBeginChange = actionEndChange = nullptr;
    onValueChanged = nullptr;
}

// Empty if the pointer misses the plane of the background. Otherwise from -180 to 180,
// counterclockwise from the right.
std::optional<float> RingSlider::AngleOf(const PointerEvent& event) const
{
    Vector2 point;
    if (!RectMath::ScreenToLocal(background->rectTransform(), event.position, event.pressCamera().Get(), point)) return {};
    point = point - Centre();
    return std::atan2(point.y, point.x) * Mathx::RadiansToDegrees;
}

void RingSlider::OnBeginDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Begin, event)) return;
    if (needReset) ResetRotation();
    const std::optional<float> angle = AngleOf(event);
    if (!angle) return;
    // Without this the first move would add the way from where the last drag ended.
    lastAngle = *angle;
    actionBeginChange();
}

void RingSlider::OnDrag(PointerEvent& event)
{
    const std::optional<float> angle = AngleOf(event);
    if (!angle || !finger.Follows(DragStep::Move, event)) return;
    // DeltaAngle takes the shorter way round, so a step from 170 to -170 adds 20 and not -340.
    // With sensitivity 0.5 it adds 10, and the knob lags behind the finger.
    cumulativeRotation += sensitivity * Mathx::DeltaAngle(lastAngle, *angle);
    UpdateHandlePosition(cumulativeRotation);
    onValueChanged(cumulativeRotation);
    // Stored after the callback: if a listener calls ResetRotation, which zeroes lastAngle, the
    // next move still starts from the pointer.
    lastAngle = *angle;
}

void RingSlider::Describe(TypeBuilder<RingSlider>& t)
{
    t.Name("Host.UI.RingSlider").Base<Selectable>();
    t.Saved("handle", &RingSlider::handle);
    t.Saved("background", &RingSlider::background);
    t.Saved("startPoint", &RingSlider::startPoint);
    t.Saved("needReset", &RingSlider::needReset);
    t.Saved("radius", &RingSlider::radius);
    t.Saved("sensitivity", &RingSlider::sensitivity);
    t.Field("actionBeginChange", &RingSlider::actionBeginChange);
    t.Field("actionEndChange", &RingSlider::actionEndChange);
    t.Field("onValueChanged", &RingSlider::onValueChanged);
    t.Method("UpdateHandlePosition", &RingSlider::UpdateHandlePosition);
    t.Method("ResetRotation", &RingSlider::ResetRotation);
    t.Method("GetTotalRotation", &RingSlider::GetTotalRotation);
    t.Method("GetNormalizedRotation", &RingSlider::GetNormalizedRotation);
    t.Method("GetSensitivity", &RingSlider::GetSensitivity);
    t.Method("OnClear", &RingSlider::OnClear);
}

static const Registered<RingSlider> registered;

}
