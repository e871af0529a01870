#pragma once

#include "host/render/camera_event.h"

#include <vector>

namespace host
{

class Camera;
class Component;

/// Draws what cameras see: chooses the renderers, sorts them, and runs callbacks and command buffers in between.
class FrameRenderer
{
public:
    /// The frame's part: all enabled cameras in order.
    static void RenderFrame();
    static void Render(Camera& camera);

private:
    struct Item;
    struct Work;

    static void Cull(const Camera& camera, Work& work);
    static void Announce(Work& work);
    static void Collect(const Camera& camera, Work& work);
    static void CollectRenderers(Work& work);
    static void CollectMeshes(const Camera& camera, Work& work);
    static void CollectLayers(const Camera& camera, Work& work);
    static void Draw(const Camera& camera, const std::vector<Item>& items);
    static void RunBuffers(const Camera& camera, CameraEvent event);
    static void Tell(const Camera& camera, uint64_t hook, void (Component::*function)());
    static void BindTarget(const Camera& camera);
    static void NoticeHidden();
};

}
