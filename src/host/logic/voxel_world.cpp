/*
 * Keeps loaded voxel scenes under integer ids, one of them entered at a time, and searches for
 * ways through the entered one. FindWay searches within one call, while StartSearch, Search and
 * HasSearchEnded spread a search over many calls. Both kinds leave their points in the same two
 * vectors, so a later result replaces an earlier one.
 */
#include "host/logic/voxel_world.h"

#include "host/logic/entries.h"
#include "host/logic/space_search.h"

#include <limits>

namespace host
{

namespace
{

constexpr int NodesPerFrame = 500;

}

int32_t SceneHash(std::string_view name)
{
    uint32_t hash = 2166136261u;
    for (const char c : name) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
    // Zero stays free: it marks that no scene is entered, and Create refuses it.
    return hash ? static_cast<int32_t>(hash) : 1;
}

VoxelWorld::VoxelWorld() = default;
VoxelWorld::~VoxelWorld() = default;

bool VoxelWorld::Open(std::string_view path)
{
    folder = path;
    return true;
}

void VoxelWorld::Close()
{
    StopSearch();
    scenes.clear();
    Leave();
}

bool VoxelWorld::Create(int32_t id, std::string_view name)
{
    if (name.empty() || id == 0) return false;
    auto& scene = scenes[id];
    // An id that is already there keeps its scene, even under a new name. The entered scene is
    // shared instead of being loaded a second time.
    if (!scene) scene = enteredId == id ? entered_ : LoadVoxelScene(folder + "/" + std::string(name));
    return true;
}

void VoxelWorld::Destroy(int32_t id)
{
    scenes.erase(id);
}

VoxelScene* VoxelWorld::Find(int32_t id) const
{
    // Asked first because Enter doesn't put the scene it loads into the map.
    if (enteredId == id) return entered_.get();
    const auto it = scenes.find(id);
    return it == scenes.end() ? nullptr : it->second.get();
}

size_t VoxelWorld::MemoryUsed() const
{
    // The entered scene counts separately only if the map lacks its id, or it would be counted
    // twice.
    size_t bytes = entered_ && !scenes.contains(enteredId) ? entered_->MemoryUsed() : 0;
    for (const auto& [id, scene] : scenes) bytes += scene->MemoryUsed();
    return bytes;
}

VoxelScene& VoxelWorld::Enter(std::string_view name)
{
    const int32_t id = SceneHash(name);
    const auto it = scenes.find(id);
    entered_ = it == scenes.end() ? LoadVoxelScene(folder + "/" + std::string(name)) : it->second;
    enteredId = id;
    return *entered_;
}

void VoxelWorld::Leave()
{
    entered_ = nullptr;
    enteredId = 0;
}

bool VoxelWorld::FindWay(VoxelPoint from, VoxelPoint to, bool ignoreWater)
{
    if (!entered_) return false;
    SpaceSearch now(entered_, from, to, ignoreWater, mostSearched);
    now.Advance(std::numeric_limits<int>::max());
    way = std::move(now.way);
    searched = std::move(now.searched);
    return !way.empty();
}

bool VoxelWorld::HasWay(VoxelPoint from, VoxelPoint to, bool ignoreWater) const
{
    if (!entered_) return false;
    SpaceSearch now(entered_, from, to, ignoreWater, mostSearched);
    now.Advance(std::numeric_limits<int>::max());
    return !now.way.empty();
}

bool VoxelWorld::StartSearch(VoxelPoint from, VoxelPoint to, bool ignoreWater)
{
    if (!entered_) return false;
    search = std::make_unique<SpaceSearch>(entered_, from, to, ignoreWater, mostSearched);
    hasFound = false;
    return true;
}

void VoxelWorld::Search()
{
    if (search) search->Advance(NodesPerFrame);
}

bool VoxelWorld::HasSearchEnded(bool& success)
{
    // Once the result is taken, further calls return true with the same success until StartSearch
    // or StopSearch resets it.
    if (search && !search->hasEnded) return false;
    if (search) {
        // Only now: another way may have been found while this one waited to be asked for.
        way = std::move(search->way);
        searched = std::move(search->searched);
        hasFound = !way.empty();
        search = nullptr;
    }
    success = hasFound;
    return true;
}

void VoxelWorld::StopSearch()
{
    search = nullptr;
    hasFound = false;
}

}
