#pragma once

#include "entities/kinds/template_entity.h"
#include "script/share_mem.h"

namespace Draxen::Entites
{

/// A rectangular fence. Each of its four walls has a trigger, and may show an effect.
class EntityRangeWall : public TemplateEntity
{
public:
    using TemplateEntity::TemplateEntity;

    static constexpr float WALL_THICK = 0.5f, WALL_TRIGGER = 4;  // the trigger is so many walls deep

    void InitWall();  // finds the walls
    void SetShareMemArr(LuaJitArrAccess* arr) override { shareMem.arrAcc = arr; }
    void PreInitialize() override;
    void InitializeComponents() override;
    void CreateEntityObject(std::string_view rangeWallEffect);

    static void Describe(TypeBuilder<EntityRangeWall>& t);

private:
    void OnTemplateLoaded(const Ref<GameObject>& prefab) override;
    void OnInstantiated(Ref<GameObject> instance) override;

    Ref<Transform> frontWall, backWall, leftWall, rightWall;
    LuaCSMemory::ShareMemRangeWall shareMem;
};

}
