/*
 * Gathers quads in four parallel vertex streams and uploads them as one mesh. FillVertex appends a
 * quad at written, and UpdateMesh pads the unused rest and sends the streams off.
 */
#include "ui/hud/damage/hud_mesh.h"

#include "host/object/hide_flags.h"
#include "host/render/mesh.h"

#include <algorithm>

namespace Draxen
{

// count must be a multiple of 4, because FillVertex checks for room only once per quad.
void HudMesh::Resize(size_t count)
{
    vertices.resize(count);
    uvs.resize(count);
    offsets.resize(count);
    colors.resize(count);
}

void HudMesh::FillVertex(const HudVertex& quad, const HudPose& pose)
{
    if (written == vertices.size()) Resize(written + 4);
    // The move is scaled too: offset 10, move {0, 5}, size {20, 30} and scale 2 give min {20, 10}
    // and max {60, 70}.
    const Vector2 origin = Vector2{quad.offset, 0} + pose.move;
    const Vector2 min = origin * pose.scale, max = (origin + quad.size) * pose.scale;
    const auto add = [&](Vector2 offset, Vector2 uv) {
        vertices[written] = pose.worldPos;
        offsets[written] = offset;
        uvs[written] = uv;
        colors[written++] = {255, 255, 255, pose.alpha};
    };
    add({max.x, min.y}, {quad.uv.max.x, quad.uv.min.y});
    add(max, quad.uv.max);
    add({min.x, max.y}, {quad.uv.min.x, quad.uv.max.y});
    add(min, quad.uv.min);
}

void HudMesh::UpdateMesh()
{
    isDirty = false;
    if (written == 0) return;
    // Unused quads collapse onto the last vertex and draw nothing, so the indices can stay while
    // the size does.
    const auto pad = [this](auto& stream) { std::ranges::fill(std::span(stream).subspan(written), stream[written - 1]); };
    pad(vertices), pad(uvs), pad(offsets), pad(colors);

    if (!mesh_) {
        mesh_ = New<Mesh>();
        mesh_->name = "hud_mesh";
        mesh_->hideFlags = HideFlags::NotSaved;
        mesh_->MarkDynamic();
    }
    // Has to be read before SetVertices, which changes that size.
    const bool hasGrown = mesh_->vertices().size() != vertices.size();
    mesh_->SetVertices(vertices);
    mesh_->SetUvs(0, uvs);
    mesh_->SetUvs(1, offsets);
    mesh_->SetColors(colors);
    if (!hasGrown) return;
    std::vector<int> indices;
    indices.reserve(vertices.size() / 4 * 6);
    for (int b = 0; b < std::ssize(vertices); b += 4) indices.insert(indices.end(), {b, b + 1, b + 2, b + 2, b + 3, b});
    mesh_->SetTriangles(indices);
}

}
