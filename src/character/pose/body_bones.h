#pragma once

#include <array>
#include <string>

namespace Draxen::Game
{

/// How far a bone turns, in degrees.
struct CustomPoseConstraint {
    float maxXAngle, minXAngle, maxYAngle, minYAngle, maxZAngle, minZAngle;
};

enum class CustomPoseIkSolveType : int { IK_CHAIN_SOLVER, ROTATE_PARENT, MOVE_SELF, NONE };

/// One of the bones that the player can pose, with its defaults. Ids count from 1; 0 is no bone.
struct BodyBone {
    std::string_view name;
    int parentId, grandparentId;  // its chain
    CustomPoseConstraint limits;
    CustomPoseIkSolveType solveType;
};

inline constexpr int BODY_BONE_TOTAL_CNT = 20;
extern const std::array<BodyBone, BODY_BONE_TOTAL_CNT> bodyBones;

/// Throws `std::out_of_range` for an id that no body bone has.
size_t BodyBoneIndex(int id);

}
