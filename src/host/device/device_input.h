#pragma once

#include "host/device/key_code.h"
#include "host/maths/values.h"
#include "host/object/callback.h"

#include <span>
#include <string_view>

namespace host
{

class GameObject;
template <class T>
class TypeBuilder;

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Canceled };

/// A finger on the screen, in pixels from the bottom left. It stays listed for the frame in which it lifts.
struct Touch {
    int fingerId = 0;
    Vector2 position, delta;
    float way = 0;  // since it was put down
    TouchPhase phase = TouchPhase::Began;
};

/// What the accelerometer has measured over some seconds, in units of gravity.
struct AccelerationEvent {
    Vector3 acceleration;
    float deltaTime = 0;
};

/// Movements under a name: 0 at rest.
enum class AxisId : uint8_t { Horizontal, Vertical, MouseX, MouseY, MouseScrollWheel, Scroll, None };

/// How the device is held. A device without the sensor answers as if it lay still.
struct Gyro {
    bool enabled = false;
    Quaternion attitude;
};

/// Fingers, mouse, keys and sensors as they are in this frame. The first finger also moves the mouse and presses its button 0.
class DeviceInput
{
public:
    static std::span<const Touch> touches();
    static const Touch* FindTouch(int fingerId);  // null when it isn't on the screen
    static bool hasMouse();                       // a real one
    static Vector2 mousePosition();
    static Vector2 scrollDelta();  // notches of the wheel; 1 is away from the user
    static bool mouse(int button), mouseDown(int button), mouseUp(int button);

    static bool key(KeyCode code), keyDown(KeyCode code), keyUp(KeyCode code);
    static bool anyKey(), anyKeyDown();  // of the keyboard
    static std::span<const KeyCode> keysDown(), keysUp();
    static std::u16string_view typed();  // with a \b for each Backspace and a \n for each Return
    /// For the whole process, before anyone else hears of a key. They get its number.
    static void SetKeyCallbacks(Callback<void(int)> down, Callback<void(int)> up);

    static AxisId FindAxis(std::string_view name);
    static float axis(AxisId axis);

    inline static Vector3 acceleration;                              // in units of gravity
    static std::span<const AccelerationEvent> accelerationEvents();  // since the last fixed step
    static Gyro& gyro();

    static void Vibrate() { ++vibrations; }
    inline static int vibrations = 0;  // recorded

    static void Describe(TypeBuilder<DeviceInput>& t);
};

/// Tells `DeviceInput` what fingers, mouse and keys do: real ones, and those of scripts and tests. It counts from the next frame,
/// and a drag's press, moves and lift one after the other.
class InputDriver
{
public:
    static void TouchDown(int finger, Vector2 position);
    static void TouchMove(int finger, Vector2 by);
    static void TouchUp(int finger);
    static void MouseMove(Vector2 position);
    static void Mouse(int button, bool pressed);
    static void Scroll(float notches);
    static void Key(KeyCode code, bool pressed);
    static void Type(std::u16string_view text);  // presses the keys of its characters, for one frame
    static void Reset();                         // all let go, at once

    static Vector2 CentreOf(const GameObject& object);  // on the screen
    // For tests: these run the frames that it takes.
    static void Tap(Vector2 position);
    static void Tap(const GameObject& object) { Tap(CentreOf(object)); }
    static void Drag(Vector2 from, Vector2 by, int frames = 5);
    static bool PressDebug(std::string_view label);  // an element of the debug windows; false when there is none

    static void Describe(TypeBuilder<InputDriver>& t);
};

}
