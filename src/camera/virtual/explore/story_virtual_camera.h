#pragma once

#include "camera/virtual/explore/explore_camera.h"

namespace Draxen::Game
{

/// How far and how fast the player may look around in a story shot.
struct StoryExploreConfig {
    float distance = 0;  // to the pivot
    Vector2 angle;       // degrees of pitch and of yaw to either side
    float fov = 0;       // likewise
    float fovZoomSpeed = 0, angleSpeed = 0;
    float animSpeed = 0;  // the seconds of each zoom or turn

    void Init(const LuaTable& cfg);
};

/// Eases between the shots of a story, and lets the player turn around a pivot in front of one.
class StoryVirtualCamera : public ExploreCamera
{
public:
    enum Limit : int { LowestPitch = 1, HighestPitch, LowestYaw, HighestYaw };

    void InitExplore(Held<LuaTable> cfg);                                                             // around the present pose
    void SetMaxAngleCallback(Callback<void(int)> callback) { maxAngleAction = std::move(callback); }  // gets a `Limit`
    void EnterExploreCamera(Vector3 pos, Vector3 rot, float fov, float enterTime) { Enter(pos, rot, fov, enterTime); }
    void QuitExploreCamera() { Quit(); }

    void CameraZoom(float delta);
    void CameraDrag(Vector2 delta);
    /// Returns -1 or 1 when it had to stop the angle at the lower or the upper limit, measured the short way round.
    int MakeAngleInRange(float& nowAngle, float pivotAngle, float range) const;
    float AngleRound(float angle) const;  // into [-180, 180]

    void ForceTick() override { Animate(); }

    static void Describe(TypeBuilder<StoryVirtualCamera>& t);

private:
    float Eased(float progress) const override { return Mathx::SmoothStep(0, 1, progress); }

    CameraState explorePivot = CameraState::Default;
    StoryExploreConfig exploreConfig;
    Callback<void(int)> maxAngleAction;
};

}
