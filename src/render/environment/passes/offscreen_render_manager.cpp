#include "render/environment/passes/offscreen_render_manager.h"

#include "render/pipeline/grab_command_buffer.h"

#include <algorithm>

namespace Draxen
{

using CommandBuf::GrabCommandBuffer;

OffscreenRenderManager& OffscreenRenderManager::GetInstance()
{
    static OffscreenRenderManager& manager = *new OffscreenRenderManager;
    return manager;
}

void OffscreenRenderManager::RegisterGrabCB(GrabCommandBuffer* grab)
{
    if (!CheckGrabCBRegistered(grab)) allGrabCBs.push_back(grab);
}

void OffscreenRenderManager::UnRegisterGrabCB(GrabCommandBuffer* grab)
{
    std::erase(allGrabCBs, Ref<GrabCommandBuffer>(grab));
}

bool OffscreenRenderManager::CheckGrabCBRegistered(GrabCommandBuffer* grab) const
{
    return std::ranges::count(allGrabCBs, Ref<GrabCommandBuffer>(grab)) > 0;
}

void OffscreenRenderManager::setAllGrabCommandBufferDirty()
{
    for (const Ref<GrabCommandBuffer>& grab : allGrabCBs) {
        if (grab) grab->SetRendererListDirty();
    }
}

}
