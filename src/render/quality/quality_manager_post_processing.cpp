/*
 * Turns quality levels into settings of the world camera's post-process layer and render target,
 * and into static switches that the effects own. An antialiasing level goes from the integer entry
 * point into the stored settings, then through InitAAQuality to the overload that picks a mode and
 * configures both camera components. Bloom and ambient occlusion write static members and so need
 * no camera. DescribePostProcessing registers these entry points by name.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/face/separable_sss.h"
#include "effects/components/ui/gaussian_blur.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/quality_settings.h"
#include "host/scene/game_object.h"
#include "render/pipeline/scene_render_target.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_quality.h"
#include "render/quality/quality_const.h"
#include "render/quality/quality_manager.h"
#include "ui/effects/panels/halo_array.h"
#include "ui/effects/panels/ui_bkg_capture.h"
#include "ui/effects/panels/ui_drape_fabric.h"
#include "ui/effects/panels/ui_godray_render.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::Quality
{

using Face::SeparableSSS;
using PostProcessing::Antialiasing;
using PostProcessing::PostProcessLayer;
using RenderPipeline::SceneRenderTarget;
using Switches = PostProcessing::PostProcessQuality;

namespace
{

constexpr int PC = static_cast<int>(QualityConst::Platformlevel::PC);

// One row of the antialiasing table; the defaults let a row name just its mode and still mean one
// sample per pixel.
struct Smoothing {
    Antialiasing mode;
    float rangeOffset = 0;  // of FXAA
    int samples = 1;
};

// Indexed by the numeric value of AAQualityLevel, so the rows have to follow the enum's order and
// reach from CLOSE to TAA.
constexpr Smoothing smoothingByLevel[] = {
    {Antialiasing::None},
    {Antialiasing::FastApproximateAntialiasing, 0.25f},
    {Antialiasing::FastApproximateAntialiasing, 0.15f},
    {Antialiasing::FastApproximateAntialiasing, 0},
    {Antialiasing::MSAA_4X, 0, 4},
    {Antialiasing::TemporalAntialiasing},
};

// Indexed by BloomQualityLevel: index 3, for instance, gives scaleSize 1 with fastMode on.
constexpr struct {
    int scaleSize;
    bool fastMode;
} bloomByLevel[] = {{2, false}, {3, false}, {4, false}, {1, true}};

// Callers must check the result, which is null while there is no world camera.
template <class T>
Ref<T> OnWorldCamera()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    return camera ? camera->gameObject().GetComponent<T>() : nullptr;
}

}

// Three things have to hold together: the PC platform level, a device with multisampled textures,
// and Direct3D 11 or 12. OnApplyAAQuality asks this to choose between MSAA and its substitute.
bool QualityManager::SupportMSAA(bool allowEditor) const
{
    const DeviceCaps& caps = DeviceCaps::current();
    const bool isDirect3D = caps.api == GraphicsApi::Direct3D11 || caps.api == GraphicsApi::Direct3D12;
    return curPlatformLevel == PC && caps.multisampledTextures && isDirect3D;
}

// Changes nothing if either component is absent or the level lies outside CLOSE to TAA; the range
// check also guards the table index below.
void QualityManager::OnApplyAAQuality(AAQualityLevel level)
{
    const auto layer = OnWorldCamera<PostProcessLayer>();
    const auto target = OnWorldCamera<SceneRenderTarget>();
    if (!layer || !target || level < AAQualityLevel::CLOSE || level > AAQualityLevel::TAA) return;

    // The downgrade comes before the lookup, so below PC level the FXAA_100 row is read in place
    // of the TAA row.
    if (level == AAQualityLevel::TAA && curPlatformLevel != PC) level = AAQualityLevel::FXAA_100;
    Smoothing smoothing = smoothingByLevel[static_cast<int>(level)];
    // The substitute leaves samples at its default, so ApplyMSAA below receives 1 and not the 4 of
    // the MSAA row.
    if (level == AAQualityLevel::MSAA && !SupportMSAA(false)) smoothing = {Antialiasing::SubpixelMorphologicalAntiAliasing};

    layer->antialiasingMode = smoothing.mode;
    // Parameters are written just for the chosen mode; those of the other modes keep their earlier
    // values.
    if (smoothing.mode == Antialiasing::FastApproximateAntialiasing) {
        layer->fastApproximateAntialiasing.rangeOffset = smoothing.rangeOffset;
    } else if (smoothing.mode == Antialiasing::TemporalAntialiasing) {
        PostProcessing::TemporalAntialiasing& temporal = layer->temporalAntialiasing;
        temporal.jitterSpread = 0.75f;
        temporal.sharpness = 0.25f;
        temporal.stationaryBlending = 0.95f;
        temporal.motionBlending = 0.85f;
    }
    // Runs for every mode, because leaving MSAA has to bring the sample count back from 4 to 1.
    target->ApplyMSAA(smoothing.samples);
}

// Stores the level before applying it, so a choice made without a world camera can still be
// applied by a later InitAAQuality. The stored value is the requested one: the other overload
// downgrades its own copy.
void QualityManager::OnApplyAAQuality(int level)
{
    Applied("OnApplyAAQuality").aaQuality = static_cast<AAQualityLevel>(level);
    InitAAQuality();
}

void QualityManager::InitAAQuality()
{
    OnApplyAAQuality(settings().aaQuality);
}

void QualityManager::OnApplyBloomQuality(BloomQualityLevel level, bool open)
{
    // A level outside the table leaves scaleSize and fastMode as they were, while the switch below
    // still follows open. A negative index turns into a huge size_t and fails the same test.
    if (const auto index = static_cast<size_t>(level); index < std::size(bloomByLevel)) {
        Switches::BloomModel::scaleSize = bloomByLevel[index].scaleSize;
        Switches::BloomModel::fastMode = bloomByLevel[index].fastMode;
    }
    Switches::BloomModel::avaliable = open;
}

void QualityManager::OnApplyAOQuality(int level)
{
    Switches::GTAOModel::gtaoLevel = static_cast<PostProcessing::GTAOQualityLevel>(level);
}

void QualityManager::OnDepthSamplingStateChanged()
{
    if (const auto target = OnWorldCamera<SceneRenderTarget>()) target->DepthSamplingCheck();
}

void QualityManager::OnApplyFallbackDepthResolve(bool enabled)
{
    const auto target = OnWorldCamera<SceneRenderTarget>();
    if (!target) return;
    // Clears the quality bit and keeps the others, so turning this off does not cancel a resolve
    // forced for another reason. If ByQuality were 0b01, a mask of 0b11 would become 0b10 on
    // disabling.
    const uint32_t others = target->fallbackDepthResolveForced() & ~SceneRenderTarget::ByQuality;
    target->SetFallbackDepthResolveForced(enabled ? others | SceneRenderTarget::ByQuality : others);
}

// isVRSOn mirrors the value given to QualitySettings, so the two have to change together.
void QualityManager::OnApplyVRS(bool on)
{
    QualitySettings::variableRateShading = isVRSOn = on;
}

void QualityManager::DescribePostProcessing(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    t.Method("SupportMSAA", &T::SupportMSAA);
    // Overload picks the int version, which also stores the level; the enum version would change
    // the camera but not the settings.
    t.Method("OnApplyAAQuality", Overload<void(int)>(&T::OnApplyAAQuality));
    t.Method("InitAAQuality", &T::InitAAQuality);
    t.Method("OnApplyBloomQuality", &T::OnApplyBloomQuality);
    t.Method("OnApplyAOQuality", &T::OnApplyAOQuality);
    t.Method("OnDepthSamplingStateChanged", &T::OnDepthSamplingStateChanged);
    t.Method("OnApplyFallbackDepthResolve", &T::OnApplyFallbackDepthResolve);
    t.Method("OnApplyVRS", &T::OnApplyVRS);

    t.Method("OnApplyScreenSpaceGI", [](T&, ssgiQualityLevel level) { Switches::ScreenSpaceGI::ssgiLevel = level; });
    t.Method("OnApplySunShafts", [](T&, bool on, SunShaftsQualityLevel level) {
        Switches::SunShaftsModel::avaliable = on;
        Switches::SunShaftsModel::sunShaftsLevel = level;
    });
    t.Method("OnApplyRadialBlur", [](T&, bool on) { Switches::RadialBlurModel::avaliable = on; });
    t.Method("OnApplyDepthOfField", [](T&, bool on) { Switches::DepthOfFieldModel::avaliable = on; });
    t.Method("OnApplyGaussianBlur", [](T&, bool on) { Utility::GaussianBlur::ENABLE_GAUSSIAN_BLUR = on; });
    t.Method("OnApplyUnderWaterQuality", [](T&, bool) {});  // the effect has one quality
    t.Method("OnApplySimplePostProcess", [](T&, bool simple) {
        // Without a world camera or a window size manager the request is dropped, not remembered.
        if (Manager::CameraManager::worldCamera() && AppFacade::winSizeManager)
            AppFacade::winSizeManager->EnableSimpleProcess(simple);
    });
    t.Method("OnApplyWaterSSR", [](T&, bool on) { ShaderGlobals::keywords().Set("_SSR", on); });

    t.Method("OnApplySeparableSSS", [](T&, SSSQualityLevel level) { SeparableSSS::SetMode(level); });
    t.Method("OnApplySeparableSSSScale", [](T&, float scaler) { SeparableSSS::Scaler = scaler; });
    t.Method("OnApplySeparableSSSParams", [](T&, Vector3 mainColor, Vector3 falloff) {
        SeparableSSS::MainColor = mainColor;
        SeparableSSS::Falloff = falloff;
    });
    t.Method("OnApplySeparableSSSInGame", [](T&, bool on) { SeparableSSS::inGame = on; });

    t.Method("OnApplyUIBkgBlur", [](T&, bool on) { UIBkgCapture::uiBkgBlurEnabled = on; });
    t.Method("OnApplyUIGodray", [](T&, bool on) { UIGodrayRender::uiGodrayEnabled = on; });
    t.Method("OnApplyUIHalo", [](T&, bool on) { HaloArray::uiHaloEnabled = on; });
    t.Method("OnApplyUIFabric", [](T&, bool on) { UIDrapFabricSwitch::uiFabricEnabled = on; });
}

}
