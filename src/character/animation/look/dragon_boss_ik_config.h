#pragma once

#include "character/animation/look/look_at_data.h"
#include "host/maths/values.h"

namespace Draxen::IK
{

/// The clip that a pose was recorded from.
struct RecordablePose {
    std::string animationPath, subName;
    int poseAngle = 0;

    static void Describe(TypeBuilder<RecordablePose>& t);
};

/// The local pose of a bone while the target is at one angle.
struct RecordableBonePose {
    bool ignore = false;
    int posAngle = 0;  // degrees from the root's forward axis, positive to the left
    Vector3 position;
    Quaternion rotation;

    static void Describe(TypeBuilder<RecordableBonePose>& t);
};

struct Bone_LookAt {
    std::string name;
    LookAtData::FwdDirection forwardAxis = LookAtData::FwdDirection::X_AXIS;
    int horizontalLimit = 90, verticalLimit = 90;  // degrees; outside 1 to 89 the bone doesn't turn that way
    float speedFactor = 1;
    std::vector<RecordableBonePose> poseArray;  // by ascending angle

    bool LooksFreely() const { return verticalLimit == 90 && horizontalLimit <= 0; }

    static void Describe(TypeBuilder<Bone_LookAt>& t);
};

/// How the dragon turns its neck.
class DragonBossIKConfig : public DataAsset
{
public:
    std::vector<RecordablePose> poseArray;  // for authoring
    std::vector<Bone_LookAt> boneArray;     // the first one aims
    float lookAtBeginYOffset = 0;           // for authoring

    static void Describe(TypeBuilder<DragonBossIKConfig>& t);
};

}
