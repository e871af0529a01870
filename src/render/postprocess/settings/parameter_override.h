/*
 * Wraps each value of an effect's settings in a parameter that can be blended, copied and hashed
 * without knowing its type. The virtual methods cast their operands to the concrete class and pass
 * the bare values to `ParameterValues`, where the type of the value picks the rule at compile
 * time. Neither blending nor copying looks at `overrideState`; that is left to the caller.
 */
#pragma once

#include "host/maths/values.h"
#include "host/object/ref.h"
#include "render/postprocess/settings/spline.h"

#include <bit>

namespace Draxen::PostProcessing
{

/// One value of an effect's settings, whatever its type. The operands of its operations are parameters of the same type.
class ParameterBase
{
public:
    bool overrideState = false;  // the value takes part in the blend

    virtual ~ParameterBase() = default;
    virtual void Interp(const ParameterBase& from, const ParameterBase& to, float t) = 0;
    virtual void SetValue(const ParameterBase& parameter) = 0;  // leaves `overrideState` alone
    virtual uint32_t GetHash() const = 0;

    static void Describe(TypeBuilder<ParameterBase>& t);
};

/// How values of a type are blended, copied and hashed. Those that can't be mixed switch as soon as `t` is above 0.
namespace ParameterValues
{

// `t` is not clamped. 1 is a case of its own so that the end is exact: from 1e8 to 1 as floats,
// `to - from` rounds to -1e8 and the sum would be 0.
template <class T>
void Interp(T& value, const T& from, const T& to, float t)
{
    // An `int` goes through `float`, so 10 to 20 at 0.25 is 12.5 before `ToInt`. A `bool` is
    // integral but no `int`, and ends up in the last branch.
    if constexpr (std::is_same_v<T, int>)
        value = t == 1 ? to : Mathx::ToInt(Mathx::LerpUnclamped(static_cast<float>(from), static_cast<float>(to), t));
    else if constexpr (!std::is_integral_v<T> && requires { from + (to - from) * t; })
        value = t == 1 ? to : from + (to - from) * t;
    else
        value = t > 0 ? to : from;
}
void Interp(Ref<Texture>& value, const Ref<Texture>& from, const Ref<Texture>& to, float t);  // a texture wins over none
// These overloads win over the template for their types. They have to be declared above
// `ParameterOverride`, whose qualified calls find only what is declared before it.
void Interp(Spline& value, const Spline& from, const Spline& to, float t);

template <class T>
void Copy(T& value, const T& from)
{
    value = from;
}
void Copy(Spline& value, const Spline& from);

template <class T>
uint32_t Hash(const T& value)
{
    if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<uint32_t>(value);
    } else if constexpr (requires { value.GetHash(); }) {
        return value.GetHash();
    } else if constexpr (requires { value.Id(); }) {
        return static_cast<uint32_t>(value.Id());
    } else {  // made of floats
        uint32_t hash = 0;
        // Takes the bits, so 0 and -0 differ. Two parts a and b give a * 23 + b, modulo 2^32,
        // which makes their order count.
        for (const uint32_t part : std::bit_cast<std::array<uint32_t, sizeof(T) / sizeof(float)>>(value)) hash = hash * 23 + part;
        return hash;
    }
}

}

template <class T>
class ParameterOverride final : public ParameterBase
{
public:
    T value{};

    ParameterOverride() = default;
    explicit ParameterOverride(T value, bool overridden = false) : value(std::move(value)) { overrideState = overridden; }

    operator const T&() const { return value; }
    void Override(const T& x)
    {
        overrideState = true;
        value = x;
    }

    void Interp(const ParameterBase& from, const ParameterBase& to, float t) override
    {
        ParameterValues::Interp(value, ValueOf(from), ValueOf(to), t);
    }
    void SetValue(const ParameterBase& parameter) override { ParameterValues::Copy(value, ValueOf(parameter)); }
    // The flag shifts the result by 23: an overridden `true` gives 392 * 23 + 1 = 9017, one that
    // isn't overridden 8994.
    uint32_t GetHash() const override { return (17u * 23 + overrideState) * 23 + ParameterValues::Hash(value); }

private:
    // Nothing checks the cast, so the caller must pair parameters of the same class.
    static const T& ValueOf(const ParameterBase& parameter) { return static_cast<const ParameterOverride&>(parameter).value; }
};

using BoolParameter = ParameterOverride<bool>;
using IntParameter = ParameterOverride<int>;
using FloatParameter = ParameterOverride<float>;
using ColorParameter = ParameterOverride<Color>;
using Vector2Parameter = ParameterOverride<Vector2>;
using Vector3Parameter = ParameterOverride<Vector3>;
using Vector4Parameter = ParameterOverride<Vector4>;
using TextureParameter = ParameterOverride<Ref<Texture>>;
using TransformParameter = ParameterOverride<Ref<Transform>>;
using SplineParameter = ParameterOverride<Spline>;

}
