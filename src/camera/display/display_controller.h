#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "render/quality/quality_levels.h"

#include <memory>

namespace Draxen::Audio
{
class StudioEventEmitter;
}

namespace Draxen::PostProcessing
{
class PostProcessEffectSettings;
class PostProcessLayer;
class PostProcessVolume;
}

namespace Draxen
{

class DisplayCameraTransfer;
class DisplayLightTransfer;

/// The stage on which the interface shows one character, with a camera, lights and surroundings of its own. Dragging turns
/// the character or tilts the camera, zooming steps through the framings. The frame rate is raised while anything eases.
class DisplayController : public DZ::Core::DZBehaviour
{
public:
    static constexpr float APPROXIMATE_EPS = 0.003f;  // of the shadows' centre
    static constexpr int REFRESH_FACIAL_COUNTER = 3;  // frames before the face is painted

    // ---- Authored
    int movingCameraFps = 60;
    float maxDragCameraY = 10;         // degrees
    float minSimulateStep = 0.03333f;  // a longer frame eases no further
    bool needAddUpDelta = false;       // zooms add up until they pass `sensitivityScale`
    float sensitivityScale = 0.4f;
    float rotateSensitivityH = 0.3f;  // half the degrees per pixel
    AnimationCurve cameraLerpCurve;   // the rate of easing, by the time since the change
    bool isAlwaysRefresh = false;     // it eases also when nothing has changed
    bool freeCamera = false;          // the easing leaves the camera alone
    bool useUILayersForCharacter = true;
    std::vector<float> shadowCenterForwardOffset, shadowDis, shadowBias, shadowSoftness36, shadowSoftness8;  // by framing

    Ref<Game::ModelView> modelView;
    Callback<void(int)> OnCamIndexChange;

    DisplayController();
    ~DisplayController() override;

    void Init();                                    // loads the lights, the surroundings and the framings, once
    void SetOffLineOnlineMode(bool isOffLineMode);  // offline: in a scene without a world
    void SetControlEnable(bool value);
    bool isOpen() const;  // its picture shows
    void SetRoot(Vector3 position, float yRotation);
    void SetEnvFmodEnable(bool enable);

    // ---- The character
    Held<Entites::ViewInfoEntity> viewInfo() const;
    void DestroyModel();
    void SetModelVisible(bool visible);
    void SetWeaponVisible(bool state);
    void RefreshWeaponState();
    void PlayGameFacial(std::string_view name);
    bool ResetReplaceClipInfo();
    void PlayOuterAction(std::string_view path, std::string_view actionName, bool quitLoop);
    void SetOuterActionFade(float fadeTime);
    void InitLookat();
    void OpenLookat();
    void CloseLookat();
    void SetFullHeadImage(RawImage* uiImage, int camIndex) {}
    void RefreshFullHead() {}

    // ---- The camera
    void ReInitCameAndLight(int physiqueID);
    void ResetPlayerModel(int index, bool changeImmediate, bool isTriggerRotation);
    void SetCurClosestCameraOffset(std::string_view name);
    void SetCurFarCameraOffset(int id);  // a `FAR_CAMERA_TYPE`
    void SetCameraYOffset(float offset);
    void SetCameraPositionOffset(Vector3 offset);
    void SetTargetPosAndFOV(float distanceX, float fov);
    void ResetCameraTransferTranLocalPosition();
    int GetCurCamIndex() const;
    void OnMouseDrag(Vector2 delta);
    void ScaleCamera(float delta);
    void SetCameraChangeState(bool change, float initCameraTime);
    bool isMoving() const { return haveChange; }

    // ---- Lights and rendering
    void SetLightID(std::string_view idName);
    void SetLightsCullingMask(int mask);
    void SetEyeLightsCullingMask(int mask);
    void SetCameraCullingMask(int layerMask);
    void SetCameraCullingMaskSpecificLayer(int layer, bool enable);
    void SetupPostProcessStencil(bool stencilOn, int stencilRef, int stencilReadMask);
    // Order-independent transparency. Both return whether it is on.
    bool EnableOITModel(bool enable);
    bool EnableOITPostProcess(bool enable);
    void SetDOFActive(bool active) { isEnableDOF = active; }  // from the next `UpdateDOFState` on
    void UpdateAAState();
    void UpdateDOFState();
    void UpdateShaderDefaultProperty();

    static void Describe(TypeBuilder<DisplayController>& t);

protected:
    void Awake() override { Init(); }
    void OnEnable() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    /// An asset that the stage has loaded, and its copy in the scene.
    struct Prop {
        Ref<GameObject> source, instance;

        void Load(std::string_view path);
        void Unload();
    };

    // Setting up and ending
    void HoldWorld(bool hold);
    void ReturnVirtualCameras();  // to the world's view: what is pushed from now on blends from there
    void CreateCameraTransfer();
    void PrepareOffline();
    void PrepareOnline();
    void LeaveOnline();

    // The character
    void CreateOnlineModel();
    void OnModelLoaded();
    void RefreshFace();
    void RefreshAnimatorState();
    std::string LookatName() const;
    Ref<Game::AnimatorView> animatorView() const;
    Game::ShaderView* shaderView() const;

    // The camera
    void StartFramingChange();
    void Ease();

    // Rendering
    void ApplyOnlineQuality();
    bool IsReplaced() const { return shown && shown.Get() != this; }
    void EnterShowMode();
    void LeaveShowMode();
    void PlaceShadowCentre();
    bool EaseShadows(int index, float share);
    void JumpShadows(int index);
    void ApplyShadowSoftness() const;
    Ref<PostProcessing::PostProcessEffectSettings> FindOIT() const;

    Prop mainLightRoot, environment, cameraSetting;
    Ref<Audio::StudioEventEmitter> zoviFmodEmitter;
    Ref<GameObject> shadowMapPlaneGO;
    Ref<Transform> avatarTransform;
    Ref<Camera> displayCamera;
    Ref<PostProcessing::PostProcessLayer> ppl;
    Ref<PostProcessing::PostProcessVolume> ppv;
    Held<DisplayCameraTransfer> cameraTransfer;
    std::unique_ptr<DisplayLightTransfer> lightTransfer;
    Held<Entites::ViewInfoEntity> viewInfo_;

    bool isInit = false, isOfflineMode = false;
    bool enableControl = true, isModelHidden = false;
    bool isEnableDOF = true;  // in the close-up
    int curPhysiqueID = 0;
    int isRefreshFacialTexCounter = 0;

    inline static Ref<DisplayController> shown;  // the one opened last has the show mode; an earlier one may end after that

    bool haveChange = false;
    float cameraMoveTimer = 0;
    float curCustomShadowForward = 0, curShadowSoftness = 0;
    float curShadowBias = -1;  // negative until the first easing
    Quality::CharacterSoftShadowLevel curSoftShadowLevel = Quality::CharacterSoftShadowLevel::SAMPLE_36;
};

}
