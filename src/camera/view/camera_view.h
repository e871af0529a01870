#pragma once

#include "app/base_manager.h"
#include "host/object/quaternion.h"

namespace Draxen::Game
{

/// Drives the world camera behind the main player.
class CameraView : public DZ::Core::DZBehaviour
{
public:
    void DragCamera(Vector2 delta) {}  // TODO(camera/view): turn the view as by a drag over the screen

    // TODO(camera/view): keep the pitch below its limit, and turn with a moving world
    float maxPitch = 90;  // degrees
    bool movableWorldActive = false;
    Quaternion movableWorldRotation;
};

}
