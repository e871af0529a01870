/*
 * Builds the effects of the world camera, steps the animated ones each frame and tears them down.
 * InitializeView adds the layer and the blur component to the camera and makes one volume with a
 * settings object for each effect; the other methods switch looks by writing into those objects.
 * CommonUpdate does its work only between InitializeView and Destroy. Requests for recording,
 * pausing and super resolution go straight to the layer, if there is one. Describe publishes the
 * operations under string names.
 */
#include "effects/manager/camera_effect_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/engine/game_object_ex.h"
#include "effects/components/screen/particle_effect_behaviour.h"
#include "effects/components/screen/sr_data_asset.h"
#include "entities/entity.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "render/environment/water/under_water_set.h"
#include "render/postprocess/effects/capture_effects.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/effects/depth_of_field.h"
#include "render/postprocess/effects/distortion_effects.h"
#include "render/postprocess/effects/masking_effects.h"
#include "render/postprocess/effects/sun_shafts.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_manager.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/post_process_volume.h"
#include "render/postprocess/radial_blur_fx.h"
#include "render/postprocess/runtime_utilities.h"
#include "render/quality/quality_manager.h"

namespace Draxen
{

using namespace PostProcessing;

std::vector<const Type*> CameraEffectManager::GetDeps()
{
    return {&typeOf<Quality::QualityManager>, &typeOf<Manager::CameraManager>, &typeOf<Manager::CoroutineManager>,
            &typeOf<Manager::ResourcesManager>, &typeOf<VoxelManager>};
}

void CameraEffectManager::InitializeView()
{
    // A repeated call destroys the former volume first, so that two volumes of the same priority
    // never stand side by side.
    EndEffects();
    targetCamera = Manager::CameraManager::worldCamera();
    GameObject& camera = targetCamera->gameObject();
    cameraEffectAnim = camera.GetComponent<ClipPlayer>();
    // Reuses the component when the camera already has one, so repeated calls do not stack layers.
    postProcessLayer = GameObjectEx::GetOrAddComponent<PostProcessLayer>(camera);

    // The assignments inside the list keep a handle to each settings object while the volume
    // receives the same object. Writing through a handle such as `dofSettings` therefore changes
    // the volume directly. DissolveConvert gets no handle, as nothing here needs to reach it
    // later.
    postProcessVolume = PostProcessManager::instance().QuickVolume(
        PostProcessPriority::CAMERA_EFFECT,
        {dofSettings = New<DepthOfField>(), lutSettings = New<Lut>(), New<DissolveConvert>(),
         colorFilterSettings = New<ColorFilter>(), blindnessSettings = New<Blindness>(), waveSettings = New<Wave>(),
         crushSettings = New<ScreenCrush>(), vignetteSettings = New<Vignette>(),
         chromaticAberrationSettings = New<ChromaticAberration>(), underWaterSettings = New<UnderWater>(),
         sunShafts = New<SunShafts>(), glitch = New<Glitch>()});
    for (const Ref<PostProcessEffectSettings>& effect : postProcessVolume->profile()->settings) {
        // `enabled` is overridden once for all effects, so that later code only has to flip
        // `active` to show or hide one.
        effect->enabled.Override(true);
        effect->active = false;  // until it is used: the scene may have its own
    }
    // The loop above has just switched the new underwater settings off, so the present water state
    // has to be applied again after it.
    SetUnderWater(UnderWaterSpace::UnderWaterSet::isUnderWater);

    GameObjectEx::GetOrAddComponent<ParticleEffect::ParticleEffectBehaviour>(camera)->SetOfflineMode(false);
    // Without a quality manager the flag keeps its former value, which is true at the start.
    if (AppFacade::qualityManager) isRadialBlurAvailable = AppFacade::qualityManager->settings().postProcess.radialBlurOn;
    radialBlur = GameObjectEx::GetOrAddComponent<RadialBlurFX>(camera);
    // The component may be one reused from an earlier call and still be blurring, so it is
    // switched off along with the static flag.
    radialBlur->SetEnabled(false);
    isRadialBlurStatic = false;
    // Set last, because CommonUpdate takes it as the sign that the settings objects exist.
    InitView = true;
}

void CameraEffectManager::CommonUpdate()
{
    // The mask and lookup updates use their settings without a null check, so this test is what
    // protects them.
    if (editorMode || !InitView || !postProcessVolume) return;
    // The filter goes before the mask animation: when a fade-out ends, it applies the next style
    // and sets both masks to 0, and a running animation must write its own value over that.
    UpdateColorFilter(deltaTime());
    UpdateColorFilterMaskAnim(deltaTime());
    UpdateColorLut(deltaTime());
    UpdateBlindnessScale();
    UpdateChromaticAberration(deltaTime());
}

void CameraEffectManager::Destroy()
{
    // Has to come before EndEffects, which destroys the volume that holds the underwater settings.
    SetUnderWater(false);
    EndEffects();
    InitView = false;
}

void CameraEffectManager::EndEffects()
{
    // The exchange clears the member in the same step, so a later call passes null instead of a
    // volume that is already destroyed. The first InitializeView also arrives here with null.
    RuntimeUtilities::DestroyVolume(std::exchange(postProcessVolume, nullptr), true, true);
    EndScreenCrush();
    ForgetStyles();
    EndStencilPost();
    // This switch is static and lives outside the volume, so destroying the volume would leave it
    // on after EnableCameraDOF(true).
    PostProcessQuality::DepthOfFieldModel::captureEnable = false;
}

void CameraEffectManager::SetCloseShotCameraEffect(Entites::Entity* target, bool enable)
{
    // The volume is looked up once and then kept, so a later call can switch it off even without a
    // target.
    if (!closeShotPostVolume && target && target->gameObject)
        closeShotPostVolume = target->gameObject->InChildren<PostProcessVolume>();
    if (closeShotPostVolume) closeShotPostVolume->SetEnabled(enable);
}

// ---- Passed on to the layer

void CameraEffectManager::PauseRender(bool finalBlit)
{
    if (postProcessLayer) postProcessLayer->PauseRender(finalBlit);
}

void CameraEffectManager::ResumeRender()
{
    if (postProcessLayer) postProcessLayer->ResumeRender();
}

void CameraEffectManager::LensOverayEffect(float durationTimer)
{
    if (postProcessLayer) postProcessLayer->LensOverayEffect(durationTimer);
}

void* CameraEffectManager::SetTarnLiveRecordState(bool state)
{
    // Null means that there is no layer, or is whatever the layer itself returned.
    return postProcessLayer ? postProcessLayer->SetTarnLiveRecordState(state) : nullptr;
}

Ref<RenderTexture> CameraEffectManager::StartTarnLiveRecord(bool isRecord)
{
    if (!postProcessLayer) return nullptr;
    // Both ends of a recording go through this method: true starts one and false stops it, and
    // either way the layer's texture is handed back.
    return isRecord ? postProcessLayer->StartTarnLiveRecord() : postProcessLayer->StopTarnLiveRecord();
}

void CameraEffectManager::SetHuaweiSRState(bool state)
{
    if (postProcessLayer) postProcessLayer->SetHuaweiSRState(state);
}

bool CameraEffectManager::GetHuaweiSRState() const
{
    return postProcessLayer && postProcessLayer->GetHuaweiSRState();
}

Ref<SRDataAsset> CameraEffectManager::srDataAsset() const
{
    return postProcessLayer ? postProcessLayer->GetSRDataAsset() : nullptr;
}

/// A property that stands for a field of the layer's super-resolution asset, while there is one.
template <auto member, class T>
void CameraEffectManager::DescribeSR(TypeBuilder<CameraEffectManager>& t, const char* name)
{
    // The member pointer is a template argument, so neither lambda captures anything. The asset is
    // fetched anew at each access and not stored, so the property follows the layer's present
    // asset. Without one, reading gives T(), which is false or 0 here, and a written value is
    // dropped.
    t.Property(
        name,
        [](const CameraEffectManager& self) {
            const Ref<SRDataAsset> asset = self.srDataAsset();
            return asset ? (*asset).*member : T();
        },
        [](CameraEffectManager& self, T value) {
            if (const Ref<SRDataAsset> asset = self.srDataAsset()) (*asset).*member = value;
        });
}

// Callers that go by name depend on these strings, so renaming a C++ method should leave its
// string as it is.
void CameraEffectManager::Describe(TypeBuilder<CameraEffectManager>& t)
{
    using T = CameraEffectManager;
    t.Name("CameraEffectManager").Base<DZ::Core::BaseManager>();
    t.Field("InitView", &T::InitView);
    t.Method("InitializeView", &T::InitializeView);

    t.Method("LoadCameraClip", &T::LoadCameraClip);
    t.Method("RemoveCameraClip", &T::RemoveCameraClip);
    t.Method("PlayRadialBlur", &T::PlayRadialBlur);
    t.Method("PlayRadialBlurLoop", &T::PlayRadialBlurLoop);
    t.Method("KillRadialBlurLoop", &T::KillRadialBlurLoop);
    // Both overloads share one published name. Overload picks each by its signature, since the
    // plain member address would be ambiguous.
    t.Method("PlayRadialBlurStatic", Overload<void(bool, float, Vector2)>(&T::PlayRadialBlurStatic));
    t.Method("PlayRadialBlurStatic", Overload<void(bool, float, float, float, float, Vector2)>(&T::PlayRadialBlurStatic));

    t.Method("SetDialogDofParams", &T::SetDialogDofParams);
    t.Method("SetDialogDofParamsWithoutEntity", &T::SetDialogDofParamsWithoutEntity);
    t.Method("EnableCameraDOF", &T::EnableCameraDOF);
    t.Method("SetCameraDOFAutoFocus", &T::SetCameraDOFAutoFocus);
    t.Method("SetCameraDOFAperture", &T::SetCameraDOFAperture);
    t.Method("GetCameraDOFAperture", &T::GetCameraDOFAperture);
    t.Method("SetCameraDOFDensity", &T::SetCameraDOFDensity);
    t.Method("SetCameraDOFTapFocus", &T::SetCameraDOFTapFocus);

    t.Method("PlayScreenCrushLoop", &T::PlayScreenCrushLoop);
    t.Method("GetScreenCrushData", &T::GetScreenCrushData);
    t.Method("PlayWaterWaveLoop", &T::PlayWaterWaveLoop);
    t.Method("GetWaterWaveData", &T::GetWaterWaveData);
    t.Method("SetUnderWater", &T::SetUnderWater);
    t.Method("PlayBlindness", &T::PlayBlindness);
    t.Method("StopBlindness", &T::StopBlindness);
    t.Method("SetSimpleBlindness", &T::SetSimpleBlindness);
    t.Method("SetVignette", &T::SetVignette);
    t.Method("SetVignetteColor", &T::SetVignetteColor);
    t.Method("PlayChromaticAberration", &T::PlayChromaticAberration);

    t.Method("SetColorFilter", Overload<void(std::string_view, float, float)>(&T::SetColorFilter));
    t.Method("SetColorFilter", Overload<void(std::string_view, Color)>(&T::SetColorFilter));
    t.Method("SetPlayerDeadMode", &T::SetPlayerDeadMode);
    t.Method("EnableColorFilter", &T::EnableColorFilter);
    t.Method("SetBrightness", &T::SetBrightness);
    t.Method("SetContrast", &T::SetContrast);
    t.Method("SetSaturation", &T::SetSaturation);
    t.Method("GetBrightness", &T::GetBrightness);
    t.Method("GetContrast", &T::GetContrast);
    t.Method("GetSaturation", &T::GetSaturation);
    t.Method("PlayColorFilterMaskAnim", &T::PlayColorFilterMaskAnim);
    t.Method("SetStencilPost", &T::SetStencilPost);

    // The wrapper turns the returned pointer into a 64-bit integer, so callers by name receive a
    // number; null becomes 0 on the usual platforms.
    t.Method("SetTarnLiveRecordState",
             [](T& self, bool state) { return reinterpret_cast<int64_t>(self.SetTarnLiveRecordState(state)); });
    t.Method("SetHuaweiSRState", &T::SetHuaweiSRState);
    DescribeSR<&SRDataAsset::antiAliasingMode, bool>(t, "HuaweiSRAA");
    DescribeSR<&SRDataAsset::sharpness, float>(t, "HuaweiSRSharpness");
    DescribeSR<&SRDataAsset::sharpnessThreshold, float>(t, "HuaweiSRSharpnessThreshold");
}

// Constructing this static object registers the type during start-up; no other line refers to it,
// yet removing it would drop the registration.
static const Registered<CameraEffectManager> registered;

}
