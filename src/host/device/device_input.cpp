/*
 * Gathers what fingers, mouse and keyboard do and shows it as a state that moves on once a frame.
 * The input methods of `InputDriver` queue closures in `pending`, and `BeginFrame`, a hook in the
 * frame loop, runs them in order against the one `State`. A closure that returns false stays
 * queued, and with it the later ones of the same finger, so quick movements spread over several
 * frames. `TellKeys` then passes key changes on to the callbacks, while the getters of
 * `DeviceInput` read the result. Queued input doesn't show until a frame runs.
 */
#include "host/device/device_input.h"

#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/debug_gui.h"
#include "host/ui/rect_math.h"

#include <functional>

namespace host
{

namespace
{

/// Those that are held, and what has changed in this frame.
template <class B>
struct Buttons {
    std::vector<B> held, down, up;

    void Set(B button, bool pressed)
    {
        // A repeated press or release changes nothing, so a key that repeats while it is held
        // gives a single `down`.
        if (Has(held, button) == pressed) return;
        if (pressed)
            held.push_back(button);
        else
            std::erase(held, button);
        (pressed ? down : up).push_back(button);
    }
    void BeginFrame() { down.clear(), up.clear(); }
    bool IsHeld(B button) const { return Has(held, button) || Has(down, button); }  // also one that was soon let go
    bool IsAnyHeld() const { return !held.empty() || !down.empty(); }
    static bool Has(const std::vector<B>& list, B button) { return std::find(list.begin(), list.end(), button) != list.end(); }
};

// These share the number range of fingers in `pending`, so a finger's id must be neither of them.
constexpr int Keyboard = -1, Leader = -2;  // in place of a finger; the mouse may be the one that leads

struct State {
    std::vector<Touch> touches;
    std::vector<int> down;  // fingers that are on the screen by now: `touches` may be frames behind
    int leader = 0;         // the one that moves the mouse: it came when no other was down
    Buttons<int> mouse;
    Buttons<KeyCode> keys;
    Vector2 mousePosition, mouseDelta;
    float scroll = 0;
    bool hasMouse = false;
    std::u16string typed;
    Gyro gyro;
    AccelerationEvent acceleration;
    /// What each finger has done. False: it waits, as this frame already shows something else of that finger.
    std::vector<std::pair<int, std::function<bool(State&)>>> pending;
};

State& Now()
{
    // Made on first use and not destroyed, so it can be used while other statics are still being
    // set up or torn down.
    static State& state = *new State;
    return state;
}

void BeginFrame()
{
    State& state = Now();
    state.mouse.BeginFrame(), state.keys.BeginFrame();
    state.scroll = 0;
    state.typed.clear();
    // Lifted fingers had their one frame in the list. They must go before the queue runs, or a
    // finger that comes down again would find its old entry and wait once more.
    std::erase_if(state.touches, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
    for (Touch& touch : state.touches) touch.phase = TouchPhase::Stationary, touch.delta = {};
    const Vector2 before = state.mousePosition;
    std::vector<int> waiting;  // for the next frame, each with all that it has done since
    // The queue is emptied before the loop because a change may add to it, as `Type` does with its
    // releases. Those land in the new queue and wait for the next frame.
    for (auto& [source, change] : std::exchange(state.pending, {})) {
        // Mouse changes count as the leading finger's, so they wait behind it and the order of
        // both is kept.
        const int finger = source == Leader ? state.leader : source;
        // Once one change of a finger waits, its later ones aren't even tried; otherwise a lift
        // could overtake the move before it.
        if (!std::ranges::count(waiting, finger) && change(state)) continue;
        waiting.push_back(finger);
        state.pending.emplace_back(source, std::move(change));
    }
    state.mouseDelta = state.mousePosition - before;
    // The time adds up over frames until a fixed step sets it to 0: two frames of 0.02 s without a
    // step make 0.04.
    state.acceleration = {DeviceInput::acceleration, state.acceleration.deltaTime + Time::unscaledDeltaTime};
}

// Kept apart from `State`, so that `InputDriver::Reset` doesn't drop them.
struct KeyCallbacks {
    Callback<void(int)> down, up;
};

KeyCallbacks& ForAllKeys()
{
    static KeyCallbacks& callbacks = *new KeyCallbacks;
    return callbacks;
}

void TellKeys()
{
    // A key that was pressed and released within one frame is in both lists, and is told as down
    // first.
    const KeyCallbacks& callbacks = ForAllKeys();
    for (const KeyCode key : DeviceInput::keysDown()) callbacks.down(static_cast<int>(key));
    for (const KeyCode key : DeviceInput::keysUp()) callbacks.up(static_cast<int>(key));
}

const struct InputFrame {
    InputFrame()
    {
        // `TellKeys` reads the lists that `BeginFrame` fills for this frame, so its place must
        // stay behind that one.
        constexpr int First = -100, AfterScreenChange = -80;
        FrameLoop::AddHook(FramePoint::Input, First, BeginFrame);
        FrameLoop::AddHook(FramePoint::Input, AfterScreenChange, TellKeys);
        FrameLoop::AddHook(FramePoint::FixedStep, First, [] { Now().acceleration.deltaTime = 0; });
    }
} frame;

/// Changes a finger that is down. However slow the frames are, a drag's press, moves and lift have a frame each. Only a tap may
/// share one, or quick ones would pile up, and so may the last pixels by which a finger rolls as it lifts.
bool ChangeTouch(State& state, int finger, TouchPhase phase, Vector2 by)
{
    constexpr float Tap = 10, Roll = 5;  // pixels
    const auto touch = std::ranges::find(state.touches, finger, &Touch::fingerId);
    // A change for a finger that is unknown or has already lifted counts as done. Answering false
    // would keep it in the queue and block what follows.
    if (touch == state.touches.end() || touch->phase >= TouchPhase::Ended) return true;
    const bool begins = touch->phase == TouchPhase::Began, moves = phase == TouchPhase::Moved;
    const Vector2 delta = touch->delta + by;
    const float way = touch->way + by.Length();
    // Decides whether this must wait. A press, then a move by 20: the touch has just begun and 20
    // is over the limit, so the move goes to the next frame, where `delta` starts at 0 again. The
    // lift then finds a delta of 20 and waits another frame. With a move by only 3, press, move
    // and lift share one frame. Moves after the first frame don't wait but add up.
    if ((begins || !moves) && delta.Length() >= (way < Tap ? Tap : Roll)) return false;
    // A small move in the frame of the press leaves the phase at `Began`, so that the press can
    // still be seen.
    if (!begins || !moves) touch->phase = phase;
    touch->delta = delta, touch->way = way;
    touch->position = touch->position + by;
    // Other fingers change their own entry alone; the mouse follows the leader.
    if (finger != state.leader) return true;
    state.mousePosition = touch->position;
    state.mouse.Set(0, phase < TouchPhase::Ended);
    return true;
}

}

std::span<const Touch> DeviceInput::touches()
{
    return Now().touches;
}

const Touch* DeviceInput::FindTouch(int fingerId)
{
    // The result points into the frame's list, so it must not be kept: the next `BeginFrame` may
    // move or remove the entry.
    const auto found = std::ranges::find(touches(), fingerId, &Touch::fingerId);
    return found != touches().end() ? &*found : nullptr;
}

Vector2 DeviceInput::mousePosition()
{
    return Now().mousePosition;
}

bool DeviceInput::hasMouse()
{
    return Now().hasMouse;
}

Vector2 DeviceInput::scrollDelta()
{
    return {0, Now().scroll};
}

bool DeviceInput::mouse(int button)
{
    return Now().mouse.IsHeld(button);
}

bool DeviceInput::mouseDown(int button)
{
    return Buttons<int>::Has(Now().mouse.down, button);
}

bool DeviceInput::mouseUp(int button)
{
    return Buttons<int>::Has(Now().mouse.up, button);
}

bool DeviceInput::key(KeyCode code)
{
    return Now().keys.IsHeld(code);
}

bool DeviceInput::keyDown(KeyCode code)
{
    return Buttons<KeyCode>::Has(Now().keys.down, code);
}

bool DeviceInput::keyUp(KeyCode code)
{
    return Buttons<KeyCode>::Has(Now().keys.up, code);
}

bool DeviceInput::anyKey()
{
    return Now().keys.IsAnyHeld();
}

bool DeviceInput::anyKeyDown()
{
    return !Now().keys.down.empty();
}

std::span<const KeyCode> DeviceInput::keysDown()
{
    return Now().keys.down;
}

std::span<const KeyCode> DeviceInput::keysUp()
{
    return Now().keys.up;
}

std::u16string_view DeviceInput::typed()
{
    return Now().typed;
}

void DeviceInput::SetKeyCallbacks(Callback<void(int)> down, Callback<void(int)> up)
{
    ForAllKeys() = {std::move(down), std::move(up)};
}

std::span<const AccelerationEvent> DeviceInput::accelerationEvents()
{
    const AccelerationEvent& measured = Now().acceleration;
    // A view of the one stored measurement, or an empty one when no time has passed since the last
    // fixed step.
    return {&measured, measured.deltaTime > 0 ? 1u : 0u};
}

Gyro& DeviceInput::gyro()
{
    return Now().gyro;
}

AxisId DeviceInput::FindAxis(std::string_view name)
{
    // The order must match `AxisId`, as the index becomes the value. An unknown name gives 6,
    // which is `None`, and `axis` answers 0 for it.
    static constexpr std::string_view names[] = {"Horizontal", "Vertical", "Mouse X", "Mouse Y", "Mouse ScrollWheel", "Scroll"};
    return static_cast<AxisId>(std::find(std::begin(names), std::end(names), name) - std::begin(names));
}

float DeviceInput::axis(AxisId axis)
{
    constexpr float MousePixel = 0.05f, Notch = 0.1f;  // what one of them counts
    const auto between = [](KeyCode low, KeyCode high, KeyCode lowArrow, KeyCode highArrow) {
        // Gives -1, 0 or 1. D together with the right arrow is still 1, and D with the left arrow
        // cancels out to 0.
        return static_cast<float>((key(high) || key(highArrow)) - (key(low) || key(lowArrow)));
    };
    switch (axis) {
        case AxisId::Horizontal: return between(KeyCode::A, KeyCode::D, KeyCode::Left, KeyCode::Right);
        case AxisId::Vertical: return between(KeyCode::S, KeyCode::W, KeyCode::Down, KeyCode::Up);
        // A mouse that moved by 40 pixels in this frame gives 2.
        case AxisId::MouseX: return Now().mouseDelta.x * MousePixel;
        case AxisId::MouseY: return Now().mouseDelta.y * MousePixel;
        case AxisId::MouseScrollWheel:
        case AxisId::Scroll: return Now().scroll * Notch;
        default: return 0;
    }
}

void DeviceInput::Describe(TypeBuilder<DeviceInput>& t)
{
    t.Name("Host.Input");
    t.Property("touchCount", [] { return static_cast<int>(touches().size()); }, nullptr);
    t.Property("mousePosition", &DeviceInput::mousePosition, nullptr);
    t.Property("mouseScrollDelta", &DeviceInput::scrollDelta, nullptr);
    t.Property("anyKey", &DeviceInput::anyKey, nullptr);
    t.Property("anyKeyDown", &DeviceInput::anyKeyDown, nullptr);
    t.Field<Access::Read>("acceleration", &DeviceInput::acceleration);
    // An index outside the list throws `std::out_of_range`; a negative one does so too, since it
    // turns into a huge `size_t`.
    t.Method("GetTouchFinger", [](int index) { return Now().touches.at(static_cast<size_t>(index)).fingerId; });
    t.Method("GetTouchPosition", [](int index) { return Now().touches.at(static_cast<size_t>(index)).position; });
    t.Method("GetTouchDelta", [](int index) { return Now().touches.at(static_cast<size_t>(index)).delta; });
    t.Method("GetTouchPhase", [](int index) { return static_cast<int>(Now().touches.at(static_cast<size_t>(index)).phase); });
    t.Method("GetMouseButton", &DeviceInput::mouse);
    t.Method("GetMouseButtonDown", &DeviceInput::mouseDown);
    t.Method("GetMouseButtonUp", &DeviceInput::mouseUp);
    t.Method("GetKey", &DeviceInput::key);
    t.Method("GetKeyDown", &DeviceInput::keyDown);
    t.Method("GetKeyUp", &DeviceInput::keyUp);
    t.Method("GetAxis", [](std::string_view name) { return axis(FindAxis(name)); });
}

/// Scripts run inside a frame, so they get only what runs none.
void InputDriver::Describe(TypeBuilder<InputDriver>& t)
{
    t.Name("Host.InputDriver");
    t.Method("TouchDown", &InputDriver::TouchDown);
    t.Method("TouchMove", &InputDriver::TouchMove);
    t.Method("TouchUp", &InputDriver::TouchUp);
    t.Method("MouseMove", &InputDriver::MouseMove);
    t.Method("Mouse", &InputDriver::Mouse);
    t.Method("Scroll", &InputDriver::Scroll);
    t.Method("Key", &InputDriver::Key);
    t.Method("Reset", &InputDriver::Reset);
    t.Method("CentreOf", &InputDriver::CentreOf);
}

static const Registered<DeviceInput, InputDriver> registered;

void InputDriver::TouchDown(int finger, Vector2 position)
{
    std::erase(Now().down, finger);  // nobody has told that it lifted
    // The leader changes only when no finger is down. If finger 0 leads and lifts while 1 stays,
    // neither 1 nor a new finger 2 takes over the mouse.
    if (Now().down.empty()) Now().leader = finger;
    Now().down.push_back(finger);
    Now().pending.emplace_back(finger, [=](State& state) {
        const auto known = std::ranges::find(state.touches, finger, &Touch::fingerId);
        const bool isKnown = known != state.touches.end();
        // The finger lifted in this frame, and that has to be seen first. If it is known but
        // hasn't lifted, its entry simply starts afresh.
        if (isKnown && known->phase >= TouchPhase::Ended) return false;
        (isKnown ? *known : state.touches.emplace_back()) = {finger, position, {}, 0, TouchPhase::Began};
        // `leader` changes as soon as the new finger is reported, so the queued lift of the old
        // one no longer releases the button. Releasing it here makes the new press count as one.
        if (finger == state.leader) state.mouse.Set(0, false);  // the last leader may still have to lift
        return ChangeTouch(state, finger, TouchPhase::Began, {});
    });
}

void InputDriver::TouchMove(int finger, Vector2 by)
{
    // An empty move would turn a resting finger from `Stationary` into `Moved`.
    if (by == Vector2()) return;
    Now().pending.emplace_back(finger, [=](State& state) { return ChangeTouch(state, finger, TouchPhase::Moved, by); });
}

void InputDriver::TouchUp(int finger)
{
    // `down` changes at once although the lift is queued, so that a `TouchDown` right after it can
    // choose its leader.
    std::erase(Now().down, finger);
    Now().pending.emplace_back(finger, [=](State& state) { return ChangeTouch(state, finger, TouchPhase::Ended, {}); });
}

void InputDriver::MouseMove(Vector2 position)
{
    Now().pending.emplace_back(Leader, [=](State& state) {
        state.mousePosition = position;
        // Notes that there is a real mouse and, with the same value, answers that the change is
        // done.
        return state.hasMouse = true;
    });
}

void InputDriver::Mouse(int button, bool pressed)
{
    Now().pending.emplace_back(Leader, [=](State& state) {
        // A press and its release may share a frame, but a press after a release waits. A double
        // click thus gives two frames with a press.
        if (pressed && Buttons<int>::Has(state.mouse.up, button)) return false;  // a frame has one press of it
        state.mouse.Set(button, pressed);
        return state.hasMouse = true;
    });
}

void InputDriver::Scroll(float notches)
{
    Now().pending.emplace_back(Leader, [=](State& state) {
        state.scroll += notches;
        return state.hasMouse = true;
    });
}

void InputDriver::Key(KeyCode code, bool pressed)
{
    // Keyboard changes don't wait: a quick press and release fall into one frame, where `IsHeld`
    // still answers true through `down`.
    Now().pending.emplace_back(Keyboard, [=](State& state) {
        state.keys.Set(code, pressed);
        if (pressed && code == KeyCode::Backspace) state.typed += u'\b';
        if (pressed && (code == KeyCode::Return || code == KeyCode::KeypadEnter)) state.typed += u'\n';
        return true;
    });
}

void InputDriver::Type(std::u16string_view text)
{
    // The text is copied, as the caller's may be gone by the time the frame runs.
    Now().pending.emplace_back(Keyboard, [text = std::u16string(text)](State& state) {
        state.typed += text;
        for (const char16_t c : text) {
            const KeyCode key = KeyOf(c);
            // Skips keys that are held, so a key that the user holds isn't released by typed text.
            // In a text with the same letter twice, its key is pressed once, while `typed` gets
            // both.
            if (key == KeyCode::None || Buttons<KeyCode>::Has(state.keys.held, key)) continue;
            // Sets the key directly, because `Key` would add a second \n for a Return whose
            // character is already in the text.
            state.keys.Set(key, true);
            Key(key, false);
        }
        return true;
    });
}

void InputDriver::Reset()
{
    // This also drops what is queued, and nothing is reported as released: `up` is empty
    // afterwards.
    Now() = {};
    DeviceInput::acceleration = {};
}

Vector2 InputDriver::CentreOf(const GameObject& object)
{
    const Canvas* canvas = Canvas::Above(object.transform());
    const RectTransform* rect = object.rectTransform();
    // The middle of the rectangle may lie away from the object's position, so that is used only
    // for objects without one.
    const Vector3 centre = rect ? rect->TransformPoint(rect->rect().center().WithZ()) : object.transform().position();
    return RectMath::WorldToScreen(centre, canvas ? canvas->eventCamera() : nullptr);
}

void InputDriver::Tap(Vector2 position)
{
    // With 0 frames the loop in `Drag` is skipped, and so is its division by `frames`.
    Drag(position, {}, 0);
}

void InputDriver::Drag(Vector2 from, Vector2 by, int frames)
{
    TouchDown(0, from);
    FrameLoop::Step(0.02f);
    // A drag by 100 pixels in 5 frames moves 20 in each, and runs 7 frames with those of press and
    // lift.
    for (int i = 0; i < frames; ++i) {
        TouchMove(0, by / static_cast<float>(frames));
        FrameLoop::Step(0.02f);
    }
    TouchUp(0);
    FrameLoop::Step(0.02f);
}

bool InputDriver::PressDebug(std::string_view label)
{
    DebugGui::Press(label);
    FrameLoop::Step(0.02f);
    return DebugGui::Press({});
}

}
