#pragma once

#include "host/render/camera.h"
#include "host/render/command_executor.h"
#include "host/render/renderer.h"

namespace host
{

/// Draws what cameras see: chooses the renderers, sorts them, and runs callbacks and command buffers in between.
class FrameRenderer
{
public:
    /// The frame's part: all enabled cameras in order.
    static void RenderFrame();
    static void Render(Camera& camera);

    /// A mesh for the cameras of this frame, without a renderer.
    struct QueuedMesh {
        Ref<Mesh> mesh;
        Ref<Material> material;
        Ref<Camera> camera;  // none: all
        int subMesh = 0, layer = 0;
        ShadowCasting shadows = ShadowCasting::On;
        bool receiveShadows = true;
        int lightProbeUsage = 1;
        size_t firstModel = 0, models = 1;
        int block = -1;
        Ref<ComputeBuffer> arguments;  // of an indirect draw
        int argumentsOffset = 0;
        Bounds bounds;
    };
    static void Queue(QueuedMesh mesh, std::span<const Matrix4> models, const PropertyValues* block);
    static int queuedCount();

private:
    struct Item;
    struct Work;

    static void Cull(Camera& camera, Work& work);
    static void Announce(Camera& camera, Work& work);
    static void Collect(Camera& camera, Work& work);
    static void Draw(Camera& camera, const std::vector<Item>& items);
    static void RunBuffers(Camera& camera, CameraEvent event);
    static void Tell(Camera& camera, uint64_t hook, void (Component::*function)());
    static void BindTarget(const Camera& camera);
    static void NoticeHidden();
};

}
