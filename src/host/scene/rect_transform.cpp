/*
 * Turns anchors, pivot, anchored position and size delta into a local position and a size, both
 * measured against the parent's rectangle. A setter stores its value and calls `Refresh`. There
 * `Place` works down through the children for as long as sizes change and collects the listeners,
 * and `Tell` runs their hooks once the rectangles are settled.
 */
#include "host/scene/rect_transform.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

void RectTransform::AddRectangle()
{
    if (rectangle) return;
    rectangle = std::make_unique<RectBlock>();
    ObjectTable::SetType(*this, typeOf<RectTransform>.Number());
    // The anchored position is taken from where the object stands, so that `Refresh` leaves it
    // there instead of moving it to the anchors.
    TakeLocalPosition();
    Refresh();
}

void RectTransform::Set(Vector2 RectBlock::* value, Vector2 to)
{
    Vector2& now = (*rectangle).*value;
    if (now.x == to.x && now.y == to.y) return;
    now = to;
    // Another pivot shifts `rect()` and the children even when the size stays, so the test for an
    // equal size must not stop the walk.
    Refresh(value == &RectBlock::pivot);
}

void RectTransform::SetAnchoredPosition3D(Vector3 position)
{
    // Sets z first, with x and y as they stand; `Place` then replaces x and y and keeps z.
    SetLocalPosition({localPosition_.x, localPosition_.y, position.z});
    SetAnchoredPosition(position.XY());
}

Rect RectTransform::rect() const
{
    const RectBlock& r = *rectangle;
    // The pivot is the origin: a size of 100 by 50 with pivot (0.5, 0.5) gives x -50 and y -25.
    return {-r.pivot.x * r.size.x, -r.pivot.y * r.size.y, r.size.x, r.size.y};
}

void RectTransform::GetWorldCorners(std::span<Vector3, 4> corners) const
{
    const Rect r = rect();
    corners[0] = TransformPoint({r.x, r.y, 0});
    corners[1] = TransformPoint({r.x, r.yMax(), 0});
    corners[2] = TransformPoint({r.xMax(), r.yMax(), 0});
    corners[3] = TransformPoint({r.xMax(), r.y, 0});
}

Bounds RectTransform::BoundsIn(const Transform& space) const
{
    const auto toSpace = [&](Vector3 point) {
        for (const Transform* at = this; at != &space; at = at->parent_) {
            // `space` isn't above this one: the climb has passed the top, so `point` is in world
            // coordinates by now.
            if (!at) return space.InverseTransformPoint(point);
            point = at->localPosition_ + at->localRotation_ * Vector3::Scale(point, at->localScale_);
        }
        return point;  // without the world, in which a panel that is scaled to nothing has no measures
    };
    const Rect r = rect();
    // All four corners count, as a rotation can make any of them the outermost.
    Vector3 low = toSpace({r.x, r.y, 0}), high = low;
    for (const Vector2 corner : {Vector2{r.x, r.yMax()}, {r.xMax(), r.yMax()}, {r.xMax(), r.y}}) {
        const Vector3 point = toSpace(corner.WithZ());
        low = Vector3::Min(low, point), high = Vector3::Max(high, point);
    }
    return Bounds::MinMax(low, high);
}

Rect RectTransform::RectIn(const Transform& space) const
{
    const Bounds box = BoundsIn(space);
    return Rect::MinMax(box.min().x, box.min().y, box.max().x, box.max().y);
}

Vector2 RectTransform::AnchorPoint() const
{
    const RectBlock* above = parent_ ? parent_->rectangle.get() : nullptr;
    if (!above) return {};
    const RectBlock& r = *rectangle;
    // In the parent's coordinates, measured from its pivot. A parent 200 wide with pivot 0.5 and
    // both anchors at 1 gives 200 * (1 - 0.5) = 100; anchors 0 and 1 with an own pivot of 0.5 give
    // 0.
    return Vector2::Scale(above->size, r.anchorMin + Vector2::Scale(r.anchorMax - r.anchorMin, r.pivot) - above->pivot);
}

void RectTransform::TakeLocalPosition()
{
    // The reverse of the first step in `Place`, which gets the same local position back from this
    // value.
    rectangle->anchoredPosition = localPosition_.XY() - AnchorPoint();
}

void RectTransform::Refresh(bool hasOtherPivot)
{
    std::vector<Component*> listeners;
    Place(hasOtherPivot, listeners);
    Tell(listeners, &Component::OnRectDimensionsChanged);
}

void RectTransform::Place(bool hasOtherPivot, std::vector<Component*>& listeners)
{
    RectBlock& r = *rectangle;
    localPosition_ = (AnchorPoint() + r.anchoredPosition).WithZ(localPosition_.z);
    Changed();

    const RectBlock* above = parent_ ? parent_->rectangle.get() : nullptr;
    // In a parent 200 wide, anchors 0 and 1 with a delta of -20 give 180; equal anchors give the
    // delta alone.
    const Vector2 size = r.sizeDelta + Vector2::Scale(above ? above->size : Vector2::Zero, r.anchorMax - r.anchorMin);
    // The children's places depend on this size and pivot, not on the position, so with both
    // unchanged the walk ends here.
    if (size.x == r.size.x && size.y == r.size.y && !hasOtherPivot) return;
    r.size = size;
    gameObject().AddListeners(Hooks::OnRectDimensionsChanged, listeners);
    for (const Transform* child : children_) {
        // A child without a rectangle ends the walk on its branch.
        if (RectTransform* rect = child->gameObject().rectTransform()) rect->Place(false, listeners);
    }
}

void RectTransform::TellParentChanged() const
{
    std::vector<Component*> listeners;
    gameObject().Visit(false, [&](GameObject& object) { object.AddListeners(Hooks::OnParentChanged, listeners); });
    Tell(listeners, &Component::OnParentChanged);
}

void RectTransform::TellChildrenChanged() const
{
    std::vector<Component*> listeners;
    gameObject().AddListeners(Hooks::OnChildrenChanged, listeners);
    Tell(listeners, &Component::OnChildrenChanged);
}

void RectTransform::Tell(const std::vector<Component*>& listeners, void (Component::*hook)())
{
    for (Component* component : listeners) {
        // Asked at each one's turn, because an earlier hook may have ended it or made its object
        // inactive.
        if (!component->ended() && component->gameObject().activeInHierarchy()) Log::Guard([&] { (component->*hook)(); });
    }
}

// Another way to say the size and place: how far the corners lie from those that the anchors span.

static Vector2 LowerOffset(const RectTransform& rect)
{
    return rect.anchoredPosition() - Vector2::Scale(rect.sizeDelta(), rect.pivot());
}

static Vector2 UpperOffset(const RectTransform& rect)
{
    return LowerOffset(rect) + rect.sizeDelta();
}

static void SetOffsets(RectTransform& rect, Vector2 lower, Vector2 upper)
{
    rect.SetSizeDelta(upper - lower);
    // Lower (10, 10) and upper (110, 60) with pivot (0.5, 0.5) give the size (100, 50) and the
    // position (60, 35).
    rect.SetAnchoredPosition(lower + Vector2::Scale(upper - lower, rect.pivot()));
}

void RectTransform::Describe(TypeBuilder<RectTransform>& t)
{
    t.Name("Host.RectTransform").Base<Transform>();
    t.SavedProperty("anchorMin", &RectTransform::anchorMin, &RectTransform::SetAnchorMin);
    t.SavedProperty("anchorMax", &RectTransform::anchorMax, &RectTransform::SetAnchorMax);
    t.SavedProperty("pivot", &RectTransform::pivot, &RectTransform::SetPivot);
    t.SavedProperty("anchoredPosition", &RectTransform::anchoredPosition, &RectTransform::SetAnchoredPosition);
    t.Property("anchoredPosition3D", &RectTransform::anchoredPosition3D, &RectTransform::SetAnchoredPosition3D);
    t.SavedProperty("sizeDelta", &RectTransform::sizeDelta, &RectTransform::SetSizeDelta);
    // The opposite corner is read before anything is set, so it stays where it is.
    t.SavedProperty(
        "offsetMin", [](const RectTransform& rect) { return LowerOffset(rect); },
        [](RectTransform& rect, Vector2 offset) { SetOffsets(rect, offset, UpperOffset(rect)); });
    t.SavedProperty(
        "offsetMax", [](const RectTransform& rect) { return UpperOffset(rect); },
        [](RectTransform& rect, Vector2 offset) { SetOffsets(rect, LowerOffset(rect), offset); });
    t.Property("rect", &RectTransform::rect, nullptr);
    t.Method("GetWorldCorners", [](RectTransform& rect) {
        std::vector<Vector3> corners(4);
        rect.GetWorldCorners(std::span<Vector3, 4>(corners));
        return corners;
    });
}

static const Registered<RectTransform> registered;

}
