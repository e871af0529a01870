#pragma once

#include "host/scene/game_object.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/ui_component.h"

namespace host
{

/// Finds out what pointers are over, and tells the handlers in the order of a press, a drag and a release. Who has been told of
/// the beginning of a press or drag is told once of its end: when the finger lifts, or before, when the object is hidden.
class EventSystem : public UiComponent
{
public:
    int dragThreshold = 10;  // pixels
    bool sendNavigationEvents = true;

    static Ref<EventSystem> current();           // the first enabled one: only that one works
    inline static bool onOffSimpleMode = false;  // a cheaper search for what is hit; here it finds the same

    void Select(GameObject* object);  // none: nothing is selected
    Ref<GameObject> selected() const { return selected_; }
    bool IsPointerOverObject(int pointerId = -1) const;
    /// All fingers and buttons count as lost. The next input begins with it.
    void LetGo() { letsGo = true; }

    /// Tells the enabled components of that object only. False when there is none.
    template <class H>
    static bool Send(GameObject* object, PointerEvent& event);
    /// Tells the nearest handler from there upwards, and returns its object.
    template <class H>
    static Ref<GameObject> SendUp(GameObject* object, PointerEvent& event);
    /// The rest of a drag goes to this component, which has taken part from the beginning.
    static void HandOnDrag(PointerEvent& event, Component& to);
    /// `H` may be any interface.
    template <class H>
    static Ref<GameObject> FindHandler(GameObject* object);

    static void Describe(TypeBuilder<EventSystem>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct EventFrame;
    using Caller = void (*)(Component& component, PointerEvent& event);

    template <class H>
    static void Handle(Component& component, PointerEvent& event);
    static void Tell(Component& component, Caller call, PointerEvent& event, bool isLost);
    static bool Send(GameObject* object, uint64_t handler, Caller call, PointerEvent& event);
    static GameObject* FindHandler(GameObject* object, uint64_t handler);
    static void EndGestures(Component& component);
    static std::vector<Ref<EventSystem>>& Enabled();

    void Process();
    void ProcessTouches();
    void ProcessMouse();
    void ProcessKeys();
    PointerEvent* FindPointer(int id) const;
    PointerEvent& Pointer(int id);
    void Find(PointerEvent& event);
    void Press(PointerEvent& event);
    void Drag(PointerEvent& event);
    void Release(PointerEvent& event);
    void ReleaseLost(PointerEvent& event);
    static void Hover(PointerEvent& event, GameObject* over);

    std::vector<Held<PointerEvent>> pointers;
    Held<PointerEvent> lifted;  // of the last finger: its next tap may be a double click
    std::vector<PointerHit> hits;
    Held<PointerEvent> selection;  // comes with events that no pointer causes
    Ref<GameObject> selected_;
    bool isSelecting = false, letsGo = false;
};

template <class H>
void EventSystem::Handle(Component& component, PointerEvent& event)
{
    (dynamic_cast<H&>(component).*H::handlerFunction)(event);
}

template <class H>
bool EventSystem::Send(GameObject* object, PointerEvent& event)
{
    return Send(object, HandlersIn<H>(EventHandlers()), &Handle<H>, event);
}

template <class H>
Ref<GameObject> EventSystem::SendUp(GameObject* object, PointerEvent& event)
{
    const Ref<GameObject> handler = FindHandler<H>(object);
    if (handler) Send<H>(handler.Get(), event);
    return handler;
}

template <class H>
Ref<GameObject> EventSystem::FindHandler(GameObject* object)
{
    if constexpr (HandlersIn<H>(EventHandlers()) != 0) return FindHandler(object, HandlersIn<H>(EventHandlers()));
    const Ref<Component> handler = object ? object->InParents<H>().template As<Component>() : nullptr;
    return handler ? &handler->gameObject() : nullptr;
}

}
