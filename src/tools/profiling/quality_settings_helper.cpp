/*
 * Gives a debug panel in the scripts static getters and setters for rendering and scene options.
 * Each call looks up its target anew, be it a component of the main camera, the current quality
 * settings or an object in the scene; where such a target is missing, getters return a neutral
 * value and setters do nothing. Little is remembered between calls: the frame rate to go back to,
 * the list of boids groups and the visibility profiler's switch. GetBoidsGroupCount must run
 * before groups are addressed by index.
 */
#include "tools/profiling/quality_settings_helper.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/device/init_args_util.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/render/camera.h"
#include "host/scene/scenes.h"
#include "render/debug/rendering_debuggers.h"
#include "render/environment/culling/visibility_runtime.h"
#include "render/environment/grass/grass_manager.h"
#include "render/environment/lightmap/volumetric_lightmap_runtime.h"
#include "render/environment/trails/flowmap_debugger.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_profile.h"
#include "render/postprocess/post_process_quality.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/quality_manager.h"
#include "ui/framework/window_size_manager.h"
#include "weather/effects/meteor_shower.h"
#include "world/boids/boids_group.h"

namespace Draxen::GUIs
{

using namespace PostProcessing;
using namespace Quality;
using Gazon::GrassManager;
using Manager::CameraManager;
using VolumetricLightmap::VolumetricLightmapRuntime;

namespace
{

// Shared by the getter and the setter, which must use the same key.
constexpr char SystraceArgument[] = "enable_systrace";
// Scripts see these as plain numbers from 0 to 3, so the order matters.
enum GrassMode { NoGrass, Instanced, Indirect, Off };

// Empty until SetHighFPSOpened first finds quality settings.
std::optional<FPSType> curFPSLimit;  // to go back to
// A snapshot that only GetBoidsGroupCount renews; indices from scripts refer to it.
std::vector<Ref<Boids::BoidsGroup>> boidsGroups;
// Repeats what was last passed to VisibilityRuntime from here, for the getter to return.
bool visibilityDetailProfiler = false;

template <class T>
Ref<T> OfMainCamera()
{
    // Looked up on every call, so a change of the main camera is followed. The result is null
    // without a camera, and callers test it.
    const Ref<Camera> camera = Camera::Main();
    return camera ? camera->gameObject().GetComponent<T>() : nullptr;
}

Ref<PostProcessLayer> Layer()
{
    return OfMainCamera<PostProcessLayer>();
}

Ref<Bloom> BloomSettings()
{
    const Ref<PostProcessVolume> volume = OfMainCamera<PostProcessVolume>();
    // Adds Bloom settings to the profile if it has none, so even GetBloomEnabled can change the
    // profile.
    return volume ? volume->profile()->GetOrAddSettings<Bloom>() : nullptr;
}

CustomDetailQuality* Settings()
{
    // A result other than null also proves that the quality manager exists. Callers rely on this
    // when they use the manager after testing only Settings().
    return AppFacade::qualityManager ? AppFacade::qualityManager->current.Get() : nullptr;
}

// Each level becomes a function of its own that scripts can call like a switch. Passing false
// selects the level just the same; to leave it, another level has to be selected.
template <ResolutionLevel level>
void SelectResolution(bool)  // whatever the flag
{
    if (Settings()) AppFacade::qualityManager->ResetResolutionLevel(level);
}

template <class T>
Ref<T> OfMeteors()
{
    // Searches the scene on each call, and so works on whichever shower is found first at that
    // moment.
    const Ref<Weather::MeteorShower> shower = FindFirst<Weather::MeteorShower>();
    return shower ? shower->gameObject().InChildren<T>() : nullptr;
}

Ref<Boids::BoidsGroup> BoidsGroupAt(int index)
{
    // Negative indices and those past the end give null. std::ssize is signed, so -1 isn't turned
    // into a huge number in the comparison.
    return index >= 0 && index < std::ssize(boidsGroups) ? boidsGroups[static_cast<size_t>(index)] : nullptr;
}

}

// ---- post-processing of the main camera

bool QualitySettingsHelper::GetBloomEnabled()
{
    const Ref<Bloom> bloom = BloomSettings();
    return bloom && bloom->enabled;
}

void QualitySettingsHelper::SetBloomEnabled(bool enabled)
{
    // Without a main camera or a volume on it there are no settings, and the call has no effect.
    if (const Ref<Bloom> bloom = BloomSettings()) bloom->enabled.Override(enabled);
}

bool QualitySettingsHelper::GetFXAAEnabled()
{
    // Any other antialiasing mode reads as off.
    return Layer() && Layer()->antialiasingMode == Antialiasing::FastApproximateAntialiasing;
}

void QualitySettingsHelper::SetFXAAEnabled(bool enabled)
{
    // Switching off sets None whatever mode was active, so a different kind of antialiasing is
    // switched off as well and isn't restored later.
    if (Layer()) Layer()->antialiasingMode = enabled ? Antialiasing::FastApproximateAntialiasing : Antialiasing::None;
}

float QualitySettingsHelper::GetFXAAOffset()
{
    // A result of 0 can mean an offset of 0 or that there is no layer.
    return Layer() ? Layer()->fastApproximateAntialiasing.rangeOffset : 0;
}

void QualitySettingsHelper::SetFXAAOffset(float offset)
{
    if (Layer()) Layer()->fastApproximateAntialiasing.rangeOffset = offset;
}

bool QualitySettingsHelper::GetSREnabled()
{
    return Layer() && Layer()->stencilEffect;
}

void QualitySettingsHelper::SetSREnabled(bool enabled)
{
    // The request is made in the layer's own name and hands back its present read mask, so this
    // switch doesn't choose a mask.
    if (Layer()) Layer()->AskForStencil(Layer(), {enabled, 254, Layer()->stencilReadMask});
}

bool QualitySettingsHelper::GetDOFEnabled()
{
    // A static flag that belongs to no camera, so it can be read and set even when there is no
    // main camera.
    return PostProcessQuality::DepthOfFieldModel::avaliable;
}

void QualitySettingsHelper::SetDOFEnabled(bool enabled)
{
    PostProcessQuality::DepthOfFieldModel::avaliable = enabled;
}

bool QualitySettingsHelper::GetGTAOEnabled()
{
    // Every level but None counts as on.
    return PostProcessQuality::GTAOModel::gtaoLevel != GTAOQualityLevel::None;
}

void QualitySettingsHelper::SetGTAOEnabled(bool enabled)
{
    // On means Normal. Switching off and on again therefore ends at Normal, even if another level
    // was set before.
    PostProcessQuality::GTAOModel::gtaoLevel = enabled ? GTAOQualityLevel::Normal : GTAOQualityLevel::None;
}

// ---- resolution and frame rate

bool QualitySettingsHelper::GetDPIEnabled(int dpi)
{
    // The number is cast as it is, so scripts have to pass the numeric value of a ResolutionLevel.
    return Settings() && AppFacade::qualityManager->CheckResolutionLevel(static_cast<ResolutionLevel>(dpi));
}

bool QualitySettingsHelper::GetHighResolutionEnabled()
{
    // Derived from the heights, not from a stored switch: it is true whenever the screen's height
    // is below the one the window size manager holds.
    return AppFacade::winSizeManager && ScreenInfo::height < AppFacade::winSizeManager->height;
}

void QualitySettingsHelper::SetHighResolutionEnabled(bool on)
{
    if (!Settings() || !AppFacade::winSizeManager) return;
    const auto pixelsPerInch = static_cast<float>(Settings()->resolutionScreen.resolution);
    // The factor is 500 divided by the resolution value: 400 gives 1.25 and 250 gives 2. When
    // switched off, or when the value isn't positive, the factor is 1, which also avoids a
    // division by zero.
    AppFacade::winSizeManager->LimitSceneResolution(Mathx::ToInt(AppFacade::qualityManager->GetScreenResolution()),
                                                    on && pixelsPerInch > 0 ? 500 / pixelsPerInch : 1);
}

bool QualitySettingsHelper::GetHighFPSOpened()
{
    // True for whatever reason the limit is 60, not only after the setter was used.
    return Settings() && Settings()->fps == FPSType::fps_60;
}

void QualitySettingsHelper::SetHighFPSOpened(bool enabled)
{
    if (!Settings()) return;
    // A reference into the settings, so the assignment below changes them directly.
    FPSType& fps = Settings()->fps;
    // Remembers the limit to return to. Switching on stores it only if it isn't 60 yet, so a
    // second call with true can't replace it by 60. Switching off stores the current limit if none
    // is known; the next line then has a value to read and leaves the limit as it was.
    if (enabled ? fps != FPSType::fps_60 : !curFPSLimit) curFPSLimit = fps;
    fps = enabled ? FPSType::fps_60 : *curFPSLimit;
    // Has to follow the assignment, so that the manager works with the new limit.
    AppFacade::qualityManager->UpdateFpsLimit();
}

bool QualitySettingsHelper::GetLODCrossFadeEnabled()
{
    // Only ALL counts as on; a level in between would read as off.
    return Settings() && Settings()->sceneMat.lodCrossfadeLevel == LODCrossfadeLevel::ALL;
}

void QualitySettingsHelper::SetLODCrossFadeEnabled(bool enabled)
{
    if (Settings()) Settings()->sceneMat.lodCrossfadeLevel = enabled ? LODCrossfadeLevel::ALL : LODCrossfadeLevel::NONE;
}

bool QualitySettingsHelper::GetCharacterShadowQuality()
{
    // Only EXTRA_MAP counts as on, matching what the setter writes for true.
    return Settings() && Settings()->resolutionShadow.characterShadowQuality == CharacterShadowQualityLevel::EXTRA_MAP;
}

void QualitySettingsHelper::SetCharacterShadowQuality(bool enabled)
{
    using enum CharacterShadowQualityLevel;
    // Switches between two fixed levels. A different level set before is overwritten and doesn't
    // come back.
    if (Settings()) Settings()->resolutionShadow.characterShadowQuality = enabled ? EXTRA_MAP : ALWAYS_OFF;
}

std::string QualitySettingsHelper::IsEmulator()
{
    // Returns a text for display, not a flag. Without a quality manager it says "Not Emulator", so
    // that answer doesn't prove a real device.
    return AppFacade::qualityManager && AppFacade::qualityManager->IsEmulator() ? "Emulator" : "Not Emulator";
}

// ---- the scene

float QualitySettingsHelper::GetMeteorMinParticleSize()
{
    const Ref<ParticleRenderer> renderer = OfMeteors<ParticleRenderer>();
    // Also 0 when there is no shower or no renderer below it.
    return renderer ? renderer->minParticleSize : 0;
}

void QualitySettingsHelper::SetMeteorMinParticleSize(float width)
{
    if (const Ref<ParticleRenderer> renderer = OfMeteors<ParticleRenderer>()) renderer->minParticleSize = width;
}

float QualitySettingsHelper::GetMeteorStartSize()
{
    const Ref<ParticleSystem> particles = OfMeteors<ParticleSystem>();
    // Reads the constant part of the start size only.
    return particles ? particles->main.startSize.constant : 0;
}

void QualitySettingsHelper::SetMeteorStartSize(float startSize)
{
    if (const Ref<ParticleSystem> particles = OfMeteors<ParticleSystem>()) particles->main.startSize = startSize;
}

int QualitySettingsHelper::GetBoidsGroupCount()
{
    // Refills the list that the two fish count methods index. Call it again after groups have come
    // or gone, and don't keep older indices, as they may then mean other groups.
    FindAll(boidsGroups);
    return static_cast<int>(boidsGroups.size());
}

int QualitySettingsHelper::GetBoidsFishCount(int index)
{
    // An index outside the last snapshot gives 0, and so does every index before the first count.
    return BoidsGroupAt(index) ? BoidsGroupAt(index)->count : 0;
}

void QualitySettingsHelper::SetBoidsFishCount(int index, int count)
{
    if (BoidsGroupAt(index)) BoidsGroupAt(index)->count = count;
}

int QualitySettingsHelper::GetGrassManagerMode()
{
    const Ref<GrassManager> grass = FindFirst<GrassManager>();
    if (!grass) return NoGrass;
    // Tested before the draw mode, so a disabled manager reports Off and its draw mode stays
    // hidden.
    if (!grass->enabled()) return Off;
    return grass->gfxMode == Gazon::InstancedDrawMode::DrawIndirect ? Indirect : Instanced;
}

void QualitySettingsHelper::SetGrassManagerMode(int mode)
{
    const Ref<GrassManager> grass = FindFirst<GrassManager>();
    if (!grass) return;
    // Only Off disables. NoGrass is an answer of the getter, and passing it here enables the grass
    // with instanced drawing.
    grass->SetEnabled(mode != Off);
    // Off also lands on DrawInstanced. To return to indirect drawing, pass Indirect; merely
    // enabling the manager isn't enough.
    grass->gfxMode = mode == Indirect ? Gazon::InstancedDrawMode::DrawIndirect : Gazon::InstancedDrawMode::DrawInstanced;
}

bool QualitySettingsHelper::GetVisibilityEnabled()
{
    // False both when the runtime is disabled and when there is none.
    return VisibilityRuntime::instance() && VisibilityRuntime::instance()->enabled();
}

void QualitySettingsHelper::SetVisibilityEnabled(bool isOn)
{
    if (const Ref<VisibilityRuntime> runtime = VisibilityRuntime::instance()) runtime->SetEnabled(isOn);
}

bool QualitySettingsHelper::GetVisibilityProfilerEnabled()
{
    return visibilityDetailProfiler;
}

void QualitySettingsHelper::SetVisibilityProfilerEnabled(bool isOn)
{
    // Kept even if no runtime instance exists, as the call below is static.
    visibilityDetailProfiler = isOn;
    VisibilityRuntime::SetDetailProfilerEnabled(isOn);
}

bool QualitySettingsHelper::GetCustomShadowOn()
{
    // The custom shadow methods use CameraManager's world camera, not Camera::Main() like the
    // post-processing ones above.
    const Ref<Camera> camera = CameraManager::worldCamera();
    return camera && camera->customShadowEnabled;
}

void QualitySettingsHelper::SetCustomShadowOn(bool on)
{
    if (const Ref<Camera> camera = CameraManager::worldCamera()) camera->customShadowEnabled = on;
}

Vector3 QualitySettingsHelper::GetCustomShadowCenter()
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    // The zero vector can also mean that there is no world camera.
    return camera ? camera->customShadowCenter : Vector3::Zero;
}

// ---- tracing and capturing

bool QualitySettingsHelper::GetSystraceSupportEnabled()
{
    // Only the exact text "1" counts as on; a different value reads as off.
    return Utility::InitArgsUtil::Get(SystraceArgument) == "1";
}

void QualitySettingsHelper::SetSystraceSupportEnabled(bool enabled)
{
    Utility::InitArgsUtil::Set(SystraceArgument, enabled ? "1" : "0", false);
    // Must come after Set, so that the saved arguments contain the new value.
    Utility::InitArgsUtil::SaveArgs();
}

void QualitySettingsHelper::OpenRenderdocPanel()
{
    // Doesn't look for an earlier capturer, so each call creates another object, which is then
    // kept across scene loads.
    const Ref<GameObject> object = GameObject::Create("RenderDoc Capturer");
    object->AddComponent<RenderDoc::RenderDocCapturer>();
    Scenes::KeepAcrossLoads(object.Get());
}

void QualitySettingsHelper::Describe(TypeBuilder<QualitySettingsHelper>& t)
{
    // The strings are the names under which scripts find the methods, so renaming a function must
    // leave them alone.
    t.Name("Draxen.GUIs.QualitySettingsHelper");
    t.Method("GetBloomEnabled", &GetBloomEnabled);
    t.Method("SetBloomEnabled", &SetBloomEnabled);
    t.Method("GetFXAAEnabled", &GetFXAAEnabled);
    t.Method("SetFXAAEnabled", &SetFXAAEnabled);
    t.Method("GetFXAAOffset", &GetFXAAOffset);
    t.Method("SetFXAAOffset", &SetFXAAOffset);
    t.Method("GetSREnabled", &GetSREnabled);
    t.Method("SetSREnabled", &SetSREnabled);
    t.Method("GetDOFEnabled", &GetDOFEnabled);
    t.Method("SetDOFEnabled", &SetDOFEnabled);
    t.Method("GetGTAOEnabled", &GetGTAOEnabled);
    t.Method("SetGTAOEnabled", &SetGTAOEnabled);
    // The three setters are instances of one template, while a single GetDPIEnabled serves all
    // levels through its argument.
    t.Method("SetDPI264Enabled", &SelectResolution<ResolutionLevel::PPI_264>);
    t.Method("SetDPI300Enabled", &SelectResolution<ResolutionLevel::PPI_300>);
    t.Method("SetDPI330Enabled", &SelectResolution<ResolutionLevel::PPI_330>);
    t.Method("GetDPIEnabled", &GetDPIEnabled);
    t.Method("GetHighResolutionEnabled", &GetHighResolutionEnabled);
    t.Method("SetHighResolutionEnabled", &SetHighResolutionEnabled);
    t.Method("GetHighFPSOpened", &GetHighFPSOpened);
    t.Method("SetHighFPSOpened", &SetHighFPSOpened);
    t.Method("GetLODCrossFadeEnabled", &GetLODCrossFadeEnabled);
    t.Method("SetLODCrossFadeEnabled", &SetLODCrossFadeEnabled);
    t.Method("GetCharacterShadowQuality", &GetCharacterShadowQuality);
    t.Method("SetCharacterShadowQuality", &SetCharacterShadowQuality);
    t.Method("IsEmulator", &IsEmulator);
    // Bound straight to the lightmap runtime, without a wrapper here, as are the debugger panels
    // at the end of the list.
    t.Method("GetVolumetricLightmapActive", &VolumetricLightmapRuntime::enableVlm);
    t.Method("SetVolumetricLightmapActive", &VolumetricLightmapRuntime::SetEnableVlm);
    t.Method("GetMeteorMinParticleSize", &GetMeteorMinParticleSize);
    t.Method("SetMeteorMinParticleSize", &SetMeteorMinParticleSize);
    t.Method("GetMeteorStartSize", &GetMeteorStartSize);
    t.Method("SetMeteorStartSize", &SetMeteorStartSize);
    t.Method("GetBoidsGroupCount", &GetBoidsGroupCount);
    t.Method("GetBoidsFishCount", &GetBoidsFishCount);
    t.Method("SetBoidsFishCount", &SetBoidsFishCount);
    t.Method("GetGrassManagerMode", &GetGrassManagerMode);
    t.Method("SetGrassManagerMode", &SetGrassManagerMode);
    t.Method("GetVisibilityEnabled", &GetVisibilityEnabled);
    t.Method("SetVisibilityEnabled", &SetVisibilityEnabled);
    t.Method("GetVisibilityProfilerEnabled", &GetVisibilityProfilerEnabled);
    t.Method("SetVisibilityProfilerEnabled", &SetVisibilityProfilerEnabled);
    t.Method("GetCustomShadowOn", &GetCustomShadowOn);
    t.Method("SetCustomShadowOn", &SetCustomShadowOn);
    t.Method("GetCustomShadowCenter", &GetCustomShadowCenter);
    t.Method("GetSystraceSupportEnabled", &GetSystraceSupportEnabled);
    t.Method("SetSystraceSupportEnabled", &SetSystraceSupportEnabled);
    t.Method("OpenRenderdocPanel", &OpenRenderdocPanel);
    t.Method("OpenFlowmapDebugger", &FlowmapDebugger::OpenFlowmapDebugger);
    t.Method("OpenSwimWaveDebugger", &GraphicUtility::SwimWave::SwimWaveDebugger::OpenSwimWaveDebugger);
    t.Method("OpenTriSortDebugger", &GraphicUtility::TriSortDebugger::OpenTriSortDebugger);
    t.Method("OpenVRSDebugger", &GraphicUtility::VRSDebugger::OpenVRSDebugger);
    t.Method("OpenTopViewMaskDebugger", &GraphicUtility::TopViewMaskDebugger::OpenTopViewMaskDebugger);
    t.Method("OpenDynamicResolutionPanel", &DynamicResolutionDebug::OpenDebugPanel);
}

}

namespace Draxen::RenderDoc
{

void RenderDocCapturer::Describe(TypeBuilder<RenderDocCapturer>& t)
{
    // Described although scripts get no methods of it; OpenRenderdocPanel adds it as a component.
    t.Name("Draxen.RenderDoc.RenderDocCapturer").Base<Component>();
}

// Registers both classes of this file, though they live in different namespaces.
static const Registered<GUIs::QualitySettingsHelper, RenderDocCapturer> registered;

}
