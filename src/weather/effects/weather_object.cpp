/*
 * Keeps the enabled weather objects in one map and passes the weather's events on to them. The
 * base class does nothing with most events; `WeatherTrigger` turns them into switching the
 * components beside it. It has two rules for that, one for tags with an amount, which acts on a
 * change, and one for the water tags, which acts at each call.
 */
#include "weather/effects/weather_object.h"

#include "core/containers/ordered_map.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/physics/body.h"
#include "host/physics/collider.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen::Weather
{

static OrderedMap<int, Ref<WeatherObject>> objects;  // the enabled ones by id

void WeatherObject::OnEnable()
{
    objects.Set(Id(), this);
}

void WeatherObject::OnDisable()
{
    objects.Remove(Id());
}

void WeatherObject::OnWeatherUpdate(float deltaTime)
{
    for (const auto& [id, object] : objects) object->UpdateObject(deltaTime);
}

void WeatherObject::OnWeatherUpdateFade()
{
    for (const auto& [id, object] : objects) object->UpdateObjectFade();
}

void WeatherObject::UpdateAllUnderWaterChanged()
{
    for (const auto& [id, object] : objects) object->UpdateUnderWaterChanged();
}

void WeatherObject::RefreshAllResources(bool force)
{
    for (const auto& [id, object] : objects) object->RefreshResources(force);
}

void WeatherObject::RefreshResources(bool force)
{
    // Runs the object's own end and start by hand, so subclasses must bear both more than once.
    // `force` isn't read here.
    OnDestroy();
    Start();
}

void WeatherTrigger::Start()
{
    hasStarted = true;
    UpdateUnderWaterChanged();
}

void WeatherTrigger::OnEnable()
{
    WeatherObject::OnEnable();
    // Before the first `Start` the object is just registered, as `Start` will look at the weather
    // itself.
    if (hasStarted) Start();  // the weather may have changed meanwhile
}

void WeatherTrigger::UpdateObjectFade()
{
    const bool wasOn = amount > 0.5f;
    amount = AmountOf(visibleTag).value_or(amount);
    // Acts when the amount crosses a half: 0.4 to 0.6 switches on, 0.6 to 0.8 does nothing, and
    // exactly 0.5 counts as off. A tag without an amount keeps the old one and so doesn't switch
    // here.
    if (const bool on = amount > 0.5f; on != wasOn) PullTrigger(on);
}

void WeatherTrigger::UpdateUnderWaterChanged()
{
    UpdateObjectFade();  // under water it neither rains nor snows
    // Water tags have no amount to compare with, so the components are set again even if nothing
    // changed.
    if (const auto on = IsOnSideOfWater(visibleTag)) PullTrigger(*on);
}

/// The object's place, shape, physics and particles are no behaviours.
static bool IsSwitchable(const Ref<Component>& component)
{
    return !component.As<Transform>() && !component.As<MeshFilter>() && !component.As<Collider>() && !component.As<Body>() &&
           !component.As<ParticleSystem>();
}

void WeatherTrigger::PullTrigger(bool on)
{
    std::vector<Ref<Component>> components;
    gameObject().AddComponentsTo(components);
    for (const Ref<Component>& component : components) {
        // The trigger must spare itself: once disabled it would leave `objects` and hear of no
        // later change that could switch things on again.
        if (component && component.Get() != this && IsSwitchable(component)) component->SetEnabled(on);
    }
}

void WeatherObject::Describe(TypeBuilder<WeatherObject>& t)
{
    t.Name("Draxen.Weather.WeatherObject").Base<Component>();
    t.Saved("prefabPath", &WeatherObject::prefabPath);
}

void WeatherTrigger::Describe(TypeBuilder<WeatherTrigger>& t)
{
    t.Name("Draxen.Weather.WeatherTrigger").Base<WeatherObject>();
    t.Saved("visibleTag", &WeatherTrigger::visibleTag);
    t.Saved("wonderTag", &WeatherTrigger::wonderTag);
    t.Saved("amount", &WeatherTrigger::amount);
}

static const Registered<WeatherObject, WeatherTrigger> registered;

}
