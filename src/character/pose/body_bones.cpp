/*
 * Supplies the fixed table of bones that can be posed, from which the pose paths, the default
 * angle limits and the default drag chains are built. Ids count from 1 and array positions from 0,
 * and BodyBoneIndex converts between them with a range check.
 */
#include "character/pose/body_bones.h"

#include <stdexcept>

namespace Draxen::Game
{

using enum CustomPoseIkSolveType;

// The order is the id: entry i has id i + 1, and shared memory layouts follow it too. Parents come
// before their children. Limits run max then min for X, Y and Z, and may pass 180, as in 210 to
// 155, because ClampAngle tries both turns of an angle. An IK_CHAIN_SOLVER bone needs both
// ancestors to be nonzero.
constinit const std::array<BodyBone, BODY_BONE_TOTAL_CNT> bodyBones{{
    {"Bip001 Pelvis", 0, 0, {180, -180, 180, -180, 180, -180}, NONE},              // 1
    {"Bip001 Spine", 1, 0, {20, -20, 30, -30, 25, -75}, MOVE_SELF},                // 2
    {"Bip001 Spine1", 2, 1, {25, -25, 30, -30, 25, -45}, ROTATE_PARENT},           // 3
    {"Bip001 Spine2", 3, 2, {40, -40, 40, -40, 35, -20}, ROTATE_PARENT},           // 4
    {"Bip001 Neck", 4, 3, {20, -20, 40, -40, 20, -30}, IK_CHAIN_SOLVER},           // 5
    {"Bip001 Head", 5, 4, {55, -55, 20, -20, 35, -25}, IK_CHAIN_SOLVER},           // 6
    {"Bip001 L Clavicle", 4, 3, {25, -25, -60, -120, 210, 155}, IK_CHAIN_SOLVER},  // 7
    {"Bip001 L UpperArm", 7, 4, {30, -45, 20, -90, 105, -45}, IK_CHAIN_SOLVER},    // 8
    {"Bip001 L Forearm", 8, 7, {40, -45, 15, -15, 155, -5}, ROTATE_PARENT},        // 9
    {"Bip001 L Hand", 9, 8, {10, -160, 35, -35, 35, -35}, IK_CHAIN_SOLVER},        // 10
    {"Bip001 R Clavicle", 4, 3, {25, -25, 120, 60, 210, 155}, IK_CHAIN_SOLVER},    // 11
    {"Bip001 R UpperArm", 11, 4, {45, -30, 90, -20, 105, -45}, IK_CHAIN_SOLVER},   // 12
    {"Bip001 R Forearm", 12, 11, {45, -40, 15, -15, 155, -5}, ROTATE_PARENT},      // 13
    {"Bip001 R Hand", 13, 12, {160, -10, 35, -35, 35, -35}, IK_CHAIN_SOLVER},      // 14
    {"Bip001 L Thigh", 1, 0, {60, -45, 210, 105, 45, -125}, MOVE_SELF},            // 15
    {"Bip001 L Calf", 15, 1, {15, -30, 10, -10, 150, -5}, ROTATE_PARENT},          // 16
    {"Bip001 L Foot", 16, 15, {40, -30, 20, -15, 45, -30}, IK_CHAIN_SOLVER},       // 17
    {"Bip001 R Thigh", 1, 0, {45, -60, 255, 150, 45, -125}, MOVE_SELF},            // 18
    {"Bip001 R Calf", 18, 1, {30, -15, 10, -10, 150, -5}, ROTATE_PARENT},          // 19
    {"Bip001 R Foot", 19, 18, {30, -40, 15, -20, 45, -30}, IK_CHAIN_SOLVER},       // 20
}};

size_t BodyBoneIndex(int id)
{
    // Id 1 gives 0 and id 20 gives 19; 0, the mark for no bone, throws.
    if (id < 1 || id > BODY_BONE_TOTAL_CNT) throw std::out_of_range("no body bone has the id " + std::to_string(id));
    return static_cast<size_t>(id - 1);
}

}
