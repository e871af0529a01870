/*
 * Adds optional effects around an avatar that is rendered into its own textures: post-processing,
 * an extra bloom image, a mesh outline, a shadow floor and mirror, and halo and god-ray shadow.
 * Many effects depend on the avatar's camera and colour target, so they check for these and skip
 * their work when they are absent. Floors and the lens flare load asynchronously, so their
 * callbacks recheck the current state before keeping the new object. Bloom follows
 * post-processing, because its settings come from the active profile. ReleaseExtras takes down
 * post-processing, the flare and the outline, in that order.
 */
#include "app/app_facade.h"
#include "character/model/model_nodes.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device_caps.h"
#include "host/render/renderer.h"
#include "host/ui/image.h"
#include "render/environment/reflection/mirror_render.h"
#include "render/owned_resources.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_profile.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/post_process_volume.h"
#include "render/property_id.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/shared_assets.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/effects/panels/halo_array.h"
#include "ui/effects/panels/ui_god_ray_shadow.h"
#include "ui/effects/panels/ui_godray_render.h"

namespace Draxen::GUIs
{

using namespace PostProcessing;
using BloomModel = PostProcessQuality::BloomModel;
using DZ::Utils::GameLog;

// ---- Post-processing

void UIAvatar::SetPostProcess(std::string_view profilePath, bool additionalBloomOn)
{
    // An empty path is the request to switch off. The snapshot is restarted only if
    // post-processing was on, so repeated empty calls cost nothing.
    if (profilePath.empty()) {
        if (!usePostProcess) return;
        EndPostProcess();
        return BeginSnapshot();
    }
    if (!avatarCamera_) return;
    usePostProcess = true;
    ppl = ComponentEx::GetOrAddComponent<PostProcessLayer>(*avatarCamera_);
    ppl->SetEnabled(true);
    ppl->EnableDynamicResolution(false);
    // The FXAA choice is read here, so SetFxaa must run before this method to affect the layer.
    ppl->antialiasingMode = usePostFxaa ? Antialiasing::FastApproximateAntialiasing : Antialiasing::None;
    if (usePostFxaa) {
        FastApproximateAntialiasing& fxaa = ppl->fastApproximateAntialiasing;
        fxaa.sharpen = fxaa.supportAlpha = true;
        fxaa.sharpness = 0.3f;
    }

    // The argument is evaluated first, so the new profile is loaded before the old one is
    // unloaded. Setting the same path twice therefore never drops the last hold on the profile in
    // between.
    SharedAssets::Unload(std::exchange(profile, SharedAssets::Load<PostProcessProfile>(profilePath)));
    ppv = ComponentEx::GetOrAddComponent<PostProcessVolume>(*avatarCamera_);
    ppv->SetEnabled(false);
    ppv->SetProfile(profile);
    ppv->priority = 98;

    // Without a render texture there is no colour target to derive from, so this step is skipped.
    // When a second profile follows the first, the existing post-process target is kept.
    if (isCreatedRenderTexture && !targets.postProcess) {
        targets.postProcess = CreatePostProcessTarget(targets.color);
        SetTargetBuffers(targets.color, targets.depth);
        ShowLiveTarget();
    }
    BeginSnapshot();
    if (!additionalBloomOn) return;
    OnBloomQualityChanged();
    // Removing before adding leaves a single subscription however often profiles are switched with
    // bloom on.
    AppFacade::qualityManager->onQualityChanged.Remove(this);
    AppFacade::qualityManager->onQualityChanged.Add(this, &UIAvatar::OnBloomQualityChanged);
}

// Safe to repeat: the flag is cleared on entry and later calls return at once. Everything
// SetPostProcess set up is undone here, including the bloom and the quality subscription.
void UIAvatar::EndPostProcess()
{
    if (!std::exchange(usePostProcess, false)) return;
    if (ppl) ppl->SetTargetTexture(nullptr);  // the camera gets its own aspect back
    DestroyNow(ppl.Get());                    // at once: another profile may follow in this frame
    DestroyNow(ppv.Get());
    SharedAssets::Unload(std::exchange(profile, nullptr));
    SetAdditionalBloomActive(false);
    if (AppFacade::qualityManager) AppFacade::qualityManager->onQualityChanged.Remove(this);

    targets.postProcess.Release();
    // Runs after the post-process target is released, so the choice of what to show is made
    // without it. With no colour target there is nothing to show.
    if (targets.color) ShowLiveTarget();
}

// A request to turn FXAA on counts only while the quality level is FXAA; otherwise it becomes a
// request to turn it off. The flag changes only before the render texture exists. After that,
// turning it on logs an error and turning it off is ignored.
void UIAvatar::SetFxaa(bool active)
{
    if (AppFacade::qualityManager->settings().resolutionScreen.uiAvatarMSAALevel != Quality::UIAvatarMSAALevel::FXAA)
        active = false;
    if (!isCreatedRenderTexture)
        usePostFxaa = active;
    else if (active && !usePostFxaa)
        GameLog::DevError("ostrevan,fxaa try to turn on after Creating!");
}

// ---- Additional bloom: an image over the avatar's, whose glow reaches beyond the character's outline

Ref<Bloom> UIAvatar::bloomSettings() const
{
    return ppv && profile ? profile->GetSettings<Bloom>() : nullptr;
}

// Serves both as the first switch-on from SetPostProcess and as the handler for later quality
// changes. Bloom needs both the quality switch and a profile whose bloom settings are enabled; if
// either fails, existing bloom is removed.
void UIAvatar::OnBloomQualityChanged()
{
    if (!ppv) return;
    const Ref<Bloom> settings = bloomSettings();
    SetAdditionalBloomActive(BloomModel::avaliable && settings && settings->enabled);
}

void UIAvatar::SetAdditionalBloomActive(bool active)
{
    // Bloom that already exists is left as it is. Every other call first tears down image,
    // material and target, so building always starts from nothing.
    if (active && bloom.image) return;
    if (const Ref<RawImage> image = std::exchange(bloom.image, nullptr)) DestroyLater(&image->gameObject());
    DestroyOwned(bloom.material);
    bloom.target.Release();
    if (ppl) ppl->additionalBloomRT = nullptr;
    if (!active || !AvatarStage::additionalBloomMaterial()) return;

    GameObject& object = *GameObject::Create("Additional Bloom");
    object.layer = gameObject().layer;
    object.transform().SetParent(transform().parent(), false);
    // The next sibling index under the same parent places the glow directly after the avatar's
    // image, so it is drawn over it.
    object.transform().SetSiblingIndex(transform().siblingIndex() + 1);
    object.SetActive(IsActive());
    bloom.image = object.AddComponent<RawImage>();
    bloom.image->raycastTarget = false;
    // A private copy, because mask, UV rectangle and bloom values are written per avatar and must
    // not leak into the shared material.
    bloom.material = New<Material>(*AvatarStage::additionalBloomMaterial());
    bloom.image->SetMaterial(bloom.material.Get());
    SwitchKeyword(*bloom.material, "_LOCAL_BLOOM", localBloom);
    PrepareBloom();  // one whose camera rests isn't drawn soon
    BeginSnapshot();
}

// Creates the target once and keeps it until SetAdditionalBloomActive releases it. Without a
// colour target there is no size to derive, so nothing is made.
void UIAvatar::CreateBloomRT()
{
    if (bloom.target || !targets.color) return;
    // Guards against a zero divisor and against a side shrinking to nothing. With scaleSize 4, a
    // side of 1024 gives 256, while a side of 3 divides to 0 and is raised to 1.
    const auto reduced = [](int side) { return std::max(BloomModel::scaleSize == 0 ? 0 : side / BloomModel::scaleSize, 1); };
    constexpr auto Packed = RenderTextureFormat::RGB111110Float;
    bloom.target = {{.width = reduced(targets.color->width()),
                     .height = reduced(targets.color->height()),
                     .format = DeviceCaps::current().Supports(Packed) ? Packed : RenderTextureFormat::Default,
                     .linear = true},
                    "UIAvatar Additional BloomRT {0}x{1}"};
    bloom.target.Clear();
    bloom.material->SetTexture("_BloomTexLocal"_id, bloom.target.Get());
}

float UIAvatar::CalculateBloomSampleScale(int rtHeight, int scaleSize, float radius)
{
    const int height = std::max(scaleSize == 0 ? 0 : rtHeight / scaleSize, 1);
    const float levels = std::log2(static_cast<float>(height)) + radius - 8;
    return levels + 0.5f - std::trunc(levels);
}

void UIAvatar::ApplyBloomSettings()
{
    const Ref<Bloom> settings = bloomSettings();
    if (!settings || !targets.color) return;
    // Takes the full colour height, since the function divides by scaleSize itself; passing the
    // bloom target's height would reduce it twice.
    const float sampleScale = CalculateBloomSampleScale(targets.color->height(), BloomModel::scaleSize, settings->radius);
    bloom.material->SetVector("_Bloom_Settings"_id, {sampleScale, settings->intensity, BloomModel::fastMode ? 1.f : 0.f, 0});
}

// Requires the bloom image and material to exist, as both are used unchecked. It brings the glow
// in line with the avatar's current material, layout and visibility.
void UIAvatar::PrepareBloom()
{
    if (localBloom) CreateBloomRT();
    ApplyBloomSettings();
    // Comes after CreateBloomRT so that the layer receives the new target. When bloom isn't local,
    // no target is created and the layer gets null.
    if (ppl) ppl->additionalBloomRT = bloom.target.Get();
    bloom.material->SetTexture("_SoftMask"_id, curMaterial->GetTexture("_SoftMask"_id).Get());
    bloom.material->SetVector("_UVRect"_id, curMaterial->GetVector("_UVRect"_id));
    // The image shares the avatar's parent, so copying anchors, pivot, position, size and scale is
    // enough to make both rectangles coincide.
    const RectTransform& source = rectTransform();
    RectTransform& target = bloom.image->rectTransform();
    target.SetAnchorMin(source.anchorMin());
    target.SetAnchorMax(source.anchorMax());
    target.SetPivot(source.pivot());
    target.SetAnchoredPosition(source.anchoredPosition());
    target.SetSizeDelta(source.sizeDelta());
    target.SetLocalScale(source.localScale());
    if (avatarImage_) bloom.image->SetUvRect(avatarImage_->uvRect());
    // A baked head icon replaces the live picture, so the glow is hidden with it, as it is when
    // the avatar's own image is absent or disabled.
    bloom.image->SetEnabled(avatarImage_ && avatarImage_->enabled() && !useBakedHeadIcon);
}

// ---- Outline

void UIAvatar::RegisterOutlineEffect(Renderer* obj)
{
    // Duplicates aren't filtered: a renderer registered twice is drawn twice, and one
    // unregistration removes only one entry.
    outline.renderers.emplace_back(obj);
    UpdateOutlineEffect();
}

void UIAvatar::UnRegisterOutlineEffect(Renderer* obj)
{
    const auto found = std::ranges::find(outline.renderers, Ref<Renderer>(obj));
    if (found != outline.renderers.end()) outline.renderers.erase(found);
    UpdateOutlineEffect();
}

// Rebuilds the whole command buffer from the renderer list. The recorded commands draw silhouettes
// into a mask, run the edge effect over mask and scene, then copy the result into the colour
// target.
void UIAvatar::UpdateOutlineEffect()
{
    // Detaching first prevents the buffer from being attached twice below. It also means that an
    // empty list ends with no outline on the camera.
    if (outline.commands) {
        outline.commands->Clear();
        if (avatarCamera_) avatarCamera_->RemoveCommandBuffer(CameraEvent::BeforeImageEffects, outline.commands.Get());
    }
    if (outline.renderers.empty() || !avatarCamera_ || !targets.color) return;

    if (!outline.commands) {
        outline.commands = Make<CommandBuffer>("UIAvatar Outline");
        outline.effectMaterial = New<Material>(AppFacade::resManager->GetShaderByName("Hidden/AvatarOutlineEffect").Get());
    }
    if (!outline.texture) outline.texture = {targets.color->description, "UIAvatar Outline {0}x{1}"};
    avatarCamera_->AddCommandBuffer(CameraEvent::BeforeImageEffects, outline.commands);

    CommandBuffer& commands = *outline.commands;
    commands.SetRenderTarget(outline.texture.Get());
    commands.ClearRenderTarget(false, true, {0, 0, 0, 1});
    // Recorded draws run later, when the camera renders, so renderers can't share one material:
    // its last texture and cutout would apply to all. The pool grows to the number of renderers
    // and is kept when the list shrinks.
    while (outline.silhouettes.size() < outline.renderers.size())
        outline.silhouettes.push_back(New<Material>(AppFacade::resManager->GetShaderByName("Hidden/AvatarOutlineMesh").Get()));
    for (size_t i = 0; i < outline.renderers.size(); ++i) {
        const Ref<Renderer>& renderer = outline.renderers[i];
        // A destroyed renderer is passed over but keeps its slot, so list and material indices
        // still match.
        if (!renderer) continue;
        Material& silhouette = *outline.silhouettes[i];
        const Ref<Material> own = renderer->sharedMaterial();
        silhouette.SetMainTexture(own ? own->mainTexture().Get() : nullptr);
        silhouette.SetFloat("_OutlineCutout"_id, own && own->HasProperty("_Cutout"_id) ? own->GetFloat("_Cutout"_id) : 0);
        commands.DrawRenderer(renderer.Get(), &silhouette);
    }

    Material& effect = *outline.effectMaterial;
    effect.SetTexture("_SceneTex"_id, targets.color.Get());
    effect.SetMainTexture(outline.texture.Get());
    effect.SetMainColor({0, 1, 1, 1});
    effect.SetFloat("_Width"_id, 3);
    const PropertyId temporary = "_OutlineTemp"_id;
    // The effect reads the colour target as its scene texture, so it can't write there at the same
    // time. The result goes to a temporary texture and is copied back.
    commands.GetTemporary(temporary, targets.color->description);
    commands.Blit(outline.texture.Get(), temporary, &effect, 0);
    commands.Blit(temporary, targets.color.Get());
    commands.ReleaseTemporary(temporary);
}

// ---- Floors

void UIAvatar::ShowShadowReceiver()
{
    // The flag is set before loading starts, so calls made while the load is pending don't create
    // a second plane.
    if (std::exchange(shaderReceiverLoaded, true)) return;
    if (const Ref<GameObject> plane = AvatarStage::shadowReceiverPlane())
        AppFacade::resManager->ResInstantiateAsync(this, plane, Call(this, &UIAvatar::OnShadowReceiverCreated));
}

void UIAvatar::OnShadowReceiverCreated(Ref<GameObject> object)
{
    // The model root may have gone while the plane was loading; an instance with nowhere to go is
    // destroyed.
    if (!object || !modelRoot_) return DestroyLater(object.Get());
    Game::PlaceUnder(object->transform(), modelRoot_.Get());
    if (const auto renderer = object->InChildren<MeshRenderer>(true)) shadowReceiverMaterial = renderer->sharedMaterial();
}

// Reuses a loaded reflector, or waits for one already on its way. Show, hide and show again during
// loading causes one request, and the callback then leaves the reflector visible.
void UIAvatar::ShowReflection()
{
    if (std::exchange(isShowingReflection, true)) return;
    if (reflection.reflector) return reflection.reflector->SetActive(true);
    const Ref<GameObject> plane = AvatarStage::reflectionPlane();
    if (!plane || std::exchange(reflection.isRequested, true)) return;
    AppFacade::resManager->ResInstantiateAsync(this, plane, Call(this, &UIAvatar::OnReflectorCreated));
}

void UIAvatar::OnReflectorCreated(Ref<GameObject> object)
{
    // Cleared before the checks, so a failed load doesn't block a new request after the reflection
    // is hidden and shown again.
    reflection.isRequested = false;
    if (!object || !modelRoot_) return DestroyLater(object.Get());
    reflection.reflector = object;
    object->transform().SetParent(modelRoot_.Get());
    object->transform().SetLocalPosition({});
    object->transform().SetLocalRotation({});

    reflection.mirror = object->InChildren<Mirror::MirrorRender>(true);
    if (reflection.mirror) {
        reflection.mirror->SetMirrorCamera(avatarCamera_.Get());
        // The mirror's resolution follows the avatar's cached render size, which is why the render
        // texture has to be created first.
        if (isCreatedRenderTexture)
            reflection.mirror->SetUIMirrorResolution(cachedWidth, cachedHeight);
        else
            GameLog::Error("UIAvatar, CreateRenderTexture must be called before ShowReflection");
    }
    if (const auto renderer = object->InChildren<MeshRenderer>(true)) reflection.material = renderer->material();
    // Applies tint, strength and opacity that were set before the material arrived.
    ApplyReflectionValues();
    // HideReflection may have been called during loading, when there was no object to deactivate.
    if (!isShowingReflection) object->SetActive(false);
}

void UIAvatar::HideReflection()
{
    if (std::exchange(isShowingReflection, false) && reflection.reflector) reflection.reflector->SetActive(false);
}

void UIAvatar::SetReflectionTintColor(const Color& color)
{
    reflection.tint = color;
    ApplyReflectionValues();
}

void UIAvatar::SetReflectionAtten(float atten)
{
    reflection.atten = atten;
    ApplyReflectionValues();
}

void UIAvatar::SetReflectionOpacity(float opacity)
{
    reflection.opacity = opacity;
    ApplyReflectionValues();
}

// Values are stored as optionals and written whenever the material exists, so setters work before
// or after loading. An unset value leaves the material's own setting alone.
void UIAvatar::ApplyReflectionValues()
{
    if (!reflection.material) return;
    if (reflection.tint) reflection.material->SetColor("_TintColor"_id, *reflection.tint);
    if (reflection.atten) reflection.material->SetFloat("_ReflectionStrength"_id, *reflection.atten);
    if (reflection.opacity) reflection.material->SetFloat("_ReflAmount"_id, *reflection.opacity);
}

// ---- Halo and god rays

void UIAvatar::SetUIHaloActive(bool active)
{
    active = active && HaloArray::uiHaloEnabled;
    // Compares the previous state with the new one after the global switch is applied, so a
    // request that changes nothing keeps the running effect.
    if (std::exchange(useUIHalo, active) == active) return;
    DestroyNow(haloArray.Get());  // the next flare would take up with what is left of this one
    DestroyNow(uiLensFlare.Get());
    if (!active) return;

    const Ref<HaloArray> halo = gameObject().AddComponent<HaloArray>();
    halo->captureRT = true;
    halo->scale = {0, 0.5f};
    halo->rChannelAsAlpha = useSeparateAlpha;
    haloArray = halo;
    if (const Ref<GameObject> flare = AvatarStage::uiLensFlarePrefab())
        AppFacade::resManager->ResInstantiateAsync(this, flare, Call(this, &UIAvatar::OnLensFlareCreated));
}

void UIAvatar::OnLensFlareCreated(Ref<GameObject> object)
{
    // Switching the halo off and on during loading starts two requests. The first to arrive
    // becomes the flare and the second is discarded here; a flare arriving after the halo went off
    // is discarded too.
    if (!object || !useUIHalo || uiLensFlare) return DestroyLater(object.Get());
    uiLensFlare = object;
    Game::PlaceUnder(object->transform(), &transform());
    if (RectTransform* const rect = object->rectTransform()) rect->SetAnchoredPosition({});
    object->SetActive(true);
}

void UIAvatar::SetGodRayShadowActive(bool active, Transform*)
{
    active = active && UIGodrayRender::uiGodrayEnabled;
    if (std::exchange(useGodRayShadow, active) == active) return;
    // Runs on both transitions, so switching on never stacks a second component on an earlier one.
    DestroyOwned(uiGodRayShadow);
    if (!active) return;

    const Ref<UIGodRayShadow> shadow = gameObject().AddComponent<UIGodRayShadow>();
    uiGodRayShadow = shadow;
    shadow->occlusion = true;
    CastGodRayShadow();
}

/// Of the present target. While there is none, it casts no shadow.
void UIAvatar::CastGodRayShadow()
{
    const Ref<UIGodRayShadow> shadow = uiGodRayShadow.As<UIGodRayShadow>();
    if (!shadow) return;
    if (const Ref<HaloArray> halo = haloArray.As<HaloArray>()) halo->rChannelAsAlpha = useSeparateAlpha;  // it takes this mask
    shadow->SetEnabled(isCreatedRenderTexture);
    // With separate alpha the mask comes from the alpha target, otherwise from the colour target;
    // the last argument tells the shadow which kind it received.
    if (isCreatedRenderTexture)
        shadow->Init(godRayShadowMeshSize, useSeparateAlpha ? targets.alpha.Get() : targets.color.Get(), nullptr,
                     useSeparateAlpha);
}

/// The floors end with the stage.
void UIAvatar::ReleaseExtras()
{
    EndPostProcess();
    DestroyOwned(uiLensFlare);
    // With the list emptied, the update only clears and detaches the command buffer, then returns
    // before rebuilding. This must happen before the buffer is dropped and the materials its
    // commands refer to are destroyed.
    outline.renderers.clear();
    UpdateOutlineEffect();
    outline.commands = nullptr;
    for (Ref<Material>& silhouette : outline.silhouettes) DestroyOwned(silhouette);
    DestroyOwned(outline.effectMaterial);
}

}
