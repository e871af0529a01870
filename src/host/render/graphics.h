#pragma once

#include "host/object/callback.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"

namespace host
{

class Camera;
class CommandBuffer;

enum class ComputeQueue : int { Default, Background, Urgent };

/// The commands of a buffer, run before they return, and meshes for the cameras of this frame.
class Graphics
{
public:
    static void Execute(const CommandBuffer& buffer);
    static void ExecuteAsync(const CommandBuffer& buffer, ComputeQueue queue) { Execute(buffer); }

    static void Clear(bool depth, bool color, const Color& background);

    /// No destination is the screen. What was drawn to stays the target.
    static void Blit(Texture* source, RenderTexture* destination, Material* material = nullptr, int pass = -1);
    static void CopyTexture(Texture* source, Texture* destination);
    /// `area` counts in the units of `Immediate`, from the top left; `source` from 0 to 1 across the picture.
    static void DrawTexture(const Rect& area, Texture* picture, const Rect& source = {0, 0, 1, 1}, Material* material = nullptr,
                            int pass = 0);
    static void DrawMeshNow(Mesh* mesh, const Matrix4& model, int subMesh = 0);  // with the pass of `Material::SetPass`

    struct MeshOptions {
        int layer = 0;
        Camera* camera = nullptr;  // none: all
        int subMesh = 0;
        ShadowCasting shadows = ShadowCasting::On;
        bool receiveShadows = true;
        int lightProbeUsage = 1;  // 0: off
    };
    static void DrawMesh(Mesh* mesh, const Matrix4& model, Material* material, const MeshOptions& options,
                         const PropertyValues* block = nullptr);
    static void DrawMeshInstanced(Mesh* mesh, std::span<const Matrix4> models, Material* material, const MeshOptions& options,
                                  const PropertyValues* block = nullptr);
    static void DrawMeshInstancedIndirect(Mesh* mesh, Material* material, const Bounds& bounds, ComputeBuffer* arguments,
                                          int offset, const MeshOptions& options, const PropertyValues* block = nullptr);

    static void SetRandomWriteTarget(int slot, ComputeBuffer* buffer, bool keepCounter = false);  // stays for all that follows
    static void SetRandomWriteTarget(int slot, RenderTexture* texture);
    static void ClearRandomWriteTargets();

    /// Reports the queries that have finished since the last call. Without a device that can tell, all are visible.
    static void PollOcclusion(const Callback<void(int query, bool visible)>& report);

    inline static bool invertCulling = false;  // a mirroring view turns all triangles round

    /// As the device wants a projection.
    static Matrix4 GpuProjection(const Matrix4& projection, bool intoTexture);

    static void Describe(TypeBuilder<Graphics>& t);
};

}
