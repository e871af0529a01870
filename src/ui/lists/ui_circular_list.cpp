/*
 * Lays the active children of the content on an arc and turns them together by one angle,
 * `curAngle`. Init collects the children and works out the range of that angle, so it has to run
 * again when they change. A drag turns the list directly and leaves its last step in
 * `deltaAngleLeft`; at its end an item is chosen and that step goes on as a glide. Update does one
 * thing per frame: a glide first, else the way to a locked list's target, else the return into the
 * range.
 */
#include "ui/lists/ui_circular_list.h"

#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "ui/lists/list_helpers.h"

namespace Draxen
{

void UICircularList::Init()
{
    listBox.clear();
    for (Transform* child : content->children()) {
        if (child->gameObject().activeSelf()) listBox.emplace_back(child);
    }
    const float span = spacingAngle * static_cast<float>(std::ssize(listBox) - 1);
    symmetryAngle = !symmetry ? 0 : reverse ? -span / 2 : span / 2;
    // The range ends where an end item reaches the edge of the visible part. Ten items 10 apart
    // span 90; with offsets of -20 and 20 the range is 20 to 70, which puts the first item at 20
    // or the last at 70 - 90 = -20.
    minAngle = maxAngleOffset - (reverse ? span : 0);
    maxAngle = minAngleOffset + (reverse ? 0 : span);
    // Three such items span only 20, so the minimum of 20 exceeds the maximum of 0. With symmetry
    // the list then rests at 10, its items at 10, 0 and -10.
    if (minAngle > maxAngle) minAngle = maxAngle = symmetryAngle;  // all of them are in view
    SetValueImmediately(0);
}

void UICircularList::SetValueImmediately(int v)
{
    value = targetValue = lockTarget ? v : 0;
    isChosen = keepSliding = startClamp = false;
    curAngle = Mathx::Clamp(lockTarget ? TurnFor(value) : symmetryAngle, minAngle, maxAngle);
    PlaceItems();
}

void UICircularList::SetTargetValue(int target)
{
    if (!lockTarget) return;
    targetValue = target;
    isChosen = true;
}

void UICircularList::CheckAndMoveItemInRange(int index)
{
    if (index < 0 || index >= std::ssize(listBox) || dragging) return;
    const Ref<Transform> item = listBox[static_cast<size_t>(index)];
    if (!item) return;
    const float angle = AngleFromBase(*item), visible = Mathx::Clamp(angle, minAngleOffset, maxAngleOffset);
    if (visible == angle) return;
    startClamp = false;
    StartGlide(visible - angle);
}

// ---- turning

void UICircularList::PlaceItems()
{
    for (size_t i = 0; i < listBox.size(); ++i) {
        const float angle = (baseAngle + curAngle - TurnFor(static_cast<int>(i))) * Mathx::DegreesToRadians;
        if (listBox[i]) listBox[i]->SetLocalPosition((Vector2{std::cos(angle), std::sin(angle)} * radius + centerOffset).WithZ());
    }
}

void UICircularList::Turn(float by)
{
    curAngle = std::fmod(curAngle + by, 360.0f);
    PlaceItems();
}

float UICircularList::CalMove(float turn)
{
    const float direction = Mathx::Sign(turn), wanted = std::abs(turn);
    const float room = turn < 0 ? curAngle - minAngle : maxAngle - curAngle;
    float made = Mathx::Clamp(room, 0, wanted);
    if (limitAngle > 0) {
        // What goes beyond the bound is damped. A turn of 15 with 5 left and a limit of 20 makes
        // the 5, then 10 * 0.5 * 10 / 20 = 2.5. At the full 20 beyond, `room + limitAngle` is 0
        // and the list goes no further.
        const float beyond = std::min(wanted - made, room + limitAngle);
        made += beyond * (turn < 0 ? slidingFactor : 0.5f) * Mathx::Clamp01(beyond / limitAngle);
    }
    Turn(direction * made);
    return direction * made;
}

float UICircularList::AngleFromBase(const Transform& item) const
{
    const float angle =
        std::fmod(Vector2::SignedAngle({radius, 0}, item.localPosition().XY() - centerOffset) - baseAngle, 360.0f);
    // With the base at 90, an item at -170 gives -260, which becomes 100, the shorter way round.
    return angle < -180 ? angle + 360 : angle > 180 ? angle - 360 : angle;
}

float UICircularList::BackIntoRange() const
{
    return Mathx::Clamp(curAngle, minAngle, maxAngle) - curAngle;
}

// ---- drags

void UICircularList::OnBeginDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Begin, event) || !enableDrag) return;
    lastInputPos = PointerIn(rectTransform(), event);
    dragging = true;
    keepSliding = false;
}

void UICircularList::OnDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::Move, event) || !enableDrag) return;
    const Vector2 point = PointerIn(rectTransform(), event);
    deltaAngleLeft = Vector2::SignedAngle(lastInputPos - centerOffset, point - centerOffset) * speedScale;
    CalMove(deltaAngleLeft);
    lastInputPos = point;
}

void UICircularList::OnEndDrag(PointerEvent& event)
{
    if (!finger.Follows(DragStep::End, event)) return;
    // Asked only here, as drags may be disabled during one: unless `dragging` is cleared below,
    // Update would do nothing from then on.
    if (enableDrag) {
        ChooseNearest();
        StartGlide(deltaAngleLeft);
        actionDragEnd(targetValue);  // which may put the list elsewhere
    }
    // Still set during the callback, so CheckAndMoveItemInRange does nothing when called from it.
    // The range is checked last because the callback may have changed the angle.
    dragging = false;
    startClamp = BackIntoRange() != 0;
}

void UICircularList::ChooseNearest()
{
    const bool isFast = std::abs(deltaAngleLeft) > slidingSpeedThreshold;
    float nearest = Mathx::Infinity;
    bool isNearestComing = false;
    for (size_t i = 0; i < listBox.size(); ++i) {
        if (!listBox[i]) continue;
        const float angle = AngleFromBase(*listBox[i]);
        // A turn adds to each item's angle, so opposite signs mean that the item nears the base
        // angle, as one at -8 does after a step of 12.
        const bool isComing = angle * deltaAngleLeft < 0;
        if ((isFast && isNearestComing && !isComing) || std::abs(angle) >= nearest) continue;
        nearest = std::abs(angle);
        isNearestComing = isComing;
        targetValue = static_cast<int>(i);
        isChosen = true;
    }
}

// ---- every frame

void UICircularList::Update()
{
    if (dragging) return;
    if (keepSliding) {
        Glide();
    } else if (lockTarget) {
        if (isChosen || value != targetValue) GlideToTarget();
    } else if (startClamp) {
        // Makes a part of the way per frame and the last degree at once: from 8 beyond, a factor
        // of 0.5 gives steps of 4, 2, 1 and 1.
        const float back = BackIntoRange();
        startClamp = std::abs(back) > 1;
        Turn(startClamp ? back * slidingFactor : back);
    }
}

void UICircularList::StartGlide(float turn)
{
    keepSliding = true;
    deltaAngleLeft = turn;
}

void UICircularList::Glide()
{
    const float turned = CalMove(deltaAngleLeft * slidingFactor);
    // A step under one degree ends the glide, which may leave it short: 15 with a factor of 0.5
    // makes 7.5, 3.75, 1.88 and 0.94, and 0.94 remains.
    keepSliding = std::abs(turned) >= 1;
    deltaAngleLeft = keepSliding ? deltaAngleLeft - turned : 0;
    startClamp = !keepSliding && BackIntoRange() != 0;
}

void UICircularList::GlideToTarget()
{
    // Taking back both the choice and the target makes the condition in Update false, so a bad
    // index throws once and not in every frame.
    if (targetValue < 0 || targetValue >= std::ssize(listBox)) {
        isChosen = false;
        throw std::out_of_range(Format("the circular list has no item {0}", std::exchange(targetValue, value)));
    }
    StartGlide(Mathx::Clamp(TurnFor(targetValue), minAngle, maxAngle) - curAngle);
}

void UICircularList::Describe(TypeBuilder<UICircularList>& t)
{
    t.Name("Host.UI.UICircularList").Base<UiComponent>();
    t.Saved("content", &UICircularList::content);
    t.Saved("centerOffset", &UICircularList::centerOffset);
    t.Saved("radius", &UICircularList::radius);
    t.Saved("baseAngle", &UICircularList::baseAngle);
    t.Saved("spacingAngle", &UICircularList::spacingAngle);
    t.Saved("minAngleOffset", &UICircularList::minAngleOffset);
    t.Saved("maxAngleOffset", &UICircularList::maxAngleOffset);
    t.Saved("reverse", &UICircularList::reverse);
    t.Saved("symmetry", &UICircularList::symmetry);
    t.Saved("enableDrag", &UICircularList::enableDrag);
    t.Saved("lockTarget", &UICircularList::lockTarget);
    t.Saved("speedScale", &UICircularList::speedScale);
    t.Saved("slidingFactor", &UICircularList::slidingFactor);
    t.Saved("slidingSpeedThreshold", &UICircularList::slidingSpeedThreshold);
    t.Saved("limitAngle", &UICircularList::limitAngle);
    t.Field("value", &UICircularList::value);
    t.Field("targetValue", &UICircularList::targetValue);
    t.Field("actionDragEnd", &UICircularList::actionDragEnd);
    t.Method("Init", &UICircularList::Init);
    t.Method("SetValueImmediately", &UICircularList::SetValueImmediately);
    t.Method("SetTargetValue", &UICircularList::SetTargetValue);
    t.Method("CheckAndMoveItemInRange", &UICircularList::CheckAndMoveItemInRange);
    t.Method("OnClear", &UICircularList::OnClear);
}

static const Registered<UICircularList> registered;

}
