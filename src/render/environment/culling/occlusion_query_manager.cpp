/*
 * Draws boxes as occlusion queries and keeps the latest answers by query number. The caller first
 * sets how many numbers are in use, then issues queries into a command buffer; UpdateQueries later
 * resets those entries and polls, and the callback fills in what has arrived. The callback is
 * static, so it reaches the table through the single instance.
 */
#include "render/environment/culling/occlusion_query_manager.h"

#include "host/render/command_buffer.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "resources/resources_manager.h"

namespace Draxen
{

OcclusionQueryManager& OcclusionQueryManager::instance()
{
    static OcclusionQueryManager manager;
    return manager;
}

Ref<Material> OcclusionQueryManager::queryMaterial()
{
    static Ref<Material> material;
    if (!material) material = New<Material>();
    // Checked on every call, so a shader that could not be loaded earlier is tried again.
    if (!material->shader()) material->SetShader(Manager::ResourcesManager::LoadShader(OCCLUSION_QUERY_SHADER).Get());
    return material;
}

Ref<Mesh> OcclusionQueryManager::queryMesh()
{
    static Ref<Mesh> cube;
    if (cube) return cube;
    constexpr float h = 0.5f;
    constexpr Vector3 corners[] = {{-h, -h, -h}, {h, -h, -h}, {h, h, -h}, {-h, h, -h},
                                   {-h, h, h},   {h, h, h},   {h, -h, h}, {-h, -h, h}};
    constexpr int triangles[] = {0, 2, 1, 0, 3, 2, 2, 3, 4, 2, 4, 5, 1, 2, 5, 1, 5, 6,
                                 0, 7, 4, 0, 4, 3, 5, 4, 7, 5, 7, 6, 0, 6, 7, 0, 1, 6};
    cube = New<Mesh>();
    cube->name = "_OcclusionQueryMesh";
    cube->SetVertices(corners);
    cube->SetTriangles(triangles);
    cube->UploadMeshData(true);
    return cube;
}

void OcclusionQueryManager::QueryAABB(CommandBuffer& cmd, int queryId, const Bounds& bounds)
{
    // The margin adds 0.005 on each side of the unit cube's placement, so a flat box of height 0
    // is still drawn with a height of 0.01.
    QueryCube(cmd, queryId, Matrix4::Placement(bounds.center, {}, bounds.size() + Vector3::One * 0.01f));
}

void OcclusionQueryManager::QueryCube(CommandBuffer& cmd, int queryId, const Matrix4& matrix)
{
    cmd.DrawOcclusionQuery(queryMesh().Get(), matrix, queryMaterial().Get(), queryId);
}

void OcclusionQueryManager::UpdateQueries()
{
    static const Callback<void(int, bool)> report = &OnOcclusionQueryPolled;
    // The table grows but never shrinks.
    if (std::ssize(results) < queryCount) results.resize(queryCount);
    // Resetting comes before polling, or it would wipe out answers just received.
    std::fill_n(results.begin(), queryCount, Result());
    Graphics::PollOcclusion(report);
}

void OcclusionQueryManager::OnOcclusionQueryPolled(int queryID, bool visible)
{
    // A number outside the table is ignored.
    if (instance().HasEntry(queryID)) instance().results[queryID] = {false, visible};
}

}
