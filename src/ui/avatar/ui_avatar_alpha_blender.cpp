/*
 * Two components work together here. The one on a panel switches the avatars it has collected to
 * alpha merging and reports to a static counter, shared by all such panels, whether it is showing.
 * While that counter is above zero, the interface camera carries the second component, which turns
 * on a global shader keyword and, before each render, records a copy of the camera's image that is
 * drawn back through a gamma material. Enabling sets both up, and disabling undoes it.
 */
#include "ui/avatar/ui_avatar_alpha_blender.h"

#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "render/owned_resources.h"
#include "render/property_id.h"
#include "resources/resources_manager.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::GUIs
{

using CamConfig = UIAvatarAlphaBlenderCamConfig;

void UIAvatarAlphaBlender::SetUp()
{
    // Scripts can call this too, so the flag keeps a second call from collecting the avatars again
    // until SetBack clears it.
    if (std::exchange(isSetUped, true)) return;
    gameObject().Collect(uiavatar, true);
    SwitchAvatars(true);
}

void UIAvatarAlphaBlender::SetBack()
{
    SwitchAvatars(false);
    uiavatar.clear();
    isSetUped = false;
}

void UIAvatarAlphaBlender::SwitchAvatars(bool toAlphaMerge) const
{
    for (const Ref<UIAvatar>& avatar : uiavatar) {
        if (!avatar) continue;
        avatar->enableNewAlphaMerge = toAlphaMerge;
        avatar->useGrabMode = !toAlphaMerge;
    }
}

void UIAvatarAlphaBlender::Update()
{
    // The layer is polled each frame, because a panel moved to the hiding layer stays enabled and
    // OnDisable does not run for it.
    updateConfig(gameObject().layer != LayerDefine::LAYER_UI_HIDE);
}

void UIAvatarAlphaBlender::OnDisable()
{
    SetBack();
    // Without this the shared counter would go on counting a panel that is disabled.
    updateConfig(false);
}

void UIAvatarAlphaBlender::updateConfig(bool isActive)
{
    // Only a change gets past this line, so one panel adds at most 1 to the counter. With two
    // panels showing and one hidden, it goes from 2 to 1 and the camera keeps its component.
    if (std::exchange(isPanelActive, isActive) == isActive) return;
    // Counted before the camera is looked up, so the number stays right even while there is no
    // camera.
    curActivePanelCnt += isActive ? 1 : -1;
    const Ref<Camera> camera = AppFacade::uiManager ? AppFacade::uiManager->uiCamera() : nullptr;
    if (!camera) return;
    if (curActivePanelCnt > 0)
        ComponentEx::GetOrAddComponent<CamConfig>(*camera);
    else
        DestroyNow(camera->gameObject().GetComponent<CamConfig>().Get());
}

CamConfig::UIAvatarAlphaBlenderCamConfig() : finalImage(Make<CommandBuffer>("UI Gamma")) {}
UIAvatarAlphaBlenderCamConfig::~UIAvatarAlphaBlenderCamConfig() = default;

void CamConfig::SetUp()
{
    if (camera) return;
    camera = gameObject().GetComponent<Camera>();
    // Kept before the next line may change it, so that SetBack can restore the camera's own
    // setting.
    preUICamAllowHdr = camera->allowHdr;
    if (DeviceCaps::current().Supports(RenderTextureFormat::RGB111110Float)) camera->allowHdr = true;
    camera->AddCommandBuffer(CameraEvent::AfterImageEffects, finalImage);
    ShaderGlobals::EnableKeyword("_GAMMA_TO_LINEAR");
    doGammaCrt = true;
}

void CamConfig::SetBack()
{
    // Keywords are global and not tied to the camera, so they go off even when no camera was
    // configured.
    ShaderGlobals::DisableKeyword("_GAMMA_TO_LINEAR");
    ShaderGlobals::DisableKeyword("_UIAVATAR_TRANSPARENT_ALPHA_BLEND");
    doGammaCrt = false;
    if (!camera) return;
    camera->allowHdr = preUICamAllowHdr;
    // Emptying the field lets the next SetUp run in full, since SetUp returns early while a camera
    // is set.
    std::exchange(camera, nullptr)->RemoveCommandBuffer(CameraEvent::AfterImageEffects, finalImage.Get());
}

void CamConfig::OnPreRender()
{
    // The buffer stays attached between frames. Clearing it before the checks drops the last
    // frame's commands and leaves nothing to run when the correction is off.
    finalImage->Clear();
    if (!doGammaCrt || !camera) return;
    if (!gammaMat) gammaMat = New<Material>(AppFacade::resManager->GetShaderByName("Hidden/Velmara Shaders/UI/Gamma").Get());
    const PropertyId copy = "_UIGammaSource"_id;
    finalImage->GetTemporary(copy, {.width = camera->pixelWidth(),
                                    .height = camera->pixelHeight(),
                                    .format = camera->allowHdr ? RenderTextureFormat::DefaultHDR : RenderTextureFormat::Default});
    // The gamma pass reads the image and writes to the same target, so it needs a copy to read
    // from.
    finalImage->Blit(TargetId::CameraTarget, copy);
    finalImage->Blit(copy, TargetId::CameraTarget, gammaMat.Get());
    finalImage->ReleaseTemporary(copy);
}

void CamConfig::OnDestroy()
{
    DestroyOwned(gammaMat);
}

void UIAvatarAlphaBlender::Describe(TypeBuilder<UIAvatarAlphaBlender>& t)
{
    t.Name("Host.UI.UIAvatarAlphaBlender").Base<Component>();
    t.Field("testsw", &UIAvatarAlphaBlender::testsw);
    t.Property("CurActivePanelCnt", &UIAvatarAlphaBlender::CurActivePanelCnt, nullptr);
    t.Method("SetUp", &UIAvatarAlphaBlender::SetUp);
    t.Method("SetBack", &UIAvatarAlphaBlender::SetBack);
    t.Method("updateConfig", &UIAvatarAlphaBlender::updateConfig);
}

void CamConfig::Describe(TypeBuilder<CamConfig>& t)
{
    t.Name("Host.UI.UIAvatarAlphaBlenderCamConfig").Base<Component>();
    t.Field("doGammaCrt", &CamConfig::doGammaCrt);
}

static const Registered<UIAvatarAlphaBlender, CamConfig> registered;

}
