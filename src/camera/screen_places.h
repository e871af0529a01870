#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen
{

/// Between the world and the pixels of the screen, in which touches and the interface count. A camera that draws the scene at
/// a lower resolution counts fewer pixels, so its own conversions serve only what stays within its picture.
class ScreenPlaces
{
public:
    static Ray RayThrough(const Camera& camera, Vector2 pixel);
    static Vector3 FromWorld(const Camera& camera, Vector3 point);  // z is the distance in front of the camera
    static Vector3 ToWorld(const Camera& camera, Vector3 pixelAndDistance);
};

}
