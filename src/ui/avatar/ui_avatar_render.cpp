/*
 * Renders the avatar with its own camera into the panel's textures and, where coverage is needed,
 * a second time for the alpha. Lights, shader globals and quality settings are shared with the
 * game world, so `RenderOnce` first creates guards that put former values back when it returns,
 * and only then changes them. Lighting comes next, followed by shadows, mirror, sky, background
 * and merge mode, and then the camera draws. The public setters mainly store choices that the next
 * render reads. One of three light sources serves the stage: the display rig, a light template, or
 * a single stage light, with the world's light taking over in UI scene mode.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/display/display_light_transfer.h"
#include "camera/display/display_prefab_light.h"
#include "character/lighting/character_light_controller.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/model_nodes.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "host/physics/collider.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/graphics.h"
#include "host/render/light.h"
#include "host/render/quality_settings.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/ui/image.h"
#include "render/environment/reflection/mirror_render.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_volume.h"
#include "render/property_id.h"
#include "render/shadows/shadow_manager.h"
#include "render/shared_assets.h"
#include "render/utility/separate_alpha_utility.h"
#include "resources/resources_manager.h"
#include "ui/avatar/avatar_helpers.h"
#include "ui/avatar/avatar_stage.h"
#include "ui/avatar/render_guards.h"
#include "ui/avatar/ui_avatar.h"
#include "ui/avatar/ui_multi_avatar.h"
#include "ui/framework/ui_manager.h"
#include "ui/widgets/drag/drag_helpers.h"
#include "weather/layers/sky_components.h"
#include "weather/weather_const.h"
#include "weather/weather_lua.h"
#include "weather/weather_system.h"

namespace Draxen::GUIs
{

using GraphicUtility::SeparateAlphaUtility;
using Manager::ShadowManager;
using Weather::WeatherSystem;
namespace WeatherIds = Weather::WeatherConst::MaterialPropertyID;

static constexpr int StageLayer = LayerDefine::LAYER_UI_3D_MODEL;
static constexpr std::string_view MergeKeyword = "_UIAVATAR_TRANSPARENT_ALPHA_BLEND";

// The key is resolved once, at the first use, and not while the program's static objects are being
// set up.
static PropertyId ShadowSoftnessId()
{
    static const PropertyId id = PropertyKey(ShadowManager::CHARACTER_SOFT_SHADOW_SOFTNESS).id;
    return id;
}

// Null until the weather system is ready, so callers have to test the result.
static Ref<Light> WorldLight()
{
    return WeatherSystem::ready() ? WeatherSystem::context().light : nullptr;
}

static void LightCharacterBy(const Ref<Light>& light, Vector3 sssDirection, bool displayMode)
{
    CharacterLightController::instance().SetUIAvatarModeLight(light.Get(), sssDirection, true, true, displayMode);
    // Overwrites a global that the world's characters use too; the `shadowAdd` guard in
    // `RenderOnce` brings the former value back.
    ShaderGlobals::SetFloat("CharacterShadowAdd"_id, displayMode ? -0.5f : 0);
    ShadowManager::SetNotCustomSoftShadowSampleByLevel(!displayMode);
}

// ---- Guards

auto UIAvatar::UseCustomLight() const
{
    // With the option off, `light` stays null and neither this function nor its guard changes
    // anything. Otherwise each `exchange` sets the custom value and hands back the old one for the
    // guard.
    const Ref<Light> light = useCustomLight ? AvatarStage::ui3DModelLight() : nullptr;
    const Color color = light ? std::exchange(light->color, customLightColor) : Color{};
    const float intensity = light ? std::exchange(light->intensity, customLightIntensity) : 0;
    return Finally([=] {
        if (!light) return;
        light->color = color;
        light->intensity = intensity;
    });
}

auto UIAvatar::KeepCharacterLight() const
{
    // The kind of lighting is noted before the render, so that the undoing fits what `LightStage`
    // did even if the mode changes meanwhile.
    return Finally([byWorld = isLitByWorld(), sss = ShaderGlobals::GetVector(WeatherIds::CHARACTER_SSS_LIGHT_DIR)] {
        // An avatar with lights of its own withdraws them from the character light controller. One
        // lit by the world only clears the stage's bit in the world light's mask, which leaves the
        // light's other layers as they are.
        if (!byWorld)
            CharacterLightController::instance().SetUIAvatarModeLight(nullptr, {}, true, true, false);
        else if (const Ref<Light> light = WorldLight())
            light->cullingMask = light->cullingMask & ~(1 << StageLayer);
        ShaderGlobals::SetVector(WeatherIds::CHARACTER_SSS_LIGHT_DIR, sss);
    });
}

/// The world and other avatars don't see the volume.
auto UIAvatar::UsePostProcess()
{
    FixSeparateAlphaInMaterial();
    // The guard keeps this answer, so `_OriginalBloom` is set back to 1 only if it was set to 0
    // here.
    const bool hasBloom = usePostProcess && bloom.image;
    if (hasBloom) {
        PrepareBloom();
        ShaderGlobals::SetFloat("_OriginalBloom"_id, 0);
    }
    if (ppv) ppv->SetEnabled(true);
    return Finally([hasBloom, volume = ppv] {
        if (hasBloom) ShaderGlobals::SetFloat("_OriginalBloom"_id, 1);
        if (volume) volume->SetEnabled(false);
    });
}

auto UIAvatar::UseSky() const
{
    // Decided once for both the change and its undoing: the sky's layer is restored only if it was
    // read, and the 0 below is just a filler for the case without weather.
    const bool hasWeather = WeatherSystem::ready() && WeatherSystem::instance().sky;
    const int layer = hasWeather ? WeatherSystem::instance().sky->GetLayer() : 0;
    // Must be read before the avatar's own cube map takes its place, otherwise the world would
    // keep the avatar's reflections.
    const Ref<Texture> worldCube = ShaderGlobals::GetTexture(WeatherIds::SCENE_ENVIRONMENT_CUBEMAP_TEXTURE);
    if (hasWeather) Weather::WeatherLua::SetWeatherLayer(showSkyBox || isUISceneMode ? StageLayer : 0);
    if (cubeTex) ShaderGlobals::SetTexture(WeatherIds::SCENE_ENVIRONMENT_CUBEMAP_TEXTURE, cubeTex.Get());
    return Finally([=, hasCube = static_cast<bool>(cubeTex)] {
        if (hasWeather) Weather::WeatherLua::SetWeatherLayer(layer);
        if (hasCube) ShaderGlobals::SetTexture(WeatherIds::SCENE_ENVIRONMENT_CUBEMAP_TEXTURE, worldCube.Get());
    });
}

/// Has all that stands on the stage draw its coverage.
auto UIAvatar::UseAlphaBlending()
{
    // Reaches the main character and those units that have a model with a shader view. The guard
    // holds a copy of this function, so the same walk serves to change and to restore.
    const auto forEachShaderView = [this](auto step) {
        if (Game::ShaderView* const shaders = shaderView()) step(*shaders);
        for (const Held<UIMultiAvatarUnit>& unit : allUnits) {
            if (unit->modelView() && unit->modelView()->shaderView) step(*unit->modelView()->shaderView);
        }
    };
    forEachShaderView([&](Game::ShaderView& shaders) { shaders.ChangeBlendMode(mergesAlpha(), useSeparateAlpha); });
    const Held<Game::EffectGenerator> effects = modelView_->GetEffectGenerator();
    if (effects) effects->ChangeBlendMode(mergesAlpha(), useSeparateAlpha);

    // The handles are fixed here, so the guard restores the same materials even if the fields are
    // changed later. The mirror takes part only while the reflection is shown.
    const Ref<Material> floor = shadowReceiverMaterial, mirror = isShowingReflection ? reflection.material : nullptr;
    const auto change = [this](Material* material) {
        // Without merging, a material gets the plain separate alpha mode. With merging,
        // `useSeparateAlpha` decides between the second separate mode and the off-screen mode. A
        // missing material yields an empty record, which the guard never uses.
        return !material          ? SeparateAlphaUtility::MaterialBlendInfo()
               : !mergesAlpha()   ? SeparateAlphaUtility::ChangeToSeparateAlphaMode(*material)
               : useSeparateAlpha ? SeparateAlphaUtility::ChangeToSeparateAlphaMode2(*material, nullptr)
                                  : SeparateAlphaUtility::ChangeAlphaBlendToOffScreenMode(*material, nullptr);
    };
    const auto floorBlend = change(floor.Get()), mirrorBlend = change(mirror.Get());
    // Raised for the alpha pass alone; the guard sets it to 0 again.
    ShaderGlobals::SetFloat(WeatherIds::OUTPUT_ALPHA, 1);

    return Finally([=] {
        if (effects) effects->RestoreBlendMode();  // first: an effect may share the materials of a weapon
        forEachShaderView([](Game::ShaderView& shaders) { shaders.RestoreBlendMode(); });
        if (floor) SeparateAlphaUtility::RestoreFromSeparateAlphaMode(*floor, floorBlend);
        if (mirror) SeparateAlphaUtility::RestoreFromSeparateAlphaMode(*mirror, mirrorBlend);
        ShaderGlobals::SetFloat(WeatherIds::OUTPUT_ALPHA, 0);
    });
}

// ---- The render

void UIAvatar::RenderOnce()
{
    // Tested before the first guard is made, so an avatar that can't be drawn leaves the shared
    // state untouched.
    if (!avatarCamera_ || !modelView_ || !targets.color) return;
    Camera& camera = *avatarCamera_;
    if (Game::ShaderView* const shaders = shaderView()) shaders->SetReciveShadowActive(true);
    camera.customShadowEnabled = useCustomShadow;
    camera.depthTextureMode = 0;
    // By default the centre lies on the stage's vertical axis at camera height, pushed 0.2 along
    // the view. With the stage at (0, 0, 0), the camera at (0, 1.5, 3) looking along (0, 0, -1)
    // and no offset, it is (0, 1.5, -0.2).
    camera.customShadowCenter = useCustomShadowCenter || useCameraSettingShadowParams
                                    ? customShadow.center
                                    : StageAxisAtCameraHeight(shadowCenterYOffset) + camera.transform().forward() * 0.2f;

    // These guards have to be named locals, since a temporary would restore its value at once.
    // They also have to come before `LightStage` and `SetShadows`, or they would keep the avatar's
    // values instead of the world's. Being locals, they are undone in reverse order.
    const auto showMode = KeepGlobalKeyword("_SHOW_MODE");
    const auto uvNoise = KeepGlobalKeyword("UV_NOISE");
    const auto shadowAdd = KeepGlobalFloat("CharacterShadowAdd"_id);
    const auto softShadowType = KeepGlobalFloat("_SoftShadowType"_id);
    const auto softness = KeepGlobalFloat(ShadowSoftnessId());
    const auto darkWorld = KeepGlobalVector("_DarkWorldScale"_id);
    const auto darkCharacters = KeepGlobalFloat("_DarkCharacterScale"_id);
    const auto projection = KeepValue(QualitySettings::shadowProjection);
    const auto shadowDistance = KeepValue(QualitySettings::shadowDistance);
    const auto characterLight = KeepCharacterLight();
    const auto customLight = UseCustomLight();

    const Ref<Light> shadowLight = ShadowLight();
    const auto shadowBias = KeepField(shadowLight, &Light::shadowBias);
    ShaderGlobals::DisableKeyword("UV_NOISE");
    LightStage();
    const auto postProcess = UsePostProcess();
    ShaderGlobals::SetVector("_DarkWorldScale"_id, {0, 0, 0, 0});
    ShaderGlobals::SetFloat("_DarkCharacterScale"_id, 0);
    // Reads the `customShadowCenter` set above and overwrites the bias, distance, projection and
    // softness, for which the guards must exist by now.
    SetShadows(shadowLight.Get());
    // The mirror's picture has to be ready before the camera draws the floor that shows it, and it
    // needs the lights and shadows already set.
    if (isShowingReflection && reflection.mirror) reflection.mirror->UIMirrorCameraRender();

    // Unlike the guards above, this one doesn't look at the former state: `_UIMODEL` is off after
    // each render.
    const Finally uiModel([] { ShaderGlobals::DisableKeyword("_UIMODEL"); });
    ShaderGlobals::EnableKeyword("_UIMODEL");
    const auto sky = UseSky();
    // Draws straight into `targets.color` and picks the clear flags to match, so it must run
    // before the camera renders.
    PrepareBackground();
    PrepareAlphaMerge();
    SetTargetBuffers(targets.color, targets.depth);
    camera.Render();
    if (const auto effects = modelView_->GetEffectGenerator()) effects->DisableDepthAdeonMinus();
    // With `useBackGroundMerge` the background is already part of the picture, so no coverage is
    // drawn for laying the picture over it.
    if (!useBackGroundMerge && (useSeparateAlpha || mergesAlpha())) RenderAlphaPass(shadowLight);
}

void UIAvatar::PrepareBackground()
{
    Camera& camera = *avatarCamera_;
    const bool merges = useBackGroundMerge && merge.texture && merge.source && merge.destination;
    // A background drawn below must survive the camera's clearing, hence only the depth is cleared
    // then. Otherwise a UI scene starts from its sky and other avatars from the plain colour.
    camera.clearFlags = bkgTex || merges ? CameraClear::Depth : isUISceneMode ? CameraClear::Sky : CameraClear::SolidColor;
    camera.backgroundColor = {0, 0, 0, mergesAlpha() ? 1.f : 0.f};
    if (!bkgTex && !merges) return;

    const ActiveTargetScope activeTarget;
    // Goes first, so that the merge texture is laid over it when there are both.
    if (bkgTex) Graphics::Blit(bkgTex.Get(), targets.color.Get());
    if (!merges) return;

    const Rect source = merge.source->rect(), destination = merge.destination->rect();
    // The sizes are divisors in `_TargetUV`, so an area of zero has to stop here.
    if (destination.width == 0 || destination.height == 0) return;
    const Vector2 middle = PointOnScreen(*merge.source, source.center());
    // Carries the source's centre over the screen into the destination's coordinates, measured
    // from the destination's centre; two rectangles with the same centre give zero.
    const Vector2 local = AppFacade::uiManager->ScreenPointToLocalPoint(*merge.destination, middle) - destination.center();
    if (!merge.material)
        merge.material = New<Material>(AppFacade::resManager->GetShaderByName("Hidden/UIAvatarBackgroundMerge").Get());
    // The first two numbers are the source's share of the destination's size, the last two its
    // offset in the same units. A source of 200 x 100 whose centre is 100 to the right of that of
    // a 400 x 400 destination gives (0.5, 0.25, 0.25, 0).
    merge.material->SetVector("_TargetUV"_id, {source.width / destination.width, source.height / destination.height,
                                               local.x / destination.width, local.y / destination.height});
    Graphics::Blit(merge.texture.Get(), targets.color.Get(), merge.material.Get());
}

void UIAvatar::PrepareAlphaMerge()
{
    // `blitRawImg` remembers the image whose material was switched to merging. When merging ends,
    // the next call picks that image up once more, sets its material back to the default and
    // forgets it; calls after that return early.
    const Ref<RawImage> image = mergesAlpha() ? avatarImage_ : blitRawImg;
    blitRawImg = mergesAlpha() ? image : nullptr;
    if (!image) return;

    Material& material = *image->material();
    material.SetShaderPassEnabled("grabPass", mergesAlpha() && useGrabMode);
    SwitchKeyword(material, "_GRAB_BKG", mergesAlpha() && useGrabMode);
    // The one-and-source-alpha blend is for merging without the grab pass; with it, and without
    // merging, the default blend applies.
    if (mergesAlpha() && !useGrabMode)
        SeparateAlphaUtility::ChangeToOneSrcAlpha(material);
    else
        SeparateAlphaUtility::ChangeToDefault(material);
    SwitchKeyword(material, MergeKeyword, mergesAlpha());
}

/// What has no alpha to merge by, such as a scene with its sky, is drawn as in other panels.
bool UIAvatar::mergesAlpha() const
{
    // RGB111110Float has no alpha channel, so a post-processing target in that format can't carry
    // coverage. A separate alpha target makes the format irrelevant.
    const bool hasAlpha = targets.postProcess && targets.postProcess->format() != RenderTextureFormat::RGB111110Float;
    return enableNewAlphaMerge && (useSeparateAlpha || hasAlpha);
}

/// Draws the coverage: into the alpha target, or else over the finished picture of the post-processing.
void UIAvatar::RenderAlphaPass(const Ref<Light>& shadowLight)
{
    const PooledTexture& target = useSeparateAlpha ? targets.alpha : targets.postProcess;
    if (!target || !targets.depth) return;

    const auto blending = UseAlphaBlending();
    const auto shadows = KeepField(shadowLight, &Light::shadows);
    const auto secondLight = DisableMeanwhile(isDisplayMode ? AvatarStage::lightTransfer().liveLights()[1].Get() : nullptr);
    // Post-processing stays off during this pass, so that it doesn't work on coverage values or a
    // second time on the finished picture.
    const auto postProcess = DisableMeanwhile(ppl.Get());
    // The pass is after coverage, for which shadows aren't needed; the guard above has noted the
    // former setting.
    if (shadowLight) shadowLight->shadows = LightShadows::None;

    Camera& camera = *avatarCamera_;
    // Colour and depth buffers of one render must have the same number of samples. A depth target
    // with 4 samples therefore gets a plain companion, created once and then reused, while one
    // with a single sample is used directly.
    const bool needsPlainDepth = !useSeparateAlpha && targets.depth->samples() > 1;
    if (needsPlainDepth && !targets.depthNoMS)
        targets.depthNoMS =
            PooledTexture::Depth(targets.depth->width(), targets.depth->height(), 1, "UIAvatar Depth No MS {0}x{1}");
    camera.SetTargetBuffers(target->colorBuffer(), (needsPlainDepth ? targets.depthNoMS : targets.depth)->depthBuffer());
    // Without a separate target the finished picture lies in the colour buffer, so only the depth
    // may be cleared. A separate target is cleared to red 1 and alpha 1 when merging, and
    // otherwise keeps the colour set in `PrepareBackground`.
    if (!useSeparateAlpha)
        camera.clearFlags = CameraClear::Depth;
    else if (mergesAlpha())
        camera.backgroundColor = {1, 0, 0, 1};

    camera.Render();
    // The outline is added after the camera has drawn, because the camera's clearing would wipe it
    // out.
    if (useSeparateAlpha && !outline.renderers.empty())
        Graphics::Blit(outline.texture.Get(), target.Get(), outline.effectMaterial.Get(), 1);
    if ((testMsk & 128) && DeviceCaps::current().api != GraphicsApi::Vulkan)
        Graphics::DrawTexture({10, 10, 0, 0}, Texture2D::black().Get());
    curMaterial->SetTexture("_SeparateAlphaTex"_id, targets.alpha.Get());
}

// ---- Lights

void UIAvatar::LightStage()
{
    // Starts from a stage without template lights, whichever avatar used it last;
    // `LightByTemplate` switches the lights it needs on again.
    AvatarStage::SwitchTemplateLightsOff();
    if (isDisplayMode) {
        usePrefabLight || editorPrefabLight ? LightByTemplate() : LightByRig();
        return SetShowMode(true);
    }

    AvatarStage::lightTransfer().SetActive(false);
    const Ref<Light> light = AvatarStage::ui3DModelLight();
    if (light) light->SetEnabled(!isUISceneMode);
    if (isUISceneMode) {
        // Adds the stage's layer to those the world light reaches. `KeepCharacterLight` takes the
        // bit out again, or the world light would go on shining on the stage.
        if (const Ref<Light> world = WorldLight()) world->cullingMask = world->cullingMask | 1 << StageLayer;
        return;
    }
    if (light) light->customShadowResolution = 512;
    // The reversed view direction points from the stage back towards the camera.
    LightCharacterBy(light, -avatarCamera_->transform().forward(), false);
    ShadowManager::UpdateDefaultShadow();
}

void UIAvatar::LightByRig()
{
    DisplayLightTransfer& rig = AvatarStage::lightTransfer();
    rig.SetActive(true);
    rig.SetPhysicID(modelView_->physiqueId, true);
    rig.SetLightImediate("1", false, modelRoot_->position(), modelRoot_->rotation());
    rig.SetEyeLightImmediate(modelView_->physiqueId, modelRoot_->position(), modelRoot_->rotation(), true, true);
    rig.SetPointLightEnable(pointLightEnable);
    // The rig replaces the single stage light; with both on, the character would be lit twice.
    if (const Ref<Light> light = AvatarStage::ui3DModelLight()) light->SetEnabled(false);
    // A rig without an SSS light falls back on the camera, which gives the same direction as
    // outside display mode.
    const Transform& sssLight = rig.sssLight() ? *rig.sssLight() : avatarCamera_->transform();
    LightCharacterBy(rig.liveLights()[0], -sssLight.forward(), true);
}

void UIAvatar::LightByTemplate()
{
    const int physique = modelView_->physiqueId;
    DisplayLightTransfer& rig = AvatarStage::lightTransfer();
    rig.SetActive(false);
    // The eye light is still requested from the rig, although the rig itself has just been
    // switched off.
    rig.SetEyeLightImmediate(physique, modelRoot_->position(), modelRoot_->rotation(), false, true);

    const auto [root, lights] = AvatarStage::LightsOf(*this);
    // The editor's lights shine from where they are, the others take their places relative to the stage.
    root->SetLocalPosition(editorPrefabLight ? modelRoot_->localPosition() : Vector3());
    lights.SetPhysicID(physique);
    lights.DisplayEditorLight(editorPrefabLight);
    // Only the template's own lights are placed by the stage and switched on below; editor lights
    // are left where they stand.
    if (!editorPrefabLight) lights.SetPhysicLight(true, modelRoot_.Get());
    LightCharacterBy(editorPrefabLight ? lights.getPhysicDirlight(physique) : lights.dirlight(), Vector3::One, true);
    if (!editorPrefabLight) lights.SetActive(true);
}

void UIAvatar::SetShowMode(bool value)
{
    Game::ShaderView* const shaders = shaderView();
    if (!shaders) return;
    const auto switchPart = [&](const Game::AvatarPartModelLoader* part) {
        // Parts without a mesh, or not loaded at all, are skipped, so this can run on an
        // incomplete character.
        if (!part || !part->skinnedMeshRenderer) return;
        for (const Ref<Material>& material : shaders->GetRuntimeMaterials(part->skinnedMeshRenderer.Get())) {
            if (material) SwitchKeyword(*material, "_SHOW_MODE", value);
        }
    };
    switchPart(modelView_->bodyPartModel.Get());
    switchPart(modelView_->facePartModel.Get());
    switchPart(modelView_->hairPartModel.Get());
    // Follows the switch of the hair part, so the refresh finds the hair's materials with the
    // keyword already set.
    shaders->RefreshHairMaterials();
    switchPart(modelView_->eyeballPartModel.Get());
}

void UIAvatar::SetUISceneMode(bool active)
{
    isUISceneMode = active;
    // Leaving the mode doesn't bring display mode back by itself; the next `Show` works that out
    // from the physique.
    if (!active) return;
    isDisplayMode = false;
    if (avatarCamera_) avatarCamera_->clearFlags = CameraClear::Sky;
}

void UIAvatar::SetCubemap(std::string_view cubemapPath)
{
    // The new texture is loaded before the old one is unloaded, because the arguments of
    // `exchange` are evaluated first. Setting the same path again thus doesn't drop the asset in
    // between.
    SharedAssets::Unload(std::exchange(cubeTex, SharedAssets::Load<Texture>(cubemapPath)));
}

void UIAvatar::SetCustomLight(const Color& color, float intensity)
{
    customLightColor = color;
    customLightIntensity = intensity;
    useCustomLight = true;
}

void UIAvatar::SetAvatarLightActive(bool active)
{
    // Lasts for the rig only until the next render, where `LightStage` switches it on or off
    // according to the mode.
    AvatarStage::lightTransfer().SetActive(active);
    if (const Ref<Light> light = AvatarStage::ui3DModelLight()) light->SetEnabled(active);
}

void UIAvatar::SetMainLightEnable(bool value)
{
    AvatarStage::mainLightRoot()->gameObject().SetActive(value);
}

void UIAvatar::SetPrefabLightUseAndRes(bool value, std::string_view prefablightresource)
{
    usePrefabLight = value;
    AvatarStage::ChooseLights(*this, prefablightresource);
}

// ---- Shadows

Vector3 UIAvatar::StageAxisAtCameraHeight(float above) const
{
    const Vector3 stage = modelRoot_->position();
    return {stage.x, avatarCamera_->transform().position().y + above, stage.z};
}

// Depends on the display mode and template flags, which must not change between this call and the
// end of the render. The result may be null, as `SetShadows` and `RenderAlphaPass` allow for.
Ref<Light> UIAvatar::ShadowLight() const
{
    if (!isDisplayMode) return AvatarStage::ui3DModelLight();
    if (usePrefabLight) return AvatarStage::LightsOf(*this).lights.dirlight();
    if (editorPrefabLight) return AvatarStage::LightsOf(*this).lights.getPhysicDirlight(modelView_->physiqueId);
    return AvatarStage::lightTransfer().liveLights()[0];
}

void UIAvatar::SetShadows(Light* light) const
{
    QualitySettings::shadowProjection = ShadowProjection::CloseFit;
    Shadow shadow = customShadow;
    if (!useCameraSettingShadowParams) {
        // A UI scene is lit by the world's light, so distance, bias and softness stay as the world
        // has them; only the projection has changed.
        if (isUISceneMode) return;
        const Vector3 eye = avatarCamera_->transform().position();
        const float range = shadowCurveMaxDiatance - shadowCurveMinDistance;
        // Places the camera's distance between the two limits: with limits 1 and 5, a distance of
        // 3 gives 0.5. Values outside 0 to 1 are passed on to the curves, and equal limits give 0
        // instead of a division by zero.
        const float t = range == 0 ? 0 : (Vector3::Distance(eye, modelRoot_->position()) - shadowCurveMinDistance) / range;
        // Reaches one unit beyond the shadow centre: an eye 3.2 away from it gives 4.2.
        shadow.distance = Vector3::Distance(avatarCamera_->customShadowCenter, eye) + 1;
        shadow.bias = Mathx::Lerp(defaultShadowBiasMin, defaultShadowBiasMax, shadowBiasCurve.Evaluate(t));
        // A negative curve value counts as 0, so it can't push the softness past the minimum
        // setting, but there is no upper limit. With settings 1 and 3, a curve value of 1.5 gives
        // 1 + 1.5 * 2 = 4.
        shadow.softness = defaultShadowSoftnessMin +
                          std::max(shadowSoftnessCurve.Evaluate(t), 0.f) * (defaultShadowSoftnessMax - defaultShadowSoftnessMin);
    }
    QualitySettings::shadowDistance = shadow.distance;
    if (light) light->shadowBias = shadow.bias;
    ShaderGlobals::SetFloat(ShadowSoftnessId(), shadow.softness * ShadowManager::GetShadowSoftnessMul());
}

void UIAvatar::SetCustomShadowDir(Vector3 lightDir)
{
    customShadowDir = lightDir;
    useCustomShadowDir = true;
}

void UIAvatar::SetCustomShadowCenter(Vector3 center)
{
    customShadow.center = center;
    // Replaces the centre alone; distance, bias and softness are still worked out from the camera
    // unless `useCameraSettingShadowParams` is set.
    useCustomShadowCenter = true;
}

/// The plane is there for its bounds, which widen the area that the shadow map covers.
void UIAvatar::ExtentShadowMap(Vector3 extent, float scale)
{
    constexpr std::string_view Name = "PlaneForShadowMapExtent";
    // The name marks the plane of an earlier call, so a new extent replaces the old one instead of
    // adding a second plane.
    if (const Ref<Transform> earlier = modelRoot_->Find(Name)) Game::DetachAndDestroy(*earlier);
    if (!ShadowPlaneMat)
        ShadowPlaneMat = New<Material>(AppFacade::resManager->GetShaderByName("Velmara Shaders/Util/ShadowReceiver").Get());

    GameObject& plane = *GameObject::CreatePrimitive(Primitive::Plane);
    plane.name = Name;
    plane.layer = StageLayer;
    // A primitive comes with a collider, which would let this helper plane take part in physics
    // and ray casts.
    DestroyNow(plane.GetComponent<Collider>().Get());
    plane.GetComponent<Renderer>()->SetSharedMaterial(ShadowPlaneMat.Get());
    // A skinned renderer is used because its local bounds can be set freely. Only the extents are
    // changed; the centre stays as it was.
    SkinnedMeshRenderer& widener = *plane.AddComponent<SkinnedMeshRenderer>();
    Bounds bounds = widener.localBounds();
    bounds.extents = extent;
    widener.SetLocalBounds(bounds);
    widener.SetSharedMaterial(ShadowPlaneMat.Get());
    Game::PlaceUnder(plane.transform(), modelRoot_.Get(), scale);
}

}
