#pragma once

#include "entities/records/effect_mem_id.h"
#include "host/maths/values.h"
#include "script/lua_arr_access.h"

namespace Draxen::Entites
{

/// One effect that scripts play. Its description stays in its own shared array; what every frame needs is cached here.
class EffectItemInfo : public Shared
{
public:
    static constexpr int NO_GUID = -9999;
    static constexpr int INVALID_LAYER = -1;
    static constexpr double NONE_AUDIO_PARAM_VAL = -1;
    static constexpr const char *AUDIO_PARAM_3P_NAME = "3P", *AUDIO_PARAM_FOCUS_NAME = "Focus";
    static constexpr Vector3 IVALID_POS_OR_ROTATITON{-1000, -1000, -1000};  // stands for that of the effect's generator

    // set by scripts
    Held<LuaCSMemory::LuaArrAccess> shareMem;
    Ref<Transform> linkStartTrans, linkEndTrans;

    // as of the last `BuildQuickRef`
    Vector3 position, rotation, scale{1, 1, 1}, sourcePosition;
    uint32_t entId = 0;
    int skillYDirVersionId = 0;
    std::string bone;

    // set while the effect plays
    bool useRideTrans = false;
    Ref<Transform> rideTrans;
    Vector3 recordRotation;

    void BuildQuickRef();
    void Reset();                                                                // for another play
    void PrepareStep(bool ofMount = false, Ref<Transform> mountFoot = nullptr);  // for another footprint
    void Destroy();

    bool Flag(EffectMemId::Slot slot) const { return shareMem->GetInt(slot) == 1; }
    int Int(EffectMemId::Slot slot) const { return shareMem->GetInt(slot); }
    float Float(EffectMemId::Slot slot) const { return static_cast<float>(shareMem->GetDouble(slot)); }
    std::string String(EffectMemId::Slot slot) const { return shareMem->GetString(slot); }
    Vector3 Vector(EffectMemId::Slot x) const;  // that slot and the next two

    static void Describe(TypeBuilder<EffectItemInfo>& t);
};

}
