#include "camera/camera_skill_curve.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/view_test.h"
#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/math_util.h"
#include "core/utils.h"
#include "host/animation/animation_clip.h"
#include "host/animation/rigs/rig_camera.h"
#include "host/device/system_info.h"
#include "movement/motor/player_motor_view.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"

#include <random>

class ModesTest : public ViewTest
{
protected:
    using Orbit = Manager::CameraManager::Orbit;

    /// A clip of one second in which a node moves from `from` to `to`.
    Ref<AnimationClip> Clip(const char* path, Vector3 from, Vector3 to)
    {
        clip = New<AnimationClip>();
        clip->name = "move";
        for (int axis = 0; axis < 3; ++axis)
            clip->SetCurve(path, "Host.Transform", Format("localPosition.{0}", std::string(1, "xyz"[axis])),
                           AnimationCurve::Linear(0, from[axis], 1, to[axis]));
        return clip;
    }
    struct Shot {
        Vector3 place, angles;
        float fov = 45;
        float seconds = 0;  // until the camera is there
    };
    void ShowQuest(const Shot& shot)
    {
        const auto& [at, angles, fov, seconds] = shot;
        view->InitQuestCameraParams(fov, at.x, at.y, at.z, angles.x, angles.y, angles.z, seconds);
    }
    void ShowQte(const Shot& shot, bool quit = false)
    {
        const auto& [at, angles, fov, seconds] = shot;
        view->InitQteClipParam(quit, fov, at.x, at.y, at.z, angles.x, angles.y, angles.z, seconds);
    }
    Held<VirtualCameraBase> Push(Vector3 position, float blendTime)
    {
        const auto vcam = Make<VirtualCameraBase>();
        vcam->UpdateCameraState(position, Quaternion::Identity, 30, 1);
        cameras->PushVirtualCamera(vcam.Get(), blendTime, Orbit::Linear, Utility::Easing::Linear);
        return vcam;
    }
    /// It blends in and out for two seconds.
    Ref<RigCamera> AddRig(Vector3 position)
    {
        cameras->InitRigEnv();
        cameras->RefreshRigBlendTime(2);
        const auto rig = scenery.emplace_back(GameObject::Create("Rig"))->AddComponent<RigCamera>();
        rig->transform().SetPosition(position);
        return rig;
    }
    ~ModesTest() override
    {
        SystemInfo::current().hasGyroscope = false;
        DestroyLater(clip.Get());
        cameras->ClearVirtualCamera();
        Frames(3);  // running blends belong to the whole process
    }

    Ref<AnimationClip> clip;
};

TEST_F(ModesTest, TheEarlierOfTwoModesRuns)
{
    view->StartCameraStickMove(1);
    cameras->StartSlgMode({1, 5, 10}, {}, 10, 5, 20, 1);
    const auto shows = [&](float x) {
        Frames(0.1f);
        EXPECT_NEAR(Place().x, x, 0.01f);
    };
    shows(1);
    Expose("view", view);
    lua->DoString("view:PlayMinigameCameraMove(nil, {position = Vector3(2, 0, 0)}, 0)");
    shows(2);
    view->shakeAni->AddClip(Clip("", {-17, 0, 0}, {-17, 0, 0}).Get(), "move");
    view->PlayCameraAnim("move", 0);
    shows(3);
    ShowQte({.place = {4, 0, 0}, .seconds = 0.05f});
    shows(4);
    me->isInNpcInteract = true;
    ShowQte({.place = {9, 0, 0}, .seconds = 0.05f});
    shows(4);
    me->isInDialogue = true;
    ShowQuest({.place = {5, 0, 0}});
    shows(5);
    lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, distance = 4})");
    shows(20);
    view->SetTimeScale({6, 0, 0, 0}, 5, 1, 0, false);
    shows(6);
    view->SetFixCameraParams(7, 0, 0, 0, 0, 0, 45);
    shows(7);

    view->ShowCameraStatus();
    view->ResetCameraStatus();
    cameras->EndSlgMode();
    view->EndCameraStickMove();
    shows(20);
}

TEST_F(ModesTest, MovesOfNoDurationEndAtOnce)
{
    lua->DoString("cameras:SetFixCamera {smooth = true, smoothTime = 0, angle = Vector3(0, 90, 0), distance = 2, fov = 20}");
    cameras->CommonUpdate();
    EXPECT_AT(Place(), 18, 1.5f, 20);
    view->SetCameraUnFix();

    me->isInDialogue = true;
    ShowQuest({.place = {1, 2, 3}, .angles = {0, 350, 0}, .fov = 33});
    cameras->CommonUpdate();
    EXPECT_EQ(camera->fieldOfView, 33);
    view->AdjustCameraRot(30, 0, 2);
    cameras->CommonUpdate();
    EXPECT_NEAR(Yaw(), -40, 0.01f);
    me->isInDialogue = false;

    view->SetTimeScale({}, 0, 0.2f, 90, true);
    cameras->CommonUpdate();
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_AT(Place(), 28, 1.5f, 20);

    cameras->onStartDodgeJumpCamera(1, 30, 0);
    view->EnterInsightCamera(10, 1, 5, 0);
    cameras->CommonUpdate();
    EXPECT_NEAR(view->targetRotation.EulerAngles().x, 30, 0.01f);
    EXPECT_EQ(view->currentDistance, 5);
    EXPECT_EQ(view->insightScaleCameraSpeed, 0);
    EXPECT_EQ(view->cameraYOffsetHeight, 0);
}

TEST_F(ModesTest, InAPauseStackBlendsGoOnWhileGameTimeMovesWait)
{
    ShowQte({.place = {30, 1.5f, 12}, .seconds = 1}, true);
    Frames(0.5f);
    Time::timeScale = 0;
    const auto vcam = Push({0, 9, 0}, 0.5f);
    Frames(0.6f);
    EXPECT_AT(Place(), 0, 9, 0);
    EXPECT_EQ(camera->fieldOfView, 30);
    cameras->PopVirtualCamera(vcam.Get(), 0.5f, Orbit::Linear, Utility::Easing::Linear);
    Frames(0.6f);
    EXPECT_AT(Place(), 25, 1.5f, 12);
    EXPECT_EQ(camera->fieldOfView, 45);
}

TEST_F(ModesTest, AFixedShotBlendsAndHoldsAlsoOverAVirtualCamera)
{
    const auto vcam = Push({0, 9, 0}, 0);
    Frames();
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    cameras->vcProcessor().ForceProcess();
    EXPECT_AT(Place(), 0, 9, 0);
    Frames(0.1f);
    EXPECT_AT(Place(), 1, 2, 3);

    me->positionAgent->SetEulerAngles({0, 90, 0});
    lua->DoString(
        "cameras:SetFixCamera {smooth = true, relative = true, angle = Vector3(0, 90, 0), focus = Vector3(1, 2, 5), fov = 70}");
    Frames(0.5f);
    EXPECT_AT(Place(), 1, 2, 8);
    EXPECT_NEAR(camera->fieldOfView, 60, 0.01f);
    cameras->vcProcessor().ForceProcess();
    Frames(1);
    EXPECT_AT(Place(), 1, 2, 13);
    cameras->SetCameraFov(25);
    Frames();
    EXPECT_EQ(camera->fieldOfView, 25);
    Expose("view", view);
    EXPECT_EQ(lua->DoString("return view.fixEndFov").As<float>(), 70);
}

TEST_F(ModesTest, AfterAFixedShotTheViewHasItsOwnLensAgain)
{
    view->SetEvaluateFovByDistanceOn(false);
    for (const bool underAnother : {false, true}) {
        view->StopAdjustCameraFov(35);
        const auto vcam = underAnother ? Push({0, 9, 0}, 0) : nullptr;
        Frames();
        view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
        view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 60);
        Frames();
        EXPECT_EQ(camera->fieldOfView, 60);
        cameras->ClearVirtualCamera();
        underAnother ? view->ResetCameraStatus() : view->SetCameraUnFix();
        Frames();
        EXPECT_EQ(camera->fieldOfView == 60, Vector3::Distance(Place(), {1, 2, 3}) < 0.01f)
            << "place and lens change in one frame";
        Frames();
        EXPECT_EQ(camera->fieldOfView, 35);
    }
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 60);
    Frames();
    view->SetCameraUnFix();
    view->ResetCamera(true, false);
    Frames();
    EXPECT_EQ(camera->fieldOfView, 35) << "also where the view cuts back at once";

    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    view->SetSceneCameraFov(40);
    view->SetCameraUnFix();
    Frames();
    EXPECT_EQ(camera->fieldOfView, 40) << "what the scene has asked for meanwhile";

    me->isInDialogue = true;
    ShowQuest({.fov = 30});
    Frames();
    lua->DoString("cameras:SetFixCamera {}");
    me->isInDialogue = false;
    view->SetCameraUnFix();
    Frames();
    EXPECT_EQ(camera->fieldOfView, 40) << "not the dialogue's";
    ShowQte({.fov = 20}, true);
    Frames();
    EXPECT_EQ(camera->fieldOfView, 40) << "nor the event's";
}

TEST_F(ModesTest, WhatFollowsAFixedShotInTheSameFrameBeginsWithItsLens)
{
    view->SetEvaluateFovByDistanceOn(false);
    const std::function<void()> followers[] = {
        [&] { lua->DoString("cameras:OnChangeViewMode(parameters {smooth = true, distance = 4})"); },
        [&] { lua->DoString("cameras:SetFixCamera {smooth = true, fov = 25}"); },
        [&] { lua->DoString("cameras:SetFixCamera {}"); },
        [&] { ShowQte({.fov = 20, .seconds = 1}, true); },
        [&] { Push({0, 9, 0}, 1); },
    };
    for (const auto& begin : followers) {
        view->SetFixCameraParams(1, 2, 3, 0, 90, 0, 20);
        Frames();
        view->SetCameraUnFix();
        begin();
        Frames();
        EXPECT_NEAR(camera->fieldOfView, 20, 1) << &begin - followers;
        cameras->ClearVirtualCamera();
        view->SetCameraUnFix();
        Frames(2);
        EXPECT_EQ(camera->fieldOfView, 45) << &begin - followers;
    }
}

TEST_F(ModesTest, AVirtualCameraAfterAFixedShotBlendsInFromThere)
{
    for (const bool replacesAnother : {false, true}) {
        if (replacesAnother) Push({0, 9, 0}, 0);
        Frames();
        view->SetFixCameraParams(10, 9, 0, 0, 0, 0, 50);
        Frames();
        EXPECT_AT(cameras->vcProcessor().GetCurrentCameraState().position, 10, 9, 0);
        cameras->ClearVirtualCamera();
        Push({0, 9, 0}, 1);
        view->SetCameraUnFix();
        Frames(0.5f);
        EXPECT_NEAR(Place().x, 5, 0.5f);
        EXPECT_NEAR(camera->fieldOfView, 40, 1);
        cameras->ClearVirtualCamera();
        Frames(1);
    }
}

TEST_F(ModesTest, AfterAJumpOfThePlayerAVirtualCameraBlendsInFromThere)
{
    me->SetAgentPos({90, 0, 20});
    cameras->ResetCameraViewPosition();
    Push({90, 1.5f, 30}, 1);
    Frames();
    EXPECT_NEAR(Place().x, 90, 0.01f);
}

TEST_F(ModesTest, AVirtualCameraBlendsInFromWhereTheViewWasPutInTheSameFrame)
{
    view->SetEvaluateFovByDistanceOn(false);
    Frames();
    lua->DoString("cameras:OnChangeViewMode(parameters {yaw = 180})");
    view->StopAdjustCameraFov(80);
    Push({20, 1.5f, 28}, 1);
    EXPECT_AT(cameras->vcProcessor().GetCertainCameraState().position, 20, 1.5f, 28);
    Frames();
    EXPECT_AT(Place(), 20, 1.5f, 28);
    EXPECT_NEAR(camera->fieldOfView, 80, 2);
}

TEST_F(ModesTest, ARigThatComesOrGoesInAFixedShotBlendsFromThere)
{
    const auto rig = AddRig({0, 9, 0});
    for (const bool comes : {false, true}) {
        if (comes) Push({0, 9, 0}, 0);
        Frames(3);
        EXPECT_AT(Place(), 0, 9, 0);
        view->SetFixCameraParams(10, 9, 0, 0, 0, 0, 50);
        Frames();
        cameras->ClearVirtualCamera();
        rig->SetEnabled(comes);
        view->SetCameraUnFix();
        Frames();
        EXPECT_AT(Place(), 10, 9, 0);
    }
    rig->SetEnabled(false);
}

TEST_F(ModesTest, ARigThatGoesWhileAVirtualCameraBlendsOutTowardsItLeavesNoJump)
{
    const auto rig = AddRig({0, 9, 0});
    const auto vcam = Push({40, 9, 0}, 0);
    Frames(3);
    cameras->PopVirtualCamera(vcam.Get(), 1, Orbit::Linear, Utility::Easing::Linear);
    Frames(0.5f);
    const Vector3 before = Place();
    EXPECT_NEAR(before.x, 20, 2);
    rig->SetEnabled(false);
    Frames();
    EXPECT_LT(Vector3::Distance(Place(), before), 3);
}

TEST_F(ModesTest, UnderAVirtualCameraScriptsChangeTheViewsOwnPose)
{
    view->SetEvaluateFovByDistanceOn(false);
    const auto vcam = Push({0, 9, 0}, 0);
    Frames();
    view->PlayMinigameCameraMove(nullptr, nullptr, 0);
    Frames(0.1f);
    view->ResetMinigameCameraMove(0);
    Frames(0.1f);
    cameras->SetCameraFov(50);
    EXPECT_AT(Place(), 0, 9, 0);
    EXPECT_EQ(camera->fieldOfView, 30);
    cameras->PopVirtualCamera(vcam.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
    Frames();
    EXPECT_AT(Place(), 20, 1.5f, 12);
    EXPECT_EQ(camera->fieldOfView, 50);

    me->isInDialogue = true;
    view->SetYaw(90);
    const auto next = Push({0, 9, 0}, 0);
    Frames();
    view->AdjustCameraRot(30, 0, 3);
    Frames();
    cameras->PopVirtualCamera(next.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
    Frames();
    EXPECT_NEAR(Yaw(), 120, 0.01f);
}

TEST_F(ModesTest, WhatFollowsAVirtualCameraInTheSameTickBeginsWhereThatShowed)
{
    view->shakeAni->AddClip(Clip("", {-10, 9, -20}, {-10, 9, -20}).Get(), "move");
    Expose("view", view);
    const std::function<void()> moves[] = {
        [&] { lua->DoString("cameras:SetFixCamera {smooth = true, angle = Vector3(0, 0, 0), focus = Vector3(10, 9, 8)}"); },
        [&] { ShowQte({.place = {10, 9, 0}, .seconds = 1}, true); },
        [&] { view->PlayCameraAnim("move", 1); },
        [&] { lua->DoString("view:PlayMinigameCameraMove(nil, {position = Vector3(10, 9, 0)}, 1)"); },
        [&] { me->isInDialogue = true, ShowQuest({.place = {10, 9, 0}, .seconds = 1}); },
    };
    for (const auto& begin : moves) {
        const auto vcam = Push({0, 9, 0}, 0);
        Frames();
        cameras->PopVirtualCamera(vcam.Get(), 0, Orbit::Linear, Utility::Easing::Linear);
        begin();
        EXPECT_AT(Place(), 0, 9, 0);
        Frames(0.5f);
        EXPECT_AT(Place(), 5, 9, 0);
        cameras->SetCameraFov(20);
        view->ResetCameraAnim(0);  // to where the view itself stood
        view->ResetMinigameCameraMove(0);
        view->ResetCameraStatus();
        Frames(0.1f);
        EXPECT_AT(Place(), 20, 1.5f, 12);
    }
}

TEST_F(ModesTest, TheLookAtPointCanBeFrozen)
{
    me->SetAgentPos({20, 30, 20});
    Frames(3);
    view->StopCameraLookAt();
    const Ref<Transform> frozen = view->lookAtTransform;
    cameras->InitCamereLookTransform(lookAt.Get(), nullptr);  // he changes his body
    me->SetAgentPos({22, 30, 20});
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
    DestroyLater(guide.Get());
    me->SetAgentPos({20, 30, 20});
    Frames(3);
    EXPECT_AT(Place(), 12, 31.5f, 20);

    const auto foe = Spawn(2, {20, 30, 24});
    view->ChangeCameraLookAt(foe->positionAgent.Get());
    Frames(1);
    EXPECT_AT(Place(), 12, 31.5f, 24);  // not at its feet
    view->ChangeCameraLookAt(AddNode("HP_camera_target", *foe->positionAgent, {0, 1.8f, 0}).Get());
    Frames(1);
    EXPECT_AT(Place(), 12, 31.8f, 24);
    view->StartBite(AddNode("BiteTarget", *foe->positionAgent).Get());
    Frames(1);
    EXPECT_AT(Place(), 12, 31.5f, 24);
    EXPECT_AT(foe->positionAgent->position(), 20, 30, 24);
}

TEST_F(ModesTest, SlowMotionDipsAndEndsAlsoWithTheView)
{
    view->SetTimeScale({20, 1.5f, 20, 0}, 2, 0.2f, 90, true);
    Frames(1.66f);
    EXPECT_NEAR(Time::timeScale, 0.2f, 0.01f);
    EXPECT_NEAR(Yaw(), -45, 1);
    Frames(1.8f);
    EXPECT_FALSE(view->timeScaleMode);
    EXPECT_EQ(Time::timeScale, 1);

    view->SetTimeScale({}, 2, 0.2f, 90, true);
    Frames(1.66f);
    FrameLoop::Step(3.5f);  // in the background
    cameras->CommonUpdate();
    EXPECT_LE(Time::timeScale, 1);
    view->StopTimeScale();

    DZ::Utils::Utils::SetTimeScale(0);
    view->SetTimeScale({}, 1, 0.5f, 90, true);
    Frames(0.2f);
    EXPECT_GT(Time::timeScale, 0) << "the scripts' latest word counts";
    DZ::Utils::Utils::SetTimeScale(0);
    Frames(2);
    EXPECT_EQ(Time::timeScale, 0) << "their pause outlasts the curve";
    DZ::Utils::Utils::SetTimeScale(1);
    Frames(1);
    EXPECT_FALSE(view->timeScaleMode);

    view->SetTimeScale({}, 2, 0, 90, false);  // so it would never end
    view->ResetCameraStatus();
    EXPECT_EQ(Time::timeScale, 0);
    EXPECT_FALSE(me->MoveLocked());
    DZ::Utils::Utils::SetTimeScale(1);
    EXPECT_EQ(Time::timeScale, 1);

    view->SetTimeScale({}, 0.2f, 0.2f, 90, false);
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 45);
    Frames(1.1f);
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_AT(Place(), 1, 2, 3);

    view->SetTimeScale({}, 2, 0.2f, 90, false);
    view->isInPhotographMode = Huawei::HuaweiRTCore::enterPhotographMode = true;
    cameras->UninitCameraView();
    Frames();
    EXPECT_EQ(Time::timeScale, 1);
    EXPECT_FALSE(Huawei::HuaweiRTCore::enterPhotographMode);
}

TEST_F(ModesTest, AClipPlaysAroundThePlayerAndBlendsBack)
{
    me->positionAgent->SetEulerAngles({0, 90, 0});
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    view->PlayCameraAnim("move", 0.4f);
    Frames(0.2f);
    EXPECT_AT(Place(), 19, 1.75f, 16);
    Frames(0.7f);
    EXPECT_AT(Place(), 17, 2, 20);
    EXPECT_NEAR(Yaw(), 90, 0.1f);
    Frames(2);
    EXPECT_NEAR(Place().x, 16, 0.05f);
    view->ResetCameraAnim(0.4f);
    Frames(0.5f);
    EXPECT_FALSE(view->isPlayingCameraAnim);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(ModesTest, AMoveThatIsOnItsWayBackArrivesAlsoWhenAnotherBegins)
{
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    view->PlayCameraAnim("move", 0);
    Frames(0.1f);
    view->ResetCameraAnim(0.3f);
    Frames(0.1f);
    view->PlayMinigameCameraMove(nullptr, nullptr, 0);
    Frames(0.4f);
    EXPECT_FALSE(view->isPlayingCameraAnim);
    EXPECT_AT(Place(), 0, 0, 0);
    view->ResetMinigameCameraMove(0.3f);
    Frames(0.1f);
    view->PlayCameraAnim("move", 0);
    Frames(0.1f);
    view->ResetCameraAnim(0.1f);
    Frames(1);
    EXPECT_FALSE(view->isPlayingMinigame);
    EXPECT_AT(Place(), 20, 1.5f, 12);

    view->QuitInsightCamera(0.1f);  // it was never entered
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
    for (int looks = 0; looks < 3; ++looks) {  // each before the camera is back from the last one
        view->EnterInsightCamera(0, 0, 4, 0.2f);
        Frames(0.3f);
        view->QuitInsightCamera(1);
        Frames(0.1f);
    }
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(ModesTest, AnAreasDistanceWaitsForTheEndOfADialogue)
{
    me->isInDialogue = true;
    view->SetAreaRecommandDistance(5);
    Frames(0.2f);
    me->isInDialogue = false;
    Frames(8);
    EXPECT_NEAR(view->currentDistance, 5, 0.1f);
}

TEST_F(ModesTest, AFixedShotShowsThePlayerAndDoesNotKeepAShakesOffset)
{
    cameras->SetShakeRatio(1, false);
    cameras->PlayCameraShake(Clip("ShakeTarget", {2, 4, 0}, {2, 4, 0}).Get());
    view->StopCurveShake();
    EXPECT_TRUE(view->cameraShaking);
    Frames(0.2f);
    CameraHitCheck::HideMainPlayer();
    view->SetFixCameraParams(1, 2, 3, 0, 0, 0, 50);
    Frames();
    EXPECT_EQ(me->positionAgent->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER);
    cameras->ResetCameraViewPosition();  // the player was moved
    EXPECT_AT(camera->transform().position(), 1, 2, 3);
}

TEST_F(ModesTest, ShakesMoveTheCameraInsideTheHolder)
{
    cameras->SetShakeRatio(0.5f, false);
    cameras->PlayCameraShake(Clip("ShakeTarget", {2, 4, 0}, {2, 4, 0}).Get());
    Frames(0.2f);
    EXPECT_AT(camera->transform().localPosition(), 1, 2, 0);
    EXPECT_AT(Place(), 20, 1.5f, 12);
    view->StopShake();
    Frames(0.1f);
    EXPECT_AT(camera->transform().localPosition(), 0, 0, 0);
    view->ResumeShake();
    Frames(0.1f);
    EXPECT_AT(camera->transform().localPosition(), 1, 2, 0);
    Frames(1);
    EXPECT_FALSE(view->cameraShaking);
    EXPECT_AT(camera->transform().localPosition(), 0, 0, 0);

    const auto curves = scenery.emplace_back(GameObject::Create("curves"))->AddComponent<CameraSkillCurve>();
    curves->fovCurve = {{7}, {{AnimationCurve::Linear(0, 1, 1, 1), 10}}};
    cameras->SetCameraShakeCurve(curves.Get());
    for (const bool isCutOff : {false, true}) {
        view->StartFovShake(7, 0.5f);
        Frames(0.2f);
        EXPECT_EQ(cameras->GetCurrentFOV(), 55);
        if (isCutOff) view->StopFovShake();
        Frames(isCutOff ? 0.1f : 0.5f);
        EXPECT_EQ(cameras->GetCurrentFOV(), 45);
    }
}

TEST_F(ModesTest, TheStrategyMapPansZoomsAndFindsTheGround)
{
    cameras->StartSlgMode({0, 5, 0}, {90, 90, 0}, 50, 10, 100, 10);
    input->InGameCameraDrag({1, 0});
    input->InGameCameraZoom(25);
    Frames();
    EXPECT_AT(Place(), 0, 60, 10);
    EXPECT_AT(cameras->GetSlgClickPositionInGround({960, 540}), 0, 0.3f, 10);
    view->ForceSetSlgCameraPos({0, 6, 10});  // on a hill
    EXPECT_AT(cameras->GetSlgClickPositionInGround({960, 540}), 0, 6.3f, 10);
    view->ForceSetSlgMoveConfig({}, {-60, 0, 0}, -50, 10, 100, 10);
    Frames();
    EXPECT_EQ(cameras->GetSlgClickPositionInGround({960, 540}), CameraView::NoGroundHit);
}

TEST_F(ModesTest, ADialogueSwaysWithTheDeviceWithinItsLimits)
{
    const auto tilt = [&](float degrees) {
        DeviceInput::gyro().attitude = Quaternion::Euler(90 - degrees, 0, 0);
        Frames(1);
    };
    me->isInDialogue = true;
    tilt(0);
    view->SetQuestDialogCamera(20, 1.5f, 20, 20, 20, 0.5f);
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
    view->ExitQuestCamera();
    Frames(1);
    EXPECT_AT(Place(), halfWay.x, halfWay.y, halfWay.z);
    EXPECT_GT(Vector3::Distance(halfWay, {30, 1.5f, 20}), 3);
}

TEST_F(ModesTest, APhotographSwitchesViewsAndAimsByTheDevice)
{
    SystemInfo::current().hasGyroscope = true;
    DeviceInput::gyro().attitude = Quaternion::Euler(90, 0, 0);
    view->OnLeaveCloseShot.Clear();  // this player has no model to show closely
    lua->DoString("cameras:EnterPhotographMode(array {2, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 6, 0.001f);
    EXPECT_TRUE(cameras->IsInScreen({20, 1.5f, 30}));
    EXPECT_FALSE(cameras->IsInScreen({20, 1.5f, 0}));
    EXPECT_FALSE(view->IsTooFarOrNearAtCameraDiscern({20, 1.5f, 30}));
    EXPECT_TRUE(view->IsTooFarOrNearAtQuestDiscern({20, 1.5f, 30}));
    input->InGameCameraDrag({10, 0});
    input->InGamePhotographYDrag({10, 500});
    Frames(0.5f);
    input->InGamePhotographRightZDrag({0, 20});
    Frames(0.5f);
    EXPECT_AT(view->transform().eulerAngles() + Vector3::Right * (Pitch() - view->pitch()), 0, 30, 10);
    EXPECT_EQ(view->cameraYOffsetHeight, 2);

    const Vector4 framing = cameras->GetPhotographCameraFreeOffset();
    view->ClearFreeCamera();
    Frames(1);
    EXPECT_NEAR(view->transform().eulerAngles().z, 0, 0.1f);
    view->UpdatePhotographCameraFreeOffset(framing.x, framing.y, framing.z, framing.w);
    Frames(1);
    EXPECT_NEAR(view->transform().eulerAngles().z, 10, 0.1f);
    EXPECT_EQ(view->cameraYOffsetHeight, 2);

    view->SwitchCameraView(CameraViewType::FPD);
    DeviceInput::gyro().attitude = Quaternion::Euler(60, 0, 0);
    Frames(1);
    EXPECT_NEAR(Pitch(), 30, 0.1f);
    view->OnCapturePictureShow(true);  // the picture just taken covers the view
    DeviceInput::gyro().attitude = Quaternion::Euler(75, 0, 0);
    Frames(1);
    EXPECT_NEAR(Pitch(), 30, 0.1f);
    view->OnCapturePictureShow(false);
    Frames(1);
    EXPECT_NEAR(Pitch(), 15, 0.1f);
    view->UpdatePhotographCameraDistance(1.5f);
    EXPECT_EQ(camera->fieldOfView, 70);
    view->UpdatePhotographCameraFOV(50, 10, 25);
    EXPECT_EQ(camera->fieldOfView, 25);
    view->UpdatePhotographCameraDistance(1);
    EXPECT_EQ(camera->fieldOfView, 50);
    view->SwitchCameraView(CameraViewType::TPD);
    EXPECT_NEAR(view->targetDistance, 6, 0.001f);
    for (const auto type : {CameraViewType::FPD, CameraViewType::TPD, CameraViewType::FPD, CameraViewType::TPD}) {
        Frames(0.1f);
        view->SwitchCameraView(type);
    }
    EXPECT_NEAR(view->targetDistance, 6, 0.001f);
    for (int quick = 0; quick < 3; ++quick) {
        const float before = view->yaw();
        input->InGameCameraDrag({80, 0});
        Frames(1 / 30.0f);
        EXPECT_GT(Mathx::DeltaAngle(before, view->yaw()), 0) << quick;
    }
    input->InGameCameraDrag({-10, 0});
    const float turned = view->yaw();
    Frames(0.1f);
    EXPECT_LT(Mathx::DeltaAngle(turned, view->yaw()), 0) << "back at once";
    const float yaw = Yaw();
    for (int quick = 0; quick < 2; ++quick) input->InGameCameraDrag({0, -100});
    Frames(1);
    EXPECT_NEAR(Pitch(), 60, 0.1f);
    EXPECT_NEAR(Yaw(), yaw, 0.1f) << "never over the top";

    view->SwitchCameraView(CameraViewType::FPD);
    view->SwitchCameraView(CameraViewType::FPD);
    lua->DoString("cameras:EnterPhotographMode(array {2, 7, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");  // shows the screen
    view->SwitchCameraView(CameraViewType::TPD);
    EXPECT_NEAR(view->targetDistance, 6, 0.001f);

    view->OutPhotographMode();
    Frames(1);
    EXPECT_NEAR(view->currentDistance, 8, 0.001f);
    EXPECT_EQ(camera->fieldOfView, 45);
    EXPECT_EQ(view->cameraYOffsetHeight, 0);

    lua->DoString("cameras:EnterPhotographMode(array {2, 1, 70, 20, 45, 1, 20, 2, 6, 2, 4, 0.8, 60})");
    EXPECT_TRUE(Huawei::HuaweiRTCore::enterPhotographMode);
    cameras->UninitCameraView();
    DestroyNow(&view->gameObject());
    EXPECT_FALSE(Huawei::HuaweiRTCore::enterPhotographMode);
}

TEST_F(ModesTest, AStoppedTurnIsAtItsEndAndAnEventLeavesTheCameraToOthers)
{
    me->isInDialogue = true;
    view->AdjustCameraRot(30, 1, 3);
    Frames(0.5f);
    EXPECT_NEAR(Yaw(), 15, 0.5f);
    view->StopAdjustCameraRot();
    Frames(1);
    EXPECT_NEAR(Yaw(), 30, 0.01f);
    me->isInDialogue = false;

    view->SetQteTimelineCameraMode(true);
    view->transform().SetPosition({1, 2, 3});
    Frames(0.5f);
    EXPECT_AT(Place(), 1, 2, 3);
    view->SetQteTimelineCameraMode(false);
    Frames(1);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(ModesTest, AMapCameraFollowsThePlayerToItsEdgesAndGivesThePerspectiveBack)
{
    lua->DoString(R"(
        map = Draxen.Game.SquareRangeCamera.New()
        map:InitCameraConfig {posLeftBottom = Vector2(0, 0), posRightTop = Vector2(30, 30), minHeight = 10, maxHeight = 50}
        map:ControlCamera(true, true, true)
        map:SetFixCamera(Vector3(0, 20, 0), Quaternion.Euler(90, 0, 0), 45)
        map:SetIsOrthographic(true, 12)
        id = cameras:PushVirtualCamera(map, 0, 0, 0))");
    const auto shows = [&](Vector3 place) {
        Frames(0.4f);
        EXPECT_AT(Place(), place.x, place.y, place.z);
    };
    shows({0, 20, 0});
    EXPECT_TRUE(camera->orthographic && camera->orthographicSize == 12);
    lua->DoString("map:CameraZoomToPercent(0.75) map:SetFollowPlayer(true)");
    shows({20, 40, 20});
    me->SetAgentPos({99, 0, 25});
    shows({30, 40, 25});
    lua->DoString("map:SetFollowPlayer(false)");
    me->SetAgentPos({20, 0, 20});
    shows({30, 40, 25});

    // Another may come in front for a while.
    lua->DoString(R"(
        close = Draxen.Game.VirtualCameraBase.New()
        close:UpdateCameraState(Vector3(1, 2, 3), Vector3(0, 0, 0), 30, 1)
        close:ControlCamera(true, true, true)
        cameras:PushVirtualCamera(close, 0, 0, 0)
        cameras:ImproveImportanceOfCamera(id, 1))");
    shows({30, 40, 25});
    lua->DoString("cameras:ResetImportanceOfCamera(id)");
    shows({1, 2, 3});
    lua->DoString("cameras:PopVirtualCamera(close, 0, 0, 0)");
    EXPECT_TRUE(camera->orthographic);
    for (const char* const end : {"map:Deactive()", "map:Active() cameras:PopVirtualCamera(map, 0, 0, 0)"}) {
        lua->DoString(end);
        Frames(2);
        EXPECT_AT(Place(), 20, 1.5f, 12);
        EXPECT_FALSE(camera->orthographic) << end;
    }
}

TEST_F(ModesTest, AHomeCameraThatIsQuitFliesBackAndFollowsAgainOnceItIsMoved)
{
    lua->DoString(R"(
        home = Draxen.Game.HomeVirtualCamera.New()
        home:InitCameraConfig {isFollowPlayer = true}
        home:ControlCamera(true, true, true)
        cameras:PushVirtualCamera(home, 0, 0, 0)
        home:UseCurrentAsBegin())");
    const Vector3 before = Place();
    for (const float duration : {0.5f, 1.0f}) {
        lua->DoString(Format("home:EnterHomeCamera(Vector3(0, 20, 0), Vector3(90, 0, 0), 45, {0})", duration));
        Frames(2);
        EXPECT_AT(Place(), 20, 20, 20);
        lua->DoString("home:QuitHomeCamera()");
        Frames(duration + 1);
        EXPECT_AT(Place(), before.x, before.y, before.z);
        lua->DoString("home:SetFixCamera(Vector3(0, 8, -18), Quaternion.Euler(0, 0, 0), 45)");
        Frames();
        EXPECT_AT(Place(), 20, 8, 20);
        lua->DoString("home:UseCurrentAsBegin()");
    }
}

TEST_F(ModesTest, TheStickMovesTheCameraAndTheZoomItsLens)
{
    view->StartCameraStickMove(0.5f);
    me->playerMotorView->cameraViewTrans = cameras->GetCameraParentTrans();
    view->HandleCameraStickMove({1, 0});
    Frames();
    EXPECT_AT(Place(), 20.5f, 1.5f, 12);
    view->SetAreaRecommandDistance(12);
    Frames();
    input->InGameCameraZoom(-1);
    Frames(1);
    EXPECT_LT(camera->fieldOfView, 30);
    EXPECT_LT(view->currentDistance, 7) << "the player's zoom counts, not the area's distance";
    view->EndCameraStickMove();
    EXPECT_EQ(camera->fieldOfView, 45);
    EXPECT_NEAR(Place().x, 20, 0.01f);
}

TEST_F(ModesTest, TheManagerComputesFromTheViewOrGivesDefaults)
{
    cameras->SetCameraConfig(true, true, -999, 45, -999, 4);
    EXPECT_NEAR(cameras->GetCameraForward(), 45, 0.01f);
    EXPECT_AT(cameras->GetCameraFocusPos(), 20, 1.5f, 20);
    cameras->MoveMainCamera({5, 5, -0.5f});
    EXPECT_AT(cameras->GetMainCameraLocalPosition(), 1, 0.2f, -0.5f);
    const auto vcam = Push({}, 0);
    Frames();
    cameras->CopyVCRotation2CV();
    cameras->ClearVirtualCamera();
    Frames(1);
    EXPECT_NEAR(Yaw(), 0, 0.1f);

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
    const int seed = testing::UnitTest::GetInstance()->random_seed();
    std::cout << "seed " << seed << "\n";
    std::mt19937 random(static_cast<unsigned>(seed));
    const auto below = [&](size_t count) { return random() % count; };
    const auto time = [&] { return static_cast<float>(below(3)) * 0.3f; };
    const auto any = [&] { return static_cast<float>(below(41)) - 10; };
    const auto flip = [&] { return below(2) == 0; };

    view->OnEnterCloseShot.Clear();
    view->OnLeaveCloseShot.Clear();
    view->shakeAni->AddClip(Clip("", {0, 2, -2}, {0, 2, -4}).Get(), "move");
    const auto wall = Box({20, 2, 15}, {6, 10, 1});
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
            const auto target = GameObject::Create("target");
            flip() ? view->ChangeCameraLookAt(&target->transform()) : view->ChangeCameraTarget(&target->transform());
            DestroyLater(target.Get());
        },
        [&] { flip() ? view->RestoreCameraLookAt() : view->StopCameraLookAt(); },
    };
    for (int i = 0; i < 3000; ++i) {
        steps[below(std::size(steps))]();
        flip() ? Frames(FRAME * static_cast<float>(below(6))) : cameras->CommonUpdate();
        using Utility::MathUtil;
        ASSERT_FALSE(MathUtil::IsInfinityOrNaN(Place()) || MathUtil::IsInfinityOrNaN(view->transform().rotation()) ||
                     MathUtil::IsInfinityOrNaN(camera->fieldOfView + Time::timeScale))
            << "step " << i;
    }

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

    DestroyLater(&view->gameObject());
    Frames();
    EXPECT_TRUE(input->eventInGameCameraDrag.empty() && input->eventInGameCameraZoom.empty());
}
