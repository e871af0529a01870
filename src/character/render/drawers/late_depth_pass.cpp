/*
 * Refills a command buffer with late depth draws and keeps it on the world camera while its owner
 * may draw. The camera reference is shared by all passes, whereas each has its own buffer.
 */
#include "character/render/drawers/late_depth_pass.h"

#include "camera/camera_manager.h"
#include "character/render/drawers/world_camera.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Game
{

bool LateDepthPass::Begin()
{
    if (!commands.IsAttachedTo(targetCamera.Get())) commands.Detach();
    targetCamera = Manager::CameraManager::worldCamera();
    if (!targetCamera) return false;
    commands.Clear();
    return true;
}

bool LateDepthPass::IsSeen(const Renderer* renderer) const
{
    return renderer && renderer->enabled() && renderer->isVisible() && targetCamera &&
           targetCamera->cullingMask.Contains(renderer->gameObject().layer);
}

void LateDepthPass::Draw(Renderer* renderer, Material* material, int submesh, int pass)
{
    CommandBuffer& buffer = commands.buffer();
    // Begin has emptied the buffer, so the first draw of a refresh sets the target for those that
    // follow.
    if (buffer.IsEmpty()) buffer.SetRenderTarget(WorldCamera::depthTargetForShaders());
    buffer.SetGlobalFloat("_LateDepth", 1);
    buffer.DrawRenderer(renderer, material, submesh, pass);
    // A global value outlasts the draw, so it is put back for whatever is drawn next.
    buffer.SetGlobalFloat("_LateDepth", 0);
}

void LateDepthPass::End(bool isEligible)
{
    // A buffer that is already attached is left in place, as its camera runs the new contents. If
    // nothing was ever drawn there is no buffer to attach.
    if (!isEligible)
        commands.Detach();
    else if (commands.hasBuffer() && !commands.isAttached())
        commands.AttachTo(targetCamera.Get());
}

}
