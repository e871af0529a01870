/*
 * Puts the native voxel library behind calls in world units: move tests, ground and water queries,
 * rays, and the smoothing of heights on steps. Init brings up the library, InitScene builds the
 * SceneTable for the loaded scene, and Destroy undoes both. Move, ground and water queries go
 * straight to the library with positions relative to the manager's minPosition, once
 * CheckInterfaceValid agrees; rays go through the table and miss when there is none. The ground's
 * packed word carries layer, material and trigger, from which the water and trigger checks take
 * their answers.
 */
#include "script/voxels/voxel_manager.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/assets/instantiate.h"
#include "host/logic/entries.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "movement/checks/move_util.h"
#include "resources/resources_manager.h"
#include "script/lua_exception.h"
#include "script/voxels/around_voxel_info_handler.h"
#include "script/voxels/scene_table.h"
#include "script/voxels/voxel_runtime.h"

namespace Draxen
{

using Entites::EntityMainPlayer;
using Utility::MoveUtil;
using VoxelRuntime::SceneTable;
using VoxelRuntime::VoxelCustomDataTools;
using VoxelRuntime::VoxelLayer;
using VoxelRuntime::VoxelVector3;
using Voxels = VoxelRuntime::VoxelRuntime;

// SetClimbHeight overwrites the shared value, so the initial one is kept for Destroy to restore.
static const int UsualClimbHeight = MoveUtil::actorRayHeightCm;  // before any scripts

VoxelManager::VoxelManager() = default;
VoxelManager::~VoxelManager() = default;

void VoxelManager::Init()
{
    BaseManager::Init();
    SceneTable::InitWorld();
    aroundVoxelHandler = Make<AroundVoxelInfoHandler>();
    aroundVoxelHandler->Init();
}

// The table must go before the library does, since its destructor still removes obstacles and
// destroys its scene there.
void VoxelManager::Destroy()
{
    currentVoxelScene = nullptr;
    SceneTable::UnInitWorld();
    minPosition = {};
    enterSpace = false;
    sceneId = 0;
    isSceneLoading = true;
    SetClimbHeight(UsualClimbHeight);
    BaseManager::Destroy();
}

// Stores the id even when no table follows, as RemoveDynamicObject uses it. A table is built only
// if the resource manager's scene name hashes to this id. The old table is dropped first: its
// destructor destroys a scene by id, and on a reload of the same scene that id would be the new
// table's as well.
void VoxelManager::InitScene(int id)
{
    sceneId = id;

    // Rays need the table of the scene that has been loaded.
    currentVoxelScene = nullptr;
    if (!AppFacade::resManager || host::SceneHash(AppFacade::resManager->sceneName) != id) return;
    auto table = std::make_unique<SceneTable>(AppFacade::resManager->sceneName);
    if (table->InitScene(false)) currentVoxelScene = std::move(table);
}

// Limits x and z to the scene and leaves y alone: with an upper corner at 128, x 140 becomes 128.
// Without a table only the lower limits apply.
Vector3 VoxelManager::InScene(Vector3 pos) const
{
    const Vector3 end = currentVoxelScene ? currentVoxelScene->maxPosition : Vector3{Mathx::Infinity, 0, Mathx::Infinity};
    return {Mathx::Clamp(pos.x, minPosition.x, end.x), pos.y, Mathx::Clamp(pos.z, minPosition.z, end.z)};
}

void VoxelManager::onBornInNewSpace()
{
    aroundVoxelHandler->Reload();
    enterSpace = true;
}

// Keeps both units of the shared height in step, so 150 is stored as 150 and as 1.5. TestMove
// hands the whole number to the library.
void VoxelManager::SetClimbHeight(int climbHeight)
{
    MoveUtil::actorRayHeightCm = climbHeight;
    MoveUtil::actorRayHeight = static_cast<float>(climbHeight) / 100;
}

// ---- units

VoxelVector3 VoxelManager::ChangePos2VoxelPos(Vector3 pos) const
{
    return VoxelVector3::FromWorld(pos, minPosition);
}

void VoxelManager::ChangePos2VoxelPos(Vector3 pos, int& vx, int& vy, int& vz) const
{
    const VoxelVector3 voxel = ChangePos2VoxelPos(pos);
    vx = voxel.x;
    vy = voxel.y;
    vz = voxel.z;
}

int VoxelManager::ChangeY2VoxelY(float y) const
{
    return VoxelVector3::FromWorld(y, minPosition.y);
}

float VoxelManager::ChangeVoxelY2PosY(int y) const
{
    return VoxelVector3::ToWorld(y, minPosition.y);
}

// The coordinates are written in any case; the result only tells whether a space has been entered.
bool VoxelManager::ChangeVoxelPos2Pos(int vx, int vy, int vz, float& x, float& y, float& z) const
{
    const Vector3 place = VoxelVector3(vx, vy, vz).ToWorld(minPosition);
    x = place.x;
    y = place.y;
    z = place.z;
    return enterSpace;
}

// ---- moves

/// The logic tests moves of the player whom it controls from his present place. So its answer holds only for moves that begin
/// there.
static bool IsMoveOfControlledPlayer(VoxelVector3 start, Vector3 minPosition)
{
    constexpr float Reach = 1;  // tests begin up to 0.5 above his feet
    const auto me = EntityMainPlayer::logicControl ? AppFacade::me() : nullptr;
    if (!me) return false;
    // The start may stem from either of his two positions, which can lie apart, so the nearer one
    // decides: distances of 1.4 and 0.6 count as 0.6 and pass.
    const Vector3 place = start.ToWorld(minPosition), logicPlace = me->GetVoxelPosition().ToWorld(minPosition);
    return std::min(Vector3::Distance(place, me->GetPositionVec3()), Vector3::Distance(place, logicPlace)) < Reach;
}

// The check comes first: when it fails, the entity is not read and lastPos keeps its value.
// Otherwise entity must not be null.
bool VoxelManager::VoxelTestMove(Entites::Entity* entity, Vector3 endPos, Vector3& lastPos) const
{
    return CheckInterfaceValid() && TestMove(entity->GetVoxelPosition(), endPos, lastPos);
}

bool VoxelManager::VoxelTestMove(Vector3 startPos, Vector3 endPos, Vector3& lastPos) const
{
    return CheckInterfaceValid() && TestMove(ChangePos2VoxelPos(startPos), endPos, lastPos);
}

bool VoxelManager::TestMove(VoxelVector3 start, Vector3 endPos, Vector3& lastPos) const
{
    const VoxelVector3 end = ChangePos2VoxelPos(endPos);
    VoxelVector3 last = ChangePos2VoxelPos(lastPos);
    // The player's test takes no start and no climb height, because the logic goes by his present
    // place; the general one needs both. Neither is given the end's height, so the end is a column
    // rather than a point.
    const bool isFree = IsMoveOfControlledPlayer(start, minPosition)
                            ? Voxels::PlayerVoxelTestMove(end.x, end.z, last.x, last.y, last.z)
                            : Voxels::VoxelTestMoveEx(start.x, start.y, start.z, end.x, end.z, last.x, last.y, last.z,
                                                      MoveUtil::actorRayHeightCm);
    lastPos = last.ToWorld(minPosition);
    return isFree;
}

bool VoxelManager::VoxelTestFly(VoxelVector3 start, Vector3 endPos, Vector3& lastPos) const
{
    if (!CheckInterfaceValid()) return false;
    const VoxelVector3 end = ChangePos2VoxelPos(endPos);
    VoxelVector3 last = ChangePos2VoxelPos(lastPos);
    const bool isFree = IsMoveOfControlledPlayer(start, minPosition)
                            ? Voxels::PlayerVoxelTestFly(end.x, end.y, end.z, last.x, last.y, last.z)
                            : Voxels::VoxelTestFly(start.x, start.y, start.z, end.x, end.y, end.z, last.x, last.y, last.z);
    lastPos = last.ToWorld(minPosition);
    return isFree;
}

bool VoxelManager::VoxelTestFly(Vector3 startPos, Vector3 endPos, Vector3& lastPos) const
{
    return VoxelTestFly(ChangePos2VoxelPos(startPos), endPos, lastPos);
}

bool VoxelManager::VoxelTestDive(VoxelVector3 start, VoxelVector3 end, int& hitSpanMin, int& hitSpanMax,
                                 int& hitSpanCustomData) const
{
    return CheckInterfaceValid() &&
           Voxels::VoxelTestDive(start.x, start.y, start.z, end.x, end.y, end.z, hitSpanMin, hitSpanMax, hitSpanCustomData);
}

bool VoxelManager::VoxelTestDive(Vector3 startPos, Vector3 endPos, float& hitSpanMin, float& hitSpanMax,
                                 int& hitSpanCustomData) const
{
    int low = 0, high = 0;
    const bool isFree = VoxelTestDive(ChangePos2VoxelPos(startPos), ChangePos2VoxelPos(endPos), low, high, hitSpanCustomData);
    hitSpanMin = ChangeVoxelY2PosY(low);
    hitSpanMax = ChangeVoxelY2PosY(high);
    return isFree;
}

// ---- ground

bool VoxelManager::GetGround(Vector3 pos, float& height, int& customData) const
{
    const VoxelVector3 voxel = ChangePos2VoxelPos(pos);
    int top = 0;
    if (!CheckInterfaceValid() || !Voxels::GetVoxelGroundHeight(voxel.x, voxel.y, voxel.z, top, customData)) return false;
    height = ChangeVoxelY2PosY(top);
    // A top of 0 or MAX_SCENE_HEIGHT does not count as ground, although height and customData are
    // already written by then.
    return top > 0 && top != MAX_SCENE_HEIGHT;
}

bool VoxelManager::GetVoxelHeightAndCustomData(Vector3 startPos, float& height, int& customData,
                                               Entites::MovableEntity* lerpEntity) const
{
    float ground = 0;
    if (!GetGround(startPos + Vector3{0, rayHeight, 0}, ground, customData)) return false;
    height = lerpEntity ? LerpHeight(*lerpEntity, ground) : ground;
    return true;
}

float VoxelManager::GetVoxelHeight(Vector3 position, float defaultValue) const
{
    float height = 0;
    int customData = 0;
    return GetVoxelHeightAndCustomData(position, height, customData) ? height : defaultValue;
}

// Falls back to the caller's own y, so an entity over unknown ground keeps its height. With an
// entity given, the result is smoothed and the entity's lastCheckMoveY can change.
float VoxelManager::GetVoxelHeight(Vector3 startPos, Entites::MovableEntity* lerpEntity) const
{
    float height = 0;
    int customData = 0;
    return GetVoxelHeightAndCustomData(startPos, height, customData, lerpEntity) ? height : startPos.y;
}

// Eases an entity onto ground at the given height and remembers that height for the next call. A
// rise of STEP_LERP_LIMIT_MAX or more is taken at once; one no larger than this frame's travel is
// a slope and is added to the current y directly. At speed 5 and 0.02 seconds the slope limit is
// 0.1: with y and the last ground at 2.00, ground at 2.05 is reached at once, whereas 2.20, if
// below the step limit, is approached by a share of the 0.2 left.
float VoxelManager::LerpHeight(Entites::MovableEntity& entity, float height) const
{
    if (!entity.gameObject) return height;
    // 0 stands for no earlier height, so the first call has no rise to judge. This must be read
    // before lastCheckMoveY is overwritten below.
    const float rise = entity.lastCheckMoveY != 0 ? height - entity.lastCheckMoveY : 0;
    const bool isStep = std::abs(rise) >= STEP_LERP_LIMIT_MAX, isSlope = std::abs(rise) <= entity.moveSpeed * Time::deltaTime;
    const float current = entity.GetPositionVec3().y + (isSlope ? rise : 0);  // else he would sink uphill, and hang downhill
    const float distance = std::abs(current - height);
    entity.lastCheckMoveY = height;
    if (distance <= STEP_LERP_LIMIT_MIN || isStep) return height;
    // The minimum step lets the approach finish, as a share of the distance alone would keep
    // shrinking. MoveTowards does not overshoot.
    return Mathx::MoveTowards(current, height, std::max(distance * GetLerpRatio(entity), STEP_LERP_VALUE_MIN));
}

float VoxelManager::GetLerpRatio(const Entites::MovableEntity& entity)
{
    // Above the base speed the share grows in proportion: at twice that speed it is 2 *
    // STEP_LERP_RATIO. At the base speed itself both branches agree, so there is no jump.
    return entity.moveSpeed < STEP_LERP_BASE_SPEED ? STEP_LERP_RATIO : entity.moveSpeed / STEP_LERP_BASE_SPEED * STEP_LERP_RATIO;
}

// Takes bits 7 to 14 of the ground's word: 642 holds trigger 5 and layer 2. A result of -1 means
// no ground, while 0 is what a word without trigger bits gives.
int VoxelManager::GetVoxelTriggerID(Vector3 position) const
{
    float height = 0;
    int customData = 0;
    if (!GetVoxelHeightAndCustomData(position, height, customData)) return -1;
    return VoxelCustomDataTools::DecompressDataNoGC(customData).TriggerInfo;
}

bool VoxelManager::CheckStandGridIsWater(Vector3 checkPos) const
{
    float height = 0;
    int customData = 0;
    return GetVoxelHeightAndCustomData(checkPos, height, customData) &&
           IsLayerWater(VoxelCustomDataTools::DecompressDataNoGC(customData).layer, false);
}

int VoxelManager::GetHitMaterial(int customData)
{
    return VoxelCustomDataTools::DecompressDataNoGC(customData).MateriaInfo;
}

// On water the answer is false, yet height has been set to the surface found.
bool VoxelManager::CheckCanStandAfterDiving(Vector3 checkPos, float& height) const
{
    int customData = 0;
    return GetGround(checkPos, height, customData) &&
           !IsLayerWater(VoxelCustomDataTools::DecompressDataNoGC(customData).layer, false);
}

bool VoxelManager::CheckVoxelExistAtPoint(Vector3 oriPos, int& minLayer, int& maxLayer, int& custom_data) const
{
    const VoxelVector3 voxel = ChangePos2VoxelPos(oriPos);
    return CheckInterfaceValid() && Voxels::CheckVoxelExistAtPoint(voxel.x, voxel.y, voxel.z, minLayer, maxLayer, custom_data);
}

bool VoxelManager::GetVoxelAvoidColliderPos(Vector3 target, float downReserved, float upReserved, bool ignoreWater,
                                            Vector3& res) const
{
    const VoxelVector3 voxel = ChangePos2VoxelPos(target + Vector3{0, 0.1f, 0});
    VoxelVector3 free;
    if (!CheckInterfaceValid() ||
        !Voxels::GetVoxelAvoidColliderPos(voxel.x, voxel.y, voxel.z, ChangeWorldLengthY2VoxelLengthY(downReserved),
                                          ChangeWorldLengthY2VoxelLengthY(upReserved), ignoreWater, free.x, free.y, free.z)) {
        return false;
    }
    // The result here is enterSpace, so res can be filled although false comes back.
    return ChangeVoxelPos2Pos(free.x, free.y, free.z, res.x, res.y, res.z);
}

// ---- water

bool VoxelManager::IsLayerWater(int layer, bool canFreeze)
{
    // Only ocean water depends on canFreeze: layer 4 is water when it is false and not when it is
    // true, while 3 and 5 are water either way.
    return layer == VoxelLayer::LAYER_WATER || layer == VoxelLayer::LAYER_WATER_SHOAL ||
           (layer == VoxelLayer::LAYER_OCEAN_WATER && !canFreeze);
}

bool VoxelManager::IsInWater(Vector3 pos, bool allowOverWaterSurface, bool canFreeze) const
{
    if (!CheckInterfaceValid()) return false;
    const VoxelVector3 voxel = ChangePos2VoxelPos(pos);
    // The strict test asks about the voxel itself and leaves canFreeze out of account. The other
    // one looks at the layer of the ground found for the point, so a point above the surface can
    // count too.
    if (!allowOverWaterSurface) return Voxels::IsVoxelPosInWater(voxel.x, voxel.y, voxel.z);
    int height = 0, customData = 0;
    return Voxels::GetVoxelGroundHeight(voxel.x, voxel.y, voxel.z, height, customData) &&
           IsLayerWater(VoxelCustomDataTools::DecompressDataNoGC(customData).layer, canFreeze);
}

bool VoxelManager::GetWaterDepth(Vector3 oriPos, float& waterDepth) const
{
    const VoxelVector3 voxel = ChangePos2VoxelPos(oriPos);
    int depth = 0;
    if (!CheckInterfaceValid() || !Voxels::GetWaterDepth(voxel.x, voxel.y, voxel.z, depth)) return false;
    waterDepth = ChangeVoxelLengthY2WorldLengthY(depth);
    return true;
}

bool VoxelManager::GetWaterSurface(Vector3 oriPos, float& waterSurfaceHeight, float& waterBottomHeight) const
{
    constexpr int Tolerance = 1000;
    const VoxelVector3 voxel = ChangePos2VoxelPos(oriPos);
    int surface = 0, bottom = 0;
    if (!CheckInterfaceValid() || !Voxels::GetWaterSurface(voxel.x, voxel.y, voxel.z, Tolerance, surface, bottom)) return false;
    waterSurfaceHeight = ChangeVoxelY2PosY(surface);
    waterBottomHeight = ChangeVoxelY2PosY(bottom);
    return true;
}

bool VoxelManager::GetDiveFloatPos(Vector3 oriPos, float& rechableMaxHeight, float& resetSurfaceHeight) const
{
    if (!CheckInterfaceValid()) return false;
    const VoxelVector3 voxel = ChangePos2VoxelPos(oriPos);
    int reachable = 0, surface = 0;
    const bool isKnown = Voxels::GetDiveFloatPos(voxel.x, voxel.y, voxel.z, reachable, surface);
    // Written even when the library has no answer, so the heights mean something only if the
    // result is true.
    rechableMaxHeight = ChangeVoxelY2PosY(reachable);
    resetSurfaceHeight = ChangeVoxelY2PosY(surface);
    return isKnown;
}

// ---- rays

static constexpr int Mask(std::initializer_list<int> layers)
{
    int mask = 0;
    for (const int layer : layers) mask |= 1 << layer;
    return mask;
}

int VoxelManager::GetMoveColliderLayer()
{
    // Gives 1 + 2 + 8 + 64 = 75. Ocean water and shoal have no bit here, so the Raycast overloads
    // without a mask leave them out.
    return Mask({VoxelLayer::LAYER_DEFAULT, VoxelLayer::LAYER_GROUND, VoxelLayer::LAYER_WATER, VoxelLayer::LAYER_AIR_WALL});
}

int VoxelManager::GetCameraColliderLayer()
{
    return Mask({VoxelLayer::LAYER_GROUND, VoxelLayer::LAYER_WATER, VoxelLayer::LAYER_CAMERA_COLLISION});
}

int VoxelManager::GetGroundWaterLayer()
{
    return Mask({VoxelLayer::LAYER_GROUND, VoxelLayer::LAYER_WATER});
}

// Without a table the second operand is skipped, so customData is cleared up front and hit keeps
// the caller's value.
bool VoxelManager::Raycast(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& hit, int& customData) const
{
    customData = 0;
    return currentVoxelScene && currentVoxelScene->Raycast(origin, direction, rayLength, layerMask, hit, customData);
}

bool VoxelManager::Raycast(Vector3 origin, Vector3 endPos, int layerMask, Vector3& firstPoint, int& customData) const
{
    customData = 0;
    return currentVoxelScene && currentVoxelScene->Raycast(origin, endPos, layerMask, firstPoint, customData);
}

bool VoxelManager::Raycast(Vector3 origin, Vector3 direction, float rayLength, Vector3& hit, int& customData) const
{
    return Raycast(origin, direction, rayLength, GetMoveColliderLayer(), hit, customData);
}

bool VoxelManager::Raycast(Vector3 origin, Vector3 endPos, Vector3& firstPoint, int& customData) const
{
    return Raycast(origin, endPos, GetMoveColliderLayer(), firstPoint, customData);
}

bool VoxelManager::RaycastWithNormal(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& hit,
                                     int& customData, Vector3& normal) const
{
    customData = 0;
    normal = {};
    return currentVoxelScene &&
           currentVoxelScene->RaycastWithNormal(origin, direction, rayLength, layerMask, hit, customData, normal);
}

bool VoxelManager::RaycastWithNormal(Vector3 origin, Vector3 endPos, int layerMark, Vector3& firstPoint, int& customData,
                                     Vector3& normal) const
{
    customData = 0;
    normal = {};
    return currentVoxelScene && currentVoxelScene->RaycastWithNormal(origin, endPos, layerMark, firstPoint, customData, normal);
}

// Casts with the move mask, so LAYER_WATER stops the ray as well as ground. y keeps its value on a
// miss. With an entity the height is smoothed, which can update its lastCheckMoveY.
bool VoxelManager::CheckDownRayCast(Vector3 position, float& y, float rayLength, int& customData,
                                    Entites::MovableEntity* entity) const
{
    Vector3 hit;
    if (!Raycast(position, Vector3::Down, rayLength, hit, customData)) return false;
    y = entity ? LerpHeight(*entity, hit.y) : hit.y;
    return true;
}

// ---- obstacles and diagnosis

bool VoxelManager::RemoveDynamicObject(int objectId)
{
    if (!CheckInterfaceValid() || !Voxels::RemoveDynamicObject(sceneId, objectId)) return false;
    std::erase(dynamicObjectIdList, objectId);
    return true;
}

int VoxelManager::GetCurVoxelSceneMemory() const
{
    return Voxels::GetCurVoxelSceneMemory();
}

// Puts a copy of the object named Node at each search node, under a fresh NodeRoot. The previous
// root is destroyed first, so copies from an earlier search do not remain. The loop ends at the
// first index the library rejects.
void VoxelManager::ShowAllNodes() const
{
    const Ref<GameObject> node = GameObject::Find("Node");
    if (!node) return;
    if (const Ref<GameObject> before = GameObject::Find("NodeRoot")) DestroyNow(before.Get());
    const Ref<GameObject> root = GameObject::Create("NodeRoot");
    VoxelVector3 place;
    int count = 0;
    for (int i = 0; Voxels::QuerySearchNode(i, count, place.x, place.y, place.z); ++i) {
        Instantiate(node.Get(), place.ToWorld(minPosition), Quaternion::Identity, &root->transform());
    }
}

void VoxelManager::NotifyMainPlayerMove(Vector3 pos)
{
    if (!CheckInterfaceValid()) return;
    // Errors are logged and not passed on, so a failing script does not break off the caller's
    // work. Catching the base type covers script and native errors alike; only a LuaException has
    // a traceback to add.
    try {
        aroundVoxelHandler->NotifyMainPlayerMoved(ChangePos2VoxelPos(pos + Vector3{0, rayHeight, 0}));
    } catch (const std::exception& error) {
        const auto* const ofScript = dynamic_cast<const LuaException*>(&error);
        GameLog::Error("Error occured in voxelManager-notifyMainPlayer.Message:{0},stack:{1}", error.what(),
                       ofScript ? ofScript->traceback : std::string());
    }
}

void VoxelManager::Describe(TypeBuilder<VoxelManager>& t)
{
    t.Name("VoxelManager").Base<DZ::Core::BaseManager>();
    t.Field<Access::Read>("aroundVoxelHandler", &VoxelManager::aroundVoxelHandler);
    t.Method("NotifySceneLoadingStateChange", &VoxelManager::NotifySceneLoadingStateChange);
    t.Method("UpdateSceneSetting", &VoxelManager::UpdateSceneSetting);
    t.Method("InitScene", &VoxelManager::InitScene);
    t.Method("SetClimbHeight", &VoxelManager::SetClimbHeight);
    t.Method("SetSpaceNavMaxSearchCount", &VoxelManager::SetSpaceNavMaxSearchCount);
    t.Method("NotifyMainPlayerMove", &VoxelManager::NotifyMainPlayerMove);
    // Overloaded names need the signature spelled out, as the bare member pointer would be
    // ambiguous.
    t.Method("GetVoxelHeight", Overload<float(Vector3, float)>(&VoxelManager::GetVoxelHeight));
    t.Method("GetVoxelHeight", Overload<float(Vector3, Entites::MovableEntity*)>(&VoxelManager::GetVoxelHeight));
    t.Method("GetVoxelTriggerID", &VoxelManager::GetVoxelTriggerID);
    t.Method("CheckStandGridIsWater", &VoxelManager::CheckStandGridIsWater);
    t.Method("IsInWater", &VoxelManager::IsInWater);
    t.Method("VoxelTestDive", Overload<bool(Vector3, Vector3, float&, float&, int&)>(&VoxelManager::VoxelTestDive));
}

static const Registered<VoxelManager> registered;

}
