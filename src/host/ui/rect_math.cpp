/*
 * Relates screen points to rectangles in space by sending a ray through the point. Screen pixels
 * are scaled to the camera's own pixels on the way in and back again on the way out. ScreenToLocal
 * and Contains share one intersection that works in the rectangle's units, while ScreenToWorld
 * uses a plane built from position and rotation alone.
 */
#include "host/ui/rect_math.h"

#include "host/render/camera.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/rect_transform.h"

namespace host
{

/// The camera's pixels for each of the screen's.
static Vector2 PictureScale(const Camera& camera)
{
    const RenderTexture& screen = RenderTexture::display();
    const Rect pixels = camera.pixelRect(), share = camera.rect;
    // A camera that covers no part of the screen would cause a division by zero below.
    if (share.width <= 0 || share.height <= 0) return Vector2::One;
    // A camera over half of a screen 1000 wide, with a picture 250 wide, gives 250 / 0.5 / 1000 =
    // 0.5 of its pixels for each of the screen's.
    return {pixels.width / share.width / static_cast<float>(screen.width()),
            pixels.height / share.height / static_cast<float>(screen.height())};
}

bool RectMath::IsInView(Vector2 screen, const Camera& camera)
{
    return camera.pixelRect().Contains(Vector2::Scale(screen, PictureScale(camera)));
}

Ray RectMath::RayThrough(Vector2 screen, const Camera* camera)
{
    constexpr float Away = 10'000;
    // The ray runs straight along z and begins far in front, so that rectangles at a negative z,
    // down to -10000, still lie ahead of it.
    if (!camera) return {screen.WithZ(-Away), Vector3::Forward};
    return camera->ScreenPointToRay(Vector2::Scale(screen, PictureScale(*camera)));
}

/// Where it meets the rectangle's plane, in the rectangle's own units. What is folded or seen from its edge isn't met.
static bool Meets(const Ray& ray, const RectTransform& rect, Vector2& out)
{
    const Vector3 right = rect.TransformVector(Vector3::Right), up = rect.TransformVector(Vector3::Up);
    const Vector3 normal = Vector3::Cross(right, up), from = ray.origin - rect.position();
    const float seen = Vector3::Dot(ray.direction, normal);
    // The limit grows with the lengths of both axes, so the scale of a rectangle doesn't matter.
    // An axis scaled to zero makes both sides 0 and counts as not met. The distance along the ray
    // is the negative of the second quotient, so a plane at or behind the origin is refused as
    // well.
    if (seen * seen <= 1e-12f * right.SquaredLength() * up.SquaredLength() || Vector3::Dot(from, normal) / seen >= 0)
        return false;
    const Vector3 across = Vector3::Cross(ray.direction, from);
    // Solves from + t * direction = x * right + y * up for x and y by triple products. As the axes
    // carry the scale, the result is in local units: with `right` 2 long, a hit 10 to the right
    // gives x = 5.
    out = Vector2(Vector3::Dot(up, across), -Vector3::Dot(right, across)) / seen;
    return true;
}

bool RectMath::ScreenToWorld(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector3& out)
{
    const Ray ray = RayThrough(screen, camera);
    float distance = 0;
    // The rotation gives a normal of full length even where the scale is zero, so a folded
    // rectangle still has a plane here.
    const bool meets = ray.Hits(Plane::Through(rect.position(), rect.rotation() * Vector3::Back), distance);
    out = meets ? ray.At(distance) : Vector3();
    return meets;
}

bool RectMath::ScreenToLocal(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector2& out)
{
    out = {};
    return Meets(RayThrough(screen, camera), rect, out);
}

Vector2 RectMath::WorldToScreen(Vector3 point, const Camera* camera)
{
    if (!camera) return point.XY();
    const Vector2 scale = PictureScale(*camera), inPicture = camera->WorldToScreenPoint(point).XY();
    return {inPicture.x / scale.x, inPicture.y / scale.y};
}

bool RectMath::Contains(const RectTransform& rect, Vector2 screen, const Camera* camera)
{
    return Contains(rect, RayThrough(screen, camera));
}

bool RectMath::Contains(const RectTransform& rect, const Ray& ray)
{
    Vector2 local;
    return Meets(ray, rect, local) && rect.rect().Contains(local);
}

}
