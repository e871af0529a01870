/*
 * Describes the fields of the four character records, so that the readers behind
 * `CustomDetailQuality` can fill them from script data. Each line serves two kinds of source: a
 * table is asked for the quoted name, a flat array only for its next slot. Renaming a string
 * therefore affects tables, while moving, adding or removing a line shifts the values that follow
 * in an array. The fields of the base `SetDetailQuality` are read after those listed here.
 */
#include "render/quality/character_settings.h"

#include "host/object/describe.h"

// The order of these lists is the order of the slots in the scripts' flat array.

namespace Draxen::Quality
{

// Twelve integers, thus twelve slots: if `characterLimit` is in slot n,
// `entityShellInstantiateLimit` is in n + 11 and the fields of the base start at n + 12.
// `CustomDetailQuality::ReadCharCount` also reads this record alone, from a table.
void SetCharacterCount::Describe(TypeBuilder<SetCharacterCount>& t)
{
    t.Name("Draxen.Quality.SetCharacterCount").Base<SetDetailQuality>();
    t.Field("characterLimit", &SetCharacterCount::characterLimit);
    t.Field("battleCharacterScale", &SetCharacterCount::battleCharacterScale);
    // If this line and the next changed places, arrays would swap the two limits without any
    // error, since both are integers.
    t.Field("npcLimit", &SetCharacterCount::npcLimit);
    t.Field("monsterLimit", &SetCharacterCount::monsterLimit);
    t.Field("toplogoUpdateLimitCount", &SetCharacterCount::toplogoUpdateLimitCount);
    t.Field("aoiCharacterLimit", &SetCharacterCount::aoiCharacterLimit);
    t.Field("battleToplogoUpdateLimitCount", &SetCharacterCount::battleToplogoUpdateLimitCount);
    t.Field("battleAOICharacterLimit", &SetCharacterCount::battleAOICharacterLimit);
    t.Field("socialPlatformLimit", &SetCharacterCount::socialPlatformLimit);
    t.Field("musicBoxLimit", &SetCharacterCount::musicBoxLimit);
    t.Field("musicSpriteLimit", &SetCharacterCount::musicSpriteLimit);
    t.Field("entityShellInstantiateLimit", &SetCharacterCount::entityShellInstantiateLimit);
}

// The 32 fields stand in the order of the slots, which is not the order in which the struct
// declares them. A new field has to go where the scripts' array has it, wherever it is declared.
void SetCharacterMeshTex::Describe(TypeBuilder<SetCharacterMeshTex>& t)
{
    t.Name("Draxen.Quality.SetCharacterMeshTex").Base<SetDetailQuality>();
    t.Field("mainPlayerLod1Distance", &SetCharacterMeshTex::mainPlayerLod1Distance);
    t.Field("mainPlayerLod2Distance", &SetCharacterMeshTex::mainPlayerLod2Distance);
    t.Field("otherPlayerLod1Distance", &SetCharacterMeshTex::otherPlayerLod1Distance);
    t.Field("otherPlayerLod2Distance", &SetCharacterMeshTex::otherPlayerLod2Distance);
    t.Field("specialNpcLod1Distance", &SetCharacterMeshTex::specialNpcLod1Distance);
    t.Field("specialNpcLod2Distance", &SetCharacterMeshTex::specialNpcLod2Distance);
    // The C++ type of a field decides how its slot is read: this count with `GetInt`, the
    // distances around it with `GetFloat`.
    t.Field("furShaderLod0MaxCount", &SetCharacterMeshTex::furShaderLod0MaxCount);
    t.Field("furShaderLOD1Distance", &SetCharacterMeshTex::furShaderLOD1Distance);
    t.Field("furShaderLOD2Distance", &SetCharacterMeshTex::furShaderLOD2Distance);
    t.Field("furShaderLevel", &SetCharacterMeshTex::furShaderLevel);
    t.Field("mainPlayerRideFlyLOD1Distance", &SetCharacterMeshTex::mainPlayerRideFlyLOD1Distance);
    t.Field("mainPlayerRideFlyLOD2Distance", &SetCharacterMeshTex::mainPlayerRideFlyLOD2Distance);
    t.Field("rideFlyLOD1Distance", &SetCharacterMeshTex::rideFlyLOD1Distance);
    t.Field("rideFlyLOD2Distance", &SetCharacterMeshTex::rideFlyLOD2Distance);
    t.Field("mainPlayerWeaponLOD1Distance", &SetCharacterMeshTex::mainPlayerWeaponLOD1Distance);
    t.Field("weaponLOD1Distance", &SetCharacterMeshTex::weaponLOD1Distance);
    t.Field("mainPlayerDecorationLOD1Distance", &SetCharacterMeshTex::mainPlayerDecorationLOD1Distance);
    t.Field("decorationLOD1Distance", &SetCharacterMeshTex::decorationLOD1Distance);
    t.Field("decorationCullDistance", &SetCharacterMeshTex::decorationCullDistance);
    // Lua keys are case-sensitive: this one begins with `UIAvatar`, that of the triangle sorting
    // below with `uiavatar`.
    t.Field("UIAvatarHDHair", &SetCharacterMeshTex::UIAvatarHDHair);
    // This field and the next two are declared at the end of the struct, but their slots come
    // here, before `mainPlayerEffectLevelLimit`.
    t.Field("photographHDHair", &SetCharacterMeshTex::photographHDHair);
    t.Field("cutsceneHDMainPlayer", &SetCharacterMeshTex::cutsceneHDMainPlayer);
    t.Field("npcHDHair", &SetCharacterMeshTex::npcHDHair);
    t.Field("mainPlayerEffectLevelLimit", &SetCharacterMeshTex::mainPlayerEffectLevelLimit);
    t.Field("mainPlayerEffectMaterialLimit", &SetCharacterMeshTex::mainPlayerEffectMaterialLimit);
    t.Field("zoviCloseCamera", &SetCharacterMeshTex::zoviCloseCamera);
    t.Field("zoviHighQualityCollision", &SetCharacterMeshTex::zoviHighQualityCollision);
    t.Field("uiavatarTriangleSortOn", &SetCharacterMeshTex::uiavatarTriangleSortOn);
    t.Field("zoviTriangleSortOn", &SetCharacterMeshTex::zoviTriangleSortOn);
    t.Field("closeShotTriangleSortOn", &SetCharacterMeshTex::closeShotTriangleSortOn);
    t.Field("localNpcTriangleSortOn", &SetCharacterMeshTex::localNpcTriangleSortOn);
    t.Field("bigWorldHairTriangleSortOn", &SetCharacterMeshTex::bigWorldHairTriangleSortOn);
}

// The two skin settings come second and third here, though the struct declares
// `volumetricLightmapOn` second.
void SetCharacterMat::Describe(TypeBuilder<SetCharacterMat>& t)
{
    t.Name("Draxen.Quality.SetCharacterMat").Base<SetDetailQuality>();
    t.Field("characterMatQuality", &SetCharacterMat::characterMatQuality);
    t.Field("characterSkinSSS", &SetCharacterMat::characterSkinSSS);
    t.Field("characterSkinSSSInGame", &SetCharacterMat::characterSkinSSSInGame);
    t.Field("volumetricLightmapOn", &SetCharacterMat::volumetricLightmapOn);
    t.Field("volumetricShadowmapOn", &SetCharacterMat::volumetricShadowmapOn);
}

// A key that a table lacks is read as 0 or false and replaces the default of the struct: without
// `lod0BoneNum` the result is 0 bones, not 4. An array has no such gaps, as each of the 33 fields
// takes its turn.
void SetCharacterAnim::Describe(TypeBuilder<SetCharacterAnim>& t)
{
    t.Name("Draxen.Quality.SetCharacterAnim").Base<SetDetailQuality>();
    t.Field("isOpenFootIK", &SetCharacterAnim::isOpenFootIK);
    t.Field("quadIKLevel", &SetCharacterAnim::quadIKLevel);
    t.Field("quadIKNum", &SetCharacterAnim::quadIKNum);
    t.Field("dynamicBoneQuality", &SetCharacterAnim::dynamicBoneQuality);
    t.Field("dynamicBoneEntityCount", &SetCharacterAnim::dynamicBoneEntityCount);
    t.Field("dynamicBoneHighCollisionEntityCount", &SetCharacterAnim::dynamicBoneHighCollisionEntityCount);
    t.Field("dynamicBoneLOD0SkipFrame", &SetCharacterAnim::dynamicBoneLOD0SkipFrame);
    t.Field("dynamicBoneLOD1SkipFrame", &SetCharacterAnim::dynamicBoneLOD1SkipFrame);
    t.Field("dynamicBoneLOD2SkipFrame", &SetCharacterAnim::dynamicBoneLOD2SkipFrame);
    t.Field("clothEntityCount", &SetCharacterAnim::clothEntityCount);
    // The string is the key in the scripts' tables, letter for letter. If the spelling changed on
    // this side alone, the lookup would find nothing and give 0.
    t.Field("clothSolverMaxPartcileCount", &SetCharacterAnim::clothSolverMaxPartcileCount);
    t.Field("clothSolverMinPartcileCount", &SetCharacterAnim::clothSolverMinPartcileCount);
    t.Field("clothSolverMaxFrequency", &SetCharacterAnim::clothSolverMaxFrequency);
    t.Field("clothSolverMinFrequency", &SetCharacterAnim::clothSolverMinFrequency);
    // The UI pair is read on its own: reading doesn't copy the pair above into it when its keys
    // are missing.
    t.Field("clothSolverMaxFrequencyInUI", &SetCharacterAnim::clothSolverMaxFrequencyInUI);
    t.Field("clothSolverMinFrequencyInUI", &SetCharacterAnim::clothSolverMinFrequencyInUI);
    t.Field("clothUsePreUpdateSimulation", &SetCharacterAnim::clothUsePreUpdateSimulation);
    t.Field("clothEnableGroundCollision", &SetCharacterAnim::clothEnableGroundCollision);
    t.Field("clothUseVirtualParticleCount", &SetCharacterAnim::clothUseVirtualParticleCount);
    t.Field("clothEnableContinueCollisionCount", &SetCharacterAnim::clothEnableContinueCollisionCount);
    t.Field("ropeQuality", &SetCharacterAnim::ropeQuality);
    t.Field("lod0BoneNum", &SetCharacterAnim::lod0BoneNum);
    t.Field("lod1BoneNum", &SetCharacterAnim::lod1BoneNum);
    t.Field("lod2BoneNum", &SetCharacterAnim::lod2BoneNum);
    t.Field("animationSperateFrameInit", &SetCharacterAnim::animationSperateFrameInit);
    // Fractions survive here, as the field is a `float`; `animatorLodMaxSkipFrame` below is a
    // whole number.
    t.Field("animationMaxInitTime", &SetCharacterAnim::animationMaxInitTime);
    t.Field("animatorLodLevel", &SetCharacterAnim::animatorLodLevel);
    t.Field("animatorLodMaxMSPerFrame", &SetCharacterAnim::animatorLodMaxMSPerFrame);
    t.Field("animatorLodMaxSkipFrame", &SetCharacterAnim::animatorLodMaxSkipFrame);
    t.Field("animatorLod2SkipFrameDisatnce", &SetCharacterAnim::animatorLod2SkipFrameDisatnce);
    t.Field("animatorLod3SkipFrameDisatnce", &SetCharacterAnim::animatorLod3SkipFrameDisatnce);
    t.Field("animationQuality", &SetCharacterAnim::animationQuality);
    // In a flat array the slot after this one belongs to the first field of the base.
    t.Field("blendWeights", &SetCharacterAnim::blendWeights);
}

// A new record in this file has to be added here, besides getting a `Describe`.
static const Registered<SetCharacterCount, SetCharacterMeshTex, SetCharacterMat, SetCharacterAnim> registered;

}
