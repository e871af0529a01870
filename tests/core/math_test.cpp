/*
 * Checks the geometry helpers: comparing with a tolerance, bit flags, squared distances between
 * segments, taking matrices apart and testing boxes against planes. Most cases are plain values
 * worked out by hand. The tests on places and on the camera build real game objects, because those
 * helpers read world transforms. Rotations taken from matrices are compared by angle, since two
 * quaternions of opposite sign mean the same turn.
 */
#include "core/engine/frustum_planes.h"
#include "core/engine/matrix_extensions.h"
#include "core/math_util.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"

#include <gtest/gtest.h>

using namespace Draxen;
using namespace Draxen::Utility;

namespace
{

TEST(MathUtil, ComparesEachComponentStrictly)
{
    // A difference of 0.001 already fails by default, while 0.0009 passes. Vectors are compared
    // component by component, so 0.0009 off in all three still passes, although the distance
    // between the points is about 0.0016.
    EXPECT_FALSE(MathUtil::Approximately(1.0f, 1.001f));
    EXPECT_TRUE(MathUtil::Approximately(1.0f, 1.0009f));
    EXPECT_TRUE(MathUtil::Approximately(Vector3{1, 2, 3}, Vector3{1.0009f, 1.9991f, 3.0009f}));
    EXPECT_FALSE(MathUtil::Approximately(Vector3{1, 2, 3}, Vector3{1, 2, 3.002f}));
    // These two quaternions are the same rotation, yet they differ here because the bare
    // components are compared.
    EXPECT_FALSE(MathUtil::Approximately(Quaternion{0, 0, 0, 1}, Quaternion{0, 0, 0, -1}));
    EXPECT_FALSE(MathUtil::Approximately(Color{1, 1, 1, 1}, Color{1, 1, 1, 0.5f}));
    EXPECT_TRUE(MathUtil::Approximately(Color{1, 1, 1, 1}, Color{1, 1, 1, 0.5f}, 0.6f));
}

TEST(MathUtil, ComparesPlacesInTheWorld)
{
    const Ref<GameObject> parent = GameObject::Create("parent"), child = GameObject::Create("child");
    parent->transform().SetPosition({0, 5, 0});
    parent->transform().SetLocalScale({2, 2, 2});
    // With false the child keeps its local values, so at local zero it lands on the parent's
    // place, (0, 5, 0).
    child->transform().SetParent(&parent->transform(), false);
    EXPECT_TRUE(MathUtil::ApproximatelyWithoutScale(parent->transform(), child->transform()));
    child->transform().SetLocalEulerAngles({0, 1, 0});
    EXPECT_FALSE(MathUtil::ApproximatelyWithoutScale(parent->transform(), child->transform()));
}

TEST(MathUtil, FindsBrokenNumbers)
{
    for (const float broken : {Mathx::Infinity, -Mathx::Infinity, std::nanf("")}) {
        EXPECT_TRUE(MathUtil::IsInfinityOrNaN(Vector3{0, 0, broken}));
        EXPECT_TRUE(MathUtil::IsInfinityOrNaN(Quaternion{0, 0, 0, broken}));
    }
    // The limits are near: 3.4e38 is just below the largest float and 1e-45 rounds to the smallest
    // one above zero. Both are still ordinary numbers.
    EXPECT_FALSE(MathUtil::IsInfinityOrNaN(3.4e38f));
    EXPECT_FALSE(MathUtil::IsInfinityOrNaN(Vector4{1e-45f, 0, 0, 0}));
}

TEST(MathUtil, FlagPositionsWrap)
{
    // A position is taken modulo the width of the flags: 33 means bit 1 of 32, 104 means bit 40 of
    // 64, and -32 means bit 0, which turns 0xff into 0xfe.
    EXPECT_TRUE(MathUtil::BitToBool(uint32_t(2), 33));
    EXPECT_TRUE(MathUtil::BitToBool(uint64_t(1) << 40, 104));
    EXPECT_EQ(MathUtil::BoolToBit(0, 31, true), 0x80000000u);
    uint32_t flags = 0xff;
    MathUtil::UpdateBit(flags, -32, false);
    EXPECT_EQ(flags, 0xfeu);
}

TEST(TriggerUtil, MeasuresToTheNearestPlaceOfASegment)
{
    // Results are squared. Above the middle the nearest place is (2, 0, 0), giving 3² = 9; past
    // the end it is (4, 0, 0), giving 3² + 4² = 25. A segment without length counts as a point, so
    // nothing may be divided by its length.
    EXPECT_FLOAT_EQ(TriggerUtil::SqrDistPoint2Segment({0, 0, 0}, {4, 0, 0}, {2, 3, 0}), 9);
    EXPECT_FLOAT_EQ(TriggerUtil::SqrDistPoint2Segment({0, 0, 0}, {4, 0, 0}, {7, 4, 0}), 25);
    EXPECT_FLOAT_EQ(TriggerUtil::SqrDistPoint2Segment({1, 0, 0}, {1, 0, 0}, {1, 2, 0}), 4);

    const auto distance = TriggerUtil::ClosestPointSegment2Segment;
    EXPECT_FLOAT_EQ(distance({0, 0, 0}, {4, 0, 0}, {1, 2, 0}, {9, 2, 0}), 4);      // parallel
    EXPECT_FLOAT_EQ(distance({0, 0, 0}, {4, 0, 0}, {2, 1, -3}, {2, 1, 3}), 1);     // crossing above
    // From (1, 0, 0) the nearest place is (4.5, 3.5, 0), halfway along the second segment: 3.5² +
    // 3.5² = 24.5.
    EXPECT_FLOAT_EQ(distance({0, 0, 0}, {1, 0, 0}, {5, 3, 0}, {4, 4, 0}), 24.5f);  // end to end
    // The second line would come nearest at (0.5, 0.5, 0), beyond its end, so the place is held at
    // (1, 1, 0).
    EXPECT_FLOAT_EQ(distance({0, 0, 0}, {1, 0, 0}, {9, 9, 0}, {1, 1, 0}), 1);
    EXPECT_FLOAT_EQ(distance({2, 1, 0}, {2, 1, 0}, {0, 0, 0}, {4, 0, 0}), 1);  // a point and a segment
    EXPECT_FLOAT_EQ(distance({0, 0, 0}, {4, 0, 0}, {5, 1, 0}, {5, 1, 0}), 2);
    EXPECT_FLOAT_EQ(distance({2, 1, 0}, {2, 1, 0}, {2, 3, 0}, {2, 3, 0}), 4);
}

TEST(MatrixExtensions, TakesPlacementsApart)
{
    const Quaternion turn = Quaternion::Euler(30, 200, 70);
    // The scale is uneven on purpose: the rotation comes out right only if the scale is first
    // taken out of the axes.
    const Matrix4 placed = Matrix4::Placement({1, 2, 3}, turn, {2, 3, 4});
    EXPECT_EQ(MatrixExtensions::ExtractPosition(placed), (Vector3{1, 2, 3}));
    EXPECT_TRUE(MathUtil::Approximately(MatrixExtensions::ExtractScale(placed), Vector3{2, 3, 4}));
    EXPECT_LT(Quaternion::Angle(MatrixExtensions::ExtractRotation(placed), turn), 0.1f);

    // The half turn has w = 0, where a formula that divides by w breaks down.
    for (const Quaternion& q : {turn, Quaternion::Euler(0, 180, 0), Quaternion::Euler(-80, 10, 10)}) {
        const Quaternion read = MatrixExtensions::QuaternionFromMatrix(Matrix4::Rotate(q));
        EXPECT_LT(Quaternion::Angle(read, q), 0.1f);
        EXPECT_GE(read.w, 0);
    }
}

TEST(FrustumPlanes, PutBoxesInsideOutsideOrBetween)
{
    // A plane is a normal and an offset, and a point is inside where their sum is positive: the
    // second one gives 10 - y.
    const std::vector<Vector4> planes{{1, 0, 0, 0}, {0, -1, 0, 10}};  // x above 0, y below 10
    struct Case {
        Vector3 center;
        IntersectResult expected;
    };
    // The size is half the box. At x 1 the box spans 0 to 2 and touches the plane from inside,
    // which is Partial; at x -1 it spans -2 to 0 and touches from outside, which is Out.
    for (const auto& [center, expected] : {Case{{2, 0, 0}, IntersectResult::In}, Case{{0.5f, 0, 0}, IntersectResult::Partial},
                                           Case{{1, 0, 0}, IntersectResult::Partial}, Case{{-1, 0, 0}, IntersectResult::Out},
                                           Case{{5, 11, 0}, IntersectResult::Out}}) {
        EXPECT_EQ(FrustumPlanes::Intersect(planes, center, Vector3::One), expected) << center.x;
        EXPECT_EQ(FrustumPlanes::SimpleIntersect(planes, center, Vector3::One), expected != IntersectResult::Out);
    }
    // Without planes there is nothing to be outside of.
    EXPECT_EQ(FrustumPlanes::Intersect({}, {}, {}), IntersectResult::In);
}

TEST(FrustumPlanes, ComeFromACamera)
{
    const Ref<GameObject> object = GameObject::Create("camera");
    const Ref<Camera> camera = object->AddComponent<Camera>();
    object->transform().SetPosition({100, 0, 0});
    object->transform().SetEulerAngles({0, 90, 0});  // looks along x

    Vector4 planes[6];
    FrustumPlanes::FromCamera(*camera, planes);
    EXPECT_EQ(FrustumPlanes::Intersect(planes, {120, 0, 0}, Vector3::One), IntersectResult::In);
    EXPECT_EQ(FrustumPlanes::Intersect(planes, {80, 0, 0}, Vector3::One), IntersectResult::Out);
    // The centre is in view, but the box reaches 100 to either side along z, at a distance of only
    // 20.
    EXPECT_EQ(FrustumPlanes::Intersect(planes, {120, 0, 0}, {1, 1, 100}), IntersectResult::Partial);
    // A frustum has six planes, so room for five is refused.
    EXPECT_THROW(FrustumPlanes::FromCamera(*camera, std::span(planes, 5)), std::invalid_argument);
    DestroyNow(object.Get());
}

}
