/*
 * Passes static calls on to the one `PWFRCManager`, fetching it anew for each call rather than
 * keeping it. Fetching can create the manager, so the first call may run the plug-in's detection.
 * Some switches need just a manager, others also a device that supports the conversion.
 */
#include "render/quality/frame_rate/frc_controller.h"

#include "host/render/textures/render_texture.h"
#include "render/quality/frame_rate/pw_capture.h"
#include "render/quality/frame_rate/pwfrc_manager.h"

namespace Draxen
{

bool FRCController::CheckFRCSupport()
{
    const Ref<PWFRCManager> manager = PWFRCManager::instance();
    return manager && manager->IsSupportFRC();
}

bool FRCController::CheckFRCSupportUI()
{
    // `CheckFRCSupport` is true only with a manager, so the pointer needs no second check.
    return CheckFRCSupport() && PWFRCManager::instance()->separateUI();
}

bool FRCController::CheckFRCSupportGame1()
{
    const Ref<PWFRCManager> manager = PWFRCManager::instance();
    return manager && manager->support().isSupportGame1;
}

bool FRCController::ShouldShowFRCBtn()
{
    const Ref<PWFRCManager> manager = PWFRCManager::instance();
    return manager && manager->shouldShowFRCBtn;
}

bool FRCController::GetFRCEnabled()
{
    return CheckFRCSupport() && PWFRCManager::instance()->isRequested();
}

void FRCController::EnableFRCDelay(bool enabled)
{
    // Support isn't asked for here: the manager records the wish in any case, and its `TurnFRC`
    // returns early without support.
    if (const Ref<PWFRCManager> manager = PWFRCManager::instance()) manager->EnableFRCDelay(enabled);
}

void FRCController::CloseFRCTemp()
{
    if (CheckFRCSupport()) PWFRCManager::instance()->CloseFRCTemp();
}

void FRCController::ResumeFRCTemp()
{
    if (CheckFRCSupport() && !forceClose) PWFRCManager::instance()->ResumeFRCTemp();
}

Ref<RenderTexture> FRCController::colorRT()
{
    const Ref<PWFRCManager> manager = PWFRCManager::instance();
    return manager ? manager->capture().colorRT : nullptr;
}

void FRCController::SetRTScale(int width, int height)
{
    // Rounds down to a multiple of four, but not below four: 1602 gives 1600, and 3 gives 4
    // instead of an empty texture.
    const auto rounded = [](int pixels) { return std::max(pixels / 4 * 4, 4); };
    if (CheckFRCSupportUI()) PWFRCManager::instance()->capture().ResizeRT({rounded(width), rounded(height)});
}

void FRCController::SetDynamicResolution(bool enable)
{
    if (const Ref<PWFRCManager> manager = PWFRCManager::instance()) manager->dynamicResolutionEnabled = enable;
}

void FRCController::SetNotRender(SkinnedMeshRenderer* renderer)
{
    if (const Ref<PWFRCManager> manager = PWFRCManager::instance()) manager->SetNotRender(renderer);
}

}
