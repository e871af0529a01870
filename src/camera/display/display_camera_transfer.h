#pragma once

#include "camera/display/display_camera_settings.h"
#include "camera/virtual/override_camera.h"

namespace Draxen
{

/// Eases the display stage's camera to the authored framings of a body type, and places the character for them. Framing 0 is
/// a close-up chosen by name; the others lie further and further away.
class DisplayCameraTransfer : public Shared, public Game::OverridableCamera
{
public:
    float sensitivityScale = 0.4f;
    bool needAddUpDelta = false;  // zooms add up until they pass `sensitivityScale`; otherwise each one is a step
    bool isEnableCloseCamerainQuality = true;

    /// The children of `cameraSetting` are named by body type, and theirs are the far framings in order.
    void Init(Camera* displayCamera, Transform* avatarTransform, const Transform* cameraSetting);
    void ReIntCameraData(int physiqueID);  // an unknown one changes nothing

    // ---- Choosing the framing. The first two return whether the value has changed.
    bool SetClosestCameraName(std::string_view name);
    bool SetFarCameraType(int id);
    void SetCameraIndex(int index, bool changeImmediate, bool isTriggerRotation);
    void ScaleCamera(float delta);
    int curCamIndex() const { return curCamIndex_; }
    bool IsEnableClosestCamera() const;
    void RefreshTarget(bool isTriggerRotation);

    // ---- Moving
    bool UpdateCameraPosition(float speedInCurve);  // covers that share of the way; true while anything moves
    bool DragCameraY(float value);                  // false when it is at its limit already
    void SetRoot(Vector3 position, const Quaternion& rotation);
    const Quaternion& GetRootRotation() const { return rootRotation; }
    void SetTargetPosAndFOV(float distanceX, float fov);  // between framing 2 (at 0) and framing 0 (at 1)
    void ResetCameraSettingTranLocalPosition();
    Vector3 GetCurRotateCenter() const { return rootPosition + rootRotation * curRotateCenter; }

    void SetCameraYOffset(float offset) { cameraYOffset = offset; }
    void SetBeginRotate(bool rotate) { isBeginRotate = rotate; }
    void SetResetCameraDragY(bool reset) { isResetDragCameraY = reset; }
    void SetMaxDragCameraY(float degrees) { maxDragCameraY = degrees; }
    void SetCameraPositionOffset(Vector3 offset) { cameraPositionOffset = offset; }

private:
    /// The framings of one body type.
    struct CameraData {
        int physicID = 0;
        Ref<Transform> tran;
        Ref<DisplayAvatarSetting> avatarTranSetting;
        std::vector<Ref<DisplayCameraSettingBase>> allCamera;
        std::vector<Ref<DisplayCameraSetting>> allCloseCameraSetting;
    };

    Transform* PoseNode() const override;
    Camera* PoseCamera() const override;

    static CameraData ReadCameraData(Transform& body);
    DisplayCameraSettingBase* Framing(int index) const;  // null beyond the authored ones
    void ClampCamIndex(int index);
    void AimFar(bool isTriggerRotation);
    void AimClose(bool isTriggerRotation);
    void StartTurn(float degrees) { isBeginRotate = true, targetBeginRotation += degrees; }
    void JumpToFraming();
    void PlaceAvatar() const;

    // The steps of `UpdateCameraPosition`. Those with a share return whether they still move.
    void PlaceFraming(const DisplayCameraSettingBase& framing) const;
    void TiltFraming(Transform& framing) const;
    bool EaseDragBack(float share);
    bool EaseCentre(float share);
    bool EaseTurn(float share);
    bool EaseCamera(const DisplayCameraSettingBase& framing, float share);

    Ref<Camera> displayCamera;
    Ref<Transform> avatarTransform;
    Vector3 rootPosition;
    Quaternion rootRotation;

    std::vector<CameraData> cameraDataArray;
    CameraData* curCameraData = nullptr;
    FAR_CAMERA_TYPE curFarCameraType = FAR_CAMERA_TYPE::NONE;
    std::string curClosestCameraName;
    int curCamIndex_ = 0, maxCamIndex = 0;
    float addUpDelta = 0;
    Vector3 cameraPositionOffset;

    // Where the character stands, from the root.
    Vector3 curRotateCenter, targetRotateCenter;
    float curRotateOffset = 0, targetRotateOffset = 0;
    bool isBeginRotate = false;
    float targetBeginRotation = 0;

    // The vertical drag, in degrees.
    float dragCameraY = 0, maxDragCameraY = 20;
    bool isResetDragCameraY = false;  // it eases back to 0
    float cameraYOffset = 0;          // raises its pivot
};

}
