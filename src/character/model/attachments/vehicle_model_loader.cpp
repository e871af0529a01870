/*
 * Queues the loading of a character's vehicle and places the result, either under a bone of the
 * character or as the carrier he is seated on. A request becomes a task that holds its own copy of
 * the record. When its turn comes the previous vehicle is removed, and after loading the task
 * itself becomes the worn vehicle that later visibility and removal calls act on. A record without
 * hang data turns into an empty task, which serves as removal.
 */
#include "character/model/attachments/vehicle_model_loader.h"

#include "character/model/body/physique_model_loader.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "core/putil.h"

namespace Draxen::Game
{

/// With model id 0 it removes the vehicle.
class VehicleModelLoadTask : public PrefabLoadTask
{
public:
    explicit VehicleModelLoadTask(Entites::VehicleInfo record) : info(std::move(record))
    {
        assetName = GetAssetName(info.modelId, info.modelSubId, true);
        bundlePath = GetBundlePath(info.modelId, assetName, true);
    }

    const std::string& entityBone() const { return info.hangData->attachHp; }
    const std::string& vehicleBone() const { return info.hangData->hangHp; }
    // Scaled with the model, so an offset of 0.5 at modelScale 2 becomes 1.
    Vector3 offset() const { return info.hangData->offset * info.modelScale; }

    const Entites::VehicleInfo info;
};

VehicleModelLoader::VehicleModelLoader() = default;
VehicleModelLoader::~VehicleModelLoader() = default;

void VehicleModelLoader::InitVehicleModel(const Entites::VehicleInfo* info)
{
    const auto task = Make<Task>(info && info->hangData ? *info : Entites::VehicleInfo{});
    modelView->queue->PushTask(task, Call(this, &VehicleModelLoader::OnVehicleModelWillLoad, task),
                               Call(this, &VehicleModelLoader::OnVehicleModelLoaded, task));
}

bool VehicleModelLoader::OnVehicleModelWillLoad(const Held<Task>& task)
{
    // Ids alone decide: a record that differs just in scale or hang data leaves the worn vehicle
    // as it is.
    if (vehicle && vehicle->info.modelId == task->info.modelId && vehicle->info.modelSubId == task->info.modelSubId) return false;
    DestroyAllModel();
    return task->info.modelId != 0;
}

void VehicleModelLoader::OnVehicleModelLoaded(const Held<Task>& task)
{
    if (!task->modelObj) return task->Destroy();
    // Set before SetModelVisible below, which acts on this member.
    vehicle = task;
    ModelPiece& piece = task->Wear(*modelView);
    piece.TakeModelLayer();
    piece.RegisterRenderers(ModelPart::Vehicle, Search::All, ModelPiece::Motion::All);
    SetModelVisible(modelView->IsVisible(false));

    // Without both bone names there is no place for it, so it stays loaded but inactive.
    if (task->entityBone().empty() || task->vehicleBone().empty())
        piece.object->SetActive(false);
    else if (task->info.reverse)
        CarryRider(*task);
    else
        HangOnRider(*task);
}

/// The vehicle's node for the rider ends at the negated offset from his bone.
void VehicleModelLoader::HangOnRider(const Task& task) const
{
    const Ref<Transform> bone = task.piece->FindHangBone(task.entityBone());
    if (!bone) return;
    Transform& node = task.piece->transform();
    PlaceUnder(node, bone.Get(), task.info.modelScale);
    node.SetLocalPosition(task.offset());
    // When MeetAnchor fails the offset is dropped too, and the node sits at the bone's origin.
    if (!MeetAnchor(node, task.vehicleBone())) node.SetLocalPosition(Vector3::Zero);
}

void VehicleModelLoader::CarryRider(const Task& task) const
{
    Transform& node = task.piece->transform();
    PlaceUnder(node, modelView->modelRoot.Get());
    const Ref<Transform> seat = Utility::PUtil::FindByName(node, task.vehicleBone());
    const Ref<Transform> bone = task.piece->FindHangBone(task.entityBone());
    const Ref<Transform> rider = modelView->physiqueModel->rider();
    // The bone's place in the rider's own space is subtracted from the offset: with offset height
    // 1 and bone height 0.4 the result is 0.6. A missing bone or rider subtracts nothing.
    const Vector3 held = bone && rider ? rider->InverseTransformPoint(bone->position()) : Vector3::Zero;
    task.piece->SeatRider(seat.Get(), 1, task.offset() - held);
}

void VehicleModelLoader::DestroyAllModel()
{
    if (const Held<Task> task = std::exchange(vehicle, nullptr)) task->Destroy();
}

void VehicleModelLoader::SetModelVisible(bool visible)
{
    if (vehicle) vehicle->piece->SetRenderersEnabled(visible);
}

}
