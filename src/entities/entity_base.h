#pragma once

#include "entities/names.h"
#include "host/object/object.h"

namespace Draxen::Entites
{

/// What the entity manager needs of an entity: its id and its work in each frame.
class EntityBase : public Shared
{
public:
    virtual void CommonUpdate() {}
    virtual void CommonLateUpdate() {}
    virtual void OnDestroy();  // stops its routines and cancels its queued instantiations

    static void Describe(TypeBuilder<EntityBase>& t);

    uint32_t id = 0;
};

}
