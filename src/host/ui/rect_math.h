#pragma once

#include "host/maths/values.h"

namespace host
{

class Camera;
class RectTransform;

/// Points of the screen, in pixels from the bottom left, on the planes of rectangles. They are the screen's pixels also for a
/// camera whose picture has fewer. Without a camera the world's units are the pixels, as in an overlay canvas. On failure they
/// return false and zero. Only `ScreenToWorld` finds places on a folded one, such as what hides while its copy is dragged.
struct RectMath {
    static bool ScreenToLocal(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector2& out);
    static bool ScreenToWorld(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector3& out);
    static Vector2 WorldToScreen(Vector3 point, const Camera* camera);
    static bool Contains(const RectTransform& rect, Vector2 screen, const Camera* camera);

    static bool IsInView(Vector2 screen, const Camera& camera);

    // for many rectangles under one point
    static Ray RayThrough(Vector2 screen, const Camera* camera);
    static bool Contains(const RectTransform& rect, const Ray& ray);
};

}
