#pragma once

#include "weather/weather_context.h"
#include "weather/weather_template.h"

namespace Draxen::Weather
{

/// One layer of the weather, as the weather system drives it.
class ComponentBase
{
public:
    virtual ~ComponentBase() = default;
    virtual void Init(WeatherContext& weatherContext) { context = &weatherContext; }

    virtual void FadeTo(WeatherProfile& profile) = 0;
    virtual void UpdateFade(float t) = 0;  // the smoothed progress
    virtual void CopyCurrentTo(WeatherProfile& profile) const = 0;

    virtual void UpdateHigh(float deltaTime) {}    // every frame
    virtual void UpdateNormal(float deltaTime) {}  // every 0.03 s
    virtual void UpdateLow(float deltaTime) {}     // every 0.0375 s
    virtual void Reset() {}                        // a scene was unloaded
    virtual void OnDestroy() {}

protected:
    WeatherContext* context = nullptr;
};

/// A layer that blends its model from what it showed to a target. `Stored` is what a profile has for it.
template <class Model, class Stored = Model>
class WeatherComponent : public ComponentBase
{
public:
    Model current, from, to;

    void FadeTo(WeatherProfile& profile) final { SetFadeTarget(profile.GetModel<Stored>(), profile.hour, profile.weather); }
    void UpdateFade(float t) override { ApplyValue(Blend(t)); }
    void CopyCurrentTo(WeatherProfile& profile) const final { profile.GetModel<Stored>().Copy(&current); }

    virtual void SetFadeTarget(const Stored& model, HourType hour, int weather) { BeginFade(&OrTemplate(model, hour, weather)); }
    /// Shows `current`. `amount` falls to 0 while the layer fades out, and rises from there while it fades in.
    virtual void ApplyValue(float amount) {}

protected:
    /// A model that overrides nothing stands for the template's.
    static const Stored& OrTemplate(const Stored& model, HourType hour, int weather)
    {
        const Ref<WeatherProfile> defaults = model.isOverride ? nullptr : WeatherTemplate::GetProfile(hour, weather);
        return defaults ? defaults->GetModel<Stored>() : model;
    }

    void BeginFade(const ModelBase* target)
    {
        from.Copy(&current);
        to.Copy(target);
        begun = shown;
    }

    /// Blends `current` and returns its amount, which goes on from where the last fade was cut off.
    float Blend(float t)
    {
        shown = current.Lerp(from, to, t);
        if (from.enabled) shown *= Mathx::Lerp(begun, 1, to.enabled ? t : 0);
        return shown;
    }

private:
    float shown = 1, begun = 1;
};

}
