#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "entities/records/item_records.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Loads and places the vehicle of one model.
class VehicleModelLoader : public Shared
{
public:
    // TODO(character/model): load the vehicle and seat its rider
    void Initialize(ModelView* modelView) {}
    void SetModelVisible(bool visible) {}
    void DestroyAllModel() {}
    void InitVehicleModel(const Entites::VehicleInfo* info) {}
};

}
