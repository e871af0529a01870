#pragma once

#include "character/animation/names.h"
#include "character/model/attachments/attachment_loader.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/render/model_part.h"
#include "entities/records/addon_records.h"
#include "entities/records/ride_fly_info.h"
#include "host/object/event.h"

namespace Draxen
{
class MovePhysics;
}

namespace Draxen::Game
{

/// Loads a mount, wings, or one model of a stack. With model id 0 it removes what is ridden.
class RideFlyModelLoadTask : public PrefabLoadTask
{
public:
    RideFlyModelLoadTask(Entites::RideFlyInfo record, bool sync, LODType lodType);

    std::string GetOriginAssetName() const { return GetAssetName(info.modelId, info.modelSubId, true); }
    bool IsModel(int modelId, int modelSubId) const { return info.modelId == modelId && info.modelSubId == modelSubId; }

    const Entites::RideFlyInfo info;
    const Entites::HangData hang;
};

/// Loads and places what one model rides: a mount, wings, or a stack of models that stand on each other. Requests take effect in
/// the order of the queue, but a stack removes at once what is there, and overtakes the requests that still wait.
class RideFlyModelLoader : public AttachmentLoader
{
public:
    void Initialize(ModelView* owner);
    void InitVehicleModel(bool sync, const Entites::RideFlyInfo* info);  // the same models stay as they are
    void DestroyAllModel() { ReplaceWith({}, {}); }
    void OnLODChanged(bool syncLoad);
    void ChangeVehicleState(bool active);  // places it again, at its active or its inactive hang point
    void SeatLateBody();                   // one that came after the mount or the wings
    void LetFlierMove() const;             // unless a take-off runs, which ends by itself

    void SetModelVisible(bool visible);  // its renderers: the rider sits within its objects
    void SetHorsePlayerModelVisible(bool visible);
    bool Hides(const Transform& carried) const;  // with the mount on which it hangs

    // A single model has the colour of the rider's hair, or of fox fur while that is plain.
    void SetFoxColor(const Entites::FoxPartColor& color);
    void ApplyFoxColor() const;
    void AppendAllClothCollidersToBody();

    // Of a stack: about its bottom model
    int GetModelID() const { return models.empty() ? 0 : models.back()->info.modelId; }
    Ref<GameObject> GetLoadedObject() const;
    bool IsHorseAnimatorRuning() const;
    static int RiderPose(const Entites::MovableEntity& rider);  // the state in which he sits

    bool vehicleVisible = true;  // false hides whatever is ridden, also later; takes effect with `SetModelVisible`
    std::vector<Ref<Renderer>> renderers;
    Event<> eventVehicleLoaded, eventVehicleUnload;

private:
    using Task = RideFlyModelLoadTask;
    enum class Placed { Nothing, Mount, Wings };

    // Loading
    void PushSingle(const Entites::RideFlyInfo& info, bool sync);
    bool OnVehicleModelWillLoad(const Held<Task>& task, int stacksBefore);
    void OnVehicleModelLoaded(const Held<Task>& task, int stacksBefore);
    bool OnLodMeshWillLoad(const Held<GroupTask>& group);
    bool Wear(Task& task, ModelPart part);  // true when it has chains
    void OnAllWorn();
    void ReplaceWith(std::vector<Held<Task>> next, std::optional<Entites::StackRideListInfo> nextStack);
    void SetClothColliders(std::vector<Ref<ClothCollider>> colliders);

    // Stacks
    void InitStackRideModelLoadTasks(const Entites::RideFlyInfo& info, bool sync);
    bool CheckNeedReloadStackRide(const Entites::StackRideListInfo& stack) const;
    bool OnStackRideAllModelLoaded(const Held<GroupTask>& meshes, const Held<Task>& top);
    void SetUpSway();

    // Placing
    bool IsComplete() const;
    void SetObjectsActive(bool active);
    void SetHorse(const std::string& holdPosition);
    void SetWing(const std::string& holdPosition);
    Ref<DZ::Animations::PlayableController> StartController(Task& task) const;
    Ref<DZ::Animations::PlayableController> StartLeadingController(Task& task) const;
    void StartRiding(Entites::CombatEntity& rider, const Transform& seat);
    void StartFlying(Entites::CombatEntity& flier, const Held<Task>& wings);
    Routine FlyStartRoutine(Ref<Entites::CombatEntity> flier, Held<Task> wings);
    void Dismount(Task& top);
    void TakeOffWings(Task& wings);

    std::vector<Held<Task>> models;  // a single model enters when it has loaded, a stack when it is requested, its top first
    std::optional<Entites::StackRideListInfo> stackRideInfo;
    int stackRequests = 0;

    Placed placed = Placed::Nothing;
    Ref<Entites::CombatEntity> placedEntity;
    Ref<Transform> playerModelTransform;  // the rider's skeleton while it sits on a mount
    Ref<MovePhysics> movePhysicsCom;
    RoutineRef flyStartRoutine;
    std::vector<Ref<ClothCollider>> clothColliders;  // lent to the cloth of the body

    std::optional<Entites::FoxPartColor> foxColor;
    LODLevel currentLODLevel = LODLevel::LODLevel0;
    bool forceSyncLoad = false;
    bool vehicleStates = true;
};

}
