/*
 * Sets an entity up from a shared array: the array is attached first, PreInitialize reads it, and
 * the effect generator has to be created before it is initialised.
 */
#pragma once

#include "entities/movable/movable_entity.h"
#include "script/share_mem.h"

namespace Draxen::Entites
{

/// An invisible entity that carries effects and a name plate.
class EntityEmpty : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    void SetShareMemArr(LuaJitArrAccess* arr) override { shareMem.arrAcc = arr; }
    void PreInitialize() override;
    void CreateViewComponents() override;
    void InitializeViewComponents() override { InitEffectGenerator(); }

    static void Describe(TypeBuilder<EntityEmpty>& t);

private:
    LuaCSMemory::ShareMemEmpty shareMem;
};

}
