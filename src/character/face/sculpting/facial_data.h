#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::Face
{

/// How one face is sculpted: the handles ("avatars") of its rig, and how the face's bones follow them.
/// A node id is avatar id * 10, plus any other digit than 0 for the mirror node.
class FacialData : public DataAsset
{
public:
    /// A handle, and its twin on the other side of the face if `r_target` names one.
    struct FacialAvatar {
        int avatarID = 0;
        std::string target, r_target;
        Vector3 oriPos, r_OriPos;  // the local pose at rest
        Quaternion oriRotation, r_OriRotation;

        static void Describe(TypeBuilder<FacialAvatar>& t);
    };

    /// A node of the rig whose local position follows another's, with a factor and an offset for each axis.
    struct FacialExpression {
        std::string target, mulTarget;
        int mulTargetAvatarID = 0;  // a node id; from 1 on it counts instead of `mulTarget`
        std::vector<float> mulFloat, addFloat;

        static void Describe(TypeBuilder<FacialExpression>& t);
    };

    /// A bone that takes a blend of the poses of some nodes of the rig.
    struct FacialConstraint {
        std::string target;
        int targetChildID = 0;                 // among the head bone's children; negative: `target` names the bone
        std::vector<int> posConstrantIDArray;  // node ids; 0 or less: by the name at the same place
        std::vector<std::string> posConstraintList;
        std::vector<float> posWeight;
        std::vector<std::string> rotateConstraintList;  // empty: the sources of the position
        std::vector<float> rotateWeight;
        std::vector<int> scaleParentIDArray;

        static void Describe(TypeBuilder<FacialConstraint>& t);
    };

    /// Where a bone stands, relative to a handle's parent, while facial animation plays.
    struct AvatarEmotionConstraint {
        std::string avatarName;
        int avatarID = 0;
        std::string boneName;
        int boneChildID = 0;
        bool isNeedRotate = true, isLeft = true;
        Matrix4 localToParentMatrix;

        static void Describe(TypeBuilder<AvatarEmotionConstraint>& t);
    };

    std::vector<FacialConstraint> facialConstraintArray;
    std::vector<FacialExpression> facialExpressionArray;
    std::vector<FacialAvatar> facialAvatarArray;
    std::vector<AvatarEmotionConstraint> faicalEmConArray;
    Vector3 facialTouchcolliderPos;

    static void Describe(TypeBuilder<FacialData>& t);
};

}
