#pragma once

#include "camera/virtual/camera_solver_utility.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

/// Eases a pose towards the one that a solver finds, in unscaled time. The first step goes all the way.
struct CameraDamping {
    float rate = 0;  // per second; 0 for none
    bool hasPose = false;

    void Set(float damping, bool reset)
    {
        rate = damping;
        if (reset) hasPose = false;
    }

    void Step(CameraState& pose, const CameraState& solved)
    {
        pose = rate > 0 && hasPose ? CameraSolverUtility::Lerp(pose, solved, rate * Time::unscaledDeltaTime) : solved;
        hasPose = true;
    }
};

}
