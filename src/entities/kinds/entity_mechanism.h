#pragma once

#include "entities/kinds/template_entity.h"
#include "script/share_mem.h"

namespace Draxen::Entites
{

/// A mechanism, trap or static object. It shows the model of its record, or without one the template that its array names.
class EntityMechanism : public TemplateEntity
{
public:
    using TemplateEntity::TemplateEntity;

    void SetShareMemArr(LuaJitArrAccess* arr) override { shareMem.arrAcc = arr; }
    void CreateViewComponents() override;
    void InitializeViewComponents() override;
    void LoadDefaultResources() override;
    void UpdateModelScale(Vector3 scale) override;

    static void Describe(TypeBuilder<EntityMechanism>& t);

private:
    void OnMechsnismSkeletonLoaded();
    void OnInstantiated(Ref<GameObject>) override { OnSkeletonLoaded(); }

    LuaCSMemory::ShareMemMechanism shareMem;
};

}
