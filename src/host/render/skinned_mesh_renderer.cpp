/*
 * Poses a skinned mesh on the CPU and keeps the state that decides its shape. BakeMesh copies the
 * mesh's vertices and normals, lets AddShapes add the weighted blend shapes, and only then moves
 * the result by the bones. Bones, bind poses and self scales share one index, so their order must
 * stay the same. Weights and self scales are stored from the first setting on; until then they
 * read as 0 and as scale one.
 */
#include "host/render/skinned_mesh_renderer.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"

#include <algorithm>

namespace host
{

Bounds SkinnedMeshRenderer::localBounds() const
{
    if (ownBounds.extents != Vector3::Zero) return ownBounds;
    // The mesh lies around its own origin, from which the root bone may be far.
    const Bounds whole = Renderer::localBounds();
    const Mesh* const skin = sharedMesh.Get();
    const size_t posed = rootBone.Id() && skin ? std::min(bones.size(), skin->bindPoses.size()) : 0;
    for (size_t i = 0; i < posed; ++i) {
        // The bind pose leads from the mesh's space into the bone's, where localToWorldMatrix
        // starts. If the root bone was bound at height 1, bounds around the origin come to lie
        // around -1, and the bone's matrix lifts them back.
        if (bones[i].Id() == rootBone.Id()) return whole.Placed(skin->bindPoses[i]);
    }
    return whole;
}

const Matrix4& SkinnedMeshRenderer::localToWorldMatrix() const
{
    const Transform* root = rootBone.Get();
    return (root ? root : &transform())->localToWorld();
}

float SkinnedMeshRenderer::GetBlendShapeWeight(int shape) const
{
    return shape >= 0 && static_cast<size_t>(shape) < shapeWeights.size() ? shapeWeights[static_cast<size_t>(shape)] : 0;
}

void SkinnedMeshRenderer::SetBlendShapeWeight(int shape, float weight)
{
    const Mesh* skin = sharedMesh.Get();
    if (shape < 0 || !skin || static_cast<size_t>(shape) >= skin->blendShapes.size()) return;
    // Makes room for all shapes at once, the new ones at 0. The list is never cut here, so
    // AddShapes must cope with more weights than a later mesh has shapes.
    if (static_cast<size_t>(shape) >= shapeWeights.size()) shapeWeights.resize(skin->blendShapes.size());
    // The counter moves only when the value does, so setting the same weight again leaves
    // shapeVersion as it was.
    if (std::exchange(shapeWeights[static_cast<size_t>(shape)], weight) != weight) ++shapeChanges;
}

bool SkinnedMeshRenderer::isShaped() const
{
    return std::ranges::any_of(shapeWeights, [](float weight) { return weight != 0; });
}

void SkinnedMeshRenderer::SetSelfScale(int bone, Vector3 scale)
{
    if (bone < 0 || static_cast<size_t>(bone) >= bones.size()) return;
    // Follows the present number of bones: added ones start unscaled, surplus entries are cut.
    selfScales.resize(bones.size(), Vector3::One);
    selfScales[static_cast<size_t>(bone)] = scale;
}

Vector3 SkinnedMeshRenderer::selfScale(int bone) const
{
    return bone >= 0 && static_cast<size_t>(bone) < selfScales.size() ? selfScales[static_cast<size_t>(bone)] : Vector3::One;
}

// Looks up the bone's name from root and writes the find into the same place, which keeps the
// index shared with the bind poses. A bone that is gone has no name to look up and stays, as does
// one without a match.
static bool Rebind(Ref<Transform>& bone, const Transform& root)
{
    const Transform* now = bone.Get();
    const Ref<Transform> found = now ? root.Indexed(now->name()) : nullptr;
    if (!found || found == bone) return false;
    bone = found;
    return true;
}

bool SkinnedMeshRenderer::RebindRootBone(const Transform& root)
{
    return Rebind(rootBone, root);
}

bool SkinnedMeshRenderer::RebindBones(const Transform& root)
{
    bool changed = false;
    // The |= calls Rebind for each bone, where a || would stop at the first change.
    for (Ref<Transform>& bone : bones) changed |= Rebind(bone, root);
    return changed;
}

namespace
{

void AddFrame(std::vector<Vector3>& to, const std::vector<Vector3>& deltas, float share)
{
    for (size_t i = 0; i < std::min(to.size(), deltas.size()); ++i) to[i] += deltas[i] * share;
}

/// A shape grows from nothing to its first frame, and from each frame to the next.
void AddShape(const BlendShape& shape, float weight, std::vector<Vector3>& vertices, std::vector<Vector3>& normals)
{
    const auto add = [&](const BlendShapeFrame& frame, float share) {
        AddFrame(vertices, frame.vertices, share);
        AddFrame(normals, frame.normals, share);
    };
    if (shape.frames.empty() || weight == 0) return;
    size_t next = 0;
    while (next + 1 < shape.frames.size() && shape.frames[next].weight < weight) ++next;
    const BlendShapeFrame& to = shape.frames[next];
    const float before = next ? shape.frames[next - 1].weight : 0;
    // Frames at 50 and 100 with weight 75 give half of each; 120 gives 1.4 of the second and -0.4
    // of the first, going on along the same line. Equal weights would divide by 0, so the frame
    // then counts in full.
    const float share = to.weight == before ? 1 : (weight - before) / (to.weight - before);
    if (next) add(shape.frames[next - 1], 1 - share);
    add(to, share);
}

}

// Needs a shared mesh. The deltas are added to what the lists hold, so they must start as copies
// of the plain mesh.
void SkinnedMeshRenderer::AddShapes(std::vector<Vector3>& vertices, std::vector<Vector3>& normals) const
{
    const std::vector<BlendShape>& shapes = sharedMesh->blendShapes;
    for (size_t i = 0; i < std::min(shapeWeights.size(), shapes.size()); ++i)
        AddShape(shapes[i], shapeWeights[i], vertices, normals);
    if (blendShapeNormalMode == 3) {
        for (Vector3& normal : normals) normal = normal.Normalized();
    }
}

void SkinnedMeshRenderer::BakeMesh(Mesh& baked, bool byScale) const
{
    const Mesh* skin = sharedMesh.Get();
    // Cleared before the shared mesh is read, so `baked` must be another one. Without a shared
    // mesh it stays empty.
    baked.Clear();
    if (!skin) return;

    std::vector<Vector3> vertices(skin->vertices().begin(), skin->vertices().end());
    std::vector<Vector3> normals(skin->normals().begin(), skin->normals().end());
    AddShapes(vertices, normals);

    // With an object scaled by 2, a vertex at 1 is baked at 2; `byScale` takes the scale out again
    // and gives 1.
    const Matrix4 toLocal = byScale ? transform().worldToLocal()
                                    : Matrix4::Placement(transform().position(), transform().rotation(), Vector3::One).Inverse();
    std::vector<Matrix4> poses(std::min(bones.size(), skin->bindPoses.size()));
    for (size_t i = 0; i < poses.size(); ++i) {
        const Transform* bone = bones[i].Get();
        Matrix4 pose = toLocal * (bone ? bone : &transform())->localToWorld();
        // Stands between the bone and its bind pose, so it scales along the bone's own axes and
        // enters no other bone's matrix.
        if (useSelfScale) pose = pose * Matrix4::Scale(selfScale(static_cast<int>(i)));
        poses[i] = pose * skin->bindPoses[i];
    }
    if (poses.empty()) {  // it stands like any mesh
        const Matrix4 pose = toLocal * localToWorldMatrix();
        for (Vector3& vertex : vertices) vertex = pose.TransformPoint(vertex);
        for (Vector3& normal : normals) normal = pose.TransformVector(normal).Normalized();
    }
    for (size_t i = 0; i < vertices.size() && !poses.empty() && i < skin->boneWeights.size(); ++i) {
        const BoneWeight& influence = skin->boneWeights[i];
        Vector3 vertex, normal;
        for (int k = 0; k < 4; ++k) {
            const size_t bone = static_cast<size_t>(influence.bone[k]);
            // The cast makes a negative index huge, so one comparison refuses both ends.
            if (influence.weight[k] == 0 || bone >= poses.size()) continue;
            vertex += poses[bone].TransformPoint(vertices[i]) * influence.weight[k];
            if (i < normals.size()) normal += poses[bone].TransformVector(normals[i]) * influence.weight[k];
        }
        vertices[i] = vertex;
        // Blending shortens normals: two at right angles, half of each, have length 0.71.
        if (i < normals.size()) normals[i] = normal.Normalized();
    }

    baked.SetVertices(vertices);
    baked.SetNormals(normals);
    baked.SetTangents(skin->tangents());
    baked.SetColors(skin->colors());
    for (int i = 0; i < Mesh::UvChannels; ++i) baked.SetUvs(i, skin->uvs(i));
    baked.SetSubMeshCount(skin->subMeshCount());
    for (int i = 0; i < skin->subMeshCount(); ++i)
        baked.SetIndices(skin->indices(i), skin->topology(i), i, skin->GetBaseVertex(i));
}

// Two saved names differ from their fields: blendShapeWeights fills shapeWeights, and localBounds
// fills ownBounds.
void SkinnedMeshRenderer::Describe(TypeBuilder<SkinnedMeshRenderer>& t)
{
    t.Name("Host.SkinnedMeshRenderer").Base<Renderer>().RunsWhileEditing();
    t.Saved("sharedMesh", &SkinnedMeshRenderer::sharedMesh);
    t.Saved("rootBone", &SkinnedMeshRenderer::rootBone);
    t.Saved("bones", &SkinnedMeshRenderer::bones);
    t.Saved("updateWhenOffscreen", &SkinnedMeshRenderer::updateWhenOffscreen);
    t.Saved("quality", &SkinnedMeshRenderer::quality);
    t.Saved("blendShapeNormalMode", &SkinnedMeshRenderer::blendShapeNormalMode);
    t.Saved<Access::None>("blendShapeWeights", &SkinnedMeshRenderer::shapeWeights);
    t.Saved("localBounds", &SkinnedMeshRenderer::ownBounds);
    t.Saved<Access::Read>("useSelfScale", &SkinnedMeshRenderer::useSelfScale);
    t.Saved<Access::None>("selfScales", &SkinnedMeshRenderer::selfScales);
    t.Method("GetBlendShapeWeight", &SkinnedMeshRenderer::GetBlendShapeWeight);
    t.Method("SetBlendShapeWeight", &SkinnedMeshRenderer::SetBlendShapeWeight);
}

static const Registered<SkinnedMeshRenderer> registered;

}
