#pragma once

#include "host/maths/values.h"

namespace host
{

class RectTransform;

enum class MovementType : int { Unrestricted, Elastic, Clamped };

/// How a large rectangle moves behind a smaller one. Boxes are in the viewport's own space.
struct ScrollMath {
    Bounds view, content;

    /// Measures both. Content that is smaller than the view counts as if it were as large, grown around its pivot.
    static ScrollMath Of(const RectTransform& viewport, const RectTransform* content);
    static Bounds Widened(Bounds content, const Bounds& view, Vector2 pivot);

    /// What brings the content back to the edges after a move by `delta`, along the axes that scroll.
    Vector2 EdgeOffset(MovementType type, bool horizontal, bool vertical, Vector2 delta) const;
    /// How far it goes when it is pulled `over` an edge.
    static float RubberBand(float over, float viewSize);
    /// One frame of gliding, or of springing back by `offset`. Returns the new coordinate; the velocity ends at 0.
    static float Glide(float position, float& velocity, float deceleration, float deltaTime);
    static float Spring(float position, float offset, float& velocity, float smoothTime, float deltaTime);

    float Normalized(int axis) const;  // 0 at the left or bottom end, 1 at the other
    /// How the content has to move for that.
    float MoveTo(int axis, float normalized) const;
    float Hidden(int axis) const { return content.size()[axis] - view.size()[axis]; }
    bool IsNeeded(int axis) const { return Hidden(axis) > 0.01f; }
};

}
