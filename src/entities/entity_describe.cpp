#include "entities/entity.h"
#include "host/object/describe.h"

namespace Draxen::Entites
{

static void DescribeLife(TypeBuilder<Entity>& t)
{
    t.Property("name", &Entity::name, &Entity::SetName);
    t.Property("isPlayer", &Entity::isPlayer, nullptr);
    t.Field("gameObject", &Entity::gameObject);
    t.Field("transform", &Entity::transform);
    t.Method("SetProxy", &Entity::SetProxy);
    t.Method("RegPosAccess", &Entity::RegPosAccess);
    t.Method("SetShareMemArr", &Entity::SetShareMemArr);
    t.Method("SetExtraId", &Entity::SetExtraId);
    t.Method("SetCloneMainPlayer", &Entity::SetCloneMainPlayer);
    t.Method("PreInitialize", &Entity::PreInitialize);
    t.Method("InitializeComponents", &Entity::InitializeComponents);
    t.Method("LoadDefaultResources", &Entity::LoadDefaultResources);
    t.Method("OnDestroyEntity", &Entity::OnDestroyEntity);
}

static void DescribePlace(TypeBuilder<Entity>& t)
{
    t.Field("positionAgent", &Entity::positionAgent);
    t.Field<Access::Write>("serverPos", &Entity::serverPos);
    t.Method("SetAgentPositionAndRotation", Overload<void(Vector3, const Quaternion&)>(&Entity::SetAgentPositionAndRotation));
    t.Method("SetAgentPositionAndRotation", Overload<void(const Vector4&)>(&Entity::SetAgentPositionAndRotation));
    t.Method("SetAgentPos", &Entity::SetAgentPos);
    t.Method("SetAgentRotation", &Entity::SetAgentRotation);
    t.Method("SetAgentEulerAngles", Overload<void(float)>(&Entity::SetAgentEulerAngles));
    t.Method("SetAgentEulerAngles", Overload<void(Vector3)>(&Entity::SetAgentEulerAngles));
    t.Method("SetAgentLookAt", &Entity::SetAgentLookAt);
    t.Method("GetPositionVec4", &Entity::GetPositionVec4);
    t.Method("ForceToVoxelPos", &Entity::ForceToVoxelPos);

    t.Method("CreateSphereTrigger", &Entity::CreateSphereTrigger);
    t.Method("CreateCapsuleTrigger", &Entity::CreateCapsuleTrigger);
    t.Method("CreateBoxTrigger", &Entity::CreateBoxTrigger);
    t.Method("CreateMobileTrigger", &Entity::CreateMobileTrigger);
    t.Method("ResizeTriggerRadius", &Entity::ResizeTriggerRadius);

    t.Method("CalculateInRange", &Entity::CalculateInRange);
    t.Method("SetCalLockedCenterByBounds", &Entity::SetCalLockedCenterByBounds);
    t.Method("CheckQuestDiscern", &Entity::CheckQuestDiscern);
    t.Method("GetDistanceToScreenCenter", &Entity::GetDistanceToScreenCenter);
    t.Method("GetEntityBounds", &Entity::GetEntityBounds);
    t.Method("WorldPos2CanvasPosWithCameraOffset", &Entity::WorldPos2CanvasPosWithCameraOffset);
    t.Method("OnWater", &Entity::OnWater);
    t.Method("OnGrass", &Entity::OnGrass);
    t.Method("OnSand", &Entity::OnSand);
    t.Method("OnShoal", &Entity::OnShoal);
    t.Method("InShelter", &Entity::InShelter);
    t.Method("GetVoxelLayerId", &Entity::GetVoxelLayerId);
}

static void DescribeModel(TypeBuilder<Entity>& t)
{
    t.Field("modelView", &Entity::modelView);
    t.Field<Access::Write>("actionSkeletonLoaded", &Entity::actionSkeletonLoaded);
    t.Method("ChangeModel", &Entity::ChangeModel);
    t.Method("CheckAniLoaded", &Entity::CheckAniLoaded);
    t.Method("CheckInnerAniLoaded", &Entity::CheckInnerAniLoaded);
    t.Method("SetModelVisible", &Entity::SetModelVisible);
    t.Method("SeModelVisibleIgnoreBlock", &Entity::SeModelVisibleIgnoreBlock);
    t.Method("ChangeRideFly", &Entity::ChangeRideFly);
    t.Method("SetRideFlyVisible", &Entity::SetRideFlyVisible);
    t.Method("ChangeVehicle", &Entity::ChangeVehicle);
    t.Method("ChangeAddon", &Entity::ChangeAddon);
    t.Method("ChangeAddonState", &Entity::ChangeAddonState);
    t.Method("ChangeAddonVisible", &Entity::ChangeAddonVisible);
    t.Method("GetAddonTrans", &Entity::GetAddonTrans);
    t.Method("ChangeDecorationVisible", &Entity::ChangeDecorationVisible);
    t.Method("ResetDecorationSetting", &Entity::ResetDecorationSetting);
    t.Method("SetWeaponVisible", &Entity::SetWeaponVisible);
    t.Method("SetWeaponMask", &Entity::SetWeaponMask);
    t.Method("ChangeWeaponState", &Entity::ChangeWeaponState);
    t.Method("SetSecondaryWeaponAttachStatus", &Entity::SetSecondaryWeaponAttachStatus);
    t.Method("InitHandIK", &Entity::InitHandIK);
    t.Method("SetHandIKBendMode", &Entity::SetHandIKBendMode);
    t.Method("SetHandIKTarget", Overload<void(Transform*, bool)>(&Entity::SetHandIKTarget));
    t.Method("SetHandIKTarget", Overload<void(Vector3, const Quaternion&, bool)>(&Entity::SetHandIKTarget));
    t.Method("SetHandIKWeight", &Entity::SetHandIKWeight);
    t.Method("AddBoneScaleInfo", &Entity::AddBoneScaleInfo);
    t.Method("RemoveBoneScaleInfo", &Entity::RemoveBoneScaleInfo);
}

static void DescribeRendering(TypeBuilder<Entity>& t)
{
    t.Field("notHideByCamera", &Entity::notHideByCamera);
    t.Property("isRayTracingTarget", &Entity::isRayTracingTarget, &Entity::SetIsRayTracingTarget);
    t.Method("SetShadowCastingOn", &Entity::SetShadowCastingOn);
    t.Method("IsShadowCastingOn", &Entity::IsShadowCastingOn);
    t.Method("SetReceiveShadow", &Entity::SetReceiveShadow);
    t.Method("SetForceRealTimeShadow", &Entity::SetForceRealTimeShadow);
    t.Method("OpenSelfShadowCaster", &Entity::OpenSelfShadowCaster);
    t.Method("CloseSelfShadowCaster", &Entity::CloseSelfShadowCaster);
    t.Method("PlayGlow", &Entity::PlayGlow);
    t.Method("StopGlow", &Entity::StopGlow);
    t.Method("HighLightModel", &Entity::HighLightModel);
    t.Method("SetDarkWorldAffectedEntity", &Entity::SetDarkWorldAffectedEntity);
    t.Method("RestoreDarkWorldAffectedEntity", &Entity::RestoreDarkWorldAffectedEntity);
    t.Method("ChangerModeToGhost", Overload<void()>(&Entity::ChangerModeToGhost));
    t.Method("ChangerModeToGhost", Overload<void(const Color&)>(&Entity::ChangerModeToGhost));
    t.Method("ChangerModeToGhostColors", &Entity::ChangerModeToGhostColors);
    t.Method("ClearGhost", &Entity::ClearGhost);
    t.Method("ChangerModeAlphaToOne", &Entity::ChangerModeAlphaToOne);
    t.Method("ChangerModeAlphaToZero", &Entity::ChangerModeAlphaToZero);
    t.Method("ChangerModeAlphaToOneWithTime", &Entity::ChangerModeAlphaToOneWithTime);
    t.Method("ChangerModeAlphaToZeroWithTime", &Entity::ChangerModeAlphaToZeroWithTime);
    t.Method("SetModeAlphaImmediately", &Entity::SetModeAlphaImmediately);
    t.Method("EnterOutlineMode", &Entity::EnterOutlineMode);
    t.Method("UpdateOutlineIntensity", &Entity::UpdateOutlineIntensity);
    t.Method("ExitOutlineMode", &Entity::ExitOutlineMode);
    t.Method("SetReplacementMaterial", &Entity::SetReplacementMaterial);
    t.Method("DirectSetMaterial", &Entity::DirectSetMaterial);
    t.Method("RecoverMaterial", &Entity::RecoverMaterial);
    t.Method("DirectReplaceMaterial", &Entity::DirectReplaceMaterial);
    t.Method("RecoverDirectReplaceMaterial", &Entity::RecoverDirectReplaceMaterial);
}

static void DescribeAnimation(TypeBuilder<Entity>& t)
{
    t.Method("PlayAction", &Entity::PlayAction);
    t.Method("CrossFade", &Entity::CrossFade);
    t.Method("PlayAnimation", Overload<void(std::string_view, int, float)>(&Entity::PlayAnimation));
    t.Method("ForcePlayAnimation", &Entity::ForcePlayAnimation);
    t.Method("SetForbidAnim", &Entity::SetForbidAnim);
    t.Method("SetAnimatorTrigger", Overload<void(std::string_view, bool)>(&Entity::SetAnimatorTrigger));
    t.Method("SetAnimatorBool", Overload<void(std::string_view, bool)>(&Entity::SetAnimatorBool));
    t.Method("SetAnimatorFloat", Overload<void(std::string_view, float)>(&Entity::SetAnimatorFloat));
    t.Method("SetAnimatorInt", Overload<void(std::string_view, int)>(&Entity::SetAnimatorInt));
    t.Method("SetAnimatorSkipFrameMode", &Entity::SetAnimatorSkipFrameMode);
    t.Method("GetClipNameByState", &Entity::GetClipNameByState);
    t.Method("GetOutClipTotalFrame", &Entity::GetOutClipTotalFrame);
    t.Method("GetOutClipFrame", &Entity::GetOutClipFrame);
    t.Method("SetAniEventEnablePlayAudio", &Entity::SetAniEventEnablePlayAudio);
    t.Method("InitAnimAudio", &Entity::InitAnimAudio);
}

static void DescribeEffects(TypeBuilder<Entity>& t)
{
    t.Field<Access::Write>("actionEffectLoaded", &Entity::actionEffectLoaded);
    t.Method("IsEffectGeneratorAvailable", &Entity::IsEffectGeneratorAvailable);
    t.Method("PlayEffect", &Entity::PlayEffect);
    t.Method("StopEffect", &Entity::StopEffect);
    t.Method("StopEffectById", &Entity::StopEffectById);
    t.Method("DropEffect", &Entity::DropEffect);
    t.Method("DropEffectById", &Entity::DropEffectById);
    t.Method("HasEffect", &Entity::HasEffect);
    t.Method("GetEffect", &Entity::GetEffect);
    t.Method("GetAllEffectsByKey", &Entity::GetAllEffectsByKey);
    t.Method("GetSpecialEffectByType", &Entity::GetSpecialEffectByType);
    t.Method("SetSpecialEffectDynamicMask", &Entity::SetSpecialEffectDynamicMask);
    t.Method("GradientEffectById", &Entity::GradientEffectById);
    t.Method("SetEffectSpeedById", &Entity::SetEffectSpeedById);
    t.Method("PauseAllEffect", &Entity::PauseAllEffect);
    t.Method("ShowEffect", &Entity::ShowEffect);
    t.Method("HideEffect", &Entity::HideEffect);
    t.Method("PlayEffectAnim", &Entity::PlayEffectAnim);
    t.Method("InitSkillYDir", &Entity::InitSkillYDir);
}

void Entity::Describe(TypeBuilder<Entity>& t)
{
    t.Name("Draxen.Entites.Entity").Base<EntityBase>();
    DescribeLife(t);
    DescribePlace(t);
    DescribeModel(t);
    DescribeRendering(t);
    DescribeAnimation(t);
    DescribeEffects(t);
}

static const Registered<Entity> registered;

}
