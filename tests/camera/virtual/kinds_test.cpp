/*
 * Pushes various kinds of virtual camera onto a stack and compares the pose that reaches the view
 * with numbers worked out by hand. Apart from the last test, which mixes kinds and blends at
 * random, the pushes have no blend, so the view shows the camera's own motion. Drags and zooms
 * show once `Play` has run the stack, which is why a check follows a `Play` and not the input
 * itself. Some cameras are made in a script and stay in a Lua global, through which later chunks
 * reach them.
 */
#include "camera/virtual/clips/animation_virtual_camera.h"
#include "camera/virtual/explore/home_virtual_camera.h"
#include "camera/virtual/explore/story_virtual_camera.h"
#include "camera/virtual/explore/super_free_camera.h"
#include "camera/virtual/framing/fishing_camera.h"
#include "camera/virtual/framing/limit_angle_camera.h"
#include "camera/virtual/framing/lookat_camera.h"
#include "camera/virtual/framing/s_look_through_camera.h"
#include "camera/virtual/paths/npc_showup_camera.h"
#include "camera/virtual/paths/step_virtual_camera.h"
#include "camera/virtual/paths/timeline_virtual_camera.h"
#include "camera/virtual/paths/track_virtual_camera.h"
#include "host/animation/animation_clip.h"
#include "host/device/device_input.h"
#include "stack_fixture.h"

#include <random>

using KindsTest = StackTest;

TEST_F(KindsTest, AHomeCameraPansAndZoomsWithinItsLimits)
{
    const auto home = Push(FromScript<HomeVirtualCamera>(R"(
        home, edges = Draxen.Game.HomeVirtualCamera.New(), ""
        home:InitCameraConfig {posLeftBottom = Vector2(-4, -4), posRightTop = Vector2(4, 4), maxHeight = 9}
        home:SetCameraArriveEdgeCallback(function(edge) edges = edges .. edge end)
        return home)"));
    home->UseCurrentAsBegin();
    home->EnterHomeCamera({0, 6, 0}, {90, 0, 0}, 50, 1);
    Play(0.5f);
    home->SetPause(true);
    Play(0.5f);
    EXPECT_AT(position(), 0, 4, 0);
    home->SetPause(false);
    home->StepTo(1.5f);

    // Both inputs go far beyond the limits. The corners' second number bounds the world's z, so
    // the view ends at x = -4 and z = 4, at the maximum height of 9.
    home->CameraDrag({-100, 100});
    Play(0.3f);
    home->CameraZoom(100);
    Play(0.3f);
    EXPECT_AT(position(), -4, 9, 4);
    // The first 4 is what the callback gathered, from one call although the drag met two sides.
    // Then 7 is pulled back to 4 and 1 stays, with 2 as the side that was met.
    EXPECT_EQ(lua->DoString("return table.concat({edges, home:MakePositionInRange(7, 1)}, ' ')").As<std::string>(), "4 2 4 1");
    EXPECT_TRUE(lua->DoString(R"(local state, same = home:GetCurrentCameraState(), home:GetCurrentCameraState()
        return state.fov == 50 and state == same and (state + same).fov == 100)")
                    .As<bool>());

    for (int times = 0; times < 2; ++times) {
        home->QuitHomeCamera();
        Play(1.1f);
        EXPECT_AT(position(), 0, 2, 0);
    }
    home->CameraZoom(1);
    home->Deactive();
    Play(FRAME);
    EXPECT_FALSE(stack->isProcessing());
}

TEST_F(KindsTest, AStoryCameraStopsStraightDownAndStraightUp)
{
    for (const float side : {1.0f, -1.0f}) {
        const auto story = Push<StoryVirtualCamera>();
        story->SetFixCamera({}, Quaternion::Euler(72 * side, 137, 0), 40);
        lua->SetGlobal("story", Value::Of(story));
        lua->DoString("story:InitExplore {angle = Vector2(30, 40), angleSpeed = 1}");
        // Five drags of 8 ask for 112 degrees and the limit of 30 allows 102, but the pitch stops
        // at 90. The excess isn't kept: 45 back leads to 45 degrees, whose sine is the root of a
        // half, and not to 57.
        for (int i = 0; i < 5; ++i) {
            story->CameraDrag({0, -8 * side});
            Play(0.3f);
        }
        EXPECT_NEAR(forward().y, -side, 0.001f);
        story->CameraDrag({0, 45 * side});
        Play(0.3f);
        EXPECT_NEAR(forward().y, -side * std::sqrt(0.5f), 0.001f);
        // Straight up or down, a rotation no longer tells yaw from roll, so the yaw must be kept
        // apart from it.
        EXPECT_NEAR(yaw(), 137, 0.1f);
    }
}

TEST_F(KindsTest, AStoryCameraFacingSouthTurnsTheShortWayAndReportsItsLimits)
{
    const auto story = Push(FromScript<StoryVirtualCamera>(R"(
        local story = Draxen.Game.StoryVirtualCamera.New()
        story:ControlCamera(true, true, true)
        story:SetFixCamera(Vector3(0, 0, 0), Quaternion.Euler(0, 170, 0), 40)
        story:InitExplore {angle = Vector2(10, 20), angleSpeed = 1}
        return story)"));
    std::string limits;
    story->SetMaxAngleCallback([&](int limit) { limits += std::to_string(limit); });
    // 170 + 15 is 185, shown as -175. The range runs from 150 to 190, so no limit is reported
    // although the sign has changed.
    story->CameraDrag({15, 0});
    Play(0.3f);
    EXPECT_NEAR(yaw(), -175, 0.01f);
    EXPECT_EQ(limits, "");
    // Yaw stops at 190, shown as -170, and pitch at its own limit of 10, so one drag reports two
    // limits.
    story->CameraDrag({50, 50});
    Play(0.3f);
    EXPECT_NEAR(yaw(), -170, 0.01f);
    EXPECT_EQ(limits, "14");
    float angle = -175;
    // Taken as it is, -175 lies below 150 and is raised to it; as a direction it would have been
    // 185 and in range.
    EXPECT_EQ(story->MakeAngleInRange(angle, 170, 20), -1);  // the scripts' function takes angles as they are
    EXPECT_EQ(angle, 150);
    EXPECT_AT(position() + forward() * 2, Quaternion::Euler(0, 170, 0) * Vector3{0, 0, 2});
    story->CameraZoom(-99);
    Play(0.3f);
    EXPECT_EQ(fov(), 30);

    const Vector3 place = position();
    story->EnterExploreCamera({5, 5, 5}, {0, 90, 0}, 60, 1);
    Play(1.1f);
    EXPECT_AT(position(), 5, 5, 5);
    EXPECT_NEAR(yaw(), 90, 0.01f);
    story->QuitExploreCamera();
    Play(1.1f);
    EXPECT_AT(position(), place.x, place.y, place.z);
    EXPECT_EQ(fov(), 30);
}

TEST_F(KindsTest, ATrackStartsAtTheViewAndStaysOnItsLastNode)
{
    // The string ends the list, so the node at 99 isn't used. The second node names no field of
    // view and ends on the view's 40.
    const auto track = Push(FromScript<TrackVirtualCamera>(R"(
        track = Draxen.Game.TrackVirtualCamera.New()
        track:Configure({{position = Vector3(2, 2, 0), time = 1, FOV = 60, rotation = Quaternion.Euler(0, 10, 0)},
                         {position = Vector3(6, 2, 0), time = 3, euler = Vector3(0, 90, 0)},
                         "the end", {position = Vector3(99, 0, 0), time = 4}}, nil)
        return track)"));
    // The failed call must leave the track as it was, for the checks below go on with it.
    EXPECT_FALSE(lua->DoString("return pcall(track.Configure, track, {{position = 'here'}}, nil)").As<bool>());
    Play(0.5f);
    EXPECT_AT(position(), 1, 2, 0);
    EXPECT_NEAR(fov(), 50, 0.01f);
    // Two seconds in is half way from the node at 1 to the node at 3: x from 2 to 6 gives 4, yaw
    // from 10 to 90 gives 50.
    Play(1.5f);
    EXPECT_AT(position(), 4, 2, 0);
    EXPECT_NEAR(yaw(), 50, 0.01f);
    Play(3);
    EXPECT_AT(position(), 6, 2, 0);
    EXPECT_EQ(fov(), 40);
}

TEST_F(KindsTest, ScriptsSetAPoseAndReadWhatIsShown)
{
    lua->SetGlobal("anchor", Value::Of(Ref<Transform>(Node({5, 0, 0}))));
    Push(FromScript<VirtualCameraBase>(R"(
        camera = Draxen.Game.VirtualCameraBase.New()
        camera:UpdateCameraState(Vector3(0, 2, 0), Vector3(0, 90, 0), 30, 1)
        camera:ControlCamera(true, false, true)
        camera:RelayOn(anchor)
        return camera)"));
    Play(FRAME);
    EXPECT_AT(position(), 5, 2, 0);
    EXPECT_EQ(yaw(), 0);
    // Two halves of 40 add up to 40. `Equals` leaves the weight out, as the sum has 1 and `own`
    // 0.5.
    EXPECT_EQ(lua->DoString(R"(
        local own, sum = camera.certainState, Draxen.Game.CameraState.New()
        own.weight = 0.5
        sum:Add(own)
        sum:Add(own)
        return table.concat({own.fov, camera.currentState.fov, tostring(sum:Equals(own))}, " "))")
                  .As<std::string>(),
              "40 30 true");
}

TEST_F(KindsTest, StepAndTimelineCamerasTakeAtLeastATenthOfASecond)
{
    const auto step = Push<StepVirtualCamera>();
    step->ControlCamera(true, true, true);
    // A time of 0 sets the pose at once, so the next move starts from x = 1. Its 0.05 counts as
    // 0.1, and 0.04 of that gives 1 + 5 * 0.4 = 3.
    step->UpdateCameraState({1, 0, 0}, {}, 30, 0);
    step->UpdateCameraState({6, 0, 0}, {}, 30, 0.05f);
    Play(0.04f);
    EXPECT_AT(position(), 3, 0, 0);

    Push<TimelineVirtualCamera>()->SetAnimFromTo({}, {}, 10, {0, 0, 5}, {}, 20, 0);
    Play(0.04f);
    EXPECT_AT(position(), 0, 0, 2);
    EXPECT_EQ(fov(), 40);
}

TEST_F(KindsTest, AShowupFliesThereAndBackInUnscaledTime)
{
    Time::timeScale = 0;
    Transform* const target = Node({8, 2, 0});
    const auto showup = Make<NpcShowupCamera>();
    // 1, 2 and 4 are moments and not lengths: it arrives at 1, leaves at 2 and is back at 4, so at
    // 2.5 a quarter of the way back is done and x is 6.
    showup->Configure(target, target, 25, 1, 2, 4);
    Push(showup);
    for (const float x : {4.0f, 8.0f, 8.0f, 8.0f, 6.0f, 4.0f, 2.0f}) {
        Play(0.5f);
        EXPECT_AT(position(), x, 2, 0);
    }
    // An arrival at 0 leaves no time to divide by, and the camera must stand at the target from
    // its first tick.
    showup->Configure(target, target, 25, 0, 2, 4);
    showup->Active();
    showup->ForceTick();
    EXPECT_AT(showup->GetCameraState().position, 8, 2, 0);
}

TEST_F(KindsTest, AClipPlaysAtItsAnchorAndSwitchesTheFieldOfView)
{
    const auto clip = New<AnimationClip>();
    clip->legacy = true;
    clip->SetCurve("MainCamera", "Transform", "localPosition.z", AnimationCurve::Linear(0, 0, 2, 4));
    clip->AddEvent({.time = 0.5f, .function = "SetCameraFov", .floatParameter = 25});
    clip->AddEvent({.time = 1.5f, .function = "ResetCameraFov"});
    const auto camera = Push(Make<AnimationVirtualCamera>(clip.Get()));
    camera->Configure(clip.Get(), false, false);
    // The anchor faces along x, so the clip's z of 2 after a second becomes x = 12.
    camera->RelayOn({10, 0, 0}, {0, 90, 0});
    Play(1);
    EXPECT_AT(position(), 12, 0, 0);
    EXPECT_EQ(fov(), 25);
    Play(0.6f);
    EXPECT_EQ(fov(), 40);
    Play(0.5f);
    EXPECT_FALSE(stack->isProcessing());
    // The third argument makes the clip repeat, and its clock isn't set back: 2.1 + 0.4 is 2.5,
    // which is 0.5 into the second round and gives z = 1.
    camera->Configure(clip.Get(), false, true);
    Play(0.4f);
    EXPECT_AT(position(), 11, 0, 0);
    // Now the shown pose is the anchor: 11, plus the z of 2 at one second into the round.
    camera->RelayOnCameraState();
    Play(0.5f);
    EXPECT_AT(position(), 13, 0, 0);

    camera->Dispose();
    DestroyPending();
    EXPECT_FALSE(GameObject::Find("AnimationVirtualCamera"));
    DestroyNow(clip.Get());
}

TEST_F(KindsTest, BoneFramingsTakeDragsWithinTheirLimitsAndFreezeWithoutTheirBone)
{
    Transform* const bone = Node({});
    bone->SetEulerAngles({0, 90, 0});
    const auto follow = Push<RotationFollowCamera>();
    follow->Prepare(bone, {}, {}, 4, 30);
    follow->EnableControl({0, 0, -10, 10}, Vector4::One);
    input->InGameCameraDrag({9999, 9999});
    Play(FRAME);
    EXPECT_NEAR(yaw(), 110, 0.01f);
    follow->DisableControl();
    // Damping covers 5 * 0.02, a tenth, of what is left in a frame. The target is straight behind
    // the bone again, as the drag was dropped with the control.
    follow->Damping(5, false);
    const Vector3 before = position();
    Play(FRAME);
    EXPECT_AT(position(), Vector3::Lerp(before, {-4, 0, 0}, 0.1f));

    const auto lookat = Push<LookatCamera>();
    lookat->Prepare(bone, {}, {}, 4, 30);
    input->InGameCameraDrag({99, 99});  // he doesn't control it yet
    lookat->EnableControl({-30, 30}, {5, 6}, Vector2::One, 1);
    Play(FRAME);
    EXPECT_AT(position(), -0.035f, 0.035f, -4);
    input->InGameCameraZoom(9999);
    // The zoom ends at 6 and the pitch at 30 degrees, hence 6 * sin 30 = 3 up and 6 * cos 30 =
    // 5.196 back.
    lookat->Prepare(bone, {}, {}, 5, 30);  // the zoom stays, within its range
    input->InGameCameraDrag({-25, 9999});
    Play(FRAME);
    EXPECT_AT(position(), 0, 3, -5.196f);
    // Without a zoom range the distance is the 5 of `Prepare`, giving 2.5 and 4.33. The second
    // turn shows that the zoom sent after the first did nothing.
    lookat->EnableControl({-30, 30}, {}, Vector2::One, 1);  // he may turn it, but not zoom
    for (int turns = 0; turns < 2; ++turns) {
        Play(FRAME);
        EXPECT_AT(position(), 0, 2.5f, -4.33f);
        input->InGameCameraZoom(9999);
    }
    DestroyNow(&bone->gameObject());
    input->InGameCameraDrag({99, 99});
    Play(FRAME);
    EXPECT_AT(position(), 0, 2.5f, -4.33f);
}

TEST_F(KindsTest, DragsLeadAsFarAtAnyFrameRate)
{
    for (const float frame : {0.01f, 0.05f}) {
        const auto limited = Push<LimitAngleCamera>();
        limited->Prepare(Node({}), {}, {}, 4, 30);
        limited->EnableControl({-90, 90, -90, 90}, Vector4::One);
        const auto story = FromScript<StoryVirtualCamera>(R"(
            local story = Draxen.Game.StoryVirtualCamera.New()
            story:ControlCamera(true, true, true)
            story:SetFixCamera(Vector3(0, 0, 0), Quaternion.Euler(0, 0, 0), 40)
            story:InitExplore {angle = Vector2(90, 90)}
            return story)");
        for (int i = 0; i < 10; ++i) {
            input->InGameCameraDrag({25, 0});
            story->CameraDrag({6, 0});
            story->Tick();
            Play(frame, frame);
        }
        // Ten drags add up to 250 and 60, which give 10 and 30 degrees whether a frame lasts 0.01
        // or 0.05.
        EXPECT_NEAR(yaw(), 10, 0.01f);
        Push(story);
        Play(0.5f, frame);
        EXPECT_NEAR(yaw(), 30, 0.01f);
    }
}

TEST_F(KindsTest, FishingAimsWithinItsRangeZoomsOnTheHookAndShakesInAStruggle)
{
    const auto fishing = Push<FishingCamera>();
    fishing->Prepare({}, {0, 0, 10}, {1, 0, 40});
    fishing->Damping(0, false);
    fishing->EnableControl({-90, 90, 0, 0}, Vector4::One);
    input->InGameCameraDrag({9999, 0});
    Play(FRAME);
    EXPECT_AT(fishing->targetPosition(), 10, 0, 0);
    EXPECT_AT(forward(), 1, 0, 0);

    fishing->BeginHook(20, 0.5f);
    fishing->BeginStruggle(-1);
    Play(0.5f);
    EXPECT_NEAR(fov(), 30, 0.01f);
    EXPECT_AT(forward(), 1, 0, 0);
    fishing->BeginStruggle(10);
    Play(1);
    EXPECT_EQ(fov(), 20);
    EXPECT_NE(forward(), Vector3::Right);
    fishing->EndHook();
    Play(FRAME);
    EXPECT_NEAR(fov(), 21.2f, 0.1f);
    fishing->EndStruggle();
    fishing->DisableControl();
    input->InGameCameraDrag({9999, 0});
    Play(FRAME);
    EXPECT_AT(fishing->targetPosition(), 0, 0, 10);
    EXPECT_AT(forward(), 0, 0, 1);
}

TEST_F(KindsTest, OverAShoulderItFollowsTheNodeAndGlidesToANewPlace)
{
    Transform* const shoulder = Node({0, 1, 0});
    const auto over = Push<SLookThroughCamera>();
    over->SLookThrough(shoulder, {0, 1, 10}, 1, 0);
    over->Damping(0, false);
    shoulder->SetPosition({2, 1, 0});
    Play(FRAME);
    const Vector3 sight = (Vector3{0, 1, 10} - Vector3{2, 1, 0}).Normalized();
    EXPECT_AT(forward(), sight.x, sight.y, sight.z);
    EXPECT_AT(position() + sight / std::tan(20 * Mathx::DegreesToRadians), 2, 1, 0);  // where a metre fills half the height
    EXPECT_EQ(fov(), 40);

    const Vector3 before = position();
    over->Damping(5, false);
    // With this damping a frame covers a tenth of the way from 40 to 20, hence 38.
    over->fov = 20;
    over->SLookThrough(Vector3{0, 1, 0}, {0, 1, 10}, 1, 0);
    Play(FRAME);
    EXPECT_EQ(fov(), 38);
    EXPECT_LT(Vector3::Distance(position(), before), 1);
    Play(3);
    EXPECT_NEAR(position().x, 0, 0.01f);
    over->Damping(5, true);
    over->SLookThrough(shoulder, {2, 1, 10}, 1, 0);
    Play(FRAME);
    EXPECT_NEAR(position().x, 2, 0.01f);
    DestroyNow(&shoulder->gameObject());
    Play(1);
    EXPECT_NEAR(position().x, 2, 0.01f) << "whoever he looked past has left";
}

TEST_F(KindsTest, TheFreeCameraFliesFromTheViewAlongItsOwnAxes)
{
    Push<SuperFreeCamera>()->ControlSpeed({1, 3}, {1, 1, 45, 1});
    // The drag turns it to face along x before the keys go down, so W adds to x, D takes from z
    // and Q goes up.
    input->InGameCameraDrag({100, 0});
    Play(FRAME);
    for (const KeyCode key : {KeyCode::W, KeyCode::D, KeyCode::Q}) InputDriver::Key(key, true);
    Play(1);
    InputDriver::Reset();
    EXPECT_AT(position(), 3, 5, -1);
}

TEST_F(KindsTest, AHandheldCameraTremblesAroundItsPose)
{
    const auto camera = Push<SuperFreeCamera>();
    const Quaternion start = camera->GetCameraState().rotation;
    camera->EnableHandheld(true);
    for (int second = 0; second < 60; ++second) {
        Play(1);
        EXPECT_LT(Quaternion::Angle(start, camera->GetCameraState().rotation), 20);
    }
    camera->EnableHandheld(false);
    Play(FRAME);
    EXPECT_LT(Quaternion::Angle(start, camera->GetCameraState().rotation), 0.1f);
}

TEST_F(KindsTest, ARandomRunStaysFiniteAndLeavesNothingBehind)
{
    // gtest gives 0 here unless tests are shuffled, so a plain run repeats the same steps, and the
    // trace names the seed to run again.
    const auto seed = static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed());
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);
    const auto pick = [&](size_t count) { return random() % count; };
    // Few values mean that zero times and coinciding points turn up often, where a direction or a
    // division has nothing to work with.
    const auto seconds = [&] { return static_cast<float>(pick(3)) * 0.1f; };
    const auto point = [&] { return Vector3{static_cast<float>(pick(3)), 0, static_cast<float>(pick(3))}; };
    const auto made = []<class T>(Held<T> camera, auto configure) -> Held<IVirtualCamera> { return configure(*camera), camera; };
    const std::function<Held<IVirtualCamera>()> kinds[] = {
        [&] { return made(CameraAt(1, seconds() * 5), [&](auto& c) { c.RelayOn(Node(point())); }); },
        [&] { return made(Make<LookatCamera>(), [&](auto& c) { c.Prepare(Node(point()), {}, {}, seconds(), 30); }); },
        [&] { return made(Make<LimitAngleCamera>(), [&](auto& c) { c.Prepare(Node(point()), {1, 1}, {90, 0}, 2, 0); }); },
        [&] { return made(Make<SLookThroughCamera>(), [&](auto& c) { c.SLookThrough(Node(point()), point(), seconds(), 1); }); },
        [&] { return made(Make<FishingCamera>(), [&](auto& c) { c.Prepare(point(), point(), point()); }); },
        [&] {
            return made(Make<TrackVirtualCamera>(), [&](auto& c) { c.ConfigueTrack({{}, {.time = seconds()}}, Node(point())); });
        },
        [&] {
            return made(Make<NpcShowupCamera>(), [&](auto& c) { c.Configure(Node(point()), Node({}), 30, 0, seconds(), 0.2f); });
        },
        [&] { return made(Make<SquareRangeCamera>(), [&](auto& c) { c.SetAnimTo(point(), {}, 30, seconds()); }); },
        [&] { return made(Make<StepVirtualCamera>(), [&](auto& c) { c.UpdateCameraState(point(), {}, 30, seconds()); }); },
        [&] { return made(Make<SuperFreeCamera>(), [&](auto& c) { c.EnableHandheld(true); }); },
    };

    for (int step = 0; step < 3000; ++step) {
        const auto orbit = static_cast<BlendState::Orbit>(pick(4));
        const int id = stack->frames().empty() ? 0 : stack->frames()[pick(stack->frames().size())].id;
        // For 7 nothing happens but a frame. Two cases pop and one pushes, so the stack keeps
        // running empty.
        switch (pick(8)) {
            case 0: stack->PushVirtualCamera(kinds[pick(std::size(kinds))]().Get(), seconds(), orbit); break;
            case 1:
            case 2: stack->PopVirtualCamera(id, seconds(), orbit); break;
            case 3: stack->ImproveImportanceOfVirtualCamera(id, static_cast<int>(pick(3)) - 1); break;
            case 4: DestroyLater(nodes.empty() ? nullptr : nodes[nodes.size() - 1 - pick(2) % nodes.size()].Get()); break;
            case 5: input->InGameCameraDrag(point().XZ() * 100); break;
            case 6: Time::timeScale = static_cast<float>(pick(3)); break;
        }
        Play(FRAME);
        // One infinite or undefined part spoils the sum, so a single check covers them.
        ASSERT_TRUE(std::isfinite(position().Length() + forward().Length() + fov())) << "step " << step;
    }
    stack->ClearStack();
    Play(0.3f);
    EXPECT_AT(position(), 0, 2, 0);
    EXPECT_EQ(fov(), 40);
    EXPECT_FALSE(HearsInput());
}
