#pragma once

#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// Presents a character: it flies from the view's own pose to a node's, stays, and flies back, in unscaled time.
class NpcShowupCamera : public SolverCamera
{
public:
    /// The times are those after the push at which the flight, the stay and the return end. Out of order, or without both
    /// nodes, the camera never moves.
    void Configure(Transform* posTarget, Transform* aimTarget, float fov, float traceTime, float stayTime, float returnTime);

    void Active() override;
    void Tick() override;
    void ForceTick() override;
    void Dispose() override { posTarget = aimTarget = nullptr; }

    static void Describe(TypeBuilder<NpcShowupCamera>& t);

private:
    float Nearness() const;

    Ref<Transform> posTarget, aimTarget;
    float fov = 0;
    float traceTime = 0, stayTime = 0, returnTime = 0;
    float time = 0;
};

}
