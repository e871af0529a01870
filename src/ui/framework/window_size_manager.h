#pragma once

#include "core/names.h"
#include "host/object/event.h"
#include "host/ui/ui_component.h"

namespace Draxen::RenderPipeline
{
class SceneRenderTarget;
}

namespace Draxen::Manager
{

/// Stands on the root canvas: tells of changes of the window's size, and sets the resolution at which the scene is rendered.
class WindowSizeManager : public UiComponent
{
public:
    inline static Ref<WindowSizeManager> instance;

    Event<> onWindowSizeChanged;
    Event<bool, Vector2> onNotchSizeSet;  // once the size of the notch is known
    bool isWindowSizeChanged = false;     // the scripts read and clear it
    void TriggerWindowSizeChanged();      // nothing while the game ends

    // ---- The scene's resolution, in pixels
    int screenXOffset = 0, screenYOffset = 0;  // of the scene's picture
    int screenWidth = 0, screenHeight = 0;     // these and the following as of the last limit
    int width = 0, height = 0;
    float multi = 0;
    bool hdr = false;
    Ref<RenderPipeline::SceneRenderTarget> srt;

    void LimitSceneResolution(int limitH, float multiplier);
    float ResolutionScale() const;  // a pixel of the screen times this is one of the scene's; see `ScreenPlaces`
    void EnableSimpleProcess(bool value) {}
    void LogResolutionInfo() const;

    // ---- The window of the desktop build. Phones have none.
    static constexpr int SW_HIDE = 0, SW_SHOWNORMAL = 1, SW_SHOWMINIMIZED = 2, SW_SHOWMAXIMIZED = 3, SW_SHOWNOACTIVATE = 4,
                         SW_SHOW = 5, SW_RESTORE = 9, SW_SHOWDEFAULT = 10;
    static constexpr int PROCESS_QUERY_INFORMATION = 1024, PROCESS_QUERY_LIMITED_INFORMATION = 4096;
    static constexpr int CUSTOM_PARAM_FORCE_SHOW_WINDOW = 10, CUSTOM_PARAM_FORCE_HIDE_WINDOW = 11;
    static constexpr int FORCED_SYSTEM_TRAY_MESSAGE = 33024;
    static constexpr int MOD_NONE = 0, MOD_ALT = 1, MOD_CONTROL = 2, MOD_CONTROL_ALT = 3, MOD_SHIFT = 4, MOD_ALT_SHIFT = 5,
                         MOD_CONTROL_SHIFT = 6;
    inline static std::vector<int> bossKeys;  // hide the window

    static int GetWindowCount() { return 0; }
    static std::string GetWindowTitle() { return {}; }
    static void SetWindowTitle(std::string_view title) {}
    static void UpdateWindowHandle(bool updateHandlesOfSameClass) {}
    static void ToggleWindow() {}
    static void HideWindow() {}
    static void ShowWindow() {}
    static void Activate() {}
    static void QuitAllProcesses() {}
    static void InformOtherProcessesToReregisterHotKey() {}
    static void OnSystemTrayClicked(int button, bool doubleClicked) {}
    static void EnableHotKey() {}
    static void DisableHotKey() {}
    static void OnPopupMenuSelected(int index);
    static void HotkeyTriggered(int id, int key, int mod) { ToggleWindow(); }
    static void SetBossKey(std::vector<int> keys);
    static void Uninit();

    static void Describe(TypeBuilder<WindowSizeManager>& t);

protected:
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void OnRectDimensionsChanged() override { TriggerWindowSizeChanged(); }
    void OnCanvasHierarchyChanged() override { TriggerWindowSizeChanged(); }  // of the same shape, only its scale changes

private:
    void OnCanvasChanged();

    uint32_t seenPlace = 0;  // the transform's version
};

}
