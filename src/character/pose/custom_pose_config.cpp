/*
 * Holds the base pose names that scripts send through the shared array, and builds the paths by
 * which body bones are found.
 */
#include "character/pose/custom_pose_config.h"

#include "character/pose/body_bones.h"
#include "core/putil.h"
#include "script/lua_arr_access.h"

namespace Draxen::Game
{

CustomPoseConfig& CustomPoseConfig::Inst()
{
    static CustomPoseConfig config;
    return config;
}

std::string CustomPoseConfig::GetBodyBoneBonePath(int index)
{
    const BodyBone& bone = bodyBones.at(static_cast<size_t>(index));
    // Recurses up to the pelvis, whose parent id is 0. Index 2 goes through indices 1 and 0 and
    // yields "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1".
    return (bone.parentId ? GetBodyBoneBonePath(bone.parentId - 1) : "Bip001") + "/" + std::string(bone.name);
}

std::string CustomPoseConfig::BasePoseAction(int physiqueId) const
{
    switch (physiqueId) {
        case 10004: return BASE_POSE_ACTION_10004;
        case 10005: return BASE_POSE_ACTION_10005;
        case 10006: return BASE_POSE_ACTION_10006;
        default: return {};
    }
}

void CustomPoseConfig::LoadConfigFromShareMem()
{
    const LuaArrAccess& slots = *Utility::PUtil::luaArrAccess;
    BASE_POSE_ACTION_10004 = slots.GetString(1);
    BASE_POSE_ACTION_10005 = slots.GetString(2);
    BASE_POSE_ACTION_10006 = slots.GetString(3);
}

}
