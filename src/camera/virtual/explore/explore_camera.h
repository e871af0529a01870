#pragma once

#include "camera/virtual/virtual_camera.h"

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Game
{

/// The base of the cameras that scripts place and the player then steers within limits. Each move is an animation from one
/// pose to another, in game time.
class ExploreCamera : public SolverCamera
{
public:
    static constexpr float ShortestMove = 0.1f;  // seconds

    void SetFixCamera(Vector3 pos, Quaternion rot, float fov);
    void UseCurrentAsBegin();  // takes the view's own pose
    // A duration of 0 sets the pose at once.
    void SetAnimTo(Vector3 toPos, Quaternion toRot, float toFov, float duration);
    void SetAnimFromTo(Vector3 fromPos, Quaternion fromRot, float fromFov, Vector3 toPos, Quaternion toRot, float toFov,
                       float duration);
    void StepTo(float percent);
    void SetPause(bool pause) { isPause = pause; }
    void ControlCamera(bool position, bool rotation, bool fov);

    void Active() override { SetWeight(1), hasQuit = false; }
    virtual void Deactive() { SetWeight(0); }  // it stays on the stack without being shown
    void Tick() override;

    static void Describe(TypeBuilder<ExploreCamera>& t);

protected:
    void Animate();
    virtual float Eased(float progress) const { return progress; }
    void Enter(Vector3 pos, Vector3 rot, float fov, float enterTime);
    void Quit();  // back to where it was entered from, in the same time

    bool arrived = false;
    bool hasQuit = false;                        // until it is moved, entered or pushed again
    CameraState toState = CameraState::Default;  // where it goes, or stands

private:
    void SetWeight(float weight) { pose.weight = fromState.weight = toState.weight = weight; }

    CameraState fromState = CameraState::Default;
    float duration = ShortestMove, currentTime = 0;
    bool isPause = false;

    CameraState cacheState = CameraState::Default;
    float cacheEnterTime = 0;
};

}
