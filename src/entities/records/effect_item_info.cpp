/*
 * Caches part of an effect's shared array in plain fields and describes the class to scripts.
 * `shareMem` has to be set before `BuildQuickRef` or a slot reader is used, and `Destroy` lets go
 * of it.
 */
#include "entities/records/effect_item_info.h"

#include "host/object/describe.h"

namespace Draxen::Entites
{

// Later writes to the array do not show in these fields until this runs again.
void EffectItemInfo::BuildQuickRef()
{
    position = Vector(EffectMemId::positionX);
    rotation = Vector(EffectMemId::rotationX);
    scale = Vector(EffectMemId::scaleX);
    sourcePosition = Vector(EffectMemId::sourcePositionX);
    bone = String(EffectMemId::bone);
    entId = static_cast<uint32_t>(Int(EffectMemId::entId));
    skillYDirVersionId = Int(EffectMemId::skillYDirVersionId);
}

// Keeps the array and the cached vectors. The bone's name is cleared, so another play needs
// `BuildQuickRef` to get it back.
void EffectItemInfo::Reset()
{
    useRideTrans = false;
    rideTrans = linkStartTrans = linkEndTrans = nullptr;
    bone.clear();
}

void EffectItemInfo::PrepareStep(bool ofMount, Ref<Transform> mountFoot)
{
    // Each footprint starts without the guid of the one before.
    shareMem->SetInt(EffectMemId::effectGuid, NO_GUID);
    useRideTrans = ofMount;
    rideTrans = mountFoot;
}

void EffectItemInfo::Destroy()
{
    Reset();
    shareMem = nullptr;
}

Vector3 EffectItemInfo::Vector(EffectMemId::Slot x) const
{
    // Relies on x, y and z being neighbours in `EffectMemId`: `positionX` is 24, so this reads 24,
    // 25 and 26.
    return {Float(x), Float(EffectMemId::Slot(x + 1)), Float(EffectMemId::Slot(x + 2))};
}

void EffectItemInfo::Describe(TypeBuilder<EffectItemInfo>& t)
{
    // These strings are the names given to scripts, so renaming a C++ member must leave them
    // alone. `PrepareStep` and the slot readers are not described.
    t.Name("Draxen.Entites.EffectItemInfo").Base<Shared>();
    t.Constructor<>();
    t.Constant("INVALID_LAYER", INVALID_LAYER);
    t.Constant("NONE_AUDIO_PARAM_VAL", NONE_AUDIO_PARAM_VAL);
    t.Constant("AUDIO_PARAM_3P_NAME", AUDIO_PARAM_3P_NAME);
    t.Constant("AUDIO_PARAM_FOCUS_NAME", AUDIO_PARAM_FOCUS_NAME);
    t.Property("IVALID_POS_OR_ROTATITON", [] { return IVALID_POS_OR_ROTATITON; }, nullptr);
    t.Field("shareMem", &EffectItemInfo::shareMem);
    t.Field("linkStartTrans", &EffectItemInfo::linkStartTrans);
    t.Field("linkEndTrans", &EffectItemInfo::linkEndTrans);
    t.Field("position", &EffectItemInfo::position);
    t.Field("rotation", &EffectItemInfo::rotation);
    t.Field("recordRotation", &EffectItemInfo::recordRotation);
    t.Field("scale", &EffectItemInfo::scale);
    t.Field("sourcePosition", &EffectItemInfo::sourcePosition);
    t.Field("entId", &EffectItemInfo::entId);
    t.Field("skillYDirVersionId", &EffectItemInfo::skillYDirVersionId);
    t.Field("bone", &EffectItemInfo::bone);
    t.Field("useRideTrans", &EffectItemInfo::useRideTrans);
    t.Field("rideTrans", &EffectItemInfo::rideTrans);
    t.Method("BuildQuickRef", &EffectItemInfo::BuildQuickRef);
    t.Method("Reset", &EffectItemInfo::Reset);
    t.Method("Destroy", &EffectItemInfo::Destroy);
}

static const Registered<EffectItemInfo> registered;

}
