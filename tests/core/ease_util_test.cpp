/*
 * Checks the easing curves at chosen points and at both ends, then the interpolation of angles and
 * the punch. The curves are written for the range 0 to 1, and each point is tried on a second,
 * falling range too, so that an error in scaling shows.
 */
#include "core/ease_util.h"

#include <gtest/gtest.h>

using namespace Draxen::Utility;

namespace
{

TEST(EaseUtil, CurvesPassTheirPoints)
{
    struct Case {
        Easing easing;
        float at, expected;  // from 0 to 1
    };
    // Linear stops at 1 beyond the end, and the numbers 4, -1 and 36 behave like it, while InQuad
    // runs on: 1.5 gives 2.25. The four OutBounce points each hit another of its arcs, which meet
    // at 4/11, 8/11 and 10/11.
    constexpr Case cases[] = {
        {Easing::Linear, 1.5f, 1},
        {Easing(4), 0.25f, 0.25f},
        {Easing(-1), 0.25f, 0.25f},
        {Easing(36), 2, 1},
        {Easing::Spring, 0.5f, 1.051016f},
        {Easing::InQuad, 1.5f, 2.25f},
        {Easing::OutQuad, 0.25f, 0.4375f},
        {Easing::InOutQuad, 0.75f, 0.875f},
        {Easing::InCubic, 0.5f, 0.125f},
        {Easing::OutCubic, 0.5f, 0.875f},
        {Easing::InOutCubic, 0.25f, 0.0625f},
        {Easing::InQuart, 0.5f, 0.0625f},
        {Easing::OutQuint, 0.5f, 0.96875f},
        {Easing::InSine, 0.5f, 0.292893f},
        {Easing::OutSine, 0.5f, 0.707107f},
        {Easing::InOutSine, 0.25f, 0.146447f},
        {Easing::InExpo, 0, 1 / 1024.0f},
        {Easing::OutExpo, 1, 1023 / 1024.0f},
        {Easing::InOutExpo, 0.25f, 0.015625f},
        {Easing::InCirc, 0.6f, 0.2f},
        {Easing::OutCirc, 0.4f, 0.8f},
        {Easing::OutBounce, 0.2f, 0.3025f},
        {Easing::OutBounce, 0.5f, 0.765625f},
        {Easing::OutBounce, 0.8f, 0.94f},
        {Easing::OutBounce, 0.95f, 0.984531f},
        {Easing::InBounce, 0.5f, 0.234375f},
        {Easing::InOutBounce, 0.75f, 0.882813f},
        {Easing::InBack, 0.5f, -0.0876975f},
        {Easing::OutBack, 0.5f, 1.0876975f},
        {Easing::InOutBack, 0.25f, -0.0996819f},
        {Easing::InElastic, 0.7f, 0.125f},
        {Easing::OutElastic, 0.3f, 0.875f},
        {Easing::InOutElastic, 0.35f, 0.0625f},
    };
    for (const Case& c : cases) {
        EXPECT_NEAR(EaseUtil::Ease(0, 1, c.at, c.easing), c.expected, 1e-5f) << static_cast<int>(c.easing) << " at " << c.at;
        // From 10 to -10 the curve spans -20: OutQuad at 0.25 is 0.4375, so 10 - 8.75 = 1.25.
        // Rounding errors grow with the span, hence the wider tolerance.
        EXPECT_NEAR(EaseUtil::Ease(10, -10, c.at, c.easing), 10 - 20 * c.expected, 1e-4f) << static_cast<int>(c.easing);
    }
}

TEST(EaseUtil, CurvesBeginAndEndAtTheirValues)
{
    for (int i = 0; i <= static_cast<int>(Easing::InOutElastic); ++i) {
        const bool isExpo = i >= static_cast<int>(Easing::InExpo) && i <= static_cast<int>(Easing::InOutExpo);
        // The exponential curves miss their ends by up to 2^-10 = 1/1024 of the way. From 2 to 5
        // that is 3/1024, and the rest is room for rounding.
        const float tolerance = isExpo ? 3.01f / 1024 : 1e-5f;
        EXPECT_NEAR(EaseUtil::Ease(2, 5, 0, Easing(i)), 2, tolerance) << i;
        EXPECT_NEAR(EaseUtil::Ease(2, 5, 1, Easing(i)), 5, tolerance) << i;
    }
}

TEST(EaseUtil, ClerpTurnsTheShortWay)
{
    // The way is 20 degrees across zero, not 340 back. The result isn't wrapped, so 360 comes out
    // and not 0.
    EXPECT_FLOAT_EQ(EaseUtil::Clerp(350, 10, 0.5f), 360);
    EXPECT_FLOAT_EQ(EaseUtil::Clerp(10, 350, 0.5f), 0);
    EXPECT_FLOAT_EQ(EaseUtil::Clerp(10, 100, 0.5f), 55);
}

TEST(EaseUtil, PunchReturnsToZero)
{
    EXPECT_EQ(EaseUtil::Punch(3, 0), 0);
    // The decay alone would leave a factor of 2^-10 here, but the end must be exactly zero.
    EXPECT_EQ(EaseUtil::Punch(3, 1), 0);
    // The swing is at its first peak, so just the decay remains: 2^-0.75 = 0.594604.
    EXPECT_NEAR(EaseUtil::Punch(3, 0.075f), 3 * 0.594604f, 1e-4f);
}

}
