#include "core/ease_util.h"

#include "host/object/values.h"

namespace Draxen::Utility
{

namespace
{

// The shapes of the "in" curves, from 0 to 1. The others are made of them.

constexpr auto Quad = [](float v) { return v * v; };
constexpr auto Cubic = [](float v) { return v * v * v; };
constexpr auto Quart = [](float v) { return v * v * v * v; };
constexpr auto Quint = [](float v) { return v * v * v * v * v; };
constexpr auto Sine = [](float v) { return 1 - std::cos(v * Mathx::Pi / 2); };
constexpr auto Expo = [](float v) { return std::exp2(10 * (v - 1)); };  // starts at 1/1024
constexpr auto Circ = [](float v) { return 1 - std::sqrt(1 - v * v); };
constexpr auto Back = [](float v) { return v * v * (2.70158f * v - 1.70158f); };
constexpr auto BackOfBoth = [](float v) { return v * v * (3.5949094f * v - 2.5949094f); };

float Bounce(float v)
{
    v = 1 - v;
    float middle = 0, height = 0;
    if (v >= 2.5 / 2.75)
        middle = 2.625f, height = 0.984375f;
    else if (v >= 2 / 2.75f)
        middle = 2.25f, height = 0.9375f;
    else if (v >= 1 / 2.75f)
        middle = 1.5f, height = 0.75f;
    v -= middle / 2.75f;
    return 1 - (7.5625f * v * v + height);
}

float Elastic(float v)
{
    if (v == 0 || v == 1) return v;
    return std::exp2(10 * (v - 1)) * std::cos((v - 1) * 2 * Mathx::Pi / 0.3f);
}

using Shape = float(float);

float In(Shape shape, float start, float end, float v)
{
    return start + (end - start) * shape(v);
}
float Out(Shape shape, float start, float end, float v)
{
    return start + (end - start) * (1 - shape(1 - v));
}
float InOut(Shape shape, float start, float end, float v)
{
    return start + (end - start) * (v < 0.5f ? shape(2 * v) / 2 : 1 - shape(2 - 2 * v) / 2);
}

}

#define CURVES(NAME, BOTH)                                               \
    float EaseUtil::EaseIn##NAME(float start, float end, float value)    \
    {                                                                    \
        return In(NAME, start, end, value);                              \
    }                                                                    \
    float EaseUtil::EaseOut##NAME(float start, float end, float value)   \
    {                                                                    \
        return Out(NAME, start, end, value);                             \
    }                                                                    \
    float EaseUtil::EaseInOut##NAME(float start, float end, float value) \
    {                                                                    \
        return InOut(BOTH, start, end, value);                           \
    }

CURVES(Quad, Quad)
CURVES(Cubic, Cubic)
CURVES(Quart, Quart)
CURVES(Quint, Quint)
CURVES(Sine, Sine)
CURVES(Expo, Expo)
CURVES(Circ, Circ)
CURVES(Bounce, Bounce)
CURVES(Back, BackOfBoth)
CURVES(Elastic, Elastic)
#undef CURVES

float EaseUtil::Linear(float start, float end, float value)
{
    return Mathx::Lerp(start, end, value);
}

float EaseUtil::Clerp(float start, float end, float value)
{
    const float way = end - start;
    return start + (way < -180 ? way + 360 : way > 180 ? way - 360 : way) * value;
}

float EaseUtil::Spring(float start, float end, float value)
{
    const float p = Mathx::Clamp01(value);
    const float swing = std::pow(1 - p, 2.2f) * std::sin(Mathx::Pi * p * (0.2f + 2.5f * p * p * p));
    return start + (end - start) * (1 + 1.2f * (1 - p)) * (p + swing);
}

float EaseUtil::Punch(float amplitude, float value)
{
    if (value == 0 || value == 1) return 0;
    return amplitude * std::exp2(-10 * value) * std::sin(value * 2 * Mathx::Pi / 0.3f);
}

float EaseUtil::Ease(float min, float max, float interval, Easing easing)
{
    static constexpr Curve* curves[] = {
        Linear,      Clerp,        Spring,         Linear,        Linear,         Linear,
        EaseInQuad,  EaseOutQuad,  EaseInOutQuad,  EaseInCubic,   EaseOutCubic,   EaseInOutCubic,
        EaseInQuart, EaseOutQuart, EaseInOutQuart, EaseInQuint,   EaseOutQuint,   EaseInOutQuint,
        EaseInSine,  EaseOutSine,  EaseInOutSine,  EaseInExpo,    EaseOutExpo,    EaseInOutExpo,
        EaseInCirc,  EaseOutCirc,  EaseInOutCirc,  EaseInBounce,  EaseOutBounce,  EaseInOutBounce,
        EaseInBack,  EaseOutBack,  EaseInOutBack,  EaseInElastic, EaseOutElastic, EaseInOutElastic,
    };
    const size_t index = static_cast<size_t>(easing);
    return (index < std::size(curves) ? curves[index] : Linear)(min, max, interval);
}

}
