/*
 * Moves riders with a vehicle, or a vehicle with its rider. Boarding takes one of three ways: the
 * main player's body hangs on the vehicle's through hanging, the vehicle follows a rider who
 * boarded with toMan, or the rider gets an entry in seats and is placed at a bone. entitySet holds
 * the riders of all three. VehicleLoadPlayer() makes the link, VehicleUnloadPlayer() undoes
 * whichever applies, and the updates keep places and bodies in step. FollowDriver() goes the other
 * way and moves the vehicle by what a seated driver has moved.
 */
#include "entities/kinds/creatures/entity_vehicle.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "character/animation/view/animator_view.h"
#include "character/model/kept_bone.h"
#include "character/model/skeleton_view.h"
#include "core/engine/transform_ex.h"
#include "core/math_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "movement/motor/motor_view.h"

namespace Draxen::Entites
{

using Utility::MathUtil;

void EntityVehicle::CommonUpdate()
{
    CombatEntity::CommonUpdate();
    if (isTornDown()) return;
    if (moveWithPlayer) FollowNewBodies();
    // A swing places its riders now; for other vehicles that waits until the late update.
    if (isSwing) UpdateVehicleEntities();
}

void EntityVehicle::CommonLateUpdate()
{
    // Seated riders are passed over, since the vehicle moves them; here a rider moves the vehicle.
    for (const uint32_t riderId : entitySet) {
        const auto bearer = AppFacade::entityManager->GetCombatEntity(riderId);
        if (bearer && bearer->vehicleEntityId == id && !Carries(riderId))
            bearer->UpdateVehicleEnt();  // he may have been moved on since his update
    }
    if (!isSwing) UpdateVehicleEntities();
}

void EntityVehicle::StartMoveAnim()
{
    if (const auto view = animatorView()) view->StartMove(1);
}

void EntityVehicle::ChangeVehicleLayer(int layer)
{
    if (modelRoot) modelRoot->gameObject().Visit(true, [layer](GameObject& object) { object.layer = layer; });
}

void EntityVehicle::ProcessOwnerMove(const ActorRenderData& actorRenderData)
{
    clientWorldData = actorRenderData;
    AddActorPositionFilterData();
}

// ---- Boarding and leaving

static EntityVehicle* FindOther(const EntityVehicle& than, auto&& isMeant)
{
    for (const auto& [id, entity] : AppFacade::entityManager->GetEntityDict()) {
        auto* const other = dynamic_cast<EntityVehicle*>(entity.Get());
        if (other && other != &than && isMeant(*other)) return other;
    }
    return nullptr;
}

void EntityVehicle::VehicleLoadPlayer(CombatEntity* entity, std::string_view playerBone, std::string_view vehicleBone,
                                      Vector3 offset, bool withPlayer, bool toMan, bool hasRoute)
{
    CombatEntity& rider = *Ref<CombatEntity>(entity);
    auto* const player = withPlayer ? dynamic_cast<EntityMainPlayer*>(entity) : nullptr;
    // True if he stays aboard in the same way, such as from one bone to another. His record is
    // then overwritten without a full unload, which would let him go in between.
    const bool changesSeat = player ? HangsOn(rider.id) && hanging.toMan == toMan : !toMan && Carries(rider.id);
    const bool hasIt = rider.vehicleEntityId == id || Carries(rider.id) || HangsOn(rider.id);
    if (hasIt && !changesSeat) VehicleUnloadPlayer(rider.id, entity, false);  // he had it in another way
    hasRouteId = hasRoute;
    // Only now, as the unload above takes the id out of the set.
    entitySet.insert(rider.id);
    rider.SetAnimatorTrigger(Game::AnimatorView::QUIT_DISENGAGE_HASH, true);

    if (player) {
        if (auto* const before = FindOther(*this, [&](const EntityVehicle& other) { return other.HangsOn(rider.id); }))
            before->VehicleUnloadPlayer(rider.id, entity, false);
        // HangOn() reads this record and fills in the two bodies, so the rest has to be there
        // before the call.
        hanging = {player, std::string(playerBone), std::string(vehicleBone), toMan, {}, {}};
        if (positionAgent) player->motorView()->GoTo(positionAgent->position(), positionAgent->rotation());
        HangOn(*player);
    } else if (toMan) {
        vehicleToMan = true;
        rider.InitVehicleEnt(this, playerBone, offset);
    } else {
        Carry(rider, vehicleBone, offset);
    }
}

void EntityVehicle::HangOn(EntityMainPlayer& player)
{
    // Both bodies are noted anew at each hang, and FollowNewBodies() compares with them to see
    // when a model has changed.
    hanging.vehicleBody = skeletonView()->skeletonRoot;
    // The camera may have hidden it, and only shows again what is still there.
    TransformEx::ChangeLayersRecursivelyFromTo(*modelRoot, LayerDefine::LAYER_HIDE_ENTITY, gameObject->layer);
    hanging.playerBody = player.skeletonView() ? player.skeletonView()->skeletonRoot : nullptr;
    player.HangOnVehicle(this, hanging.vehicleBody.Get(), hanging.toMan, hanging.playerBone, GetBone(hanging.vehicleBone).Get(),
                         modelRoot->localScale().x);
    moveWithPlayer = true;
}

/// Each has returned the other's body when it changed its own.
void EntityVehicle::FollowNewBodies()
{
    const Ref<EntityMainPlayer> player = hanging.player;
    if (!player || player->isTornDown() || !player->skeletonView() || !skeletonView()) return;
    const Ref<Transform> ofPlayer = player->skeletonView()->skeletonRoot, own = skeletonView()->skeletonRoot;
    if (ofPlayer && own && (ofPlayer != hanging.playerBody || own != hanging.vehicleBody)) HangOn(*player);
}

void EntityVehicle::Carry(CombatEntity& rider, std::string_view vehicleBone, Vector3 offset)
{
    PlaceRider(rider.id, seats[rider.id] = Seat{std::string(vehicleBone), GetBone(vehicleBone), offset});
    HoldStill(rider);
}

void EntityVehicle::HoldStill(CombatEntity& rider) const
{
    rider.ForbidPosSync(true);
    if (rider.isFreeFall()) rider.SetFreeFall(false);
    rider.vehicleForbidMoveAnim = true;
    if (copyVehicle) rider.InitVehicleCopy(id);
}

void EntityVehicle::VehicleUnloadPlayer(uint32_t entityId, CombatEntity* entity, bool changeSeat)
{
    entitySet.erase(entityId);
    if (entitySet.empty()) SetMoveDir(0);
    // Asked before the seat is removed, since afterwards a carried rider would look like one that
    // the vehicle followed.
    const bool followedRider = vehicleToMan && !Carries(entityId);
    seats.Remove(entityId);
    // Without an entity only the records are cleared, as when a rider is already gone.
    if (!entity || !entity->positionAgent) return;

    if (auto* const player = dynamic_cast<EntityMainPlayer*>(entity); player && moveWithPlayer) {
        // Cleared before he is let go, so FollowNewBodies() doesn't hang him on again.
        moveWithPlayer = false;
        player->UpdateVehicleEnt();  // it has come as far as he
        player->HangOffVehicle(skeletonView()->transform.Get());
        // The camera may have hidden it with him.
        TransformEx::ChangeLayersRecursivelyFromTo(*modelRoot, LayerDefine::LAYER_HIDE_ENTITY, modelRoot->gameObject().layer);
    } else if (followedRider) {
        const Vector3 place = entity->positionAgent->position();
        SetAgentPositionAndRotation({place.x, place.y, place.z, entity->GetServerPosAngle()});
    }
    if (entity->vehicleEntityId == id) entity->RemoveVehicleEnt();

    // Another vehicle that he has boarded meanwhile keeps him as it found him.
    if (const auto* const seat = FindOther(*this, [&](const EntityVehicle& other) { return other.Carries(entityId); }))
        return seat->HoldStill(*entity);
    if (followedRider) return;
    entity->ForbidPosSync(false);
    entity->vehicleForbidMoveAnim = false;
    if (auto* const other = FindOther(*this, [&](const EntityVehicle& other) { return other.HangsOn(entityId); }))
        return other->HangOn(*other->hanging.player);

    entity->SetAgentPositionAndRotation(entity->isMainPlayer() ? entity->GetPositionVec4() : entity->GetVoxelViewPosition());
    // Overrides the place above: a change of seat leaves him where the vehicle is.
    if (changeSeat) entity->SetAgentPositionAndRotation(GetPositionVec4());
}

void EntityVehicle::OnDestroyEntity()
{
    // Riders would stay where they sat, and the body of a player that hangs on the vehicle would end with it.
    for (const uint32_t riderId : std::set(entitySet))
        VehicleUnloadPlayer(riderId, AppFacade::entityManager->GetCombatEntity(riderId).Get(), false);
    // The riders are let go first, while the views and bodies that the unload needs still exist.
    EntitySprite::OnDestroyEntity();
}

// ---- Seats

void EntityVehicle::SetForbidUpdateRot(uint32_t entityId, bool forbidUpdateRot)
{
    if (Seat* const seat = seats.Find(entityId)) seat->forbidUpdateRot = forbidUpdateRot;
}

void EntityVehicle::UpdateVehicleEntities()
{
    for (auto& [riderId, seat] : seats) PlaceRider(riderId, seat);
}

void EntityVehicle::PlaceRider(uint32_t riderId, Seat& seat)
{
    const Ref<CombatEntity> rider = riderId != 0 ? AppFacade::entityManager->GetCombatEntity(riderId) : nullptr;
    if (!rider) return;
    // The model may have changed and brought new bones, so the bone is refreshed by its name
    // before use.
    Game::RefreshBone(skeletonView(), seat.boneName, seat.bone);
    const Transform& agent = *rider->positionAgent;
    // The offset is added in world axes and doesn't turn with the bone: (1, 2, 0) plus (0, 1, 0)
    // is (1, 3, 0) at any rotation. Without the bone he sits at the vehicle's own position.
    const Vector3 position = seat.bone ? seat.bone->position() + seat.offset : GetPositionVec3();
    const bool isTurned = seat.bone && !MathUtil::Approximately(seat.bone->rotation(), agent.localRotation());
    if (isTurned || !MathUtil::Approximately(position, agent.localPosition())) {
        if (seat.bone && !seat.forbidUpdateRot)
            rider->SetAgentPositionAndRotation(position, seat.bone->rotation());
        else
            rider->SetAgentPosition(position, false);
    }
    seat.place = agent.position();
    seat.rotation = agent.rotation();
}

void EntityVehicle::FollowDriver(const CombatEntity& driver)
{
    // The driver has to have a seat in this vehicle before this is called.
    const Seat& seat = *seats.Find(driver.id);
    const float height = GetPositionVec3().y;
    // What he has moved since he was placed: from x = 10 to 12 gives 2, so a vehicle at 11 goes to
    // 13.
    const Vector3 way = driver.GetPositionVec3() - seat.place;
    Vector3 place = GetPositionVec3() + way;
    // In free flight or diving his height counts too. Otherwise a driver who hasn't moved sideways
    // leaves the vehicle's height as it is, and one who has gets it from the map at the new spot.
    if (!driver.InFreeFly() && !driver.isInDiving())
        place.y = way.x == 0 && way.z == 0 ? height : GetMapHeight(place.x, height, place.z, RAYCAST_LENGTH, false);
    // The turn since he was placed is applied to the vehicle: placed at 30 degrees and now at 50
    // about the same axis, he adds 20, so 90 becomes 110.
    SetAgentPositionAndRotation(place, driver.positionAgent->rotation() * seat.rotation.Inverse() * positionAgent->rotation());
}

void EntityVehicle::Describe(TypeBuilder<EntityVehicle>& t)
{
    t.Name("Draxen.Entites.EntityVehicle").Base<EntitySprite>();
    t.Constructor<GameObject*>();
    t.Method("ChangeVehicleLayer", &EntityVehicle::ChangeVehicleLayer);
    t.Method("SetForbidUpdateRot", &EntityVehicle::SetForbidUpdateRot);
    t.Method("StartMoveAnim", &EntityVehicle::StartMoveAnim);
    t.Method("VehicleLoadPlayer", &EntityVehicle::VehicleLoadPlayer);
    t.Method("VehicleUnloadPlayer", &EntityVehicle::VehicleUnloadPlayer);
    t.Field("copyVehicle", &EntityVehicle::copyVehicle);
    t.Field("isSwing", &EntityVehicle::isSwing);
}

static const Registered<EntityVehicle> registered;

}
