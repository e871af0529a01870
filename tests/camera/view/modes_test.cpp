/*
 * Checks how the modes that replace the follow camera rank, start, end and hand back, on a small
 * built scene without the whole game. The fixture's player stands at (20, 0, 20) and the follow
 * camera rests at (20, 1.5, 12), which is 8 behind him and 1.5 up, so most expected places follow
 * from these two points. Modes are begun on the view or the manager, Frames lets time pass, and
 * Place, Yaw and Pitch read the result. The last test mixes the calls at random and then requires
 * the camera to come home.
 */
#include "camera/view/modes_fixture.h"
#include "core/math_util.h"
#include "core/utils.h"
#include "movement/motor/player_motor_view.h"

#include <random>

// Begins the modes from the weakest to the strongest without ending any, each at an x of its own,
// so the x of the camera tells which one runs.
TEST_F(ModesTest, TheEarlierOfTwoModesRuns)
{
    view->StartCameraStickMove(1);
    cameras->StartSlgMode({1, 5, 10}, {}, 10, 5, 20, 1);
    // Waits 0.1 seconds, longer than the 0.05 that the event shots below need to arrive.
    const auto shows = [&](float x) {
        Frames(0.1f);
        EXPECT_NEAR(Place().x, x, 0.01f);
    };
    shows(1);
    Expose("view", view);
    lua->DoString("view:PlayMinigameCameraMove(nil, {position = Vector3(2, 0, 0)}, 0)");
    shows(2);
    // A clip's place is relative to the player: 20 - 17 gives the 3 expected below.
    view->shakeAni->AddClip(Clip("", {-17, 0, 0}, {-17, 0, 0}).Get(), "move");
    view->PlayCameraAnim("move", 0);
    shows(3);
    ShowQte({.place = {4, 0, 0}, .seconds = 0.05f});
    shows(4);
    // During a talk with an NPC a new event shot is not taken up, so the camera stays at 4 and 9
    // is never seen.
    me->isInNpcInteract = true;
    ShowQte({.place = {9, 0, 0}, .seconds = 0.05f});
    shows(4);
    me->isInDialogue = true;
    ShowQuest({.place = {5, 0, 0}});
    shows(5);
    lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, distance = 4})");
    shows(20);
    // The slow motion is given a length of 5 so that it is still running when the fixed shot takes
    // over.
    view->SetTimeScale({6, 0, 0, 0}, 5, 1, 0, false);
    shows(6);
    view->SetFixCameraParams(7, 0, 0, 0, 0, 0, 45);
    shows(7);

    // Ends the modes together. The follow camera must be back at 20 although several of them were
    // covered, not finished, when others took over.
    view->ShowCameraStatus();
    view->ResetCameraStatus();
    cameras->EndSlgMode();
    view->EndCameraStickMove();
    shows(20);
}

TEST_F(ModesTest, TheLookAtPointCanBeFrozen)
{
    me->SetAgentPos({20, 30, 20});
    Frames(3);
    // Freezing puts a separate transform in place of the player's. The reference is kept to see
    // that it is gone after the restore.
    view->StopCameraLookAt();
    const Ref<Transform> frozen = view->lookAtTransform;
    // A new body brings a new look-at transform in the middle of the freeze, which must not thaw
    // the camera.
    cameras->InitCamereLookTransform(lookAt.Get(), nullptr);  // he changes his body
    me->SetAgentPos({22, 30, 20});
    // This drag turns the camera a quarter round, from 8 behind him in z to 8 beside him in x.
    // Frozen at x 20 it stands at 12; once restored it follows him to 22 and stands at 14.
    input->InGameCameraDrag({180, 0});
    Frames(1);
    EXPECT_AT(Place(), 12, 31.5f, 20);
    view->RestoreCameraLookAt();
    Frames(0.5f);
    EXPECT_AT(Place(), 14, 31.5f, 20);
    EXPECT_FALSE(frozen);

    const auto guide = GameObject::Create("guide");
    view->ChangeCameraLookAt(&guide->transform());
    Frames();
    // The looked-at object vanishes without any call to the view, which has to return to the
    // player by itself.
    DestroyLater(guide.Get());
    me->SetAgentPos({20, 30, 20});
    Frames(3);
    EXPECT_AT(Place(), 12, 31.5f, 20);

    const auto foe = Spawn(2, {20, 30, 24});
    view->ChangeCameraLookAt(foe->positionAgent.Get());
    Frames(1);
    EXPECT_AT(Place(), 12, 31.5f, 24);  // not at its feet
    // An agent is looked at 1.5 above its origin, but a node of this name is taken as it is: 30 +
    // 1.8 gives 31.8.
    view->ChangeCameraLookAt(AddNode("HP_camera_target", *foe->positionAgent, {0, 1.8f, 0}).Get());
    Frames(1);
    EXPECT_AT(Place(), 12, 31.8f, 24);
    view->StartBite(AddNode("BiteTarget", *foe->positionAgent).Get());
    Frames(1);
    EXPECT_AT(Place(), 12, 31.5f, 24);
    // The bite only directs the camera and must not shift the foe.
    EXPECT_AT(foe->positionAgent->position(), 20, 30, 24);
}

TEST_F(ModesTest, AnAreasDistanceWaitsForTheEndOfADialogue)
{
    me->isInDialogue = true;
    // Asked for during a dialogue, the distance must be neither lost nor refused, but take effect
    // afterwards. It changes gradually, hence the long wait.
    view->SetAreaRecommandDistance(5);
    Frames(0.2f);
    me->isInDialogue = false;
    Frames(8);
    EXPECT_NEAR(view->currentDistance, 5, 0.1f);
}

TEST_F(ModesTest, WhoTravelsBehindAnotherShotIsSeenAtOnceWhenItEnds)
{
    // Pairs of begin and end for a fixed shot, a quest shot and the strategy map.
    const std::pair<std::function<void()>, std::function<void()>> others[] = {
        {[&] { view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50); }, [&] { view->SetCameraUnFix(); }},
        {[&] { me->isInDialogue = true, ShowQuest({{1, 2, 3}, {}}); }, [&] { me->isInDialogue = false; }},
        {[&] { cameras->StartSlgMode({}, {}, 20, 10, 30, 1); }, [&] { cameras->EndSlgMode(); }},
    };
    float x = 20;
    for (const auto& [begin, end] : others) {
        begin();
        Frames(0.1f);
        // He jumps 40 further each round, to x 60, 100 and 140, while the shot hides it. Two
        // frames after its end the camera must stand behind him, without gliding over the
        // distance.
        me->SetAgentPos({x += 40, 0, 20});
        Frames();
        end();
        Frames(2 * FRAME);
        EXPECT_AT(Place(), x, 1.5f, 12);
    }
}

TEST_F(ModesTest, TheStrategyMapPansZoomsAndFindsTheGround)
{
    // The camera looks straight down, so the ray through the middle of the screen meets the ground
    // at the camera's own x and z. The drag of 1 shifts z by 10.
    cameras->StartSlgMode({0, 5, 0}, {90, 90, 0}, 50, 10, 100, 10);
    input->InGameCameraDrag({1, 0});
    input->InGameCameraZoom(25);
    Frames();
    EXPECT_AT(Place(), 0, 60, 10);
    EXPECT_AT(cameras->GetSlgClickPositionInGround({960, 540}), 0, 0.3f, 10);
    // The ground found must rise with the forced position: the height goes from 0.3 to 6.3.
    view->ForceSetSlgCameraPos({0, 6, 10});  // on a hill
    EXPECT_AT(cameras->GetSlgClickPositionInGround({960, 540}), 0, 6.3f, 10);
    // A pitch of -60 looks up into the sky, where no ray meets the ground, so the agreed value for
    // a miss must come back.
    view->ForceSetSlgMoveConfig({}, {-60, 0, 0}, -50, 10, 100, 10);
    Frames();
    EXPECT_EQ(cameras->GetSlgClickPositionInGround({960, 540}), CameraView::NoGroundHit);
}

TEST_F(ModesTest, ADialogueSwaysWithTheDeviceWithinItsLimits)
{
    // An attitude of 90 is level. The second of waiting lets the smoothed view settle before it is
    // read.
    const auto tilt = [&](float degrees) {
        DeviceInput::gyro().attitude = Quaternion::Euler(90 - degrees, 0, 0);
        Frames(1);
    };
    me->isInDialogue = true;
    // Held level before the dialogue camera is set, so that the tilts below are changes from
    // level.
    tilt(0);
    view->SetQuestDialogCamera(20, 1.5f, 20, 20, 20, 0.5f);
    // The factor of 0.5 turns a tilt of 30 into a pitch of 15. A tilt of 80 would give 40 and is
    // held at the limit of 20.
    tilt(30);
    EXPECT_NEAR(Pitch(), 15, 0.1f);
    EXPECT_NEAR(Vector3::Distance(Place(), {20, 1.5f, 20}), 8, 0.01f);
    tilt(80);
    EXPECT_LE(Pitch(), 20.01f);

    const float held = Pitch();
    view->SetEnableQuestGyro(false);
    tilt(0);
    EXPECT_EQ(Pitch(), held);
    ShowQuest({.place = {30, 1.5f, 20}, .seconds = 1});
    Frames(0.5f);
    const Vector3 halfWay = Place();
    // Leaving in the middle of the move stops the camera where it is; it neither jumps to the shot
    // nor goes on towards it.
    view->ExitQuestCamera();
    Frames(1);
    EXPECT_AT(Place(), halfWay.x, halfWay.y, halfWay.z);
    // Proves that the move really was unfinished; otherwise the check above would pass for a
    // camera that had already arrived.
    EXPECT_GT(Vector3::Distance(halfWay, {30, 1.5f, 20}), 3);
}

TEST_F(ModesTest, TheStickMovesTheCameraAndTheZoomItsLens)
{
    view->StartCameraStickMove(0.5f);
    me->playerMotorView->cameraViewTrans = cameras->GetCameraParentTrans();
    // A full stick at the speed of 0.5 moves the camera by 0.5 in this one frame.
    view->HandleCameraStickMove({1, 0});
    Frames();
    EXPECT_AT(Place(), 20.5f, 1.5f, 12);
    // An area's distance is set just before the zoom, to show that the zoom also works on the
    // player's own distance.
    view->SetAreaRecommandDistance(12);
    Frames();
    input->InGameCameraZoom(-1);
    Frames(1);
    EXPECT_LT(camera->fieldOfView, 30);
    EXPECT_LT(view->currentDistance, 7) << "the player's zoom counts, not the area's distance";
    // A follow camera squeezed against the player could change his layer. In this mode the picture
    // comes from elsewhere, so the layer has to stay.
    const auto wall = Box({20, 1, 19.4f}, {3, 3, 1});  // leaves no place for the follow camera
    cameras->ResetCameraViewPosition();
    Frames();
    EXPECT_EQ(me->positionAgent->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER) << "seen from elsewhere";
    // Destroyed at once and not at the end of the frame, because the next call places the follow
    // camera without waiting for one.
    DestroyNow(wall.Get());
    view->EndCameraStickMove();
    EXPECT_EQ(camera->fieldOfView, 45);
    EXPECT_NEAR(Place().x, 20, 0.01f);
}

TEST_F(ModesTest, TheManagerComputesFromTheViewOrGivesDefaults)
{
    cameras->SetCameraConfig(true, true, -999, 45, -999, 4);
    EXPECT_NEAR(cameras->GetCameraForward(), 45, 0.01f);
    EXPECT_AT(cameras->GetCameraFocusPos(), 20, 1.5f, 20);
    // The offset is limited to 1 sideways and 0.2 upwards, while -0.5 in depth passes unchanged.
    cameras->MoveMainCamera({5, 5, -0.5f});
    EXPECT_AT(cameras->GetMainCameraLocalPosition(), 1, 0.2f, -0.5f);
    const auto vcam = Push({}, 0);
    Frames();
    // Takes over the virtual camera's unrotated view, so the yaw stays at 0 after the clearing
    // instead of going back to 45.
    cameras->CopyVCRotation2CV();
    cameras->ClearVirtualCamera();
    Frames(1);
    EXPECT_NEAR(Yaw(), 0, 0.1f);

    // From here on there is no view. The manager's calls must return their defaults, and starting
    // a mode must not set its flag.
    cameras->UninitCameraView();
    EXPECT_EQ(cameras->PushVirtualCamera(vcam.Get(), 0, Orbit::Linear, Utility::Easing::Linear), -1);
    EXPECT_EQ(cameras->GetPhotographCameraFreeOffset(), (Vector4{0, 0, 1, 0}));
    EXPECT_EQ(cameras->GetSlgClickPositionInGround({}), CameraView::NoGroundHit);
    EXPECT_EQ(cameras->GetCameraFocusPos(), Vector3::Forward);
    EXPECT_FALSE(cameras->GetCameraParentTrans());
    lua->DoString("cameras:SetFollowBone('head') assert(cameras:FloatRotateCamera(1, 1) == 0)");
    cameras->StartSlgMode({}, {}, 1, 1, 1, 1);
    cameras->SetCameraDebugMode(true);
    EXPECT_FALSE(cameras->isSlgMode || CameraView::EnableDebug);
}

TEST_F(ModesTest, ARandomRunEndsWithASoundCamera)
{
    // The seed is printed so that a failing run can be repeated.
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(static_cast<unsigned>(seed));
    const auto below = [&](size_t count) { return random() % count; };
    // Gives 0, 0.3 or 0.6 seconds, so moves without duration are mixed in. The values of any run
    // from -10 to 30.
    const auto time = [&] { return static_cast<float>(below(3)) * 0.3f; };
    const auto any = [&] { return static_cast<float>(below(41)) - 10; };
    const auto flip = [&] { return below(2) == 0; };

    view->OnEnterCloseShot.Clear();
    view->OnLeaveCloseShot.Clear();
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    const auto wall = Box({20, 2, 15}, {6, 10, 1});
    // Starts with one entry, because the pop step takes a remainder by the size of this list and
    // must not divide by zero.
    std::vector<Held<VirtualCameraBase>> pushed{Push({}, 0)};
    const std::function<void()> steps[] = {
        [&] { pushed.push_back(Push({any(), any(), any()}, time())); },
        [&] { cameras->PopVirtualCamera(pushed[below(pushed.size())].Get(), time(), Orbit::EaseInOut, Utility::Easing::Linear); },
        [&] { cameras->ClearVirtualCamera(); },
        [&] { lua->DoString(Format("cameras:SetFixCamera {{smooth = true, smoothTime = {0}, distance = {1}}}", time(), any())); },
        [&] { view->ResetCameraStatus(); },
        [&] { view->SetCameraUnFix(); },
        [&] { view->SetTimeScale({any(), 0, any(), 0}, time(), time(), any(), flip()); },
        [&] { view->StopTimeScale(); },
        [&] { lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true})"); },
        [&] { me->isInDialogue = flip(); },
        [&] { ShowQuest({{any(), any(), any()}, {any(), any(), 0}, 40, time()}); },
        [&] { view->AdjustCameraRot(any(), time(), static_cast<float>(below(5))); },
        [&] { ShowQte({{any(), any(), any()}, {90, any(), 0}, 40, time()}, flip()); },
        [&] { flip() ? view->PlayCameraAnim("move", time()) : view->ResetCameraAnim(time()); },
        [&] { flip() ? view->PlayMinigameCameraMove(nullptr, nullptr, time()) : view->ResetMinigameCameraMove(time()); },
        [&] { flip() ? view->EnterInsightCamera(any(), 1, 4, time()) : view->QuitInsightCamera(time()); },
        [&] { flip() ? view->OnStartDodgeDash() : view->OnStopDodgeDash(time()); },
        [&] { flip() ? cameras->onStartDodgeJumpCamera(1, any(), time()) : cameras->onResetDodgeJumpCamera(time()); },
        [&] { view->ChangeFlyCombat(flip(), time(), 1, 1, 90, 5, 2, 9); },
        [&] { view->SetCameraAutoRatate(any(), any(), any()); },
        [&] { input->InGameCameraDrag({any() * 20, any() * 20}); },
        [&] { input->InGameCameraZoom(any()); },
        [&] { me->SetAgentPos({any(), 0, any()}); },
        [&] {
            // The target is destroyed right after it has been handed over, so later steps run
            // against a look-at point that has vanished.
            const auto target = GameObject::Create("target");
            flip() ? view->ChangeCameraLookAt(&target->transform()) : view->ChangeCameraTarget(&target->transform());
            DestroyLater(target.Get());
        },
        [&] { flip() ? view->RestoreCameraLookAt() : view->StopCameraLookAt(); },
    };
    for (int i = 0; i < 3000; ++i) {
        steps[below(std::size(steps))]();
        // Either up to five frames' worth of time passes or the camera is updated with no frame at
        // all, so several steps can fall into one frame.
        flip() ? Frames(FRAME * static_cast<float>(below(6))) : cameras->CommonUpdate();
        using Utility::MathUtil;
        // Adding the lens and the time scale lets one check cover both, since a NaN or an infinity
        // in either spoils the sum.
        ASSERT_FALSE(MathUtil::IsInfinityOrNaN(Place()) || MathUtil::IsInfinityOrNaN(view->transform().rotation()) ||
                     MathUtil::IsInfinityOrNaN(camera->fieldOfView + Time::timeScale))
            << "step " << i;
    }

    // Takes back, one by one, what the steps may have left on. The random run has no fixed last
    // state, so each mode is ended whether it is running or not.
    wall->SetActive(false);
    me->SetAgentPos({20, 0, 20});
    cameras->ClearVirtualCamera();
    view->StopTimeScale();
    DZ::Utils::Utils::SetTimeScale(1);  // a reset leaves a slow motion's speed
    view->ResetCameraStatus();
    view->RestoreCameraLookAt();
    view->StopCameraAutoRatate();
    view->ChangeFlyCombat(false, 0.1f, 0, 0, 0, 0, 0, 0);
    Frames(4);  // the last zoom coasts
    view->ClearFreeCamera();
    lua->DoString("cameras:OnChangeViewMode(parameters {})");
    Frames(6);
    EXPECT_FALSE(cameras->vcProcessor().isProcessing());
    EXPECT_AT(Place(), 20, 1.5f, 12);

    // A destroyed view must take its handlers off the input, or later drags and zooms would call
    // into it.
    DestroyLater(&view->gameObject());
    Frames();
    EXPECT_TRUE(input->eventInGameCameraDrag.empty() && input->eventInGameCameraZoom.empty());
}
