/*
 * Turns key codes into actions by three lists that the scripts fill: hot keys, panel keys and move
 * keys. Presses and releases arrive through the callbacks set in Init and go on to the main
 * player, while move keys are polled through ProcessMoveKey. Hot keys can be put to rest by
 * request, which leaves panel and move keys working. The same class answers where a finger or the
 * mouse is and raises the camera events that other code listens to.
 */
#include "ui/framework/input_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/game_log.h"
#include "entities/player/entity_main_player.h"
#include "host/assets/builtin_content.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/textures/texture.h"
#include "platform/device/sdk_device_info.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_state.h"

namespace Draxen::Manager
{

// Without this no hot key or panel key arrives; the move keys do not depend on it.
void InputManager::Init()
{
    DeviceInput::SetKeyCallbacks(Call(this, &InputManager::OnKeyDown), Call(this, &InputManager::OnKeyUp));
}

// ---- fingers and cursor

bool InputManager::CheckMobilePressing(int fingerId) const
{
    return DeviceInput::FindTouch(fingerId) != nullptr;
}

Vector2 InputManager::GetInputPosition(int fingerId) const
{
    if (DeviceInput::touches().empty()) return DeviceInput::mousePosition();
    const Touch* touch = DeviceInput::FindTouch(fingerId);
    if (!touch) return Vector2::Zero;
    const bool begins = touch->phase == TouchPhase::Began;
    // A touch that begins at (110, 50) with a delta of (10, 0) counts as (100, 50).
    return begins ? touch->position - touch->delta : touch->position;  // a press counts where it was put down
}

void InputManager::SetEnableCustomCursor(bool enable)
{
    // Does nothing on other devices; switching off clears the cursor texture.
    if (SDK::SdkDeviceInfo::IsIpaInMac())
        ScreenInfo::cursor = enable ? BuiltinContent::Load<Texture>("Textures/cursor") : nullptr;
}

void InputManager::Vibrate()
{
    DeviceInput::Vibrate();
}

// ---- keys

InputManager::HotKey* InputManager::Find(KeyMap& map, int key)
{
    // The pointer holds until the list next changes, and an action can change it, so callers
    // search afresh for each event.
    const auto found = std::ranges::find(map, key, &HotKey::key);
    return found == map.end() ? nullptr : &*found;
}

// Replaces the whole list. The array counts from 1: the values 2, 1, 87, 3, 65 mean two pairs,
// action 1 on key 87 and action 3 on key 65.
void InputManager::ConvertLuaKey(const KeyArray& keyArr, KeyMap& map)
{
    map.clear();
    for (int pair = 0, count = keyArr.GetInt(1); pair < count; ++pair) {
        const int action = keyArr.GetInt(2 + 2 * pair), key = keyArr.GetInt(3 + 2 * pair);
        // For a key given twice the later action wins but keeps the earlier place in the list. The
        // exchange inside the log call is what stores it, so the call can't be dropped without
        // moving that step.
        if (HotKey* known = Find(map, key))
            GameLog::Error("vantorel, dupplicate hotkey : {0}  {1} : {2}", key, std::exchange(known->action, action), action);
        else
            map.push_back({key, action});
    }
}

void InputManager::CancelPanelDownKeys()
{
    panelKeysMap.clear();
    // The player's callbacks go together with the list, so that nothing of the closed panel stays
    // reachable through them.
    if (const auto me = AppFacade::me()) me->actionPanelKeyDown = me->actionPanelKeyUp = nullptr;
}

void InputManager::RestHotKeys(const Ref<Referable>& asker, bool rest)
{
    // A rest lasts until the same asker calls again with rest false.
    rest ? hotKeys.Ask(asker, false) : hotKeys.Withdraw(asker);
}

void InputManager::OnKeyDown(int keyCode)
{
    // Taken before the hot key runs, because its action may call UpdatePanelDownKeys. If the count
    // goes from 4 to 5 meanwhile, this press ends there and does not reach the new panel's keys.
    const int updates = panelKeysUpdates;
    if (const HotKey* hotKey = Find(downKeysMap, keyCode); hotKey && enableHotKey() && AppFacade::me())
        AppFacade::me()->actionKeyDown(hotKey->action);
    if (panelKeysUpdates != updates) return;  // the hot key has opened a panel, which may close by the same one
    // Panel keys do not ask enableHotKey, so they work while hot keys rest.
    if (const HotKey* hotKey = Find(panelKeysMap, keyCode); hotKey && AppFacade::me())
        AppFacade::me()->actionPanelKeyDown(hotKey->action);
}

// Only panel keys hear of releases. The release of a key that has just opened a panel does arrive
// here if the panel lists the same key, although its press was held back.
void InputManager::OnKeyUp(int keyCode)
{
    if (const HotKey* hotKey = Find(panelKeysMap, keyCode); hotKey && AppFacade::me())
        AppFacade::me()->actionPanelKeyUp(hotKey->action);
}

// To be polled: the axes start from zero at each call and show the keys held at that moment.
// Opposite keys do not cancel out; the one later in the list wins, so with forward listed before
// back, holding both gives -1.
void InputManager::ProcessMoveKey(float& horizontalAxis, float& verticalAxis, float& flyAxis, float& divingAxis)
{
    horizontalAxis = verticalAxis = flyAxis = divingAxis = 0;
    if (!DeviceInput::anyKey()) return;
    // Zooming raises an event whose listeners may replace the list, so the loop goes by index and
    // copies each entry instead of holding on to an iterator.
    for (size_t i = 0; i < moveKeysMap.size(); ++i) {
        const auto [key, action] = moveKeysMap[i];
        if (!DeviceInput::key(static_cast<KeyCode>(key))) continue;
        switch (action) {
            case HK_MOVE_FORWARD: verticalAxis = 1; break;
            case HK_MOVE_BACK: verticalAxis = -1; break;
            case HK_MOVE_LEFT: horizontalAxis = -1; break;
            case HK_MOVE_RIGHT: horizontalAxis = 1; break;
            // Raised again at each call while the key is held, with the camera's minimum distance
            // as the step; negative zooms in.
            case HK_CAMERA_ZOOM_IN: InGameCameraZoom(-AppFacade::cameraManager->GetMinDistance()); break;
            case HK_CAMERA_ZOOM_OUT: InGameCameraZoom(AppFacade::cameraManager->GetMinDistance()); break;
            // Both axes get the same value, so one pair of keys serves flying and diving.
            case HK_MOVE_FLY_UP: flyAxis = divingAxis = 1; break;
            case HK_MOVE_FLY_DOWN: flyAxis = divingAxis = -1; break;
        }
    }
}

void InputManager::Describe(TypeBuilder<InputManager>& t)
{
    t.Name("Draxen.Manager.InputManager").Base<DZ::Core::BaseManager>();
    t.Constant("HK_MOVE_FORWARD", HK_MOVE_FORWARD);
    t.Constant("HK_MOVE_BACK", HK_MOVE_BACK);
    t.Constant("HK_MOVE_LEFT", HK_MOVE_LEFT);
    t.Constant("HK_MOVE_RIGHT", HK_MOVE_RIGHT);
    t.Constant("HK_HIDE_WINDOW", HK_HIDE_WINDOW);
    t.Constant("HK_CAMERA_ZOOM_IN", HK_CAMERA_ZOOM_IN);
    t.Constant("HK_CAMERA_ZOOM_OUT", HK_CAMERA_ZOOM_OUT);
    t.Constant("HK_MOVE_FLY_UP", HK_MOVE_FLY_UP);
    t.Constant("HK_MOVE_FLY_DOWN", HK_MOVE_FLY_DOWN);
    t.Event("eventInGameCameraDragStart", &InputManager::eventInGameCameraDragStart);
    t.Event("eventInGameCameraDrag", &InputManager::eventInGameCameraDrag);
    t.Event("eventInGameCameraDragEnd", &InputManager::eventInGameCameraDragEnd);
    t.Event("eventInGameAvaterDrag", &InputManager::eventInGameAvaterDrag);
    t.Event("eventInGamePhotographYDrag", &InputManager::eventInGamePhotographYDrag);
    t.Event("eventInGamePhotographRightZDrag", &InputManager::eventInGamePhotographRightZDrag);
    t.Event("eventInGamePhotographLeftZDrag", &InputManager::eventInGamePhotographLeftZDrag);
    t.Event("eventInGameCameraZoom", &InputManager::eventInGameCameraZoom);
    t.Event("eventInGameCameraSetPosition", &InputManager::eventInGameCameraSetPosition);
    t.Event("eventInGameShake", &InputManager::eventInGameShake);
    t.Method("InGameCameraDragStart", &InputManager::InGameCameraDragStart, {Value()});
    t.Method("InGameCameraDrag", &InputManager::InGameCameraDrag);
    t.Method("InGameCameraDragEnd", &InputManager::InGameCameraDragEnd);
    t.Method("InGameAvaterDrag", &InputManager::InGameAvaterDrag);
    t.Method("InGamePhotographYDrag", &InputManager::InGamePhotographYDrag);
    t.Method("InGamePhotographRightZDrag", &InputManager::InGamePhotographRightZDrag);
    t.Method("InGamePhotographLeftZDrag", &InputManager::InGamePhotographLeftZDrag);
    t.Method("InGameCameraZoom", &InputManager::InGameCameraZoom);
    t.Method("InGameCameraSetPosition", &InputManager::InGameCameraSetPosition);
    t.Method("InGameShake", &InputManager::InGameShake);
    // Writing from a script asks or withdraws in the name of the current Lua state, so it must be
    // set back from that same state.
    t.Property("enableHotKey", &InputManager::enableHotKey,
               [](InputManager& input, bool enable) { input.RestHotKeys(LuaState::current(), !enable); });
    t.Method("CheckMobilePressing", &InputManager::CheckMobilePressing);
    t.Method("GetInputPosition", &InputManager::GetInputPosition);
    t.Method("SaveCursorPos", &InputManager::SaveCursorPos);
    t.Method("RestoreCursorPos", &InputManager::RestoreCursorPos);
    t.Method("SetEnableCustomCursor", &InputManager::SetEnableCustomCursor);
    t.Method("Vibrate", &InputManager::Vibrate);
    t.Method("UpdateMoveKeys", &InputManager::UpdateMoveKeys);
    t.Method("UpdateDownKeys", &InputManager::UpdateDownKeys);
    t.Method("UpdatePanelDownKeys", &InputManager::UpdatePanelDownKeys);
    t.Method("CancelPanelDownKeys", &InputManager::CancelPanelDownKeys);
    t.Method("ProcessMoveKey", &InputManager::ProcessMoveKey);
}

static const Registered<InputManager> registered;

}
