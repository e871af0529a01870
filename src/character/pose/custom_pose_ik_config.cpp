/*
 * Builds one drag configuration per body bone from the table, on first use, and lets the solve
 * type be changed later.
 */
#include "character/pose/custom_pose_ik_config.h"

namespace Draxen::Game
{

void CustomPoseIkConfig::InitBonesConfig()
{
    if (boneCfgs.empty()) ResetBonesConfig();
}

void CustomPoseIkConfig::ResetBonesConfig()
{
    boneCfgs.clear();
    for (const BodyBone& bone : bodyBones) {
        std::vector chain{bone.grandparentId, bone.parentId};
        // Leaves out absent ancestors: id 9 gets {7, 8}, id 2 gets {1} and the pelvis gets an
        // empty chain.
        std::erase(chain, 0);
        boneCfgs.push_back(std::make_shared<CustomPoseBoneIkConfig>(CustomPoseBoneIkConfig{std::move(chain), bone.solveType}));
    }
}

std::shared_ptr<const CustomPoseBoneIkConfig> CustomPoseIkConfig::getBoneIkCfg(int boneId)
{
    InitBonesConfig();
    return boneCfgs[BodyBoneIndex(boneId)];
}

void CustomPoseIkConfig::SetBoneIkSolveType(int boneIndex, CustomPoseIkSolveType solveType)
{
    InitBonesConfig();
    // Changes the shared object in place, so a view that has selected this bone sees it at once.
    if (boneIndex >= 0 && boneIndex < BODY_BONE_TOTAL_CNT) boneCfgs[static_cast<size_t>(boneIndex)]->solveType = solveType;
}

}
