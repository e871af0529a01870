#pragma once

#include "core/names.h"

namespace Draxen::Utility
{

/// Content and scripts store the numbers; 3 to 5 name no curve.
enum class Easing : int {
    Linear,
    Clerp,
    Spring,
    InQuad = 6,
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
    InSine,
    OutSine,
    InOutSine,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBounce,
    OutBounce,
    InOutBounce,
    InBack,
    OutBack,
    InOutBack,
    InElastic,
    OutElastic,
    InOutElastic,
};

/// Ways from one value to another.
class EaseUtil
{
public:
    /// `value` is the progress from 0 to 1; only `Linear` and `Spring` clamp it.
    using Curve = float(float start, float end, float value);

    static float Ease(float min, float max, float interval, Easing easing);  // `Linear` for a number without a curve
    static float Punch(float amplitude, float value);                        // swings out, 0 at both ends

    static Curve Linear, Spring;
    static Curve Clerp;  // degrees, the short way round, not wrapped
    static Curve EaseInQuad, EaseOutQuad, EaseInOutQuad;
    static Curve EaseInCubic, EaseOutCubic, EaseInOutCubic;
    static Curve EaseInQuart, EaseOutQuart, EaseInOutQuart;
    static Curve EaseInQuint, EaseOutQuint, EaseInOutQuint;
    static Curve EaseInSine, EaseOutSine, EaseInOutSine;
    static Curve EaseInExpo, EaseOutExpo, EaseInOutExpo;
    static Curve EaseInCirc, EaseOutCirc, EaseInOutCirc;
    static Curve EaseInBounce, EaseOutBounce, EaseInOutBounce;
    static Curve EaseInBack, EaseOutBack, EaseInOutBack;
    static Curve EaseInElastic, EaseOutElastic, EaseInOutElastic;
};

}
