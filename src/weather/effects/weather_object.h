#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "weather/effects/visiable_tag.h"

namespace Draxen::Weather
{

/// A part of a scene that the weather system ticks while it is enabled.
class WeatherObject : public Component
{
public:
    std::string prefabPath;  // for subclasses that load an effect

    // For all enabled ones. They may enable and disable one another meanwhile.
    static void OnWeatherUpdate(float deltaTime);  // every frame
    static void OnWeatherUpdateFade();             // after each step of a fade
    static void UpdateAllUnderWaterChanged();
    static void RefreshAllResources(bool force);  // for tools

    void RefreshResources(bool force);  // unloads and loads again
    virtual void UpdateObjectFade() {}
    virtual void UpdateObject(float deltaTime) {}
    virtual void UpdateUnderWaterChanged() {}

    static void Describe(TypeBuilder<WeatherObject>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// Switches the renderers and behaviours of its object on while its tag's amount is above a half.
class WeatherTrigger : public WeatherObject
{
public:
    VisiableTag visibleTag = VisiableTag::TagAny;
    int wonderTag = 0;  // for the authoring tools
    float amount = 1;   // as last seen

    void UpdateObjectFade() override;
    void UpdateUnderWaterChanged() override;
    void PullTrigger(bool on);

    static void Describe(TypeBuilder<WeatherTrigger>& t);

protected:
    void Start() override;
    void OnEnable() override;

private:
    bool hasStarted = false;
};

}
