#include "character/pose/custom_pose_constraint_fixer.h"

#include "core/putil.h"
#include "script/lua_arr_access.h"

namespace Draxen::Game
{

void CustomPoseConstraintFixer::LoadConfigFromShareMem()
{
    constexpr int BoneCount = 20;
    const LuaArrAccess& slots = *Utility::PUtil::luaArrAccess;
    boneConstraints.clear();
    for (int slot = 1; slot <= 6 * BoneCount; slot += 6) {
        const auto at = [&](int i) { return static_cast<float>(slots.GetDouble(slot + i)); };
        boneConstraints.push_back({at(0), at(1), at(2), at(3), at(4), at(5)});
    }
}

}
