#include "host/device/device_input.h"

#include "host/scene/frame_loop.h"

#include <functional>
#include <set>

namespace host
{

namespace
{

struct Buttons {
    std::set<int> held, down, up;

    void Set(int button, bool pressed)
    {
        if (pressed ? held.insert(button).second : held.erase(button) > 0) (pressed ? down : up).insert(button);
    }
    void BeginFrame() { down.clear(), up.clear(); }
};

struct State {
    std::vector<Touch> touches;
    Buttons mouse, keys;
    Vector2 mousePosition;
    std::vector<std::function<void(State&)>> pending;
};

State& Now()
{
    static State& state = *new State;
    return state;
}

void BeginFrame()
{
    State& state = Now();
    state.mouse.BeginFrame(), state.keys.BeginFrame();
    std::erase_if(state.touches, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
    for (Touch& touch : state.touches) touch.phase = TouchPhase::Stationary, touch.delta = {};
    for (const auto& change : std::exchange(state.pending, {})) change(state);
}

void AtNextInput(std::function<void(State&)> change)
{
    static const int hook = FrameLoop::AddHook(FramePoint::Input, -100, BeginFrame);
    static_cast<void>(hook);
    Now().pending.push_back(std::move(change));
}

/// Changes a finger that is down. The first one takes the mouse with it.
void Change(State& state, int finger, TouchPhase phase, Vector2 by)
{
    const auto touch = std::find_if(state.touches.begin(), state.touches.end(), [&](auto& t) { return t.fingerId == finger; });
    if (touch == state.touches.end()) return;
    touch->phase = phase;
    touch->delta = touch->delta + by;
    touch->position = touch->position + by;
    if (touch != state.touches.begin()) return;
    state.mousePosition = touch->position;
    state.mouse.Set(0, phase < TouchPhase::Ended);
}

}

std::span<const Touch> DeviceInput::touches()
{
    return Now().touches;
}

Vector2 DeviceInput::mousePosition()
{
    return Now().mousePosition;
}

bool DeviceInput::mouse(int button)
{
    return Now().mouse.held.contains(button);
}

bool DeviceInput::mouseDown(int button)
{
    return Now().mouse.down.contains(button);
}

bool DeviceInput::mouseUp(int button)
{
    return Now().mouse.up.contains(button);
}

bool DeviceInput::key(KeyCode code)
{
    return Now().keys.held.contains(static_cast<int>(code));
}

bool DeviceInput::keyDown(KeyCode code)
{
    return Now().keys.down.contains(static_cast<int>(code));
}

bool DeviceInput::keyUp(KeyCode code)
{
    return Now().keys.up.contains(static_cast<int>(code));
}

bool DeviceInput::anyKey()
{
    return !Now().keys.held.empty();
}

bool DeviceInput::anyKeyDown()
{
    return !Now().keys.down.empty();
}

void InputDriver::TouchDown(int finger, Vector2 position)
{
    AtNextInput([=](State& state) {
        state.touches.push_back({finger, position, {}, TouchPhase::Began});
        Change(state, finger, TouchPhase::Began, {});
    });
}

void InputDriver::TouchMove(int finger, Vector2 by)
{
    AtNextInput([=](State& state) { Change(state, finger, TouchPhase::Moved, by); });
}

void InputDriver::TouchUp(int finger)
{
    AtNextInput([=](State& state) { Change(state, finger, TouchPhase::Ended, {}); });
}

void InputDriver::MouseMove(Vector2 position)
{
    AtNextInput([=](State& state) { state.mousePosition = position; });
}

void InputDriver::Mouse(int button, bool pressed)
{
    AtNextInput([=](State& state) { state.mouse.Set(button, pressed); });
}

void InputDriver::Key(KeyCode code, bool pressed)
{
    AtNextInput([=](State& state) { state.keys.Set(static_cast<int>(code), pressed); });
}

void InputDriver::Reset()
{
    Now() = {};
}

}
