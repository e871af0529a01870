/*
 * Keeps a component's hooks in step with its own switch and its object's activity. `CatchUp` wakes
 * it once, then lets `Switch` join or leave the passes when the wanted state differs from `isOn`.
 * `life` only moves forward, and once it is Destroyed neither `CatchUp` nor `StartRoutine` does
 * anything more.
 */
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/game_object.h"
#include "host/scene/gestures.h"
#include "host/scene/passes.h"
#include "host/scene/routine.h"

namespace host
{

static void EndGestures(Component& component)
{
    if (component.hooks() & Hooks::Handlers && Gestures::end) Gestures::end(component);
}

void Component::SetHooks(uint64_t mask)
{
    hooks_ = Application::playing || Class()->runsWhileEditing ? mask : 0;
}

const std::string& Component::name() const
{
    return object->name;
}

bool Component::IsActiveAndEnabled() const
{
    return enabled_ && !ended() && object->activeInHierarchy();
}

void Component::SetEnabled(bool enabled)
{
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    CatchUp();
}

RoutineRef Component::StartRoutine(Routine routine)
{
    if (life == Life::Destroyed || !object->activeInHierarchy()) return {};
    // Marks component and object at the first routine; without this bit `StopAllRoutines` does
    // nothing.
    if (!(hooks_ & Hooks::Routines)) {
        hooks_ |= Hooks::Routines;
        object->hooks |= Hooks::Routines;
        CatchUp();
    }
    return Routines::Start(this, std::move(routine));
}

void Component::StopRoutine(const RoutineRef& routine)
{
    Routines::Stop(routine);
}

void Component::StopAllRoutines()
{
    if (hooks_ & Hooks::Routines) Routines::StopAll(*this);
}

void Component::CatchUp()
{
    // A call made during `Awake` returns here, and the outer one reads the state afterwards: a
    // component that disables itself in `Awake` gets no `OnEnable`.
    if (!(hooks_ & Hooks::LifeCycle) || life == Life::Awaking || life == Life::Destroyed) return;
    if (life == Life::New) {
        if (!object->activeInHierarchy()) return;
        life = Life::Awaking;
        if (hooks_ & Hooks::Awake) Log::Guard([this] { Awake(); });
        // `Awake` may have ended this component; going on would bring it back to life.
        if (life == Life::Destroyed) return;
        life = Life::Awake;
    }
    if (!object->activeInHierarchy()) {
        StopAllRoutines();
        EndGestures(*this);
    }
    const bool on = enabled_ && object->activeInHierarchy();
    if (on != isOn) Switch(on);
}

void Component::Switch(bool on)
{
    // Set before the hooks, and passes are joined before `OnEnable`: if that hook disables the
    // component, the nested call sees it as on, leaves the passes and runs `OnDisable`.
    isOn = on;
    if (on) {
        if (hooks_ & Hooks::Passes) Passes::Join(*this);
        if (hooks_ & Hooks::OnEnable) Log::Guard([this] { OnEnable(); });
    } else {
        if (hooks_ & Hooks::Passes) Passes::Leave(*this);
        if (hooks_ & Hooks::OnDisable) Log::Guard([this] { OnDisable(); });
    }
}

void Component::EndAwake()
{
    // A second call finds Destroyed and returns. One that never woke gets neither `OnDisable` nor
    // `OnDestroy`.
    const Life before = std::exchange(life, Life::Destroyed);
    if (before == Life::New || before == Life::Destroyed) return;
    EndGestures(*this);
    if (isOn) Switch(false);
    StopAllRoutines();
    if (hooks_ & Hooks::OnDestroy) Log::Guard([this] { OnDestroy(); });
}

void Component::OnEnding()
{
    // The hooks run while the object still has this component.
    EndAwake();
    object->Remove(*this);
}

void Component::Describe(TypeBuilder<Component>& t)
{
    t.Name("Host.Component").Base<Object>();
    t.Property("name", &Component::name, [](Component& c, std::string_view name) { c.gameObject().name = name; });
    t.Property("enabled", &Component::enabled, &Component::SetEnabled);
    t.Property("isActiveAndEnabled", &Component::IsActiveAndEnabled, nullptr);
    t.Property("gameObject", &Component::gameObject, nullptr);
    t.Property("transform", &Component::transform, nullptr);
    t.Method("GetComponent", [](Component& c, std::string_view className) { return c.gameObject().GetComponent(className); });
}

static const Registered<Component> registered;

}
