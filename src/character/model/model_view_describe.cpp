/*
 * Builds the type description through which ModelView is reached by name: properties, fields,
 * events and methods are bound to strings. Most methods point straight at a ModelView member, some
 * are forwarded with Through to an object the model holds, and three at the end are empty
 * functions. Describe() fills the builder, and the static Registered object below ties the class
 * to its registration. Callers depend on the strings, so renaming a C++ member is harmless to them
 * while changing a string is not.
 */
#include "character/model/model_view.h"

#include "character/animation/view/animator_view.h"
#include "character/face/facial_view.h"
#include "character/model/attachments/addon_model_loader.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/instrument_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "effects/manager/effect_generator.h"
#include "host/object/describe.h"
#include "host/object/through.h"
#include "script/assignable_events.h"

namespace Draxen::Game
{

// Works on member pointers and needs no model instance. The compiler checks that each bound member
// exists, but not the spelling of the string beside it, so a typing error there shows up only when
// a caller looks the name up.
void ModelView::Describe(TypeBuilder<ModelView>& t)
{
    t.Name("Draxen.Game.ModelView").Base<DZBehaviour>();
    // The null in the setter's place leaves this property and the next without a setter; both
    // values come from member functions.
    t.Property("instanceId", &ModelView::instanceId, nullptr);
    t.Property("animatorView", &ModelView::animatorView, nullptr);
    // The three fields without an access argument take the builder's default, unlike the views
    // below, which ask for read access explicitly.
    t.Field("physiqueId", &ModelView::physiqueId);
    t.Field("forceSyncLoad", &ModelView::forceSyncLoad);
    t.Field("isEffectVisible", &ModelView::isEffectVisible);
    // Read access only. For facialView the way to get one is CreateFacialView(), bound further
    // down, which reuses an existing view instead of replacing it.
    t.Field<Access::Read>("skeletonView", &ModelView::skeletonView);
    t.Field<Access::Read>("facialView", &ModelView::facialView);
    t.Field<Access::Read>("dollFollowerView", &ModelView::dollFollowerView);

    t.Attribute(AssignableEvents{});
    t.Event("eventSkeletonLoaded", &ModelView::eventSkeletonLoaded);
    t.Event("eventFinishTask", &ModelView::eventFinishTask);
    t.Event("eventBodyLoaded", &ModelView::eventBodyLoaded);
    t.Event("eventFaceLoaded", &ModelView::eventFaceLoaded);
    t.Event("eventHairLoaded", &ModelView::eventHairLoaded);
    t.Event("eventEyeballLoaded", &ModelView::eventEyeballLoaded);
    t.Event("eventAddonLoaded", &ModelView::eventAddonLoaded);
    // Bound as fields with write access rather than through Event() like the others above, so
    // callers treat these two differently from the rest of the events.
    t.Field<Access::Write>("eventRideFlyModelLoaded", &ModelView::eventRideFlyModelLoaded);
    t.Field<Access::Write>("eventRideFlyModelUpLoaded", &ModelView::eventRideFlyModelUpLoaded);

    t.Method("SetFacialMode", &ModelView::SetFacialMode);
    t.Method("SetUsePhysic", &ModelView::SetUsePhysic);
    t.Method("ChangeModel", &ModelView::ChangeModel);
    // The view info may be null here and in SetSkinColor; both then return without touching the
    // model.
    t.Method("SetHairColor", &ModelView::SetHairColor);
    t.Method("SetSkinColor", &ModelView::SetSkinColor);
    t.Method("GetNPCSkinColor", &ModelView::GetNPCSkinColor);
    t.Method("SetSSSStencilPassEnabled", &ModelView::SetSSSStencilPassEnabled);
    t.Method("SetSSSComponentEnabled", &ModelView::SetSSSComponentEnabled);
    t.Method("ChangeBeardModel", &ModelView::ChangeBeardModel);
    t.Method("ChangeDecorationVisible", &ModelView::ChangeDecorationVisible);
    t.Method("DebugTransParentsDepth", &ModelView::DebugTransParentsDepth);
    // Through pairs a member of the model with a method of the object it holds, so ModelView needs
    // no forwarding method of its own. The arguments are those of the target method, and changing
    // its signature changes what callers must pass.
    t.Method("PlayDecorationAnims", Through<&ModelView::decorationModel, &DecorationModelLoader::PlayDecorationAnims>());
    t.Method("PlayDecorationAnimOnce", Through<&ModelView::decorationModel, &DecorationModelLoader::PlayDecorationAnimOnce>());
    t.Method("RefreshHair", &ModelView::RefreshHair);
    // Callers see no parameters: the colour is inflated inside the method. The same holds for
    // ChangeBodyEffectColor and ChangeAddonFoxColor.
    t.Method("ChangeFoxColor", &ModelView::ChangeFoxColor);
    t.Method("SetFoxEarBlendShapeParam", Through<&ModelView::foxEarModel, &FoxPartModelLoader::SetBlendShapeParam>());
    t.Method("ChangeBodyEffectColor", &ModelView::ChangeBodyEffectColor);
    t.Method("ChangeAddonFoxColor", &ModelView::ChangeAddonFoxColor);
    t.Method("GetDecorationTransform", &ModelView::GetDecorationTransform);
    t.Method("ChangeDecorationHang", &ModelView::ChangeDecorationHang);
    t.Method("GetInstrumentTransform", &ModelView::GetInstrumentTransform);
    t.Method("SetWeaponVisible", &ModelView::SetWeaponVisible);
    t.Method("SetBodyFatSlimType", &ModelView::SetBodyFatSlimType);
    t.Method("CreateFacialConstraintView", &ModelView::CreateFacialConstraintView);
    t.Method("ClearFacialConstrainView", &ModelView::ClearFacialConstrainView);
    t.Method("RebindAnimator", &ModelView::RebindAnimator);
    t.Method("SetFacialAnimationConstraintActive", &ModelView::SetFacialAnimationConstraintActive);
    // The looping flag is a plain bool at this level; PlayGameFacial turns it into a loop offset
    // of 0 or -1 for the facial player.
    t.Method("PlayGameFacial", &ModelView::PlayGameFacial);
    t.Method("StopGameFacial", &ModelView::StopGameFacial);
    // Tells whether the animator has the mouth layer at all. The weight set by SetMouthLayerActive
    // does not change the answer.
    t.Method("HaveMouthLayerActive", &ModelView::HaveMouthLayerActive);
    t.Method("SetMouthLayerActive", &ModelView::SetMouthLayerActive);
    // The first half of this pair is the accessor function animatorView(), not a field, so the
    // animator is looked up when the call is made.
    t.Method("SetLayerWeight", Through<&ModelView::animatorView, &AnimatorView::SetLayerWeight>());
    t.Method("SetFoxAnimation", &ModelView::SetFoxAnimation);
    t.Method("SetAnimSpeed", Through<&ModelView::animatorView, &AnimatorView::SetAnimSpeed>());
    t.Method("CreateFacialView", &ModelView::CreateFacialView);
    t.Method("SetFacialViewTextureCombineSetting",
             Through<&ModelView::facialView, &FacialView::SetFacialTextureCombineSetting>());
    // Returns false when the model has no face renderer yet, so callers should look at the result
    // before relying on the face.
    t.Method("InitFacialView", &ModelView::InitFacialView);
    // The public name differs from the member it runs: SetLodType leads to SetupLod. Search for
    // the string as well as the member when following a call.
    t.Method("SetLodType", &ModelView::SetupLod);
    t.Method("GetLodLevel", &ModelView::GetLodLevel);
    t.Method("IsFaceRendererVisible", &ModelView::IsFaceRendererVisible);
    t.Method("SetHairForceLodHD", &ModelView::SetHairForceLodHD);
    t.Method("SetHairUltraMode", &ModelView::SetHairUltraMode);
    t.Method("IsHairLodHD", Through<&ModelView::hairPartModel, &HairPartModelLoader::IsLodHD>());
    // A bare member pointer would be ambiguous between the two overloads, so Overload names the
    // wanted signature. Both go under one name and differ in the extra int, so the argument count
    // tells them apart.
    t.Method("SetDynamicBoneActiveWithQuality", Overload<void(bool)>(&ModelView::SetDynamicBoneActiveWithQuality));
    t.Method("SetDynamicBoneActiveWithQuality", Overload<void(bool, int)>(&ModelView::SetDynamicBoneActiveWithQuality));
    t.Method("ResetDynamicSimulation", &ModelView::ResetDynamicSimulation);
    t.Method("SetDynamicBoneActiveIgnoreQuality", &ModelView::SetDynamicBoneActiveIgnoreQuality);
    t.Method("SetAllDynamicBoneGlobalWindEnable", &ModelView::SetAllDynamicBoneGlobalWindEnable);
    t.Method("SetWarpClothMaterialByIndex", &ModelView::SetWarpClothMaterialByIndex);
    t.Method("SetWarpClothStableLevel", &ModelView::SetWarpClothStableLevel);
    t.Method("AdjustCubeColliderParamByBoneName", &ModelView::AdjustCubeColliderParamByBoneName);
    t.Method("AdjustSphereColliderParamByBoneName", &ModelView::AdjustSphereColliderParamByBoneName);
    t.Method("DisableColliderByBoneName", &ModelView::DisableColliderByBoneName);
    t.Method("DisableAllCubeColliders", &ModelView::DisableAllCubeColliders);
    t.Method("RecoverAllCubeColliders", &ModelView::RecoverAllCubeColliders);
    t.Method("RecoverAllSphereColliders", &ModelView::RecoverAllSphereColliders);
    t.Method("RecoverAllSimObjWarpCloth", &ModelView::RecoverAllSimObjWarpCloth);
    t.Method("ForceSetWarpClothEnable", &ModelView::ForceSetWarpClothEnable);
    t.Method("GetNpcDefaultHairColor", &ModelView::GetNpcDefaultHairColor);
    t.Method("SetAddonVisible", Through<&ModelView::addonModel, &AddonModelLoader::SetModelVisible>());
    t.Method("SetHorsePlayerModelVisible", Through<&ModelView::rideFlyModel, &RideFlyModelLoader::SetHorsePlayerModelVisible>());
    t.Method("PlayAnimation", &ModelView::PlayAnimation);
    t.Method("ManualUpdateAnimator", &ModelView::ManualUpdateAnimator);
    // The instrument loader reuses addon names for its methods; this call and the next go to
    // instrumentModel and leave addonModel alone.
    t.Method("SetInstrumentEndTrigger", Through<&ModelView::instrumentModel, &InstrumentModelLoader::SetAddonAnimationEnd>());
    t.Method("SetAddonAnimationPlayState",
             Through<&ModelView::instrumentModel, &InstrumentModelLoader::SetAddonAnimationPlayState>());
    // Goes through the getter GetEffectGenerator rather than a data member, as the animator calls
    // do.
    t.Method("PlayEffect", Through<&ModelView::GetEffectGenerator, &EffectGenerator::PlayEffect>());
    t.Method("RegistOnClipChangeEvent", &ModelView::RegistOnClipChangeEvent);
    t.Method("UnRegistOnClipChangeEvent", &ModelView::UnRegistOnClipChangeEvent);
    // Takes effect only once the shader view knows the outfit's renderer; an earlier call is
    // logged and dropped.
    t.Method("ChangeFashionColor", &ModelView::ChangeFashionColor);
    t.Method("SetClothTexture", &ModelView::SetClothTexture);
    t.Method("CutsceneEventSkeletonLoaded", &ModelView::CutsceneEventSkeletonLoaded);
    t.Method("SetEntityUpdateWhenOffscreen", &ModelView::SetEntityUpdateWhenOffscreen);
    t.Method("CreateDollFollowerModelView", &ModelView::CreateDollFollowerModelView);
    t.Method("DestoryDollFollowerView", &ModelView::DestoryDollFollowerView);
    t.Method("GetCustomPoseView", &ModelView::GetCustomPoseView);
    t.Method("SetBodyColorSwift", &ModelView::SetBodyColorSwift);
    // The colours arrive as a std::vector<Color> by value, so the list is the call's own and can
    // be moved on to the body part.
    t.Method("ApplyBodySwift", &ModelView::ApplyBodySwift);

    // Each body part keeps its cloth, and every model is skinned on the processor.
    t.Method("SetClothPhysicForbid", [](ModelView&, bool) {});
    // The parameter list is part of the contract even with an empty body: callers pass a bool and
    // a float, and the name has to stay bound for such calls to resolve.
    t.Method("SetClothCustomDamp", [](ModelView&, bool, float) {});
    t.Method("SetAllowGPUSkinning", [](ModelView&, bool) {});
}

// Constructed during static initialisation, which is what brings the description in without an
// explicit call. Nothing else refers to it by name, so the object file must really be linked into
// the program.
static const Registered<ModelView> registered;

}
