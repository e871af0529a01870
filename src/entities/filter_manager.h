#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/object/vectors.h"

namespace Draxen::Manager
{

/// Smooths the positions of entities that the logic moves.
class FilterManager : public DZ::Core::BaseManager
{
public:
    // TODO(entities/managers): keep a filter for each entity that the scripts name
    void AddFilterData(Entites::MovableEntity* entity, Vector3 currentPos, float targetDir, float targetYDir) {}
    void RefreshTargetTimeAndPos(Entites::MovableEntity* entity) {}
    void ClearFilterData(uint32_t entityId) {}

    static void Describe(TypeBuilder<FilterManager>& t);
};

}
