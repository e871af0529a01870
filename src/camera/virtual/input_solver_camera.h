#pragma once

#include "camera/virtual/camera_input_module.h"
#include "camera/virtual/virtual_camera.h"

namespace Draxen::Game
{

/// A virtual camera that an input module can be bound to. Subclasses override the hooks.
class InputSolverCamera : public IVirtualCamera
{
public:
    void BindInput(ICameraInputModule* input);  // throws without one

    void Active() final { OnActive(); }
    void Disactive() final { OnDisactive(); }
    void Tick() final;
    void ForceTick() final;
    void Dispose() override;

protected:
    virtual void UpdatePose() {}  // before `OnUpdate` and `OnForceUpdate`

    virtual void OnActive() {}
    virtual void OnDisactive() {}
    virtual void OnBindInput() {}
    virtual void OnUpdate() {}
    virtual void OnForceUpdate() {}
    virtual void OnDispose() {}

    Held<ICameraInputModule> input;
};

}
