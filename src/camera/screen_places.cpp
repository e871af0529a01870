/*
 * Converts by way of the camera's own functions, correcting for its scale. Screen pixels are
 * multiplied by the scale before the camera sees them, and its answers are divided by it; the
 * distance in z is never scaled.
 */
#include "camera/screen_places.h"

#include "host/render/camera.h"
#include "render/pipeline/scene_render_target.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen
{

/// A point of the screen times this is one of the camera's.
static float ScaleOf(const Camera& camera)
{
    const auto& windows = Manager::WindowSizeManager::instance;
    const auto target = windows ? windows->srt : nullptr;
    // Only the camera that carries the scene's target is scaled: at 0.5, screen pixel (800, 600)
    // is its (400, 300).
    return target && &target->gameObject() == &camera.gameObject() ? target->scale() : 1;
}

Ray ScreenPlaces::RayThrough(const Camera& camera, Vector2 pixel)
{
    return camera.ScreenPointToRay(pixel * ScaleOf(camera));
}

Vector3 ScreenPlaces::FromWorld(const Camera& camera, Vector3 point)
{
    const Vector3 place = camera.WorldToScreenPoint(point);
    return (place.XY() / ScaleOf(camera)).WithZ(place.z);
}

Vector3 ScreenPlaces::ToWorld(const Camera& camera, Vector3 pixelAndDistance)
{
    return camera.ScreenToWorldPoint((pixelAndDistance.XY() * ScaleOf(camera)).WithZ(pixelAndDistance.z));
}

}
