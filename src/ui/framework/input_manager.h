#pragma once

#include "app/base_manager.h"
#include "core/containers/requests.h"
#include "host/maths/values.h"
#include "host/object/event.h"

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::Manager
{

/// Relays the gestures of the scripts' touch panels to the cameras, and hot keys to the main player.
class InputManager : public DZ::Core::BaseManager
{
public:
    using KeyArray = LuaCSMemory::LuaJitArrAccess;  // the number of pairs, then each action with its key

    static constexpr int HK_MOVE_FORWARD = 1, HK_MOVE_BACK = 2, HK_MOVE_LEFT = 3, HK_MOVE_RIGHT = 4;
    static constexpr int HK_HIDE_WINDOW = 30;
    static constexpr int HK_CAMERA_ZOOM_IN = 119, HK_CAMERA_ZOOM_OUT = 120;
    static constexpr int HK_MOVE_FLY_UP = 143, HK_MOVE_FLY_DOWN = 144;

    void Init() override;

    // ---- Gestures; deltas are pixels
    Event<> eventInGameCameraDragStart, eventInGameCameraDragEnd, eventInGameShake;
    Event<Vector2> eventInGameCameraDrag, eventInGameAvaterDrag;
    Event<Vector2> eventInGamePhotographYDrag, eventInGamePhotographRightZDrag, eventInGamePhotographLeftZDrag;
    Event<float> eventInGameCameraZoom;
    Event<Vector3, float> eventInGameCameraSetPosition;

    void InGameCameraDragStart(Component* pan) { eventInGameCameraDragStart.Raise(); }
    void InGameCameraDrag(Vector2 delta) { eventInGameCameraDrag.Raise(delta); }
    void InGameCameraDragEnd() { eventInGameCameraDragEnd.Raise(); }
    void InGameAvaterDrag(Vector2 delta) { eventInGameAvaterDrag.Raise(delta); }
    void InGamePhotographYDrag(Vector2 delta) { eventInGamePhotographYDrag.Raise(delta); }
    void InGamePhotographRightZDrag(Vector2 delta) { eventInGamePhotographRightZDrag.Raise(delta); }
    void InGamePhotographLeftZDrag(Vector2 delta) { eventInGamePhotographLeftZDrag.Raise(delta); }
    void InGameCameraZoom(float delta) { eventInGameCameraZoom.Raise(delta); }
    void InGameCameraSetPosition(Vector3 angle, float distance) { eventInGameCameraSetPosition.Raise(angle, distance); }
    void InGameShake() { eventInGameShake.Raise(); }

    // ---- Fingers and cursor
    bool CheckMobilePressing(int fingerId) const;
    Vector2 GetInputPosition(int fingerId) const;  // the mouse's without any touch; zero for a finger that is gone
    void SaveCursorPos() {}                        // phones have no cursor
    void RestoreCursorPos() {}
    void SetEnableCustomCursor(bool enable);
    void Vibrate();

    // ---- Keys
    bool enableHotKey() const { return hotKeys.value(); }  // panel keys work without it
    void RestHotKeys(const Ref<Referable>& asker, bool rest);

    void UpdateMoveKeys(const KeyArray& arr) { ConvertLuaKey(arr, moveKeysMap); }
    void UpdateDownKeys(const KeyArray& arr) { ConvertLuaKey(arr, downKeysMap); }
    void UpdatePanelDownKeys(const KeyArray& arr) { ConvertLuaKey(arr, panelKeysMap), ++panelKeysUpdates; }
    void CancelPanelDownKeys();
    void ProcessMoveKey(float& horizontalAxis, float& verticalAxis, float& flyAxis, float& divingAxis);
    void OnKeyDown(int keyCode);
    void OnKeyUp(int keyCode);

    static void Describe(TypeBuilder<InputManager>& t);

private:
    struct HotKey {
        int key, action;
    };
    using KeyMap = std::vector<HotKey>;  // in the order of adding

    static void ConvertLuaKey(const KeyArray& keyArr, KeyMap& map);
    static HotKey* Find(KeyMap& map, int key);

    KeyMap downKeysMap, moveKeysMap, panelKeysMap;
    int panelKeysUpdates = 0;
    Requests<bool> hotKeys{true};
};

}
