/*
 * Creates the render textures an avatar is drawn into, points the camera, the post-processing
 * layer and the image at them, and releases them. CreateRenderTexture builds a full set and hands
 * it to TakeTargets, which drops the old set before wiring the new one; isCreatedRenderTexture
 * records whether a set is in place. The rest renders outside the normal update: a static avatar
 * is posed, rendered once after a delay and its stage switched off, while a live one can be
 * rendered at the end of each frame. Creating, showing and switching to static all lead to
 * BeginSnapshot, which decides whether a still can be taken now.
 */
#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/animation/view/animator_view.h"
#include "core/game_log.h"
#include "host/animation/animator.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/scene/passes.h"
#include "host/ui/image.h"
#include "platform/device/sdk_device_info.h"
#include "render/postprocess/post_process_layer.h"
#include "render/property_id.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "tools/profiling/client_profile_recorder.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/render_guards.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::GUIs
{

using DZ::Utils::GameLog;

static const Quality::SetResolutionScreen& ScreenQuality()
{
    return AppFacade::qualityManager->settings().resolutionScreen;
}

static int SampleCount()
{
    using enum Quality::UIAvatarMSAALevel;
    const auto level = ScreenQuality().uiAvatarMSAALevel;
    const bool isMultisampled = level == MSAA_2x || level == MSAA_4x || level == MSAA_8x;
    // The level's own number doubles as the sample count. A level outside the three listed, or a
    // device without support, gives 1, which is no multisampling.
    return isMultisampled && AppFacade::qualityManager->SupportMSAA(true) ? static_cast<int>(level) : 1;
}

static RenderTextureFormat ColorFormat(bool needsAlpha)
{
    // ARGBHalf takes 8 bytes a pixel and RGB111110Float 4, so alpha is asked for just when the
    // picture has to carry it. The ARGB32 fallback has alpha in both cases.
    const auto wanted = needsAlpha ? RenderTextureFormat::ARGBHalf : RenderTextureFormat::RGB111110Float;
    return DeviceCaps::current().Supports(wanted) ? wanted : RenderTextureFormat::ARGB32;
}

static Vector2Int Scaled(int width, int height, float scale)
{
    return {std::max(Mathx::ToInt(static_cast<float>(width) * scale), 1),
            std::max(Mathx::ToInt(static_cast<float>(height) * scale), 1)};
}

bool UIAvatar::SupportSeparateAlpha()
{
    return DeviceCaps::current().Supports(RenderTextureFormat::R8);
}

// ---- Creating and releasing

/// Enlarging stops at the height of the screen.
Vector2Int UIAvatar::ScaledTargetSize(int width, int height) const
{
    const float scale = ScreenQuality().uiAvatarSizeScale;
    const Vector2Int scaled = Scaled(width, height, scale);
    const int screenHeight = AppFacade::winSizeManager ? AppFacade::winSizeManager->screenHeight : 0;
    // With a scale of 2 and a screen 1200 high, 500 x 600 becomes 1000 x 1200 and passes as it is;
    // 800 x 1000 would be 2000 high and is cut to 960 x 1200 below.
    if (scale <= 1 || scaled.y <= screenHeight) return scaled;
    // A request already taller than the screen keeps its own size. So does an enlargement while
    // there is no window size manager, since screenHeight is then 0.
    if (screenHeight < height || height < 1) return Scaled(width, height, 1);
    const float aspect = static_cast<float>(width) / static_cast<float>(height);
    return {std::max(Mathx::ToInt(aspect * static_cast<float>(screenHeight)), 1), screenHeight};
}

bool UIAvatar::checkIsNeedReduceRendertexture(int width, int height) const
{
    // Each buffer is rounded down to whole megabytes on its own. For 2048 x 1024 with separate
    // alpha and post-processing that is 2 + 8 for colour, 8 for depth and 8 for the output, 26 in
    // all.
    const auto megabytes = [&](int bytesPerPixel) { return std::floor(1.0 * width * height * bytesPerPixel / (1 << 20)); };
    const double color = useSeparateAlpha ? megabytes(1) + megabytes(4) : megabytes(8);
    const double needed = color + megabytes(4) + (usePostProcess ? megabytes(4) : 0);
    return 0.35 * SDK::SdkDeviceInfo::SystemMemorySize() + 367 < Profile::ClientProfileRecorder::virtualMemorySize() + needed;
}

void UIAvatar::CreateRenderTexture(int width, int height, bool forceCheck)
{
    // An existing set is kept even if another size is asked for; ReleaseRenderTexture has to run
    // first to get a new one.
    if (isCreatedRenderTexture) return;
    Passes::Wake(*this);  // its page may not have been shown yet
    // The size as asked, before any scaling: CaculateUVRect crops by its proportions, and
    // RestoreRTMemory creates the targets anew from it.
    cachedWidth = width;
    cachedHeight = height;
    // Settled before the size and the format, because both the memory estimate and ColorFormat's
    // argument depend on it. A background texture rules it out, so that has to be set by now.
    useSeparateAlpha = !isUISceneMode && SupportSeparateAlpha() && allowSeparateAlpha && !usePostFxaa && !bkgTex;

    Vector2Int size = ScaledTargetSize(width, height);
    if (forceCheck && checkIsNeedReduceRendertexture(size.x, size.y))
        size = Scaled(size.x, size.y, ScreenQuality().uiAvatarRTResize);

    RenderTextureDesc description{
        .width = size.x, .height = size.y, .format = ColorFormat(!isUISceneMode && !useSeparateAlpha), .samples = SampleCount()};
    Targets created;
    created.color = {description, "UIAvatar {0}x{1}"};
    created.depth = PooledTexture::Depth(size.x, size.y, description.samples, "UIAvatar Depth {0}x{1}");
    description.format = RenderTextureFormat::R8;
    if (useSeparateAlpha) created.alpha = {description, "UIAvatar Separate Alpha {0}x{1}"};
    if (usePostProcess) created.postProcess = CreatePostProcessTarget(created.color);
    for (const PooledTexture* target : {&created.color, &created.depth, &created.alpha}) target->Clear();

    TakeTargets(std::move(created));
    // Set after TakeTargets, which clears the flag when it releases an older set, and before
    // BeginSnapshot, which starts nothing without it.
    isCreatedRenderTexture = true;
    CastGodRayShadow();
    BeginSnapshot();
}

PooledTexture UIAvatar::CreatePostProcessTarget(const PooledTexture& color)
{
    PooledTexture output({.width = color->width(), .height = color->height(), .format = color->format()},
                         "UIAvatar PostProcess Target {0}x{1}");
    output.Clear();
    return output;
}

void UIAvatar::TakeTargets(Targets taken)
{
    ReleaseRenderTexture();
    // The new set must be stored before SetTargetBuffers and ShowLiveTarget, as both read the
    // post-processing target from the member.
    targets = std::move(taken);
    SetTargetBuffers(targets.color, targets.depth);
    ShowLiveTarget();
    CaculateUVRect();
    UpdateOutlineEffect();
}

void UIAvatar::SetTargetBuffers(const PooledTexture& color, const PooledTexture& depth)
{
    if (avatarCamera_) avatarCamera_->SetTargetBuffers({color.Get(), false}, {depth.Get(), true});
    if (!usePostProcess || !ppl) return;
    ppl->SetTargetBuffers(color.Get(), depth.Get());
    ppl->finalBlitToCameraTarget = false;
    ppl->SetTargetTexture(targets.postProcess.Get());
}

void UIAvatar::ReleaseRenderTexture()
{
    if (!targets.color && !targets.depth && !targets.alpha && !targets.postProcess) return;
    targets = {};
    for (PooledTexture* drawn : {&outline.texture, &bloom.target}) drawn->Release();
    isCreatedRenderTexture = false;
    CastGodRayShadow();
    if (avatarCamera_) avatarCamera_->SetTargetTexture(nullptr);
    // A baked icon on the image is not one of these targets, so it stays.
    if (!avatarImage_ || useBakedHeadIcon) return;
    avatarImage_->SetTexture(nullptr);
    avatarImage_->MarkMaterial();
}

// ---- The image

void UIAvatar::ShowLiveTarget()
{
    FixSeparateAlphaInMaterial();
    if (!avatarImage_ || useBakedHeadIcon) return;
    avatarImage_->SetTexture(usePostProcess ? targets.postProcess.Get() : targets.color.Get());
    avatarImage_->MarkMaterial();
}

/// A live picture is cut out by its alpha, and without post-processing its colours are converted here. Baked icons are final.
void UIAvatar::FixSeparateAlphaInMaterial()
{
    if (!curMaterial) return;
    for (const char* keyword : {"_LINERA_TO_GAMMA", "_TONE_MAPPING"})
        SwitchKeyword(*curMaterial, keyword, !usePostProcess && !useBakedHeadIcon);
    SwitchKeyword(*curMaterial, "_SEPARATE_ALPHA", useSeparateAlpha && !useBakedHeadIcon);
    if (useSeparateAlpha) curMaterial->SetTexture("_SeparateAlphaTex"_id, targets.alpha.Get());
}

void UIAvatar::CaculateUVRect()
{
    if (!targets.color || !avatarImage_) return;
    const Rect area = rectTransform().rect();
    // The crop works from the asked size, whose proportions hold however far the targets were
    // scaled.
    const Vector2 asked{static_cast<float>(cachedWidth), static_cast<float>(cachedHeight)};
    const Rect uv = CropToFill(asked, {area.width, area.height});
    avatarImage_->SetUvRect(uv);
    curMaterial->SetVector("_UVRect"_id, {uv.x, uv.y, uv.width, uv.height});
}

Ref<Material> UIAvatar::uiGammaMaterial()
{
    if (uiGammaMaterial_) return uiGammaMaterial_;
    // An own copy, made on first use, so that the keyword and pass changes do not reach the UI
    // manager's material.
    uiGammaMaterial_ = New<Material>(*AppFacade::uiManager->gammaMaterial());
    uiGammaMaterial_->EnableKeyword("_CORRECT_ALPHA");
    uiGammaMaterial_->SetShaderPassEnabled("grabPass", false);
    return uiGammaMaterial_;
}

void UIAvatar::SetSoftEdgeActive(bool active, std::string_view imgName)
{
    if (active && !softEdgeMaterial) softEdgeMaterial = New<Material>(*AvatarStage::softEdgeMaterialTemplate());
    // curMaterial has to change first, since the calls below write their settings into whichever
    // material it names.
    curMaterial = active ? softEdgeMaterial : uiGammaMaterial();
    FixSeparateAlphaInMaterial();

    Ref<Texture> mask = Texture2D::white();
    if (active) {
        mask = SharedAssets::Load<Texture>(Format("Shader/Textures/UIMask/{0}.png", imgName));
        // One load per mask is kept in heldAssets. Loading the same mask again adds a load that is
        // given back at once.
        if (std::ranges::count(heldAssets, Ref<Object>(mask)) == 0)
            heldAssets.push_back(mask);
        else
            SharedAssets::Unload(mask);
    }

    if (!isCreatedRenderTexture) {
        GameLog::DevError(
            "tessoran, UIAvatar: SetSoftEdgeActive should be called after CreateRenderTexture otherwise mask uv "
            "would not take uvRect into account");
    }
    curMaterial->SetTexture("_SoftMask"_id, mask.Get());
    // The whole texture is the fallback: CaculateUVRect returns without writing when there are no
    // targets or no image.
    curMaterial->SetVector("_UVRect"_id, {0, 0, 1, 1});
    CaculateUVRect();
    if (bloom.image) PrepareBloom();
    avatarImage_->SetMaterial(curMaterial.Get());
}

void UIAvatar::SetBackgroundTexture(std::string_view path)
{
    if (isCreatedRenderTexture && useSeparateAlpha) {
        GameLog::DevError(
            "tessoran, UIAvatar背景图设置不能开Separate alpha，SetBackgroundTexture需要在CreateRenderTexture之前调用，"
            "或在CreateRenderTexture之前调用SetAllowSeparateAlpha(false)");
    }
    // The new texture is loaded before the old one is unloaded, so setting the same path again
    // does not drop it in between.
    SharedAssets::Unload(std::exchange(bkgTex, SharedAssets::Load<Texture2D>(path)));
}

void UIAvatar::SetBackgroundTextureWithTransform(RenderTexture* backgroundTex, RectTransform* src, RectTransform* dst)
{
    merge.texture = backgroundTex;
    merge.source = src;
    merge.destination = dst;
}

// ---- Hiding

void UIAvatar::SetImagesEnabled(bool enabled)
{
    if (avatarImage_) avatarImage_->SetEnabled(enabled);
    if (bloom.image) PrepareBloom();
}

void UIAvatar::HideUIAvatar()
{
    isInHideMode = true;
    SetImagesEnabled(false);
}

void UIAvatar::ShowUIAvatar()
{
    isInHideMode = false;
    if (renderAtEndOfFrame && !renderAtEndOfFrameCoroutine) renderAtEndOfFrameCoroutine = Begin(RenderAtEndOfFrames());
    SetImagesEnabled(true);
    if (!isStillTaken()) BeginSnapshot();
}

void UIAvatar::ReleaseRTMemory()
{
    HideUIAvatar();
    ReleaseRenderTexture();
}

void UIAvatar::RestoreRTMemory()
{
    // Creating while still hidden starts no snapshot but marks the still as not taken, so it is
    // left to ShowUIAvatar to begin it. The memory check is skipped.
    CreateRenderTexture(cachedWidth, cachedHeight, false);
    ShowUIAvatar();
}

// ---- Renders outside the update

void UIAvatar::SetStaticAvatarActive(bool active)
{
    if (std::exchange(useStaticAvatar, active) == active) return;
    EndSnapshot();
    still.reset();
    // The last snapshot may have left the stage switched off, and a live avatar needs it again.
    if (!active) return SetStageActive(IsActiveAndEnabled());
    if (motion.isMoving) StartCameraMove2CurIndex();
    still = Still();
    BeginSnapshot();
    SetRenderAtEndOfFrameActive(false);
}

void UIAvatar::BeginSnapshot()
{
    EndSnapshot();
    if (!still || !isCreatedRenderTexture || isInHideMode || useBakedHeadIcon || !IsActiveAndEnabled()) return;
    SetStageActive(true);
    snapshot = Begin(TakeSnapshot(still->delay, still->action));
}

void UIAvatar::EndSnapshot()
{
    if (still) still->isTaken = false;
    const RoutineRef running = std::exchange(snapshot, {});
    if (running && AppFacade::coroutineManager) AppFacade::coroutineManager->EndCoroutine(running, this);
}

/// Gives the pose time to settle, renders it, and switches the stage off.
Routine UIAvatar::TakeSnapshot(float delay, std::string actionName)
{
    const Ref<Animator> animator = modelView_ && modelView_->animatorView() ? modelView_->animator() : nullptr;
    // With nothing to pose or no image to show there is no wait: one render, and the stage stays
    // on.
    if (!animator || !avatarImage_) {
        RenderOnce();
        co_return;
    }
    // A culled animator could leave the pose unfinished, so culling is off until the routine ends;
    // cullsAgain puts the old value back, on the early return after the wait too.
    const AnimatorCulling culling = std::exchange(animator->culling, AnimatorCulling::AlwaysAnimate);
    modelView_->ManualUpdateAnimator();
    if (!actionName.empty()) modelView_->animatorView()->PlayOuterAction({}, actionName, false, false, 0, false);

    const Finally cullsAgain([=] {
        if (animator) animator->culling = culling;
    });

    co_await WaitSeconds{delay};
    if (isInHideMode || useBakedHeadIcon || !IsActiveAndEnabled()) co_return;  // it is taken when the avatar shows again
    avatarImage_->SetEnabled(true);
    RenderOnce();
    SetStageActive(false);
    if (still) still->isTaken = true;
}

void UIAvatar::SetRenderAtEndOfFrameActive(bool value)
{
    if (std::exchange(renderAtEndOfFrame, value) == value) return;
    if (const RoutineRef running = std::exchange(renderAtEndOfFrameCoroutine, {}))
        AppFacade::coroutineManager->EndCoroutine(running, this);
    if (!value) return;
    if (useStaticAvatar) GameLog::Warn("halvenor1, panel tried to turn on RenderAtEndOfFrame on a static avatar!");
    renderAtEndOfFrameCoroutine = Begin(RenderAtEndOfFrames());
}

Routine UIAvatar::RenderAtEndOfFrames()
{
    while (true) {
        co_await EndOfFrame{};
        // Tested each frame instead of ending the routine, so rendering resumes by itself once the
        // avatar is live again.
        if (renderAtEndOfFrame && !useBakedHeadIcon && isLive()) RenderOnce();
    }
}

}
