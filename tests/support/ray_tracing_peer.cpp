/*
 * Stands in for a native library by registering functions under its names, which turn their
 * arguments into numbers and append them to one shared list. `Define` makes the peer, points
 * `current` at it and then registers the functions group by group. The recording functions find
 * the peer through `current`, while those that answer a question hold the peer itself, because
 * their results depend on its fields or its list. Pointers from the caller are read during the
 * call, so the list keeps copies.
 */
#include "support/ray_tracing_peer.h"

#include "host/kits/native_libraries.h"
#include "host/render/mesh.h"

#include <algorithm>
#include <cstring>

namespace host
{

namespace
{

using Numbers = std::vector<double>;

// Weak, so this alone keeps no peer alive. A call that arrives when the peer is gone is dropped
// without a record.
std::weak_ptr<RayTracingPeer> current;

/// The numbers of the type `T` in `count` records of `recordSize` bytes.
template <class T>
Numbers Copy(const void* data, int count, size_t recordSize = sizeof(T))
{
    // Records are flattened into a single row of values: 3 records of 32 bytes read as 4-byte
    // integers give 3 * 32 / 4 = 24 numbers.
    std::vector<T> values(static_cast<size_t>(count) * recordSize / sizeof(T));
    // With a count of 0 the pointer isn't read, so it may be null then.
    if (!values.empty()) std::memcpy(values.data(), data, values.size() * sizeof(T));
    return {values.begin(), values.end()};
}

template <class Record>
Numbers Floats(const Record* records, int count)
{
    return Copy<float>(records, count, sizeof(Record));
}

// The numbers come last because they are a parameter pack. Each is cast to double, so integers and
// floats share one list and keep the order of the call.
void Note(const char* function, std::vector<Numbers> arrays, auto... numbers)
{
    if (const auto peer = current.lock())
        peer->calls.push_back({function, {}, {static_cast<double>(numbers)...}, std::move(arrays)});
}

void NoteText(const char* function, const char* text, auto... numbers)
{
    if (const auto peer = current.lock()) peer->calls.push_back({function, text, {static_cast<double>(numbers)...}, {}});
}

// `A` is the exact parameter list of the native function and has to be given by hand, since
// nothing can be deduced from the names. The lambda keeps only the pointer to the name, so pass
// string literals, which last as long as the program.
template <class... A>
void DefinePlain(NativeLibrary& library, std::initializer_list<const char*> functions)
{
    for (const char* function : functions)
        library.Function(function, [function](A... numbers) { Note(function, {}, numbers...); });
}

void DefineGeometry(NativeLibrary& library)
{
    // Two counts are in play: `indexCount` is for the indices alone, and `count` is for the four
    // vertex arrays. The recorded arrays follow the order of the parameters, so the indices are
    // the second.
    library.Function("SetObjectMesh", [](const Vector4* vertices, const int* indices, const Vector4* normals,
                                         const Vector4* tangents, const Vector4* uvs, int indexCount, int count, int id) {
        Note("SetObjectMesh",
             {Floats(vertices, count), Copy<int>(indices, indexCount), Floats(normals, count), Floats(tangents, count),
              Floats(uvs, count)},
             indexCount, count, id);
    });
    library.Function("SetSubMeshInfos", [](const uint32_t* starts, const uint32_t* counts, int count, int id) {
        Note("SetSubMeshInfos", {Copy<uint32_t>(starts, count), Copy<uint32_t>(counts, count)}, count, id);
    });
    // The matrix comes by value, so its address is that of the parameter and holds only until the
    // call returns. `Floats` copies it before that.
    library.Function("SetObjectLocalToWorldMatrix",
                     [](Matrix4 matrix, int id) { Note("SetObjectLocalToWorldMatrix", {Floats(&matrix, 1)}, id); });
    for (const char* function : {"SetObjectBones", "SetObjectBindPoses"})
        library.Function(function,
                         [=](const Matrix4* list, int count, int id) { Note(function, {Floats(list, count)}, count, id); });
    // The record has two arrays, so it is converted member by member instead of being read as one
    // type: all weights of a vertex, then all its bones, then the next vertex.
    library.Function("SetObjectBoneWeights", [](const BoneWeight* weights, int count, int id) {
        Numbers copy;
        for (const BoneWeight& vertex : std::span(weights, static_cast<size_t>(count))) {
            copy.insert(copy.end(), std::begin(vertex.weight), std::end(vertex.weight));
            copy.insert(copy.end(), std::begin(vertex.bone), std::end(vertex.bone));
        }
        Note("SetObjectBoneWeights", {copy}, count, id);
    });
    // Three times `count` vectors are read: a count of 4 needs 12 of them behind `deltas`. The
    // recorded number is still the plain count.
    library.Function("SetBlendShapeFrameInfo", [](int shape, int frame, const Vector3* deltas, int count, float weight, int id) {
        Note("SetBlendShapeFrameInfo", {Floats(deltas, 3 * count)}, shape, frame, count, weight, id);
    });
    library.Function("SetBlendShapeTargetWeight", [](const float* weights, int count, int id) {
        Note("SetBlendShapeTargetWeight", {Floats(weights, count)}, count, id);
    });
}

void DefineScene(NativeLibrary& library)
{
    // The pointers of these two calls have no type, so the sizes are fixed here. The camera block
    // must hold at least 40 floats, and each texture record is read as 8 integers.
    constexpr int CameraFloats = 40, TextureBytes = 32;
    library.Function("SetLightParamsFU", [](const float* light) { Note("SetLightParamsFU", {Floats(light, 5)}); });
    library.Function("SetCameraParamsFromKestal",
                     [](const void* camera) { Note("SetCameraParamsFromKestal", {Copy<float>(camera, CameraFloats)}); });
    // The id is the second number of this call, after `isSkinned`. `HasObjectInNative` looks for
    // it at that index, so the order matters.
    library.Function("CreateKestalGameObject", [](const char* name, int isSkinned, int id, int objectType, int reflType) {
        NoteText("CreateKestalGameObject", name, isSkinned, id, objectType, reflType);
    });
    library.Function("SetMaterialTextures", [](int count, const void* textures, int id, int subMesh) {
        Note("SetMaterialTextures", {Copy<int>(textures, count, TextureBytes)}, count, id, subMesh);
    });
    library.Function("SetMaterialFactors", [](int count, const float* factors, int id, int subMesh) {
        Note("SetMaterialFactors", {Floats(factors, count)}, count, id, subMesh);
    });
    library.Function("SetBVHAndReflObjsList", [](const int* bvh, int bvhCount, const int* refl, int reflCount) {
        Note("SetBVHAndReflObjsList", {Copy<int>(bvh, bvhCount), Copy<int>(refl, reflCount)}, bvhCount, reflCount);
    });
    library.Function("TraceBeginFromKestal", [](const char* name) { NoteText("TraceBeginFromKestal", name); });
    // The plus turns the lambda into a plain function pointer, which can't capture anything. The
    // event therefore reaches the peer through `current`, and it is recorded when the pointer is
    // called, not when it is asked for.
    library.Function("GetRenderEventFunc", [] { return +[](int id) { Note("RenderEvent", {}, id); }; });
}

void DefineQuestions(NativeLibrary& library, const std::shared_ptr<RayTracingPeer>& peer)
{
    library.Function("IsSupportRT", [peer] {
        Note("IsSupportRT", {});
        return int{peer->isSupported};
    });
    // There is no table of objects: the answer comes from replaying the list, where the last
    // creation or deletion of the id decides. Created, deleted and created again gives 1. A test
    // that clears `calls` thereby makes every object unknown. The question itself isn't recorded.
    library.Function("HasObjectInNative", [peer](int id) {
        int exists = 0;
        for (const RayTracingPeer::Call& call : peer->calls) {
            if (call.function == "CreateKestalGameObject" && call.numbers[1] == id) exists = 1;
            if (call.function == "DeleteObjectInNative" && call.numbers[0] == id) exists = 0;
        }
        return exists;
    });
    library.Function("CheckObjTextureValid", [peer](int* ids, int maxSize) {
        Note("CheckObjTextureValid", {}, maxSize);
        // The list is emptied as it is taken, so an object is reported once. With 5 invalid
        // objects and room for 3, three ids are written, 5 is returned, and the other two aren't
        // reported later.
        const std::vector<int> invalid = std::exchange(peer->invalidTextures, {});
        const int count = static_cast<int>(invalid.size());
        std::copy_n(invalid.begin(), std::min(count, maxSize), ids);
        return count;
    });
}

}

std::shared_ptr<RayTracingPeer> RayTracingPeer::Define()
{
    const auto peer = std::make_shared<RayTracingPeer>();
    // Replaces the earlier peer, so calls noted from here on go to the new one.
    current = peer;
    NativeLibrary& library = NativeLibraries::Define("rtcoreplugin");
    DefinePlain<>(library, {"BuildBVH", "NativePluginUpdate", "TraceEndFromKestal"});
    DefinePlain<int>(library, {"SetSceneIndex", "DeleteObjectInNative"});
    DefinePlain<int, int>(library, {"SetScreensize", "SetObjectHide", "SetBlendShapeCount"});
    DefinePlain<int, int, int>(library, {"SetBlendShapeFrameCount", "SetMaterialShaderType"});
    DefinePlain<int, float>(library, {"SetObjectReflectFactor"});
    DefineGeometry(library);
    DefineScene(library);
    DefineQuestions(library, peer);
    return peer;
}

}
