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
    if (share.width <= 0 || share.height <= 0) return Vector2::One;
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
    if (!camera) return {screen.WithZ(-Away), Vector3::Forward};
    return camera->ScreenPointToRay(Vector2::Scale(screen, PictureScale(*camera)));
}

static bool Meets(const RectTransform& rect, const Ray& ray, Vector3& out)
{
    float distance = 0;
    const bool meets = ray.Hits(Plane::Through(rect.position(), rect.rotation() * Vector3::Back), distance);
    out = meets ? ray.At(distance) : Vector3();
    return meets;
}

bool RectMath::ScreenToWorld(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector3& out)
{
    return Meets(rect, RayThrough(screen, camera), out);
}

bool RectMath::ScreenToLocal(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector2& out)
{
    Vector3 world;
    const bool hits = ScreenToWorld(rect, screen, camera, world);
    out = hits ? rect.InverseTransformPoint(world).XY() : Vector2();
    return hits;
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
    const Vector3 extent = Vector3::Cross(rect.TransformVector(Vector3::Right), rect.TransformVector(Vector3::Up));
    Vector3 world;  // much of the interface is hidden by having no extent
    return extent.SquaredLength() > 0 && Meets(rect, ray, world) && rect.rect().Contains(rect.InverseTransformPoint(world).XY());
}

}
