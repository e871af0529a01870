#pragma once

#include "character/model/model_view.h"
#include "host/animation/playable.h"
#include "host/maths/curve.h"
#include "host/scene/routine.h"
#include "host/ui/ui_component.h"
#include "ui/avatar/pooled_texture.h"
#include "ui/framework/i_clear.h"

#include <limits>
#include <map>
#include <optional>
#include <unordered_map>

namespace Draxen::Game
{
class SkinnedMeshRayCastView;
}

namespace Draxen::Mirror
{
class MirrorRender;
}

namespace Draxen::PostProcessing
{
class Bloom;
class PostProcessLayer;
class PostProcessProfile;
class PostProcessVolume;
}

namespace Draxen::GUIs
{

class UIAvatarCameraShadowParams;
class UIMultiAvatarUnit;

/// Shows a live character inside a panel. Its child "ModelRoot", the stage, moves to a place of its own outside the interface,
/// where the stage's camera renders into textures that the raw image on this object shows. Each topic has its own file.
class UIAvatar : public UiComponent, public IClear, public Game::IRideChange
{
public:
    UIAvatar();
    ~UIAvatar() override;

    // ---- The stage
    Ref<Transform> modelRoot() const { return modelRoot_; }
    Ref<Transform> model() const { return model_; }
    Ref<Game::ModelView> modelView() const { return modelView_; }
    Ref<RawImage> avatarImage() const { return avatarImage_; }
    Ref<Camera> avatarCamera() const { return avatarCamera_; }
    void SetModelRootPosition(Vector3 position);
    void OnClear() override;
    static void ClearStaticAssets();

    // ---- Targets. Alpha mode, background and anti-aliasing are chosen before they are created.
    void CreateRenderTexture(int width, int height, bool forceCheck);  // with `forceCheck` smaller ones when memory is short
    void ReleaseRenderTexture();
    Ref<RenderTexture> renderTexture() const { return targets.color.Get(); }
    static bool SupportSeparateAlpha();
    void HideUIAvatar();
    void ShowUIAvatar();
    void ReleaseRTMemory();
    void RestoreRTMemory();
    void SetSoftEdgeActive(bool active, std::string_view imgName);
    void SetBackgroundTexture(std::string_view path);
    void SetBackgroundTextureWithTransform(RenderTexture* backgroundTex, RectTransform* src, RectTransform* dst);

    Ref<Material> curMaterial;  // of the image
    bool allowSeparateAlpha = true, useBackGroundMerge = false;
    bool enableNewAlphaMerge = false, useGrabMode = true;
    bool useAdaptiveResolution = false;  // only for the scripts

    // ---- Rendering
    void RenderOnce();  // leaves the world's state as it found it
    void SetStaticAvatarActive(bool active);
    void SetRenderAtEndOfFrameActive(bool value);
    void SetUISceneMode(bool active);
    void SetCubemap(std::string_view cubemapPath);

    bool isAvatarCameraActive = true, isInHideMode = false;
    bool useStaticAvatar = false, renderAtEndOfFrame = false;
    bool showSkyBox = false;
    bool allowGPUSkinning = false;    // nothing here reads it: every model is skinned on the processor
    inline static int testMsk = 128;  // bit 7 flushes the alpha pass

    // ---- Lights and shadows
    void SetCustomLight(const Color& color, float intensity);
    void SetAvatarLightActive(bool active);
    void SetMainLightEnable(bool value);
    void SetPrefabLightUseAndRes(bool value, std::string_view prefablightresource);
    void SetCustomShadowDir(Vector3 lightDir);
    void SetCustomShadowCenter(Vector3 center);
    void ExtentShadowMap(Vector3 extent, float scale);

    // In display mode the lights of the character's physique shine, in scene mode the world's light, else the stage's own.
    bool isDisplayMode = false, isUISceneMode = false;
    // In display mode: the light template in place of the rig, or the lights that it has for the editor.
    bool usePrefabLight = false, editorPrefabLight = false;
    bool useCustomLight = false, pointLightEnable = true;
    bool useCustomShadow = true, useCustomShadowCenter = false, useCustomShadowDir = false;
    Vector3 customShadowDir;  // renders don't use it
    float shadowCenterYOffset = -0.2f;

    // ---- The camera's poses
    void SetCameraSettingsConfig(std::string_view name);
    void SetCameraDefaultIndex(int defaultIndex);
    void UpdateCameraIndex(int index, bool immediate);
    void SetCameraIndexLimit(int minIndex, int maxIndex, bool immediate);
    /// A field of view of 0 and heights of -100 stay as they are.
    bool ModifyCameraSetting(int physique, int index, Vector3 pos, Vector3 rot, float fov, float maxHeight, float minHeight);
    int curCamIndex() const { return poses.index; }
    void DragCamera(Vector2 delta);
    void ScaleCamera(float delta);

    float dragSensitivity = 0.005f;  // world units per pixel
    float scaleSensitivity = 8;      // the zoom that steps one index
    bool needAddUpDelta = false;
    AnimationCurve cameraLerpCurve;
    Callback<void(float)> OnCameraMoving;  // 0 at the first pose, 1 at the last

    // ---- Free poses. Angles are in degrees.
    void EnableSpecialCameraData(bool immediately, float x, float y, float z, float pitch, float yaw, float roll);
    void DisableSpecialCameraData(bool immediately);
    void SetSpecialCameraData(float shadowDistance, Vector3 shadowCenter, float shadowBias, float shadowSoftness);
    void ChangeDefaultPositionAndRotation(float x, float y, float z, float pitch, float yaw, float roll);
    const std::string& cameraHoldPosition() const { return cameraHoldPosition_; }  // a bone
    void SetCameraHoldPosition(std::string_view boneName);
    void SetCameraSetting(Vector3 position, Vector3 euler);
    void SetCameraSetting(float fov);
    void SetCameraClipping(float nearPlane, float farPlane);
    void SetRenderContentScale(float scale);
    void PlayCameraAnim(std::string_view animPath, std::string_view clipName);
    void StopCameraAnim();

    bool useSpecialCameraData = false, useSpecialCameraDataShadowParams = false;
    float specialCameraDataShadowDistance = 5, specialCameraDataShadowBias = 0.006f, specialCameraDataShadowSoftness = 0.25f;
    Vector3 specialCameraDataShadowCenter;

    // ---- Points, and touches on the body. Without an image, a camera or a hit the answer is (-1, -1). Positions in the
    // interface are counted from the widget's middle, wherever its pivot is.
    Vector2 UIPositionToAvatarCameraScreenPosition(Vector2 rectLocalPosition) const;
    Vector2 AvatarCameraScreenPositionToUIPosition(Vector2 screenPosAvatar) const;
    Vector2 UICameraScreenPositionToAvatarCameraScreenPosition(Vector2 screenPosUI) const;
    Vector2 AvatarCameraScreenPositionToUICameraScreenPosition(Vector2 screenPosAvatar) const;
    Vector3 GetAvatarCameraCenterHitPoint(float z) const;  // zero without a hit
    void CreateOrDestroyBodyRayCastView(bool isCreate);
    void BodyRayCastUpdate();
    Vector2 GetBodyLastRayCastScreenPoint() const;
    Vector2 GetBodyUVByRayCastBody(Vector2 screenPos);

    // ---- The character. Scripts reach its animations through the description.
    void Show(Entites::ViewInfoEntity* viewInfo);
    void Hide();
    Held<Entites::ViewInfoEntity> viewInfo() const;
    void DestroyModels();
    void LoadDialogueAvatarModel();
    void ShowDialogueAvatarHeadIcon(Vector3 cameraPosition, Vector3 cameraRotation, std::string_view actionName);
    void ShowDialogueBakedHeadIcon(std::string_view texName);
    void SetLookAtActive(bool active);
    void SetTriangleSortActive(bool on);
    void SetEntitySubQueueSortActive(bool on);
    bool GetUltraModeHairActive() const;
    void SetUltraModeHairActive(bool value);
    void OnRideChange(bool isEnd) override;
    float GetRideFootBottomOffset(int i) const { return getRideFootBottomOffset(i); }
    void PlayUFX(std::string_view ufxName, float duration, int targetOption);

    Callback<void()> actionSkeletonLoaded, actionOnModelLoaded;
    Callback<float(int)> getRideFootBottomOffset;
    bool triangleSortEnabled = false, entitySubQueueSortEnabled = false;

    // ---- Further characters. An index without one throws.
    void InitMultiModels(int count);
    UIMultiAvatarUnit& MultiModel(int index) const;
    void SetMultiViewInfo(int index, Entites::ViewInfoEntity* viewInfo);

    int multiModelCount = 0;
    std::vector<Ref<Transform>> multiModels;
    std::vector<Held<UIMultiAvatarUnit>> multiModelTargets;
    Ref<Transform> multiModelsTrans;

    // ---- The static scene around the character. A node that it lacks is ignored.
    Ref<Transform> staticScene() const { return scenery.root; }
    void LoadStaticModel(std::string_view path);
    void LoadStaticModelAsync(std::string_view path, Callback<void()> action);
    void UnloadStaticModel();
    void ChangStaticModelLightMap(bool isNight);
    void PlayTargetNodeParticles(std::string_view nodeName);
    void StopTargetNodeParticles(std::string_view nodeName);
    void PlayTargetNodeAni(std::string_view nodeName, std::string_view clipPath, std::string_view clipName, float speed);
    void PauseTargetPlayGraph(std::string_view nodeName);
    void DestroyUsedPlayGraph();
    void UnloadUsedAnimationClip();
    void SetAvatarFace(int modelId, int multiModelId, std::string_view nodeName);
    void UnLoadAvatarFace(int modelId, int multiModelId);
    void ShowUIAvatarCloud();
    void HideUIAvatarCloud();

    // ---- Post-processing and extras
    void SetPostProcess(std::string_view profilePath, bool additionalBloomOn);  // an empty path ends it
    void SetFxaa(bool active);
    static float CalculateBloomSampleScale(int rtHeight, int scaleSize, float radius);
    void RegisterOutlineEffect(Renderer* obj);
    void UnRegisterOutlineEffect(Renderer* obj);
    void ShowShadowReceiver();
    void ShowReflection();
    void HideReflection();
    void SetReflectionTintColor(const Color& color);
    void SetReflectionAtten(float atten);
    void SetReflectionOpacity(float opacity);
    void SetUIHaloActive(bool active);
    void SetGodRayShadowActive(bool active, Transform* shadowRenderParent);

    bool shaderReceiverLoaded = false, isShowingReflection = false, useUIHalo = false, useGodRayShadow = false;

    static void Describe(TypeBuilder<UIAvatar>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnDestroy() override;
    void OnRectDimensionsChanged() override { CaculateUVRect(); }

    /// Fills both lists again with slots under `parent`, named by the prefix and their index. Earlier slots stay on the stage.
    void CreateUnits(Transform& parent, std::string_view prefix, int count, std::vector<Ref<Transform>>& slots,
                     std::vector<Held<UIMultiAvatarUnit>>& units);

private:
    static constexpr float Unlimited = std::numeric_limits<float>::max();

    struct Targets {
        PooledTexture color, depth, alpha, postProcess, depthNoMS;
    };
    struct Shadow {
        float distance = 5;
        Vector3 center;
        float bias = 0.006f, softness = 0.25f;
    };
    struct CameraParams {
        Vector3 position;
        Quaternion rotation;
        float fov = 40, maxHeight = Unlimited, minHeight = -Unlimited;
    };
    struct CameraData {
        int physicID = 0;
        std::string name;
        std::vector<CameraParams> allCameraParams;
    };

    // stage
    void CreateModelView();
    void SetStageActive(bool active);
    Game::ShaderView* shaderView() const;
    RoutineRef Begin(Routine routine);

    // targets
    Vector2Int ScaledTargetSize(int width, int height) const;
    bool checkIsNeedReduceRendertexture(int width, int height) const;
    void TakeTargets(Targets taken);
    void CastGodRayShadow();
    static PooledTexture CreatePostProcessTarget(const PooledTexture& color);
    void SetTargetBuffers(const PooledTexture& color, const PooledTexture& depth);
    void ShowLiveTarget();
    void FixSeparateAlphaInMaterial();
    void CaculateUVRect();
    void SetImagesEnabled(bool enabled);
    Routine RenderAtEndOfFrames();
    void BeginSnapshot();
    void EndSnapshot();
    Routine TakeSnapshot(float delay, std::string actionName);
    Ref<Material> uiGammaMaterial();

    // render. Those that return a guard undo their changes when it ends.
    bool isLitByWorld() const { return isUISceneMode && !isDisplayMode; }
    Vector3 StageAxisAtCameraHeight(float above) const;
    auto UseCustomLight() const;
    auto KeepCharacterLight() const;
    void LightStage();
    void LightByRig();
    void LightByTemplate();
    Ref<Light> ShadowLight() const;
    void SetShadows(Light* light) const;
    auto UsePostProcess();
    auto UseSky() const;
    void PrepareBackground();
    void PrepareAlphaMerge();
    auto UseAlphaBlending();
    bool mergesAlpha() const;
    void RenderAlphaPass(const Ref<Light>& shadowLight);
    void SetShowMode(bool value);

    // camera
    bool SearchCameraSetting(std::string_view name);
    void ResetCameraData(int physiqueId, int defaultIndex);
    bool hasPoses() const { return poses.current != nullptr; }
    int poseCount() const { return hasPoses() ? static_cast<int>(poses.current->allCameraParams.size()) : 0; }
    bool isIndexWithinLimits() const { return poses.index >= poses.minIndex && poses.index <= poses.maxIndex; }
    const CameraParams& Pose(int index) const;
    std::optional<Shadow> AuthoredShadow(int index, float above) const;
    void SetCameraSettingShadowParams(const Shadow& values);
    void SetCameraImmediate(int index);
    void StartCameraMove2CurIndex();
    void UpdateCameraPosition();
    void PlaceCamera(Vector3 position, const Quaternion& rotation);
    float ComputRealFov(float targetFov) const;
    void SetAvatarCameraFov(float fov);
    void StepCamera();
    float ZoomProgress() const;
    void StepCameraMove();

    // model
    void EventFinishTask();
    void OnSkeletonLoaded();
    void OnSkeletonChanged(bool isCleanUp);
    void OnFaceLoaded();
    void DestroyUnits();
    void OnTriangleSortChanged();
    void PlaceStaticScene(Ref<GameObject> prefab);
    template <class T>
    std::vector<Ref<T>> ComponentsOfNode(std::string_view nodeName) const;

    // extras
    void EndPostProcess();
    Ref<PostProcessing::Bloom> bloomSettings() const;
    void OnBloomQualityChanged();
    void SetAdditionalBloomActive(bool active);
    void CreateBloomRT();
    void ApplyBloomSettings();
    void PrepareBloom();
    void UpdateOutlineEffect();
    void OnShadowReceiverCreated(Ref<GameObject> object);
    void OnReflectorCreated(Ref<GameObject> object);
    void ApplyReflectionValues();
    void OnLensFlareCreated(Ref<GameObject> object);
    void ReleaseExtras();

    static void DescribePicture(TypeBuilder<UIAvatar>& t);
    static void DescribeLights(TypeBuilder<UIAvatar>& t);
    static void DescribeCamera(TypeBuilder<UIAvatar>& t);
    static void DescribeModel(TypeBuilder<UIAvatar>& t);

    // stage
    Ref<Transform> modelRoot_, model_, cameraSetting;
    Ref<Game::ModelView> modelView_;
    Ref<RawImage> avatarImage_;
    Ref<Camera> avatarCamera_;
    std::optional<int> modelRootIndex;
    std::vector<int> modelID{10004, 10005, 10006};  // physiques whose template lights get the shadow resolution
    std::vector<Ref<Object>> heldAssets;            // masks and camera clips, until the avatar ends

    // targets
    Targets targets;
    bool isCreatedRenderTexture = false, useSeparateAlpha = false;
    int cachedWidth = 0, cachedHeight = 0;
    Ref<Material> uiGammaMaterial_, softEdgeMaterial;
    RoutineRef renderAtEndOfFrameCoroutine;

    // render
    Color customLightColor = Color::White;
    float customLightIntensity = 0.8f;
    Shadow customShadow;
    bool useCameraSettingShadowParams = false;
    AnimationCurve shadowBiasCurve, shadowSoftnessCurve;  // over the camera's distance between these two
    float shadowCurveMinDistance = 0.001f, shadowCurveMaxDiatance = 5;
    float defaultShadowBiasMin = 0.005f, defaultShadowBiasMax = 0.01f;
    float defaultShadowSoftnessMin = 0.4f, defaultShadowSoftnessMax = 0.4f;
    Ref<Texture> cubeTex, bkgTex;
    Ref<RawImage> blitRawImg;  // while it is switched to the alpha merge
    Ref<Material> ShadowPlaneMat;
    struct {
        Ref<RenderTexture> texture;
        Ref<RectTransform> source, destination;
        Ref<Material> material;
    } merge;

    // camera
    struct {
        std::vector<std::shared_ptr<CameraData>> sets;  // of the chosen group, one for each physique
        std::shared_ptr<CameraData> current;
        Ref<UIAvatarCameraShadowParams> shadows;
        bool hasGroup = false;
        int index = 0, minIndex = 0, maxIndex = 0, defaultIndex = 0;
    } poses;
    struct {
        bool isMoving = false;
        float seconds = 0;
        std::optional<Vector3> dragTarget;
        float minHeight = -Unlimited, maxHeight = Unlimited;
        float addUpDelta = 0;
    } motion;
    Vector3 curDefaultPosition{0, 1, 1.9f}, cameraPosition;
    Quaternion curDefaultRotation = Quaternion::Euler({0, 180, 0}), cameraRotation;
    std::string cameraHoldPosition_;
    float renderContentScale = 1;
    Held<Game::SkinnedMeshRayCastView> bodyRayCastView;

    // model
    Held<Entites::ViewInfoEntity> viewInfo_;
    bool useBakedHeadIcon = false;

    /// A still portrait. Its picture stays until there are new targets or a new model.
    struct Still {
        float delay = 0.5f;  // seconds in which the pose settles
        std::string action;
        bool isTaken = false;
    };
    std::optional<Still> still;
    bool isLive() const;  // its picture follows the model
    bool isStillTaken() const { return still && still->isTaken; }
    RoutineRef snapshot;
    Ref<Texture> bakedHeadIconTex;
    std::vector<Held<UIMultiAvatarUnit>> allUnits;  // also those of earlier rows
    struct {
        Ref<GameObject> prefab;
        Ref<Transform> root;
        uint32_t generation = 0;  // a load that arrives in a later one is dropped
        std::unordered_map<Ref<AnimationClip>, int> clipRefDict;
        std::map<std::string, PlayableGraph, std::less<>> graphs;  // by node
    } scenery;

    // extras
    bool usePostProcess = false, usePostFxaa = false, localBloom = true;
    Ref<PostProcessing::PostProcessLayer> ppl;
    Ref<PostProcessing::PostProcessVolume> ppv;
    Ref<PostProcessing::PostProcessProfile> profile;
    struct {
        Ref<RawImage> image;  // null while there is no additional bloom
        Ref<Material> material;
        PooledTexture target;
    } bloom;
    struct {
        std::vector<Ref<Renderer>> renderers;
        std::vector<Ref<Material>> silhouettes;  // one for each renderer, as a command reads its material only when it runs
        Held<CommandBuffer> commands;
        PooledTexture texture;
        Ref<Material> effectMaterial;
    } outline;
    Ref<Material> shadowReceiverMaterial;
    struct {
        bool isRequested = false;
        Ref<GameObject> reflector;
        Ref<Mirror::MirrorRender> mirror;
        Ref<Material> material;
        std::optional<Color> tint;
        std::optional<float> atten, opacity;
    } reflection;
    Ref<Component> haloArray, uiGodRayShadow;
    Ref<GameObject> uiLensFlare;
    Vector2Int godRayShadowMeshSize{44, 84};
};

}
