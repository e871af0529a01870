#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "entities/records/addon_records.h"
#include "host/object/event.h"
#include "host/object/object.h"

#include <span>

namespace Draxen::Game
{

/// Loads, hangs and animates the add-ons of one model.
class AddonModelLoader : public Shared
{
public:
    // TODO(character/model): keep a piece in each of nine slots
    void Initialize(ModelView* modelView) {}
    void SetModelVisible(bool visible) {}
    void DestroyAllModel() {}
    void OnLODChanged(bool syncLoad) {}
    void InitAddonModel(std::span<const Entites::AddonItemInfo> addons, LODType lodType) {}
    bool isVisible() const { return true; }
    std::vector<Ref<Renderer>> GetAllRenderers() const { return {}; }

    Event<> eventOnLoaded;
};

}
