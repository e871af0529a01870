/*
 * Pairs a value with a flag that tells whether it was set explicitly. Construction from a value
 * sets the flag, while `SetTemplate` fills the value only as long as the flag is clear. The
 * conversions and `Lerp` read the value whatever the flag says, and a blend counts as explicit
 * because it is returned through the converting constructor.
 */
#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>

namespace Draxen::Weather
{

/// A value that knows whether it was set explicitly or still is a template's.
template <class T>
struct OverrideParameter {
    bool overrideState = false;
    T value{};

    OverrideParameter() = default;
    OverrideParameter(T value) : overrideState(true), value(std::move(value)) {}

    operator T() const { return value; }
    operator Vector3() const
        requires std::is_same_v<T, Vector2> || std::is_same_v<T, Vector4>
    {
        return Resized().XYZ();
    }
    operator Vector4() const
        requires std::is_same_v<T, Vector2> || std::is_same_v<T, Vector3>
    {
        return Resized();
    }

    // Assigns through the converting constructor, which is what sets the flag.
    void Override(T explicitValue) { *this = std::move(explicitValue); }
    void SetTemplate(T templateValue)
    {
        // The flag stays clear, so a later template can replace the value again.
        if (!overrideState) value = std::move(templateValue);
    }

    /// `t` is clamped for numbers only.
    static OverrideParameter Lerp(const OverrideParameter& a, const OverrideParameter& b, float t)
        requires(!std::is_same_v<T, std::string>)
    {
        // Integers are blended as floats and then rounded: 0 and 10 at 0.26 give 2.6, hence 3.
        if constexpr (std::is_same_v<T, int>)
            return Mathx::RoundToInt(Mathx::Lerp(static_cast<float>(a.value), static_cast<float>(b.value), t));
        else if constexpr (std::is_same_v<T, float>)
            return Mathx::Lerp(a.value, b.value, t);
        else if constexpr (std::is_same_v<T, Quaternion>)
            return Quaternion::LerpUnclamped(a.value, b.value, t);
        else
            return a.value + (b.value - a.value) * t;
    }

private:
    Vector4 Resized() const
    {
        Vector4 resized;
        // Copies only the components that T has; the rest keep what a default `Vector4` holds.
        for (int i = 0; i < static_cast<int>(sizeof(T) / sizeof(float)); ++i) resized[i] = value[i];
        return resized;
    }
};

using FloatParameter = OverrideParameter<float>;
using IntParameter = OverrideParameter<int>;
using StringParameter = OverrideParameter<std::string>;
using ColorParameter = OverrideParameter<Color>;
using Vector2Parameter = OverrideParameter<Vector2>;
using Vector3Parameter = OverrideParameter<Vector3>;
using Vector4Parameter = OverrideParameter<Vector4>;
using QuaternionParameter = OverrideParameter<Quaternion>;

}
