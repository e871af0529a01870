#include "host/ui/rect_math.h"

#include "host/render/camera.h"
#include "host/scene/rect_transform.h"

namespace host
{

bool RectMath::ScreenToWorld(const RectTransform& rect, Vector2 screen, const Camera* camera, Vector3& out)
{
    out = {};
    constexpr float Away = 1000;
    const Ray ray = camera ? camera->ScreenPointToRay(screen) : Ray(screen.WithZ(rect.position().z - Away), Vector3::Forward);
    float distance = 0;
    if (!ray.Hits(Plane::Through(rect.position(), rect.rotation() * Vector3::Back), distance)) return false;
    out = ray.At(distance);
    return true;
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
    Vector2 local;
    return ScreenToLocal(rect, screen, camera, local) && rect.rect().Contains(local);
}

}
