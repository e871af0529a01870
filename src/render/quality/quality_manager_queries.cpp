#include "app/app_facade.h"
#include "host/object/describe.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Quality
{

static constexpr int FallbackClothFrequency = 200;

/// Small cloths get the highest frequency, large ones the lowest.
static int SolverFrequency(const SetCharacterAnim& anim, uint32_t particles, int highest, int lowest)
{
    const float few = static_cast<float>(anim.clothSolverMinPartcileCount);
    const float many = static_cast<float>(anim.clothSolverMaxPartcileCount);
    if (few == many) return highest;
    const float size = (Mathx::Clamp(static_cast<float>(particles), few, many) - few) / (many - few);
    return Mathx::ToInt(Mathx::Lerp(static_cast<float>(highest), static_cast<float>(lowest), size));
}

bool QualityManager::CheckResolutionLevel(ResolutionLevel level) const
{
    return level == settings().resolutionScreen.resolution;
}

bool QualityManager::GetIfUVnoiseOn()
{
    const Ref<QualityManager> manager = AppFacade::qualityManager;
    return manager && manager->current && manager->current->postProcess.uvnoiseLevel != UVNoiseQualityLevel::None;
}

bool QualityManager::GetIfClearColorOn()
{
    const Ref<QualityManager> manager = AppFacade::qualityManager;
    return manager && manager->current && manager->current->postProcess.clearcolorLevel != ClearColorQualityLevel::NoClear;
}

EffectLevelLimit QualityManager::GetMainPlayerEffectLevelLimit() const
{
    return current ? current->charMeshTex.mainPlayerEffectLevelLimit : EffectLevelLimit::LOD0_LOD1;
}

EffectLevelLimit QualityManager::GetMainPlayerEffectMaterialLimit() const
{
    return current ? current->charMeshTex.mainPlayerEffectMaterialLimit : EffectLevelLimit::LOD0_LOD1;
}

bool QualityManager::GetUIAvatarHDHairEnable() const
{
    return current ? current->charMeshTex.UIAvatarHDHair : false;
}

bool QualityManager::GetZOVICloseCameraEnable() const
{
    return current ? current->charMeshTex.zoviCloseCamera : false;
}

bool QualityManager::GetZOVIHighQualityCollision() const
{
    return current ? current->charMeshTex.zoviHighQualityCollision : false;
}

float QualityManager::GetShadowMapDecalMaxSoftness() const
{
    return current ? current->resolutionShadow.shadowMapDecalMaxSoftness : 0.002f;
}

float QualityManager::GetShadowMapDecalMinSoftness() const
{
    return current ? current->resolutionShadow.shadowMapDecalMinSoftness : 0.002f;
}

float QualityManager::GetShadowMapDecalLengthMul() const
{
    return current ? current->resolutionShadow.shadowMapDecalLengthMul : 3;
}

float QualityManager::GetShadowMapDecalLengthOtherMul() const
{
    return GetShadowMapDecalLengthMul();
}

CharacterSoftShadowLevel QualityManager::GetShadowMapDecalSoftShadowLevel() const
{
    return current ? current->resolutionShadow.shadowMapDecalSoftShadowLevel : CharacterSoftShadowLevel::SAMPLE_4;
}

LowShadowQuality QualityManager::GetLowShadowQuality() const
{
    return current ? current->resolutionShadow.lowShadowQuality : LowShadowQuality::PLANE;
}

bool QualityManager::GetUseShadowMapDecalPlane() const
{
    return current ? current->resolutionShadow.useShadowMapDecalPlane : false;
}

int QualityManager::GetEntityShadowLimit() const
{
    return current ? current->resolutionShadow.shadowCastingOnEntityLimit : 0;
}

bool QualityManager::GetEnableCharacterExtraShadow() const
{
    return current && current->resolutionShadow.characterShadowQuality == CharacterShadowQualityLevel::EXTRA_MAP &&
           GetCharacterExtraShadowResolution() != ShadowQualityLevel::LEVEL_6_NO;
}

ShadowQualityLevel QualityManager::GetCharacterExtraShadowResolution() const
{
    return current ? current->resolutionShadow.extraShadowMapResolution : ShadowQualityLevel::LEVEL_6_NO;
}

ShadowQualityLevel QualityManager::GetZOVIShadowResolution() const
{
    return current ? current->resolutionShadow.zoviShadowResolution : ShadowQualityLevel::LEVEL_2_1024;
}

CharacterSoftShadowLevel QualityManager::GetCloseSoftShadowLevel() const
{
    return current ? current->resolutionShadow.closeSoftShadowLevel : CharacterSoftShadowLevel::SAMPLE_8;
}

CharacterSoftShadowLevel QualityManager::GetFarSoftShadowLevel() const
{
    return current ? current->resolutionShadow.farSoftShadowLevel : CharacterSoftShadowLevel::SAMPLE_8;
}

int QualityManager::GetShowModePointLightCount() const
{
    return current ? current->sceneMat.showModeLightCount : 0;
}

int QualityManager::GetNativePointLightCount() const
{
    return current ? current->sceneMat.pixelLightCount : 0;
}

bool QualityManager::HideSmallGameObject() const
{
    return current ? current->sceneCount.runHideSmall : false;
}

float QualityManager::HideSmallGameObjectDistance() const
{
    return HideSmallGameObject() ? current->sceneCount.hideSmallDistance : 0;
}

bool QualityManager::LowDeviceMode() const
{
    return current ? current->effect.lowDeviceMode : false;
}

int QualityManager::GetMaxSoundEffectCount() const
{
    return current ? current->other.maxSoundEffectCount : 30;
}

int QualityManager::GetMaxAttachedSoundEffectCount() const
{
    return current ? current->other.maxAttachedSoundCount : 10;
}

bool QualityManager::GetIsOpenFootIK() const
{
    return settings().charAnim.isOpenFootIK;
}

QuadIKLevel QualityManager::GetQuadIKLevel() const
{
    return current ? current->charAnim.quadIKLevel : QuadIKLevel::TWO_IK;
}

int QualityManager::GetQuadIKNum() const
{
    return current ? current->charAnim.quadIKNum : 1;
}

bool QualityManager::GetAnimatorSkipFrameEnableLerp() const
{
    return !current || current->charAnim.animatorLodLevel == AnimatorLodLevel::SkipFrameAndLerp;
}

DynamicBoneQualityLevel QualityManager::GetDynamicBoneQualityLevel() const
{
    return current ? current->charAnim.dynamicBoneQuality : DynamicBoneQualityLevel::LEVEL_1_ONLY_LOD0;
}

int QualityManager::GetEntityDynamicBoneCount() const
{
    return current ? current->charAnim.dynamicBoneEntityCount : 5;
}

int QualityManager::GetClotheEntityCount() const
{
    return current ? current->charAnim.clothEntityCount : 5;
}

int QualityManager::GetClotheEntityHighCollisionCount() const
{
    return current ? current->charAnim.dynamicBoneHighCollisionEntityCount : 0;
}

bool QualityManager::GetClothEnablePreUpdateSimulation() const
{
    return current ? current->charAnim.clothUsePreUpdateSimulation : false;
}

bool QualityManager::GetClothEnableGroundCollision() const
{
    return current ? current->charAnim.clothEnableGroundCollision : false;
}

PhysicRopeQualityLevel QualityManager::GetRopeQualityLevel() const
{
    return current ? current->charAnim.ropeQuality : PhysicRopeQualityLevel::LEVEL_0_Low;
}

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

int QualityManager::GetDynamicSkipFrameByLodLevel(LODLevel lod) const
{
    if (!current) return 1;
    switch (lod) {
        case LODLevel::LODLevel1: return current->charAnim.dynamicBoneLOD1SkipFrame;
        case LODLevel::LODLevel2: return current->charAnim.dynamicBoneLOD2SkipFrame;
        default: return current->charAnim.dynamicBoneLOD0SkipFrame;
    }
}

bool QualityManager::GetClothEnableVirtualParticle(uint32_t particles) const
{
    return current && std::cmp_less(particles, current->charAnim.clothUseVirtualParticleCount);
}

bool QualityManager::GetClothEnableContinueCollision(uint32_t particles) const
{
    return current && std::cmp_less(particles, current->charAnim.clothEnableContinueCollisionCount);
}

int QualityManager::GetClothSolverFrequency(uint32_t particles) const
{
    if (!current) return FallbackClothFrequency;
    const SetCharacterAnim& anim = current->charAnim;
    return SolverFrequency(anim, particles, anim.clothSolverMaxFrequency, anim.clothSolverMinFrequency);
}

int QualityManager::GetClothSolverFrequencyInUI(uint32_t particles) const
{
    if (!current) return FallbackClothFrequency;
    const SetCharacterAnim& anim = current->charAnim;
    return SolverFrequency(anim, particles, anim.clothSolverMaxFrequencyInUI, anim.clothSolverMinFrequencyInUI);
}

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
