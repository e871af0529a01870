/*
 * Declares the whole boundary to the native ray tracing library: the structures that cross it and
 * one callable entry for each exported function. An entry holds only the exported name and the
 * signature, and looks the function up when it is called. All entries share one flag, set by Init,
 * and while it is false they return an empty value without touching the library. Callers can
 * therefore send data without testing for support first. The signatures and structure layouts must
 * agree with the native side, since the compiler can't check them against it.
 */
#pragma once

#include "core/names.h"
#include "host/kits/native_libraries.h"
#include "host/maths/values.h"
#include "host/render/mesh.h"

namespace Huawei
{

/// The camera as the plug-in reads it. Its matrices are in row order.
struct CameraInfo {
    Vector4 position, rotation;  // the latter in degrees
    // Element [row * 4 + column], as UpdateInfo fills them: row 2, column 3 is at index 11.
    float viewMat[16] = {}, projMat[16] = {};

    void UpdateInfo(Vector3 position, Vector3 rotation, const Matrix4& view, const Matrix4& projection);
};
// Two vectors of 16 bytes and two matrices of 64 bytes: 32 + 128 = 160. The structure is passed as
// an untyped pointer, so a change in its layout would otherwise only show in the plug-in.
static_assert(sizeof(CameraInfo) == 160);

// The values cross the boundary as integers, so their order is part of the interface.
enum class TexShape : int { None, Tex2D, Cube };

/// A texture as the plug-in reads it; all zero for none.
struct TextureDesc {
    uint32_t tid = 0;
    TexShape type = TexShape::None;
    int width = 0, height = 0;
    // The id of the scene object that uses the texture, not of the texture, which is in tid.
    int objId = 0;
    int alignment = 0;
    void* handle = nullptr;
};
// Six fields of 4 bytes and a pointer of 8 make 32, so this holds only where pointers have 64
// bits. Arrays of this structure are passed whole, so its size is also the stride from one texture
// to the next.
static_assert(sizeof(TextureDesc) == 32);
// Both are passed as raw arrays too, so their element sizes have to stay fixed.
static_assert(sizeof(BoneWeight) == 32 && sizeof(Matrix4) == 64);

/// The library "rtcoreplugin". While it isn't valid, every call does nothing and returns 0. It copies each array during the
/// call. Truth values are integers.
class HuaweiRTCorePlugin
{
    // Starts as false, so calls made before Init do nothing.
    static inline bool isValid = false;

    // Declared without a body; only the specialization for function types below can be used, which
    // splits a signature such as int(int id) into its result and its parameters.
    template <class F>
    struct Entry;
    template <class R, class... A>
    struct Entry<R(A...)> {
        const char* name;
        // The library is only looked up in the valid branch, so a device without it never fails
        // here. R() is 0 for an int, null for a pointer and nothing for void.
        R operator()(A... args) const { return isValid ? NativeFunction<R(A...)>(Library, name)(args...) : R(); }
    };

public:
    static constexpr char Library[] = "rtcoreplugin";

    static void Init();  // decides whether it is valid
    static bool Valid() { return isValid; }
    // Asks the library again rather than reading the flag. While the flag is false the entry
    // returns 0, so this gives false as well.
    static bool GetRTVaild() { return IsSupportRT(); }

    // ---- The scene
    static constexpr Entry<void(int sceneId)> SendSceneIndex{"SetSceneIndex"};
    static constexpr Entry<void(int width, int height)> SendScreenSizeToNative{"SetScreensize"};
    // No count is passed, so the length of the array is a fixed agreement with the plug-in.
    static constexpr Entry<void(const float* anglesAndColor)> SendLightParamsToNative{"SetLightParamsFU"};
    static constexpr Entry<void(const void* cameraInfo)> SendCameraInfosToNative{"SetCameraParamsFromKestal"};

    // ---- Objects and their geometry
    static constexpr Entry<void(const char* name, int isSkinned, int id, int objectType, int reflType)>
        CreateKestalGameObjectInNative{"CreateKestalGameObject"};
    static constexpr Entry<void(int id)> DestroyObjectInNative{"DeleteObjectInNative"};
    static constexpr Entry<int(int id)> IsObjectInNative{"HasObjectInNative"};
    // The two counts come as indices first, then vertices; both are int, so swapping them would
    // still compile.
    static constexpr Entry<void(const Vector4* vertices, const int* indices, const Vector4* normals, const Vector4* tangents,
                                const Vector4* uvs, int indexCount, int vertexCount, int id)>
        SendObjectMeshToNative{"SetObjectMesh"};
    // The starts and counts are parallel arrays, each with subMeshCount elements.
    static constexpr Entry<void(const uint32_t* starts, const uint32_t* counts, int subMeshCount, int id)>
        SendSubMeshInfosToNative{"SetSubMeshInfos"};
    static constexpr Entry<void(Matrix4 localToWorld, int id)> SendObjectMatrixToNative{"SetObjectLocalToWorldMatrix"};
    static constexpr Entry<void(const Matrix4* bones, int count, int id)> SendObjectBonesToNative{"SetObjectBones"};
    static constexpr Entry<void(const Matrix4* poses, int count, int id)> SendObjectBindPosesToNative{"SetObjectBindPoses"};
    static constexpr Entry<void(const BoneWeight* weights, int count, int id)> SendObjectBoneWeightsToNative{
        "SetObjectBoneWeights"};
    static constexpr Entry<void(int id, int hide)> SetObjectHideToNative{"SetObjectHide"};
    static constexpr Entry<void(int id, float factor)> SendObjectRefectFactorToNative{"SetObjectReflectFactor"};

    // ---- Faces
    static constexpr Entry<void(int count, int id)> SendBlendShapeCount{"SetBlendShapeCount"};
    static constexpr Entry<void(int shape, int frameCount, int id)> SendBlendShapeFrameCount{"SetBlendShapeFrameCount"};
    // The deltas are for one frame of one shape and hold one vector for each vertex.
    static constexpr Entry<void(int shape, int frame, const Vector3* deltas, int vertexCount, float weight, int id)>
        SendBlendShapeFrameInfo{"SetBlendShapeFrameInfo"};
    static constexpr Entry<void(const float* weights, int count, int id)> SendBlendShapeTargetWeight{"SetBlendShapeTargetWeight"};

    // ---- Materials
    static constexpr Entry<void(int shaderType, int id, int subMesh)> SendMaterialShaderTypeToNative{"SetMaterialShaderType"};
    // For materials the count comes before the array, while the calls for bones, poses and weights
    // take it after.
    static constexpr Entry<void(int count, const void* textureDescs, int id, int subMesh)> SendMaterialTexturesToNative{
        "SetMaterialTextures"};
    static constexpr Entry<void(int count, const float* factors, int id, int subMesh)> SendMaterialFactorsToNative{
        "SetMaterialFactors"};
    static constexpr Entry<int(int* ids, int maxSize)> CheckObjTextureValidFromNative{"CheckObjTextureValid"};

    // ---- The end of a pass
    static constexpr Entry<void(const int* bvhIds, int bvhCount, const int* reflIds, int reflCount)> SendBVHAndReflObjsToNative{
        "SetBVHAndReflObjsList"};
    static constexpr Entry<void()> SendBuildBVHSignalToNative{"BuildBVH"};
    static constexpr Entry<void()> SendUpdateSignalToNative{"NativePluginUpdate"};
    static void SendRenderSignalToNative();

    /// Marks an operation for the plug-in's profiler.
    class ScopedTrace
    {
    public:
        // The constructor and destructor pair the two trace calls, so the mark is closed on early
        // returns and exceptions too. A copy would end the same mark twice, which is why copying
        // is deleted. Nested objects close in reverse order.
        explicit ScopedTrace(const char* name) { TraceBegin(name); }
        ScopedTrace(const ScopedTrace&) = delete;
        ~ScopedTrace() { TraceEnd(); }
    };

private:
    using RenderEvent = void (*)(int id);

    // Init uses only the name of this entry, because calling it needs the flag that Init is about
    // to set.
    static constexpr Entry<int()> IsSupportRT{"IsSupportRT"};
    static constexpr Entry<RenderEvent()> GetRenderEventFunc{"GetRenderEventFunc"};
    static constexpr Entry<void(const char* name)> TraceBegin{"TraceBeginFromKestal"};
    static constexpr Entry<void()> TraceEnd{"TraceEndFromKestal"};
};

}
