#pragma once

#include "character/model/names.h"
#include "character/model/tasks/asset_load_task.h"
#include "host/render/mesh.h"

namespace Draxen::Game
{

/// Loads the mesh of one level of detail.
class LodMeshLoadTask : public AssetLoadTask<Mesh>
{
public:
    void MoveTask(LodMeshLoadTask& source);  // takes over its request and its mesh
    void Destroy() override;

    Ref<LODMeshInfo> info;  // which asked for it
};

}
