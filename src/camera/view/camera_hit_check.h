#pragma once

#include "core/names.h"

namespace Draxen::Game
{

/// Hides entities that stand between the camera and the player.
class CameraHitCheck
{
public:
    // TODO(camera/view): hide them, and show them again
    void Init(Camera* camera) {}
    void CommonUpdate() {}
    void RestoreAllEntity() {}

    float hideDistance = 1;
};

}
