#pragma once

#include "character/model/names.h"
#include "entities/lod_types.h"
#include "host/scene/component.h"

#include <optional>
#include <vector>

namespace Draxen::Game
{

/// Says which mesh the renderer beside it shows at each level of detail, and holds the one that it shows.
class LODMeshInfo : public Component
{
public:
    struct LODMesh {
        LODLevel level{};
        std::string meshPath, meshName;
        int submeshMask = -1;  // the set bits are drawn

        static void Describe(TypeBuilder<LODMesh>& t);
    };

    std::vector<LODMesh> lodMeshes;  // of two for one level the later counts

    const LODMesh* GetLodMesh(LODLevel lodLevel) const;
    const LODMesh* GetLodMeshOrNearest(LODLevel lodLevel) const;  // without a mesh for level 2, that for level 1
    int GetLodSubmeshMask(LODLevel lodLevel) const;
    Ref<Renderer> GetRenderer() const;
    void SetMesh(const Ref<Mesh>& mesh);

    Held<LodMeshLoadTask> CreateLoadTask(LODLevel level, bool forceSync);   // null when `GetLodMeshOrNearest` finds none
    bool ApplyLoadTask(const Held<LodMeshLoadTask>& loaded, bool setMesh);  // false when it has no mesh
    void Destroy(bool setMeshNull);

    // While the cache is on, every mesh that was applied stays loaded.
    void EnableMeshCache();
    void ReleaseMeshCache();

    static void Describe(TypeBuilder<LODMeshInfo>& t);

protected:
    void OnDestroy() override { Destroy(true); }

private:
    Held<LodMeshLoadTask> task;
    std::optional<std::vector<Ref<Mesh>>> cachedMesh;
};

}
