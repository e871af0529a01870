#pragma once

#include "camera/virtual/framing/near_mode_settings.h"
#include "camera/virtual/virtual_camera.h"

#include <map>

namespace Draxen::Game
{

/// Shows the main player close up. Zooming steps through the authored framings of the body type and leaves near mode beyond
/// the last; dragging circles the player.
class PlayerDisplayerCamera : public IVirtualCamera
{
public:
    Callback<void(int)> OnCamIndexChanged;  // hears every assignment of the index, also before it is clamped

    void Configure(int physiqueID, Transform* lookAtTrans, Vector3 lookAtOffset, Transform* cameraSetting);
    void SetCameraIndex(int index);  // eases there from the pose that is shown
    int curCamIndex() const { return curCamIndex_; }
    Vector3 lookatPosition() const;

    void RotateCamera(float y) { DragCamera({y, 0}); }
    void ScaleCamera(float delta);
    void OnDragCameraStart();
    void OnDragCamera(Vector2 delta);
    void OnDragCameraEnd() {}

    void Active() override;
    void Disactive() override;
    void Tick() override;

    static void Describe(TypeBuilder<PlayerDisplayerCamera>& t);

private:
    using Framings = std::vector<Ref<NearModeDisplayCameraSetting>>;

    /// Where the camera stands around the point that it looks at.
    struct Orbit {
        Vector3 lookAtOffset;
        float dis = 0, pitch = 0, yaw = 0;
    };

    void InitCameraData(Transform& cameraSetting);
    void InitCurCameraData(int physiqueID);
    void SetCurCamIndex(int index);
    void ClampCamIndex();
    bool CanFrame() const;
    void SetTargetValueWithCamIndex();
    void DragCamera(Vector2 delta);
    bool UpdateCameraPosition(float speedInCurve);  // true while it has not arrived
    void Place(Vector3 offset);

    Ref<Transform> target, lookAtTrans;
    Vector3 lookAtOffset;

    AnimationCurve cameraLerpCurve;
    std::map<int, Framings> cameraDataDic;  // by body type
    const Framings* curCameraData = nullptr;
    int curCamIndex_ = 0, maxCamIndex = 0;

    Orbit current, wanted;
    float targetFov = 0;
    bool haveChange = false;
    float cameraMoveTimer = 0;
    double lastDragStartTime = 0;
};

}
