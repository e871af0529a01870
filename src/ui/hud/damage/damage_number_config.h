#pragma once

#include "app/const/interface.h"
#include "core/names.h"
#include "host/maths/curve.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen
{

namespace DamageNumberConst
{
inline constexpr char MATERIAL_PATH[] = "Shader/Materials/UI/NoGoDamageNumberSprite.mat";
inline constexpr char CONFIG_PATH[] = "GUI/prefabs/damage_number_panel/{0}.asset";
inline constexpr auto& ATLAS_NAME = GameConst::UI_ATLAS_DAMAGE_NUMBER;
inline constexpr char DEFAULT_SPRITE_NAME[] = "red_0";
}

/// How one kind of damage number looks and moves. Its curves run over the number's age in seconds.
class DamageNumberConfig : public DataAsset
{
public:
    float duration = 0;
    AnimationCurve AlphaCurve, ScaleCurve;
    AnimationCurve MoveXCurve, MoveYCurve;  // in pixels of a screen of 1280 by 720
    int SpriteGap = 0;                      // pixels
    std::vector<Ref<Sprite>> spriteList;    // the digits from 0

    static void Describe(TypeBuilder<DamageNumberConfig>& t);
};

}
