#pragma once

#include "camera/virtual/camera_state.h"
#include "host/object/callback.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// The projection that a virtual camera asks of the world camera while it is in front.
struct CameraProjection {
    bool isOrthographic = false;
    float size = 0;

    void Set(bool orthographic, float newSize) { isOrthographic = orthographic, size = newSize; }  // from the next `Apply`
    void Apply() const;
    static void ShowViewsOwn();
};

/// The base of every camera that can be pushed over the player's. It only offers a pose: the processor decides which one
/// is shown. Whoever created it disposes of it.
class IVirtualCamera : public Shared
{
public:
    std::string name;

    // The processor answers these from the first push on; before that they return all-zero values.
    Callback<CameraState()> syncCertainState;  // the view's own pose of this frame
    Callback<CameraState()> syncCurrentState;  // the pose that is shown
    Callback<CameraLens()> syncCertainLens;

    virtual void Active() {}     // it was pushed
    virtual void Disactive() {}  // it was popped
    virtual void Tick() { ForceTick(); }
    virtual void ForceTick() {}  // computes the pose outside the frame's tick, without input
    virtual void Dispose() {}
    virtual void ShowProjection() { CameraProjection::ShowViewsOwn(); }  // it has come to the front
    virtual CameraState GetCameraState() const { return pose; }

    static void Describe(TypeBuilder<IVirtualCamera>& t);

protected:
    explicit IVirtualCamera(const CameraState& state = CameraState::Default) : pose(state) {}

    CameraState pose;
};

/// What drags, zooms and tilts are multiplied by, beside their speed. They are ways already, so at any frame rate they count
/// as in a frame of a fiftieth of a second.
inline constexpr float InputSeconds = 0.02f;

/// A virtual camera that hears drags while it is on the stack.
class DraggedCamera : public IVirtualCamera
{
public:
    void Active() override;
    void Disactive() override;

protected:
    virtual void OnDrag(Vector2 delta) = 0;
};

/// A virtual camera that shows nothing until a subclass computes a pose.
class SolverCamera : public IVirtualCamera
{
public:
    SolverCamera() : IVirtualCamera(CameraState{}) {}

    static void Describe(TypeBuilder<SolverCamera>& t);
};

}
