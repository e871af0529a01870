#pragma once

#include "host/render/device/render_device.h"

#include <vector>

namespace host
{

class Camera;
class CommandBuffer;
class Renderer;

/// Turns commands into work for the device: finds out what their names mean now, and keeps the state between them.
/// Cameras, command buffers and `Graphics` all draw through the one executor.
class CommandExecutor
{
public:
    static CommandExecutor& Get();

    /// What changes while a camera renders inside another's callback, and comes back afterwards.
    struct State {
        TargetBinding targets;
        TargetPart cameraColor, cameraDepth;  // what "the camera's target" means
        Matrix4 view = Matrix4::Identity, projection = Matrix4::Identity;
        Camera* camera = nullptr;
        CameraEvent stage = CameraEvent::None;
        std::string_view buffer;
    };
    State state;
    /// Puts the state back and ends the temporaries that were claimed since, also when a command throws.
    class Scope
    {
    public:
        explicit Scope(CommandExecutor& executor)
            : executor(executor), before(executor.state), temporaries(executor.temporaries.size())
        {}
        ~Scope();

    private:
        CommandExecutor& executor;
        const State before;
        const size_t temporaries;
    };
    int skipped = 0;                    // commands whose objects had ended
    std::vector<int> occlusionQueries;  // drawn and not yet asked for

    void Run(const CommandBuffer& buffer);

    void SetRenderTarget(std::span<const TargetId> colors, const TargetId& depth, LoadAction load, StoreAction store,
                         LoadAction depthLoad, StoreAction depthStore);
    void SetRenderTarget(const TargetId& color, const TargetId& depth);
    void SetViewport(const Rect& pixels);
    void Clear(const ClearDesc& clear) { device().Clear(clear); }

    static constexpr int ForwardPasses = -1;  // those that cameras draw, unless the material has switched them off
    struct MeshDraw {
        const Mesh* mesh = nullptr;
        int subMesh = 0;
        Material* material = nullptr;
        int pass = ForwardPasses;
        std::span<const Matrix4> models;
        int instances = 1;
        bool isFull = false;  // over the whole target
        const PropertyValues* block = nullptr;
        const PropertyValues* wholeBlock = nullptr;  // counts after that one, as a renderer's after its slot's
        MeshTopology topology{};                     // without a mesh
        int vertexCount = 0;
        const ComputeBuffer* arguments = nullptr;  // of an indirect draw: the device counts
        int argumentsOffset = 0;
        const Object* origin = nullptr;  // whose mesh it is
        bool receivesShadows = true;
        int lightProbeUsage = 1;
    };
    void DrawMesh(const MeshDraw& draw);
    void DrawRenderer(const Renderer* renderer, Material* material, int subMesh, int pass);
    /// One of the renderer's own slots, as a camera draws it.
    void DrawSlot(const Renderer& renderer, const Mesh* mesh, Material& material, const Shader* replacement, int slot,
                  int subMesh);

    void Blit(const TargetId& source, const TargetId& destination, Material* material, int pass);
    /// A part of a picture, from 0 to 1 across it, over an area of the target in pixels.
    void DrawPicture(Texture* picture, const Rect& source, const Rect& area, Material* material, int pass);
    void CopyTexture(const TargetId& source, const TargetId& destination);

    /// It goes back to the pool with its `Scope`: later buffers of a camera may still read one that was released.
    void GetTemporary(PropertyId id, const RenderTextureDesc& description, FilterMode filter);

    void Dispatch(ComputeShader* shader, int kernel, int x, int y, int z);
    // They stay for all that follows.
    void SetRandomWriteTarget(int slot, const Texture* texture);
    void SetRandomWriteTarget(int slot, ComputeBuffer* buffer, bool keepCounter);
    void ClearRandomWriteTargets() { device().Signal({DeviceEvent::RandomWrite, {}, -1}); }

    Texture* Find(const TargetId& target) const;  // none when it has ended
    TargetPart FindTarget(const TargetId& target) const;
    RenderDevice& device() const { return RenderDevice::current(); }

private:
    struct Temporary {
        PropertyId id = 0;
        Ref<RenderTexture> texture;
    };

    void DrawPasses(ResolvedDraw& draw, Material& material, int pass, const DrawOrigin& origin);

    std::vector<Temporary> temporaries;
    PropertyValues picture;  // "_MainTex" of a blit
};

}
