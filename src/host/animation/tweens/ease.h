#pragma once

namespace host
{

/// Ways from 0 to 1. The shapes are those that begin slowly; the others are made of them.
class EaseShapes
{
public:
    using Shape = float(float progress);

    static Shape Quad, Cubic, Quart, Quint, Sine, Expo, Circ, Back, BackOfBoth, Bounce, Elastic;

    static float Out(Shape shape, float progress) { return 1 - shape(1 - progress); }
    static float InOut(Shape shape, float progress)
    {
        return progress < 0.5f ? shape(2 * progress) / 2 : 1 - shape(2 - 2 * progress) / 2;
    }
};

/// How a tween goes on. Templates and scripts store the numbers.
enum class TweenEase : int {
    Default,  // `OutQuad`
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
};

/// Exactly 0 and 1 at the ends; unknown numbers are linear.
float EaseAt(TweenEase ease, float progress);

}
