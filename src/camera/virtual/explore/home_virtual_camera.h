#pragma once

#include "camera/virtual/explore/explore_camera.h"

namespace Draxen::Game
{

/// The limits and speeds of a camera that pans over a rectangle.
struct HomeCameraConfig {
    float minHeight = 0, maxHeight = 0;
    Vector2 posLeftBottom, posRightTop;  // x and z
    float heightZoomSpeed = 0, axisXZMoveSpeed = 0;
    float animSpeed = 0;  // the seconds of each zoom or drag
    bool isFollowPlayer = false;

    // The scripts send these too; no camera reads them.
    float height = 0, fov = 0;
    Vector3 angle;

    void Init(const LuaTable& cfg);
};
using SquareRangeCameraConfig = HomeCameraConfig;

/// Looks down on a home: dragging pans it inside a rectangle, zooming changes its height.
class HomeVirtualCamera : public ExploreCamera
{
public:
    enum Edge : int { NoEdge, Left, Right, Bottom, Top };

    void InitCameraConfig(Held<LuaTable> cfg);
    void SetFollowPlayer(bool follow) { cameraConfig.isFollowPlayer = follow, hasQuit = false; }
    void SetCameraArriveEdgeCallback(Callback<void(int)> callback) { cameraArriveEdgeAction = std::move(callback); }
    void EnterHomeCamera(Vector3 pos, Vector3 rot, float fov, float enterTime) { Enter(pos, rot, fov, enterTime); }
    void QuitHomeCamera() { Quit(); }

    void CameraZoom(float delta);
    void CameraZoomToPercent(float percent);
    void CameraDrag(Vector2 delta);
    int MakePositionInRange(float& newX, float& newZ) const;  // the `Edge` that stopped it; of two, that of z
    CameraState GetCurrentCameraState() const { return pose; }

    void ForceTick() override;

    static void Describe(TypeBuilder<HomeVirtualCamera>& t);

protected:
    void FollowPlayer(bool everywhere);  // or only within the rectangle

    HomeCameraConfig cameraConfig;

private:
    void MoveTo(Vector3 position) { SetAnimTo(position, toState.rotation, toState.fov, cameraConfig.animSpeed); }

    Callback<void(int)> cameraArriveEdgeAction;
};

/// The same, but it follows the player only up to the rectangle's edges, also while it animates, and can be orthographic.
class SquareRangeCamera : public HomeVirtualCamera
{
public:
    SquareRangeCamera() { arrived = true; }

    void SetIsOrthographic(bool isOrthographic, float size) { projection.Set(isOrthographic, size); }  // from the next `Active`
    void Active() override;
    void ShowProjection() override { projection.Apply(); }
    void ForceTick() override;

    static void Describe(TypeBuilder<SquareRangeCamera>& t);

private:
    CameraProjection projection;
};

}
