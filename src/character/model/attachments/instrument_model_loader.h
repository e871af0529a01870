#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "entities/records/item_records.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Loads the instrument of one model, with its chair, its support and its add-ons.
class InstrumentModelLoader : public Shared
{
public:
    // TODO(character/model): load, place and animate them
    void Initialize(ModelView* modelView) {}
    void SetModelVisible(bool visible) {}
    void DestroyAllModel() {}
    void InitializeInstrumentModel(const Entites::InstrumentInfo* info) {}
};

}
