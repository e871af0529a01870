/*
 * Casts rays from screen points, the camera or the player to find what was clicked or aimed at,
 * and reports on flocks of boids. Clicks on furniture and ground go out through action callbacks,
 * while locked targets are written as ids into the array given to SetHitIdsArray, which must be
 * set first. Character casts share the hitResults buffer; furniture has a buffer of its own. Flock
 * queries measure from the player's position and return the same figures through a table or an
 * array.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/simple_entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/scene/game_object.h"
#include "movement/motor/player_motor_view.h"
#include "script/lua_table.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/plates/top_logo.h"
#include "ui/hud/plates/top_logo_manager.h"
#include "world/boids/boids_group.h"
#include "world/boids/boids_manager.h"

#include <algorithm>

namespace Draxen::Entites
{

using Boids::BoidsGroup;

namespace
{

using namespace LayerDefine;

constexpr uint32_t TOPLOGO_LAYERS = MaskOf(LAYER_UI_TOPLOGO);
constexpr uint32_t GROUND_LAYERS = MaskOf(LAYER_WATER, LAYER_GROUND, LAYER_OCEAN_WATER);
constexpr uint32_t TARGET_LAYERS = MaskOf(LAYER_MAIN_PLAYER, LAYER_PLAYER, LAYER_NPC, LAYER_NPC_COLLISION, LAYER_MONSTER);
// Kept out of TARGET_LAYERS so that OnClickLockTarget can fall back on pets only when nothing else
// was hit.
constexpr uint32_t PET_LAYERS = MaskOf(LAYER_PET);
constexpr uint32_t NPC_LAYERS = MaskOf(LAYER_NPC, LAYER_NPC_COLLISION);

Ray RayThrough(Vector2 screenPoint)
{
    return AppFacade::cameraManager->ScreenPointToRayWithScale(screenPoint);
}

std::span<RayHit> CastAll(const Ray& ray, std::span<RayHit> hits, float length, uint32_t layers)
{
    // The result is a view into the caller's buffer, so the next cast into that buffer overwrites
    // it.
    return hits.first(static_cast<size_t>(CollisionScene::CastRay(ray, hits, length, layers)));
}

/// The node itself or the ancestor whose parent passes the test.
const Transform* FindChildOf(const Transform* node, auto isParent)
{
    while (node->parent() && !isParent(*node->parent())) node = node->parent();
    // The climb also stops at a node without a parent. In that case no ancestor passed the test,
    // and the answer is null.
    return node->parent() ? node : nullptr;
}

std::optional<int> FurnitureId(const RayHit& hit)
{
    const Transform* const piece =
        FindChildOf(&hit.collider->transform(), [](const Transform& node) { return node.name().starts_with("HomeInstance"); });
    // The number stands before the first underscore of the piece's name: "123_chair" gives 123. A
    // name that does not begin with a number gives no id.
    return piece ? ParseInt(Split(piece->name(), '_').front()) : std::nullopt;
}

Vector3 AimPoint(Vector3 origin, Vector3 direction, float length)
{
    // Normalised so that length is a true distance whatever the caller passes. With origin (0, 2,
    // 0), direction (0, 0, 3), length 10 and no ground hit, the result is (0, 2, 10).
    const Ray ray{origin, direction.Normalized()};
    RayHit hit;
    return CollisionScene::CastRay(ray, hit, length, GROUND_LAYERS) ? hit.point : ray.origin + ray.direction * length;
}

// Worked out in one place so that OnCheckBoidsCullingInfo and OnCheckBoidsCullingInfoNew cannot
// disagree.
struct Culling {
    bool isTrace, isCulled;
    float sqrDis;

    Culling(const BoidsGroup& group, Vector3 viewer, float maxDistance)
        : isTrace(group.shape == Boids::BoidsShape::Trace), sqrDis((group.boidsPosition - viewer).SquaredLength())
    {
        // The stricter limit wins, and squares are compared to save the root. For a cull distance
        // of 30, a maximum of 20 and a flock 25 away, 625 exceeds 400 and the flock is culled.
        const float limit = std::min(group.cullDistance, maxDistance);
        isCulled = sqrDis > limit * limit;
    }
};

}

// ---- Name plates, furniture and the ground

bool EntityMainPlayer::OnClickToplogo(Vector2 pos)
{
    RayHit hit;
    if (!CollisionScene::CastRay(AppFacade::uiManager->ScreenPointToRayWithScale(pos), hit, Mathx::Infinity, TOPLOGO_LAYERS))
        return false;
    const auto plate = TryGetToplogoByColliderGo(hit.collider->gameObject());
    if (!plate) return false;
    // Gets the object that was touched rather than the plate's topmost node, so the plate can tell
    // which part was hit.
    plate->OnClickInteraction(&hit.collider->gameObject());
    return true;
}

Ref<TopLogos::TopLogo> EntityMainPlayer::TryGetToplogoByColliderGo(const GameObject& touched)
{
    const Ref<GameObject> root = AppFacade::uiManager->toplogoRoot();
    // Each plate hangs directly below the root and bears its entity id as its name, so the climb
    // from any collider inside it ends at the node with the id.
    const Transform* const plate =
        FindChildOf(&touched.transform(), [&](const Transform& node) { return &node.gameObject() == root.Get(); });
    const std::optional<int64_t> entityId = plate ? ParseLong(plate->name()) : std::nullopt;
    // Parsed wide and then checked, because a cast alone would wrap: 4294967297 would turn into
    // entity 1.
    if (!entityId || !std::in_range<uint32_t>(*entityId)) return nullptr;
    return AppFacade::toplogoManager->GetToplogoByEntityId(static_cast<uint32_t>(*entityId));
}

bool EntityMainPlayer::OnClickHomeObject(Vector2 pos, int layerMask, int count, int minDist, int maxDist)
{
    constexpr int MAX_COUNT = 65536;

    // The buffer is made on the first call and kept. A different count in later calls has no
    // effect.
    if (!homeHitResults) {
        if (count < 0 || count > MAX_COUNT) throw std::out_of_range(Format("OnClickHomeObject: a buffer of {0} hits", count));
        homeHitResults.emplace(static_cast<size_t>(count));
    }
    const auto hits = CastAll(RayThrough(pos), *homeHitResults, static_cast<float>(maxDist), static_cast<uint32_t>(layerMask));
    if (hits.empty()) return false;

    // Searched for, so that nothing depends on the order in which the cast returns its hits.
    const RayHit& nearest = *std::ranges::min_element(hits, {}, &RayHit::distance);
    int picked = -1;
    std::vector<int> homeHitInRange;
    for (const RayHit& hit : hits) {
        // minDist is the depth behind the nearest hit within which furniture still counts. With a
        // minDist of 2 and hits at 10, 11 and 13, the first two are considered and the third is
        // not.
        const std::optional<int> furniture =
            hit.distance - nearest.distance <= static_cast<float>(minDist) ? FurnitureId(hit) : std::nullopt;
        if (!furniture) continue;
        // Compared by address, as nearest refers to an element of hits. If the nearest hit is no
        // furniture, picked stays -1 while pieces close behind it are still listed. A piece with
        // several colliders can be listed more than once.
        if (&hit == &nearest)
            picked = *furniture;
        else
            homeHitInRange.push_back(*furniture);
    }
    actionClickHomeObject(picked, homeHitInRange);
    // True means that something on the layers was hit, even if none of it was furniture.
    return true;
}

bool EntityMainPlayer::OnClickGameGround(Vector2 pos)
{
    // Checked before the cast, so a click during a skill, a forced position or a flight that
    // forbids moving is not taken at all.
    if (isUsingSkill || ForceActorPos() || flyForbidMove || !playerMotorView->CanStateNaviState()) return false;
    RayHit hit;
    if (!CollisionScene::CastRay(RayThrough(pos), hit, Mathx::Infinity, GROUND_LAYERS)) return false;
    actionClickMove(hit.point);
    return true;
}

// ---- Characters

void EntityMainPlayer::SetHitIdsArray(LuaArrAccess* array)
{
    // With null here InnerCheckClick finds nothing, and OnClickLockTarget returns 0.
    hitIdsArr = array;
}

int EntityMainPlayer::OnClickLockTarget(Vector2 pos)
{
    const Ray ray = RayThrough(pos);
    const int found = InnerCheckClick(ray, TARGET_LAYERS);
    return found > 0 ? found : InnerCheckClick(ray, PET_LAYERS);
}

int EntityMainPlayer::InnerCheckClick(const Ray& ray, uint32_t layerMask)
{
    constexpr float DEPTH = 2;  // behind the first hit

    // A first cast finds how far away the nearest hit is, and a second collects everything down to
    // DEPTH behind it. A first hit at 8 gives a ray of length 10, so characters standing close
    // together are all found, but none far behind them.
    RayHit first;
    if (!hitIdsArr || !CollisionScene::CastRay(ray, first, Mathx::Infinity, layerMask)) return 0;
    int found = 0, slot = 0;
    for (const RayHit& hit : CastAll(ray, hitResults, first.distance + DEPTH, layerMask)) {
        ++slot;
        const int objectId = hit.collider->gameObject().Id();
        std::optional<uint32_t> touched;
        // An entity that is known but not visible counts as no hit. The simple entities are asked
        // only about objects that the entity manager does not know.
        if (const Ref<Entity> entity = AppFacade::entityManager->GetEntityByInstanceId(objectId)) {
            if (entity->isModelVisibleIgnoreBlock) touched = entity->id;
        } else if (const auto simple = AppFacade::simpleEntityManager) {
            if (const auto entry = simple->GetEntityByInstanceId(objectId)) touched = entry->id;
        }
        if (!touched) continue;
        // A double holds every 32-bit id exactly.
        hitIdsArr->SetDouble(slot, *touched);
        ++found;
    }
    return found;
}

uint32_t EntityMainPlayer::CheckClickGameNpc(Vector2 pos)
{
    // Uses the same hitResults as InnerCheckClick, so neither may be called while the hits of the
    // other are still being read.
    for (const RayHit& hit : CastAll(RayThrough(pos), hitResults, Mathx::Infinity, NPC_LAYERS)) {
        const Ref<Entity> entity = AppFacade::entityManager->GetEntityByInstanceId(hit.collider->gameObject().Id());
        if (entity && entity->isModelVisibleIgnoreBlock) return entity->id;
    }
    return 0;
}

// ---- Where skills aim

Vector3 EntityMainPlayer::GetFloatSkillPos(float rayLength) const
{
    // Aims from the camera's focus along its view, whereas GetFlySkillEmptyPos goes from the
    // player along his own facing. Both stop at the first ground or water.
    return AimPoint(AppFacade::cameraManager->GetCameraFocusPos(), AppFacade::cameraManager->GetCameraForwardVec(), rayLength);
}

Vector3 EntityMainPlayer::GetFlySkillEmptyPos(float rayLength) const
{
    return AimPoint(positionAgent->position(), positionAgent->forward(), rayLength);
}

// ---- Flocks

bool EntityMainPlayer::OnCheckSceneBoids(LuaTable* groups) const
{
    if (!Boids::BoidsManager::hasInstance() || !groups) return false;
    const auto& flocks = Boids::BoidsManager::instance().GetBoidsGroups();
    // Entries already in the table are not removed, so a caller that reuses it must empty it
    // first.
    for (const Ref<BoidsGroup>& group : flocks) groups->RawSet(group.Id(), Value::Of(group));
    return !flocks.empty();
}

bool EntityMainPlayer::OnCheckBoidsCullingInfo(BoidsGroup* group, LuaTable* info, float maxCulDis) const
{
    if (!group || !info) return false;
    const Culling culling(*group, GetPositionVec3(), maxCulDis);
    info->RawSet("isTrace", Value::Of(culling.isTrace));
    info->RawSet("isCulled", Value::Of(culling.isCulled));
    info->RawSet("sqrDis", Value::Of(culling.sqrDis));
    return true;
}

bool EntityMainPlayer::OnCheckBoidsCullingInfoNew(BoidsGroup* group, LuaArrAccess* info, float maxCulDis) const
{
    if (!group || !info) return false;
    const Culling culling(*group, GetPositionVec3(), maxCulDis);
    // The slots are fixed: 1 for the trace shape, 2 for culled, 3 for the squared distance. A Lua
    // reader relies on this order, as there are no names as in the table.
    info->SetBool(1, culling.isTrace);
    info->SetBool(2, culling.isCulled);
    info->SetDouble(3, culling.sqrDis);
    return true;
}

void EntityMainPlayer::OnNotifyNewBoidsGroupCreated(BoidsGroup* group) const
{
    if (group) actionRegBoidsGroup(group, group->Id());
}

void EntityMainPlayer::OnNotifyBoidsGroupDestroy(BoidsGroup* group) const
{
    // Only the id goes out, the one passed along when the group was created, so a receiver has to
    // keep its groups by id.
    if (group) actionUnRegBoidsGroup(group->Id());
}

}
