/*
 * Makes FacialView reachable by name from outside C++: Describe pairs each string with a member
 * pointer, and the static object at the end brings the description into the program. The strings
 * are independent of the C++ identifiers, so renaming a method here leaves its outside name
 * unchanged, while changing a string breaks callers that use it.
 */
#include "character/face/facial_view.h"

#include "host/object/describe.h"
#include "script/lua_table.h"

namespace Draxen::Game
{

void FacialView::Describe(TypeBuilder<FacialView>& t)
{
    t.Name("Draxen.Game.FacialView").Base<Shared>();
    t.Constructor<>();

    t.Method("SetGridActive", &FacialView::SetGridActive);
    t.Method("SetGridValue", &FacialView::SetGridValue);
    t.Method("GetGridValue", &FacialView::GetGridValue);
    t.Method("GetAvatarByID", &FacialView::GetAvatarByID);
    t.Method("GetClosetAvatarBoneID", &FacialView::GetClosetAvatarBoneID);
    t.Method("GetDragLeftRightType", &FacialView::GetDragLeftRightType);
    t.Method("DragAvatarWithBoneID", &FacialView::DragAvatarWithBoneID);

    t.Method("ApplyBoneChange", &FacialView::ApplyBoneChange);
    t.Method("SetAllBoneWithBoneIDKey", &FacialView::SetAllBoneWithBoneIDKey);
    t.Method("SetAllBoneWithBoneIDKey", [](FacialView&, Held<LuaTable>) {});  // the form with a plain table has no effect
    t.Method("SetBoneWithBoneID", &FacialView::SetBoneWithBoneID);
    t.Method("SetBlendShapeController", &FacialView::SetBlendShapeController);
    t.Method("SetShowDefaultFace", &FacialView::SetShowDefaultFace);
    t.Method("SetShowDefaultMakeupAndBone", &FacialView::SetShowDefaultMakeupAndBone);

    // SetMakeUpTexture, SetMakeUpColorByMakeupType, the two spark setters and SetFaceShapeParams
    // only record their values; a later ApplyColorAndTextureChange puts them on the face.
    // SetNormalDiffuseTexture, SetLipParams and SetPupilParams also write to the materials
    // themselves.
    t.Method("SetDecalTexture", &FacialView::SetDecalTexture);
    t.Method("SetDecalPara", &FacialView::SetDecalPara);
    t.Method("SetNormalDiffuseTexture", &FacialView::SetNormalDiffuseTexture);
    // A second name for the same method: a change to its signature or effect reaches callers of
    // both names.
    t.Method("SetNormalDiffuseParamsTexture", &FacialView::SetNormalDiffuseTexture);
    t.Method("SetMakeUpTexture", &FacialView::SetMakeUpTexture);
    t.Method("SetMakeUpTextureArray", &FacialView::SetMakeUpTextureArray);
    t.Method("ApplyColorAndTextureChange", &FacialView::ApplyColorAndTextureChange);
    t.Method("SetSparkParaByMakeupType", &FacialView::SetSparkParaByMakeupType);
    t.Method("SetSparkColorByMakeupType", &FacialView::SetSparkColorByMakeupType);
    t.Method("SetMakeUpColorByMakeupType", &FacialView::SetMakeUpColorByMakeupType);
    t.Method("SetLipParams", &FacialView::SetLipParams);
    t.Method("SetFaceShapeParams", &FacialView::SetFaceShapeParams);
    t.Method("SetPupilParams", &FacialView::SetPupilParams);

    t.Method("SetIsInFacialMerge", &FacialView::SetIsInFacialMerge);
    t.Method("SetTextureMergeWeights", &FacialView::SetTextureMergeWeights);
    t.Method("SetFacialMergeDecalTexture", &FacialView::SetFacialMergeDecalTexture);
    t.Method("SetFacialMergeDecalPara", &FacialView::SetFacialMergeDecalPara);
    t.Method("ApplyFacialMergeDecal", &FacialView::ApplyFacialMergeDecal);
    t.Method("SetFacialMergeMakeupByMakeupType", &FacialView::SetFacialMergeMakeupByMakeupType);
    t.Method("ApplyFacialMergeMakeup", &FacialView::ApplyFacialMergeMakeup);
    // Bound as plain member pointers, with no setter in between, so writing one of these does not
    // by itself refresh the face.
    t.Field("facialMergeIncludeDecal", &FacialView::facialMergeIncludeDecal);
    t.Field("facialMergeFactorTarget", &FacialView::facialMergeFactorTarget);
    t.Field("facialMergeFactor", &FacialView::facialMergeFactor);
    t.Field("facialMergeFactorTransitionTime", &FacialView::facialMergeFactorTransitionTime);
}

// Nothing refers to this object by name. It is here for what its constructor does during static
// initialisation.
static const Registered<FacialView> registered;

}
