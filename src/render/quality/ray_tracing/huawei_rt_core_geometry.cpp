/*
 * Copies an object's geometry into the plug-in: its mesh, sub-meshes, blend shapes and skinning.
 * `CreateObjectInNative` runs the steps in order, sizing the shared buffers before the senders
 * write into them by index. Bones are sent separately, in each pass that finds the skinned object
 * moving. The buffers hold one object at a time, so their contents mean nothing once the next
 * object is handled.
 */
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/transform.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/quality/ray_tracing/huawei_rt_core_plugin.h"
#include "render/quality/ray_tracing/rt_core_config.h"
#include "render/shader_values.h"

namespace Huawei
{

using Native = HuaweiRTCorePlugin;

/// A mesh may have fewer of something than it has vertices, or none: the rest is sent as zeros.
template <class List>
static auto ElementOrZero(const List& list, size_t index)
{
    return index < list.size() ? list[index] : typename List::value_type{};
}

void HuaweiRTCore::InitBuffers()
{
    // Bounds a configured size to between 0 and 1048576, so a negative number becomes 0 instead of
    // a huge unsigned size.
    const auto capacity = [](int configured) { return static_cast<size_t>(std::clamp(configured, 0, 1 << 20)); };
    const Constants& defaults = RTCoreConfig::defaults;
    ClearAllBuffers();
    for (auto* stream : {&buffers.vertices, &buffers.normals, &buffers.tangents, &buffers.uvs})
        stream->reserve(capacity(defaults.DEFAULT_VERTEXS_NUM));
    // Room for three deltas per vertex: position, normal and tangent.
    buffers.deltas.reserve(3 * capacity(defaults.DEFAULT_VERTEXS_NUM));
    buffers.bones.reserve(capacity(defaults.DEFAULT_BONES_NUM));
    buffers.targetWeights.reserve(capacity(defaults.DEFAULT_BLENDSHAPE_NUM));
    buffers.bvhIds.reserve(capacity(defaults.DEFAULT_OBJECTS_NUM));
    buffers.reflIds.reserve(capacity(defaults.DEFAULT_OBJECTS_NUM));
    // Resized, not just reserved: `ResendInvalidTextures` passes this vector's size as the room
    // the plug-in may fill, and a reserved vector would offer none.
    buffers.invalidIds.resize(capacity(defaults.DEFAULT_OBJECTS_NUM));
}

// The object must have both its scene object and its mesh. The plug-in is told of the id first,
// since the later calls refer to it.
void HuaweiRTCore::CreateObjectInNative(const RTObject& object, int id)
{
    const Native::ScopedTrace trace("CreateObjectInNative");
    Native::CreateKestalGameObjectInNative(object.obj->name.c_str(), static_cast<bool>(object.skinnedMeshRenderer), id,
                                           static_cast<int>(object.gameObjectType), static_cast<int>(object.reflType));
    ReAllocBuffersIsNecessary(object);
    SendObjectBlendShapeInfosToNative(object, id);
    SendObjectMeshToNative(object, id);
    SendObjectSubMeshInfosToNative(object, id);
}

void HuaweiRTCore::ReAllocBuffersIsNecessary(const RTObject& object)
{
    const Native::ScopedTrace trace("ReAllocBuffersIsNecessary");
    const size_t vertexCount = object.mesh->vertices().size();
    // Sized to this mesh exactly, up or down. The senders below write by index and would run past
    // the end without it.
    for (auto* stream : {&buffers.vertices, &buffers.normals, &buffers.tangents, &buffers.uvs}) stream->resize(vertexCount);
    if (object.isFace) buffers.deltas.resize(3 * vertexCount);
}

void HuaweiRTCore::SendObjectBlendShapeInfosToNative(const RTObject& object, int id)
{
    const std::vector<BlendShape>& shapes = object.mesh->blendShapes;
    // Must match the condition under which the deltas were sized: for an object that is not a face
    // they may be too short.
    if (!object.isFace || shapes.empty()) return;
    const size_t count = object.mesh->vertices().size();
    Native::SendBlendShapeCount(static_cast<int>(shapes.size()), id);
    for (int shape = 0; shape < std::ssize(shapes); ++shape) {
        const std::vector<BlendShapeFrame>& frames = shapes[shape].frames;
        Native::SendBlendShapeFrameCount(shape, static_cast<int>(frames.size()), id);
        for (int index = 0; index < std::ssize(frames); ++index) {
            const BlendShapeFrame& frame = frames[index];
            // The three kinds lie in blocks one after another. With 500 vertices, vertex 7 has its
            // position delta at 7, its normal delta at 507 and its tangent delta at 1007.
            for (size_t i = 0; i < count; ++i) {
                buffers.deltas[i] = ElementOrZero(frame.vertices, i);
                buffers.deltas[count + i] = ElementOrZero(frame.normals, i);
                buffers.deltas[2 * count + i] = ElementOrZero(frame.tangents, i);
            }
            Native::SendBlendShapeFrameInfo(shape, index, buffers.deltas.data(), static_cast<int>(count), frame.weight, id);
        }
    }
}

void HuaweiRTCore::SendObjectMeshToNative(const RTObject& object, int id)
{
    const Native::ScopedTrace trace("SendObjectMeshToNative");
    const Mesh& mesh = *object.mesh;
    const std::span<const Vector4> firstUvs = mesh.uvs(0), secondUvs = mesh.uvs(1);
    for (size_t i = 0; i < mesh.vertices().size(); ++i) {
        const Vector4 first = ElementOrZero(firstUvs, i), second = ElementOrZero(secondUvs, i);
        buffers.vertices[i] = Draxen::AsVector4(mesh.vertices()[i]);
        buffers.normals[i] = Draxen::AsVector4(ElementOrZero(mesh.normals(), i));
        buffers.tangents[i] = ElementOrZero(mesh.tangents(), i);
        // Two sets of coordinates share one vector: (0.1, 0.2) and (0.5, 0.6) are sent as (0.1,
        // 0.2, 0.5, 0.6).
        buffers.uvs[i] = {first.x, first.y, second.x, second.y};
    }
    const std::vector<int> indices = mesh.AllTriangles();
    Native::SendObjectMeshToNative(buffers.vertices.data(), indices.data(), buffers.normals.data(), buffers.tangents.data(),
                                   buffers.uvs.data(), static_cast<int>(indices.size()), mesh.vertexCount(), id);
    // Gives the object its first placement. Objects outside the player's layers get no matrix from
    // the passes, so for them this one stays in force.
    Native::SendObjectMatrixToNative(object.obj->transform().localToWorld(), id);
    if (!object.skinnedMeshRenderer) return;

    std::vector<BoneWeight> padded;
    // The plug-in is told to expect one entry per vertex, so a shorter list would be read past its
    // end. With 300 weights for 500 vertices, 200 default entries are added to a copy, and the
    // mesh itself stays as it is.
    if (mesh.boneWeights.size() < mesh.vertices().size()) {
        padded = mesh.boneWeights;
        padded.resize(mesh.vertices().size());
    }
    Native::SendObjectBoneWeightsToNative((padded.empty() ? mesh.boneWeights : padded).data(), mesh.vertexCount(), id);
    Native::SendObjectBindPosesToNative(mesh.bindPoses.data(), static_cast<int>(mesh.bindPoses.size()), id);
}

// Sends the range of indices that belongs to each sub-mesh, counted in indices and not in
// triangles. Sub-meshes of 30 and 12 indices, one behind the other, give starts 0 and 30 and
// counts 30 and 12.
void HuaweiRTCore::SendObjectSubMeshInfosToNative(const RTObject& object, int id)
{
    const Native::ScopedTrace trace("SendObjectSubMeshInfoToNative");
    if (!IsBVHObject(*object.obj)) return;
    const Mesh& mesh = *object.mesh;
    std::vector<uint32_t> starts, counts;
    for (int subMesh = 0; subMesh < mesh.subMeshCount(); ++subMesh) {
        starts.push_back(static_cast<uint32_t>(mesh.GetIndexStart(subMesh)));
        counts.push_back(static_cast<uint32_t>(mesh.GetIndexCount(subMesh)));
    }
    Native::SendSubMeshInfosToNative(starts.data(), counts.data(), mesh.subMeshCount(), id);
}

// Needs a skinned renderer; `SendMovingObject` calls it only when there is one.
void HuaweiRTCore::SendObjectBonesToNative(const RTObject& object, int id)
{
    const Native::ScopedTrace trace("SendObjectBonesToNative");
    buffers.bones.clear();
    for (const Ref<Transform>& bone : object.skinnedMeshRenderer->bones)
        buffers.bones.push_back(bone ? bone->localToWorld() : Matrix4{});
    Native::SendObjectBonesToNative(buffers.bones.data(), static_cast<int>(buffers.bones.size()), id);
}

}
