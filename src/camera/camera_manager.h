#pragma once

#include "app/base_manager.h"
#include "camera/layer_mask_controller.h"
#include "camera/names.h"
#include "core/ordered_map.h"
#include "host/object/event.h"
#include "host/object/values.h"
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
    static constexpr float AREA_UPDATE_INTERVAL = 0.5f;  // seconds

    void Init() override { InitRigEnv(); }
    void Destroy() override { ClearVirtualCamera(); }
    void CommonUpdate() override;
    void OnBackToLogin() { ClearVirtualCamera(); }

    static Ref<Camera> worldCamera();  // the scene's main camera unless another was set
    static void SetWorldCamera(Camera* camera);
    static Game::VirtualCameraProcessor& vcProcessor();

    Event<> cameraJumpEvent;  // the camera has changed its place at once
    void InvokeCameraJumpEvent() { cameraJumpEvent.Raise(); }

    bool disableCameraView = false;  // the view doesn't drive the camera
    bool forceUnderWaterEffect = false;
    float shakeRatio = 0;               // scales every shake: nothing shakes until the scripts set it
    bool shakeLimitFovAndBlur = false;  // for comfort: no field-of-view curves and no radial blur
    bool isSlgMode = false;             // streaming centres on the strategy map's look-at point

    // ---- The player's view. The main player attaches it by the first five, in this order.
    void SetCameraView(Game::CameraView* view);
    void InitCameraLootTopAndBottom(Transform* top, Transform* bottom);
    void SetCameraShakeCurve(Game::CameraSkillCurve* curve);
    void InitCameraDelegate(float height, Transform* cameraTarget, Transform* positionAgent);
    void InitCamereLookTransform(Transform* lookAtTransform, Transform* lookAtHeadTransform);
    void UninitCameraView();  // destroys the view's object
    Ref<Game::CameraView> GetCameraView() const { return cameraView; }
    bool CheckCameraViewInit() const { return static_cast<bool>(cameraView); }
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
    void InitCameraMask(const Camera* camera);  // its mask becomes the one that layers are hidden from
    /// The same for a while: `WithdrawCameraMask` brings back the earlier mask, unless a view has set another since.
    void LendCameraMask(const Ref<Camera>& camera);
    void WithdrawCameraMask(const Ref<Camera>& camera);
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

    // ---- Passed to the view
    Ref<Transform> GetCameraParentTrans() const;  // what the view moves

    // TODO(camera): keep the view and ask it
    void ResetCameraViewPosition() {}
    Ray ScreenPointToRayWithScale(Vector2 pos) const;
    Vector2 WorldToScreenPositon(Vector3 pos) const { return {}; }
    bool IsInScreen(Vector3 pos) const { return false; }
    bool CheckRaycastToCamera(Vector3 pos) const { return false; }
    bool IsTooFarOrNearAtCameraDiscern(Vector3 pos) const { return false; }
    bool IsTooFarOrNearAtQuestDiscern(Vector3 pos) const { return false; }
    void SetIsOrthograhicCamera(bool isOrthographic, float size) {}
    void SetCameraFov(float fov) {}
    void OutNearMode() {}

    float GetMinDistance() const { return 0; }  // TODO(camera): that of the view

    void PlayCameraShake(std::string_view clip, float speed, float reduction) {}  // TODO(camera): shake the view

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

    // TODO(camera): pass these on to the view
    void InitFlyParams(LuaJitArrAccess* luaParams, int& index) {}
    void OnFlyStart() {}
    void OnFlyEnd() {}
    void OnChangeSwimState() {}
    void OnChangeRideState() {}
    void OnChangeVehicle(bool inVehicle, float targetY) {}
    void onStartDodgeJumpCamera(float targetY, float degree, float time) {}
    void onResetDodgeJumpCamera(float time) {}
    void ResetCameraDelay() {}
    void ResetCameraFov() {}
    Vector3 GetCameraForwardVec() const { return Vector3::Forward; }
    Vector3 GetCameraFocusPos() const { return Vector3::Forward; }

    static void Describe(TypeBuilder<CameraManager>& t);

private:
    struct AutoAnimationVCam {
        Held<Game::IVirtualCamera> vcam;
        Ref<AnimationClip> clip;
        float stamp = 0, duration = 0;  // game time
    };
    struct LentMask {
        Ref<Camera> camera;
        int mask = 0;
        bool applied = false;  // it has reached the world camera
    };
    struct Rig {
        Ref<GameObject> instance, source;
    };

    void ConnectView();
    void DisconnectView();
    void UpdateAutoAnimationVcam();
    template <class F>
    void ChangeLayerControl(int id, F&& change);

    inline static Ref<Camera> _worldCamera;
    Ref<Game::CameraView> cameraView;

    OrderedMap<std::string, AutoAnimationVCam> _autoAnimationVCamMap;  // by the clip's path

    std::array<std::optional<Game::LayerMaskController>, 32> layerControlArray;
    int originLayer = -1;
    std::vector<LentMask> lentMasks;  // the last one stands in for `originLayer`

    Ref<Game::CameraDistanceAreaGroup> areaGroup;
    float areaUpdateTimeStamp = 0;

    std::vector<Rig> rigTemplateMap;
};

}
