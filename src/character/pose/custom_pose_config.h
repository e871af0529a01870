#pragma once

#include "core/names.h"

#include <string>

namespace Draxen::Game
{

/// What the pose editor starts from. The scripts provide it through the shared array.
class CustomPoseConfig
{
public:
    static constexpr int BONE_INFO_MEM_INDEX_LEN = 3, BONE_INFO_WITH_POS_MEM_INDEX_LEN = 6;  // slots for one bone
    static constexpr int HAND_POSE_BONE_CNT = 20;
    static constexpr size_t LEFT_HAND_BONE_ID = 9, RIGHT_HAND_BONE_ID = 13;  // indices, counted from 0
    static constexpr char HAND_POSE_BONE1_FORMAT[] = "Bip001 {0} Finger{1}", HAND_POSE_BONE2_FORMAT[] = "Bip001 {0} Finger{1}1";
    static constexpr std::string_view OTHER_IMPORTANT_BONE_PATH[] = {
        "Bip001/Bip001 Pelvis/Bip001 L Thigh/Bip001 L Calf/Bip001 L Foot/Bip001 L Toe0",
        "Bip001/Bip001 Pelvis/Bip001 R Thigh/Bip001 R Calf/Bip001 R Foot/Bip001 R Toe0"};

    static CustomPoseConfig& Inst();
    static std::string GetBodyBoneBonePath(int index);  // below the skeleton's root

    // the action of each physique
    std::string BASE_POSE_ACTION_10004, BASE_POSE_ACTION_10005, BASE_POSE_ACTION_10006;

    void LoadConfigFromShareMem();
    std::string BasePoseAction(int physiqueId) const;  // empty for other physiques
};

}
