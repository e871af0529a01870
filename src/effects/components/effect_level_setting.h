#pragma once

#include "core/names.h"
#include "effects/manager/effect_appearance_lod_type.h"
#include "entities/lod_types.h"
#include "host/scene/component.h"

#include <vector>

namespace Draxen::EffectLevel
{

/// A part of the level `OnlyFunc` is a stand-in for the other parts and shows only at `Func`.
enum class Level : int { OnlyFunc = -2, Func, Low, Mid, High };
void Describe(TypeBuilder<Level>& t);

/// A part of an effect, shown from its level upwards.
struct EffectUnit {
    enum class EffectUnitType : int {
        SceneObject,
        MeshRenderer,
        Particle,
        TrailRenderer,
        SkinnedMeshRenderer,
        SpriteRenderer,
        Light = 10,
        Animation = 11,
    };

    Ref<GameObject> target;
    EffectUnitType targetType = EffectUnitType::SceneObject;
    Level level = Level::High;
    Ref<Renderer> cachedComp;

    static void Describe(TypeBuilder<EffectUnit>& t);
};

struct EffectUnitComparer {
    bool operator()(const EffectUnit& x, const EffectUnit& y) const { return x.level < y.level; }
};

/// Shows an effect in more or less detail.
class EffectLevelSetting : public Component
{
public:
    using EffectLevel = Level;

    static constexpr int MAX_EFFECT_LEVEL = 2, EFFECT_LEVEL_INDEX_OFFSET = 1;
    static constexpr bool IsImportantDefault = false, IgnoreLODDefault = false;

    void Show(EffectLevel target);
    void Show(int targetLevelFromLua);  // 0 is the highest, 2 the lowest, any other shows only what the effect needs
    void RefreshLevel() { Show(currentEffectLevel); }
    void ShowAgain();                               // the same, if a level was ever chosen
    Ref<GameObject> EditorShow(EffectLevel level);  // on a copy, which it returns

    static int ConvertLuaLevelToEffectLevel(int level) { return MAX_EFFECT_LEVEL - level; }
    static int ConvertEffectLevelToLuaLevel(int level) { return MAX_EFFECT_LEVEL - level; }

    static bool IsVisible(EffectUnit& unit);
    static void SetVisible(EffectUnit& unit, bool visible);

    bool IsAuto() const { return autoSet; }
    void SetAuto(bool flag) { autoSet = flag; }

    std::vector<EffectUnit> units;
    EffectLevel currentEffectLevel = EffectLevel::Low;  // the one applied last
    LODLevel appearanceLodLevel = LODLevel::LODLevel0;  // the owner's: 1 leaves only `Func`, 2 nothing
    Game::EffectAppearanceLODType appearanceLodType = Game::EffectAppearanceLODType::NONE;

    // for the authoring tools
    bool isImportant = IsImportantDefault, ignoreLOD = IgnoreLODDefault, autoSet = false;
    std::vector<uint16_t> overrideCosts;

    static void Describe(TypeBuilder<EffectLevelSetting>& t);

private:
    bool isChosen = false;
};

/// Marks the root of an effect's template.
class EffectPrefab : public Component
{
public:
    static void Describe(TypeBuilder<EffectPrefab>& t);
};

}
