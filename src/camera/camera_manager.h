#pragma once

#include "app/base_manager.h"
#include "host/object/event.h"
#include "host/object/values.h"

namespace Draxen::Game
{
class CameraView;
}

namespace Draxen::Manager
{

/// Owns the world camera and the view that drives it.
class CameraManager : public DZ::Core::BaseManager
{
public:
    static Ref<Camera> worldCamera();  // the scene's main camera unless another was set
    static void SetWorldCamera(Camera* camera);

    Event<> cameraJumpEvent;
    void InvokeCameraJumpEvent() { cameraJumpEvent.Raise(); }

    bool disableCameraView = false;  // the view doesn't drive the camera
    void SetCameraViewEnable(bool enable) { disableCameraView = !enable; }
    Ref<Transform> GetCameraParentTrans() const;  // what the view moves

    // TODO(camera): keep the view and ask it
    Ref<Game::CameraView> GetCameraView() const { return nullptr; }
    void ResetCameraViewPosition() {}
    Ray ScreenPointToRayWithScale(Vector2 pos) const;
    Vector2 WorldToScreenPositon(Vector3 pos) const { return {}; }
    bool IsInScreen(Vector3 pos) const { return false; }
    bool CheckRaycastToCamera(Vector3 pos) const { return false; }
    bool IsTooFarOrNearAtCameraDiscern(Vector3 pos) const { return false; }
    bool IsTooFarOrNearAtQuestDiscern(Vector3 pos) const { return false; }

    float GetMinDistance() const { return 0; }  // TODO(camera): that of the view

    void PlayCameraShake(std::string_view clip, float speed, float reduction) {}  // TODO(camera): shake the view
    void FlyShowWhaleEffect(std::string_view cameraClip, int effectId) {}         // TODO(camera): tell the camera of that clip

    // TODO(camera): pass these between the main player's motor and the view
    void OnNaviStart() {}
    void OnNaviStop() {}
    void EnterFlyBoostMove() {}
    void ExitFlyBoostMove() {}
    void ResetToMainPlayerForward(float yaw) {}
    bool IsInFPD() const { return false; }  // in the first-person view of the photograph mode
    Vector3 GetCameraRotationAngle() const { return {}; }
    float cameraEulerYDiff() const { return 0; }

    void ResetCamera(bool immediate, bool defaultDistance) {}        // TODO(camera): reset the view
    Ref<Transform> GetCameraLootAtTrans() const { return nullptr; }  // TODO(camera): what the view looks at

    /// `state` is 0 when grounding starts, 1 when it stops and 2 in between.
    void SetCameraFootIKOffset(float offset, int state) {}  // TODO(camera): sink with the pelvis

    // TODO(camera): tell the view what happens to the player
    void OnChangeDivingState() {}
    void OnPlayJump(bool isJumping) {}
    void SetCameraDelay(float delay) {}
    void StartBite(Transform* target) {}
    void StopBite() {}
    void HideLayer(int layer, int controlId) {}
    void ShowLayer(int layer, int controlId) {}

    void OnBackToLogin() {}  // TODO(camera): reset the view

    static void Describe(TypeBuilder<CameraManager>& t);

private:
    inline static Ref<Camera> _worldCamera;
};

}
