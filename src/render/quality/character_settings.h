/*
 * Holds the quality settings of characters as four plain records with their defaults. They have no
 * logic of their own; the readers behind `CustomDetailQuality` fill them through their `Describe`
 * lists, from a script table or a flat array. A default survives only where no value is read,
 * since a key missing from a table that is read gives 0 or false instead. A field left out of its
 * `Describe` list keeps its default whatever the scripts send.
 */
#pragma once

#include "render/quality/set_detail_quality.h"

// The quality settings of characters.

namespace Draxen::Quality
{

struct SetCharacterCount : SetDetailQuality {
    SetCharacterCount() : SetDetailQuality("character_count") {}

    int characterLimit = 25;

    // Nothing here reads these.
    int battleCharacterScale = 2;  // of the limit, in battle
    int npcLimit = 20;
    int monsterLimit = 20;
    int toplogoUpdateLimitCount = 200;  // labels over heads
    int aoiCharacterLimit = 150;        // in the area of interest
    int battleToplogoUpdateLimitCount = 150;
    int battleAOICharacterLimit = 150;
    int socialPlatformLimit = 3;
    int musicBoxLimit = 2;
    int musicSpriteLimit = 5;
    int entityShellInstantiateLimit = 10;  // per frame

    // The fields above may be declared in any order, because keys and slots come from this list.
    static void Describe(TypeBuilder<SetCharacterCount>& t);
};

/// Distances are in metres.
struct SetCharacterMeshTex : SetDetailQuality {
    SetCharacterMeshTex() : SetDetailQuality("character_meshtex") {}

    // In the defaults the LOD1 distance of a pair is below its LOD2 distance, such as 6 and 20
    // here. Reading doesn't check that order.
    float mainPlayerLod1Distance = 6;
    float mainPlayerLod2Distance = 20;
    float otherPlayerLod1Distance = 0;
    float otherPlayerLod2Distance = 15;
    float specialNpcLod1Distance = 0;
    float specialNpcLod2Distance = 15;
    int furShaderLod0MaxCount = 2;  // characters with full-detail fur
    float furShaderLOD1Distance = 8;
    float furShaderLOD2Distance = 15;
    FurShaderLevel furShaderLevel = FurShaderLevel::NORMAL;
    float mainPlayerRideFlyLOD1Distance = 6;
    float mainPlayerRideFlyLOD2Distance = 20;
    float rideFlyLOD1Distance = 0;
    float rideFlyLOD2Distance = 15;
    float mainPlayerWeaponLOD1Distance = 15;
    float weaponLOD1Distance = 15;
    float mainPlayerDecorationLOD1Distance = 15;
    float decorationLOD1Distance = 15;
    // Has the default of `decorationLOD1Distance`, but is a value of its own: raising one leaves
    // the other where it is.
    float decorationCullDistance = 15;
    bool UIAvatarHDHair = true;  // also in close-ups
    EffectLevelLimit mainPlayerEffectLevelLimit = EffectLevelLimit::LOD0_LOD1;
    EffectLevelLimit mainPlayerEffectMaterialLimit = EffectLevelLimit::LOD0_LOD1;
    bool zoviCloseCamera = true;
    bool zoviHighQualityCollision = true;
    bool uiavatarTriangleSortOn = false;
    bool zoviTriangleSortOn = false;
    bool closeShotTriangleSortOn = false;
    bool localNpcTriangleSortOn = false;
    bool bigWorldHairTriangleSortOn = false;

    // Nothing here reads these.
    bool photographHDHair = true;
    bool cutsceneHDMainPlayer = true;
    bool npcHDHair = false;

    static void Describe(TypeBuilder<SetCharacterMeshTex>& t);
};

struct SetCharacterMat : SetDetailQuality {
    SetCharacterMat() : SetDetailQuality("character_mat") {}

    MaterialQuality characterMatQuality = MaterialQuality::Normal;
    bool volumetricLightmapOn = true;

    // Nothing here reads these.
    SSSQualityLevel characterSkinSSS = SSSQualityLevel::Full;
    bool characterSkinSSSInGame = false;
    bool volumetricShadowmapOn = true;

    static void Describe(TypeBuilder<SetCharacterMat>& t);
};

// Numbers are stored as they are read. A `Max` below its `Min` is neither rejected nor swapped on
// the way in.
struct SetCharacterAnim : SetDetailQuality {
    SetCharacterAnim() : SetDetailQuality("character_anim") {}

    bool isOpenFootIK = true;
    QuadIKLevel quadIKLevel = QuadIKLevel::NO_IK;  // grounding of four feet
    int quadIKNum = 1;
    DynamicBoneQualityLevel dynamicBoneQuality = DynamicBoneQualityLevel::LEVEL_2_AllOPEN;
    int dynamicBoneEntityCount = 10;
    int dynamicBoneHighCollisionEntityCount = 10;
    int dynamicBoneLOD0SkipFrame = 1;
    int dynamicBoneLOD1SkipFrame = 1;
    int dynamicBoneLOD2SkipFrame = 1;
    int clothEntityCount = 1;
    // Particle counts and frequencies run in opposite directions: by default 500 particles go with
    // 240 and 1000 with 120.
    int clothSolverMaxPartcileCount = 1000;  // a cloth this large gets the lowest frequency
    int clothSolverMinPartcileCount = 500;   // one this small the highest
    int clothSolverMaxFrequency = 240;
    int clothSolverMinFrequency = 120;
    // Separate from the pair above, though the defaults are equal, so a change meant for both has
    // to be made twice.
    int clothSolverMaxFrequencyInUI = 240;
    int clothSolverMinFrequencyInUI = 120;
    bool clothUsePreUpdateSimulation = false;
    bool clothEnableGroundCollision = false;
    // Equals `clothSolverMinPartcileCount` by default, but isn't derived from it.
    int clothUseVirtualParticleCount = 500;       // for cloths of fewer particles
    int clothEnableContinueCollisionCount = 500;  // likewise
    PhysicRopeQualityLevel ropeQuality = PhysicRopeQualityLevel::LEVEL_2_High;
    // The defaults halve from level to level: 4, 2, 1.
    int lod0BoneNum = 4;  // bones per vertex
    int lod1BoneNum = 2;
    int lod2BoneNum = 1;
    bool animationSperateFrameInit = false;  // spreads the initialisation over frames
    float animationMaxInitTime = 0;
    AnimatorLodLevel animatorLodLevel = AnimatorLodLevel::NONE;
    float animatorLodMaxMSPerFrame = 0;
    int animatorLodMaxSkipFrame = 0;
    float animatorLod2SkipFrameDisatnce = 0;  // beyond it 2 frames are skipped
    float animatorLod3SkipFrameDisatnce = 0;
    QualityLevel animationQuality = QualityLevel::LEVEL_0;
    int blendWeights = 1;

    static void Describe(TypeBuilder<SetCharacterAnim>& t);
};

}
