#pragma once

#include "core/names.h"
#include "host/object/values.h"

namespace Draxen
{

/// Places of the scene on the interface. Canvas positions count from the root canvas's lower left corner.
class UIUtil
{
public:
    /// Where the point shows in the interface camera's world, to be divided by w; zero without either camera.
    static Vector4 WorldToUI(Vector3 point, const Camera* lookAtCamera, const Camera* uiCamera);
    static Vector3 WorldToCanvasPosition(Vector3 point);
    static Vector2 WorldToUIPosition(Vector3 point);  // from the canvas's middle
};

}
