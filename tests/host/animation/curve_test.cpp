/*
 * Tests curves and gradients on their own, without a scene: interpolation by tangents, wrapping
 * outside the keys, key order while editing, and reading from and writing to JSON. Keys are given
 * as time, value, in tangent and out tangent.
 */
#include "host/maths/curve.h"

#include "host/object/json_fields.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

TEST(AnimationCurve, FollowsItsTangentsBetweenKeysAndHoldsTheEnds)
{
    const AnimationCurve curve{{4, 10, 0, 0}, {2, 0, 0, 3}};  // sorted by time
    // Halfway between keys the value is the mean of 0 and 10 plus an eighth of the span of 2 times
    // the difference of the tangents, 3 - 0.
    EXPECT_FLOAT_EQ(curve.Evaluate(3), 5 + 0.125f * 2 * 3);
    EXPECT_FLOAT_EQ(curve.Evaluate(-1), 0);
    EXPECT_FLOAT_EQ(curve.Evaluate(9), 10);
    EXPECT_FLOAT_EQ(AnimationCurve().Evaluate(1), 0);
    EXPECT_FLOAT_EQ(curve.Evaluate(std::nanf("")), 0);

    const AnimationCurve step{{0, 1, 0, Mathx::Infinity}, {1, 5}};
    EXPECT_FLOAT_EQ(step.Evaluate(0.999f), 1);
    EXPECT_FLOAT_EQ(step.Evaluate(1), 5);

    const AnimationCurve level{{0, -858.3f}, {1, -858.3f}};
    // Compared exactly: weights that don't quite add up to one would shift the value by a rounding
    // error.
    for (float time = 0; time < 1; time += 0.01f) EXPECT_EQ(level.Evaluate(time), -858.3f) << "what stands doesn't tremble";
}

TEST(AnimationCurve, GoesOnBeyondItsEnds)
{
    AnimationCurve curve = AnimationCurve::Linear(1, 0, 3, 20);
    curve.preWrapMode = WrapMode::PingPong;
    curve.postWrapMode = WrapMode::Loop;
    // Half a second before the start is mirrored to 1.5, a quarter of the way to 20. At 7.5 the
    // loop has gone round three times and is at 1.5 again.
    EXPECT_FLOAT_EQ(curve.Evaluate(0.5f), 5);
    EXPECT_FLOAT_EQ(curve.Evaluate(3), 20);
    EXPECT_FLOAT_EQ(curve.Evaluate(7.5f), 5);
}

TEST(AnimationCurve, KeepsKeysInOrderAndAtDifferentTimes)
{
    EXPECT_EQ(AnimationCurve::Linear(1, 7, 1, 9), (AnimationCurve{{1, 7}}));

    AnimationCurve curve;
    EXPECT_EQ(curve.AddKey(1, 10), 0);
    EXPECT_EQ(curve.AddKey(0, 0), 0);
    EXPECT_EQ(curve.AddKey(2, 10), 2);
    // A second key at the same time is refused with -1.
    EXPECT_EQ(curve.AddKey(2, 99), -1);
    EXPECT_FLOAT_EQ(curve[0].outTangent, 10);
    // The mean of the slopes to both neighbours, (10 + 0) / 2.
    EXPECT_FLOAT_EQ(curve[1].inTangent, 5);  // smoothed again when its neighbour came
    EXPECT_FLOAT_EQ(curve[2].inTangent, 0);

    // The moved key is now the last by time, so its index changes from 0 to 2.
    EXPECT_EQ(curve.MoveKey(0, {5, 1}), 2);
    EXPECT_EQ(curve.MoveKey(2, {1, 8}), 2);  // taken: the time stays
    EXPECT_EQ(curve[2], (CurvePoint{5, 8}));
    curve.RemoveKey(0);
    EXPECT_EQ(curve.length(), 2);
    EXPECT_THROW(curve.RemoveKey(2), std::out_of_range);
}

TEST(AnimationCurve, ComesWithContent)
{
    const Json json =
        Json::Parse(R"({"keys": [{"time": 1, "value": 5}, {"time": 2, "value": 7, "inTangent": 2}], "postWrapMode": 2})");
    AnimationCurve curve = JsonFields::Read<AnimationCurve>(json);
    EXPECT_EQ(curve.length(), 2);
    // Three whole loops past the start, so the first value comes back; holding the end would give
    // 7.
    EXPECT_FLOAT_EQ(curve.Evaluate(4), 5);
    EXPECT_EQ(JsonFields::Read<AnimationCurve>(JsonFields::Write(curve)), curve);
}

TEST(Gradient, MixesColourAndAlphaApart)
{
    const Gradient gradient{{{Color::Red, 0.2f}, {Color::Blue, 0.6f}}, {{0, 0}, {1, 0.5f}, {0.5f, 1}}};
    // At 0.4 colour is half way from 0.2 to 0.6, while alpha is at 0.4 / 0.5 = 0.8 between its own
    // keys.
    EXPECT_EQ(gradient.Evaluate(0.4f), Color(0.5f, 0, 0.5f, 0.8f));
    EXPECT_EQ(gradient.Evaluate(-1), Color(1, 0, 0, 0));
    EXPECT_EQ(gradient.Evaluate(2), Color(0, 0, 1, 0.5f));
    EXPECT_EQ(Gradient().Evaluate(0), Color::White);
}

}
