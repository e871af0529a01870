#include "ui/widgets/tweens/ui_shrink_to_target.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

namespace Draxen
{

void UIShrinkToTarget::Awake()
{
    original = {rectTransform().anchoredPosition(), transform().localScale().XY()};
}

UIShrinkToTarget::Place UIShrinkToTarget::On(const GameObject& object) const
{
    const Vector3 place = object.transform().position();
    const Vector3 local = transform().parent() ? transform().parent()->InverseTransformPoint(place) : place;
    return {rectTransform().anchoredPosition() + (local - transform().localPosition()).XY(), {}};
}

float UIShrinkToTarget::ShrinkToTarget(const GameObject& object)
{
    return Fly(original, On(object)) ? duration : 0;
}

void UIShrinkToTarget::ShowFromTarget(const GameObject& object)
{
    Fly(On(object), original);
}

bool UIShrinkToTarget::Fly(Place from, Place to)
{
    if (std::exchange(playAnim, true)) return false;
    start = from;
    target = to;
    passTime = 0;
    return true;
}

void UIShrinkToTarget::LateUpdate()
{
    if (!playAnim) return;
    passTime += Time::unscaledDeltaTime;
    playAnim = duration > 0 && passTime <= duration;
    if (!playAnim) return Put(target);
    const float part = passTime / duration;
    Put({start.position + (target.position - start.position) * part, start.scale + (target.scale - start.scale) * part});
}

/// Ends the flight, or the panel couldn't be shown again: scripts hide it when the duration is over, by their own clock.
void UIShrinkToTarget::OnDisable()
{
    if (std::exchange(playAnim, false)) Put(target);
}

void UIShrinkToTarget::Put(const Place& place)
{
    rectTransform().SetAnchoredPosition(place.position);
    transform().SetLocalScale(place.scale.WithZ());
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
