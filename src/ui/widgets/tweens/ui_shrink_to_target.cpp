/*
 * Flies a panel between its resting place and another object while scaling it. `Awake` records the
 * resting place and scale, `Fly` sets up the flight for both directions, and `LateUpdate` advances
 * it and lets `Put` turn the progress into position and size.
 */
#include "ui/widgets/tweens/ui_shrink_to_target.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen
{

void UIShrinkToTarget::Awake()
{
    original = rectTransform().anchoredPosition();
    originalScale = transform().localScale().XY();
}

// The offset to the object is measured in the parent's space and added to the anchored position,
// so the result holds whatever the anchors are.
Vector2 UIShrinkToTarget::PlaceOf(const GameObject& object) const
{
    const Vector3 place = object.transform().position();
    const Vector3 local = transform().parent() ? transform().parent()->InverseTransformPoint(place) : place;
    return rectTransform().anchoredPosition() + (local - transform().localPosition()).XY();
}

float UIShrinkToTarget::ShrinkToTarget(const GameObject& object)
{
    return Fly(object, false) ? duration : 0;
}

void UIShrinkToTarget::ShowFromTarget(const GameObject& object)
{
    Fly(object, true);
}

bool UIShrinkToTarget::Fly(const GameObject& object, bool out)
{
    if (std::exchange(playAnim, true)) return false;
    icon = PlaceOf(object);
    shows = out;
    passTime = 0;
    return true;
}

void UIShrinkToTarget::LateUpdate()
{
    if (!playAnim) return;
    passTime += Time::unscaledDeltaTime;
    // A duration of 0 ends the flight in its first update, at part 1 and without dividing by zero.
    playAnim = duration > 0 && passTime <= duration;
    Put(playAnim ? passTime / duration : 1);
}

/// Ends the flight, or the panel couldn't be shown again: scripts hide it when the duration is over, by their own clock.
void UIShrinkToTarget::OnDisable()
{
    if (std::exchange(playAnim, false)) Put(1);
}

void UIShrinkToTarget::Put(float part)
{
    // When shrinking, part 0.25 gives size 0.75: three quarters of the original place and one
    // quarter of the icon's.
    const float size = shows ? part : 1 - part;
    rectTransform().SetAnchoredPosition(original * size + icon * (1 - size));
    transform().SetLocalScale((originalScale * size).WithZ());
}

void UIShrinkToTarget::Describe(TypeBuilder<UIShrinkToTarget>& t)
{
    t.Name("Host.UI.UIShrinkToTarget").Base<UiComponent>();
    t.Saved("duration", &UIShrinkToTarget::duration);
    t.Method("ShrinkToTarget", &UIShrinkToTarget::ShrinkToTarget);
    t.Method("ShowFromTarget", &UIShrinkToTarget::ShowFromTarget);
}

static const Registered<UIShrinkToTarget> registered;

}
