/*
 * Makes a camera render into a texture of its own and shows that texture in an image. Start
 * creates it at screen size, and a later SetScreenRT replaces it with another size or format.
 * Camera and image must be assigned by then, as they are used unchecked.
 */
#include "effects/components/screen/scene_render_target_direct.h"

#include "core/text.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/ui/image.h"
#include "render/owned_resources.h"

namespace Draxen
{

void SceneRenderTargetDirect::Start()
{
    SetScreenRT(ScreenInfo::width, ScreenInfo::height, RenderTextureFormat::RGB111110Float);
}

void SceneRenderTargetDirect::SetScreenRT(int width, int height, RenderTextureFormat format)
{
    constexpr int offScreenDisplay = 12;
    // On the first call there is no former texture yet.
    DestroyOwned(target);
    target = New<RenderTexture>(
        RenderTextureDesc{.width = width, .height = height, .format = format, .depthBits = 24, .memoryless = true});
    target->name = Format("RenderTarget {0}x{1}", width, height);
    targetCamera->SetTargetTexture(target.Get());
    targetCamera->targetDisplay = offScreenDisplay;  // it may live on when the texture has gone
    sceneImage->SetEnabled(true);
    sceneImage->SetTexture(target.Get());
}

void SceneRenderTargetDirect::OnDestroy()
{
    // The image may be gone or show another texture by now. It is hidden only while it still shows
    // this one, before the texture is destroyed.
    if (target && sceneImage && sceneImage->texture() == target) sceneImage->SetEnabled(false);
    DestroyOwned(target);
}

void SceneRenderTargetDirect::Describe(TypeBuilder<SceneRenderTargetDirect>& t)
{
    t.Name("SceneRenderTargetDirect").Base<Component>();
    t.Saved("targetCamera", &SceneRenderTargetDirect::targetCamera);
    t.Saved("sceneImage", &SceneRenderTargetDirect::sceneImage);
}

static const Registered<SceneRenderTargetDirect> registered;

}
