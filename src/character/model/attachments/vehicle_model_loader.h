#pragma once

#include "character/model/attachments/attachment_loader.h"
#include "entities/records/item_records.h"

namespace Draxen::Game
{

class VehicleModelLoadTask;

/// Loads the vehicle of one model. It hangs on a bone of the character, or as a reverse vehicle carries him.
class VehicleModelLoader : public AttachmentLoader
{
public:
    VehicleModelLoader();
    ~VehicleModelLoader() override;

    void InitVehicleModel(const Entites::VehicleInfo* info);  // the same model stays as it hangs
    void DestroyAllModel();
    void SetModelVisible(bool visible);

private:
    using Task = VehicleModelLoadTask;

    bool OnVehicleModelWillLoad(const Held<Task>& task);
    void OnVehicleModelLoaded(const Held<Task>& task);
    void HangOnRider(const Task& task) const;
    void CarryRider(const Task& task) const;

    Held<Task> vehicle;
};

}
