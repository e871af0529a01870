/*
 * Turns key presses into panel actions. Update walks a table of keys each frame and calls the
 * member function of each row that matches; the handlers below it are mostly short sequences of
 * calls that the panel's other methods also offer. They work on the panel's shared state: the open
 * cut scene, the timeline and the two display flags.
 */
#include "app/app_facade.h"
#include "app/lua_manager.h"
#include "host/device/device_input.h"
#include "host/device/screen_keyboard.h"
#include "tools/camera_tool/depth_of_field_handler.h"
#include "tools/camera_tool/pc_camera_tool_panel.h"
#include "tools/camera_tool/timeline/timeline_area_view.h"
#include "tools/camera_tool/utils.h"

namespace Draxen::PCCameraTool
{

void PCCameraToolPanel::Update()
{
    using enum KeyCode;
    using Panel = PCCameraToolPanel;
    constexpr auto pressed = &DeviceInput::keyDown, held = &DeviceInput::key, released = &DeviceInput::keyUp;
    constexpr bool Ctrl = true, Any = false;
    // Rows are tested independently and a match doesn't end the loop. A row without needsControl
    // ignores the control key, so Ctrl+F5 runs Play and then PlayFromStart. The rows with `held`
    // fire in each frame while the key is down, so the speed goes on changing by 1.5 a frame.
    static constexpr struct {
        bool needsControl;
        KeyCode key;
        bool (*when)(KeyCode);
        void (Panel::*action)();
        KeyCode otherKey = None;
    } hotKeys[] = {{Any, Insert, pressed, &Panel::ToggleMain},
                   {Any, Home, pressed, &Panel::ToggleSettings},
                   {Any, F5, pressed, &Panel::Play},
                   {Any, F6, pressed, &Panel::Stop},
                   {Ctrl, F5, pressed, &Panel::PlayFromStart},
                   {Ctrl, K, pressed, &Panel::OnKeyCurTimeClick},
                   {Ctrl, F2, pressed, &Panel::HideAll},
                   {Ctrl, F1, pressed, &Panel::RestoreAll},
                   {Ctrl, S, pressed, &Panel::QuickSave},
                   {Ctrl, Plus, held, &Panel::SpeedUp, KeypadPlus},
                   {Ctrl, Minus, held, &Panel::SlowDown, KeypadMinus},
                   {Any, F7, pressed, &Panel::TogglePath},
                   {Any, F8, pressed, &Panel::ToggleCircleOfConfusion},
                   {Any, F12, released, &Panel::OpenOtherWindow}};

    if (ScreenKeyboard::isVisible) return;  // the keys are for a text
    for (const auto& [needsControl, key, when, action, otherKey] : hotKeys) {
        if (needsControl && !IsControlHeld()) continue;
        // The check for None keeps rows without a second key from asking the device about it.
        if (when(key) || (otherKey != None && when(otherKey))) (this->*action)();
    }
}

void PCCameraToolPanel::ToggleMain()
{
    ShowMainPanel();
    HideSettingPanel();
}

void PCCameraToolPanel::ToggleSettings()
{
    HideMianPanel();
    ShowSettingPanel();
}

void PCCameraToolPanel::HideAll()
{
    HideMianPanel();
    HideSettingPanel();
    // Forced before the call, so that the handler starts from the same value whatever was shown
    // before. RestoreAll does the same with the opposite value.
    showFlag = true;
    OnShowHIdeUIClick();
}

void PCCameraToolPanel::RestoreAll()
{
    ToggleMain();
    showFlag = false;
    OnShowHIdeUIClick();
}

void PCCameraToolPanel::PlayFromStart()
{
    // Rewinding comes first, so that Play starts with the timeline already at zero.
    timelineAreaView->SetCurTime(0);
    Play();
}

void PCCameraToolPanel::QuickSave()
{
    // Only a scene that has a name can be written at once; with no scene or no name the key acts
    // like the save button.
    if (cutScene_ && !cutScene_->Name.empty())
        Utils::SaveCutScene(cutScene_.Get());
    else
        OnSaveClick();
}

void PCCameraToolPanel::TogglePath()
{
    if (cutScene_) Utils::ShowOrHidePath(cutScene_.Get(), cutScene_->samplingType);
}

void PCCameraToolPanel::ToggleCircleOfConfusion()
{
    depthOfFieldCoCMode = !depthOfFieldCoCMode;
    DepthOfFieldHandler::ApplyDofDebug(depthOfFieldCoCMode);
}

void PCCameraToolPanel::OpenOtherWindow()
{
    AppFacade::luaManager->DoString("dz.global.ui:open(17004)");
}

}
