/*
 * Lists the members of CombatEntity that can be reached by name. Describe gives the type its name,
 * base, constructor and one field, then hands the same builder to one helper for each topic. A
 * name is bound either to a method of the entity or, with Through, directly to its model view,
 * animator view, shader view or effect generator. Callers know the strings only, so a C++ method
 * can be renamed freely while a changed string breaks them. The static object at the end sets the
 * registration off.
 */
#include "entities/combat/combat_entity.h"

#include "character/animation/view/animator_view.h"
#include "character/model/model_view.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "host/scene/game_object.h"

namespace Draxen::Entites
{

using Game::AnimatorView;
using Game::EffectGenerator;
using Game::ModelView;
using Game::ShaderView;

// These four are template arguments of Through and so must be constants. The members belong to
// Entity, but a pointer to a base's member converts to one of the derived class, which gives the
// type that the CombatEntity builder works with. This one points to a data member, the other three
// to methods.
static constexpr Ref<ModelView> CombatEntity::* model = &Entity::modelView;
static constexpr Ref<AnimatorView> (CombatEntity::*animator)() const = &Entity::animatorView;
static constexpr Ref<ShaderView> (CombatEntity::*shaders)() const = &Entity::shaderView;
// Returns a Held where the others return a Ref, so Through has to cope with both kinds of handle.
static constexpr Held<EffectGenerator> (CombatEntity::*effects)() const = &Entity::GetEffectGenerator;

/// The state's hash, its normalized time and the speed; nil without a skill layer.
static std::optional<std::vector<Value>> SkillAnimStateOf(CombatEntity& entity)
{
    const auto view = entity.animatorView();
    // A missing view and a view without skill state end in the same empty result, so the caller
    // has one case to test.
    const auto info = view ? view->GetSkillAnimStateInfo() : std::nullopt;
    if (!info) return std::nullopt;
    // The list carries no names; callers can tell the values apart only by their position, so a
    // new one belongs at the end.
    return std::vector{Value::Of(info->stateHash), Value::Of(info->normalizedTime), Value::Of(info->speed)};
}

// A plain member pointer is enough as long as the method has one overload. If a second is added to
// CombatEntity, the line here becomes ambiguous and needs Overload, as in DescribeWeapons.
static void DescribeStates(TypeBuilder<CombatEntity>& t)
{
    t.Method("OnEnterCombat", &CombatEntity::OnEnterCombat);
    t.Method("OnLeaveCombat", &CombatEntity::OnLeaveCombat);
    t.Method("ForceQuitCombat", &CombatEntity::ForceQuitCombat);
    t.Method("EnterEngage", &CombatEntity::EnterEngage);
    t.Method("QuitEngage", &CombatEntity::QuitEngage);
    t.Method("UpdateEntityDeadState", &CombatEntity::UpdateEntityDeadState);
    t.Method("UpdateEntitySwimState", &CombatEntity::UpdateEntitySwimState);
    t.Method("ChangeFloatingState", &CombatEntity::ChangeFloatingState);
    t.Method("ChangeFlyCombatState", &CombatEntity::ChangeFlyCombatState);
    t.Method("ChangeDivingCombatState", &CombatEntity::ChangeDivingCombatState);
}

static void DescribeWeapons(TypeBuilder<CombatEntity>& t)
{
    t.Method("SetWeaponMask", &CombatEntity::SetWeaponMask);
    t.Method("SetWeaponVisible", &CombatEntity::SetWeaponVisible);
    // PlayWeaponAnim has several overloads, and Overload picks the one that takes just a name. The
    // published name differs from the C++ one, so a search for either has to look here.
    t.Method("PlayWeaponSkillAnim", Through<animator, Overload<void(std::string_view)>(&AnimatorView::PlayWeaponAnim)>());
    t.Method("PlayWeaponFullAnim", &CombatEntity::PlayWeaponFullAnim);
    t.Method("SetWeaponFullAnim", &CombatEntity::SetWeaponFullAnim);
    t.Method("RestoreSecondWeaponPosition", Through<model, &ModelView::RestoreSecondWeaponPosition>());
    t.Method("GetSecondaryWeaponPos", &CombatEntity::GetSecondaryWeaponPos);
}

// Some calls go straight to the animator view, others through the entity. The entity's version is
// needed wherever it does more than forward, so check its body before replacing it with Through.
static void DescribeOuterActions(TypeBuilder<CombatEntity>& t)
{
    t.Method("SetOuterActionFade", Through<animator, &AnimatorView::SetOuterActionFade>());
    t.Method("PlayOuterAction", Through<animator, &AnimatorView::PlayOuterAction>());
    t.Method("PlayOuterAnimationClip", Through<animator, &AnimatorView::PlayOuterAnimationClip>());
    t.Method("PlayOuterActions", Through<animator, &AnimatorView::PlayOuterActions>());
    t.Method("StopOuterAction", &CombatEntity::StopOuterAction);
    // Bound to the entity because its pause, resume and frame jump also reach the add-on's
    // controller. Bound to the view, they would stop the body and let the add-on run on.
    t.Method("PauseAnim", &CombatEntity::PauseAnim);
    t.Method("ResumeAnim", &CombatEntity::ResumeAnim);
    t.Method("ResumeAnimAndJump", Through<animator, &AnimatorView::ResumeAnimAndJump>());
    t.Method("JumpOuterFrame", &CombatEntity::JumpOuterFrame);
    t.Method("JumpOuterTime", Through<animator, &AnimatorView::JumpOuterTime>());
    // The entity's getters answer without a view too: -1 for the status, the frame and the time, 1
    // for the speed.
    t.Method("GetOutClipStatus", &CombatEntity::GetOutClipStatus);
    t.Method("GetOuterAnimSpeed", &CombatEntity::GetOuterAnimSpeed);
    t.Method("GetOuterAnimName", Through<animator, &AnimatorView::GetOuterAnimName>());
    t.Method("GetOuterFrame", &CombatEntity::GetOuterFrame);
    t.Method("GetOuterTime", &CombatEntity::GetOuterTime);
}

static void DescribeSkills(TypeBuilder<CombatEntity>& t)
{
    t.Method("EnterSkillState", &CombatEntity::EnterSkillState);
    t.Method("PlaySkillAnim", &CombatEntity::PlaySkillAnim);
    t.Method("PlaySkillMaskAnim", &CombatEntity::PlaySkillMaskAnim);
    t.Method("StartMaskMove", &CombatEntity::StartMaskMove);
    t.Method("StopMaskMove", &CombatEntity::StopMaskMove);
    t.Method("StopSkillMaskTime", &CombatEntity::StopSkillMaskTime);
    // A lambda adapts the free function above, since the entity has no such method. Lookups go by
    // the string, so its spelling has to stay.
    t.Method("GetSkillAnimStarteInfo", [](CombatEntity& entity) { return SkillAnimStateOf(entity); });
    t.Method("SetSkillAnimationInFixedTime", Through<animator, &AnimatorView::SetSkillAnimationInFixedTime>());
    t.Method("InitSkillYDir", &CombatEntity::InitSkillYDir);
    // Three calls with different reach: this one goes to the animator view, ChangeAnimSpeed goes
    // there by way of the entity, and ChangeSkillSpeed takes the running effects along.
    // RestoreSkillSpeed undoes the last for both.
    t.Method("SetAnimSpeed", Through<animator, &AnimatorView::SetAnimSpeed>());
    t.Method("ChangeAnimSpeed", &CombatEntity::ChangeAnimSpeed);
    t.Method("ChangeSkillSpeed", &CombatEntity::ChangeSkillSpeed);
    t.Method("RestoreSkillSpeed", &CombatEntity::RestoreSkillSpeed);
    t.Method("FrameFreeze", &CombatEntity::FrameFreeze);
    t.Method("StartFrameFreeze", &CombatEntity::StartFrameFreeze);
    t.Method("StopFrameFreeze", &CombatEntity::StopFrameFreeze);
    t.Method("GetBonePos", &CombatEntity::GetBonePos);
    t.Method("GetHitHeight", &CombatEntity::GetHitHeight);
    t.Method("GetLocalToWorldOffset", &CombatEntity::GetLocalToWorldOffset);
    t.Method("GetClientForward", &CombatEntity::GetClientForward);
    t.Method("GetEmptyCastPos", &CombatEntity::GetEmptyCastPos);
    t.Method("GetMoveSkillPos", &CombatEntity::GetMoveSkillPos);
    t.Method("GetInstantMoveSkillPos", &CombatEntity::GetInstantMoveSkillPos);
}

static void DescribeModel(TypeBuilder<CombatEntity>& t)
{
    t.Method("SetModelVisible", &CombatEntity::SetModelVisible);
    t.Method("SetGPUSkinning", &CombatEntity::SetGPUSkinning);
    t.Method("SetAnimDebug", &CombatEntity::SetAnimDebug);
    t.Method("ChangeAnimator", &CombatEntity::ChangeAnimator);
    t.Method("ResetReplaceClipInfo", &CombatEntity::ResetReplaceClipInfo);
    // Two overloads share one published name. They differ in the number of arguments, two against
    // three, which is how a call can be matched to the right one.
    t.Method("PlayUFX", Through<shaders, Overload<void(std::string_view, int)>(&ShaderView::PlayUfx)>());
    t.Method("PlayUFX", Through<shaders, Overload<void(std::string_view, float, int)>(&ShaderView::PlayUfx)>());
    t.Method("StartMatAnim", Through<effects, &EffectGenerator::StartMatAnim>());
    // Goes through the entity, which creates the effect view if there is none and supplies the
    // shader view, neither of which the caller could pass.
    t.Method("AddMatAndAnim", &CombatEntity::AddMatAndAnim);
    t.Method("RemoveMatAndAnim", &CombatEntity::RemoveMatAndAnim);
    t.Method("AddExtraMat", &CombatEntity::AddExtraMat);
    t.Method("RemoveExtraMat", &CombatEntity::RemoveExtraMat);
}

static void DescribeLocomotion(TypeBuilder<CombatEntity>& t)
{
    t.Method("StartMoveAnim", &CombatEntity::StartMoveAnim);
    t.Method("ChangeFlyShow", &CombatEntity::ChangeFlyShow);
    t.Method("SetDoubleFly", &CombatEntity::SetDoubleFly);
    t.Method("PlayRideFlyAnim", Through<model, &ModelView::PlayRideFlyAnim>());
    // The vehicle calls from here to LuaStopVehicleOuterAnim, the readiness check included, take a
    // vehicle type: 0 means the horse's animator and any other number the wing's. Without a model
    // they do nothing or return false.
    t.Method("LuaSetVehicleTrigger", &CombatEntity::LuaSetVehicleTrigger);
    t.Method("LuaSetVehicleFloat", &CombatEntity::LuaSetVehicleFloat);
    t.Method("LuaSetVehicleInteger", &CombatEntity::LuaSetVehicleInteger);
    t.Method("LuaSetVehicleBool", &CombatEntity::LuaSetVehicleBool);
    t.Method("LuaPlayVehcleAnim", &CombatEntity::LuaPlayVehcleAnim);
    t.Method("CheckVehicleAnimControllerReady", &CombatEntity::CheckVehicleAnimControllerReady);
    t.Method("LuaPlayVehicleOuterAnim", &CombatEntity::LuaPlayVehicleOuterAnim);
    t.Method("LuaStopVehicleOuterAnim", &CombatEntity::LuaStopVehicleOuterAnim);
    t.Method("SetFlySound", &CombatEntity::SetFlySound);
    t.Method("LoadStaticVehicle", &CombatEntity::LoadStaticVehicle);
    t.Method("UnloadStaticVehicle", &CombatEntity::UnloadStaticVehicle);
}

static void DescribePartners(TypeBuilder<CombatEntity>& t)
{
    // Start and stop belong together here and for the bites: the start changes the state of the
    // partner, or hides a body, and only the stop gives it back.
    t.Method("StartDoubleInteractiveAction", &CombatEntity::StartDoubleInteractiveAction);
    t.Method("StopDoubleInteractiveAction", &CombatEntity::StopDoubleInteractiveAction);
    t.Method("ResetToAnimPos", &CombatEntity::ResetToAnimPos);
    t.Method("SkipInteractiveAddonStart", &CombatEntity::SkipInteractiveAddonStart);
    t.Method("PlayInteractiveAddonEnding", &CombatEntity::PlayInteractiveAddonEnding);
    t.Method("SetInteractiveAddonInt", &CombatEntity::SetInteractiveAddonInt);
    t.Method("PlayInteractiveAddonOuterClip", &CombatEntity::PlayInteractiveAddonOuterClip);
    t.Method("StartBitten", &CombatEntity::StartBitten);
    t.Method("StopBitten", &CombatEntity::StopBitten);
}

// The helpers may run in any order, as no name occurs in two of them; the one name used twice,
// PlayUFX, stays within DescribeModel.
void CombatEntity::Describe(TypeBuilder<CombatEntity>& t)
{
    t.Name("Draxen.Entites.CombatEntity").Base<MovableEntity>();
    t.Constructor<GameObject*>();
    // The only data member published directly. A write to it runs no code of the entity, so a
    // field that needs a reaction should get a method instead.
    t.Field("isSpeIdle", &CombatEntity::isSpeIdle);
    DescribeStates(t);
    DescribeWeapons(t);
    DescribeOuterActions(t);
    DescribeSkills(t);
    DescribeModel(t);
    DescribeLocomotion(t);
    DescribePartners(t);
}

// Nothing refers to this object by name; it exists for its constructor, which runs during static
// initialization. Code that may run that early can't count on the type being registered yet.
static const Registered<CombatEntity> registered;

}
