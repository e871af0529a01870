#pragma once

#include "script/lua_jit_arr_access.h"

namespace LuaCSMemory
{

// What scripts tell of an entity in its shared array. Each answer is read again, so it is what the scripts say now.

struct ShareMemEmpty {
    Held<LuaJitArrAccess> arrAcc;

    Vector4 posAndRot() const { return arrAcc->GetVector4(1); }
    bool stick() const { return arrAcc->GetInt(5) == 1; }  // snap to the ground
    float modelScale() const { return arrAcc->GetFloat(6); }
    int layer() const { return arrAcc->GetInt(7); }
};

struct ShareMemMainPlayer {
    Held<LuaJitArrAccess> arrAcc;

    int school() const { return arrAcc->GetInt(1); }
    float height() const { return arrAcc->GetFloat(2); }
};

struct ShareMemMechanism {
    Held<LuaJitArrAccess> arrAcc;

    Vector4 posAndRot() const { return arrAcc->GetVector4(1); }
    std::string modelPath() const { return arrAcc->GetString(5); }
};

struct ShareMemRangeWall {
    Held<LuaJitArrAccess> arrAcc;

    Vector3 size() const { return arrAcc->GetVector3(1); }
    Vector4 posAndRot() const { return arrAcc->GetVector4(4); }
};

}
