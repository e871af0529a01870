/*
 * Answers questions about the current detail settings and builds one fixed preset of them. The
 * getters read settings() at call time, so a changed setting shows in the next answer and nothing
 * has to be refreshed. Some return a stored value as it is, others turn a level into a yes or no,
 * and the cloth queries weigh a particle count against stored limits. DescribeQueries registers
 * the getters under their own names.
 */
#include "app/app_facade.h"
#include "host/object/describe.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Quality
{

// Built once, on the first call, and then shared as a const reference, so callers can keep the
// reference but have to copy the preset to alter it. Fields not assigned here keep the defaults of
// CustomDetailQuality.
const CustomDetailQuality& QualityManager::cautious()
{
    static const CustomDetailQuality quality = [] {
        CustomDetailQuality q;
        SetCharacterMeshTex& looks = q.charMeshTex;
        looks.UIAvatarHDHair = looks.zoviCloseCamera = looks.zoviHighQualityCollision = false;

        SetResolutionShadow& shadow = q.resolutionShadow;
        shadow.lowShadowQuality = LowShadowQuality::PLANE;
        shadow.shadowCastingOnEntityLimit = 0;
        // With this resolution in force GetEnableCharacterExtraShadow could not be true, whatever
        // the character shadow quality says, since it rejects LEVEL_6_NO.
        shadow.extraShadowMapResolution = ShadowQualityLevel::LEVEL_6_NO;
        shadow.zoviShadowResolution = ShadowQualityLevel::LEVEL_2_1024;
        shadow.shadowMapDecalSoftShadowLevel = CharacterSoftShadowLevel::SAMPLE_4;
        shadow.closeSoftShadowLevel = shadow.farSoftShadowLevel = CharacterSoftShadowLevel::SAMPLE_8;

        q.other.maxSoundEffectCount = 30;

        SetCharacterAnim& anim = q.charAnim;
        anim.quadIKLevel = QuadIKLevel::TWO_IK;
        anim.animatorLodLevel = AnimatorLodLevel::SkipFrameAndLerp;
        anim.dynamicBoneQuality = DynamicBoneQualityLevel::LEVEL_1_ONLY_LOD0;
        anim.ropeQuality = PhysicRopeQualityLevel::LEVEL_0_Low;
        anim.dynamicBoneEntityCount = anim.clothEntityCount = 5;
        anim.dynamicBoneHighCollisionEntityCount = 0;
        // Zero switches both features off for cloth of every size, because the queries below ask
        // whether the particle count is less than the limit, and no unsigned count is less than 0.
        anim.clothUseVirtualParticleCount = anim.clothEnableContinueCollisionCount = 0;
        // Equal bounds make the frequency independent of cloth size: interpolating from 200 to 200
        // gives 200 at any point. The pair for the UI works the same way.
        anim.clothSolverMaxFrequency = anim.clothSolverMinFrequency = 200;
        anim.clothSolverMaxFrequencyInUI = anim.clothSolverMinFrequencyInUI = 200;
        return q;
    }();
    return quality;
}

// Looks the manager up through AppFacade rather than using an instance, so it can be asked before
// one exists; the answer is then false.
bool QualityManager::GetIfUVnoiseOn()
{
    const Ref<QualityManager> manager = AppFacade::qualityManager;
    return manager && manager->settings().postProcess.uvnoiseLevel != UVNoiseQualityLevel::None;
}

// Like GetIfUVnoiseOn, it answers false without a manager, and otherwise true for any level but
// NoClear.
bool QualityManager::GetIfClearColorOn()
{
    const Ref<QualityManager> manager = AppFacade::qualityManager;
    return manager && manager->settings().postProcess.clearcolorLevel != ClearColorQualityLevel::NoClear;
}

CharacterSoftShadowLevel QualityManager::GetShadowMapDecalSoftShadowLevel() const
{
    return settings().resolutionShadow.shadowMapDecalSoftShadowLevel;
}

// Choosing EXTRA_MAP is not enough: a resolution of LEVEL_6_NO also turns the extra shadow off.
bool QualityManager::GetEnableCharacterExtraShadow() const
{
    return settings().resolutionShadow.characterShadowQuality == CharacterShadowQualityLevel::EXTRA_MAP &&
           GetCharacterExtraShadowResolution() != ShadowQualityLevel::LEVEL_6_NO;
}

// True for just one of the animator LOD levels; the others, including NONE, give false.
bool QualityManager::GetAnimatorSkipFrameEnableLerp() const
{
    return settings().charAnim.animatorLodLevel == AnimatorLodLevel::SkipFrameAndLerp;
}

// The HD level shares the bone number of LOD 0, and a level not named here yields 0.
int QualityManager::GetSkinQualityByLodLevel(LODLevel lod) const
{
    const SetCharacterAnim& anim = settings().charAnim;
    switch (lod) {
        case LODLevel::LODLevelHD:
        case LODLevel::LODLevel0: return anim.lod0BoneNum;
        case LODLevel::LODLevel1: return anim.lod1BoneNum;
        case LODLevel::LODLevel2: return anim.lod2BoneNum;
        default: return 0;
    }
}

// The fallback differs from GetSkinQualityByLodLevel: the HD level, LOD 0 and any level not named
// here take the LOD 0 value instead of 0.
int QualityManager::GetDynamicSkipFrameByLodLevel(LODLevel lod) const
{
    const SetCharacterAnim& anim = settings().charAnim;
    switch (lod) {
        case LODLevel::LODLevel1: return anim.dynamicBoneLOD1SkipFrame;
        case LODLevel::LODLevel2: return anim.dynamicBoneLOD2SkipFrame;
        default: return anim.dynamicBoneLOD0SkipFrame;
    }
}

bool QualityManager::GetClothEnableVirtualParticle(uint32_t particles) const
{
    // The limit is signed and the count unsigned, so std::cmp_less compares them by value. With a
    // limit of -1 the answer is false for every count, whereas a plain < would convert -1 to
    // 4294967295 and answer true for nearly all. The comparison is strict: a limit of 100 admits
    // 99 particles but not 100.
    return std::cmp_less(particles, settings().charAnim.clothUseVirtualParticleCount);
}

// Follows the same strict, sign-aware rule as GetClothEnableVirtualParticle, with its own limit.
bool QualityManager::GetClothEnableContinueCollision(uint32_t particles) const
{
    return std::cmp_less(particles, settings().charAnim.clothEnableContinueCollisionCount);
}

/// Small cloths get the highest frequency, large ones the lowest.
static int SolverFrequency(const SetCharacterAnim& anim, uint32_t particles, int highest, int lowest)
{
    const float few = static_cast<float>(anim.clothSolverMinPartcileCount);
    const float many = static_cast<float>(anim.clothSolverMaxPartcileCount);
    // Equal limits would make the division below 0 / 0, so this case ends early with the highest
    // frequency, whatever the particle count.
    if (few == many) return highest;
    // The clamp keeps size between 0 and 1, so cloth outside the limits gets one of the end
    // values. With limits of 100 and 500, a cloth of 300 particles gives (300 - 100) / 400 = 0.5;
    // between a highest of 200 and a lowest of 100 that makes 150.
    const float size = (Mathx::Clamp(static_cast<float>(particles), few, many) - few) / (many - few);
    return Mathx::ToInt(Mathx::Lerp(static_cast<float>(highest), static_cast<float>(lowest), size));
}

// The maximum goes in as the value for small cloth and the minimum as the one for large cloth;
// swapping the last two arguments would reverse the scale.
int QualityManager::GetClothSolverFrequency(uint32_t particles) const
{
    const SetCharacterAnim& anim = settings().charAnim;
    return SolverFrequency(anim, particles, anim.clothSolverMaxFrequency, anim.clothSolverMinFrequency);
}

// Shares the particle limits with GetClothSolverFrequency; just the two frequencies at the ends
// are separate for the UI.
int QualityManager::GetClothSolverFrequencyInUI(uint32_t particles) const
{
    const SetCharacterAnim& anim = settings().charAnim;
    return SolverFrequency(anim, particles, anim.clothSolverMaxFrequencyInUI, anim.clothSolverMinFrequencyInUI);
}

// Callers find these methods by the strings, so renaming a C++ method must leave its string
// unchanged, or the callers have to change too.
void QualityManager::DescribeQueries(TypeBuilder<QualityManager>& t)
{
    t.Method("CheckResolutionLevel", &QualityManager::CheckResolutionLevel);
    t.Method("GetIfUVnoiseOn", &QualityManager::GetIfUVnoiseOn);
    t.Method("GetIfClearColorOn", &QualityManager::GetIfClearColorOn);
    t.Method("GetMainPlayerEffectLevelLimit", &QualityManager::GetMainPlayerEffectLevelLimit);
    t.Method("GetMainPlayerEffectMaterialLimit", &QualityManager::GetMainPlayerEffectMaterialLimit);
    t.Method("GetUIAvatarHDHairEnable", &QualityManager::GetUIAvatarHDHairEnable);
    t.Method("GetZOVICloseCameraEnable", &QualityManager::GetZOVICloseCameraEnable);
    t.Method("GetZOVIHighQualityCollision", &QualityManager::GetZOVIHighQualityCollision);
    t.Method("GetShadowMapDecalMaxSoftness", &QualityManager::GetShadowMapDecalMaxSoftness);
    t.Method("GetShadowMapDecalMinSoftness", &QualityManager::GetShadowMapDecalMinSoftness);
    t.Method("GetShadowMapDecalLengthMul", &QualityManager::GetShadowMapDecalLengthMul);
    t.Method("GetShadowMapDecalLengthOtherMul", &QualityManager::GetShadowMapDecalLengthOtherMul);
    t.Method("GetShadowMapDecalSoftShadowLevel", &QualityManager::GetShadowMapDecalSoftShadowLevel);
    t.Method("GetLowShadowQuality", &QualityManager::GetLowShadowQuality);
    t.Method("GetUseShadowMapDecalPlane", &QualityManager::GetUseShadowMapDecalPlane);
    t.Method("GetEntityShadowLimit", &QualityManager::GetEntityShadowLimit);
    t.Method("GetEnableCharacterExtraShadow", &QualityManager::GetEnableCharacterExtraShadow);
    t.Method("GetCharacterExtraShadowResolution", &QualityManager::GetCharacterExtraShadowResolution);
    t.Method("GetZOVIShadowResolution", &QualityManager::GetZOVIShadowResolution);
    t.Method("GetCloseSoftShadowLevel", &QualityManager::GetCloseSoftShadowLevel);
    t.Method("GetFarSoftShadowLevel", &QualityManager::GetFarSoftShadowLevel);
    t.Method("GetShowModePointLightCount", &QualityManager::GetShowModePointLightCount);
    t.Method("GetNativePointLightCount", &QualityManager::GetNativePointLightCount);
    t.Method("HideSmallGameObject", &QualityManager::HideSmallGameObject);
    t.Method("HideSmallGameObjectDistance", &QualityManager::HideSmallGameObjectDistance);
    t.Method("LowDeviceMode", &QualityManager::LowDeviceMode);
    t.Method("GetMaxSoundEffectCount", &QualityManager::GetMaxSoundEffectCount);
    t.Method("GetMaxAttachedSoundEffectCount", &QualityManager::GetMaxAttachedSoundEffectCount);
    t.Method("GetIsOpenFootIK", &QualityManager::GetIsOpenFootIK);
    t.Method("GetQuadIKLevel", &QualityManager::GetQuadIKLevel);
    t.Method("GetQuadIKNum", &QualityManager::GetQuadIKNum);
    t.Method("GetAnimatorSkipFrameEnableLerp", &QualityManager::GetAnimatorSkipFrameEnableLerp);
    t.Method("GetDynamicBoneQualityLevel", &QualityManager::GetDynamicBoneQualityLevel);
    t.Method("GetEntityDynamicBoneCount", &QualityManager::GetEntityDynamicBoneCount);
    t.Method("GetClotheEntityCount", &QualityManager::GetClotheEntityCount);
    t.Method("GetClotheEntityHighCollisionCount", &QualityManager::GetClotheEntityHighCollisionCount);
    t.Method("GetClothEnablePreUpdateSimulation", &QualityManager::GetClothEnablePreUpdateSimulation);
    t.Method("GetClothEnableGroundCollision", &QualityManager::GetClothEnableGroundCollision);
    t.Method("GetRopeQualityLevel", &QualityManager::GetRopeQualityLevel);
    t.Method("GetSkinQualityByLodLevel", &QualityManager::GetSkinQualityByLodLevel);
    t.Method("GetDynamicSkipFrameByLodLevel", &QualityManager::GetDynamicSkipFrameByLodLevel);
    t.Method("GetClothEnableVirtualParticle", &QualityManager::GetClothEnableVirtualParticle);
    t.Method("GetClothEnableContinueCollision", &QualityManager::GetClothEnableContinueCollision);
    t.Method("GetClothSolverFrequency", &QualityManager::GetClothSolverFrequency);
    t.Method("GetClothSolverFrequencyInUI", &QualityManager::GetClothSolverFrequencyInUI);
}

}
