#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>

namespace Draxen::Weather
{

template <class S>
class FieldList;

/// Stored as 0 or 1, and blended like any number. In the settings a `Vector2` is a range, from x to y.
using FloatToggle = float;

/// What one layer of the weather looks like.
class ModelBase
{
public:
    bool enabled = false;
    bool isOverride = true;  // else the template's model of the same hour and weather counts
    std::string name;        // the author's label

    virtual ~ModelBase() = default;
    virtual void Reset() = 0;
    virtual void Copy(const ModelBase* source) = 0;
};

/// A model with a record of settings. The record's `Fields` says how each of them is stored and blended.
template <class S>
class WeatherModel : public ModelBase
{
public:
    using Settings = S;

    S settings;

    void Reset() override { settings = S(); }

    /// The settings of a disabled source are left out. Null, or a model of another layer, disables this one.
    void Copy(const ModelBase* source) override
    {
        const auto* model = dynamic_cast<const WeatherModel*>(source);
        enabled = model && model->enabled;
        isOverride = model && model->isOverride;
        if (enabled) settings = model->settings;
    }

    void LerpSettings(const S& from, const S& to, float t);

    /// Becomes the blend of the two and returns the layer's amount. Where one end is disabled, only that amount moves.
    float Lerp(const WeatherModel& from, const WeatherModel& to, float t)
    {
        if (from.enabled && to.enabled) {
            enabled = true;
            LerpSettings(from.settings, to.settings, t);
            return 1;
        }
        if (from.enabled) {
            enabled = t <= 0.99f;
            settings = from.settings;
            return 1 - t;
        }
        if (to.enabled) {
            enabled = t >= 0.01f;
            settings = to.settings;
            return t;
        }
        enabled = false;
        return 0;
    }
};

/// Chooses a value that can't be blended: that of the end at which its feature is on, or of the nearer end.
template <class T>
const T& LerpProperty(FloatToggle fromOn, FloatToggle toOn, const T& from, const T& to, float t)
{
    return fromOn > 0.5f && (toOn <= 0.5f || t < 0.5f) ? from : to;
}

}
