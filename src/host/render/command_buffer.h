#pragma once

#include "host/object/callback.h"
#include "host/render/target_id.h"

#include <memory>

namespace host
{

class CommandExecutor;
class ComputeShader;
class Material;
class Mesh;
class Renderer;
enum class MeshTopology : int;
struct Readback;

/// Work for the graphics device, recorded once and run as often as wanted. Matrices, blocks and numbers are copied when they
/// are recorded; renderers, meshes, materials and what stands behind a texture are looked at when it runs.
class CommandBuffer : public Shared
{
public:
    std::string name;

    CommandBuffer();
    explicit CommandBuffer(std::string_view name);
    ~CommandBuffer() override;

    void Clear();  // keeps the storage
    bool IsEmpty() const;

    // pass -1: those that a camera draws
    void DrawRenderer(Renderer* renderer, Material* material, int subMesh = 0, int pass = -1);
    void DrawMesh(Mesh* mesh, const Matrix4& model, Material* material, int subMesh = 0, int pass = -1,
                  const PropertyValues* block = nullptr);
    void DrawMeshInstanced(Mesh* mesh, int subMesh, Material* material, int pass, std::span<const Matrix4> models,
                           const PropertyValues* block = nullptr);
    void DrawMeshInstancedIndirect(Mesh* mesh, int subMesh, Material* material, int pass, ComputeBuffer* arguments,
                                   int offset = 0, const PropertyValues* block = nullptr);
    void DrawProceduralIndirect(const Matrix4& model, Material* material, int pass, MeshTopology topology,
                                ComputeBuffer* arguments, int offset = 0, const PropertyValues* block = nullptr);
    /// A mesh in clip coordinates, which covers the whole target whatever the view.
    void DrawFull(Mesh* mesh, Material* material, int pass = -1, const PropertyValues* block = nullptr);
    void DrawOcclusionQuery(Mesh* mesh, const Matrix4& model, Material* material, int query);  // see `Graphics::PollOcclusion`

    void SetRenderTarget(const TargetId& color, LoadAction load = LoadAction::Load, StoreAction store = StoreAction::Store);
    void SetRenderTarget(const TargetId& color, const TargetId& depth, LoadAction load = LoadAction::Load,
                         StoreAction store = StoreAction::Store);
    void SetRenderTarget(const TargetId& color, LoadAction load, StoreAction store, const TargetId& depth, LoadAction depthLoad,
                         StoreAction depthStore);
    void SetRenderTarget(std::span<const TargetId> colors, const TargetId& depth, LoadAction load = LoadAction::Load,
                         StoreAction store = StoreAction::Store);
    void ClearRenderTarget(bool depth, bool color, const Color& background);
    void SetViewport(const Rect& pixels);
    void SetViewProjection(const Matrix4& view, const Matrix4& projection);

    void GetTemporary(PropertyKey id, const RenderTextureDesc& description, FilterMode filter = FilterMode::Point);
    void ReleaseTemporary(PropertyKey) {}  // it lasts until the camera has finished: later buffers may still read it
    /// Without a source the material is drawn over the whole target. The destination stays the target.
    void Blit(const TargetId& source, const TargetId& destination, Material* material = nullptr, int pass = -1);
    void CopyTexture(const TargetId& source, const TargetId& destination);

    void SetGlobalFloat(PropertyKey key, float value);
    void SetGlobalInt(PropertyKey key, int value) { SetGlobalFloat(key, static_cast<float>(value)); }
    void SetGlobalVector(PropertyKey key, const Vector4& value);
    void SetGlobalMatrix(PropertyKey key, const Matrix4& value);
    void SetGlobalTexture(PropertyKey key, const TargetId& texture);
    void EnableKeyword(std::string_view keyword) { SetKeyword(keyword, true); }
    void DisableKeyword(std::string_view keyword) { SetKeyword(keyword, false); }

    // They stay set on the shader.
    void SetComputeFloat(ComputeShader* shader, PropertyKey key, float value);
    void SetComputeInt(ComputeShader* shader, PropertyKey key, int value)
    {
        SetComputeFloat(shader, key, static_cast<float>(value));
    }
    void SetComputeVector(ComputeShader* shader, PropertyKey key, const Vector4& value);
    void SetComputeMatrix(ComputeShader* shader, PropertyKey key, const Matrix4& value);
    void SetComputeFloats(ComputeShader* shader, PropertyKey key, std::span<const float> values);
    void SetComputeInts(ComputeShader* shader, PropertyKey key, std::span<const int> values);
    void SetComputeVectorArray(ComputeShader* shader, PropertyKey key, std::span<const Vector4> values);
    void SetComputeMatrixArray(ComputeShader* shader, PropertyKey key, std::span<const Matrix4> values);
    void SetComputeTexture(ComputeShader* shader, int kernel, PropertyKey key, const TargetId& texture);
    void SetComputeBuffer(ComputeShader* shader, int kernel, PropertyKey key, ComputeBuffer* buffer);
    void Dispatch(ComputeShader* shader, int kernel, int x, int y, int z);
    void DispatchIndirect(ComputeShader* shader, int kernel, ComputeBuffer* arguments, int offset = 0);
    void SetCounter(ComputeBuffer* buffer, uint32_t value);
    void CopyCounter(ComputeBuffer* source, ComputeBuffer* destination, int offset);
    void SetRandomWriteTarget(int slot, ComputeBuffer* buffer, bool keepCounter = false);
    void ClearRandomWriteTargets();

    /// The numbers arrive in a later frame. `tag` comes back with them.
    void RequestReadback(ComputeBuffer* source, int tag, Callback<void(const Readback&)> done);
    void PluginEvent(void (*function)(int id), int id);  // calls what a native library has given for its own drawing
    void BeginSample(std::string_view name);
    void EndSample(std::string_view name);

    void Run(CommandExecutor& executor) const;

    static void Describe(TypeBuilder<CommandBuffer>& t);

private:
    struct Commands;

    void SetKeyword(std::string_view keyword, bool on);

    std::unique_ptr<Commands> commands;
};

}
