#pragma once

#include "app/base_manager.h"
#include "render/shadows/depth_caster.h"

#include <unordered_map>

namespace Draxen::Manager
{

/// A second shadow map for scenery that doesn't move: up to four cascades in one atlas, each drawn only when it is triggered,
/// a few renderers a frame. Registered renderers cast no real-time shadows. The scripts drive it.
class CascadeShadowManager : public DZ::Core::BaseManager
{
public:
    static constexpr int MAX_CASCADE_COUNT = 4;
    static constexpr char SHADOW_CAMERA_NAME[] = "StaticShadowCamera", SHADOW_MAP_NAME[] = "StaticShadowMap";

    std::vector<const Type*> GetDeps() override;
    void Destroy() override { ClearAll(); }
    void CommonLateUpdate() override;

    // ---- The atlas. Three cascades become two; numbers out of range are ignored.
    void OpenCascadeShadow(int cascadeCount, int size);
    void CloseCascadeShadow();
    void ClearAll();  // closes it and gives the renderers their shadows back
    void SetShadowCascadeCountAndSize(int count, int size);
    void ClearShadow();
    bool IsCascadeShadowOpen() const { return isCascadeOpen; }
    int GetCurCascadeCount() const { return curCascadeCount; }
    Vector3 GetShadowCenter(int cascadeLevel) const;

    // ---- Settings
    void SetRenderSetting(int objectsPerPass, int cascadesPerFrame, int groundPassesPerFrame);
    void SetShadowAABBSphereTest(bool enable) { enableSphereAABBTest = enable; }
    void SetShadowAABBSphereTestMaxCount(int count) { maxTestsPerPass = count; }
    void SetIsUseCommandBuffer(bool use) { isUseCommandBuffer = use; }  // else the camera draws them, in the cascade layer
    /// Whether alpha-tested materials, and those beyond this render queue, are drawn as they are, not as solid shapes.
    void SetIsUseShadowDepthShaderRender(bool use) { isUseShadowDepthShaderRender = use; }
    void SetTransparentRenderQueue(int queue) { shadowTransparentRenderQueue = queue; }
    void SetIsTriggerMainPlayerCascade(bool follow) { isTriggerMainPlayerCascade = follow; }
    void SetShadowMainPlayerMoveTolerance(float tolerance) { moveTolerance = tolerance; }
    void SetShadowDistance(float distance) { shadowDistance = distance; }
    float GetShadowDistance() const { return shadowDistance; }
    void SetLightOffset(float offset) { lightOffset = offset; }
    void SetShadowPlane(float near, float far) { nearPlaneDistance = near, farPlaneDistance = far; }
    void SetShadowMapSize(int size) { shadowMapSize = size; }  // rebuilds nothing
    void SetShadowSoftness(float softness);
    void SetShadowType(float type);
    void SetShadowBias(Vector4 bias);
    void SetShadowPercent(Vector3 percent);  // what each cascade adds to the reach; the last one takes the rest
    void SetShadowPercentMeter(Vector3 meters);
    void SetCascadeLayerName(std::string_view layerName, std::string_view groundName);
    void SetDynamicCascadeShadowOpen(bool enable);
    void SetMainPlayerCascadeRenderMask(uint32_t renderMask);
    bool UpdateMainLightDir();  // false without a main light
    void SetMainLightDir(Vector3 dir);

    // ---- Renderers. For an object, the singular takes its first renderer and the plural all of them. Adding returns whether
    // any was new, removing whether any was registered. None stands for all that have been destroyed.
    bool AddRenderer(Renderer* renderer);
    bool AddRenderer(GameObject* object);
    bool AddRenderers(GameObject* object);
    bool RemoveRenderer(Renderer* renderer);
    bool RemoveRenderer(GameObject* object);
    bool RemoveRenderers(GameObject* object);
    void SetEnableRenderCascade(Renderer* renderer, bool enable);
    void SetEnableRenderCascade(GameObject* object, bool enable);

    // ---- Drawing. Cascades that don't exist are ignored.
    void TriggerRenderCascadeShadow(Vector3 focusPoint, int cascadeLevel);
    void TriggerMainPlayerCascadeRender();  // all but the last
    // At once, on top of what the cascades hold.
    void RenderSpecificRender(Renderer* renderer, const std::vector<int>& cascadeLevels);
    void RendererSpecificGO(GameObject* object, const std::vector<int>& cascadeLevels);
    bool AddRendererAndRender(Renderer* renderer, const std::vector<int>& cascadeLevels);
    bool AddRenderersAndRender(GameObject* object, const std::vector<int>& cascadeLevels);

    static void Describe(TypeBuilder<CascadeShadowManager>& t);

private:
    struct RenderData : Shadows::DepthCaster {
        using DepthCaster::DepthCaster;

        ShadowCasting preCastingMode = render->shadowCastingMode;
        int preLayer = -1;
        bool isEnableRenderCascade = true;
    };

    struct View {
        Vector4 sphere;  // centre and squared radius
        Matrix4 worldToAtlas;
    };

    struct Cascade {
        enum State { Idle, Triggered, PartlyDrawn };

        float percent = 0;
        Rect tile;                     // in fractions of the atlas
        View complete, latest, shown;  // of the last finished drawing, of the last trigger, and for the shaders
        State state = Idle;
        size_t queueIndex = 0;    // of the next renderer
        bool isRendered = false;  // its tile holds a finished drawing
        bool needsGround = false;
    };

    void InitDepthTextureAndCamera(int count, int size);
    void LayOutCascades();
    Cascade* FindCascade(int level);
    bool IsLast(const Cascade& cascade) const { return &cascade == &cascades.back(); }
    float RadiusOf(const Cascade& cascade) const;
    RenderData* Find(const Renderer* renderer);
    void RemoveAt(size_t place);
    bool RemoveEnded();

    void UpdateTriggerMainPlayerCascade();
    void RenderObjectCascade();
    void RenderGroundCascade();
    bool SetupCamera(const Cascade& cascade);  // false when the camera was destroyed with its scene
    void GatherBatch(Cascade& cascade);
    void DrawBatch(bool clear);
    void AddRenderToCommandBuffer(const RenderData& data);
    void RenderLayer(int layer, bool clear);
    void Publish();

    inline static std::string SHADOW_CASCADE_LAYER_NAME = "VirtualOcclusion", SHADOW_CASCADE_GROUND_LAYER_NAME = "Ground";

    bool isCascadeOpen = false;
    int curCascadeCount = 4, shadowMapSize = 2048;
    std::vector<Cascade> cascades;  // the smallest first
    Ref<RenderTexture> staticShadowMap;
    Ref<Camera> staticShadowCamera;
    Ref<Material> shadowDepthMaterial;
    Held<CommandBuffer> shadowCommandBuffer;

    std::unordered_map<int32_t, RenderData> renderDic;  // by the renderer's id
    std::vector<RenderData*> renderDataList;            // in the order of adding
    std::vector<RenderData*> batch;
    std::vector<Ref<Renderer>> offered;  // kept for its memory: scripts offer a growing scene again and again

    float shadowDistance = 0;
    float lightOffset = 100, nearPlaneDistance = 0.1f, farPlaneDistance = 300;
    Vector3 lightDir;
    Quaternion cameraRotation;
    Vector4 shadowBias;
    float shadowSoftness = 0.01f;
    float moveTolerance = 1;
    bool isTriggerMainPlayerCascade = false;
    bool enableSphereAABBTest = true, isUseCommandBuffer = true, isUseShadowDepthShaderRender = true;
    int shadowTransparentRenderQueue = 2500;
    int maxObjectsPerPass = 30, maxTestsPerPass = 50, maxCascadesPerFrame = 1, maxGroundPassesPerFrame = 1;
};

}
