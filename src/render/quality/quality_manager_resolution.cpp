/*
 * Works out how many lines the scene is rendered with and passes that height, with a scale, to the
 * window size manager. A target pixel density from the settings is converted to a height using the
 * device's own density, raised to a floor, and then handed over through LimitScene. It also
 * switches cameras around a full-screen interface, records the frame rate choice and forwards
 * dynamic resolution scales. DescribeResolution registers these entry points by name.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/frame_rate.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/device/screen_info.h"
#include "host/kits/java.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/application.h"
#include "render/pipeline/static_render.h"
#include "render/pipeline/static_render_manager.h"
#include "render/postprocess/dynamic_resolution_manager.h"
#include "render/quality/quality_const.h"
#include "render/quality/quality_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen::Quality
{

using PostProcessing::DynamicResolutionLevel;

static constexpr float AssumedPpi = 400;  // of a device that doesn't tell
// Raises the target density by a tenth for the character screen, so 300 becomes 330.
static constexpr float CloseUpGain = 1.1f;
static constexpr float TabletInches = 7;

// Throws before anything is changed if less than one line would remain: a height of 1000 at scale
// 0.8 passes with 800, a height of 1 at 0.5 doesn't. The test is written in the negative so that
// NaN, for which every such comparison is false, is refused as well.
static void LimitScene(float height, float scale)
{
    if (!(height * scale >= 1)) throw std::invalid_argument("this height and scale leave nothing of the scene");
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->LimitSceneResolution(Mathx::ToInt(height), scale);
}

// A density of 0 means unknown and is replaced by AssumedPpi, which also avoids a division by zero
// in CalScreenResolution.
static float HeightAt(const QualityManager& quality, float targetPpi)
{
    const float devicePpi = quality.GetDPI();
    return quality.CalScreenResolution(targetPpi, devicePpi == 0 ? AssumedPpi : devicePpi,
                                       static_cast<float>(ScreenInfo::height));
}

static Ref<Camera> InterfaceCamera()
{
    return AppFacade::uiManager ? AppFacade::uiManager->uiCamera() : nullptr;
}

static void SetDynamicResolution(DynamicResolutionLevel level, float scale)
{
    PostProcessing::DynamicResolutionManager::Instance().SetResolution(level, scale);
}

// Android's horizontal and vertical densities are averaged; if both are 0, or on another platform,
// the density from ScreenInfo is used, which may itself be 0.
float QualityManager::GetDPI() const
{
    if (Application::platform != "Android") return ScreenInfo::dpi;
    const JavaObject metrics("android.util.DisplayMetrics");
    const auto activity = JavaClass("com.draxen.qz31.Player").GetStatic<JavaObject>("currentActivity");
    // getMetrics returns nothing useful itself but fills the metrics object, so it has to run
    // before the two densities are read.
    activity.Call<JavaObject>("getWindowManager").Call<JavaObject>("getDefaultDisplay").Call("getMetrics", metrics);
    const float mean = (metrics.Get<float>("xdpi") + metrics.Get<float>("ydpi")) / 2;
    return mean == 0 ? ScreenInfo::dpi : mean;
}

// A negative screenDPI means that no override is set; 0 counts as an override and is returned.
float QualityManager::GetScreenDPI() const
{
    return screenDPI >= 0 ? screenDPI : ScreenInfo::dpi;
}

// Compares the screen diagonal in pixels with seven inches' worth of them. At 2560 by 1600 the
// diagonal is about 3019 pixels; at 320 dpi the threshold is 2240, so the answer is true.
bool QualityManager::CheckIsAndroidPad() const
{
    return std::hypot(ScreenInfo::width, ScreenInfo::height) >= TabletInches * ScreenInfo::dpi;
}

// Shrinks the height by the ratio of the densities and drops the fraction: a target of 300 on a
// 400 ppi screen with 1440 lines gives 1080. devicePpi must not be 0.
float QualityManager::CalScreenResolution(float targetPpi, float devicePpi, float screenHeight) const
{
    return std::trunc(targetPpi * screenHeight / devicePpi);
}

float QualityManager::GetResolutionMinLimit(float targetPpi) const
{
    static constexpr struct {
        float upToPpi, lines;
    } floors[] = {{264, 650}, {300, 750}, {320, 850}, {340, 925}};
    // The first bound that isn't below the target wins, so the table has to stay in ascending
    // order. A target of 300 gives 750 lines, 301 gives 850 and 341 falls through to 1000.
    for (const auto& [upToPpi, lines] : floors) {
        if (targetPpi <= upToPpi) return lines;
    }
    return 1000;
}

float QualityManager::GetScreenResolution() const
{
    // The enum's numeric value is itself the target density. For a target of 250 on a 500 ppi
    // screen with 1080 lines the height is 540, which the floor raises to 650.
    const auto ppi = static_cast<float>(settings().resolutionScreen.resolution);
    return std::max(HeightAt(*this, ppi), GetResolutionMinLimit(ppi));
}

// With superResolution on, the height comes straight from the raised density, without the floor
// that GetScreenResolution applies.
float QualityManager::GetCharacterScreenResolution() const
{
    const SetResolutionScreen& screen = settings().resolutionScreen;
    return screen.superResolution ? HeightAt(*this, static_cast<float>(screen.resolution) * CloseUpGain) : GetScreenResolution();
}

void QualityManager::OnApplyResolutionLevel(float height)
{
    LimitScene(height, settings().ppiScale);
}

void QualityManager::ResetResolutionLevel(ResolutionLevel level)
{
    // std::exchange stores the new level and returns the old one, so InitResolutionLevel is
    // skipped when nothing has changed.
    if (std::exchange(Applied("ResetResolutionLevel").resolutionScreen.resolution, level) != level) InitResolutionLevel();
}

void QualityManager::SetPPIScale(float scale)
{
    CustomDetailQuality& applied = Applied("SetPPIScale");
    // Comes before the scale is stored, so that if LimitScene throws, the settings keep the last
    // scale that worked.
    LimitScene(GetScreenResolution(), scale);
    applied.ppiScale = scale;
}

// The scale can raise the stored ppiScale but not undercut it, and it isn't stored: with a
// ppiScale of 1, asking for 0.8 still applies 1.
void QualityManager::SetSuperScreenResolution(float superScale)
{
    LimitScene(GetScreenResolution(), std::max(superScale, settings().ppiScale));
}

void QualityManager::OnGUIFullScreenEnter()
{
    const Ref<Camera> world = Manager::CameraManager::worldCamera(), ui = InterfaceCamera();
    // If the interface is drawn by the world camera itself, that camera has to stay on.
    if (world && world != ui) world->SetEnabled(false);
    const auto clearsScreen = [&](const Ref<Camera>& camera) { return camera != ui && !camera->targetTexture(); };
    // When no other camera draws to the screen, nothing else would clear it, so the interface
    // camera clears to black itself. Cameras with a target texture don't count, since they draw
    // elsewhere.
    if (ui && std::ranges::none_of(Camera::All(), clearsScreen)) {
        blackenedCamera = ui;
        ui->clearFlags = CameraClear::SolidColor;
        ui->backgroundColor = Color::Black;
    }
}

void QualityManager::OnGUIFullScreenExit()
{
    // Clearing just the depth keeps the colours that the world camera has drawn beneath the
    // interface. It is set whether or not entering had changed the flags.
    if (const Ref<Camera> ui = InterfaceCamera()) ui->clearFlags = CameraClear::Depth;
    if (const Ref<Camera> world = Manager::CameraManager::worldCamera()) world->SetEnabled(true);
}

void QualityManager::SetFps(int fps)
{
    Applied("SetFps").fps = static_cast<FPSType>(fps);
}

void QualityManager::SetFreeWalkQuality(int platform, int quality)
{
    // A platform at or above the count leaves the current level in place, and the Lua call below
    // then gets that level instead of the argument.
    if (platform < QualityConst::PLATFORM_LEVEL_COUNT) curPlatformLevel = platform;
    AppFacade::instance().CallLuaFunc("clientQualityUtils.setFreeWalkQuality", curPlatformLevel, quality);
}

void QualityManager::LimitFpsForPowerSave(int frameRate)
{
    FrameRate::Ask(AppFacade::staticRenderMgr, frameRate);
}

void QualityManager::DescribeResolution(TypeBuilder<QualityManager>& t)
{
    using T = QualityManager;
    t.Method("GetDPI", &T::GetDPI);
    t.Method("GetScreenDPI", &T::GetScreenDPI);
    // Passing a negative value removes the override, so GetScreenDPI goes back to ScreenInfo.
    t.Method("SetScreenDPI", [](T&, float dpi) { screenDPI = dpi; });
    t.Method("CheckIsAndroidPad", &T::CheckIsAndroidPad);
    t.Method("CalScreenResolution", &T::CalScreenResolution);
    t.Method("GetResolutionMinLimit", &T::GetResolutionMinLimit);
    t.Method("GetScreenResolution", &T::GetScreenResolution);
    t.Method("GetCharacterScreenResolution", &T::GetCharacterScreenResolution);
    // The name is registered twice: the form with a height applies that height, and the other one
    // runs InitResolutionLevel.
    t.Method("OnApplyResolutionLevel", &T::OnApplyResolutionLevel);
    t.Method("OnApplyResolutionLevel", &T::InitResolutionLevel);
    t.Method("InitResolutionLevel", &T::InitResolutionLevel);
    t.Method("SetCharacterScreenResolution", &T::SetCharacterScreenResolution);
    t.Method("ResetResolutionLevel", &T::ResetResolutionLevel);
    t.Method("SetPPIScale", &T::SetPPIScale);
    t.Method("SetSuperScreenResolution", &T::SetSuperScreenResolution);
    t.Method("OnGUIFullScreenEnter", &T::OnGUIFullScreenEnter);
    t.Method("OnGUIFullScreenExit", &T::OnGUIFullScreenExit);
    t.Method("SetFps", &T::SetFps);
    t.Method("SetFreeWalkQuality", &T::SetFreeWalkQuality);

    t.Method("SetSR", [](T&, bool enabled) {
        if (AppFacade::cameraEffectManager) AppFacade::cameraEffectManager->SetHuaweiSRState(enabled);
    });
    t.Method("OnApplyStaticRenderQuality", [](T&, float size) { StaticScene::StaticRender::renderRTScale = size; });
    using enum DynamicResolutionLevel;
    t.Method("OnApplySavingPowerDynamicResolutionQuality", [](T&, float scale) { SetDynamicResolution(SavingPower, scale); });
    t.Method("OnApplyEffectDynamicResolutionQuality", [](T&, float scale) { SetDynamicResolution(Effect, scale); });
    t.Method("OnApplyEffectMaxDynamicResolutionQuality", [](T&, float scale) { SetDynamicResolution(Max, scale); });
    t.Method("OnApplyEffectMinDynamicResolutionQuality", [](T&, float scale) { SetDynamicResolution(Min, scale); });
}

}
