#pragma once

#include "entities/actor_render_data.h"
#include "entities/names.h"
#include "host/object/object.h"
#include "script/voxel_vector3.h"

#include <memory>

namespace Draxen::Game
{
class ShaderView;
}

namespace Draxen::Entites
{

/// One actor of the world: a scene object with what the scripts and the logic know of it.
class Entity : public Shared
{
public:
    static constexpr uint32_t MAX_ACTOR_ID = 10000;  // from here on the ids are actors of the native logic library

    /// Whose colliders block movement: default, ground, air walls, walls for walkers only, homes and bodies of NPCs.
    static constexpr uint32_t MOVE_COLLIDER_LAYER = 0x20D0401;

    explicit Entity(GameObject* go);
    ~Entity() override;

    virtual bool isMainPlayer() const { return false; }
    virtual VoxelRuntime::VoxelVector3 GetVoxelPosition() const
    {
        return {clientWorldData.x, clientWorldData.y, clientWorldData.z};
    }

    // ---- the block that the native logic library writes
    void CreateClientWorldDataPtr();
    void UpdateClientWorldData();  // after each logic frame
    void RemoveClientWorldDataPtr();

    // whether the darkened world of the blind concerns it
    void SetBlindnessBool();
    void RestoreBlindnessBool();

    static void Describe(TypeBuilder<Entity>& t);

    uint32_t id = 0;
    Ref<GameObject> gameObject;
    Ref<Game::ShaderView> shaderView;  // of its model
    Ref<Transform> positionAgent;      // carries the position and yaw in the world
    ActorRenderData clientWorldData;
    std::unique_ptr<ActorRenderData> clientWorldDataPtr;  // at this address as long as the library knows the actor

protected:
    virtual void AddActorPositionFilterData() {}  // a new position has come
    virtual void RefreshFilterTimeAndPos() {}     // none has
};

}
