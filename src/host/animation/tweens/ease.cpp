/*
 * Bends a tween's even progress into an eased one. A shape is a plain function that begins slowly;
 * EaseAt finds it by arithmetic on the ease's number and uses it as it is, turned round by Out, or
 * halved and mirrored by InOut. Nothing is kept between calls.
 */
#include "host/animation/tweens/ease.h"

#include "host/maths/values.h"

namespace host
{

float EaseShapes::Quad(float v)
{
    return v * v;
}
float EaseShapes::Cubic(float v)
{
    return v * v * v;
}
float EaseShapes::Quart(float v)
{
    return v * v * v * v;
}
float EaseShapes::Quint(float v)
{
    return v * v * v * v * v;
}
float EaseShapes::Sine(float v)
{
    return 1 - std::cos(v * Mathx::Pi / 2);
}
float EaseShapes::Expo(float v)
{
    return std::exp2(10 * (v - 1));  // starts at 1/1024
}
float EaseShapes::Circ(float v)
{
    return 1 - std::sqrt(1 - v * v);
}
float EaseShapes::Back(float v)
{
    return v * v * (2.70158f * v - 1.70158f);
}
float EaseShapes::BackOfBoth(float v)
{
    // InOut halves the shape, so this one dips to about -0.2 where Back dips to -0.1; after
    // halving both look equally deep.
    return v * v * (3.5949094f * v - 2.5949094f);
}

float EaseShapes::Bounce(float v)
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

float EaseShapes::Elastic(float v)
{
    if (v == 0 || v == 1) return v;
    return std::exp2(10 * (v - 1)) * std::cos((v - 1) * 2 * Mathx::Pi / 0.3f);
}

float EaseAt(TweenEase ease, float progress)
{
    static constexpr EaseShapes::Shape* shapes[] = {EaseShapes::Sine,  EaseShapes::Quad,  EaseShapes::Cubic, EaseShapes::Quart,
                                                    EaseShapes::Quint, EaseShapes::Expo,  EaseShapes::Circ,  EaseShapes::Elastic,
                                                    EaseShapes::Back,  EaseShapes::Bounce};
    if (progress <= 0 || progress >= 1) return progress <= 0 ? 0 : 1;
    if (ease == TweenEase::Default) ease = TweenEase::OutQuad;
    const int64_t place = static_cast<int64_t>(ease) - static_cast<int>(TweenEase::InSine);
    // The quotient picks the shape and the remainder the variant: OutQuad is 6, place 4, so shape
    // 1 (Quad) and variant 1 (Out). The table must therefore keep the enum's order. Linear gives
    // -1, which has to be caught before dividing, because -1 / 3 is 0 and would pick Sine.
    if (place < 0 || place / 3 >= static_cast<int>(std::size(shapes))) return progress;
    const bool isBack = ease == TweenEase::InOutBack;
    switch (place % 3) {
        case 0: return shapes[place / 3](progress);
        case 1: return EaseShapes::Out(shapes[place / 3], progress);
        default: return EaseShapes::InOut(isBack ? EaseShapes::BackOfBoth : shapes[place / 3], progress);
    }
}

}
