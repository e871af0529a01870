/*
 * Collects meshes until `Clear`; their matrices share one list, so entries refer to them by
 * position, which survives its growth.
 */
#include "host/render/drawing/mesh_queue.h"

#include "host/render/camera.h"
#include "host/render/materials/compute_buffer.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"

namespace host
{

MeshQueue& MeshQueue::Get()
{
    static MeshQueue& queue = *new MeshQueue;
    return queue;
}

void MeshQueue::Add(Entry entry, std::span<const Matrix4> added, const PropertyValues* block)
{
    // Read before the append: with 5 matrices stored and 3 added, the entry covers 5 to 7.
    entry.firstModel = models.size();
    entry.modelCount = added.size();
    models.insert(models.end(), added.begin(), added.end());
    entry.block = blocks.Keep(block);
    entries.push_back(std::move(entry));
}

}
