#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "entities/records/item_records.h"
#include "host/object/object.h"

#include <span>

namespace Draxen::Game
{

/// Loads and hangs the weapons of one model.
class WeaponModelLoader : public Shared
{
public:
    // TODO(character/model): keep the main and the secondary weapon
    void Initialize(ModelView* modelView) {}
    void SetModelVisible(bool visible) {}
    void DestroyAllModel() {}
    void OnLODChanged(bool syncLoad) {}
    void InitWeaponModel(bool forceSyncLoad, std::span<const Entites::WeaponItemInfo> weapons, LODType lodType) {}
    void SetSecondaryWeaponShadow(bool forceRealTime) {}
};

}
