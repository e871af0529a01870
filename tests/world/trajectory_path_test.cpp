/*
 * Steps a path component through simulated frames and checks its offset, its end events and the
 * geometry of its curve. The fixture builds the path on an inactive object, so a test can still
 * change speed, range or looping before Start enables it. Run then advances the frame loop, and
 * `ends` counts the end events.
 */
#include "world/boids/trajectory_path.h"

#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <gtest/gtest.h>

using namespace Draxen::Utility;
using namespace host;

namespace
{

/// A square of four sections, each taken to be 10 long.
struct PathTest : testing::Test {
    Ref<GameObject> object = GameObject::Create("path");
    Ref<TrajectoryPath> path;
    int ends = 0;

    void SetUp() override
    {
        // Must come before AddComponent, which could otherwise enable the path before its points
        // and lengths are set.
        object->SetActive(false);
        path = object->AddComponent<TrajectoryPath>();
        path->points = {{0, 0, 0}, {10, 0, 0}, {10, 0, 10}, {0, 0, 10}};
        path->sectionLength = {10, 10, 10, 10};
        path->totalLength = 40;
        path->moveSpeed = 30;
        path->onPathEnd.Add([this] { ++ends; });
    }
    void TearDown() override { DestroyNow(object.Get()); }

    void Start() { object->SetActive(true); }
    void Run(int ticks)
    {
        // 0.034 is just above a thirtieth of a second. At speed 30 a tick covers 1.02 units.
        for (int i = 0; i < ticks; ++i) FrameLoop::Step(0.034f);  // a tick each
    }
};

TEST_F(PathTest, MovesThirtyTimesASecondByTheTimePassed)
{
    Start();
    for (int i = 0; i < 3; ++i) FrameLoop::Step(0.01f);
    EXPECT_EQ(path->current().offset, 0);
    FrameLoop::Step(0.01f);
    // Three steps make 0.03 seconds, too short for a tick. The fourth makes 0.04, and the tick
    // moves by all of it: 30 * 0.04 = 1.2.
    EXPECT_NEAR(path->current().offset, 1.2f, 1e-4f);
    Run(10);
    EXPECT_NEAR(path->current().offset, 11.4f, 1e-3f);
    EXPECT_EQ(path->current().sectionId, 1);
    EXPECT_NEAR(path->current().sectionAmount, 0.14f, 1e-4f);
    path->Pause();
    Run(1);
    EXPECT_NEAR(path->current().offset, 11.4f, 1e-3f);
}

TEST_F(PathTest, StopsOrGoesRoundAtTheEnd)
{
    path->partialPath = true;
    path->pathStart = 35;
    path->pathEnd = 5;
    path->loop = false;
    Start();
    // The range runs across the seam: 5 from 35 to 40 and 5 more from 0.
    EXPECT_EQ(path->pathLength(), 10);
    Run(20);
    EXPECT_FALSE(path->isPlaying());
    EXPECT_EQ(ends, 1);
    EXPECT_FLOAT_EQ(path->current().offset, 5);

    path->loop = true;
    path->Play();
    Run(20);  // 20.4 units on a range of 10
    EXPECT_EQ(ends, 3);
    // 20.4 passes the end twice, raising the count from 1 to 3, and the remaining 0.4 is added to
    // the start at 35.
    EXPECT_NEAR(path->current().offset, 35.4f, 1e-3f);
}

TEST_F(PathTest, RunsTheWholeLoopBackwards)
{
    path->moveSpeed = -30;
    path->loop = false;
    Start();
    Run(1);
    EXPECT_EQ(ends, 0);
    // Going backwards from 0 starts at 40 without counting an end: 40 - 1.02 = 38.98. It takes the
    // fortieth tick, at 40.8 units, to arrive.
    EXPECT_NEAR(path->current().offset, 38.98f, 1e-3f);
    Run(39);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(path->isPlaying());
    EXPECT_EQ(path->current().offset, 0);
}

TEST_F(PathTest, WaitsWhenItIsNotToPlayAtOnce)
{
    path->playOnEnable = false;
    path->pathStart = 12;
    Start();
    Run(2);
    EXPECT_FALSE(path->isPlaying());
    EXPECT_EQ(path->current().offset, 12);
}

TEST_F(PathTest, PassesThroughItsPoints)
{
    const TrajectoryPath& square = *path;
    EXPECT_EQ(square[-1], square[3]);
    EXPECT_EQ(square[4], square[0]);
    for (int i = 0; i < 4; ++i) {
        EXPECT_EQ(path->EvaluatePosition(i, 0), square[i]);
        EXPECT_EQ(path->EvaluatePosition(i, 1), square[i + 1]);
    }
    // Offset 15 is the middle of section 1. There a Catmull-Rom curve weighs its four points -1,
    // 9, 9, -1 over 16, so x is 180 / 16 = 11.25, outside the square.
    EXPECT_EQ(path->EvaluatePosition(15.0f), (Vector3{11.25f, 0, 5}));
    // A difference across 0.002 of the section approximates the slope, so the tangent is measured
    // per whole section, not per unit of length.
    const Vector3 ahead = path->EvaluatePosition(1, 0.501f) - path->EvaluatePosition(1, 0.499f);
    EXPECT_LT(Vector3::Distance(ahead / 0.002f, path->EvaluateTangent(1, 0.5f)), 0.01f);
    EXPECT_EQ(path->GetSectionInfo(40.0f).sectionId, 0);
    EXPECT_EQ(path->GetSectionInfo(40.0f).offset, 0);
    EXPECT_EQ(path->GetSectionInfo(-5.0f).sectionId, 3);
}

TEST_F(PathTest, FindsTheNearestPlace)
{
    for (const float offset : {3.0f, 17.5f, 39.0f}) {
        // A round trip: offset to position, then back through the overload that searches for the
        // nearest place.
        EXPECT_NEAR(path->GetSectionInfo(path->EvaluatePosition(offset)).offset, offset, 0.02f);
    }
}

}
