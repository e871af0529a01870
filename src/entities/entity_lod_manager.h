#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

/// Chooses the level of detail of entities.
class EntityLodManager : public DZ::Core::BaseManager
{
public:
    enum class LODType { HDLod = -1, NoLod, MainPlayer, OtherPlayer, Npc, UIAvatar };

    void LoadLodSettings() {}
    bool CheckLODActive(LODType type, std::string_view assetName) const { return false; }  // by those settings

    static void Describe(TypeBuilder<EntityLodManager>& t);
};

}
