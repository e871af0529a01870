/*
 * Keeps an entity and its vehicle together in two separate ways. A vehicle entity is brought to
 * the character by UpdateVehicleEnt, while for a static vehicle the character is brought to a seat
 * on it. The progress of static seating is held in `seat`: a coroutine searches while the object
 * is missing, awaitingAction keeps the node names until an outer action runs, and following has
 * the place refreshed on later updates. These paths meet in InnerLoadStaticVehicle, and
 * UnloadStaticVehicle clears them all.
 */
#include "entities/combat/combat_entity.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/kept_bone.h"
#include "character/model/model_view.h"
#include "entities/kinds/creatures/entity_vehicle.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "movement/motor/motor_view.h"
#include "world/props/static_vehicle.h"

namespace Draxen::Entites
{

// ---- Vehicles that follow it

void CombatEntity::InitVehicleEnt(EntityVehicle* vehicle, std::string_view playerBone, Vector3 offset)
{
    InitVehicleCopy(vehicle ? vehicle->id : 0);
    vehicleBone = {std::string(playerBone), GetBone(playerBone), offset};
    if (const Ref<Transform>& bone = vehicleBone.bone; vehicle && bone)
        vehicle->SetAgentPositionAndRotation(bone->position() + offset, bone->rotation());
}

void CombatEntity::InitVehicleCopy(uint32_t vehicleId)
{
    vehicleEntityId = vehicleId;
    hasVehicleEnt = true;
}

void CombatEntity::RemoveVehicleEnt()
{
    vehicleBone = {};
    vehicleEntityId = 0;
    hasVehicleEnt = false;
}

void CombatEntity::UpdateVehicleEnt()
{
    if (!hasVehicleEnt) return;
    const auto vehicle = GetVehicleEntity();
    if (!vehicle) return;
    if (vehicle->Carries(id)) {  // it moves him, unless the client moves him
        if (isMainPlayer() && !motorView()->LogicMovesPlayer()) vehicle->FollowDriver(*this);
        return;
    }
    // The main player's vehicle takes the agent's pose. For others it hangs on the named bone,
    // with the offset added along the world's axes, not turned with the bone.
    if (isMainPlayer())
        vehicle->SetAgentPositionAndRotation(positionAgent->position(), positionAgent->rotation());
    else if (const Ref<Transform> bone = Game::RefreshBone(skeletonView(), vehicleBone.name, vehicleBone.bone))
        vehicle->SetAgentPositionAndRotation(bone->position() + vehicleBone.offset, bone->rotation());
}

// ---- Static vehicles

void CombatEntity::LoadStaticVehicle(float x, float y, float z, std::string_view hangNode, std::string_view attachNode,
                                     bool needUpdatePos)
{
    if (isTornDown()) return;
    // A new request replaces one that is still searching or waiting, which could otherwise seat
    // the entity on the former vehicle later.
    EndStaticVehicleSearch();
    const SeatNodes nodes{std::string(hangNode), std::string(attachNode)};
    seat.place = {x, y, z};
    const Ref<Transform> vehicle = StaticVehicle::GetStaticVehicle(x, y, z);
    if (!vehicle) {
        seat.search = AppFacade::coroutineManager->BeginEntityCoroutine(CheckStaticVehicleObj({x, y, z}, nodes), Id());
    } else if (InOuterAction() || attachNode.empty()) {
        InnerLoadStaticVehicle(vehicle, nodes);
    } else {
        seat.vehicle = vehicle;
        seat.awaitingAction = nodes;
    }
    if (needUpdatePos) seat.following = nodes;
}

void CombatEntity::UnloadStaticVehicle()
{
    EndStaticVehicleSearch();
    LevelAgent();
    // The colliders are released through seat.vehicle, so `seat` may be cleared only after this.
    SetSeatedPhysics(false);
    seat = {};
}

// Takes its arguments by value because the coroutine outlives the locals of its caller. The
// vehicle is looked up anew after each wait of 2 seconds, so the one used was found in the same
// pass that saw the outer action.
Routine CombatEntity::CheckStaticVehicleObj(Vector3 position, SeatNodes nodes)
{
    Ref<Transform> vehicle;
    while (!vehicle || !InOuterAction()) {
        co_await WaitSeconds{2};
        vehicle = StaticVehicle::GetStaticVehicle(position.x, position.y, position.z);
    }
    InnerLoadStaticVehicle(vehicle, nodes);
    // FindReplacedVehicle stands back while a search is set, so the handle has to be cleared once
    // the seat is taken.
    seat.search = {};
    seat.awaitingAction.reset();
}

void CombatEntity::EndStaticVehicleSearch()
{
    if (seat.search) AppFacade::coroutineManager->EndEntityCoroutine(std::exchange(seat.search, {}), Id());
    seat.awaitingAction.reset();
}

/// Another object takes the vehicle's place when its level of detail changes.
void CombatEntity::FindReplacedVehicle()
{
    // A seated entity needs the new object only when it follows its seat, a waiting one in any
    // case. While it waits no colliders have been added for the vehicle, so there are none to
    // swap.
    const bool isSeated = !seat.awaitingAction;
    if (seat.search || (isSeated && !seat.following)) return;
    if (seat.vehicle && seat.vehicle->gameObject().activeInHierarchy()) return;
    const Ref<Transform> next = StaticVehicle::GetStaticVehicle(seat.place.x, seat.place.y, seat.place.z);
    if (!next) return;
    if (modelView && isSeated) {
        if (seat.vehicle) modelView->AddOrRemoveColliderToPhysic(seat.vehicle.Get(), false);
        modelView->AddOrRemoveColliderToPhysic(next.Get(), true);
    }
    seat.vehicle = next;
}

void CombatEntity::CheckStaticVehicleAction()
{
    FindReplacedVehicle();
    // The exchange empties awaitingAction before seating, so this happens once, and its temporary
    // keeps the node names alive throughout the call.
    if (seat.awaitingAction && seat.vehicle && InOuterAction())
        InnerLoadStaticVehicle(seat.vehicle, *std::exchange(seat.awaitingAction, std::nullopt));
}

void CombatEntity::UpdateStaticVehiclePos()
{
    if (seat.following && seat.vehicle) PlaceOnSeat(*seat.following);
}

void CombatEntity::InnerLoadStaticVehicle(Ref<Transform> vehicle, const SeatNodes& nodes)
{
    // Comes first because both calls below read seat.vehicle.
    seat.vehicle = vehicle;
    PlaceOnSeat(nodes);
    SetSeatedPhysics(true);
}

void CombatEntity::PlaceOnSeat(const SeatNodes& nodes)
{
    const Ref<Transform> hang = nodes.hang.empty() ? seat.vehicle : seat.vehicle->Find(nodes.hang);
    if (!hang) return;
    SetAgentPositionAndRotation(hang->position(), hang->rotation());
    if (nodes.hang.empty() || nodes.attach.empty()) return;

    // `nodes` may refer to seat.following, which goes away when `seat` is cleared, hence the copy.
    const std::string attach = nodes.attach;  // an animation event may unseat it
    if (const auto view = animatorView()) view->ManualUpdateAnimator();
    // Mirrors the bone's offset through the hang node. With the node at height 2 and the bone at
    // 2.9, the agent moves from 2 to 1.1, which brings the bone to 2.
    if (const Ref<Transform> bone = GetBone(attach))
        SetAgentPos(hang->TransformPoint(-hang->InverseTransformPoint(bone->position())));
}

void CombatEntity::SetSeatedPhysics(bool seated)
{
    constexpr int BONE_TYPE = 2;

    if (!modelView) return;
    if (seat.vehicle) modelView->AddOrRemoveColliderToPhysic(seat.vehicle.Get(), seated);
    modelView->SetDynamicBoneActiveWithQuality(!seated, BONE_TYPE);
}

}
