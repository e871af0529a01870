/*
 * Describes the dragon's neck configuration to the type system, so that the asset and the structs
 * nested in it can be stored by field name. Each Describe ties quoted names to members, and the
 * static object at the end registers the four types together.
 */
#include "character/animation/look/dragon_boss_ik_config.h"

#include "host/object/describe.h"

namespace Draxen::IK
{

void RecordablePose::Describe(TypeBuilder<RecordablePose>& t)
{
    t.Name("Draxen.IK.RecordablePose");
    t.Saved<Access::None>("animationPath", &RecordablePose::animationPath);
    t.Saved<Access::None>("subName", &RecordablePose::subName);
    t.Saved<Access::None>("poseAngle", &RecordablePose::poseAngle);
}

void RecordableBonePose::Describe(TypeBuilder<RecordableBonePose>& t)
{
    t.Name("Draxen.IK.RecordableBonePose");
    t.Saved<Access::None>("ignore", &RecordableBonePose::ignore);
    // Spelled differently from "poseAngle" in RecordablePose; the two names belong to different
    // structs and aren't interchangeable.
    t.Saved<Access::None>("posAngle", &RecordableBonePose::posAngle);
    t.Saved<Access::None>("position", &RecordableBonePose::position);
    t.Saved<Access::None>("rotation", &RecordableBonePose::rotation);
}

void Bone_LookAt::Describe(TypeBuilder<Bone_LookAt>& t)
{
    t.Name("Draxen.IK.Bone_LookAt");
    t.Saved<Access::None>("name", &Bone_LookAt::name);
    t.Saved<Access::None>("forwardAxis", &Bone_LookAt::forwardAxis);
    t.Saved<Access::None>("horizontalLimit", &Bone_LookAt::horizontalLimit);
    t.Saved<Access::None>("verticalLimit", &Bone_LookAt::verticalLimit);
    t.Saved<Access::None>("speedFactor", &Bone_LookAt::speedFactor);
    t.Saved<Access::None>("poseArray", &Bone_LookAt::poseArray);
}

void DragonBossIKConfig::Describe(TypeBuilder<DragonBossIKConfig>& t)
{
    // The only type here with a base: it is the asset itself, while the others are plain values
    // held in its arrays, directly or through a bone.
    t.Name("Draxen.IK.DragonBossIKConfig").Base<DataAsset>();
    t.Saved<Access::None>("poseArray", &DragonBossIKConfig::poseArray);
    t.Saved<Access::None>("boneArray", &DragonBossIKConfig::boneArray);
    t.Saved<Access::None>("lookAtBeginYOffset", &DragonBossIKConfig::lookAtBeginYOffset);
}

// Its constructor runs during static initialisation, without a call from elsewhere.
static const Registered<RecordablePose, RecordableBonePose, Bone_LookAt, DragonBossIKConfig> registered;

}
