#pragma once

#include "entities/kinds/creatures/entity_sprite.h"

#include <set>

namespace Draxen::Entites
{

/// What characters board and ride on. It hangs on the main player's model, follows a bone of its rider, or carries its riders
/// on its own bones.
class EntityVehicle : public EntitySprite
{
public:
    using EntitySprite::EntitySprite;

    void CommonUpdate() override;
    void CommonLateUpdate() override;
    void StartMoveAnim() override;
    void OnDestroyEntity() override;

    void VehicleLoadPlayer(CombatEntity* entity, std::string_view playerBone, std::string_view vehicleBone, Vector3 offset,
                           bool withPlayer, bool toMan, bool hasRoute);
    void VehicleUnloadPlayer(uint32_t entityId, CombatEntity* entity, bool changeSeat);
    bool Carries(uint32_t entityId) const { return seats.Contains(entityId); }  // on its own bones
    void SetForbidUpdateRot(uint32_t entityId, bool forbidUpdateRot);
    void ChangeVehicleLayer(int layer);
    void FollowDriver(const CombatEntity& driver);                  // as far as he has gone and turned since he was seated
    void ProcessOwnerMove(const ActorRenderData& actorRenderData);  // moves to where the logic has put its rider

    bool moveWithPlayer = false;  // it hangs on the main player
    bool vehicleToMan = false;    // it follows its rider; this stays for later riders
    bool copyVehicle = false;     // it takes its rider's positions
    bool hasRouteId = false;
    bool isSwing = false;  // riders are placed in the update, not the late update

    static void Describe(TypeBuilder<EntityVehicle>& t);

private:
    struct Seat {
        std::string boneName;
        Ref<Transform> bone;  // without one the rider is at the position agent
        Vector3 offset;       // along the world's axes
        bool forbidUpdateRot = false;
        Vector3 place;  // of the rider, as he was seated
        Quaternion rotation;
    };

    bool HangsOn(uint32_t playerId) const { return moveWithPlayer && entitySet.contains(playerId); }
    void HangOn(EntityMainPlayer& player);
    void FollowNewBodies();
    void Carry(CombatEntity& rider, std::string_view vehicleBone, Vector3 offset);
    void HoldStill(CombatEntity& rider) const;
    void PlaceRider(uint32_t riderId, Seat& seat);
    void UpdateVehicleEntities();

    /// How it hangs on the main player, or he on it.
    struct Hanging {
        Ref<EntityMainPlayer> player;
        std::string playerBone, vehicleBone;
        bool toMan = false;
        Ref<Transform> playerBody, vehicleBody;
    };

    Hanging hanging;                   // while `moveWithPlayer`
    OrderedMap<uint32_t, Seat> seats;  // by rider
    std::set<uint32_t> entitySet;      // everyone on board, in whatever way
};

}
