/*
 * Turns a progress value into a value on the way from start to end. A macro writes three variants
 * of each curve family, which send a shape from EaseShapes through In, Out or InOut to be scaled
 * onto the range. The other curves are written out singly. Ease picks a curve by its number from a
 * table.
 */
#include "core/ease_util.h"

#include "host/animation/tweens/ease.h"
#include "host/maths/values.h"

namespace Draxen::Utility
{

namespace
{

using Shape = EaseShapes::Shape;

float In(Shape shape, float start, float end, float v)
{
    return start + (end - start) * shape(v);
}
float Out(Shape shape, float start, float end, float v)
{
    return start + (end - start) * EaseShapes::Out(shape, v);
}
float InOut(Shape shape, float start, float end, float v)
{
    return start + (end - start) * EaseShapes::InOut(shape, v);
}

}

// BOTH names the in-out shape separately because Back uses a different one there, BackOfBoth.
#define CURVES(NAME, BOTH)                                               \
    float EaseUtil::EaseIn##NAME(float start, float end, float value)    \
    {                                                                    \
        return In(EaseShapes::NAME, start, end, value);                  \
    }                                                                    \
    float EaseUtil::EaseOut##NAME(float start, float end, float value)   \
    {                                                                    \
        return Out(EaseShapes::NAME, start, end, value);                 \
    }                                                                    \
    float EaseUtil::EaseInOut##NAME(float start, float end, float value) \
    {                                                                    \
        return InOut(EaseShapes::BOTH, start, end, value);               \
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
    // From 350 to 10 the way is -340, which becomes 20, so half way gives 360 and not 0.
    return start + (way < -180 ? way + 360 : way > 180 ? way - 360 : way) * value;
}

float EaseUtil::Spring(float start, float end, float value)
{
    const float p = Mathx::Clamp01(value);
    // The swing is 0 at p = 0 and at p = 1, so the curve still begins at start and settles at end.
    const float swing = std::pow(1 - p, 2.2f) * std::sin(Mathx::Pi * p * (0.2f + 2.5f * p * p * p));
    return start + (end - start) * (1 + 1.2f * (1 - p)) * (p + swing);
}

float EaseUtil::Punch(float amplitude, float value)
{
    // At 1 the formula would leave nearly a thousandth of the amplitude, so the ends are set to 0
    // outright.
    if (value == 0 || value == 1) return 0;
    return amplitude * std::exp2(-10 * value) * std::sin(value * 2 * Mathx::Pi / 0.3f);
}

float EaseUtil::Ease(float min, float max, float interval, Easing easing)
{
    // A curve's place is its Easing number, so both lists must keep the same order. Linear fills
    // places 3 to 5 to keep InQuad at 6.
    static constexpr Curve* curves[] = {
        Linear,      Clerp,        Spring,         Linear,        Linear,         Linear,
        EaseInQuad,  EaseOutQuad,  EaseInOutQuad,  EaseInCubic,   EaseOutCubic,   EaseInOutCubic,
        EaseInQuart, EaseOutQuart, EaseInOutQuart, EaseInQuint,   EaseOutQuint,   EaseInOutQuint,
        EaseInSine,  EaseOutSine,  EaseInOutSine,  EaseInExpo,    EaseOutExpo,    EaseInOutExpo,
        EaseInCirc,  EaseOutCirc,  EaseInOutCirc,  EaseInBounce,  EaseOutBounce,  EaseInOutBounce,
        EaseInBack,  EaseOutBack,  EaseInOutBack,  EaseInElastic, EaseOutElastic, EaseInOutElastic,
    };
    // The cast turns a negative number into a huge index, which falls back to Linear too.
    const size_t index = static_cast<size_t>(easing);
    return (index < std::size(curves) ? curves[index] : Linear)(min, max, interval);
}

}
