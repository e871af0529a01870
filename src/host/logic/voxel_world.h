#pragma once

#include "host/logic/voxel_scene.h"

#include <memory>
#include <string>
#include <string_view>

namespace host
{

class SpaceSearch;

/// The scenes. The scripts are in one of them at a time; the client may open more by id.
class VoxelWorld
{
public:
    VoxelWorld();
    ~VoxelWorld();

    bool Open(std::string_view folder);
    void Close();

    bool Create(int32_t id, std::string_view name);
    void Destroy(int32_t id);
    VoxelScene* Find(int32_t id) const;
    size_t MemoryUsed() const;  // by all of them

    VoxelScene& Enter(std::string_view name);
    void Leave();
    VoxelScene* entered() const { return entered_.get(); }

    // Ways through the air and the water. The points found last are kept, whichever way they were searched.
    bool FindWay(VoxelPoint from, VoxelPoint to, bool ignoreWater);
    bool HasWay(VoxelPoint from, VoxelPoint to, bool ignoreWater) const;
    bool StartSearch(VoxelPoint from, VoxelPoint to, bool ignoreWater);
    void Search();  // goes on with the started one, a little every frame
    bool HasSearchEnded(bool& success);
    void StopSearch();
    std::vector<VoxelPoint> way, searched;
    int mostSearched = 10000;

private:
    std::string folder;
    std::map<int32_t, std::shared_ptr<VoxelScene>> scenes;
    std::shared_ptr<VoxelScene> entered_;
    int32_t enteredId = 0;
    std::unique_ptr<SpaceSearch> search;
    bool hasFound = false;
};

/// Reads a scene's files. Without them it is a flat field of 64 x 64 world units around the origin.
std::shared_ptr<VoxelScene> LoadVoxelScene(const std::string& folder);

}
