#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Game
{

/// What the pose editor starts from. The scripts provide it through the shared array.
class CustomPoseConfig
{
public:
    static CustomPoseConfig& Inst();

    // the action of each physique
    std::string BASE_POSE_ACTION_10004, BASE_POSE_ACTION_10005, BASE_POSE_ACTION_10006;

    void LoadConfigFromShareMem();
};

}
