/*
 * Does the arithmetic of scrolling on two boxes in the viewport's space, without moving anything
 * itself. Of measures the boxes, EdgeOffset corrects a planned move, and Glide or Spring advances
 * a position by one frame and updates the caller's velocity. Normalized and MoveTo convert between
 * a place and its fraction of the hidden length.
 */
#include "host/ui/controls/scroll_math.h"

#include "host/scene/rect_transform.h"

namespace host
{

ScrollMath ScrollMath::Of(const RectTransform& viewport, const RectTransform* content)
{
    const Rect area = viewport.rect();
    ScrollMath boxes{Bounds::Of(area.center().WithZ(), area.size().WithZ()), {}};
    if (content) boxes.content = Widened(content->BoundsIn(viewport), boxes.view, content->pivot());
    return boxes;
}

Bounds ScrollMath::Widened(Bounds content, const Bounds& view, Vector2 pivot)
{
    for (const int axis : {0, 1}) {
        const float missing = view.size()[axis] - content.size()[axis];
        if (missing <= 0) continue;
        // Keeps the pivot's point in place: content 100 high in a view of 300 with its pivot at
        // the top moves its centre down by 200 * 0.5 = 100, and its top edge stays.
        content.center[axis] -= missing * (pivot[axis] - 0.5f);
        content.extents[axis] = view.extents[axis];
    }
    return content;
}

Vector2 ScrollMath::EdgeOffset(MovementType type, bool horizontal, bool vertical, Vector2 delta) const
{
    Vector2 offset;
    if (type == MovementType::Unrestricted) return offset;
    if (horizontal) {
        // For a view from 0 to 100 and content from 0 to 300, a delta of 20 opens a gap at the
        // left: `left` is -20, which closes it.
        const float left = view.min().x - content.min().x - delta.x, right = view.max().x - content.max().x - delta.x;
        offset.x = left < 0 ? left : right > 0 ? right : 0;
    }
    if (vertical) {
        const float top = view.max().y - content.max().y - delta.y, bottom = view.min().y - content.min().y - delta.y;
        offset.y = top > 0 ? top : bottom < 0 ? bottom : 0;
    }
    return offset;
}

float ScrollMath::RubberBand(float over, float viewSize)
{
    return (1 - 1 / (std::fabs(over) * 0.55f / viewSize + 1)) * viewSize * Mathx::Sign(over);
}

static void Settle(float& velocity)
{
    // Decay alone never reaches 0, and LateUpdate would keep moving the content by invisible
    // amounts.
    if (std::fabs(velocity) < 1) velocity = 0;
}

float ScrollMath::Glide(float position, float& velocity, float deceleration, float deltaTime)
{
    // The power makes the decay independent of the frame rate: at 0.135, a velocity of 1000 is 135
    // after a second, however many frames that took.
    velocity *= std::pow(deceleration, deltaTime);
    Settle(velocity);
    return position + velocity * deltaTime;
}

float ScrollMath::Spring(float position, float offset, float& velocity, float smoothTime, float deltaTime)
{
    const float moved = Mathx::SmoothDamp(position, position + offset, velocity, smoothTime, Mathx::Infinity, deltaTime);
    Settle(velocity);
    return moved;
}

float ScrollMath::Normalized(int axis) const
{
    const float hidden = Hidden(axis);
    // With nothing hidden there is no length to divide by, so the result is one end or the other.
    if (hidden <= 0) return view.min()[axis] > content.min()[axis] ? 1 : 0;
    return (view.min()[axis] - content.min()[axis]) / hidden;
}

float ScrollMath::MoveTo(int axis, float normalized) const
{
    // If the view starts at 0, the content at -150 and 600 are hidden, 0.5 gives 0 - 300 + 150 =
    // -150.
    return view.min()[axis] - normalized * Hidden(axis) - content.min()[axis];
}

}
