#pragma once

#include "character/pose/body_bones.h"

#include <memory>
#include <vector>

namespace Draxen::Game
{

/// How a dragged bone follows its target.
struct CustomPoseBoneIkConfig {
    std::vector<int> ikChain;  // the ids of up to two bones above it, the parent last
    CustomPoseIkSolveType solveType = CustomPoseIkSolveType::NONE;
};

/// The configurations of the body bones, which all characters share.
class CustomPoseIkConfig
{
public:
    static void InitBonesConfig();
    static void ResetBonesConfig();  // a view keeps the configuration that it has selected
    static std::shared_ptr<const CustomPoseBoneIkConfig> getBoneIkCfg(int boneId);  // throws for an unknown id
    static void SetBoneIkSolveType(int boneIndex, CustomPoseIkSolveType solveType);

private:
    static inline std::vector<std::shared_ptr<CustomPoseBoneIkConfig>> boneCfgs;
};

}
