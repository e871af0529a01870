/*
 * Finds what lies under a screen point by casting a ray from the camera. Scripts can hang numbered
 * spheres on an entity and ask which one was hit, or ask how many colliders of the NPC layer are
 * there. The list of spheres and the map of their indices are filled and emptied together.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"

namespace Draxen::Manager
{

static constexpr float PICK_DISTANCE = 50;
static constexpr int MAX_NPC_HITS = 5;

static std::span<RayHit> Pick(Vector2 screenPoint, std::span<RayHit> hits, uint32_t layers)
{
    const Ray ray = AppFacade::cameraManager->ScreenPointToRayWithScale(screenPoint);
    // Cuts the caller's buffer down to the part that was filled; its size is therefore also the
    // limit on hits.
    return hits.first(static_cast<size_t>(CollisionScene::CastRay(ray, hits, PICK_DISTANCE, layers)));
}

Vector3 EntityManager::CreateSphereCollider(uint32_t parentEntityId, Vector3 position, float radius, int index)
{
    Transform& agent = *GetEntity(parentEntityId)->positionAgent;  // throws before anything is made
    const Ref<GameObject> object = GameObject::Create("colliderBox");
    Transform& node = object->transform();
    node.SetParent(&agent);
    node.SetLocalPosition(position);
    object->AddComponent<SphereCollider>()->SetRadius(radius);

    colliders.push_back(object);
    // Keyed by the id of the transform, because OnClickSpereCollier looks up the transform of the
    // collider hit.
    instanceIdToIndexMap[node.Id()] = index;
    return node.position();
}

void EntityManager::DestroySphereCollider()
{
    for (const Ref<GameObject>& object : std::exchange(colliders, {})) DestroyLater(object.Get());
    instanceIdToIndexMap.clear();
}

int EntityManager::OnClickSpereCollier(Vector2 pos) const
{
    // One more than there are spheres, so the buffer has room even when there are none.
    std::vector<RayHit> hits(colliders.size() + 1);
    for (const RayHit& hit : Pick(pos, hits, LayerDefine::MaskOf(LayerDefine::LAYER_DEFAULT, LayerDefine::LAYER_NPC_COLLISION))) {
        const auto found = instanceIdToIndexMap.find(hit.collider->transform().Id());
        if (found != instanceIdToIndexMap.end()) return found->second;
    }
    // As 0 means no sphere, an index of 0 could not be told from a miss.
    return 0;
}

int EntityManager::CheckIsClickNPCModel(Vector2 pos) const
{
    RayHit hits[MAX_NPC_HITS];
    // With seven colliders under the point the answer is 5.
    return static_cast<int>(Pick(pos, hits, LayerDefine::MaskOf(LayerDefine::LAYER_NPC)).size());
}

}
