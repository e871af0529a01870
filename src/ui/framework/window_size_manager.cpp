/*
 * Turns movements of the root canvas into one event for the rest of the interface, and fits the
 * scene's render target to a capped number of lines. Before canvases are rendered, the transform's
 * version is compared with the last one seen; that check and the layout callbacks of the base
 * class all end in `TriggerWindowSizeChanged`. The scene's resolution is a separate path: a caller
 * passes a limit, the results stay in public fields, and `ResolutionScale` relies on the target
 * kept in `srt`. The hot-key functions have empty bodies, so setting the boss key here does no
 * more than store the keys.
 */
#include "ui/framework/window_size_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/device/screen_info.h"
#include "host/device/system_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/render/device_caps.h"
#include "host/ui/canvas.h"
#include "render/pipeline/scene_render_target.h"

namespace Draxen::Manager
{

void WindowSizeManager::Awake()
{
    // A stick subscribes to the size event in its own `Awake` and skips that when `instance` is
    // null, so this has to be set by then.
    instance = this;
    AppFacade::instance().RegisterWinSizeManager(this);
}

void WindowSizeManager::OnEnable()
{
    // While the component is disabled, `seenPlace` keeps its old value, so a move made meanwhile
    // is noticed at the first render after enabling.
    Canvas::willRender.Add(this, &WindowSizeManager::OnCanvasChanged);
}

void WindowSizeManager::OnDisable()
{
    Canvas::willRender.Remove(this);
}

void WindowSizeManager::OnDestroy()
{
    DisableHotKey();
    if (!Utility::PUtil::isGameShutdown) InformOtherProcessesToReregisterHotKey();
}

void WindowSizeManager::OnCanvasChanged()
{
    // The exchange stores the current version and gives back the previous one. With 4 seen and 7
    // current, 7 is stored and the event raised; at the next render 7 meets 7 and nothing happens.
    // Several moves between two renders thus make one event.
    if (std::exchange(seenPlace, transform().version()) != transform().version()) TriggerWindowSizeChanged();
}

void WindowSizeManager::TriggerWindowSizeChanged()
{
    if (Utility::PUtil::isGameShutdown) return;
    // Listeners run before the flag is set: one that clears it during the event finds it set again
    // afterwards.
    onWindowSizeChanged.Raise();
    isWindowSizeChanged = true;
}

void WindowSizeManager::LimitSceneResolution(int limitH, float multiplier)
{
    const Ref<Camera> camera = CameraManager::worldCamera();
    // Without a world camera all fields and `srt` keep the values of the last call, so the limit
    // has to be applied again once there is a camera.
    if (!camera) return;
    screenWidth = ScreenInfo::width;
    screenHeight = ScreenInfo::height;
    const Vector2 screen{static_cast<float>(screenWidth), static_cast<float>(screenHeight)};
    // The limit can only lower the number of lines. On a 1920 x 1080 screen a limit of 720 gives
    // 720 lines and 1280 columns; a multiplier of 0.8 then makes it 1024 x 576.
    const float lines = static_cast<float>(std::min(limitH, screenHeight));
    const float columns = std::ceil(screen.x / screen.y * lines);
    // The upper bound holds for multipliers above 1, and the lower one keeps a pixel when the
    // multiplier is 0.
    height = std::max(std::min(Mathx::ToInt(lines * multiplier), screenHeight), 1);
    width = std::max(std::min(Mathx::ToInt(columns * multiplier), screenWidth), 1);

    constexpr float NearlyFull = 0.95f;
    // Only the height is tested, but both sides go to full size. Of 1080 lines, 1040 are 96
    // percent and become 1080, while 1020 are 94 percent and stay.
    if (static_cast<float>(height) / screen.y > NearlyFull) width = screenWidth, height = screenHeight;
    multi = multiplier;
    hdr = DeviceCaps::current().Supports(RenderTextureFormat::RGB111110Float);

    // A later call finds the same component on the same camera; after a change of camera `srt`
    // points to the new camera's component.
    srt = ComponentEx::GetOrAddComponent<RenderPipeline::SceneRenderTarget>(*camera);
    // The rectangle has the full size of the screen, not the reduced one, and takes the offsets as
    // they were last set from outside.
    srt->ApplySceneRT(width, height, hdr,
                      {static_cast<float>(screenXOffset), static_cast<float>(screenYOffset), screen.x, screen.y});
}

float WindowSizeManager::ResolutionScale() const
{
    return srt ? srt->scale() : 1;
}

void WindowSizeManager::LogResolutionInfo() const
{
    // The sizes are read afresh here and can differ from `screenWidth` and `screenHeight`, which
    // date from the last limit.
    GameLog::Error("halvenor1, ResolutionInfo, deviceName:{0}, deviceModel:{1}, screenWidth:{2}, screenHeight:{3}",
                   SystemInfo::current().deviceName, SystemInfo::current().deviceModel, ScreenInfo::width, ScreenInfo::height);
}

void WindowSizeManager::OnPopupMenuSelected(int index)
{
    constexpr int Toggle = 0, Quit = 2;
    if (index == Quit) QuitAllProcesses();
    if (index == Toggle) ToggleWindow();
}

void WindowSizeManager::SetBossKey(std::vector<int> keys)
{
    // Keep this order: the old hot key is switched off while `bossKeys` still holds its keys, and
    // on again with the new ones.
    DisableHotKey();
    bossKeys = std::move(keys);
    EnableHotKey();
}

void WindowSizeManager::Uninit()
{
    DisableHotKey();
    InformOtherProcessesToReregisterHotKey();
}

void WindowSizeManager::Describe(TypeBuilder<WindowSizeManager>& t)
{
    t.Name("Draxen.Manager.WindowSizeManager").Base<UiComponent>();
    t.Field<Access::Read>("instance", &WindowSizeManager::instance);
    t.Event("onWindowSizeChanged", &WindowSizeManager::onWindowSizeChanged);
    t.Event("onNotchSizeSet", &WindowSizeManager::onNotchSizeSet);
    t.Field("isWindowSizeChanged", &WindowSizeManager::isWindowSizeChanged);
    t.Field("screenXOffset", &WindowSizeManager::screenXOffset);
    t.Field("screenYOffset", &WindowSizeManager::screenYOffset);
    t.Field("screenWidth", &WindowSizeManager::screenWidth);
    t.Field("screenHeight", &WindowSizeManager::screenHeight);
    t.Field("width", &WindowSizeManager::width);
    t.Field("height", &WindowSizeManager::height);
    t.Field("multi", &WindowSizeManager::multi);
    t.Field("hdr", &WindowSizeManager::hdr);
    t.Field("srt", &WindowSizeManager::srt);
    t.Field("bossKeys", &WindowSizeManager::bossKeys);
    t.Method("TriggerWindowSizeChanged", &WindowSizeManager::TriggerWindowSizeChanged);
    t.Method("LimitSceneResolution", &WindowSizeManager::LimitSceneResolution);
    t.Method("ResolutionScale", &WindowSizeManager::ResolutionScale);
    t.Method("EnableSimpleProcess", &WindowSizeManager::EnableSimpleProcess);
    t.Method("LogResolutionInfo", &WindowSizeManager::LogResolutionInfo);
    t.Method("GetWindowCount", &WindowSizeManager::GetWindowCount);
    t.Method("GetWindowTitle", &WindowSizeManager::GetWindowTitle);
    t.Method("SetWindowTitle", &WindowSizeManager::SetWindowTitle);
    t.Method("UpdateWindowHandle", &WindowSizeManager::UpdateWindowHandle);
    t.Method("ToggleWindow", &WindowSizeManager::ToggleWindow);
    t.Method("HideWindow", &WindowSizeManager::HideWindow);
    t.Method("ShowWindow", &WindowSizeManager::ShowWindow);
    t.Method("Activate", &WindowSizeManager::Activate);
    t.Method("QuitAllProcesses", &WindowSizeManager::QuitAllProcesses);
    t.Method("InformOtherProcessesToReregisterHotKey", &WindowSizeManager::InformOtherProcessesToReregisterHotKey);
    t.Method("OnSystemTrayClicked", &WindowSizeManager::OnSystemTrayClicked);
    t.Method("EnableHotKey", &WindowSizeManager::EnableHotKey);
    t.Method("DisableHotKey", &WindowSizeManager::DisableHotKey);
    t.Method("OnPopupMenuSelected", &WindowSizeManager::OnPopupMenuSelected);
    t.Method("HotkeyTriggered", &WindowSizeManager::HotkeyTriggered);
    t.Method("SetBossKey", &WindowSizeManager::SetBossKey);
    t.Method("Uninit", &WindowSizeManager::Uninit);
    t.Constant("SW_HIDE", SW_HIDE);
    t.Constant("SW_SHOWNORMAL", SW_SHOWNORMAL);
    t.Constant("SW_SHOWMINIMIZED", SW_SHOWMINIMIZED);
    t.Constant("SW_SHOWMAXIMIZED", SW_SHOWMAXIMIZED);
    t.Constant("SW_SHOWNOACTIVATE", SW_SHOWNOACTIVATE);
    t.Constant("SW_SHOW", SW_SHOW);
    t.Constant("SW_RESTORE", SW_RESTORE);
    t.Constant("SW_SHOWDEFAULT", SW_SHOWDEFAULT);
    t.Constant("PROCESS_QUERY_INFORMATION", PROCESS_QUERY_INFORMATION);
    t.Constant("PROCESS_QUERY_LIMITED_INFORMATION", PROCESS_QUERY_LIMITED_INFORMATION);
    t.Constant("CUSTOM_PARAM_FORCE_SHOW_WINDOW", CUSTOM_PARAM_FORCE_SHOW_WINDOW);
    t.Constant("CUSTOM_PARAM_FORCE_HIDE_WINDOW", CUSTOM_PARAM_FORCE_HIDE_WINDOW);
    t.Constant("FORCED_SYSTEM_TRAY_MESSAGE", FORCED_SYSTEM_TRAY_MESSAGE);
    // The modifiers are bits, and the combined names are their sums: alt 1 and control 2 make 3,
    // control 2 and shift 4 make 6.
    t.Constant("MOD_NONE", MOD_NONE);
    t.Constant("MOD_ALT", MOD_ALT);
    t.Constant("MOD_CONTROL", MOD_CONTROL);
    t.Constant("MOD_CONTROL_ALT", MOD_CONTROL_ALT);
    t.Constant("MOD_SHIFT", MOD_SHIFT);
    t.Constant("MOD_ALT_SHIFT", MOD_ALT_SHIFT);
    t.Constant("MOD_CONTROL_SHIFT", MOD_CONTROL_SHIFT);
}

static const Registered<WindowSizeManager> registered;

}
