#include "host/ui/rect_math.h"

#include "host/render/camera.h"
#include "host/scene/rect_transform.h"

namespace host
{

Ray RectMath::RayThrough(Vector2 screen, const Camera* camera)
{
    constexpr float Away = 10'000;
    return camera ? camera->ScreenPointToRay(screen) : Ray(screen.WithZ(-Away), Vector3::Forward);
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
    return camera ? camera->WorldToScreenPoint(point).XY() : point.XY();
}

bool RectMath::Contains(const RectTransform& rect, Vector2 screen, const Camera* camera)
{
    return Contains(rect, RayThrough(screen, camera));
}

bool RectMath::Contains(const RectTransform& rect, const Ray& ray)
{
    const Vector3 scale = rect.worldScale();
    if (scale.x == 0 || scale.y == 0) return false;  // much of the interface is hidden so
    Vector3 world;
    return Meets(rect, ray, world) && rect.rect().Contains(rect.InverseTransformPoint(world).XY());
}

}
