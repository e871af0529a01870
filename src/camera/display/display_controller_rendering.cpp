/*
 * Applies quality settings, shadows, light masks and post-processing for the display. Shadow
 * distance, softness, bias and centre offset come from tables indexed by camera framing:
 * EaseShadows approaches the entries over several frames, JumpShadows takes them at once, and
 * PlaceShadowCentre uses the offset in each open frame. Several values written here, such as the
 * shadow distance and the shader globals, are shared with the rest of the renderer and not tied to
 * this controller. EnterShowMode and LeaveShowMode bracket the time in which the display is shown.
 */
#include "app/app_facade.h"
#include "camera/display/display_camera_transfer.h"
#include "camera/display/display_controller.h"
#include "camera/display/display_easing.h"
#include "camera/display/display_light_transfer.h"
#include "camera/layer_mask_controller.h"
#include "character/appearance/character_util.h"
#include "character/lighting/light_manager.h"
#include "character/render/shader_view.h"
#include "host/render/camera.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/scene/transform.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/effects/oit.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/custom_detail_quality.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/shadow_manager.h"
#include "ui/framework/window_size_manager.h"
#include "weather/layers/character_component.h"
#include "weather/weather_system.h"

namespace Draxen
{

using namespace Quality;
using PostProcessing::OIT;

/// The authored value for a framing, or `missing` beyond the last one.
static float EntryOr(const std::vector<float>& values, int index, float missing)
{
    // `std::ssize` is signed, so a negative index fails the range test instead of turning into a
    // huge unsigned one. With two entries, index 1 gives the second, while -1 and 2 give
    // `missing`.
    return index >= 0 && index < std::ssize(values) ? values[static_cast<size_t>(index)] : missing;
}

// Needs the quality manager, the camera transfer, the display camera and the model's shader view,
// which are used without a test. Call it once all four exist.
void DisplayController::ApplyOnlineQuality()
{
    QualityManager& quality = *AppFacade::qualityManager;
    const CustomDetailQuality& settings = quality.settings();
    quality.OnApplyBloomQuality(settings.postProcess.zoviBloom, settings.classicPostProcess.bloomOpen);
    quality.OnApplyAOQuality(2);
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->EnableSimpleProcess(true);
    // Kept for EaseShadows, which chooses its softness table by this level.
    curSoftShadowLevel = quality.GetCloseSoftShadowLevel();
    if (lightTransfer) quality.OnMainLightChanged(lightTransfer->GetMainLight().Get());
    quality.SetInZOVIShadow(true);
    cameraTransfer->isEnableCloseCamerainQuality = quality.GetZOVICloseCameraEnable();

    Game::ShaderView& shaders = *shaderView();
    if (settings.charMeshTex.zoviTriangleSortOn) shaders.EnableTriangleSort(&displayCamera->transform());
    shaders.EnableEntitySubQueueSort(true);
    // With shadows off in the settings the model neither receives nor casts them, which overrides
    // the receiving that CreateOnlineModel switched on.
    if (quality.GetZOVIShadowResolution() == ShadowQualityLevel::LEVEL_6_NO) {
        shaders.SetReciveShadowActive(false);
        shaders.SetShadowCastingOn(false);
    }
}

void DisplayController::EnterShowMode()
{
    shown = this;
    Game::CharacterUtil::EnableShowMode();
    if (modelView && !isOfflineMode) AppFacade::lightManager->SetEnvLight();
    UpdateShaderDefaultProperty();
    UpdateAAState();
    UpdateDOFState();
    if (AppFacade::shadowManager) AppFacade::shadowManager->SetNotCustomSoftShadowSampleByLevel(false);
}

void DisplayController::LeaveShowMode()
{
    shown = nullptr;
    if (AppFacade::shadowManager) AppFacade::shadowManager->UpdateDefaultShadow();
    Game::CharacterUtil::DisableShowMode();
    if (AppFacade::shadowManager) AppFacade::shadowManager->SetNotCustomSoftShadowSampleByLevel(true);
    Weather::WeatherSystem::instance().character->ApplyValue(1);
}

void DisplayController::UpdateShaderDefaultProperty()
{
    for (const char* scale : {"_CharacterSkinColorScale", "_CharacterGameSpecColor", "_CharacterEnvironmentScale"})
        ShaderGlobals::SetColor(scale, Color::White);
    ShaderGlobals::SetFloat("_CharacterEyeLightScale", 1);
}

// ---- shadows

void DisplayController::PlaceShadowCentre()
{
    const Vector3 eye = displayCamera->transform().position(), forward = displayCamera->transform().forward();
    const Vector3 heading = Level(forward).Normalized();
    const Vector3 centre = cameraTransfer->GetCurRotateCenter();
    const Vector3 atEyeLevel{centre.x, eye.y, centre.z};
    // Removes the part of the offset that lies along the view, which leaves a point level with the
    // eye and shifted only sideways. For an eye at (0, 1.5, 0) looking along z and a centre at
    // (0.3, 1, 4), the dot product is 4 and the point is (0.3, 1.5, 0).
    const Vector3 besideEye = atEyeLevel - heading * Vector3::Dot(atEyeLevel - eye, heading);
    // A positive offset moves the centre backwards: with 2, the point of the example ends at (0.3,
    // 1.5, -2).
    displayCamera->customShadowCenter = besideEye - forward * curCustomShadowForward;
}

/// Returns whether they still move.
bool DisplayController::EaseShadows(int index, float share)
{
    // A framing without an entry takes the current value as its target, so it counts as arrived
    // and cannot keep Ease running.
    const float forward = EntryOr(shadowCenterForwardOffset, index, curCustomShadowForward);
    bool moving = !DisplayEasing::Reached(curCustomShadowForward, forward, share, APPROXIMATE_EPS);
    if (moving) curCustomShadowForward = Mathx::Lerp(curCustomShadowForward, forward, share);
    // The centre offset is already handled at this point. Distance, softness and bias are eased
    // only for a framing that has both a distance and a softness entry.
    if (index < 0 || index >= std::ssize(shadowDis) || index >= std::ssize(shadowSoftness36)) return moving;

    const auto ease = [&](float& value, float target) {
        // Steps first and tests afterwards, so the frame that arrives already reports it. A
        // distance of 10 with target 6 and share 0.25 becomes 9 and is still moving.
        value = Mathx::Lerp(value, target, share);
        moving |= !DisplayEasing::Equals(value, target, share);
    };
    using enum CharacterSoftShadowLevel;
    const bool fewSamples = curSoftShadowLevel == SAMPLE_12 || curSoftShadowLevel == SAMPLE_8 || curSoftShadowLevel == SAMPLE_4;
    ease(curShadowSoftness, EntryOr(fewSamples ? shadowSoftness8 : shadowSoftness36, index, curShadowSoftness));
    ApplyShadowSoftness();
    ease(QualitySettings::shadowDistance, shadowDis[static_cast<size_t>(index)]);

    const float bias = EntryOr(shadowBias, index, 0.01f);
    // A negative bias means that none has been set yet; it starts at the target instead of
    // creeping up from a meaningless value.
    if (curShadowBias < 0) curShadowBias = bias;
    ease(curShadowBias, bias);
    if (lightTransfer) lightTransfer->SetShadowBias(curShadowBias);
    return moving;
}

// An index outside a table leaves that value as it is. The bias has no default here, unlike the
// 0.01 in EaseShadows.
void DisplayController::JumpShadows(int index)
{
    curShadowSoftness = EntryOr(shadowSoftness36, index, curShadowSoftness);
    curCustomShadowForward = EntryOr(shadowCenterForwardOffset, index, curCustomShadowForward);
    QualitySettings::shadowDistance = EntryOr(shadowDis, index, QualitySettings::shadowDistance);
    ApplyShadowSoftness();
    if (lightTransfer && index >= 0 && index < std::ssize(shadowBias))
        lightTransfer->SetShadowBias(shadowBias[static_cast<size_t>(index)]);
}

void DisplayController::ApplyShadowSoftness() const
{
    static const int softness = Shader::PropertyToId("DRAXEN_CHARACTER_SOFT_SHADOW_SOFTNESS");
    // The multiplier is applied only on the way to the shader. `curShadowSoftness` stays in the
    // units of the tables, so easing it frame after frame does not compound the factor.
    ShaderGlobals::SetFloat(softness, curShadowSoftness * Manager::ShadowManager::GetShadowSoftnessMul());
}

// ---- lights and layers

void DisplayController::SetLightID(std::string_view idName)
{
    if (!lightTransfer) return;
    lightTransfer->SetLight(idName);
    // Raises the flag directly, so `cameraMoveTimer` keeps its value. Ease then moves the lights
    // until they match the chosen group.
    haveChange = true;  // at the game's own frame rate
}

void DisplayController::SetLightsCullingMask(int mask)
{
    if (lightTransfer) lightTransfer->SetLightsCullingMask(mask);
}

void DisplayController::SetEyeLightsCullingMask(int mask)
{
    if (lightTransfer) lightTransfer->SetEyeLightsCullingMask(mask);
}

void DisplayController::SetCameraCullingMask(int layerMask)
{
    if (displayCamera) displayCamera->cullingMask = layerMask;
}

void DisplayController::SetCameraCullingMaskSpecificLayer(int layer, bool enable)
{
    if (!displayCamera) return;
    const int bit = Game::LayerMaskController::Bit(layer);
    // With mask 0101, enabling bit 0010 gives 0111, and disabling bit 0100 gives 0001; the other
    // layers keep their state.
    SetCameraCullingMask(enable ? displayCamera->cullingMask | bit : displayCamera->cullingMask & ~bit);
}

// ---- post-processing

void DisplayController::SetupPostProcessStencil(bool stencilOn, int stencilRef, int stencilReadMask)
{
    if (!ppl) return;
    ppl->stencilEffect = stencilOn;
    ppl->stencilRef = stencilRef;
    ppl->stencilReadMask = stencilReadMask;
}

void DisplayController::UpdateAAState()
{
    if (!ppl || !ppv) return;
    if (isOfflineMode) {
        ppl->antialiasingMode = PostProcessing::Antialiasing::FastApproximateAntialiasing;
        return;
    }
    const CustomDetailQuality& settings = AppFacade::qualityManager->settings();
    // The special setting matters only when antialiasing is closed: that pair yields FXAA_100, and
    // other levels pass through unchanged.
    const bool forcesFxaa = settings.aaQuality == AAQualityLevel::CLOSE && settings.postProcess.specialFXAA;
    AppFacade::qualityManager->OnApplyAAQuality(forcesFxaa ? AAQualityLevel::FXAA_100 : settings.aaQuality);
}

void DisplayController::UpdateDOFState()
{
    if (!ppl || !ppv) return;
    const bool allowed = isOfflineMode || AppFacade::qualityManager->settings().classicPostProcess.dofOpen;
    // Depth of field is limited to framing 0, so this has to run again whenever the framing may
    // have changed. Offline mode ignores the quality setting but still needs `isEnableDOF`.
    ppv->profile()->GetOrAddSettings<PostProcessing::DepthOfField>()->enabled.Override(allowed && isEnableDOF &&
                                                                                       GetCurCamIndex() == 0);
}

Ref<PostProcessing::PostProcessEffectSettings> DisplayController::FindOIT() const
{
    // Looks the settings up without adding them, so a profile without OIT gives null and both
    // switches below return false.
    return ppv ? ppv->profile()->GetSettings<OIT>() : nullptr;
}

// The result tells whether OIT is really on: a request to enable it returns false where it is not
// supported.
bool DisplayController::EnableOITModel(bool enable)
{
    if (!FindOIT()) return false;
    const bool on = enable && OIT::IsSupported();
    if (Game::ShaderView* const shaders = shaderView()) shaders->enablePPLLOIT = on;
    return on;
}

bool DisplayController::EnableOITPostProcess(bool enable)
{
    const auto settings = FindOIT();
    if (!settings) return false;
    const bool on = enable && OIT::IsSupported();
    if (on) settings->active = true;
    settings->enabled.Override(on);
    // The fast point light follows the effective state, so it is not switched on when OIT was
    // requested but is unsupported.
    if (lightTransfer) lightTransfer->SetFastPointLightEnable(on);
    return on;
}

}
