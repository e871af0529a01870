#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "entities/records/addon_records.h"
#include "entities/records/colorful_color.h"
#include "entities/records/hair_color.h"
#include "entities/records/ride_fly_info.h"
#include "host/object/event.h"
#include "host/object/object.h"

namespace Draxen::Game
{

/// Loads the mount or the wings of one model.
class RideFlyModelLoader : public Shared
{
public:
    // TODO(character/model): load, place and animate the mount, the wings or the stack
    void Initialize(ModelView* modelView) {}
    void SetModelVisible(bool visible) {}
    void DestroyAllModel() {}
    void OnLODChanged(bool syncLoad) {}
    void SetColorFromHair(const std::optional<Entites::HairColor>& color, const std::optional<Entites::ColorfulColor>& colorful)
    {}
    void SetFoxColor(const Entites::FoxPartColor& color) {}
    void InitVehicleModel(bool forceSyncLoad, const Entites::RideFlyInfo* info) {}
    void SetHorsePlayerModelVisible(bool visible) {}
    void AppendAllClothColliders() {}  // to the cloth of the body
    bool IsAnimatorRuning() const { return false; }
    int GetModelId() const { return 0; }

    std::vector<Ref<Renderer>> renderers;
    Event<> eventVehicleLoaded, eventVehicleUnload;
};

}
