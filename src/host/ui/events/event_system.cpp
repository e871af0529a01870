/*
 * Turns touches, mouse and keys into calls of the handlers that components implement, once for
 * each frame and for the first enabled system. A pointer's record lasts from frame to frame; Find,
 * Hover, Press, Drag and Release work on it in turn and reach components through Send. A list of
 * gestures, shared by all systems, remembers who heard a press or drag begin, so that the end
 * reaches them even when they are disabled. EndGestures tells a component of such ends directly,
 * without Send.
 */
#include "host/ui/events/event_system.h"

#include "host/device/device_input.h"
#include "host/device/log.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"
#include "host/scene/gestures.h"
#include "host/scene/time.h"
#include "host/ui/debug_gui.h"
#include "host/ui/events/raycaster.h"

#include <algorithm>

namespace host
{

// ---- handlers

namespace
{

// A handler as a bit mask in the form of a component's hooks(), so that several can be joined and
// tested at once.
template <class H>
constexpr uint64_t HookOf = HandlersIn<H>(EventHandlers());

/// A press or drag that a component has been told of, and not yet of its end.
struct Gesture {
    Component* component;
    // Keeps the record alive for the waiting component even after the system has dropped the
    // pointer from its own list.
    Held<PointerEvent> event;
    uint64_t end;  // the handler that waits for it
};

/// Never destroyed: components end until the very end of the process.
std::vector<Gesture>& AllGestures()
{
    static auto& gestures = *new std::vector<Gesture>;
    return gestures;
}

struct Kind {
    uint64_t begin, step, end;
};
// A press has no step between its beginning and end. The 0 adds nothing to the masks below.
constexpr Kind Presses{HookOf<IPointerDown>, 0, HookOf<IPointerUp>};
constexpr Kind Drags{HookOf<IBeginDrag>, HookOf<IDrag>, HookOf<IEndDrag>};

/// Whether the component is to hear this. Who has heard a beginning waits for the end, also while it is disabled.
bool Expects(Component& component, uint64_t handler, PointerEvent& event)
{
    const bool isOn = component.IsActiveAndEnabled();
    const Kind& kind = handler & (Drags.begin | Drags.step | Drags.end) ? Drags : Presses;
    const uint64_t both = kind.begin | kind.end;
    // Handlers outside presses and drags depend on the component being enabled and nothing else.
    // So do those of a component that lacks the beginning or the end: one with OnDrag alone gets
    // its steps without an entry in the list.
    if (!(handler & (both | kind.step)) || (component.hooks() & both) != both) return isOn;

    std::vector<Gesture>& all = AllGestures();
    // The pointer's id is part of the match, so two fingers on one component are two gestures.
    const auto found = std::ranges::find_if(all, [&](const Gesture& gesture) {
        return gesture.component == &component && gesture.end == kind.end && gesture.event->pointerId == event.pointerId;
    });
    const bool isWaiting = found != all.end();
    // A step leaves the list as it is. A component enabled in the middle of a drag has heard no
    // beginning, and so gets no steps either.
    if (handler == kind.step) return isOn && isWaiting;
    // For an end, this makes a second one go unheard. For a beginning, it clears an old entry
    // before the new one is added, so they don't pile up.
    if (isWaiting) all.erase(found);
    if (handler == kind.end) return isWaiting;
    if (isOn) all.push_back({&component, &event, kind.end});
    return isOn;
}

}

// Marks the event as lost for this one call and then restores it: a loss that concerns one
// disabled component must not show to the next. An event already lost stays so.
void EventSystem::Tell(Component& component, Caller call, PointerEvent& event, bool isLost)
{
    const bool wasLost = std::exchange(event.isLost, event.isLost || isLost);
    Log::Guard([&] { call(component, event); });
    event.isLost = wasLost;
}

// Returns whether a component was told. An inactive object hears nothing here, not even an end it
// waits for; EndGestures brings that.
bool EventSystem::Send(GameObject* object, uint64_t handler, Caller call, PointerEvent& event)
{
    if (!object || !object->activeInHierarchy()) return false;
    bool handled = false;
    object->VisitHooked(handler, [&](Component& component) {
        if (!Expects(component, handler, event)) return;
        handled = true;
        // A disabled component gets this far just because it waits for an end, so it hears of it
        // as lost.
        Tell(component, call, event, !component.IsActiveAndEnabled());
    });
    return handled;
}

// Enters the component as if it had heard the drag begin, without calling OnBeginDrag. Expects
// then lets the steps and the end through to it.
void EventSystem::HandOnDrag(PointerEvent& event, Component& to)
{
    event.dragged = &to.gameObject();
    AllGestures().push_back({&to, &event, Drags.end});
}

void EventSystem::EndGestures(Component& component)
{
    std::vector<Gesture>& all = AllGestures();
    // Searches from the start again after each call, since a handler may add or remove entries.
    for (;;) {
        const auto found = std::ranges::find(all, &component, &Gesture::component);
        if (found == all.end()) return;
        const Gesture gesture = std::move(*found);
        all.erase(found);  // first: the handler may hide more
        const bool isDrag = gesture.end == Drags.end;
        PointerEvent& event = *gesture.event;
        // Calls Tell, not Send: the entry is already gone, so Expects would refuse the end, and an
        // inactive object would be passed over.
        Tell(component, isDrag ? &Handle<IEndDrag> : &Handle<IPointerUp>, event, true);
        // The finger neither clicks nor drops any more. If the object is shown again under it, a new drag begins.
        if (isDrag && event.dragged == &component.gameObject()) event.dragging = event.eligibleForClick = false;
    }
}

// Climbs from the object to its parents and returns the nearest active one with an enabled
// component for the handler, or null. Inactive objects are passed over, not the end of the search.
GameObject* EventSystem::FindHandler(GameObject* object, uint64_t handler)
{
    while (object) {
        bool handles = false;
        if (object->activeInHierarchy())
            object->VisitHooked(handler, [&](Component& component) { handles = handles || component.enabled(); });
        if (handles) return object;
        const Transform* parent = object->transform().parent();
        object = parent ? &parent->gameObject() : nullptr;
    }
    return nullptr;
}

// ---- life

std::vector<Ref<EventSystem>>& EventSystem::Enabled()
{
    static auto& systems = *new std::vector<Ref<EventSystem>>;
    return systems;
}

// The system enabled first stays in charge; another takes over when it is disabled.
Ref<EventSystem> EventSystem::current()
{
    return Enabled().empty() ? nullptr : Enabled().front();
}

void EventSystem::OnEnable()
{
    Enabled().push_back(this);
}

void EventSystem::OnDisable()
{
    std::erase(Enabled(), Ref<EventSystem>(this));
    for (const Held<PointerEvent>& pointer : std::vector(pointers)) {  // they stay known: what is held now is no press later
        ReleaseLost(*pointer);
        Hover(*pointer, nullptr);
    }
}

void EventSystem::Process()
{
    // A request that holds for one frame: it is cleared as it is read, and what is held is let go
    // before new input is looked at. The loop runs over a copy, as handlers may change the list.
    if (std::exchange(letsGo, false)) {
        for (const Held<PointerEvent>& event : std::vector(pointers)) ReleaseLost(*event);
    }
    ProcessTouches();
    if (DeviceInput::hasMouse()) ProcessMouse();
    if (sendNavigationEvents) ProcessKeys();
}

// ---- pointers

PointerEvent* EventSystem::FindPointer(int id) const
{
    for (const Held<PointerEvent>& pointer : pointers) {
        if (pointer->pointerId == id) return pointer.Get();
    }
    return nullptr;
}

// Finds the record or makes one on first use. The list holds handles, so the reference stays good
// when the list grows.
PointerEvent& EventSystem::Pointer(int id)
{
    if (PointerEvent* known = FindPointer(id)) return *known;
    PointerEvent& made = *pointers.emplace_back(Make<PointerEvent>());
    made.pointerId = id;
    return made;
}

void EventSystem::ProcessTouches()
{
    for (size_t i = 0; i < DeviceInput::touches().size(); ++i) {
        const Touch touch = DeviceInput::touches()[i];
        if (const Held<PointerEvent> lost = touch.phase == TouchPhase::Began ? FindPointer(touch.fingerId) : nullptr) {
            ReleaseLost(*lost);  // the last finger with this id never lifted
            Hover(*lost, nullptr);
            std::erase(pointers, lost);
        }
        // A touch begins when its id has no record, whatever its phase says. One that begins and
        // ends in the same frame gets both its press and its release in this pass.
        const bool begins = !FindPointer(touch.fingerId), ends = touch.phase >= TouchPhase::Ended;
        // The record of the finger lifted last is taken up again if its id returns, which keeps
        // the last pressed object, time and count for double taps.
        if (begins && lifted && lifted->pointerId == touch.fingerId) pointers.push_back(std::exchange(lifted, nullptr));
        const Held<PointerEvent> event = &Pointer(touch.fingerId);
        const auto reach = [&](Vector2 position) {
            event->position = position;
            Find(*event);
            Hover(*event, event->currentHit.gameObject.Get());
        };
        const bool moves = touch.delta != Vector2();
        const bool isRoll = ends && event->dragging && event->useDragThreshold;  // no step by which rows and cards choose
        // Presses where the finger landed, not where it is by now. A new touch at x 110 with a
        // delta of 10 is pressed at 100, then moved to 110, so Drag counts the 10 pixels.
        if (begins) reach(touch.position - touch.delta), Press(*event);
        if (!ends || (moves && !isRoll)) event->delta = touch.delta;
        // A resting finger is looked up again as well, since what lies under it may have moved or
        // gone.
        if (moves || !begins) reach(touch.position);
        if (moves && !isRoll) Drag(*event);
        if (!ends) continue;
        Release(*event);
        Hover(*event, nullptr);
        std::erase(pointers, event);
        lifted = event;
    }
}

// Each button has a record with its own id, so that presses of several can overlap. Hovering and
// scrolling go through the left button's record, and one search serves all three.
void EventSystem::ProcessMouse()
{
    constexpr int LeftButton = -1;
    const Held<PointerEvent> left = &Pointer(LeftButton);
    const Vector2 position = DeviceInput::mousePosition();
    left->delta = position - left->position;
    left->position = position;
    left->scrollDelta = DeviceInput::scrollDelta();
    Find(*left);
    const PointerHit hit = left->currentHit;             // handlers may change the record's
    const bool isFree = DeviceInput::touches().empty();  // else its left button is a finger
    if (isFree) Hover(*left, hit.gameObject.Get());
    for (const PointerButton button : {PointerButton::Left, PointerButton::Right, PointerButton::Middle}) {
        if (button == PointerButton::Left && !isFree) continue;
        const int number = static_cast<int>(button);
        const Held<PointerEvent> event = &Pointer(LeftButton - number);
        event->button = button;
        event->position = position, event->delta = left->delta, event->scrollDelta = left->scrollDelta;
        event->currentHit = hit, event->entered = left->entered;
        // A press and release within one frame still make a click in this order. Drag does nothing
        // in either frame: Press sets the delta to zero, and Release clears what is dragged.
        if (DeviceInput::mouseDown(number)) Press(*event);
        if (DeviceInput::mouseUp(number)) Release(*event);
        if (event->delta != Vector2()) Drag(*event);
    }
    if (left->scrollDelta.SquaredLength() > 0) SendUp<IScroll>(hit.gameObject.Get(), *left);
}

void EventSystem::Find(PointerEvent& event)
{
    Raycaster::RaycastAll(event, hits);
    // Pointers count y up from the bottom, debug windows down from the top: on a screen 1080 high,
    // y 1000 becomes 80.
    const Vector2 pixel{event.position.x, static_cast<float>(ScreenInfo::height) - event.position.y};
    if (DebugGui::WindowAt(pixel) != DebugGui::NoWindow) hits.clear();  // it lies over everything
    event.currentHit = hits.empty() ? PointerHit() : hits.front();
}

void EventSystem::Press(PointerEvent& event)
{
    GameObject* const over = event.currentHit.gameObject.Get();
    event.eligibleForClick = event.useDragThreshold = true;
    event.dragging = false;
    event.delta = {};
    event.pressPosition = event.position;
    event.pressHit = event.currentHit;
    // Pressing outside the selected object ends its selection. This comes before the handlers of
    // the press, so that they can select anew.
    if (FindHandler<ISelect>(over) != selected_) Select(nullptr);

    event.pressed = SendUp<IPointerDown>(over, event);
    // An object that handles clicks but no presses still counts as pressed, or Release would find
    // nothing to click.
    if (!event.pressed) event.pressed = FindHandler<IPointerClick>(over);
    constexpr float DoubleClick = 0.3f;
    // The time is measured from the last press, not the last release or the first of a row.
    // Presses of one object at 0, 0.2 and 0.4 seconds count 1, 2 and 3.
    const bool isNext = event.pressed && event.pressed == event.lastPressed && Time::unscaledTime - event.clickTime < DoubleClick;
    event.clickCount = isNext ? event.clickCount + 1 : 1;
    event.clickTime = Time::unscaledTime;
    event.rawPressed = over;
    event.dragged = FindHandler<IDrag>(over);
    // Told before Drag first reads useDragThreshold, so the handler can still turn it off.
    if (event.dragged) Send<IPotentialDrag>(event.dragged.Get(), event);
}

void EventSystem::Drag(PointerEvent& event)
{
    if (!event.dragged) return;
    if (!event.dragging) {
        const float threshold = static_cast<float>(dragThreshold);
        // Compares squares, which saves the root. With a threshold of 10, a move by (6, 8) gives
        // 100, which is not below 100, so the drag begins.
        const float moved = (event.position - event.pressPosition).SquaredLength();
        if (event.useDragThreshold && moved < threshold * threshold) return;
        Send<IBeginDrag>(event.dragged.Get(), event);
        // The handler may have hidden the object or handed the drag to another, so both are looked
        // at afresh.
        event.dragging = event.dragged && event.dragged->activeInHierarchy();
    }
    // A drag of something other than the pressed object, such as a list around a button, ends the
    // press and rules out the click. If both are the same object, a click can still follow on
    // release.
    if (event.pressed != event.dragged) {
        Send<IPointerUp>(event.pressed.Get(), event);
        event.eligibleForClick = false;
        event.pressed = event.rawPressed = nullptr;
    }
    Send<IDrag>(event.dragged.Get(), event);
}

void EventSystem::Release(PointerEvent& event)
{
    // A lost pointer is over nothing, so neither the click nor the drop below can happen.
    GameObject* const over = event.isLost ? nullptr : event.currentHit.gameObject.Get();
    Send<IPointerUp>(event.pressed.Get(), event);
    if (event.eligibleForClick && event.pressed && FindHandler<IPointerClick>(over) == event.pressed)
        Send<IPointerClick>(event.pressed.Get(), event);
    else if (event.dragged && event.dragging)
        SendUp<IDrop>(over, event);
    event.eligibleForClick = false;
    // Null if a drag took the press away, so the next press counts as the first again.
    event.lastPressed = event.pressed;
    event.pressed = event.rawPressed = nullptr;
    // Comes after the drop, whose handlers still find dragged and dragging set.
    if (event.dragged && event.dragging) Send<IEndDrag>(event.dragged.Get(), event);
    event.dragging = false;
    event.dragged = nullptr;
}

void EventSystem::ReleaseLost(PointerEvent& event)
{
    event.isLost = true;
    Release(event);
    event.isLost = false;
}

/// Tells those that the pointer leaves, from the inside out, then those that it reaches.
void EventSystem::Hover(PointerEvent& event, GameObject* over)
{
    // Nothing to do while the same object is under the pointer. For null, hovered must be empty
    // too, or objects still listed would miss their exit.
    if (event.entered.Get() == over && (over || event.hovered.empty())) return;
    const auto isAround = [over](const Ref<GameObject>& object) {
        return over && object && over->transform().IsChildOf(object->transform());
    };
    // The list runs from the outermost object to the innermost. Going from C to D, both in B,
    // takes C off the end, keeps B and adds D. Each is removed before its handler runs.
    while (!event.hovered.empty() && !isAround(event.hovered.back())) {
        const Ref<GameObject> left = event.hovered.back();
        event.hovered.pop_back();
        Send<IPointerExit>(left.Get(), event);
    }
    event.entered = over;
    const GameObject* const known = event.hovered.empty() ? nullptr : event.hovered.back().Get();
    const size_t first = event.hovered.size();
    for (GameObject* at = over; at && at != known;) {
        // Inserting at the same place puts each parent ahead of its child, which keeps the
        // outermost first.
        event.hovered.insert(event.hovered.begin() + static_cast<ptrdiff_t>(first), at);
        const Transform* parent = at->transform().parent();
        at = parent ? &parent->gameObject() : nullptr;
    }
    for (size_t i = event.hovered.size(); i-- > first;) {
        // A handler may call for something that shortens the list, so the index is checked again
        // each time.
        if (i < event.hovered.size()) Send<IPointerEnter>(event.hovered[i].Get(), event);
    }
}

bool EventSystem::IsPointerOverObject(int pointerId) const
{
    const PointerEvent* pointer = FindPointer(pointerId);
    return pointer && pointer->entered;
}

// ---- selection and keys

void EventSystem::Select(GameObject* object)
{
    // Calls made by OnSelect or OnDeselect handlers while a change is under way are ignored, which
    // prevents endless recursion.
    if (isSelecting || selected_.Get() == object) return;
    if (!selection) selection = Make<PointerEvent>();
    isSelecting = true;
    Send<IDeselect>(selected_.Get(), *selection);
    // Changes between the two calls: OnDeselect still finds the old object selected, OnSelect the
    // new one.
    selected_ = object;
    Send<ISelect>(object, *selection);
    isSelecting = false;
}

void EventSystem::ProcessKeys()
{
    // Select makes the selection record before it sets an object, so having one selected means the
    // record exists.
    if (!selected_) return;
    if (DeviceInput::keyDown(KeyCode::Return) || DeviceInput::keyDown(KeyCode::KeypadEnter))
        Send<ISubmit>(selected_.Get(), *selection);
    if (DeviceInput::keyDown(KeyCode::Escape)) Send<ICancel>(selected_.Get(), *selection);
}

// Its constructor runs during static initialization and hooks the system into the input stage. The
// current system is asked for in each frame, so nothing happens while none is enabled.
static const struct EventFrame {
    EventFrame()
    {
        constexpr int AfterKeyCallbacks = -70;
        FrameLoop::AddHook(FramePoint::Input, AfterKeyCallbacks, [] {
            if (const Ref<EventSystem> system = EventSystem::current()) system->Process();
        });
        Gestures::end = &EventSystem::EndGestures;
    }
} eventFrame;

// The strings are the names used outside C++ and differ from some members', so renaming a member
// must leave them alone. The selected object has no setter here; SetSelectedGameObject changes it
// through Select.
void EventSystem::Describe(TypeBuilder<EventSystem>& t)
{
    t.Name("Host.Events.EventSystem").Base<UiComponent>();
    t.Saved("pixelDragThreshold", &EventSystem::dragThreshold);
    t.Saved("sendNavigationEvents", &EventSystem::sendNavigationEvents);
    t.Field("onOffSimpleMode", &EventSystem::onOffSimpleMode);
    t.Property("current", &EventSystem::current, nullptr);
    t.Property("currentSelectedGameObject", &EventSystem::selected, nullptr);
    t.Method("SetSelectedGameObject", &EventSystem::Select);
    // The default of -1 is the id of the left mouse button, whose record also follows the
    // hovering.
    t.Method("IsPointerOverGameObject", &EventSystem::IsPointerOverObject, {Value::Of(-1)});
}

static const Registered<EventSystem> registered;

}
