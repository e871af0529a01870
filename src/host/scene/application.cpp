/*
 * Collects what is reported about the program and acts on it once a frame. The setters only note a
 * change; `RaisePending`, which the frame loop calls after moving the clocks, takes the notes out
 * and tells the components first, then the listeners of the events. Pause and focus come before
 * low memory, and quitting comes last.
 */
#include "host/scene/application.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/routine.h"
#include "host/scene/scenes.h"

namespace host
{

namespace
{

bool paused = false, focused = true, quit = false;
bool wantsQuit = false, isMemoryLow = false;

struct Change {
    bool ofPause;  // else of the focus
    bool value;
};
std::vector<Change> changes;  // in the order in which the device reported them

}

void Application::Start(std::string_view firstScene)
{
    Log::Raise(beforeFirstScene);
    Scenes::LoadNow(firstScene);
    Log::Raise(afterFirstScene);
}

void Application::SetPaused(bool value)
{
    changes.push_back({true, value});
}

void Application::SetFocused(bool value)
{
    changes.push_back({false, value});
}

void Application::ReportLowMemory()
{
    isMemoryLow = true;
}

void Application::Quit()
{
    wantsQuit = true;
}

bool Application::hasQuit()
{
    return quit;
}

template <class F>
void Application::TellComponents(uint64_t hook, F&& call)
{
    // All listeners are gathered before the first call, so a hook may add or destroy objects
    // without disturbing the visit. Activity is asked just before each call, since an earlier hook
    // may have disabled or ended the component.
    std::vector<Component*> listeners;
    Scenes::Visit(false, [&](GameObject& object) { object.AddListeners(hook, listeners); });
    for (Component* component : listeners) {
        if (component->IsActiveAndEnabled()) Log::Guard([&] { call(*component); });
    }
}

void Application::RaisePending()
{
    // The list is emptied first: a change reported by a hook waits for the next frame. A pause and
    // a resume within one frame are both told.
    for (const Change change : std::exchange(changes, {})) {
        (change.ofPause ? paused : focused) = change.value;
        if (change.ofPause)
            TellComponents(Hooks::OnApplicationPause, [&](Component& c) { c.OnApplicationPause(change.value); });
        else
            TellComponents(Hooks::OnApplicationFocus, [&](Component& c) { c.OnApplicationFocus(change.value); });
        Log::Raise(change.ofPause ? pauseChanged : focusChanged, change.value);
    }
    if (std::exchange(isMemoryLow, false)) Log::Raise(lowMemory);
    if (std::exchange(wantsQuit, false)) RunQuit();
}

void Application::RunQuit()
{
    TellComponents(Hooks::OnApplicationQuit, [](Component& c) { c.OnApplicationQuit(); });
    Log::Raise(quitting);
    Routines::StopEverything();
    Scenes::UnloadAll();
    // Set last, so `hasQuit` stays false while hooks run and scenes unload.
    quit = true;
}

void Application::Describe(TypeBuilder<Application>& t)
{
    t.Name("Host.Application");
    t.Field("targetFrameRate", &Application::targetFrameRate);
}

static const Registered<Application> registered;

}
