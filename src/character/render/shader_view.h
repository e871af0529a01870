#pragma once

#include "character/render/model_part.h"
#include "core/ordered_map.h"
#include "entities/lod_types.h"
#include "entities/names.h"
#include "host/object/color.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen
{
class FlowmapComponent;
}
namespace Draxen::GraphicUtility::SwimWave
{
class SwimWave;
}

namespace Draxen::Game
{

/// The render state of one character model.
class ShaderView : public Shared
{
public:
    enum DarkWorldPriority { NONE = 0, SKILL = 5, BLINDNESS = 10, TIMELINE = 15 };

    // ---- the darkened world, one for all views. A request below the present priority is dropped.
    inline static DarkWorldPriority currentDarkWorldPriority = NONE;

    static void EnableGlobalDarkWorld(bool enable, DarkWorldPriority priority);
    static void ChangeGlobalDarkWorldValue(float value, DarkWorldPriority priority);  // the brightness that is left
    static void ChangeGlobalDarkWorldAndSkyValue(float darkWorld, float darkSky, DarkWorldPriority priority);
    static void ChangeGlobalDarkWorldCharValue(float darkChar, DarkWorldPriority priority);

    static void UnloadAllResources() {}  // TODO(character/render): unload what all views share

    // ---- its renderers. While registered they draw with this view's own copies of their materials.
    struct RendererInfo {
        ModelPart part = ModelPart::None;
        LODLevel lodLevel = LODLevel::LODLevel0;
        std::vector<Ref<Material>> sharedMaterials, materials, ultraHairMaterials;
    };

    void RegisterRenderer(Renderer* renderer, ModelPart part);  // only those of meshes
    void UnregisterRenderer(Renderer* renderer);
    void OnDestroy();
    const RendererInfo* FindRenderer(Renderer* renderer) const;
    std::vector<Ref<Material>> GetRuntimeMaterials(Renderer* renderer) const;
    std::vector<Ref<Renderer>> GetRenderer() const;
    void SetRendererLod(Renderer* renderer, LODLevel level);
    void SetRendererSubmeshLod(Renderer* renderer, bool filterCloth, int submeshMask);  // the set bits are drawn

    OrderedMap<Ref<Renderer>, RendererInfo> rendererTable;

    // ---- skin and hair
    inline static bool npcHairUltraModeEnabled = true;
    Color skinColor{1, 1, 1, 1};
    float skinSpecIntensity = -1;
    bool isSetSkinColor = false, hairUltraMode = false, debugtransparentDepth = true;

    bool IsSetSkinColorMarker() const { return isSetSkinColor; }
    void SetSkinColorMarker(bool value = true) { isSetSkinColor = value; }

    // TODO(character/render): change the materials of skin, eyes and hair
    void SetSkinColor(Renderer* face, Renderer* body, Color color, float specIntensity)
    {
        skinColor = color, skinSpecIntensity = specIntensity;
    }
    void SetSSSStencilPassEnabled(Renderer* face, Renderer* body, bool enabled) {}
    void RefreshSSSStencilPassEnabled(Renderer* face, Renderer* body) {}
    void SetSSSComponentEnabled(bool enabled) {}
    void DisableEyeballZWrite(bool disable) {}
    void SetHairDressHide(Renderer* renderer, bool hide) {}
    void RefreshHairMaterials() {}
    void SetHairUltraMode() {}
    void ClearHairUltraMode() {}
    void ResetUnderWater() {}

    // ---- which darkenings concern this model
    bool affectBlindness = true, affectTimeline = true, affectSkill = true;

    void ResetDarkWorldAffectEntity() { affectBlindness = affectTimeline = affectSkill = false; }
    void SetDarkWorldAffectEntity(DarkWorldPriority priority, bool value);

    // TODO(character/render): bind the model and change its renderers' materials
    void InitShaderView(ModelView* modelView) {}
    void RefreshTransparentMaterials() {}
    void SetShadowCastingOn(bool on) {}
    bool IsOutlineEnabled() const { return false; }
    void HideOutline(bool hide) {}
    bool IsShadowCastingOn() const { return false; }
    void SetProbeActive(bool lightProbes, bool reflectionProbes) {}
    void SetInstrumentTransparent(bool on, const Color& mainColor) {}
    void SetReciveShadowActive(bool active) {}
    void PlayGlow(std::string_view configName, int targetOption) {}
    void StopGlow(int targetOption) {}
    bool HighLightModel(float duration, float r, float g, float b, float a) { return false; }
    void SetMainColor(const Color& color) {}
    void SetGhostMode(bool on, const Color& color) {}
    void SetGhostMode(bool on, const Color& eyeColor, const Color& eyelashColor, const Color& skinColor, const Color& bodyColor,
                      const Color& hairColor)
    {}
    void PlayerTransparentFade0To1(float time) {}
    void PlayerTransparentFade1To0(float time) {}
    void SetTransparentAlpha(float alpha) {}
    void EnableOutline(const Color& color) {}
    void DisableOutline() {}
    bool SetReplacementMaterial(std::string_view materialPath) { return false; }
    void SetRefMaterial(Material* material, bool needRecover) {}
    void SetEntityTransform(Transform* transform) {}
    void EnableTriangleSort(Transform* cameraTransform) {}
    void DisableTriangleSort() {}
    void EnableTriangleSortControlByBitMask(Transform* cameraTransform, uint32_t triangleSortBitMask) {}
    void DisableTriangleSortControlByBitMask(uint32_t triangleSortBitMask) {}
    void UpdateTriangleSortRenders(Transform* cameraTransform, uint32_t triangleSortBitMask) {}
    void EnableEntitySubQueueSort(bool enable) {}
    void SetIsMainPlayer() {}
    void PlayDissolve(float duration, bool revertPlay) {}
    void PlayUfx(std::string_view ufxName, int targetOption) {}
    void PlayUfx(std::string_view ufxName, float duration, int targetOption) {}
    void AddMaterialToRenderer(Renderer* renderer, std::string_view materialPath, int submesh, float fadeIn) {}
    void RemoveMaterialFromRenderer(Renderer* renderer, std::string_view materialPath, int submesh, float fadeOut) {}
    void ResetDissolve() {}
    bool RecoverMaterial() { return false; }
    bool DirectReplaceMaterial(Renderer* renderer, std::string_view materialPath, int submesh) { return false; }
    bool RecoverDirectReplaceMaterial(Renderer* renderer, int submesh) { return false; }

    // TODO(character/render): collect the fur renderers, and give them the shader of the level
    std::vector<Ref<Renderer>> furRenderers;
    LODLevel furMaterialLod = LODLevel::LODLevel0;
    bool hasFurRenderers() const { return !furRenderers.empty(); }
    void SetFurMaterialLOD(LODLevel level) { furMaterialLod = level; }

    // only of the main player
    Held<FlowmapComponent> flowmapComponent;
    Held<GraphicUtility::SwimWave::SwimWave> swimWave;

private:
    struct MaterialCopy {
        Ref<Material> instance;
        int users = 0;
    };

    std::unordered_map<Ref<Material>, MaterialCopy> materialCache;  // by the shared material
};

}
