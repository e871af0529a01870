/*
 * Loads a scene's description, registers the scene with the native voxel library, and answers
 * rays, move checks and obstacle calls against it. The constructor fills the bounds and sets
 * sceneName; InitScene turns that name into the SceneID that the library calls pass along. World
 * positions become voxel units relative to minPosition on the way in and are turned back on the
 * way out, so the world-unit overloads wrap the voxel ones. The library's start-up flag is shared
 * by all tables, while obstacles are tracked per table so that UnInitScene can remove them.
 */
#include "script/voxels/scene_table.h"

#include "app/const/scripts.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "host/assets/packed_files.h"
#include "host/logic/entries.h"
#include "host/object/json.h"
#include "script/voxels/voxel_runtime.h"

namespace VoxelRuntime
{

SceneTable::SceneTable(std::string_view name) : cellSize(VoxelDefineData::CellSize), cellHeight(VoxelDefineData::CellHeight)
{
    if (name.empty()) {
        GameLog::Error("create sceneTable error, sceneName is empty");
        return;
    }
    const std::string path = Format(VoxelDefineData::VoxelDataPath, VoxelDefineData::DirectoryPrefix, name) + "/info.json";
    auto text = Draxen::Utility::FileUtil::ReadText(Draxen::Const::GameConst::AssetsExtraPatchRootDir() + path);
    if (!text) text = KwolFileUtil::ReadAllText(path);
    if (!text) {
        GameLog::Error("Can not find Scene Voxel File:{0}", path);
        return;
    }
    try {
        // The name is set last: if parsing throws, sceneName stays empty and InitScene refuses the
        // table.
        ReadDescription(*text);
        sceneName = name;
    } catch (const JsonError& error) {
        GameLog::Error("{0}: {1}", path, error.what());
    }
}

void SceneTable::ReadDescription(std::string_view text)
{
    const Json info = Json::Parse(text);
    // Numbers may be stored as JSON text or as plain values, and both forms reach the parser as
    // the same characters. Text that does not parse counts as 0.
    const auto read = [&](const char* key) {
        return info[key].kind() == Json::Kind::Text ? info[key].AsText() : info[key].Write();
    };
    const auto whole = [&](const char* key) { return ParseInt(read(key)).value_or(0); };
    const auto number = [&](const char* key) { return static_cast<float>(ParseDouble(read(key)).value_or(0)); };
    RegionXCount = whole("regionXCount");
    RegionZCount = whole("regionZCount");
    RegionXSize = whole("regionXSize");
    RegionZSize = whole("regionZSize");
    minPosition = {number("minPosX"), number("minPosY"), number("minPosZ")};
    // The upper corner follows from the region counts: a minPosX of -128 with 4 regions of 64
    // gives 128. Vertically the range is the 65535 steps that a 16-bit layer can hold, 655.35
    // units.
    maxPosition = minPosition + Vector3{VoxelDefineData::RegionLengthX * RegionXCount, cellHeight * 65535,
                                        VoxelDefineData::RegionLengthZ * RegionZCount};
}

bool SceneTable::InitWorld()
{
    if (!WorldInited) WorldInited = VoxelRuntime::InitVoxelWorld(VoxelDefineData::DirectoryPrefix);
    return WorldInited;
}

void SceneTable::UnInitWorld()
{
    VoxelRuntime::UnInitVoxelWorld();
    WorldInited = false;
}

// A repeated call returns true at once and ignores its isPartition, so changing that needs
// UnInitScene first.
bool SceneTable::InitScene(bool isPartition)
{
    if (m_SceneInited) return true;
    if (sceneName.empty()) return false;
    SceneID = host::SceneHash(sceneName);
    m_SceneInited = VoxelRuntime::CreateScene(SceneID, sceneName, isPartition);
    m_IsPartition = isPartition;
    return m_SceneInited;
}

// Obstacles go first because their removal needs the SceneID that is cleared below. The destructor
// calls this too, and the early return makes a second call do nothing.
void SceneTable::UnInitScene()
{
    if (!m_SceneInited) return;
    RemoveAllDynamicObject();
    VoxelRuntime::DestroyScene(SceneID);
    SceneID = 0;
    m_SceneInited = false;
}

// ---- units

VoxelVector3 SceneTable::ChangePos2VoxelPos(Vector3 pos) const
{
    return VoxelVector3::FromWorld(pos, minPosition);
}

VoxelVector3 SceneTable::ChangePos2VoxelPos(float x, float y, float z) const
{
    return ChangePos2VoxelPos(Vector3{x, y, z});
}

int SceneTable::ChangeY2VoxelY(float y) const
{
    return VoxelVector3::FromWorld(y, minPosition.y);
}

Vector3 SceneTable::ChangeVoxelPos2Pos(VoxelVector3 pos) const
{
    return pos.ToWorld(minPosition);
}

float SceneTable::ChangeVoxelY2WolrdPosY(int y) const
{
    return VoxelVector3::ToWorld(y, minPosition.y);
}

VoxelVector3 SceneTable::ChangeDirection2VoxelDirection(Vector3 direction)
{
    return VoxelVector3(direction * 100);
}

// ---- rays

void SceneTable::LegalLines(Vector3 origin, Vector3 direction, float& length) const
{
    // Only x and z are cut, each at the border the ray heads for. From x 10 along +x with the
    // border at 64, a length of 100 becomes 54; from x 70 it becomes -6. A zero component would
    // divide by zero, and such a ray does not approach that border.
    for (const int axis : {0, 2}) {
        if (direction[axis] == 0) continue;
        const float bound = direction[axis] > 0 ? maxPosition[axis] : minPosition[axis];
        length = std::min(length, (bound - origin[axis]) / direction[axis]);
    }
}

bool SceneTable::Raycast(VoxelVector3 origin, VoxelVector3 endPos, int layerMask, VoxelVector3& firstPoint, int& customData) const
{
    // These presets are the answer while the scene is not initialised. The library returns true
    // for a free line, hence the negation.
    firstPoint = endPos;
    customData = 0;
    return m_SceneInited && !VoxelRuntime::Raycast(SceneID, origin, endPos, layerMask, firstPoint, customData);
}

bool SceneTable::Raycast(Vector3 origin, Vector3 endPos, int layerMask, Vector3& firstPoint, int& customData) const
{
    VoxelVector3 point;
    const bool hit = Raycast(ChangePos2VoxelPos(origin), ChangePos2VoxelPos(endPos), layerMask, point, customData);
    firstPoint = ChangeVoxelPos2Pos(point);
    return hit;
}

bool SceneTable::Raycast(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& firstPoint,
                         int& customData) const
{
    // LegalLines yields a distance only for a unit direction, so this has to come first.
    direction = direction.Normalized();
    LegalLines(origin, direction, rayLength);
    if (rayLength < 0) {  // outside, and leading away
        firstPoint = origin;
        customData = 0;
        return false;
    }
    const VoxelVector3 start = ChangePos2VoxelPos(origin);
    VoxelVector3 point;
    const bool hit = Raycast(start, start + ChangeDirection2VoxelDirection(direction * rayLength), layerMask, point, customData);
    firstPoint = ChangeVoxelPos2Pos(point);
    return hit;
}

bool SceneTable::RaycastWithNormal(VoxelVector3 origin, VoxelVector3 endPos, int layerMask, VoxelVector3& firstPoint,
                                   int& customData, VoxelVector3& normal) const
{
    firstPoint = endPos;
    customData = 0;
    normal = {};
    return m_SceneInited && !VoxelRuntime::RaycastLerp(SceneID, origin, endPos, layerMask, firstPoint, customData, normal);
}

bool SceneTable::RaycastWithNormal(Vector3 origin, Vector3 endPos, int layerMask, Vector3& firstPoint, int& customData,
                                   Vector3& normal) const
{
    VoxelVector3 point, voxelNormal;
    const bool hit =
        RaycastWithNormal(ChangePos2VoxelPos(origin), ChangePos2VoxelPos(endPos), layerMask, point, customData, voxelNormal);
    firstPoint = ChangeVoxelPos2Pos(point);
    normal = voxelNormal.GetDirection();
    return hit;
}

bool SceneTable::RaycastWithNormal(Vector3 origin, Vector3 direction, float rayLength, int layerMask, Vector3& firstPoint,
                                   int& customData, Vector3& normal) const
{
    return RaycastWithNormal(origin, origin + direction.Normalized() * rayLength, layerMask, firstPoint, customData, normal);
}

// ---- moves

bool SceneTable::CheckMove(VoxelVector3 origin, VoxelVector3 endPos, int maxStep, int characterHigh, int layerMask,
                           VoxelVector3& hitPoint, int& customData) const
{
    // The step and the height are narrowed to 16 bits, so both must lie within 0 to 65535 or they
    // wrap.
    return VoxelRuntime::CheckMove(SceneID, origin, endPos, static_cast<uint16_t>(maxStep), static_cast<uint16_t>(characterHigh),
                                   true, layerMask, hitPoint, customData);
}

bool SceneTable::CheckMove(VoxelVector3 origin, VoxelVector3 endPos, int maxStep, int characterHigh, VoxelVector3& hitPoint) const
{
    int customData = 0;
    // 255 sets the bits of all eight layers, 0 to 7.
    return CheckMove(origin, endPos, maxStep, characterHigh, 255, hitPoint, customData);
}

// Starts the check 20 voxel units above the origin and passes the height times 50, so 1.8 becomes
// 90. The point reached may lie at most 25 above the requested end: with end.y at 300, 320 passes
// and 330 is refused. The comparison sets no limit on a drop. target is written in either case.
bool SceneTable::CheckMove(Vector3 origin, Vector3 endPos, float characterHeight, int layerMask, Vector3& target,
                           int& customData) const
{
    constexpr int Raise = 20, MaxStep = 25;
    const VoxelVector3 end = ChangePos2VoxelPos(endPos);
    VoxelVector3 hitPoint;
    const bool possible = CheckMove(ChangePos2VoxelPos(origin) + VoxelVector3(0, Raise, 0), end, MaxStep,
                                    Mathx::ToInt(characterHeight * 50), layerMask, hitPoint, customData);
    target = ChangeVoxelPos2Pos(hitPoint);
    return possible && hitPoint.y - end.y <= MaxStep;
}

bool SceneTable::CheckMove(Vector3 origin, Vector3 endPos, float characterHeight, int layerMask, int& customData) const
{
    Vector3 target;
    return CheckMove(origin, endPos, characterHeight, layerMask, target, customData);
}

// ---- obstacles

bool SceneTable::CreateCubiodObject(int objectId, Vector3 position, Vector4 cubeParams, int customData)
{
    constexpr int Cell = VoxelDefineData::VoxelCellSize;
    VoxelVector3 place = ChangePos2VoxelPos(position);
    // Boxes sit on the 50-unit cell grid in x and z: 1234 becomes 1200. The height is not snapped.
    place.x -= place.x % Cell;
    place.z -= place.z % Cell;
    // Fractions are dropped before scaling, so 2.7 gives 200 and 0.9 gives 0.
    const auto size = [](float worldUnits) { return Mathx::ToInt(std::trunc(worldUnits) * 100); };
    if (!VoxelRuntime::CreateCubiodObject(SceneID, objectId, size(cubeParams.x), size(cubeParams.z), size(cubeParams.y),
                                          Mathx::ToInt(cubeParams.w), customData, place)) {
        return false;
    }
    dynamicObjectIdList.push_back(objectId);
    if (debugLog) GameLog::Debug("Params {0},position{1}", cubeParams, ChangeVoxelPos2Pos(place));
    return true;
}

bool SceneTable::RemoveDyanmicObject(int objectId)
{
    // An id leaves the list only once the library has removed the object, so a refused one is
    // tried again by RemoveAllDynamicObject.
    if (!VoxelRuntime::RemoveDynamicObject(SceneID, objectId)) return false;
    std::erase(dynamicObjectIdList, objectId);
    return true;
}

void SceneTable::RemoveAllDynamicObject()
{
    // Calls the library directly, because RemoveDyanmicObject would erase from the list while it
    // is being walked.
    for (const int objectId : dynamicObjectIdList) VoxelRuntime::RemoveDynamicObject(SceneID, objectId);
    dynamicObjectIdList.clear();
}

}
