/*
 * Registers members of `Entity` by name, so that code holding only a name can reach them.
 * `Entity::Describe` sets the type name and base, then hands one builder to six helpers, split by
 * theme. An entry binds either to `Entity` itself or, by `Through`, to a method of a component
 * reached from the entity. The strings are the outward contract: they do not follow when a C++
 * member is renamed, and changing one changes the name that callers must use.
 */
#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "entities/entity.h"
#include "host/object/describe.h"
#include "host/object/through.h"

namespace Draxen::Entites
{

using Game::AnimatorView;
using Game::EffectGenerator;
using Game::ModelView;
using Game::ShaderView;
using Game::SkeletonView;

// These are the routes given to `Through`: each says how to get from an entity to the component
// that owns a method. The route has to lead to the class whose member is bound with it, so `model`
// goes with `ModelView` members and `skeleton` with `SkeletonView` members.
static constexpr auto model = &Entity::modelView;
static constexpr auto animator = &Entity::animatorView;
static constexpr auto shaders = &Entity::shaderView;
static constexpr auto skeleton = &Entity::skeletonView;
// The entity holds only an id for its generator; this route asks the effect manager for the
// object, and gives null when there is no manager.
static constexpr auto effects = &Entity::GetEffectGenerator;

static void DescribeLife(TypeBuilder<Entity>& t)
{
    // A property rather than a plain field, so that assigning the name runs `SetName`.
    t.Property("name", &Entity::name, &Entity::SetName);
    // The null setter leaves `isPlayer` without a way to assign it under this name.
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
    // Registered with write access. To read the place, use `GetPositionVec4`, which prefers the
    // live transform and returns `serverPos` only when there is no agent.
    t.Field<Access::Write>("serverPos", &Entity::serverPos);
    // Two forms share one name: a position with a quaternion, or a `Vector4` whose `w` is the yaw
    // in degrees. The address of an overloaded member function is ambiguous by itself, so
    // `Overload` names the signature wanted.
    t.Method("SetAgentPositionAndRotation", Overload<void(Vector3, const Quaternion&)>(&Entity::SetAgentPositionAndRotation));
    t.Method("SetAgentPositionAndRotation", Overload<void(const Vector4&)>(&Entity::SetAgentPositionAndRotation));
    t.Method("SetAgentPos", &Entity::SetAgentPos);
    t.Method("SetAgentRotation", &Entity::SetAgentRotation);
    // The single float is a yaw and is passed on as (0, yaw, 0), so 90 also clears pitch and roll.
    // The `Vector3` form sets all three angles.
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
    // `Through` binds straight to the `ModelView` method, so `Entity` needs no forwarding method
    // of its own. Entries bound to `&Entity::` members run the entity's code instead; keep that
    // difference in mind before turning one kind into the other.
    t.Method("CheckAniLoaded", Through<model, &ModelView::CheckAniLoaded>());
    t.Method("CheckInnerAniLoaded", Through<model, &ModelView::CheckInnerAniLoaded>());
    t.Method("SetModelVisible", &Entity::SetModelVisible);
    // Registered with read access, so the flag can be queried here but is not assigned under this
    // name.
    t.Field<Access::Read>("isModelVisible", &Entity::isModelVisible);
    // The spelling `Se` is part of the registered name and matches the C++ member. Altering the
    // string alone would break lookups by the present name.
    t.Method("SeModelVisibleIgnoreBlock", &Entity::SeModelVisibleIgnoreBlock);
    t.Method("ChangeRideFly", &Entity::ChangeRideFly);
    t.Method("SetRideFlyVisible", Through<model, &ModelView::SetRideFlyVisible>());
    t.Method("ChangeVehicle", &Entity::ChangeVehicle);
    t.Method("ChangeAddon", &Entity::ChangeAddon);
    t.Method("ChangeAddonState", Through<model, &ModelView::ChangeAddonState>());
    t.Method("ChangeAddonVisible", Through<model, &ModelView::ChangeAddonVisible>());
    t.Method("GetAddonTrans", Through<model, &ModelView::GetAddonTrans>());
    t.Method("ChangeDecorationVisible", Through<model, &ModelView::ChangeDecorationVisible>());
    t.Method("ResetDecorationSetting", &Entity::ResetDecorationSetting);
    t.Method("SetWeaponVisible", &Entity::SetWeaponVisible);
    t.Method("SetWeaponMask", &Entity::SetWeaponMask);
    t.Method("ChangeWeaponState", &Entity::ChangeWeaponState);
    t.Method("SetSecondaryWeaponAttachStatus", Through<model, &ModelView::SetSecondaryWeaponAttachStatus>());
    t.Method("InitHandIK", Through<model, &ModelView::InitHandIK>());
    t.Method("SetHandIKBendMode", Through<model, &ModelView::SetHandIKBendMode>());
    // The target can be given as a transform or as a position with a rotation; both forms end in a
    // bool. `Overload` sits inside `Through` here, because it is the component's method that is
    // overloaded.
    t.Method("SetHandIKTarget", Through<model, Overload<void(Transform*, bool)>(&ModelView::SetHandIKTarget)>());
    t.Method("SetHandIKTarget", Through<model, Overload<void(Vector3, const Quaternion&, bool)>(&ModelView::SetHandIKTarget)>());
    t.Method("SetHandIKWeight", Through<model, &ModelView::SetHandIKWeight>());
    // Bone scaling belongs to the skeleton view, hence the change of route within the model group.
    t.Method("AddBoneScaleInfo", Through<skeleton, &SkeletonView::AddBoneScaleInfo>());
    t.Method("RemoveBoneScaleInfo", Through<skeleton, &SkeletonView::RemoveBoneScaleInfo>());
}

static void DescribeRendering(TypeBuilder<Entity>& t)
{
    t.Field("notHideByCamera", &Entity::notHideByCamera);
    // Assignment goes through `SetIsRayTracingTarget`, while `notHideByCamera` above is bound as a
    // bare field and has no setter to run.
    t.Property("isRayTracingTarget", &Entity::isRayTracingTarget, &Entity::SetIsRayTracingTarget);
    t.Method("SetShadowCastingOn", &Entity::SetShadowCastingOn);
    t.Method("IsShadowCastingOn", Through<shaders, &ShaderView::IsShadowCastingOn>());
    // The registered name differs from the C++ one, `SetReciveShadowActive`; search for both when
    // tracing a call.
    t.Method("SetReceiveShadow", Through<shaders, &ShaderView::SetReciveShadowActive>());
    t.Method("SetForceRealTimeShadow", &Entity::SetForceRealTimeShadow);
    t.Method("OpenSelfShadowCaster", &Entity::OpenSelfShadowCaster);
    t.Method("CloseSelfShadowCaster", &Entity::CloseSelfShadowCaster);
    // Only the signatures spelled out here are registered for the glow methods. Another overload
    // in `ShaderView` would need an entry of its own.
    t.Method("PlayGlow", Through<shaders, Overload<void(std::string_view, int)>(&ShaderView::PlayGlow)>());
    t.Method("StopGlow", Through<shaders, Overload<void(int)>(&ShaderView::StopGlow)>());
    t.Method("HighLightModel", Through<shaders, &ShaderView::HighLightModel>());
    t.Method("SetDarkWorldAffectedEntity", &Entity::SetDarkWorldAffectedEntity);
    t.Method("RestoreDarkWorldAffectedEntity", &Entity::RestoreDarkWorldAffectedEntity);
    // One name covers a form without arguments and a form that takes a colour.
    t.Method("ChangerModeToGhost", Overload<void()>(&Entity::ChangerModeToGhost));
    t.Method("ChangerModeToGhost", Overload<void(const Color&)>(&Entity::ChangerModeToGhost));
    t.Method("ChangerModeToGhostColors", &Entity::ChangerModeToGhostColors);
    t.Method("ClearGhost", &Entity::ClearGhost);
    t.Method("ChangerModeAlphaToOne", &Entity::ChangerModeAlphaToOne);
    t.Method("ChangerModeAlphaToZero", &Entity::ChangerModeAlphaToZero);
    // The timed variants have names of their own, so they need no `Overload`.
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
    // Registers the form that takes an animation name. The form taking a hash has no entry under
    // this name and is left to C++ callers.
    t.Method("PlayAnimation", Overload<void(std::string_view, int, float)>(&Entity::PlayAnimation));
    // Unlike the entry above, this one expects the integer hash of the animation, not its name.
    t.Method("ForcePlayAnimation", &Entity::ForcePlayAnimation);
    t.Method("SetForbidAnim", &Entity::SetForbidAnim);
    // Each of these four parameter setters also has a hash form in C++; the entries pick the form
    // that takes the parameter's name.
    t.Method("SetAnimatorTrigger", Overload<void(std::string_view, bool)>(&Entity::SetAnimatorTrigger));
    t.Method("SetAnimatorBool", Overload<void(std::string_view, bool)>(&Entity::SetAnimatorBool));
    t.Method("SetAnimatorFloat", Overload<void(std::string_view, float)>(&Entity::SetAnimatorFloat));
    t.Method("SetAnimatorInt", Overload<void(std::string_view, int)>(&Entity::SetAnimatorInt));
    t.Method("SetAnimatorSkipFrameMode", &Entity::SetAnimatorSkipFrameMode);
    t.Method("GetClipNameByState", Through<animator, &AnimatorView::GetClipNameByState>());
    t.Method("GetOutClipTotalFrame", Through<animator, &AnimatorView::GetOutClipTotalFrame>());
    // Bound to `Entity` and not to the view, because the entity's method supplies the answer 1
    // when there is no animator view.
    t.Method("GetOutClipFrame", &Entity::GetOutClipFrame);
    t.Method("SetAniEventEnablePlayAudio", &Entity::SetAniEventEnablePlayAudio);
    t.Method("InitAnimAudio", &Entity::InitAnimAudio);
}

static void DescribeEffects(TypeBuilder<Entity>& t)
{
    t.Field<Access::Write>("actionEffectLoaded", &Entity::actionEffectLoaded);
    // Lets a caller find out beforehand whether effect calls have a generator to go to; without
    // one, `PlayEffect` returns 0 and the stop calls do nothing.
    t.Method("IsEffectGeneratorAvailable", &Entity::IsEffectGeneratorAvailable);
    t.Method("PlayEffect", &Entity::PlayEffect);
    t.Method("StopEffect", &Entity::StopEffect);
    t.Method("StopEffectById", &Entity::StopEffectById);
    t.Method("DropEffect", Through<effects, &EffectGenerator::DropEffect>());
    t.Method("DropEffectById", Through<effects, &EffectGenerator::DropEffectById>());
    t.Method("HasEffect", Through<effects, &EffectGenerator::HasEffect>());
    // The name says effect, but the method bound is `GetEffectTransform`.
    t.Method("GetEffect", Through<effects, &EffectGenerator::GetEffectTransform>());
    // Kept on `Entity`, whose method answers with an empty optional when there is no generator.
    t.Method("GetAllEffectsByKey", &Entity::GetAllEffectsByKey);
    t.Method("GetSpecialEffectByType", Through<effects, &EffectGenerator::GetSpecialEffectByType>());
    t.Method("SetSpecialEffectDynamicMask", Through<effects, &EffectGenerator::SetSpecialEffectDynamicMask>());
    // Another pair of differing names: `GradientEffectById` leads to `SetGradientTime`.
    t.Method("GradientEffectById", Through<effects, &EffectGenerator::SetGradientTime>());
    t.Method("SetEffectSpeedById", Through<effects, &EffectGenerator::SetEffectSpeedById>());
    t.Method("PauseAllEffect", &Entity::PauseAllEffect);
    t.Method("ShowEffect", &Entity::ShowEffect);
    t.Method("HideEffect", &Entity::HideEffect);
    t.Method("PlayEffectAnim", &Entity::PlayEffectAnim);
    t.Method("InitSkillYDir", &Entity::InitSkillYDir);
}

void Entity::Describe(TypeBuilder<Entity>& t)
{
    // `id` is not repeated in the helpers, since the description of `EntityBase` registers it.
    t.Name("Draxen.Entites.Entity").Base<EntityBase>();
    DescribeLife(t);
    DescribePlace(t);
    DescribeModel(t);
    DescribeRendering(t);
    DescribeAnimation(t);
    DescribeEffects(t);
}

// Constructed during static initialisation, so no explicit call is needed here. The order relative
// to such objects in other source files is not fixed, so `Describe` should not rely on them.
static const Registered<Entity> registered;

}
