#pragma once

#include "host/maths/values.h"
#include "script/names.h"

#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace VoxelRuntime
{

/// One scene of the native voxel world: its bounds, rays, move checks and box obstacles.
class SceneTable
{
public:
    explicit SceneTable(std::string_view name);  // reads the scene's description
    ~SceneTable() { UnInitScene(); }
    SceneTable(const SceneTable&) = delete;

    inline static bool WorldInited = false;
    static bool InitWorld();
    static void UnInitWorld();

    bool InitScene(bool isPartition);
    void UnInitScene();

    VoxelVector3 ChangePos2VoxelPos(Vector3 pos) const;  // never below 0
    VoxelVector3 ChangePos2VoxelPos(float x, float y, float z) const;
    int ChangeY2VoxelY(float y) const;
    Vector3 ChangeVoxelPos2Pos(VoxelVector3 pos) const;
    float ChangeVoxelY2WolrdPosY(int y) const;
    static VoxelVector3 ChangeDirection2VoxelDirection(Vector3 direction);

    // True for a hit. `layerMask` has a bit for each voxel layer.
    bool Raycast(VoxelVector3 origin, VoxelVector3 endPos, int layerMask, VoxelVector3& firstPoint, int& customData) const;
    bool Raycast(Vector3 origin, Vector3 endPos, int layerMask, Vector3& firstPoint, int& customData) const;
    bool Raycast(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& firstPoint, int& customData) const;
    bool RaycastWithNormal(VoxelVector3 origin, VoxelVector3 endPos, int layerMask, VoxelVector3& firstPoint, int& customData,
                           VoxelVector3& normal) const;
    bool RaycastWithNormal(Vector3 origin, Vector3 endPos, int layerMask, Vector3& firstPoint, int& customData,
                           Vector3& normal) const;
    bool RaycastWithNormal(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& firstPoint,
                           int& customData, Vector3& normal) const;

    // True when the move is possible. `hitPoint` is where it ends.
    bool CheckMove(VoxelVector3 origin, VoxelVector3 endPos, int maxStep, int characterHigh, int layerMask,
                   VoxelVector3& hitPoint, int& customData) const;
    bool CheckMove(VoxelVector3 origin, VoxelVector3 endPos, int maxStep, int characterHigh, VoxelVector3& hitPoint) const;
    bool CheckMove(Vector3 origin, Vector3 endPos, float characterHeight, int layerMask, Vector3& target, int& customData) const;
    bool CheckMove(Vector3 origin, Vector3 endPos, float characterHeight, int layerMask, int& customData) const;

    /// `cubeParams`: length, height, width in whole world units, and the turn in degrees.
    bool CreateCubiodObject(int objectId, Vector3 position, Vector4 cubeParams, int customData);
    bool RemoveDyanmicObject(int objectId);
    void RemoveAllDynamicObject();

    std::string sceneName;
    int SceneID = 0;  // 0 while it is not registered with the library
    int RegionXCount = 0, RegionZCount = 0, RegionXSize = 0, RegionZSize = 0;
    Vector3 minPosition, maxPosition;
    float cellSize, cellHeight;
    int lastLoadX = -1, lastLoadZ = -1;
    std::unordered_set<int> loadRegion;
    std::vector<int> tempUnloadList, dynamicObjectIdList;
    bool m_SceneInited = false, m_IsPartition = false;
    bool debugLog = false;  // of each obstacle

private:
    void ReadDescription(std::string_view text);
    /// Shortens a ray to end on the scene's border. Below 0 when it starts outside and leads away.
    void LegalLines(Vector3 origin, Vector3 direction, float& length) const;
};

}
