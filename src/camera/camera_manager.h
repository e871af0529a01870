#pragma once

#include "app/base_manager.h"
#include "camera/layer_mask_controller.h"
#include "camera/names.h"
#include "camera/virtual/blend_state.h"
#include "core/containers/ordered_map.h"
#include "core/containers/requests.h"
#include "host/maths/values.h"
#include "host/object/event.h"
#include "script/names.h"

#include <array>
#include <optional>

namespace Draxen::Manager
{

/// The one entry to the camera. It holds the world camera and the player's view of it, runs that view each frame, and
/// decides which layers are drawn. Without a view, an operation that needs one does nothing or returns its default.
class CameraManager : public DZ::Core::BaseManager
{
public:
    using Orbit = Game::BlendState::Orbit;
    using Easing = Utility::Easing;

    static constexpr float AREA_UPDATE_INTERVAL = 0.5f;  // seconds

    void Init() override { InitRigEnv(); }
    void Destroy() override { OnBackToLogin(), SetShakeRatio(0, false); }
    void CommonUpdate() override;
    void OnBackToLogin();  // the next session begins with the player's own view

    static Ref<Camera> worldCamera();  // the scene's main camera unless another was set
    static void SetWorldCamera(Camera* camera);
    Game::VirtualCameraProcessor& vcProcessor() const;

    Event<> cameraJumpEvent;  // the camera has changed its place at once
    void InvokeCameraJumpEvent() { cameraJumpEvent.Raise(); }

    bool disableCameraView = false;  // the view doesn't drive the camera
    bool forceUnderWaterEffect = false;
    float shakeRatio = 0;               // scales every shake: nothing shakes until the scripts set it
    bool shakeLimitFovAndBlur = false;  // for comfort: no field-of-view curves and no radial blur
    bool isSlgMode = false;             // streaming centres on the strategy map's look-at point

    // ---- The player's view. The main player attaches it by calling the first five in this order.
    void SetCameraView(Game::CameraView* view);
    void InitCameraLootTopAndBottom(Transform* top, Transform* bottom);
    void SetCameraShakeCurve(Game::CameraSkillCurve* curve);
    void InitCameraDelegate(float height, Transform* cameraTarget, Transform* positionAgent);
    void InitCamereLookTransform(Transform* lookAtTransform, Transform* lookAtHeadTransform);
    void UninitCameraView();  // destroys the view's object
    Ref<Game::CameraView> GetCameraView() const { return cameraView; }
    void SetCameraViewEnable(bool enable) { disableCameraView = !enable; }
    void OnEnterCloseShot();
    void OnExitCloseShot();

    // ---- Cameras that play a clip and end with it. `second` is the time of the blend.
    void PlayVirtualCameraAnimation(std::string_view clip, float second, Vector3 relayOnPosition, Vector3 relayOnEuler,
                                    int priority);
    void StopVirtualCameraAnimation(std::string_view clip, float second);
    void PlayVirtualCameraFlyShow(int modelId, std::string_view cameraClip, std::string_view entityClip, bool needWhale);
    void StopVirtualCameraFlyShow(int modelId, std::string_view cameraClip, float second);
    void FlyShowWhaleEffect(std::string_view cameraClip, int effectId);
    void ClearAnimationVirtualCamera();
    void ClearVirtualCamera();  // these and all others on the stack

    // ---- Layers. `id` is a `MaskControlID`; one outside 0 to 31 is ignored.
    /// Shows this camera's mask in place of the world camera's own, until `WithdrawCameraMask` or the next `SetCameraView`.
    void LendCameraMask(const Ref<Camera>& camera);
    void WithdrawCameraMask(const Ref<Camera>& camera);
    bool isStageOpen() const;  // a camera with a lent mask shows
    void HideLayer(int layerId, int id);
    void ShowLayer(int layerId, int id);
    void ControlLayer(int layer, int id);  // dictates the whole mask; the lowest id wins
    void UncontrolLayer(int id);
    void ClearHideLayers() { layerControlArray = {}; }  // the camera keeps its mask until the next change
    void ForceRefreshLayerMask(Camera* camera);
    std::string GetLayerControl(int id) const;
    bool IsLayerCulling(int layerId) const;
    bool ValidateLayerMaskControlID(int id) const { return id >= 0 && id < std::ssize(layerControlArray); }

    // ---- Areas of the level that recommend a distance
    void LoadCameraAreaConfig(std::string_view config);
    void UnloadCameraAreaConfig();
    void UpdateCameraArea();

    // ---- Camera rigs
    void InitRigEnv();
    Ref<GameObject> LoadRig(std::string_view path);
    void UnloadRig(GameObject* instance);
    void ValidateRigTemplateMap();  // releases the templates of instances that were destroyed
    void RefreshRigTarget();
    void RefreshRigBlendTime(float time);
    void ClearRigInput();

    // ---- Placement, distance and target
    void SetCameraPosition(bool cameraPos, float x, float y, float z, float w,
                           bool immediate);  // angles, distance; -999 keeps one
    void SetCameraConfig(bool changeCameraConfigImmediate, bool cameraPos, float x, float y, float z, float w);
    void ResetCamera(bool immediate, bool defaultDis);
    void SetCameraDelay(float speed);
    void ResetCameraDelay();
    void ResetCameraViewPosition();
    void ResetVehicleCameraDist(float dist);
    void SetDistanceScale(float minScale, float maxScale);
    void ChangeCameraTarget(std::string_view bone);

    // ---- Drags and automatic rotation
    void OnNaviStart();
    void OnNaviStop();
    void SetAutoRotateSpeedScale(float multi);

    // ---- What the main player does
    void OnChangeRideState();
    void OnChangeSwimState();
    void OnChangeDivingState();
    void OnChangeVehicle(bool inVehicle, float tgtY);
    void SetCameraFootIKOffset(float offsetY, int type);  // `type` is 0 when grounding starts, 1 when it stops, else 2
    void OnPlayJump(bool jump);
    void onStartDodgeJumpCamera(float dodgeTargetY, float degree, float time);
    void onResetDodgeJumpCamera(float time);
    void InitFlyParams(const LuaJitArrAccess* luaParams, int& index);
    void OnFlyStart();
    void OnFlyEnd();
    void StartBite(Transform* trans);
    void StopBite();

    // ---- Shakes and field of view
    void SetShakeRatio(float ratio, bool limit);
    void PlayCameraShake(std::string_view clip, float speed, float reduction);
    void PlayCameraShake(AnimationClip* shakeClip);
    void StopCameraShake();
    void SetCameraFov(float fov);
    void ResetCameraFov();
    void SetFOVCurveParam(const LuaTable* curveParam);
    float GetCurrentFOV() const;

    // ---- Fixed shots, dialogues and scripted moves
    void SetCameraDebugMode(bool isEnable);
    void SetCameraUnderWaterEffectStatus(bool showUnderWaterEffect);

    // ---- Photographs, near mode and stick move
    Vector4 GetPhotographCameraFreeOffset() const;
    bool IsInFPD() const;
    void OutNearMode();

    // ---- The strategy map
    void StartSlgMode(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis, float moveSpeed);
    void EndSlgMode();
    void ForceSetSlgCameraPos(Vector3 pos);
    Vector3 GetSlgClickPositionInGround(Vector2 screenPos) const;
    Vector3 GetSlgLookAtPosition() const;

    // ---- What the view sees
    bool IsInScreen(Vector3 pos) const;
    bool IsInScreen(float posx, float posy, float posz) const;
    std::optional<std::string> CheckRaycast(Vector3 pos) const;  // the name of what stands in the way
    std::optional<std::string> CheckRaycast(float posx, float posy, float posz) const;
    Vector2 WorldToScreenPositon(Vector3 pos) const;
    Ray ScreenPointToRayWithScale(Vector2 pos) const;
    float GetDistanceAtFov(float posx, float posy, float posz) const;

    // ---- Where the view stands
    Vector3 GetCameraRotationAngle() const;
    float GetMinDistance() const;
    Ref<Transform> GetCameraParentTrans() const;  // the view's holder
    Ref<Transform> GetCameraLootAtTrans() const;
    float GetCameraForward() const;  // its yaw
    Vector3 GetCameraForwardVec() const;
    Vector3 GetCameraFocusPos() const;

    // ---- The world camera itself
    Vector3 GetMainCameraLocalPosition() const;
    void SetMainCameraLocalPosition(Vector3 position);
    void MoveMainCamera(Vector3 translate);  // along its own axes, within about a metre of the holder
    void DisableMainCamera();
    /// Of the characters' skin, see `ShaderView::isInPlayer`. The display stage asks for it while it shows.
    void SetPlayerMode(bool val);
    void AskForPlayerMode(const Ref<Referable>& asker, bool on = true);
    void WithdrawPlayerMode(const Ref<Referable>& asker);

    // ---- Virtual cameras
    int PushVirtualCamera(Game::IVirtualCamera* vcam, float blendTime, Orbit mode, Easing easing);  // the frame's id, or -1
    void PopVirtualCamera(Game::IVirtualCamera* vcam, float blendTime, Orbit mode, Easing easing);
    void PopVirtualCamera(int id, float blendTime);
    void VirtualCameraBindInput(Game::InputSolverCamera* vc, Vector4 sensity, float zoom);
    void CopyVCRotation2CV();  // the view takes over the direction that is shown

    static void Describe(TypeBuilder<CameraManager>& t);

private:
    struct AutoAnimationVCam {
        Held<Game::IVirtualCamera> vcam;
        Ref<AnimationClip> clip;
        double stamp = 0;  // game time
        float duration = 0;
    };
    struct LentMask {
        Ref<Camera> camera;
        int mask = 0;
        bool applied = false;  // it has reached the world camera
    };
    struct Rig {
        Ref<GameObject> instance, source;
    };

    static void DescribeFollowOperations(TypeBuilder<CameraManager>& t);
    static void DescribePlayerOperations(TypeBuilder<CameraManager>& t);
    static void DescribeModesOperations(TypeBuilder<CameraManager>& t);
    static void DescribeQueries(TypeBuilder<CameraManager>& t);
    static void DescribeVirtualOperations(TypeBuilder<CameraManager>& t);

    void ConnectView();
    void DisconnectView();
    void UpdateAutoAnimationVcam();
    template <class F>
    void ChangeLayerControl(int id, F&& change);

    inline static Ref<Camera> worldCamera_;
    Ref<Game::CameraView> cameraView;

    OrderedMap<std::string, AutoAnimationVCam> autoAnimationVCamMap;  // by the clip's path

    std::array<std::optional<Game::LayerMaskController>, 32> layerControlArray;
    int originLayer = -1;
    std::vector<LentMask> lentMasks;  // the last one stands in for `originLayer`

    Ref<Game::CameraDistanceAreaGroup> areaGroup;
    double areaUpdateTimeStamp = 0;

    std::vector<Rig> rigTemplateMap;
    Requests<bool> playerMode;
};

}
