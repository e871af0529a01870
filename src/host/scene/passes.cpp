/*
 * Calls the update functions of components from one list for each pass. A component remembers its
 * place in each list, so leaving just turns that place into a hole and doesn't shift a loop under
 * way; `Close` packs the list and renumbers the places afterwards. A run calls the outstanding
 * `Start` functions before its own.
 */
#include "host/scene/passes.h"

#include "host/device/log.h"

namespace host
{

static constexpr uint64_t hookOf[] = {Hooks::Start, Hooks::FixedUpdate, Hooks::Update, Hooks::LateUpdate, Hooks::OnGui};

void Passes::Join(Component& component)
{
    // There is one place for each list, so a component that is already in them must `Leave` before
    // it joins again.
    for (int pass = component.isStarted ? FixedUpdate : Start; pass <= Gui; ++pass) {
        if (!(component.hooks_ & hookOf[pass])) continue;
        component.places[pass] = static_cast<int>(lists[pass].size());
        lists[pass].push_back(&component);
    }
}

void Passes::Leave(Component& component)
{
    for (int pass = Start; pass <= Gui; ++pass) {
        const int place = std::exchange(component.places[pass], -1);
        if (place < 0) continue;
        lists[pass][place] = nullptr;
        ++holes[pass];
    }
}

void Passes::Wake(Component& component)
{
    if (component.life != Component::Life::New) return;
    component.life = Component::Life::Awaking;
    if (component.hooks_ & Hooks::Awake) Log::Guard([&] { component.Awake(); });
    // `Awake` may have ended the component, and that state must not be overwritten.
    if (component.life == Component::Life::Awaking) component.life = Component::Life::Awake;
}

void Passes::StartAgain(Component& component)
{
    Leave(component);
    component.isStarted = false;
    if (component.isOn) Join(component);
}

void Passes::Run(Pass pass, void (*beforeEach)())
{
    RunStarts();
    const std::vector<Component*>& list = lists[pass];
    const size_t count = list.size();
    for (size_t i = 0; i < count; ++i) {
        // Read by index, as a component that joins during the loop can move the list's memory.
        Component* const component = list[i];
        if (!component) continue;
        if (beforeEach) beforeEach();
        Log::Guard([&] {
            if (pass == FixedUpdate)
                component->FixedUpdate();
            else if (pass == Update)
                component->Update();
            else if (pass == LateUpdate)
                component->LateUpdate();
            else
                component->OnGui();
        });
    }
    Close(pass);
}

void Passes::RunStarts()
{
    std::vector<Component*>& list = lists[Start];
    for (size_t i = 0; i < list.size(); ++i) {  // one that is enabled by another's start is started too
        Component* const component = list[i];
        if (!component) continue;
        component->isStarted = true;
        // Taken out before the call, so that a `Leave` from within `Start` finds no place here and
        // counts no hole.
        component->places[Start] = -1;
        list[i] = nullptr;
        Log::Guard([&] { component->Start(); });
    }
    list.clear();
    holes[Start] = 0;
}

void Passes::Close(Pass pass)
{
    if (!std::exchange(holes[pass], 0)) return;
    std::vector<Component*>& list = lists[pass];
    std::erase(list, nullptr);
    // With the middle one of three gone, the last moves from place 2 to 1; by its old number
    // `Leave` would write outside the list.
    for (size_t i = 0; i < list.size(); ++i) list[i]->places[pass] = static_cast<int>(i);
}

}
