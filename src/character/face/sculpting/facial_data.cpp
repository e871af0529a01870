/*
 * Binds the stored form of a sculpted face to the structs that hold it in memory. Each Describe
 * gives its type a registered name and pairs string keys with members. FacialData is the root: its
 * arrays hold the other four record types, so their descriptions cover the elements it stores. The
 * static object at the end hands all five types to the registry.
 */
#include "character/face/sculpting/facial_data.h"

#include "host/object/describe.h"

namespace Draxen::Face
{

// The second side's keys differ from the first's in case as well as prefix: oriPos pairs with
// r_OriPos, oriRotation with r_OriRotation.
void FacialData::FacialAvatar::Describe(TypeBuilder<FacialAvatar>& t)
{
    t.Name("Draxen.Face.FacialData.FacialAvatar");
    t.Saved("avatarID", &FacialAvatar::avatarID);
    t.Saved("target", &FacialAvatar::target);
    t.Saved("oriPos", &FacialAvatar::oriPos);
    t.Saved("oriRotation", &FacialAvatar::oriRotation);
    t.Saved("r_target", &FacialAvatar::r_target);
    t.Saved("r_OriPos", &FacialAvatar::r_OriPos);
    t.Saved("r_OriRotation", &FacialAvatar::r_OriRotation);
}

void FacialData::FacialExpression::Describe(TypeBuilder<FacialExpression>& t)
{
    t.Name("Draxen.Face.FacialData.FacialExpression");
    t.Saved("target", &FacialExpression::target);
    t.Saved("mulTarget", &FacialExpression::mulTarget);
    t.Saved("mulTargetAvatarID", &FacialExpression::mulTargetAvatarID);
    t.Saved("mulFloat", &FacialExpression::mulFloat);
    t.Saved("addFloat", &FacialExpression::addFloat);
}

void FacialData::FacialConstraint::Describe(TypeBuilder<FacialConstraint>& t)
{
    t.Name("Draxen.Face.FacialData.FacialConstraint");
    t.Saved("target", &FacialConstraint::target);
    t.Saved("targetChildID", &FacialConstraint::targetChildID);
    // The spelling is part of the key. Data stored under this name would no longer match if the
    // string were corrected, whatever the member is called.
    t.Saved("posConstrantIDArray", &FacialConstraint::posConstrantIDArray);
    t.Saved("posConstraintList", &FacialConstraint::posConstraintList);
    t.Saved("posWeight", &FacialConstraint::posWeight);
    t.Saved("rotateConstraintList", &FacialConstraint::rotateConstraintList);
    t.Saved("rotateWeight", &FacialConstraint::rotateWeight);
    t.Saved("scaleParentIDArray", &FacialConstraint::scaleParentIDArray);
}

void FacialData::AvatarEmotionConstraint::Describe(TypeBuilder<AvatarEmotionConstraint>& t)
{
    t.Name("Draxen.Face.FacialData.AvatarEmotionConstraint");
    t.Saved("avatarName", &AvatarEmotionConstraint::avatarName);
    t.Saved("avatarID", &AvatarEmotionConstraint::avatarID);
    t.Saved("boneName", &AvatarEmotionConstraint::boneName);
    t.Saved("boneChildID", &AvatarEmotionConstraint::boneChildID);
    t.Saved("isNeedRotate", &AvatarEmotionConstraint::isNeedRotate);
    t.Saved("isLeft", &AvatarEmotionConstraint::isLeft);
    t.Saved("localToParentMatrix", &AvatarEmotionConstraint::localToParentMatrix);
}

void FacialData::Describe(TypeBuilder<FacialData>& t)
{
    // Of the five types this one alone names a base, because it is the asset itself; the others
    // are plain values inside its arrays.
    t.Name("Draxen.Face.FacialData").Base<DataAsset>();
    t.Saved("facialConstraintArray", &FacialData::facialConstraintArray);
    t.Saved("facialExpressionArray", &FacialData::facialExpressionArray);
    t.Saved("facialAvatarArray", &FacialData::facialAvatarArray);
    t.Saved("faicalEmConArray", &FacialData::faicalEmConArray);
    t.Saved("facialTouchcolliderPos", &FacialData::facialTouchcolliderPos);
}

// Its constructor runs during static initialisation, so no function here has to be called to
// register the types.
static const Registered<FacialData::FacialAvatar, FacialData::FacialExpression, FacialData::FacialConstraint,
                        FacialData::AvatarEmotionConstraint, FacialData>
    registered;

}
