/*
 * Shows or hides the parts of an effect to suit a level of detail. Show compares each unit's level
 * with the wanted one, which the owner's LOD may lower, and switches the units whose state
 * differs, either by their renderer or by their whole object. The wanted level is kept unlowered,
 * so RefreshLevel can apply it again after the LOD has changed. Levels from Lua count the other
 * way round and are converted first.
 */
#include "effects/components/effect_level_setting.h"

#include "core/text.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/particles/line_renderers.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/sprite_renderer.h"
#include "host/scene/game_object.h"
#include "render/utility/add_post_part.h"

#include <algorithm>

namespace Draxen::EffectLevel
{

using GraphicUtility::AddPostPart;
using UnitType = EffectUnit::EffectUnitType;

// Keeps the first component found in the unit; a failed search is repeated on the next call. A
// unit whose target or type changes later would still get the old component unless cachedComp is
// cleared.
template <class T>
static Ref<Renderer> GetComp(EffectUnit& unit)
{
    if (!unit.cachedComp) unit.cachedComp = unit.target->GetComponent<T>();
    return unit.cachedComp;
}

/// Null for a unit that is switched by its object.
static Ref<Renderer> RendererOf(EffectUnit& unit)
{
    switch (unit.targetType) {
        case UnitType::MeshRenderer: return GetComp<MeshRenderer>(unit);
        case UnitType::Particle:
            if (const auto part = unit.target->GetComponent<AddPostPart>()) return part->renderer();  // also before it wakes
            return GetComp<Renderer>(unit);
        case UnitType::TrailRenderer: return GetComp<TrailRenderer>(unit);
        case UnitType::SkinnedMeshRenderer: return GetComp<SkinnedMeshRenderer>(unit);
        case UnitType::SpriteRenderer: return GetComp<SpriteRenderer>(unit);
        default: return nullptr;
    }
}

bool EffectLevelSetting::IsVisible(EffectUnit& unit)
{
    if (!unit.target) return false;
    const Ref<Renderer> renderer = RendererOf(unit);
    // A unit of a renderer type whose component is missing also ends up here with null, and is
    // then judged by its object, as in SetVisible.
    return renderer ? renderer->enabled() : unit.target->activeSelf();
}

void EffectLevelSetting::SetVisible(EffectUnit& unit, bool visible)
{
    if (!unit.target) return;
    const Ref<Renderer> renderer = RendererOf(unit);
    if (!renderer) return unit.target->SetActive(visible);
    renderer->SetEnabled(visible);
    renderer->shadingRate = ShadingRate::TwoByOne;
}

void EffectLevelSetting::Show(EffectLevel target)
{
    currentEffectLevel = target;
    isChosen = true;
    // At LODLevel1 a target of Mid (1) becomes Func (-1), while OnlyFunc (-2) is lower already and
    // stays.
    const EffectLevel shown = appearanceLodLevel == LODLevel::LODLevel1 ? std::min(target, EffectLevel::Func) : target;
    for (EffectUnit& unit : units) {
        // For Mid (1) the units of Func, Low and Mid fit and High does not. OnlyFunc (-2) would
        // pass the same comparison at every higher level, so it needs a test of its own.
        const bool fits = unit.level == EffectLevel::OnlyFunc ? shown == EffectLevel::Func : unit.level <= shown;
        const bool visible = fits && appearanceLodLevel != LODLevel::LODLevel2;
        if (unit.target && IsVisible(unit) != visible) SetVisible(unit, visible);
    }
}

void EffectLevelSetting::ShowAgain()
{
    // Without this check an effect that was never given a level would be set to the default, Low.
    if (isChosen) RefreshLevel();
}

void EffectLevelSetting::Show(int targetLevelFromLua)
{
    // 0, 1 and 2 become High, Mid and Low. Others must not be converted: 4 would give OnlyFunc and
    // -1 would give 3, which is no level.
    const bool isKnown = targetLevelFromLua >= 0 && targetLevelFromLua <= MAX_EFFECT_LEVEL;
    Show(isKnown ? static_cast<EffectLevel>(ConvertLuaLevelToEffectLevel(targetLevelFromLua)) : EffectLevel::Func);
}

Ref<GameObject> EffectLevelSetting::EditorShow(EffectLevel level)
{
    const Ref<GameObject> copy = Instantiate(&gameObject());
    copy->name = Format("{0}_{1}", name(), level);
    copy->GetComponent<EffectLevelSetting>()->Show(level);
    return copy;
}

void Describe(TypeBuilder<Level>& t)
{
    t.Name("Draxen.EffectLevel.EffectLevelSetting.EffectLevel");
    t.Constant("OnlyFunc", Level::OnlyFunc);
    t.Constant("Func", Level::Func);
    t.Constant("Low", Level::Low);
    t.Constant("Mid", Level::Mid);
    t.Constant("High", Level::High);
}

// The cached component is not saved, as it can be found again from the target and its type.
void EffectUnit::Describe(TypeBuilder<EffectUnit>& t)
{
    t.Name("Draxen.EffectLevel.EffectUnit");
    t.Saved("target", &EffectUnit::target);
    t.Saved("targetType", &EffectUnit::targetType);
    t.Saved("level", &EffectUnit::level);
}

void EffectLevelSetting::Describe(TypeBuilder<EffectLevelSetting>& t)
{
    t.Name("Draxen.EffectLevel.EffectLevelSetting").Base<Component>();
    t.Saved("isImportant", &EffectLevelSetting::isImportant);
    t.Saved("ignoreLOD", &EffectLevelSetting::ignoreLOD);
    t.Saved("units", &EffectLevelSetting::units);
    t.Saved("autoSet", &EffectLevelSetting::autoSet);
    t.Saved("overrideCosts", &EffectLevelSetting::overrideCosts);
}

void EffectPrefab::Describe(TypeBuilder<EffectPrefab>& t)
{
    t.Name("Draxen.EffectLevel.EffectPrefab").Base<Component>();
}

static const Registered<Level, EffectUnit, EffectLevelSetting, EffectPrefab> registered;

}
