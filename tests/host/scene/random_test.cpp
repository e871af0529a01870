/*
 * Checks the bounds, repeatability and even spread of the random numbers, with fixed seeds so that
 * each run draws alike.
 */
#include "host/scene/random.h"

#include <gtest/gtest.h>

#include <set>

using namespace host;

namespace
{

TEST(Random, RangesKeepTheirEnds)
{
    Random::Seed(7);
    std::set<int> drawn, below;
    for (int i = 0; i < 200; ++i) {
        drawn.insert(Random::Range(-1, 2));
        // With the ends reversed the first still counts and the second does not: from 3 down to 1
        // gives 3 and 2.
        below.insert(Random::Range(3, 1));
        const float value = Random::Range(5.0f, 6.0f);
        ASSERT_TRUE(value >= 5 && value <= 6);
    }
    EXPECT_EQ(drawn, (std::set<int>{-1, 0, 1}));
    EXPECT_EQ(below, (std::set<int>{2, 3}));
    EXPECT_EQ(Random::Range(4, 4), 4);
    // The distance between these ends is 4294967295, more than an int can hold.
    Random::Range(INT32_MIN, INT32_MAX);
}

TEST(Random, EqualSeedsGiveEqualNumbers)
{
    const auto draw = [](int seed) {
        Random::Seed(seed);
        return std::vector{Random::Value(), Random::InsideUnitSphere().y, Random::Rotation().w};
    };
    EXPECT_EQ(draw(3), draw(3));
    EXPECT_NE(draw(3), draw(4));
    EXPECT_NE(draw(0), draw(-1));
}

TEST(Random, FillsTheSphereAndAllDirectionsEvenly)
{
    Random::Seed(1);
    Vector3 centre, pointed;
    int inner = 0;
    constexpr int count = 4000;
    for (int i = 0; i < count; ++i) {
        const Vector3 place = Random::InsideUnitSphere();
        ASSERT_LE(place.Length(), 1.0001f);
        centre += place / count;
        inner += place.Length() < 0.5f;
        pointed += Random::Rotation() * Vector3::Forward / count;
    }
    EXPECT_LT(centre.Length(), 0.05f);
    EXPECT_LT(pointed.Length(), 0.05f);
    // Half the radius holds an eighth of the volume, so 500 of the 4000 points are expected, give
    // or take 100.
    EXPECT_NEAR(inner, count / 8, count / 40);
}

}
