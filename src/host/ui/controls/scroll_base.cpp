/*
 * Moves the content in response to drags, the wheel, scrollbars and its own velocity. Input
 * handlers place it at once; LateUpdate then springs or glides it while no finger drags, measures
 * a drag's velocity, and tells bars and listeners what changed. They work from `boxes`, the view
 * and content as last measured, so UpdateBounds or UpdateContent has to run before an offset is
 * worked out. Layout comes in steps: Rebuild measures the bars, ArrangeChildren makes room for
 * them, and Rebuild then records the result as already told.
 */
#include "host/ui/controls/scroll_base.h"

#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/controls/scrollbar.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"

namespace host
{

// ---- bounds and places

RectTransform& ScrollBase::viewRect() const
{
    return viewport_ ? *viewport_ : rectTransform();
}

const ScrollMath& ScrollBase::UpdateBounds()
{
    return boxes = ScrollMath::Of(viewRect(), content.Get());
}

Vector2 ScrollBase::EdgeOffsetAt(Vector2 position) const
{
    // The boxes were measured with the content where it stands now, so only the difference counts
    // as a move. Once the content has moved, they must be measured again before the next call.
    return boxes.EdgeOffset(movementType, horizontal, vertical, position - content->anchoredPosition());
}

void ScrollBase::UpdateLayout()
{
    // Before the first layout the boxes would measure rectangles that aren't arranged yet. During
    // a layout pass, forcing an update would enter that pass again.
    if (!hasBeenLaidOut && !CanvasUpdates::IsUpdatingLayout()) Canvas::ForceUpdate();
}

void ScrollBase::SetContentAnchoredPosition(Vector2 position)
{
    const Vector2 now = content->anchoredPosition();
    // An axis that doesn't scroll keeps its coordinate whatever the caller worked out, so a
    // slanted drag can't move it.
    if (!horizontal) position.x = now.x;
    if (!vertical) position.y = now.y;
    if (position == now) return;
    content->SetAnchoredPosition(position);
    UpdateContent();
}

void ScrollBase::ShiftContent(Vector2 by)
{
    content->SetAnchoredPosition(content->anchoredPosition() + by);
    // After a shift by 50, the next DragTo lands 50 further as well, so the finger keeps hold of
    // the same spot.
    contentStart += by, toldPosition += by;
}

float ScrollBase::normalizedPosition(int axis)
{
    return UpdateBounds().Normalized(axis);
}

void ScrollBase::SetNormalizedPosition(Vector2 position)
{
    SetNormalizedPosition(position.x, 0);
    SetNormalizedPosition(position.y, 1);
}

void ScrollBase::SetNormalizedPosition(float value, int axis)
{
    if (!content) return;
    UpdateLayout();
    UpdateContent();
    // MoveTo gives a distance, not a place. One of up to 0.01 is dropped and leaves the velocity
    // alone; a larger one stops the axis, or gliding would carry the content on from the requested
    // position.
    const float move = MoveTo(axis, value);
    constexpr float Noticeable = 0.01f;
    if (std::fabs(move) <= Noticeable) return;
    Vector3 place = content->localPosition();
    place[axis] += move;
    content->SetLocalPosition(place);
    velocity[axis] = 0;
    UpdateContent();
}

// ---- pointers

void ScrollBase::OnPotentialDrag(PointerEvent& event)
{
    // A press stops a glide even if no drag follows. Elastic content beyond an edge still springs
    // back until a drag begins.
    if (event.button == PointerButton::Left) velocity = {};
}

void ScrollBase::OnBeginDrag(PointerEvent& event)
{
    if (event.button != PointerButton::Left || !IsActiveWithContent()) return;
    // Has to come before contentStart is read, because an override may shift the content.
    UpdateContent();
    RectMath::ScreenToLocal(viewRect(), event.position, event.pressCamera().Get(), dragStart);
    contentStart = content->anchoredPosition();
    dragging = true;
    finger = event.pointerId;
}

bool ScrollBase::Follows(const PointerEvent& event) const
{
    return event.button == PointerButton::Left && event.pointerId == finger;
}

bool ScrollBase::FindPointer(PointerEvent& event, Vector2& local)
{
    // With two fingers, the second takes over in OnBeginDrag and moves of the first are ignored.
    // Once the second lifts, the first one's next move begins a new drag from where the content
    // stands then.
    if (!dragging) OnBeginDrag(event);  // the finger that it followed has lifted before this one
    return Follows(event) && IsActiveWithContent() &&
           RectMath::ScreenToLocal(viewRect(), event.position, event.pressCamera().Get(), local);
}

void ScrollBase::OnDrag(PointerEvent& event)
{
    if (Vector2 local; FindPointer(event, local)) DragTo(local);
}

void ScrollBase::DragTo(Vector2 local)
{
    UpdateContent();
    // Counts from the start of the drag, not from the last event, so that rubber banding doesn't
    // add up from move to move.
    Vector2 position = contentStart + local - dragStart;
    const Vector2 offset = EdgeOffsetAt(position);
    position += offset;
    // The offset has put the content back at the edge; elastic content gets part of the overshoot
    // back. Pulled 100 over in a view of 200, it stays (1 - 1 / (100 * 0.55 / 200 + 1)) * 200,
    // about 43, beyond the edge at a scale of 1.
    if (movementType == MovementType::Elastic) {
        for (const int axis : {0, 1}) {
            if (offset[axis] != 0)
                position[axis] -= ScrollMath::RubberBand(offset[axis], boxes.view.size()[axis]) * rubberBandScale();
        }
    }
    SetContentAnchoredPosition(position);
}

void ScrollBase::OnEndDrag(PointerEvent& event)
{
    if (Follows(event)) dragging = false;
}

void ScrollBase::OnScroll(PointerEvent& event)
{
    if (!IsActiveWithContent()) return;
    UpdateLayout();
    UpdateContent();
    Vector2 delta{event.scrollDelta.x, -event.scrollDelta.y};
    if (horizontal != vertical) {  // whichever way the wheel turns moves the one axis
        const int axis = vertical, other = !vertical;
        // With only vertical scrolling, a delta of (3, -1) becomes (0, 3).
        if (std::fabs(delta[other]) > std::fabs(delta[axis])) delta[axis] = delta[other];
        delta[other] = 0;
    }
    Vector2 position = content->anchoredPosition() + delta * scrollSensitivity;
    // Elastic content may overshoot here; LateUpdate springs it back.
    if (movementType == MovementType::Clamped) position += EdgeOffsetAt(position);
    SetContentAnchoredPosition(position);
    UpdateContent();
}

// ---- every frame

void ScrollBase::LateUpdate()
{
    if (!content) return;
    UpdateLayout();
    UpdateBounds();
    const Vector2 offset = EdgeOffsetAt(content->anchoredPosition());
    constexpr float AtEdge = 0.001f;
    const bool isAway = std::fabs(offset.x) >= AtEdge || std::fabs(offset.y) >= AtEdge;
    if (!dragging && (isAway || !(velocity == Vector2::Zero))) SetContentAnchoredPosition(MoveFreely(offset));
    // Has to run before TellChanges, which overwrites toldPosition: after that, the distance moved
    // since the last frame would be 0.
    MeasureDragVelocity();
    TellChanges(offset);
    ShowBars();
}

Vector2 ScrollBase::MoveFreely(Vector2 offset)
{
    const float deltaTime = Time::unscaledDeltaTime;
    Vector2 position = content->anchoredPosition();
    for (const int axis : {0, 1}) {
        // The axes are independent: one may spring back while the other glides. Springing doesn't
        // need inertia. With neither, the leftover velocity is cleared, or LateUpdate would go on
        // calling this.
        if (movementType == MovementType::Elastic && offset[axis] != 0)
            position[axis] = ScrollMath::Spring(position[axis], offset[axis], velocity[axis], elasticity, deltaTime);
        else if (inertia)
            position[axis] = ScrollMath::Glide(position[axis], velocity[axis], decelerationRate, deltaTime);
        else
            velocity[axis] = 0;
    }
    // The content hasn't been moved yet, so the boxes still fit what EdgeOffsetAt expects.
    return movementType == MovementType::Clamped ? position + EdgeOffsetAt(position) : position;
}

void ScrollBase::MeasureDragVelocity()
{
    const float deltaTime = Time::unscaledDeltaTime;
    // A frame without length would divide by zero below.
    if (!dragging || !inertia || deltaTime <= 0) return;
    // Blends the newest speed in, which evens out jerky moves. 10 units in 0.02 seconds are 500
    // units per second, with a weight of 0.2: a velocity of 0 becomes 100.
    velocity = Vector2::Lerp(velocity, (content->anchoredPosition() - toldPosition) / deltaTime, deltaTime * 10);
}

void ScrollBase::TellChanges(Vector2 offset)
{
    if (boxes.view == told.view && boxes.content == told.content && content->anchoredPosition() == toldPosition) return;
    UpdateBars(offset);
    onValueChanged.Raise(normalizedPosition());
    // Comes after the listeners, so that content moved by one of them isn't announced again in the
    // next frame.
    Remember();
}

void ScrollBase::Remember()
{
    told = boxes;
    toldPosition = content ? content->anchoredPosition() : Vector2();
}

// ---- scrollbars

void ScrollBase::SetScrollbar(int axis, Scrollbar* bar)
{
    // The stored listener number belongs to the old bar, so it is removed before the bar is
    // replaced. An inactive view starts listening in OnEnable.
    StopListening(axis);
    Side(axis).bar = bar;
    if (IsActive()) Listen(axis);
    MarkForRebuild();
}

void ScrollBase::Listen(int axis)
{
    // The axis is bound into the call, so one handler serves both bars.
    if (Side(axis).bar) Side(axis).listener = Side(axis).bar->onValueChanged.Add(Call(this, &ScrollBase::OnScrollbarMoved, axis));
}

void ScrollBase::StopListening(int axis)
{
    if (Side(axis).bar) Side(axis).bar->onValueChanged.Remove(Side(axis).listener);
}

/// A bar with steps that only follows the content doesn't move it to a step.
void ScrollBase::OnScrollbarMoved(int axis, float value)
{
    // If stepping turns the content's 0.3 into 0.25, an incoming 0.25 is only the bar's echo.
    // Obeying it would pull the content from 0.3 to 0.25.
    if (Side(axis).bar->Stepped(normalizedPosition(axis)) != value) SetNormalizedPosition(value, axis);
}

void ScrollBase::SetScrollbarVisibility(int axis, ScrollbarVisibility visibility)
{
    // Whether the bar expands the viewport is decided in MeasureBars, which runs only in a queued
    // rebuild, so marking the layout alone wouldn't do.
    Side(axis).visibility = visibility;
    MarkForRebuild();
}

void ScrollBase::SetScrollbarSpacing(int axis, float spacing)
{
    // ArrangeChildren reads the spacing directly, so the bars needn't be measured again.
    Side(axis).spacing = spacing;
    if (IsActive()) CanvasUpdates::MarkLayout(rectTransform());
}

void ScrollBase::SetViewport(RectTransform* rect)
{
    viewport_ = rect;
    MarkForRebuild();
}

void ScrollBase::UpdateBars(Vector2 offset)
{
    for (const int axis : {0, 1}) {
        if (!Side(axis).bar) continue;
        Side(axis).bar->SetSize(barSize(axis, offset));
        Side(axis).bar->SetValue(normalizedPosition(axis));
    }
}

float ScrollBase::barSize(int axis, Vector2 offset) const
{
    // A view of 200 over content of 800 gives 0.25. Pulled 40 over an edge, the bar shrinks to 160
    // / 800 = 0.2. Content without size fills the bar.
    const float whole = boxes.content.size()[axis];
    return whole > 0 ? (boxes.view.size()[axis] - std::fabs(offset[axis])) / whole : 1;
}

void ScrollBase::ShowBars()
{
    for (const int axis : {0, 1}) {
        const Bar& side = Side(axis);
        const bool isEnabled = axis == 0 ? horizontal : vertical;
        // A permanent bar stays while its axis may scroll, even if nothing is hidden. The others
        // depend on whether the content is larger than the view.
        if (side.bar)
            side.bar->gameObject().SetActive(side.visibility == ScrollbarVisibility::Permanent ? isEnabled : IsBarNeeded(axis));
    }
}

/// A bar that hides gives its place to the viewport, when all of them are children of this object.
void ScrollBase::MeasureBars()
{
    // Without a separate viewport, viewRect is this object's own rectangle, which isn't its own
    // child, so no bar expands it.
    bool areChildren = viewRect().parent() == &transform();
    for (const int axis : {0, 1}) {
        const Scrollbar* bar = Side(axis).bar.Get();
        areChildren = areChildren && (!bar || bar->transform().parent() == &transform());
    }
    for (const int axis : {0, 1}) {
        Bar& side = Side(axis);
        side.expands = areChildren && side.bar && side.visibility == ScrollbarVisibility::AutoHideAndExpandViewport;
        // Measured across the bar: the height of the horizontal one, the width of the vertical
        // one.
        side.thickness = side.bar ? side.bar->rectTransform().rect().size()[1 - axis] : 0;
    }
}

void ScrollBase::ArrangeChildren(int axis)
{
    // Negative, because it becomes the size delta of a rectangle stretched between anchors 0 and
    // 1. A thickness of 20 and a spacing of 4 leave that rectangle 24 shorter than its parent.
    const auto taken = [this](int side) { return -(Side(side).thickness + Side(side).spacing); };
    if (axis == 0 && (Side(0).expands || Side(1).expands)) {
        RectTransform& view = viewRect();
        // Starts from the full size, so that a bar shown earlier can't make itself necessary by
        // the room it took.
        view.SetAnchorMin(Vector2::Zero);
        view.SetAnchorMax(Vector2::One);
        view.SetSizeDelta({});
        view.SetAnchoredPosition({});
        const auto measure = [this] {
            // The content's own layout may depend on the viewport's width, so it is rebuilt before
            // it is measured.
            if (content) CanvasUpdates::RebuildNow(*content);
            UpdateBounds();
        };
        measure();
        // Each bar takes room that may make the other one necessary.
        if (Side(1).expands && IsBarNeeded(1)) view.SetSizeDelta({taken(1), view.sizeDelta().y}), measure();
        if (Side(0).expands && IsBarNeeded(0)) view.SetSizeDelta({view.sizeDelta().x, taken(0)}), UpdateBounds();
        // Catches a vertical bar that only the horizontal one makes necessary: content 290 high
        // fits a view of 300, but not the 280 left by a bar that takes 20.
        if (Side(1).expands && IsBarNeeded(1) && view.sizeDelta().x == 0 && view.sizeDelta().y < 0)
            view.SetSizeDelta({taken(1), view.sizeDelta().y});
    }
    // The rest relies on the pass for axis 0, which has sized the viewport and so settled which
    // bars are needed.
    if (axis == 0) return;
    for (const int along : {0, 1}) {
        if (!Side(1 - along).expands || !Side(along).bar) continue;
        RectTransform& rect = Side(along).bar->rectTransform();
        Vector2 low = rect.anchorMin(), high = rect.anchorMax(), place = rect.anchoredPosition(), size = rect.sizeDelta();
        // Only the coordinates along the bar change. It fills its side, less the room of the
        // crossing bar while that one is needed.
        low[along] = 0, high[along] = 1, place[along] = 0, size[along] = IsBarNeeded(1 - along) ? taken(1 - along) : 0;
        rect.SetAnchorMin(low);
        rect.SetAnchorMax(high);
        rect.SetSizeDelta(size);
        rect.SetAnchoredPosition(place);
    }
    UpdateBounds();
}

// ---- life

void ScrollBase::MarkForRebuild()
{
    if (!IsActive()) return;
    // The queue leads to Rebuild, which measures the bars; the mark leads to ArrangeChildren,
    // which uses those measures.
    CanvasUpdates::QueueLayout(*this);
    CanvasUpdates::MarkLayout(rectTransform());
}

void ScrollBase::Rebuild(CanvasStep step)
{
    // Has to precede the layout, since ArrangeChildren reads `expands` and `thickness`.
    if (step == CanvasStep::PreLayout) MeasureBars();
    if (step != CanvasStep::PostLayout) return;
    UpdateBounds();
    UpdateBars({});
    // Otherwise LateUpdate would report the layout's own changes to listeners as scrolling.
    Remember();
    hasBeenLaidOut = true;
}

void ScrollBase::OnEnable()
{
    for (const int axis : {0, 1}) Listen(axis);
    CanvasUpdates::QueueLayout(*this);
}

void ScrollBase::OnDisable()
{
    CanvasUpdates::Remove(*this);
    for (const int axis : {0, 1}) StopListening(axis);
    // Sizes may change while this is disabled, so UpdateLayout has to force a layout again after
    // the next enabling.
    hasBeenLaidOut = false;
    velocity = {};
    CanvasUpdates::MarkLayout(rectTransform());
}

void ScrollBase::OnRectDimensionsChanged()
{
    if (IsActive()) CanvasUpdates::MarkLayout(rectTransform());
}

// ---- descriptions

void ScrollBase::Bar::Describe(TypeBuilder<Bar>& t)
{
    t.Name("Host.UI.ScrollView.Bar");
    t.Saved("scrollbar", &Bar::bar);
    t.Saved("visibility", &Bar::visibility);
    t.Saved("spacing", &Bar::spacing);
}

void ScrollBase::Describe(TypeBuilder<ScrollBase>& t)
{
    t.Name("Host.UI.ScrollBase").Base<UiComponent>();
    t.Saved("content", &ScrollBase::content);
    t.Saved("horizontal", &ScrollBase::horizontal);
    t.Saved("vertical", &ScrollBase::vertical);
    t.Saved("movementType", &ScrollBase::movementType);
    t.Saved("elasticity", &ScrollBase::elasticity);
    t.Saved("inertia", &ScrollBase::inertia);
    t.Saved("decelerationRate", &ScrollBase::decelerationRate);
    t.Saved("scrollSensitivity", &ScrollBase::scrollSensitivity);
    t.SavedProperty("viewport", &ScrollBase::viewport_, &ScrollBase::viewport, &ScrollBase::SetViewport);
    t.Saved<Access::None>("horizontalBar", &ScrollBase::horizontalBar);
    t.Saved<Access::None>("verticalBar", &ScrollBase::verticalBar);
    // The parts of a bar are set through the methods for its axis, because those also renew the
    // listener or ask for a new layout.
    t.Property(
        "horizontalScrollbar", [](const ScrollBase& v) { return v.scrollbar(0); },
        [](ScrollBase& v, Scrollbar* bar) { v.SetScrollbar(0, bar); });
    t.Property(
        "verticalScrollbar", [](const ScrollBase& v) { return v.scrollbar(1); },
        [](ScrollBase& v, Scrollbar* bar) { v.SetScrollbar(1, bar); });
    t.Property(
        "horizontalScrollbarVisibility", [](const ScrollBase& v) { return v.scrollbarVisibility(0); },
        [](ScrollBase& v, ScrollbarVisibility visibility) { v.SetScrollbarVisibility(0, visibility); });
    t.Property(
        "verticalScrollbarVisibility", [](const ScrollBase& v) { return v.scrollbarVisibility(1); },
        [](ScrollBase& v, ScrollbarVisibility visibility) { v.SetScrollbarVisibility(1, visibility); });
    t.Property(
        "horizontalScrollbarSpacing", [](const ScrollBase& v) { return v.scrollbarSpacing(0); },
        [](ScrollBase& v, float spacing) { v.SetScrollbarSpacing(0, spacing); });
    t.Property(
        "verticalScrollbarSpacing", [](const ScrollBase& v) { return v.scrollbarSpacing(1); },
        [](ScrollBase& v, float spacing) { v.SetScrollbarSpacing(1, spacing); });
    t.Field("velocity", &ScrollBase::velocity);
    t.Event("onValueChanged", &ScrollBase::onValueChanged);
    t.Property("normalizedPosition", Overload<Vector2()>(&ScrollBase::normalizedPosition),
               Overload<void(Vector2)>(&ScrollBase::SetNormalizedPosition));
    t.Property(
        "horizontalNormalizedPosition", [](ScrollBase& v) { return v.normalizedPosition(0); },
        [](ScrollBase& v, float value) { v.SetNormalizedPosition(value, 0); });
    t.Property(
        "verticalNormalizedPosition", [](ScrollBase& v) { return v.normalizedPosition(1); },
        [](ScrollBase& v, float value) { v.SetNormalizedPosition(value, 1); });
    t.Method("StopMovement", &ScrollBase::StopMovement);
}

// Bar is registered along with its owner, whose saved horizontalBar and verticalBar have that
// type.
static const Registered<ScrollBase, ScrollBase::Bar> registered;

}
