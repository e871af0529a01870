#pragma once

#include "host/device/key_code.h"
#include "host/object/values.h"

#include <span>

namespace host
{

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Canceled };

/// A finger on the screen, in pixels from the bottom left. It stays listed for the frame in which it lifts.
struct Touch {
    int fingerId = 0;
    Vector2 position, delta;
    TouchPhase phase = TouchPhase::Began;
};

/// Fingers, mouse and keys as they are in this frame. The first finger also moves the mouse and presses its button 0.
class DeviceInput
{
public:
    static std::span<const Touch> touches();
    static Vector2 mousePosition();
    static bool mouse(int button), mouseDown(int button), mouseUp(int button);
    static bool key(KeyCode code), keyDown(KeyCode code), keyUp(KeyCode code);
    static bool anyKey(), anyKeyDown();  // of the keyboard
    inline static Vector3 acceleration;  // of the device; a test sets it
};

/// Plays the player's hands. What it is told happens at the next frame's input.
class InputDriver
{
public:
    static void TouchDown(int finger, Vector2 position);
    static void TouchMove(int finger, Vector2 by);
    static void TouchUp(int finger);
    static void MouseMove(Vector2 position);
    static void Mouse(int button, bool pressed);
    static void Key(KeyCode code, bool pressed);
    static void Reset();  // all let go, at once
};

}
