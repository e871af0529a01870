#include "entities/records/effect_item_info.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen::Entites
{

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

void EffectItemInfo::Reset()
{
    useRideTrans = false;
    rideTrans = linkStartTrans = linkEndTrans = nullptr;
    bone.clear();
}

void EffectItemInfo::PrepareStep(bool ofMount, Ref<Transform> mountFoot)
{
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
    return {Float(x), Float(EffectMemId::Slot(x + 1)), Float(EffectMemId::Slot(x + 2))};
}

void EffectItemInfo::Describe(TypeBuilder<EffectItemInfo>& t)
{
    t.Name("Draxen.Entites.EffectItemInfo").Base<Shared>();
    t.Constructor<>();
    t.Field("shareMem", &EffectItemInfo::shareMem);
    t.Field("linkStartTrans", &EffectItemInfo::linkStartTrans);
    t.Field("linkEndTrans", &EffectItemInfo::linkEndTrans);
    t.Method("Reset", &EffectItemInfo::Reset);
    t.Method("Destroy", &EffectItemInfo::Destroy);
}

static const Registered<EffectItemInfo> registered;

}
