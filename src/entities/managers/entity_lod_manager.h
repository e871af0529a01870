#pragma once

#include "app/base_manager.h"
#include "entities/lod_types.h"
#include "entities/names.h"

namespace Draxen::Manager
{

/// Chooses the level of detail of entities.
class EntityLodManager : public DZ::Core::BaseManager
{
public:
    void LoadLodSettings() {}
    bool CheckLODActive(LODType type, std::string_view assetName) const { return false; }  // by those settings

    // TODO(entities/managers): choose the levels of the registered models, and the variants of assets
    void RegisterEntity(Game::ModelView* modelView, LODType lodType) {}
    void UnregisterEntity(const Game::ModelView* modelView) {}
    void SetModelRadius(const Game::ModelView* modelView, float radius) {}
    std::string GetLODAssetName(LODType type, std::string_view assetName) const { return std::string(assetName); }

    static void Describe(TypeBuilder<EntityLodManager>& t);
};

}
