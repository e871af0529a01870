/*
 * Declares the functions of the native voxel library as typed entries, each pairing a C++
 * signature with the text that names the function. Some entries take a scene id, while others work
 * in the scene that the scripts have entered. Results come back through reference parameters, with
 * the returned bool telling whether they mean anything or whether the way is free. Path searches
 * work in two steps: a search leaves its points in the library, and an indexed query then reads
 * them one by one.
 */
#pragma once

#include "script/logic/native_entry.h"
#include "script/voxel_vector3.h"
#include "script/voxels/voxel_data.h"

namespace VoxelRuntime
{

/// The way into the native library's voxel world. Places and heights are in voxel units; a query returns false when it can't
/// tell. `lastX` and so on go in as the caller's last free place and come back as that of the test.
class VoxelRuntime
{
    // The signature is all the compiler knows of the native function. It checks callers against it
    // but can't check it against the library, so a changed order or integer width here would still
    // compile.
    template <class F>
    using Entry = Draxen::Core::NativeEntry<F>;
    using SpaceNav =
        Entry<bool(int32_t ori_x, int32_t ori_y, int32_t ori_z, int32_t des_x, int32_t des_y, int32_t des_z, bool ignore_water)>;
    using PathPoint = Entry<bool(int32_t index, int32_t& pathSize, int32_t& x, int32_t& y, int32_t& z)>;

public:
    // ---- world and scenes
    static inline Entry<bool(std::string_view path)> InitVoxelWorld{"InitVoxelWorld"};
    static inline Entry<void()> UnInitVoxelWorld{"UnInitVoxelWorld"};
    static inline Entry<void(bool enable)> EnableExternalVoxel{"EnableExternalVoxel"};
    // The caller chooses `sceneID`; the later calls that take a scene id name the scene by it.
    static inline Entry<bool(int32_t sceneID, std::string_view name, bool IsPartition)> CreateScene{"CreateScene"};
    static inline Entry<void(int32_t sceneID)> DestroyScene{"DestroyScene"};
    static inline Entry<bool(int32_t sceneId, int32_t objectId, int32_t length, int32_t width, int32_t height, int32_t rotation,
                             int32_t customData, VoxelVector3 position)>
        CreateCubiodObject{"CreateCubiodObject"};
    static inline Entry<bool(int32_t sceneId, int32_t objectId, std::string_view modelName, VoxelVector3 position)>
        CreateDynamicObject{"CreateDynamicObject"};
    // Needs the pair of scene and object id that was given at creation, so a caller has to keep
    // both.
    static inline Entry<bool(int32_t sceneId, int32_t objectId)> RemoveDynamicObject{"RemoveDynamicObject"};
    // The least corner is in floats while the greatest values are whole numbers, so the two
    // triples can't share variables of one type.
    static inline Entry<bool(float& minViewPosX, float& minViewPosY, float& minViewPosZ, int32_t& maxX, int32_t& maxY,
                             int32_t& maxZ)>
        QueryVoxelSceneSetting{"queryVoxelSceneSetting"};
    static inline Entry<int32_t()> GetCurVoxelSceneMemory{"GetCurVoxelSceneMemory"};
    // `src` is a bare pointer, so `src_size` has to match the buffer. The result is a number and
    // not a bool as with most neighbours.
    static inline Entry<int32_t(int32_t id, std::string_view name, float view_x, float view_y, float view_z, const void* src,
                                int32_t src_size, int32_t src_x, int32_t src_z, int32_t terrain_x, int32_t terrain_z,
                                int32_t maxHeight, int32_t sampleLevel)>
        AddOrChangeVoxelTerrain{"addOrChangeVoxelTerrain"};
    /// `desSize` goes in as the room at `des`.
    static inline Entry<bool(const void* src, int32_t srcSize, void* des, int32_t& desSize)> GetCompressedTerrainData{
        "getCompressedTerrainData"};

    // ---- lines and moves through a scene: true when free
    static inline Entry<bool(int32_t sceneID, VoxelVector3 origin, VoxelVector3 endPos, int32_t LayerMark,
                             VoxelVector3& firstPoint, int32_t& customData)>
        Raycast{"Raycast"};
    // Takes what Raycast takes and adds a normal, which has the type of a voxel place and not that
    // of a float vector.
    static inline Entry<bool(int32_t sceneID, VoxelVector3 origin, VoxelVector3 endPos, int32_t LayerMark,
                             VoxelVector3& firstPoint, int32_t& customData, VoxelVector3& normal)>
        RaycastLerp{"RaycastLerp"};
    // `maxStep` and `characterHigh` hold 0 to 65535. A larger or negative int wraps when
    // converted: 65536 becomes 0. At 100 voxel units of height to a world unit, the greatest value
    // stands for 655.35.
    static inline Entry<bool(int32_t sceneID, VoxelVector3 origin, VoxelVector3 endPos, uint16_t maxStep, uint16_t characterHigh,
                             bool needOnGround, int32_t layerMask, VoxelVector3& hitPoint, int32_t& customData)>
        CheckMove{"CheckMove"};

    // ---- the same in the scene that the scripts have entered; those of the player start where the logic has it
    static inline Entry<bool(int32_t originX, int32_t originY, int32_t originZ, int32_t endX, int32_t endZ, int32_t& lastX,
                             int32_t& lastY, int32_t& lastZ, int32_t climbHeight)>
        VoxelTestMoveEx{"voxelTestMoveEx"};
    // Has no start, as the logic's own place of the player is used, and no end height, as a walk
    // follows the ground; only `lastY` carries a height.
    static inline Entry<bool(int32_t endX, int32_t endZ, int32_t& lastX, int32_t& lastY, int32_t& lastZ)> PlayerVoxelTestMove{
        "playerVoxelTestMove"};
    // Needs `endY`, unlike a walk, because no ground decides the height in the air.
    static inline Entry<bool(int32_t originX, int32_t originY, int32_t originZ, int32_t endX, int32_t endY, int32_t endZ,
                             int32_t& lastX, int32_t& lastY, int32_t& lastZ)>
        VoxelTestFly{"voxelTestFly"};
    static inline Entry<bool(int32_t endX, int32_t endY, int32_t endZ, int32_t& lastX, int32_t& lastY, int32_t& lastZ)>
        PlayerVoxelTestFly{"playerVoxelTestFly"};
    // Gives no last free place as the walk and flight tests do. What stopped the dive is told by
    // the lowest and highest layer of the span hit and its custom data.
    static inline Entry<bool(int32_t originX, int32_t originY, int32_t originZ, int32_t endX, int32_t endY, int32_t endZ,
                             int32_t& hitSpanMinLayer, int32_t& hitSpanMaxLayer, int32_t& hitSpanCustomData)>
        VoxelTestDive{"voxelTestDive"};

    // ---- ground and water
    static inline Entry<bool(int32_t world_x, int32_t world_y, int32_t world_z, int32_t& height, int32_t& custom_data)>
        GetVoxelGroundHeight{"getVoxelGroundHeight"};
    static inline Entry<bool(int32_t world_x, int32_t world_y, int32_t world_z)> IsVoxelPosInWater{"isVoxelPosInWater"};
    // The library's name for this differs from the C++ one, so the text must stay as it is when
    // the member is renamed.
    static inline Entry<bool(int32_t originX, int32_t originY, int32_t originZ, int32_t& rechableMaxHeight,
                             int32_t& resetSurfacePos)>
        GetDiveFloatPos{"getDiveFloatInfo"};
    // The depth is in voxel units: 250 is 2.5 in the world.
    static inline Entry<bool(int32_t originX, int32_t originY, int32_t originZ, int32_t& waterDepth)> GetWaterDepth{
        "getWaterDepth"};
    static inline Entry<bool(int32_t org_x, int32_t org_y, int32_t org_z, int32_t toleranceInterval, int32_t& waterSurfaceHeight,
                             int32_t& waterBottomHeight)>
        GetWaterSurface{"getWaterSurface"};
    static inline Entry<bool(int32_t originX, int32_t originY, int32_t originZ, int32_t& minLayer, int32_t& maxLayer,
                             int32_t& custom_data)>
        CheckVoxelExistAtPoint{"checkVoxelExistAtPoint"};
    static inline Entry<bool(int32_t world_x, int32_t world_y, int32_t world_z, int32_t& yIndex)> QuerySpanYIndex{
        "querySpanYIndex"};
    /// Writes 8 * `range` spans.
    static inline Entry<bool(int32_t world_x, int32_t world_y, int32_t world_z, VoxelSpan* res, int32_t range)>
        GetAroundSpanInfoAtPoint{"getAroundSpanInfoAtPoint"};
    // Both reserved heights are in voxel units, so a reserve of 1.5 world units goes in as 150.
    static inline Entry<bool(int32_t center_x, int32_t center_y, int32_t center_z, int32_t down_reserved_height,
                             int32_t up_reserved_height, bool ignoreWater, int32_t& des_x, int32_t& des_y, int32_t& des_z)>
        GetVoxelAvoidColliderPos{"getVoxelAvoidColliderPos"};

    // ---- ways through the air and the water. The library keeps the points found last
    static inline SpaceNav CheckSpaceNavHasPath{"checkSpaceNavHasPath"};
    // On success the points are read with QuerySpaceNavPos. A later search replaces them, so they
    // have to be copied out before the next one.
    static inline SpaceNav TestSpaceNavMove{"testSpaceNavMove"};
    // The result doesn't tell whether a way was found; that comes later through HasSpaceNaviEnd.
    static inline SpaceNav AsyncTestSpaceNavMove{"asyncTestSpaceNavMove"};
    // Gives two answers: the result tells whether the search has ended, and `success` how it
    // ended.
    static inline Entry<bool(bool& success)> HasSpaceNaviEnd{"hasSpaceNaviEnd"};
    // VoxelManager calls this only while HasSpaceNaviEnd reports that the search hasn't ended.
    static inline Entry<void()> StopTestSpaceNav{"stopTestSpaceNav"};
    // `pathSize` is filled along with the point, so asking for index 0 tells how many there are;
    // valid indices run from 0 to `pathSize` - 1.
    static inline PathPoint QuerySpaceNavPos{"querySpaceNavPos"};
    static inline PathPoint QuerySearchNode{"querySearchNode"};
    static inline Entry<bool(int32_t searchCount)> SetSpaceNavMaxSearchCount{"setSpaceNavMaxSearchCount"};
};

}
