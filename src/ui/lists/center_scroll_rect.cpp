/*
 * Scrolls a row or column so that an item comes to rest in the middle of the view. A drag moves
 * the content directly; after its release LateUpdate lets it coast, picks the nearest item once it
 * is slow, glides to it and reports a changed index. isInScrolling, inDragging and inAdsorbing say
 * which stage it is in, and JumpTo cuts all of them short. Moves go through MoveContentTo, whose
 * OnContentMoved lets the derived class rescale its items.
 */
#include "ui/lists/center_scroll_rect.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/layout/line_layout_group.h"
#include "ui/lists/list_helpers.h"

#include <algorithm>
#include <ranges>

namespace Draxen
{

// ---- the centred item

void CenterScrollRect::SetIndex(int index)
{
    JumpTo(index);
    // Keeps the jump from being taken for finger speed if a drag goes on. contentRect is tested
    // again because the listener called in JumpTo may have destroyed it.
    if (contentRect) prevPosition = position();
}

Routine CenterScrollRect::DelaySetIndexImmediately(int index)
{
    co_await EndOfFrame{};
    JumpTo(index);
}

void CenterScrollRect::JumpTo(int index)
{
    // A glide left running would carry the rest of its distance on from the new place.
    EndGlide();
    velocity = 0;
    CanvasUpdates::RebuildNow(*contentRect);  // new items have no place yet
    MoveContentTo(PositionOf(index));
    // Set before the callback, so a listener that asks for the index gets the new one. Unlike
    // Glide, this reports even an unchanged index.
    curIndex = targetIndex = index;
    onIndexChanged(curIndex);
}

int CenterScrollRect::GetIndex()
{
    // Asking during a scroll ends it: the content snaps to the nearest item and listeners are
    // called before this returns.
    if (isInScrolling) ImmediatelyStopScroll();
    return curIndex;
}

void CenterScrollRect::ImmediatelyStopScroll()
{
    JumpTo(FindNearest().index);
}

void CenterScrollRect::OnDisable()
{
    // LateUpdate doesn't run while disabled, so the content would otherwise stop between two
    // items.
    if (isInScrolling && contentRect && viewRect) ImmediatelyStopScroll();
}

// ---- places

float CenterScrollRect::position() const
{
    return contentRect->anchoredPosition()[along()];
}

void CenterScrollRect::MoveContentTo(float to)
{
    Vector2 place = contentRect->anchoredPosition();
    place[along()] = to;
    // Remembers which centre the place was meant for, so that LateUpdate can tell when the view
    // has changed its size.
    placedFor = Centre();
    if (place != contentRect->anchoredPosition()) contentRect->SetAnchoredPosition(place);
    OnContentMoved();
}

float CenterScrollRect::Centre() const
{
    return ListDirection(along()) * viewRect->rect().size()[along()] / 2;
}

float CenterScrollRect::DistanceFromCentre(const Transform& item) const
{
    // Signed, and zero for a centred item; moving the content by minus this distance centres it.
    return position() + item.localPosition()[along()] - Centre();
}

/// Computed where a layout group places the items, because it may not have placed them yet.
float CenterScrollRect::PositionOf(int index) const
{
    if (index >= contentRect->childCount()) return 0;
    const GameObject& object = contentRect->gameObject();
    Ref<LineLayoutGroup> layout = object.GetComponent<VerticalLayoutGroup>();
    if (axis == Axis::Horizontal) layout = object.GetComponent<HorizontalLayoutGroup>();
    if (!layout) return Centre() - contentRect->Child(index)->localPosition()[along()];
    const auto isShown = [](const Transform* item) { return item->gameObject().activeSelf(); };  // others take up no room
    // A negative index counts no items and so gives the place of the first.
    const auto before = std::ranges::count_if(contentRect->children() | std::views::take(std::max(index, 0)), isShown);
    const float size = childSize[along()];
    // With a direction of 1, a view of 500, items of 100 and a spacing of 10, index 2 has its
    // middle at 110 * 2 + 50 = 270, so the content goes to 250 - 270 = -20.
    return Centre() - ListDirection(along()) * ((size + layout->spacing()) * static_cast<float>(before) + size / 2);
}

CenterScrollRect::Nearest CenterScrollRect::FindNearest() const
{
    Nearest nearest;
    float best = maxFloat;
    for (int index = 0; index < contentRect->childCount(); ++index) {
        const Transform& item = *contentRect->Child(index);
        const float distance = DistanceFromCentre(item);
        // The comparison is >=, so of two equally near items the earlier one wins.
        if (!item.gameObject().activeSelf() || std::abs(distance) >= best) continue;
        best = std::abs(distance);
        nearest = {index, distance};
    }
    return nearest;
}

// Returns the correction that brings the content back within its limits, zero if it is within
// them. The first item may not pass the centre one way, nor the last the other. With a direction
// of 1, a centre of 250, items of 100 and a content of 500, a place of 230 gives start -20 and
// back -30, so 200 is the limit.
float CenterScrollRect::CalculateOffset(float at) const
{
    const float direction = ListDirection(along()), halfItem = childSize[along()] / 2;
    const float start = direction * (at - Centre()), end = start + contentRect->rect().size()[along()];
    const float back = std::min(-halfItem - start, 0.0f), on = std::max(halfItem - end, 0.0f);
    // A content shorter than one item breaks both limits: a row then keeps to its end, a column to its start.
    const bool keepsToEnd = axis == Axis::Horizontal ? on != 0 : back == 0;
    return direction * (keepsToEnd ? on : back);
}

float CenterScrollRect::RubberDelta(float over) const
{
    // Grows ever more slowly towards maxOffset: with 100, an excess of 50 gives 50 and one of 150
    // gives 75.
    return maxOffset * (1 - 1 / (2 * std::abs(over) / maxOffset + 1)) * Mathx::Sign(over);
}

// ---- drags

bool CenterScrollRect::MayDrag(DragStep step, PointerEvent& event)
{
    return event.button == PointerButton::Left && finger.Follows(step, event) && IsActiveAndEnabled() && contentRect;
}

void CenterScrollRect::OnBeginDrag(PointerEvent& event)
{
    if (!MayDrag(DragStep::Begin, event)) return;
    pointerStartLocalCursor = PointerIn(*viewRect, event)[along()];
    // OnDrag works from these two starting values instead of adding up steps, so the stretch at an
    // edge unwinds as the finger returns.
    contentStartPosition = position();
    isInScrolling = inDragging = true;
    // Otherwise the release would resume the old glide with a distance that no longer fits.
    inAdsorbing = false;
}

void CenterScrollRect::OnDrag(PointerEvent& event)
{
    if (!MayDrag(DragStep::Move, event)) return;
    isInScrolling = inDragging = true;  // again, after it was stopped under the finger
    const float wanted = contentStartPosition + PointerIn(*viewRect, event)[along()] - pointerStartLocalCursor;
    const float offset = CalculateOffset(wanted);
    // wanted + offset is the limit, and the rubber part leads back out beyond it. With maxOffset
    // 100, a wanted 350 against a limit of 200 has offset -150 and lands at 275.
    MoveContentTo(offset == 0 ? wanted : wanted + offset - RubberDelta(offset));
}

void CenterScrollRect::OnEndDrag(PointerEvent& event)
{
    // isInScrolling stays set, so LateUpdate goes on with the speed of the drag.
    if (MayDrag(DragStep::End, event)) inDragging = false;
}

// ---- every frame

void CenterScrollRect::LateUpdate()
{
    if (!contentRect || !viewRect) return;
    // If the view grows and its centre moves from 250 to 300, the content moves by 50 too and the
    // item stays centred. This precedes the next test so that it also works at rest.
    if (placedFor != 0 && placedFor != Centre()) MoveContentTo(position() + Centre() - placedFor);
    if (!isInScrolling) return;
    const float deltaTime = Time::unscaledDeltaTime;
    if (inDragging) {
        // Smooths the finger's speed: a frame of 0.02 seconds takes over a fifth of the newest
        // reading. A frame without time would divide by zero.
        if (deltaTime > 0) velocity = Mathx::Lerp(velocity, (position() - prevPosition) / deltaTime, 10 * deltaTime);
    } else if (inAdsorbing) {
        Glide();
    } else {
        Coast(deltaTime);
    }
    if (contentRect) prevPosition = position();
}

void CenterScrollRect::Coast(float deltaTime)
{
    constexpr float Standstill = 10;
    const float offset = CalculateOffset(position());
    // Slow enough to settle. The distance is measured once here, and Glide counts it down from the
    // next frame on.
    if (offset <= 1 && std::abs(velocity) <= triggleSpeed) {
        const Nearest nearest = FindNearest();
        inAdsorbing = true;
        targetIndex = nearest.index;
        adsorbDistance = nearest.distance;
    } else if (offset != 0) {
        // SmoothDamp takes and updates velocity, so the spring begins with the speed the content
        // already has.
        MoveContentTo(Mathx::SmoothDamp(position(), position() + offset, velocity, elasticity, Mathx::Infinity, deltaTime));
        if (std::abs(velocity) < Standstill) velocity = 0;
    } else {
        // The rate is what remains after one second, whatever the frame rate: at 0.1, a speed of
        // 1000 falls to 100.
        velocity = inertia ? velocity * std::pow(decelerationRate, deltaTime) : 0;
        // The decay alone only approaches zero; the cut makes sure that even a triggleSpeed of 0
        // is reached.
        if (std::abs(velocity) < Standstill) velocity = 0;
        MoveContentTo(position() + velocity * deltaTime);
    }
}

void CenterScrollRect::Glide()
{
    constexpr float LastStep = 10;
    const bool arrives = std::abs(adsorbDistance) <= LastStep;
    // Takes a fixed share of the rest per frame: with adsorbSpeed 0.2, a distance of 100 shrinks
    // to 80, 64, 51.2 and so on. The last 10 go in one step, as the shares would never quite
    // arrive.
    const float step = arrives ? adsorbDistance : adsorbDistance * Mathx::Clamp01(adsorbSpeed);
    adsorbDistance -= step;
    MoveContentTo(position() - step);
    if (!arrives) return;
    // Must precede the callback: a listener calling GetIndex would otherwise find a scroll under
    // way and stop it, which reports again.
    EndGlide();
    // Settling back on the same item reports nothing.
    if (std::exchange(curIndex, targetIndex) != targetIndex) onIndexChanged(curIndex);
}

void CenterScrollRect::EndGlide()
{
    adsorbDistance = 0;
    inAdsorbing = isInScrolling = false;
}

// ---- with scaled items

void CenterScaleScrollRect::OnContentMoved()
{
    // With the records gone, each active item counts as changed and is scaled again, even one that
    // a script had scaled itself.
    scaled.clear();
    ScaleItems();
}

/// Only those that have come or moved: scripts may scale them while the row rests. A layout places new ones a frame later.
void CenterScaleScrollRect::ScaleItems()
{
    if (!contentRect || !viewRect) return;
    scaled.resize(contentRect->children().size());
    for (size_t i = 0; i < scaled.size(); ++i) {
        Transform* const item = contentRect->children()[i];
        const float away = DistanceFromCentre(*item) / scaleDistance;
        // At a distance of 100 with scaleDistance 500, an item in a row gets 0.8, and in a column
        // with scaleRate 0.5 it gets 0.9. scaleMin is the floor for both.
        const float scale = std::max(scaleMin, 1 - std::abs(away) * (axis == Axis::Horizontal ? 1 : scaleRate));
        // An inactive item is recorded as null, so it counts as new when it is shown again.
        const std::pair now(item->gameObject().activeSelf() ? Ref(item) : nullptr, scale);
        // The exchange comes first so that the record is updated even for items that aren't scaled
        // now.
        if (std::exchange(scaled[i], now) != now && now.first) item->SetLocalScale(Vector3::One * scale);
    }
}

// ---- descriptions

void Describe(TypeBuilder<CenterScrollRect::Axis>& t)
{
    t.Name("Host.UI.CenterScrollRect.Axis");
    t.Constant("Horizontal", CenterScrollRect::Axis::Horizontal);
    t.Constant("Vertical", CenterScrollRect::Axis::Vertical);
}

// The names are strings beside the member pointers, so renaming a member in C++ leaves its
// described name as it was.
void CenterScrollRect::Describe(TypeBuilder<CenterScrollRect>& t)
{
    t.Name("Host.UI.CenterScrollRect").Base<DZBehaviour>();
    t.Saved("contentRect", &CenterScrollRect::contentRect);
    t.Saved("viewRect", &CenterScrollRect::viewRect);
    t.Saved("childSize", &CenterScrollRect::childSize);
    t.Saved("axis", &CenterScrollRect::axis);
    t.Saved("elasticity", &CenterScrollRect::elasticity);
    t.Saved("maxOffset", &CenterScrollRect::maxOffset);
    t.Saved("inertia", &CenterScrollRect::inertia);
    t.Saved("decelerationRate", &CenterScrollRect::decelerationRate);
    t.Saved("triggleSpeed", &CenterScrollRect::triggleSpeed);
    t.Saved("adsorbSpeed", &CenterScrollRect::adsorbSpeed);
    t.Field("onIndexChanged", &CenterScrollRect::onIndexChanged);
    t.Method("SetIndex", &CenterScrollRect::SetIndex);
    t.Method("GetIndex", &CenterScrollRect::GetIndex);
}

void CenterScaleScrollRect::Describe(TypeBuilder<CenterScaleScrollRect>& t)
{
    t.Name("Host.UI.CenterScaleScrollRect").Base<CenterScrollRect>();
    t.Saved("scaleDistance", &CenterScaleScrollRect::scaleDistance);
    t.Saved("scaleRate", &CenterScaleScrollRect::scaleRate);
    t.Saved("scaleMin", &CenterScaleScrollRect::scaleMin);
}

// One object registers all three types; a type added above also has to be listed here.
static const Registered<CenterScrollRect::Axis, CenterScrollRect, CenterScaleScrollRect> registered;

}
