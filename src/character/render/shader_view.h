#pragma once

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

    // ---- which darkenings concern this model
    bool affectBlindness = true, affectTimeline = true, affectSkill = true;

    void SetDarkWorldAffectEntity(DarkWorldPriority priority, bool value);

    // TODO(character/render): bind the model, keep its renderers and change their materials
    void InitShaderView(ModelView* modelView) {}
    std::vector<Ref<Renderer>> GetRenderer() const { return {}; }
    bool IsShadowCastingOn() const { return false; }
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
};

}
