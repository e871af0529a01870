#include "character/pose/custom_pose_config.h"

#include "core/putil.h"
#include "script/lua_arr_access.h"

namespace Draxen::Game
{

CustomPoseConfig& CustomPoseConfig::Inst()
{
    static CustomPoseConfig config;
    return config;
}

void CustomPoseConfig::LoadConfigFromShareMem()
{
    const LuaArrAccess& slots = *Utility::PUtil::luaArrAccess;
    BASE_POSE_ACTION_10004 = slots.GetString(1);
    BASE_POSE_ACTION_10005 = slots.GetString(2);
    BASE_POSE_ACTION_10006 = slots.GetString(3);
}

}
