#pragma once

#include "core/names.h"
#include "host/object/object.h"

namespace Draxen::CommandBuf
{
class GrabCommandBuffer;
}

namespace Draxen
{

struct RendererWithOrder : Shared {
    Ref<Renderer> renderer;
    int renderQueue = 0;
    float distance = -1;
};

/// Knows the grab command buffers, and the renderers that they draw right after the sky or off screen.
class OffscreenRenderManager
{
public:
    bool specialGPUDrawUnrendered = true;  // this frame's simulations are not yet in a grab command buffer
    std::vector<Held<RendererWithOrder>> activePreOffscreenRendererList, activeOffscreenRendererList;  // in drawing order

    static OffscreenRenderManager& GetInstance();

    // TODO(render/environment): called by the weather; keep the two lists, and tell the grab command buffers of changes
    void CommonUpdate() { specialGPUDrawUnrendered = true; }

    void RegisterGrabCB(CommandBuf::GrabCommandBuffer* grab);
    void UnRegisterGrabCB(CommandBuf::GrabCommandBuffer* grab);
    bool CheckGrabCBRegistered(CommandBuf::GrabCommandBuffer* grab) const;
    void setAllGrabCommandBufferDirty();

private:
    std::vector<Ref<CommandBuf::GrabCommandBuffer>> allGrabCBs;
};

}
