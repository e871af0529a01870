#pragma once

#include "entities/kinds/template_entity.h"
#include "script/share_mem.h"

namespace Draxen::Entites
{

/// An invisible wall that scripts place, resize and show as passable.
class EntityAirDoor : public TemplateEntity
{
public:
    using TemplateEntity::TemplateEntity;

    void SetShareMemArr(LuaJitArrAccess* arr) override { shareMem.arrAcc = arr; }
    void LoadDefaultResources() override;
    void UpdateModelScale(Vector3 scale) override { SetAgentLocalScale(scale); }
    void SetPassable(bool passable);  // only its look
    void SetCollisionSize(float x, float y, float z);

    static void Describe(TypeBuilder<EntityAirDoor>& t);

private:
    void OnInstantiated(Ref<GameObject> instance) override;

    LuaCSMemory::ShareMemMechanism shareMem;
};

}
