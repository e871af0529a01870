#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "script/names.h"
#include "script/voxel_vector3.h"

namespace Draxen
{

class AroundVoxelInfoHandler;
struct SpaceNavPath;

/// Tells where one can walk, fly and dive. Places are in world units unless they are voxels; while a scene is loading every
/// query returns the same as for a failure.
class VoxelManager : public DZ::Core::BaseManager
{
public:
    using VoxelVector3 = VoxelRuntime::VoxelVector3;

    static constexpr int MAX_SCENE_HEIGHT = 65535;
    static constexpr float DIVING_ROOM_HEIGHT_TOLERANT = 10, rayHeight = 0.5f, FLY_NAVI_START_OFFSET = 0.5f;
    static constexpr float STEP_LERP_VALUE_MIN = 0.006f, STEP_LERP_LIMIT_MIN = 0.01f, STEP_LERP_LIMIT_MAX = 0.45f;
    static constexpr float STEP_LERP_RATIO = 0.2f, STEP_LERP_BASE_SPEED = 6;

    VoxelManager();
    ~VoxelManager() override;
    void Init() override;
    void Destroy() override;

    // ---- the scene, as the scripts tell it
    void NotifySceneLoadingStateChange(bool isLoading) { isSceneLoading = isLoading; }
    void UpdateSceneSetting(float minPosX, float minPosY, float minPosZ) { minPosition = {minPosX, minPosY, minPosZ}; }
    void InitScene(int id);
    void onBornInNewSpace();
    void OnLeaveSpace() { enterSpace = false; }
    void SetClimbHeight(int climbHeight);  // voxel units
    bool CheckInterfaceValid() const { return !isSceneLoading; }
    bool EnableVoxelTestFunction() const { return false; }
    Vector3 MinPosition() const { return minPosition; }
    Vector3 InScene(Vector3 pos) const;  // the nearest place within its sides: nothing is in the way there, but the logic stops

    // ---- units
    VoxelVector3 ChangePos2VoxelPos(Vector3 pos) const;  // never below 0
    void ChangePos2VoxelPos(Vector3 pos, int& vx, int& vy, int& vz) const;
    int ChangeY2VoxelY(float y) const;
    float ChangeVoxelY2PosY(int y) const;
    /// False while the place has no meaning yet; it is converted all the same.
    bool ChangeVoxelPos2Pos(int vx, int vy, int vz, float& x, float& y, float& z) const;
    static float ChangeVoxelLengthY2WorldLengthY(int length) { return static_cast<float>(length) / 100; }
    static int ChangeWorldLengthY2VoxelLengthY(float length) { return Mathx::ToInt(length * 100); }

    // ---- moves: true when free. `lastPos` is the last free place, the caller's before and the test's afterwards
    bool VoxelTestMove(Entites::Entity* entity, Vector3 endPos, Vector3& lastPos) const;
    bool VoxelTestMove(Vector3 startPos, Vector3 endPos, Vector3& lastPos) const;
    bool VoxelTestFly(VoxelVector3 startVoxel, Vector3 endPos, Vector3& lastPos) const;
    bool VoxelTestFly(Vector3 startPos, Vector3 endPos, Vector3& lastPos) const;
    bool VoxelTestDive(VoxelVector3 startVoxel, VoxelVector3 endVoxel, int& hitSpanMin, int& hitSpanMax,
                       int& hitSpanCustomData) const;
    bool VoxelTestDive(Vector3 startPos, Vector3 endPos, float& hitSpanMin, float& hitSpanMax, int& hitSpanCustomData) const;

    // ---- ground
    /// With an entity the height is smoothed for it.
    bool GetVoxelHeightAndCustomData(Vector3 startPos, float& height, int& customData,
                                     Entites::MovableEntity* lerpEntity = nullptr) const;
    float GetVoxelHeight(Vector3 position, float defaultValue) const;
    float GetVoxelHeight(Vector3 startPos, Entites::MovableEntity* lerpEntity) const;
    int GetVoxelTriggerID(Vector3 position) const;  // -1 for none
    bool CheckStandGridIsWater(Vector3 checkPos) const;
    static int GetHitMaterial(int customData);
    bool CheckCanStandAfterDiving(Vector3 checkPos, float& height) const;
    bool CheckVoxelExistAtPoint(Vector3 oriPos, int& minLayer, int& maxLayer, int& custom_data) const;  // heights in voxels
    bool GetVoxelAvoidColliderPos(Vector3 target, float downReserved, float upReserved, bool ignoreWater, Vector3& res) const;

    // ---- water
    static bool IsLayerWater(int layer, bool canFreeze);
    bool IsInWater(Vector3 pos, bool allowOverWaterSurface, bool canFreeze) const;
    bool GetWaterDepth(Vector3 oriPos, float& waterDepth) const;
    bool GetWaterSurface(Vector3 oriPos, float& waterSurfaceHeight, float& waterBottomHeight) const;
    bool GetDiveFloatPos(Vector3 oriPos, float& rechableMaxHeight, float& resetSurfaceHeight) const;

    // ---- rays through the current scene: true for a hit. Without a mask they hit what stops a mover
    static int GetMoveColliderLayer();
    static int GetCameraColliderLayer();
    static int GetGroundWaterLayer();
    bool Raycast(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& hit, int& customData) const;
    bool Raycast(Vector3 origin, Vector3 endPos, int layerMask, Vector3& firstPoint, int& customData) const;
    bool Raycast(Vector3 origin, Vector3 direction, float rayLength, Vector3& hit, int& customData) const;
    bool Raycast(Vector3 origin, Vector3 endPos, Vector3& firstPoint, int& customData) const;
    bool RaycastWithNormal(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& hit, int& customData,
                           Vector3& normal) const;
    bool RaycastWithNormal(Vector3 origin, Vector3 endPos, int layerMark, Vector3& firstPoint, int& customData,
                           Vector3& normal) const;
    bool CheckDownRayCast(Vector3 position, float& y, float rayLength, int& customData, Entites::MovableEntity* entity) const;

    // ---- obstacles and diagnosis
    bool RemoveDynamicObject(int objectId);
    int GetCurVoxelSceneMemory() const;
    void ShowAllNodes() const;  // copies of the scene's object "Node" at every place that the last search has visited

    // ---- ways through the air and the water
    bool SetSpaceNavMaxSearchCount(int searchCount) const;
    bool CheckSpaceNavHasPath(Vector3 fromPos, Vector3 toPos, float maxDistance, bool ignoreWater) const;
    bool GetSpaceNavPath(Vector3 start, Vector3 end, float maxDistance, bool ignoreWater, SpaceNavPath* path) const;
    bool AsyncGetSpaceNavPath(Vector3 start, Vector3 end, float maxDistance, bool ignoreWater) const;
    bool HasSpaceNaviEnd(bool& success) const;
    bool QueryAsyncSpaceNavPath(SpaceNavPath* path) const;
    void StopAsyncSpaceNav() const;

    void NotifyMainPlayerMove(Vector3 pos);

    static void Describe(TypeBuilder<VoxelManager>& t);

    Held<AroundVoxelInfoHandler> aroundVoxelHandler;
    std::unique_ptr<VoxelRuntime::SceneTable> currentVoxelScene;  // what rays go through
    std::vector<int> dynamicObjectIdList;

private:
    float LerpHeight(Entites::MovableEntity& entity, float height) const;
    static float GetLerpRatio(const Entites::MovableEntity& entity);
    bool GetGround(Vector3 pos, float& height, int& customData) const;
    bool TestMove(VoxelVector3 start, Vector3 endPos, Vector3& lastPos) const;
    bool FetchSpaceNavPath(SpaceNavPath& path) const;

    Vector3 minPosition;      // the origin of all voxels
    bool enterSpace = false;  // the main player has entered a space of the scene
    int sceneId = 0;
    bool isSceneLoading = true;
};

}
