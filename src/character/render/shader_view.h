#pragma once

#include "character/render/drawers/camera_commands.h"
#include "character/render/drawers/transparent_depth_drawer.h"
#include "character/render/effects/crossfade_effect.h"
#include "character/render/effects/ghost_effect.h"
#include "character/render/effects/rim_effect.h"
#include "character/render/effects/transparent_effect.h"
#include "character/render/effects/ufx_effect.h"
#include "core/containers/ordered_map.h"
#include "entities/lod_types.h"
#include "entities/names.h"
#include "host/render/renderer.h"
#include "render/utility/separate_alpha_utility.h"

#include <memory>
#include <optional>

namespace Draxen
{
class FlowmapComponent;
}
namespace Draxen::GraphicUtility
{
class RendererSubqueueOffset;
}
namespace Draxen::GraphicUtility::SwimWave
{
class SwimWave;
}

namespace Draxen::Game
{

class ExtraDrawEffect;
class HairDepthDrawer;
class LODSubmeshMask;

/// The render state of one character model. A registered renderer draws with this view's own instances of its materials: effects
/// write to those or put other lists on the renderer, and never touch a shared asset. Each topic has its file in view/.
class ShaderView : public Shared
{
public:
    enum DarkWorldPriority { NONE = 0, SKILL = 5, BLINDNESS = 10, TIMELINE = 15 };
    using MaterialProcessFunc = Callback<void(Renderer*, Material*)>;

    struct RendererInfo {
        ModelPart part = ModelPart::None;
        LODLevel lodLevel = LODLevel::LODLevel0;
        Materials sharedMaterials;  // the renderer's own
        Materials materials;        // the runtime materials: this view's instances of them, whatever lies over them

        // Each is empty while its feature is off. Of these six the first that is on counts.
        Materials ghostMaterials, transparentMaterials, replacementMaterials, silhouetteMaterials, ultraHairMaterials;
        Materials coverMaterials;  // the other lists are made from these, or from the runtime materials
        Materials separateAlphaMaterials;
        Materials ultraHairCopies, separateAlphaCopies;  // among the entries of those two lists, the copies to give back

        std::optional<Ref<Material>> refMaterial;  // covers every slot
        struct DirectReplacement {
            size_t submesh;
            Ref<Material> instance;
        };
        std::optional<DirectReplacement> directReplacement;  // covers one, also over the former
        Materials loadedMaterials;                           // by direct replacements

        Ref<HairDepthDrawer> hairDepthDrawer;  // on renderers of hair or fur
        std::unique_ptr<TransparentDepthDrawer> transparentDepthDrawer;
        std::unique_ptr<CrossfadeEffect> crossfadeEffect;
        Ref<LODSubmeshMask> lodSubmeshMask;
        Ref<GraphicUtility::RendererSubqueueOffset> subQueueOffset;
        uint32_t excludedSubmeshMask = 0;                       // without the hair's accessories
        ShadowCasting originShadowCasting = ShadowCasting::On;  // at registration

        const Materials& uppermost() const { return coverMaterials.empty() ? materials : coverMaterials; }
        bool isHighLod() const { return lodLevel == LODLevel::LODLevelHD || lodLevel == LODLevel::LODLevel0; }
    };

    // ---- Life
    ShaderView();
    ~ShaderView() override;
    void InitShaderView(ModelView* owner);  // from now on it is ticked; the owner may be null
    void OnDestroy();                       // gives back all that it holds
    static void UnloadAllResources();       // what all views share

    Ref<ModelView> modelView;
    Ref<Entites::MovableEntity> entity;

    // ---- Renderers. Lists of materials are empty for one that is not registered.
    void RegisterRenderer(Renderer* renderer, ModelPart part);  // only those of meshes, and each once
    void UnregisterRenderer(Renderer* renderer);
    bool hasRenderers() const { return !rendererTable.IsEmpty(); }
    const RendererInfo* FindRenderer(Renderer* renderer) const;
    std::vector<Ref<Renderer>> GetRenderer() const;
    const Materials& GetRuntimeMaterials(Renderer* renderer) const;   // colours are written to these
    const Materials& GetRendererMaterials(Renderer* renderer) const;  // the list that counts now
    static const Materials& GetRendererMaterials(const RendererInfo& info);
    Ref<Material> AssetOf(const Ref<Material>& instance) const;  // from which it was copied; null for any other material
    bool UsingSpecialMaterials(Renderer* renderer) const;
    void ProcessCurrentMaterials(const MaterialProcessFunc& action);  // both also with the null entries
    void ProcessRuntimeMaterials(const MaterialProcessFunc& action);
    void SetRendererLod(Renderer* renderer, LODLevel level);
    void SetRendererSubmeshLod(Renderer* renderer, bool filterCloth, int submeshMask);  // the set bits are drawn

    OrderedMap<Ref<Renderer>, RendererInfo> rendererTable;

    // ---- The pool of materials. Each one taken needs its `RecycleMaterial`.
    static Ref<Material> GetMaterial(const Material& source);                  // a copy
    static Ref<Material> GetMaterial(Shader* shader);                          // without values
    static Ref<Material> GetMaterial(Shader* shader, const Material& source);  // a copy with another shader
    static void RecycleMaterial(Ref<Material>& material);
    static Ref<Shader> GetBaseShader(Shader* shader);  // under which its materials are pooled; null when they are not
    static void SetMaterialCacheEnabled(bool enabled);
    static void ClearMaterialPool();
    static void ClearShaderPool();

    // ---- Ticks, from `EntityShaderManager`
    void LowUpdateTick(float deltaTime);  // with the time since the last one
    void NormalUpdateTick(float deltaTime);
    void SetEntityTransform(Transform* transform);
    void SetIsMainPlayer();  // after `SetEntityTransform`

    bool isMainPlayer = false;
    Held<FlowmapComponent> flowmapComponent;  // both only of the main player
    Held<GraphicUtility::SwimWave::SwimWave> swimWave;

    // ---- Other materials
    bool SetReplacementMaterial(std::string_view materialPath);  // for every slot; an empty path ends it
    void SetRefMaterial(Material* material, bool needRecover);   // for every slot, until `RecoverMaterial` or for good
    bool RecoverMaterial();
    bool DirectReplaceMaterial(Renderer* renderer, std::string_view materialPath, int submesh);  // one at a time per renderer
    bool RecoverDirectReplaceMaterial(Renderer* renderer, int submesh);
    // Before and after the extra pass in which the interface draws how much of each pixel the model covers.
    void ChangeBlendMode(bool useNewBlend, bool useSeparateAlpha);
    void RestoreBlendMode();

    // ---- Colours
    void SetMainColor(const Color& color);
    void SetSkinColor(Renderer* face, Renderer* body, Color color, float specIntensity);
    static void SetSkinColorStatic(const Materials& face, const Materials& body, const Color& color, float specIntensity);
    bool IsSetSkinColorMarker() const { return isSetSkinColor; }
    void SetSkinColorMarker(bool value = true) { isSetSkinColor = value; }
    void DisableEyeballZWrite(bool disable);

    Color skinColor = Color::White;
    float skinSpecIntensity = -1;  // up to 0: as authored
    bool isSetSkinColor = false;   // by a script: then NPCs don't bring their own

    // ---- Shadows and probes
    bool IsShadowCastingOn() const { return lighting.shadowCasting == ShadowCasting::On; }
    void SetShadowCastingOn(bool on);
    void RefreshAllRendererShadowCastingMode();
    void SetProbeActive(bool lightProbeActive, bool reflectionProbeActive);
    void SetReciveShadowActive(bool active);

    // ---- The darkened world, one for all views. A request below the present priority is dropped, and the end of the
    // highest lights the world: no earlier request shows again.
    static void EnableGlobalDarkWorld(bool enable, DarkWorldPriority priority);
    static void ChangeGlobalDarkWorldValue(float value, DarkWorldPriority priority);  // the brightness that is left
    static void ChangeGlobalDarkWorldAndSkyValue(float darkWorld, float darkSky, DarkWorldPriority priority);
    static void ChangeGlobalDarkWorldCharValue(float darkChar, DarkWorldPriority priority);
    void SetDarkWorldAffectEntity(DarkWorldPriority priority, bool value);
    void ResetDarkWorldAffectEntity();
    void RefreshAffectDarkWorldState();

    inline static DarkWorldPriority currentDarkWorldPriority = NONE;
    bool affectBlindness = true, affectTimeline = true, affectSkill = true;  // the main player darkens with any, others with all

    // ---- Outline, silhouette and highlight
    void EnableOutline(const Color& color);  // around the body and hair that are registered now
    void DisableOutline();
    void HideOutline(bool hide);
    bool IsOutlineEnabled() const { return outline.commands.hasBuffer(); }
    void SetSilhouetteMode(bool on, const Color& color);
    bool HighLightModel(float duration, float r, float g, float b, float a);
    void PlayHighlight(const Color& color, float duration);
    void StopHighlight();

    // ---- Hair and fur
    static Ref<Shader> hairShader(), hairSimpleShader(), hairPPLLShader();
    void RefreshHairRenderQueue();
    void SetHairDressHide(Renderer* renderer, bool hide);
    bool IsPPLLOITEnabled() const { return enablePPLLOIT || enableGlobalPPLLOIT; }

    /// In ultra mode each slot of hair is drawn twice, by an opaque and a transparent copy.
    void SetHairUltraMode();
    void ClearHairUltraMode();
    void RefreshHairMaterials();  // the copies take over the hair's present values
    static Ref<Material> GetHairUltraOpaqueMaterial(const Material& material);
    static Ref<Material> GetHairUltraTransparentMaterial(const Material& material, bool enableOIT);

    bool hasFurRenderers() const { return !furRenderers.empty(); }
    void SetFurMaterialLOD(LODLevel level);
    static int GetFurShaderLevel(LODLevel level);  // 0 is the shader of high definition, 3 the plainest

    inline static bool hairUltraModeEnabled = true, npcHairUltraModeEnabled = true;
    inline static bool forceHairLod1DrawMode = false;
    inline static bool enableGlobalPPLLOIT = false;
    bool enablePPLLOIT = false;  // transparent pixels are sorted by the device, so queues and triangles need not be
    bool hairUltraMode = false;
    std::vector<Ref<Renderer>> furRenderers;
    LODLevel furMaterialLod = LODLevel::LODLevel0;  // as last requested

    // ---- Sorting of triangles, for the whole model or the parts within a mask, and of parts around the body
    void EnableTriangleSort(Transform* cameraTransform);
    void DisableTriangleSort();
    bool IsTriangleSortEnabled() const { return triangleSort.isEnabled; }
    void EnableTriangleSortControlByBitMask(Transform* cameraTransform, uint32_t triangleSortBitMask);
    void DisableTriangleSortControlByBitMask(uint32_t triangleSortBitMask);
    void UpdateTriangleSortRenders(Transform* cameraTransform, uint32_t triangleSortBitMask);
    static bool InTriangleSortDisableWhiteList(std::string_view rendererName);

    static constexpr uint32_t BODY_QUEUE_SET = 0x1, HAIR_QUQUE_SET = 0x10, ADDON_QUQUE_SET = 0x100, WEAPON_QUEUE_SET = 0x1000,
                              FLY_QUEUE_SET = 0x10000;
    void EnableEntitySubQueueSort(bool enable) { enableEntitySubQueueSort = enable; }  // the main player needs no asking
    void EnableSubQueueSort(uint32_t queueSets) { enableSubQueueSort = queueSets; }

    // ---- Depth of transparent materials: for the main player, and for all under depth of field
    static void SetMainPlayerLateDepthEnabled(bool enabled) { mainPlayerLateDepth = enabled; }

    inline static bool mainPlayerLateDepth = true;
    bool debugtransparentDepth = true;  // false switches it off for this model

    // ---- Scattering in the skin
    void SetSSSStencilPassEnabled(Renderer* face, Renderer* body, bool enabled);
    void RefreshSSSStencilPassEnabled(Renderer* face, Renderer* body) { SetSSSStencilPassEnabled(face, body, SSSStencilEnable); }
    void SetSSSComponentEnabled(bool enabled);
    static void ClearSSSMaskCommandBuffer();  // before the ticks of each frame

    inline static bool isInPlayer = false;  // on the display stage: the mask covers the whole scene and is drawn in every frame
    bool SSSStencilEnable = false;

    // ---- Transparency and ghost
    void SetTransparentAlpha(float alpha, ModelPart part = ModelPart::All);  // from 0.999 on it is opaque again
    void PlayerTransparentFade0To1(float time);
    void PlayerTransparentFade1To0(float time);
    void SetInstrumentTransparent(bool on, const Color& mainColor);
    void RefreshTransparentMaterials();
    const Materials& GetTransparentMaterials(Renderer* renderer) const;

    void SetGhostMode(bool on, const Color& color);
    void SetGhostMode(bool on, const Color& eyeColor, const Color& eyelashColor, const Color& skinColor, const Color& bodyColor,
                      const Color& hairColor);
    const Materials& GetGhostMaterials(Renderer* renderer) const;

    // ---- Glow and ufx. An empty or unknown name fades out what the target has.
    void PlayGlow(std::string_view configName, int targetOption);
    void PlayGlow(RimConfig& config, ModelPart part);
    void StopGlow(int targetOption) { StopGlow(TargetOptionToModelPart(targetOption)); }
    void StopGlow(ModelPart part);

    void PlayUfx(std::string_view ufxName, int targetOption);  // with the ufx's own fade times
    void PlayUfx(std::string_view ufxName, float duration, int targetOption);
    static Ref<Material> GetUfx(std::string_view ufxName);

    // ---- Extra passes
    bool AddMaterialToRenderer(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeIn);
    bool RemoveMaterialFromRenderer(Renderer* renderer, std::string_view materialPath, int submeshId, float fadeOut);

    // ---- Burning away, or back in with `revertPlay`
    void PlayDissolve(float duration, bool revertPlay);
    void SetDissolveMode(bool isOn);  // gone or whole at once
    void ResetDissolve();
    bool isDissolving() const { return dissolve.isOn(); }  // or gone
    Vector4 GetDissolveParam() const;

    // ---- Cross-fades. The caller prepares each renderer, and updates them every frame.
    inline static float CROSSFADE_IN_TIME = 0.15f, CROSSFADE_OUT_TIME = 0.1f;

    void InitCrossfadeEffect(Renderer* renderer);
    void StartCrossFade(bool fadeIn, ModelPart part, Callback<void()> onFinished);  // also called when superseded or stopped
    void StopCrossfade(ModelPart part);                                             // stops those of all parts
    void UpdateCrossfade(float deltaTime);

private:
    /// An instance and the number of slots that use it. One that stands for no material of a renderer is its own `shared`.
    struct CachedMaterial {
        Ref<Material> shared, instance;
        int users = 0;
    };
    struct Lighting {
        ShadowCasting shadowCasting = ShadowCasting::On;
        bool lightProbes = true, reflectionProbes = true, receivesShadows = false;
    };
    struct VolumetricLight {
        bool wasCovered = false;
        float shadowValue = 0, shadowFadeVelocity = 0;
    };
    struct Outline {
        CameraCommands commands{"OutlineDrawerCommandbuffer", CameraEvent::AfterForwardAlpha};
        Ref<Material> material, materialGPUSkin;
        bool isHidden = false;
    };
    struct Highlight {
        bool isOn = false;
        float secondsLeft = 0;
    };
    struct Dissolve {
        bool isPlaying = false;
        float amount = 0;    // 0 whole, 1 gone
        float speed = 0.3f;  // per second

        bool isOn() const { return isPlaying || amount > 0; }
    };
    struct TriangleSort {
        bool isEnabled = false;
        Ref<Transform> camera;
        OrderedMap<ModelPart, std::vector<Ref<Renderer>>> maskedRenderers;
    };

    template <class F>
    void ForEachRenderer(F&& visit)
    {
        for (auto& [key, info] : rendererTable) {
            if (Renderer* renderer = key.Get()) visit(*renderer, info);
        }
    }
    template <class F>
    void ForEachInstance(F&& visit)
    {
        for (const CachedMaterial& cached : materialCache) {
            if (Material* instance = cached.instance.Get()) visit(*instance);
        }
    }
    /// Half transparent parts and ghosts are drawn with other materials: light and marks that change are written to these too.
    template <class F>
    void ForEachDrawnMaterial(F&& visit)
    {
        ForEachInstance(visit);
        for (const auto& [renderer, info] : rendererTable) {
            ForEachMaterial(info.transparentMaterials, visit);
            ForEachMaterial(info.ghostMaterials, visit);
        }
    }

    // renderers
    const Materials& ListOf(Renderer* renderer, Materials RendererInfo::* list) const;
    Ref<Material> TakeInstance(const Ref<Material>& shared);
    Ref<Material> AddInstance(const Ref<Material>& instance, const Ref<Material>& shared);
    void ReleaseInstance(const Ref<Material>& shared);
    void RecycleOwnMaterial(Ref<Material>& material);
    void JoinFeatures(Renderer& renderer, RendererInfo& info);
    void Forget(Ref<Renderer> renderer);
    void ReleaseRecord(Renderer* renderer, RendererInfo& info);
    void ReleaseAll();
    void ShowCurrentMaterials(Renderer& renderer, const RendererInfo& info);
    void ApplyExcludedMask(Renderer& renderer, const RendererInfo& info);
    bool IsRayTraced() const;
    static Ref<Shader> furShader(int level);

    // ticks
    void UpdatePlayerPos();
    void UpdateVolumetricLight();
    void WriteVolumetricShadow(Material& material) const;

    // other materials
    void RefreshReplacementMaterial(Renderer& renderer, RendererInfo& info, bool force);
    static void RefreshCover(RendererInfo& info);
    void EndDirectReplacement(RendererInfo& info);
    void SetSeparateAlphaMaterials(RendererInfo& info);
    void ReleaseSeparateAlphaMaterials(RendererInfo& info);

    // lighting
    void SetShadowCastingMode(Renderer& renderer, const RendererInfo& info) const;
    void RefreshProbeActive(Renderer& renderer) const;
    void RefreshReceiveShadowActive(Renderer& renderer, ModelPart part) const;
    void WriteDarkWorldState(Material& material) const;

    // marks
    void RecordOutline();
    void UpdateOutline();
    void UpdateHighlight(float deltaTime);

    // hair and fur
    void AddHairDepthDrawer(Renderer& renderer, RendererInfo& info);
    void RefreshOIT(const RendererInfo& info) const;
    void RefreshHairRenderQueue(const RendererInfo& info) const;
    void UpdateUnderWaterHair();
    bool IsHairBehindWaterOrCloud() const;
    float HairCutoff() const;
    void SetHairHighLod(bool highLod, const Materials& materials) const;
    void SetHairUltraMode(Renderer& renderer, RendererInfo& info);
    void ClearHairUltraMode(Renderer& renderer, RendererInfo& info);
    void ReleaseUltraCopies(Renderer* renderer, RendererInfo& info);
    void CheckFurMaterialLodOnAddRenderer(Renderer& renderer, const RendererInfo& info);
    void RefreshFurShader(const RendererInfo& info) const;

    // sorting and depth
    static void LoadTriangleSortDisableWhiteList();
    static void UnloadTriangleSortDisableWhiteList();
    void SetRendererTriangleSort(Renderer& renderer, bool on) const;
    void UpdateRendererTriangleSort(Renderer& renderer, Vector3 cameraPosition) const;
    void UpdateTriangleSort();
    void UpdateSubQueueSort();
    void UpdateTransparentDepth();
    void UpdateSSSMask();
    static void SetStencilPass(const Materials& materials, bool enabled);

    // effects
    template <class T>
    void UpdateEffects(const ModelEffectSet<T>& effects, ModelPart mask);
    void UpdateModelEffects(float deltaTime);
    void ShowEffect(const ModelEffect& effect, Renderer& renderer, RendererInfo& info);
    void ShowEffect(const TransparentEffect& effect, Renderer& renderer, RendererInfo& info);
    void SwitchUfx(std::string_view ufxName, std::optional<float> duration, ModelPart part);
    void SwitchGhost(bool on, const GhostEffect::Colors& colors);
    void RefreshGhost(Renderer& renderer, RendererInfo& info);
    void ClearGhost(Renderer& renderer, RendererInfo& info);
    static void InitGlow();
    static void UnloadEffectAssets();
    void UpdateDissolve(float deltaTime);
    void RefreshSurroundings();
    void ShowDissolve();
    static void UnloadDissolveTextures();

    // What every normal tick reads comes first.
    bool enableEntitySubQueueSort = false;
    uint32_t enableSubQueueSort = BODY_QUEUE_SET | HAIR_QUQUE_SET | ADDON_QUQUE_SET | WEAPON_QUEUE_SET | FLY_QUEUE_SET;
    TriangleSort triangleSort;

    Ref<Transform> playerTrans;
    double timeLastFixedUpdate = 0;  // when the main player last moved
    VolumetricLight volumetricLight;
    Lighting lighting;
    Highlight highlight;
    Dissolve dissolve;
    Outline outline;
    bool isHairUnderWater = false, transparentDepthOn = false;
    Ref<Shader> currentFurShader;

    std::vector<CachedMaterial> materialCache;
    Ref<Material> replacementMaterial;
    Ref<Material> silhouetteMaterial;  // null while the mode is off
    std::unordered_map<Ref<Material>, GraphicUtility::SeparateAlphaUtility::MaterialBlendInfo> materialBlendTable;

    ModelEffectSet<RimEffect> rimEffects;
    ModelEffectSet<TransparentEffect> transparentEffects;
    ModelEffectSet<UfxEffect> ufxEffects;
    GhostEffect ghostEffect;
    std::unique_ptr<ExtraDrawEffect> extraDrawEffect;
    std::vector<CrossfadeEventTimer> crossfadeTimerList;
};

}
