#pragma once

#include "host/maths/values.h"

#include <vector>

namespace host
{

class Camera;

/// Draws itself among the transparent objects of cameras, when its turn comes: a canvas of the interface.
class CameraLayer
{
public:
    struct Turn {
        int sortingLayer = 0, sortingOrder = 0;
        Vector3 center;
        int32_t number = 0;  // of equal ones the lower comes first
    };
    virtual bool IsSeenBy(const Camera& camera, Turn& turn) const = 0;
    virtual void Draw() = 0;

    inline static std::vector<CameraLayer*> all;

protected:
    ~CameraLayer() = default;
};

}
