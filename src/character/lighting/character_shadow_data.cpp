/*
 * Lists the shadow settings and their record per physique for the type system, which reaches the
 * saved values through these pairs of name and member.
 */
#include "character/lighting/character_shadow_data.h"

#include "host/object/describe.h"

namespace Draxen::Game
{

// The strings name the saved values, so their odd spellings have to stay even if a member is
// renamed. A new member needs a line here to be saved.
void CharacterShadowData::ShadowData::Describe(TypeBuilder<ShadowData>& t)
{
    t.Name("Draxen.Game.CharacterShadowData.ShadowData");
    t.Saved("physicId", &ShadowData::physicId);
    t.Saved("shadowSoftness", &ShadowData::shadowSoftness);
    t.Saved("farClipPlane", &ShadowData::farClipPlane);
    t.Saved("closetShadowBias", &ShadowData::closetShadowBias);
    t.Saved("farShadowBias", &ShadowData::farShadowBias);
    t.Saved("closetCameraDis", &ShadowData::closetCameraDis);
    t.Saved("farCameraDis", &ShadowData::farCameraDis);
    t.Saved("closetSize", &ShadowData::closetSize);
    t.Saved("farSize", &ShadowData::farSize);
    t.Saved("closetOffset", &ShadowData::closetOffset);
    t.Saved("farOffset", &ShadowData::farOffset);
}

void CharacterShadowData::Describe(TypeBuilder<CharacterShadowData>& t)
{
    t.Name("Draxen.Game.CharacterShadowData").Base<DataAsset>();
    t.Saved("SCENE_SHADOWMAP_FCUT", &CharacterShadowData::SCENE_SHADOWMAP_FCUT);
    t.Saved("SOFTNESS_MUL", &CharacterShadowData::SOFTNESS_MUL);
    t.Saved("DEFAULT_CHARACTER_SHADOW_SOFTNESS", &CharacterShadowData::DEFAULT_CHARACTER_SHADOW_SOFTNESS);
    t.Saved("DEFAULT_SCENE_SHADOW_SOFTNESS", &CharacterShadowData::DEFAULT_SCENE_SHADOW_SOFTNESS);
    // The elements are ShadowData, which is why that type has a description of its own and is
    // registered below along with the asset.
    t.Saved("shadowDataArray", &CharacterShadowData::shadowDataArray);
}

static const Registered<CharacterShadowData::ShadowData, CharacterShadowData> registered;

}
