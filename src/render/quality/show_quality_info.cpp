/*
 * Draws a debug overlay with frame rate, quality settings, texture memory, hardware and animator
 * facts, and offers buttons and methods that change some of them. Update measures the frame rate
 * and OnGui draws; both do nothing while openQualityInfo is false. Settings are read anew from the
 * quality manager for each line, and changes go out through that manager or, for the frame limit,
 * through a script function. OnGui draws in immediate mode, so a button is drawn and tested by the
 * same call, and an early return also removes the buttons after it.
 */
#include "render/quality/show_quality_info.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "character/face/facial_view.h"
#include "character/model/model_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animator.h"
#include "host/animation/animator_lod.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/scenes.h"
#include "host/scene/time.h"
#include "host/ui/debug_gui.h"
#include "render/pipeline/scene_render_target.h"
#include "render/quality/quality_manager.h"

namespace Draxen::Quality
{

static constexpr std::string_view PlatformlevelDefine[] = {"PC", "顶配机", "高配机", "低配机"};
// Indexed by the quality level. The last name is at index 6, which is CustomLevel, and
// DrawSettings prints only the levels below that.
static constexpr std::string_view QualityLevelDefine[] = {"极简", "省电", "流畅", "精致", "高清", "极致", "自定义"};
static constexpr int CustomLevel = 6, HighFps = 60;
static constexpr Color Orange{1, 0.5f, 0, 1}, Pink{1, 0.5f, 0.5f, 1}, Green{0, 1, 0, 1}, Yellow{1, 0.92f, 0.016f, 1};

/// Lines of text, one below the other.
class ShowQualityInfo::Column
{
public:
    // Doubles as the cursor: its y is where the next line goes.
    Rect area;
    GuiStyle style;

    Column(const Rect& area, const Color& color, int fontSize = 25) : area(area), style{.fontSize = fontSize, .textColor = color}
    {}

    // The advance is the distance to the next line and not the height of this one, so a larger
    // value leaves a gap after the text.
    void Line(std::string_view text, float advance = 35)
    {
        DebugGui::Label(area, text, &style);
        area.y += advance;
    }

    // Does not move the cursor. The offset counts from the line that would come next, so buttons
    // drawn in a row each need their own.
    bool Button(std::string_view text, float below) const { return DebugGui::Button({area.x, area.y + below, 200, 40}, text); }
};

static const CustomDetailQuality& Settings()
{
    // Needs a live quality manager, since the pointer is used without a test.
    return AppFacade::qualityManager->settings();
}

static int FpsLimit()
{
    return static_cast<int>(Settings().fps);
}

static void AskForFps(int fps)
{
    AppFacade::instance().CallLuaFunc("clientQualityUtils.setFps", fps);
}

// A value between the named ones shows as its number.

static std::string FpsName()
{
    constexpr int named[] = {25, 30, 35, 40, 45, 50, 60, 75, 90, 144};
    // With a limit of 60 this gives "fps_60", with 55 just "55".
    return Format(std::ranges::count(named, FpsLimit()) ? "fps_{0}" : "{0}", FpsLimit());
}

static std::string ResolutionName()
{
    constexpr int lowLevels[] = {100, 220, 231, 264};
    const int ppi = static_cast<int>(Settings().resolutionScreen.resolution);
    // Above the four low levels the names run in steps of ten: 270 gives "PPI_270", 275 gives
    // "275".
    const bool isNamed = std::ranges::count(lowLevels, ppi) || (ppi >= 270 && ppi <= 400 && ppi % 10 == 0);
    return Format(isNamed ? "PPI_{0}" : "{0}", ppi);
}

static std::string SceneTargetText()
{
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    const auto target = camera ? camera->gameObject().GetComponent<RenderPipeline::SceneRenderTarget>() : nullptr;
    const Ref<RenderTexture> color = target ? target->GetColorTarget() : nullptr;
    // A colour target exists only if the component was found, so testing it also covers the use of
    // target.
    return color ? Format("{0} {1} x {2}", target->HDRFormat(), color->width(), color->height()) : "null";
}

void ShowQualityInfo::SwitchAA()
{
    using enum AAQualityLevel;
    // Any mode other than FXAA_75 leads to FXAA_75. SwitchSharpen writes the same setting, so each
    // of the two replaces what the other chose.
    AppFacade::qualityManager->OnApplyAAQuality(static_cast<int>(Settings().aaQuality == FXAA_75 ? FXAA_85 : FXAA_75));
}

void ShowQualityInfo::SwitchSharpen()
{
    using enum AAQualityLevel;
    AppFacade::qualityManager->OnApplyAAQuality(static_cast<int>(Settings().aaQuality == CLOSE ? FXAA_100 : CLOSE));
}

void ShowQualityInfo::ChangeResolution(int byPpi)
{
    const int ppi = static_cast<int>(Settings().resolutionScreen.resolution) + byPpi;
    AppFacade::qualityManager->ResetResolutionLevel(static_cast<ResolutionLevel>(ppi));
}

void ShowQualityInfo::ChangeFps(int by)
{
    AskForFps(FpsLimit() + by);
    // Reads the settings again after the request, so the log shows the limit now in force and not
    // the one asked for.
    Log::Write(LogType::Message, FpsName());
}

void ShowQualityInfo::OpenHighFPS()
{
    // Remembers the old limit only when it is not already 60, so opening twice does not lose it:
    // 45 is stored, the second call sees 60 and keeps 45, and closing asks for 45.
    if (FpsLimit() != HighFps) curFPSLimit = FpsLimit();
    AskForFps(HighFps);
}

void ShowQualityInfo::CloseHighFPS()
{
    // Here -1 means that nothing has been remembered; closing then asks for the limit already in
    // force.
    if (curFPSLimit == -1) curFPSLimit = FpsLimit();
    AskForFps(curFPSLimit);
}

void ShowQualityInfo::Update()
{
    if (!openQualityInfo) return;
    ++frameCount;
    // Unscaled time keeps the result right while the game runs in slow motion or is paused.
    timePassed += Time::unscaledDeltaTime;
    if (timePassed <= fpsMeasuringDelta) return;
    // Averages over the window and clears both counters for the next one: 31 frames in 0.52
    // seconds give about 59.6.
    fps = static_cast<float>(std::exchange(frameCount, 0)) / std::exchange(timePassed, 0);
}

void ShowQualityInfo::OnGui()
{
    if (!openQualityInfo) return;
    // Keeps the 200 wide column on the screen. A width of 1920 gives x = 1160; a width of 700
    // gives 500, so the column ends exactly at the right edge.
    Column column({static_cast<float>(std::min(ScreenInfo::width / 2, ScreenInfo::width - 400) + 200), 0, 200, 200}, Green);
    column.Line(Format("FPS: {0}", fps));
    if (!expand) {
        expand = column.Button("Advance", 150);
        return;
    }
    DrawSettings(column);
    DrawTextureMemory(column);
    if (column.Button("Simple", 0)) expand = false;
    if (column.Button("4KHD", 40)) {
        HD4K = !HD4K;
        AppFacade::qualityManager->SetSuperScreenResolution(HD4K ? 2 : 1);
    }
    DrawHardware();
    if (!DrawFaceButtons()) return;
    if (DebugGui::Button({120, 400, 130, 50}, "动画信息")) isShowAnimatorState = !isShowAnimatorState;
    if (isShowAnimatorState) DrawAnimators();
}

void ShowQualityInfo::DrawSettings(Column& column)
{
    const int platform = AppFacade::qualityManager->curPlatformLevel, level = AppFacade::qualityManager->curQualityLevel;
    column.style.textColor = Orange;
    column.Line("##配置## ");
    // The level is an index into the table, so a value outside it skips the line.
    if (platform >= 0 && platform < std::ssize(PlatformlevelDefine))
        column.Line(Format("机型档位: {0}", PlatformlevelDefine[platform]));
    if (level >= 0 && level < CustomLevel) column.Line(Format("画质档位: {0}", QualityLevelDefine[level]));
    column.Line("分辨率: " + ResolutionName());
    column.Line("FPS限制: " + FpsName());
    column.Line("HDR: " + SceneTargetText(), 50);
}

void ShowQualityInfo::DrawTextureMemory(Column& column)
{
    column.style.textColor = Pink;
    column.Line("##美术资源内存（Streaming下生效）##: ");
    int layer = 0;
    for (const char* name : {"默认：", "角色：", "场景：", "特效："})
        column.Line(Format("{0}{1}MB", name, Texture::StreamedMemory(layer++) >> 20));
}

void ShowQualityInfo::DrawHardware()
{
    constexpr std::string_view deviceTypes[] = {"Unknown", "Handheld", "Console", "Desktop"};
    const SystemInfo& system = SystemInfo::current();
    const DeviceCaps& graphics = DeviceCaps::current();
    Column column({0, 0, static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height / 50)}, Yellow);
    // Captures the column by reference, so each fact moves the shared cursor down.
    const auto fact = [&](std::string_view name, const auto& value) { column.Line(Format("{0}:  {1}", name, value)); };
    column.Line("##硬件信息##");
    fact("deviceModel", system.deviceModel);
    fact("deviceName", system.deviceName);
    // The enum value indexes the table directly, so the names must follow its order and cover its
    // values.
    fact("deviceType", deviceTypes[static_cast<int>(system.deviceType)]);
    fact("graphicsDeviceName", graphics.deviceName);
    fact("graphicsMemorySize", graphics.memoryMB);
    fact("graphicsShaderLevel", graphics.shaderLevel);
    fact("processorCount", system.processorCount);
    fact("processorFrequency", system.processorMHz);
}

// Returns false only when a refresh was due but there is no player or no model; OnGui then ends
// its pass.
bool ShowQualityInfo::DrawFaceButtons()
{
    if (DebugGui::Button({260, 400, 130, 50}, "一直刷新捏脸")) isKeepUpdateFacialMergeTexture = !isKeepUpdateFacialMergeTexture;
    // The button must stay on the left of the test: with the flag first, a running refresh would
    // skip the call and the button would vanish.
    if (!DebugGui::Button({400, 400, 130, 50}, "一次刷新捏脸") && !isKeepUpdateFacialMergeTexture) return true;
    const auto me = AppFacade::me();
    if (!me || !me->modelView) return false;
    if (me->modelView->facialView) me->modelView->facialView->ApplyColorAndTextureChange();
    return true;
}

void ShowQualityInfo::DrawAnimators()
{
    constexpr std::string_view skipModes[] = {"NotSkip", "SkipUpdateTransforms", "SkipCompletely", "ForceNotSkip"};
    constexpr int FontSize = 20;
    Column({60, 400, 800, 50}, Yellow, FontSize)
        .Line(Format("是否开启: {0} 当前耗时：{1} 当前设置最大跳帧：{2} 设置的最大耗时: {3}", AnimatorLod::enabled,
                     AnimatorLod::costMs, AnimatorLod::maxSkipFrames, AnimatorLod::budgetMs));
    if (!AppFacade::entityManager) return;

    std::vector<Ref<Animator>> animators;
    FindAll(animators);
    Column column({40, 450, 800, 50}, Yellow, FontSize);
    column.Line(Format("Animator数量: {0}", animators.size()), 50);
    for (const Ref<Animator>& animator : animators) {
        // Inactive animators get no line, though they are part of the count printed above.
        if (!animator->IsActiveAndEnabled()) continue;
        // As an unsigned number a negative mode becomes huge, so the one comparison below catches
        // both ends and prints "?".
        const auto mode = static_cast<size_t>(animator->skipFrame);
        column.Line(Format("{0}, 跳: {1} ,lerp: {2} ,mode: {3}", Replace(animator->name(), "(Clone)", ""), animator->SkipRate(),
                           animator->skipInterpolation, mode < std::size(skipModes) ? skipModes[mode] : "?"));
    }
}

void ShowQualityInfo::Describe(TypeBuilder<ShowQualityInfo>& t)
{
    t.Name("Draxen.Quality.ShowQualityInfo").Base<DZ::Core::DZBehaviour>();
    t.Saved("fpsMeasuringDelta", &ShowQualityInfo::fpsMeasuringDelta);
    t.Saved("openQualityInfo", &ShowQualityInfo::openQualityInfo);
}

static const Registered<ShowQualityInfo> registered;

}
