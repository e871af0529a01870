/*
 * Pins down the conventions of the maths types by worked examples: axes and turning order,
 * wrapping of angles, rounding, tolerances, and which edges belong to a shape. Many cases sit
 * where plain formulas break down, such as zero vectors, opposite directions, NaN and flat
 * matrices. Each test stands alone, and most results are compared within a tolerance because the
 * maths is done in floats.
 */
#include "host/maths/values.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

void ExpectNear(Vector3 a, Vector3 b, float tolerance = 1e-4f)
{
    EXPECT_LT(Vector3::Distance(a, b), tolerance)
        << a.x << " " << a.y << " " << a.z << " is not " << b.x << " " << b.y << " " << b.z;
}

TEST(Values, EulerAnglesTurnRollThenPitchThenYaw)
{
    // Y is up and Z is forward, and a yaw of 90 turns forward to the right.
    ExpectNear(Quaternion::Euler(0, 90, 0) * Vector3::Forward, Vector3::Right);
    ExpectNear(Quaternion::Euler(90, 0, 0) * Vector3::Forward, Vector3::Down);
    ExpectNear(Quaternion::Euler(0, 0, 90) * Vector3::Right, Vector3::Up);
    // Pitch first tips up to forward, then yaw turns that to the right. In the other order the
    // result would be forward.
    ExpectNear(Quaternion::Euler(90, 90, 0) * Vector3::Up, Vector3::Right);

    // Each pitch is within 90 degrees of level, since beyond that the same rotation has a second
    // set of angles and the comparison would fail.
    for (const Vector3 angles : {Vector3{10, 200, 300}, {350, 0, 90}, {271, 45, 1}, {0, 359, 180}}) {
        ExpectNear(Quaternion::Euler(angles).EulerAngles(), angles, 0.05f);
    }
    // Looking straight up or down only the sum or difference of yaw and roll counts.
    for (const float pitch : {90.0f, 270.0f}) {
        // At pitch 90 roll turns about the downward axis, so yaw 50 and roll 20 act as a yaw of
        // 30, and at 270 as one of 70. Roll is reported as 0, so rotations are compared and not
        // angles.
        const Quaternion q = Quaternion::Euler(pitch, 50, 20);
        EXPECT_EQ(q.EulerAngles().z, 0);
        EXPECT_LT(Quaternion::Angle(Quaternion::Euler(q.EulerAngles()), q), 0.2f);
    }
    // A tiny negative angle plus 360 rounds to exactly 360 in a float, which lies outside the
    // range.
    EXPECT_EQ((Quaternion{0, -1e-9f, 0, 1}).EulerAngles().y, 0);  // never 360
}

TEST(Values, LookRotationCopesWithZeroAndParallelDirections)
{
    EXPECT_EQ(Quaternion::LookRotation(Vector3::Zero), Quaternion::Identity);
    // The direction runs along the default up vector, so the usual cross product is zero and
    // another side axis has to be found.
    ExpectNear(Quaternion::LookRotation({0, 5, 0}) * Vector3::Forward, Vector3::Up);
    const Quaternion turned = Quaternion::LookRotation({-3, 0, -0.01f}, {0, 2, 0});
    ExpectNear(turned * Vector3::Up, Vector3::Up);
    ExpectNear(turned * Vector3::Forward, Vector3{-3, 0, -0.01f}.Normalized());
    // Opposite directions leave the axis open. Any half turn that ends at down will do.
    ExpectNear(Quaternion::FromTo(Vector3::Up, Vector3::Down) * Vector3::Up, Vector3::Down);
}

TEST(Values, RotationsBlendTheShortWay)
{
    const Quaternion from = Quaternion::Euler(0, 350, 0), to = Quaternion::Euler(0, 30, 0);
    // A quaternion and its negative are the same rotation, though == tells them apart. Blending
    // must still take the 40 degrees through zero: 350 + 0.75 * 40 = 380, which is 20.
    const Quaternion minus{-to.x, -to.y, -to.z, -to.w};
    EXPECT_FALSE(to == minus);
    for (const Quaternion& end : {to, minus}) {
        EXPECT_NEAR(Quaternion::Slerp(from, end, 0.75f).EulerAngles().y, 20, 0.01f);
        EXPECT_NEAR(Quaternion::RotateTowards(from, end, 15).EulerAngles().y, 5, 0.01f);
        EXPECT_NEAR(Quaternion::Angle(from, end), 40, 0.01f);
    }
    // A blend factor above 1 stops at the end.
    EXPECT_EQ(Quaternion::Angle(Quaternion::Slerp(from, to, 7), to), 0);

    float degrees;
    Vector3 axis;
    // The axis is normalised, and an angle above 180 is kept, not turned into 160 about the
    // opposite axis.
    Quaternion::AngleAxis(200, {0, 3, 0}).ToAngleAxis(degrees, axis);
    EXPECT_NEAR(degrees, 200, 0.01f);
    ExpectNear(axis, Vector3::Up);
}

TEST(Values, VectorsNormaliseTurnAndMove)
{
    // Vectors this short become zero instead of being blown up to length 1, which would only
    // magnify noise.
    EXPECT_EQ((Vector3{1e-5f, 0, 0}).Normalized().x, 0);
    EXPECT_EQ((Vector3{2e-5f, 0, 0}).Normalized().x, 1);
    // Equality of vectors allows a distance of about 1e-5.
    EXPECT_TRUE((Vector3{1, 2, 3} == Vector3{1, 2, 3.000009f}));
    EXPECT_FALSE((Vector3{1, 2, 3} == Vector3{1, 2, 3.00002f}));
    EXPECT_NEAR(Vector3::SignedAngle(Vector3::Forward, Vector3::Right, Vector3::Up), 90, 1e-3f);
    EXPECT_NEAR(Vector2::SignedAngle(Vector2::Right, Vector2::Down), -90, 1e-3f);
    EXPECT_EQ(Vector3::MoveTowards({0, 0, 0}, {0, 0, 2}, 5), (Vector3{0, 0, 2}));
    EXPECT_EQ(Vector3::MoveTowards({0, 0, 0}, {0, 0, 2}, 0.5f), (Vector3{0, 0, 0.5f}));
    // Direction and length blend separately: halfway between lengths 2 and 4 is 3, at 45 degrees.
    ExpectNear(Vector3::Slerp({2, 0, 0}, {0, 0, 4}, 0.5f), Vector3{3, 0, 3} / std::sqrt(2.0f));
    ExpectNear(Vector3::RotateTowards(Vector3::Up, Vector3::Down, Mathx::Pi, 0), Vector3::Down);
}

TEST(Values, SmoothDampSettlesWithoutPassingTheTarget)
{
    float value = 0, speed = 0;
    Vector3 place, velocity;
    for (int frame = 0; frame < 100; ++frame) {
        // The speed is passed by reference and carried from frame to frame, so each moving value
        // needs its own.
        value = Mathx::SmoothDamp(value, 10, speed, 0.2f, 20, 0.03f);
        place = Vector3::SmoothDamp(place, {0, 10, 0}, velocity, 0.2f, 20, 0.03f);
        ASSERT_LE(value, 10);
        ASSERT_NEAR(place.y, value, 1e-3f);
        // Eleven steps of 0.03 make 0.33 seconds, in which a speed of 20 covers at most 6.6.
        if (frame == 10) EXPECT_LT(value, 20 * 0.33f);  // held back by the greatest speed
    }
    EXPECT_NEAR(value, 10, 1e-3f);
    // A frame of no length must not divide by zero. The assignment also resets the speed that is
    // passed by reference.
    EXPECT_NEAR(Mathx::SmoothDamp(0, 10, speed = 0, 0.1f, Mathx::Infinity, 0), 0, 1e-6f);
}

TEST(Values, AnglesAndRangesWrap)
{
    EXPECT_FLOAT_EQ(Mathx::DeltaAngle(350, 10), 20);
    EXPECT_FLOAT_EQ(Mathx::DeltaAngle(10, 350), -20);
    // -540 is half a turn, and that comes out as 180 and not -180.
    EXPECT_FLOAT_EQ(Mathx::DeltaAngle(0, -540), 180);
    // The result isn't wrapped: 350 plus half of 20 is 360, not 0.
    EXPECT_FLOAT_EQ(Mathx::LerpAngle(350, 10, 0.5f), 360);
    EXPECT_FLOAT_EQ(Mathx::MoveTowardsAngle(10, 350, 5), 5);
    EXPECT_FLOAT_EQ(Mathx::Repeat(-1, 3), 2);
    EXPECT_FLOAT_EQ(Mathx::PingPong(4, 3), 2);
    // Halves go to the even neighbour, so 2.5 gives 2 and -3.5 gives -4.
    EXPECT_EQ(Mathx::Round(2.5f), 2);
    EXPECT_EQ(Mathx::Round(-3.5f), -4);
    // The tolerance grows with the numbers: 0.5 is little beside a million, but 1e-7 counts beside
    // 0.
    EXPECT_TRUE(Mathx::Approximately(1e6f, 1e6f + 0.5f));
    EXPECT_FALSE(Mathx::Approximately(0, 1e-7f));
}

TEST(Values, ToIntIsSafeForEveryNumber)
{
    EXPECT_EQ(Mathx::ToInt(-7.9), -7);
    // A plain cast is undefined outside the range of int, so the result stops at the nearest
    // limit, and NaN becomes 0.
    EXPECT_EQ(Mathx::ToInt(1e20f), INT32_MAX);
    EXPECT_EQ(Mathx::ToInt(-Mathx::Infinity), INT32_MIN);
    EXPECT_EQ(Mathx::ToInt(std::nanf("")), 0);
    EXPECT_EQ(Mathx::FloorToInt(-0.5f), -1);
}

TEST(Values, PerlinIsSmoothAndStaysInRange)
{
    // Starts the wrong way round, so that the first samples replace both.
    float low = 1, high = 0;
    for (float x = -20; x < 20; x += 0.11f) {
        const float value = Mathx::Perlin(x, x * 0.7f);
        EXPECT_LT(std::abs(Mathx::Perlin(x + 0.001f, x * 0.7f) - value), 0.01f);
        low = std::min(low, value);
        high = std::max(high, value);
    }
    EXPECT_GT(low, -0.1f);
    EXPECT_LT(high, 1.1f);
    // A constant would pass the other checks, so the samples must also spread.
    EXPECT_GT(high - low, 0.5f);
    // Gradient noise is zero at whole coordinates, which is 0.5 after the shift.
    EXPECT_FLOAT_EQ(Mathx::Perlin(-3, 8), 0.5f);
}

TEST(Values, MatricesPlaceAndInvert)
{
    const Quaternion turn = Quaternion::Euler(20, 130, 250);
    const Matrix4 m = Matrix4::Placement({1, 2, 3}, turn, {2, -3, 4});
    const Vector3 p{0.5f, -1, 7};
    // Placement scales first, then turns, then moves.
    ExpectNear(m.TransformPoint(p), turn * Vector3::Scale(p, {2, -3, 4}) + Vector3{1, 2, 3});
    ExpectNear(m.Inverse().TransformPoint(m.TransformPoint(p)), p);
    EXPECT_EQ(m * m.Inverse(), Matrix4::Identity);
    // Turning and moving don't change the volume, so only the scale counts: 2 * -3 * 4 = -24.
    EXPECT_NEAR(m.Determinant(), -24, 1e-3f);
    // A scale of 0 flattens space and can't be undone, so Inverse returns a default matrix.
    EXPECT_EQ((Matrix4::Placement({}, turn, {1, 0, 1})).Inverse(), Matrix4());
    // With a mirrored axis, rotation and scale can be split in more than one way, so only their
    // product is compared, with the move taken off.
    EXPECT_EQ(Matrix4::Placement({}, m.rotation(), m.scale()), Matrix4::Translate({-1, -2, -3}) * m);

    const Matrix4 view = Matrix4::Perspective(60, 1.5f, 0.3f, 100);
    EXPECT_EQ(view * view.Inverse(), Matrix4::Identity);
    // The view looks along negative Z, and depth runs from -1 at the near plane to 1 at the far
    // one.
    ExpectNear(view.ProjectPoint({0, 0, -0.3f}), {0, 0, -1});
    ExpectNear(view.ProjectPoint({0, 0, -100}), {0, 0, 1});
    ExpectNear(Matrix4::Orthographic(0, 800, 0, 600, 1, 11).ProjectPoint({800, 0, -11}), {1, -1, 1});
}

TEST(Values, BoxesPlanesAndRays)
{
    // Given as centre and size, so it reaches from -1, 0, -1 to 1, 2, 1 before the point stretches
    // it.
    Bounds box = Bounds::Of({0, 1, 0}, {2, 2, 2});
    box.Include({4, 1, 0});
    EXPECT_EQ(box, Bounds::MinMax({-1, 0, -1}, {4, 2, 1}));
    // Boxes that share just a corner count as touching.
    EXPECT_TRUE(box.Intersects(Bounds::MinMax({4, 2, 1}, {5, 5, 5})));
    EXPECT_FALSE(box.Intersects(Bounds::MinMax({4.1f, 0, 0}, {5, 5, 5})));
    // The point is 3 above and 4 in front of the box: 9 + 16 = 25.
    EXPECT_FLOAT_EQ(box.SquaredDistance({4, 5, 5}), 25);

    float distance;
    // The direction of length 9 is normalised, so the distance is the true 5 from -6 to -1. A box
    // behind the start is no hit.
    EXPECT_TRUE(box.Hits({{-6, 1, 0}, {9, 0, 0}}, distance));
    EXPECT_FLOAT_EQ(distance, 5);
    EXPECT_FALSE(box.Hits({{-6, 1, 0}, {-1, 0, 0}}, distance));
    EXPECT_FALSE(box.Hits({{-6, 3, 0}, {1, 0, 0}}, distance));

    // The order of the three points decides which way the normal faces.
    const Plane ground = Plane::Through({0, 2, 0}, {0, 0, 1}, {1, 0, 0});
    EXPECT_GT(ground.normal.y, 0);
    EXPECT_TRUE(Ray({0, 5, 0}, Vector3::Down).Hits(Plane::Through({0, 2, 0}, Vector3::Up), distance));
    EXPECT_FLOAT_EQ(distance, 3);
    EXPECT_FALSE(Ray({0, 5, 0}, Vector3::Up).Hits(Plane::Through({0, 2, 0}, Vector3::Up), distance));

    // The lower edges belong to a Rect and the upper ones don't, so rects side by side don't
    // overlap, unlike the boxes above.
    EXPECT_TRUE((Rect{0, 0, 10, 5}).Contains({0, 4.9f}));
    EXPECT_FALSE((Rect{0, 0, 10, 5}).Contains({10, 1}));
    EXPECT_FALSE((Rect{0, 0, 10, 5}).Overlaps({10, 0, 3, 3}));
}

TEST(Values, ColoursConvert)
{
    // Gray and black have no hue of their own but must still survive the way there and back.
    for (const Color& color : {Color{0.2f, 0.6f, 0.4f}, Color{0.9f, 0.1f, 0.8f}, Color::Red, Color::Gray, Color::Black}) {
        float hue, saturation, value;
        color.ToHsv(hue, saturation, value);
        EXPECT_EQ(Color::FromHsv(hue, saturation, value), color);
        EXPECT_EQ(color.Linear().Gamma(), color);
    }
    EXPECT_EQ(Color::FromHsv(1.0f / 3, 1, 1), Color::Green);
    // Parts are held within 0 to 1 and then rounded: 0.5 * 255 = 127.5 gives 128, and 0.25 * 255 =
    // 63.75 gives 64.
    EXPECT_EQ(Color32(Color{2, 0.5f, -1, 0.25f}), Color32(255, 128, 0, 64));
    EXPECT_EQ(Color(Color32(255, 0, 0)), Color::Red);
}

}
