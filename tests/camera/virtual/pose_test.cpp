/*
 * Checks the arithmetic of poses without a stack or frames: how states are summed and blended,
 * where the solvers place a camera, and how noise sways it. Most solver checks go through
 * `OnScreen`, which projects a subject back onto the screen, so they state where it should appear
 * and not where the camera should stand. The dialogue solver is compared with `LookThrough`
 * instead.
 */
#include "camera/virtual/camera_solver_utility.h"
#include "camera/virtual/dialogue_camera_solver.h"
#include "camera/virtual/noise_handler.h"
#include "stack_fixture.h"

using Solver = CameraSolverUtility;

/// Where a point appears, in half screens from the centre, at an aspect of 2.
static Vector2 OnScreen(const CameraState& camera, Vector3 point)
{
    const Vector3 seen = camera.rotation.Inverse() * (point - camera.position);
    const float halfHeight = seen.z * std::tan(camera.fov / 2 * Mathx::DegreesToRadians);
    return {seen.x / (2 * halfHeight), seen.y / halfHeight};
}

TEST(CameraState, SumsByWeightAndComesBackToWeightOne)
{
    const CameraState half{{2, 0, 0}, Quaternion::Euler(0, 60, 0), 50, CameraState::All, 0.5f};
    CameraState sum;
    // The default weight is 0, and such a state leaves nothing behind, not even its control bits.
    sum.Add({.control = CameraState::All});
    EXPECT_EQ(sum.control, 0);
    sum.Add(half);
    // The sum holds weighted values, half of 60 here; `GetActualState` divides the weight out
    // again.
    EXPECT_NEAR(sum.eulerAngles().y, 30, 0.01f);
    EXPECT_EQ(sum.GetActualState(), half);
    EXPECT_EQ((sum + half).GetActualState(), half);
    EXPECT_FALSE(CameraState() == CameraState());  // a zero rotation equals none
    EXPECT_TRUE(CameraState().Equals({.weight = 3}));
    EXPECT_EQ(CameraState::Default.ToString(), "(0.00, 0.00, 0.00)-(0.00000, 0.00000, 0.00000, 1.00000)-0.00-1.00-7");
}

TEST(CameraState, AComponentThatOneSideDrivesStaysThroughALerp)
{
    // Mixed plainly, x would be 7 and the field of view 42.5. Since one side drives each of them,
    // they are taken whole, and just the weight goes from 0 to 1 by a quarter.
    const CameraState mixed =
        Solver::Lerp({.position = {9, 9, 9}, .fov = 30, .control = CameraState::Fov},
                     {.position = {1, 2, 3}, .fov = 80, .control = CameraState::Position, .weight = 1}, 0.25f);
    EXPECT_AT(mixed.position, 1, 2, 3);
    EXPECT_EQ(mixed.fov, 30);
    EXPECT_EQ(mixed.control, CameraState::Position | CameraState::Fov);
    EXPECT_EQ(mixed.weight, 0.25f);
}

TEST(CameraSolvers, PutTheirSubjectsWhereTheyAreWanted)
{
    const Vector3 front{1, 1, 0}, back{2, 1, 5};
    EXPECT_AT(Solver::LookComposition({}, {}, 5, 0, 0, 40, 2).position, 0, 0, -5);
    // The composition's x runs against the screen's, so a wanted 1 appears at -1.
    EXPECT_AT(OnScreen(Solver::LookComposition(back, {1, 0.5f}, 5, 30, 20, 40, 2), back).WithZ(), -1, 0.5f, 0);
    EXPECT_AT(Solver::GetPolarPosition(front, front + Vector3{-1, 0, -1}), 0, -135, 1.414f);

    const CameraState shoulder = Solver::SLookThrough(front, back, 1, 0.4f, 40, 2);
    EXPECT_NEAR(OnScreen(shoulder, back).x, 0, 0.001f);
    EXPECT_NEAR(std::abs(OnScreen(shoulder, front).x), 0.4f, 0.001f);

    const CameraState pair = Solver::SLookThrough(front, back, 1, 0.4f, -0.2f, 40, 2);
    EXPECT_NEAR(OnScreen(pair, front).x, OnScreen(shoulder, front).x, 0.001f);

    // The first two numbers are fractions of the whole width: 0.25 lies |2 * 0.25 - 1| = 0.5 half
    // screens from the centre, and 0.33 lies 0.34 from it.
    const CameraState through = Solver::LookThrough({.fov = 40}, front, back, {0.25f, 0.33f, 20}, 2);
    EXPECT_NEAR(std::abs(OnScreen(through, front).x), 0.5f, 0.001f);
    EXPECT_NEAR(std::abs(OnScreen(through, back).x), 0.34f, 0.001f);

    for (const CameraState& singular :
         {Solver::SLookThrough(front, front, 1, 0, 0, 0), Solver::SLookThrough(front, back, 1, 0, 0.3f, 40, 2),
          Solver::LookThrough(CameraState::Default, front, back, {0.5f, 0.5f, 20}, 2)})
        EXPECT_TRUE(std::isfinite(singular.position.Length() + singular.forward().Length()));
}

TEST(DialogueCameraSolver, FramesLikeLookThroughAndMirrorsItsSwing)
{
    const auto solver = Make<Tools::DialogueCameraSolver>();
    solver->aspect = 2;
    // `result` doesn't keep the node alive, so it can tell at the end that `Dispose` destroyed it.
    const Ref<Transform> result = solver->Calculate();
    const Vector3 left = Solver::LookThrough({.fov = 30}, solver->ftPosition, solver->btPosition, {0.25f, 0.33f, 20}, 2).position;
    EXPECT_AT(result->position(), left);

    solver->direction = Tools::DialogueCameraSolver::Direction::right;
    solver->backTargetPos = 0.5f;  // allows no framing, so the last one stays
    EXPECT_AT(solver->Calculate()->position(), left.x, left.y, -left.z);
    solver->btPosition = {0.05f, 9, 0};
    EXPECT_FALSE(solver->Calculate());
    solver->Dispose();
    DestroyPending();
    EXPECT_FALSE(result);
}

TEST(NoiseHandler, SwaysPitchAndYawByItsClockAndDropsTheRoll)
{
    const CameraState still{{1, 2, 3}, Quaternion::Euler(10, 20, 30), 40, CameraState::All, 1};
    PCCameraTool::NoiseHandler noise;
    const CameraState swayed = noise.MutateCameraState(still, 0.37f);
    EXPECT_EQ(swayed.position, still.position);
    EXPECT_NE(swayed.rotation, Quaternion::Euler(10, 20, 0));
    EXPECT_LT(Quaternion::Angle(swayed.rotation, Quaternion::Euler(10, 20, 0)), 12);
    // A step of 0 leaves the noise's clock where it is, so the same sway comes out.
    EXPECT_TRUE(noise.MutateCameraState(still, 0).Equals(swayed));
    noise.SetStrength(0);
    EXPECT_EQ(noise.MutateCameraState(still, 1).rotation, Quaternion::Euler(10, 20, 0));
}
