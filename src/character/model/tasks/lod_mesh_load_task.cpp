/*
 * Hands a loaded mesh from one task to another, emptying the source so that only the receiver
 * unloads it.
 */
#include "character/model/tasks/lod_mesh_load_task.h"

namespace Draxen::Game
{

void LodMeshLoadTask::MoveTask(LodMeshLoadTask& source)
{
    Destroy();
    expired = false;
    bundlePath = source.bundlePath;
    assetName = source.assetName;
    forceSync = source.forceSync;
    info = source.info;
    held = std::exchange(source.held, nullptr);
}

void LodMeshLoadTask::Destroy()
{
    info = nullptr;
    AssetLoadTask::Destroy();
}

}
