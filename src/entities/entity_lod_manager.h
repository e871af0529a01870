#pragma once

#include "app/base_manager.h"
#include "entities/lod_types.h"

namespace Draxen::Manager
{

/// Chooses the level of detail of entities.
class EntityLodManager : public DZ::Core::BaseManager
{
public:
    void LoadLodSettings() {}
    bool CheckLODActive(LODType type, std::string_view assetName) const { return false; }  // by those settings

    static void Describe(TypeBuilder<EntityLodManager>& t);
};

}
