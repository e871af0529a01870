/*
 * Checks how the camera view deals with walls, poles, water and bodies that stand between it and
 * the player or right at its lens. The tests place boxes with the fixture's Box, let time pass
 * with Frames or call the solver step by step, then compare the camera's place or an object's
 * layer with a number worked out from the scene. The figures start from the fixture's pose: player
 * at z 20, camera at z 12, look-at height 1.5. Box syncs the collision scene only when it creates
 * an obstacle, so a test that moves one later calls CollisionScene::SyncPlacements before the next
 * frame or solver step.
 */
#include "app/const/game_config.h"
#include "camera/view/camera_hit_check.h"
#include "camera/view/view_test.h"
#include "core/engine/transform_ex.h"
#include "support/movement_mode.h"

using ObstaclesTest = ViewTest;

TEST_F(ObstaclesTest, APlayerAtAWallShowsWhileTheCameraIsElsewhere)
{
    // One frame passes before the layer is read, so each change made by a case has a tick in which
    // to take effect.
    const auto shows = [&] {
        Frames();
        return me->positionAgent->gameObject().layer == LayerDefine::LAYER_MAIN_PLAYER;
    };
    // The fixture starts with the player on the visible layer, so he is hidden again before each
    // case. Otherwise the check would pass without the view doing anything.
    CameraHitCheck::HideMainPlayer();
    view->SetTimeScale({}, 1, 1, 0, false);
    EXPECT_TRUE(shows());
    view->StopTimeScale();
    CameraHitCheck::HideMainPlayer();
    view->OnStartDodgeDash();
    EXPECT_TRUE(shows());
    CameraHitCheck::HideMainPlayer();
    cameras->SetCameraViewEnable(false);
    EXPECT_TRUE(shows());
    cameras->SetCameraViewEnable(true);
}

TEST_F(ObstaclesTest, AWallPullsTheCameraInAlongOneLine)
{
    int jumps = 0;
    cameras->cameraJumpEvent.Add([&] { ++jumps; });
    // The wall is 1 thick around z 17, so its face towards the player lies at 17.5. The camera
    // comes to rest 0.36 in front of that face, at 17.86.
    const auto wall = Box({20, 2, 17}, {10, 10, 1});
    Frames();
    EXPECT_AT(Place(), 20, 1.5f, 17.86f);
    EXPECT_EQ(jumps, 1);
    // The point at z 0 lies beyond the wall and yields the name Box gives its objects. The one at
    // z 20 is on the player's side with nothing in between, so the result is empty.
    EXPECT_EQ(cameras->CheckRaycast({20, 1.5f, 0}), "Box");
    EXPECT_FALSE(cameras->CheckRaycast({20, 1.5f, 20}));

    // The near face is now at z 19. With the same gap of 0.36 the camera would be only 0.64 from
    // the look-at point, and the player goes to the hidden layer.
    wall->transform().SetPosition({20, 2, 18.5f});
    CollisionScene::SyncPlacements();
    Frames();
    EXPECT_EQ(me->positionAgent->gameObject().layer, LayerDefine::LAYER_HIDE_ENTITY);
    wall->SetActive(false);
    view->needMovingCamera = true;
    Frames(0.1f);
    EXPECT_EQ(me->positionAgent->gameObject().layer, LayerDefine::LAYER_MAIN_PLAYER);
    EXPECT_AT(Place(), 20, 1.5f, 12);
}

TEST_F(ObstaclesTest, ScriptsTuneHowItKeepsUpAndHowItGetsPastAWall)
{
    // A speed of 4 times the factor 0.5 gives 2 per second. The player steps 4 aside, so after one
    // second the camera is halfway, at x 22. The way back takes another second, which the later
    // wait of 2 covers.
    view->SetSocketSpeed(4, 4, 4);
    view->SetSocketSpeedMulti(0.5f);
    view->SetEnableSocketForceSpeed(true);
    me->SetAgentPos({24, 0, 20});
    Frames(1);
    EXPECT_NEAR(Place().x, 22, 0.05f);
    me->SetAgentPos({20, 0, 20});
    Frames(2);

    SetServerSwitch(GameConfig::CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION, true);
    Frames();
    const auto wall = Box({20, 2, 16}, {10, 10, 1});
    wall->SetActive(false);
    // Measures how far the camera has come in after the given time. It then removes the wall and
    // waits until the camera is back at z 12, so each measurement starts from the same pose.
    const auto wayIn = [&](float seconds) {
        wall->SetActive(true);
        CollisionScene::SyncPlacements();
        view->needMovingCamera = true;
        Frames(seconds);
        const float z = Place().z;
        wall->SetActive(false);
        view->needMovingCamera = true;
        Frames(3);
        EXPECT_AT(Place(), 20, 1.5f, 12);
        return z;
    };
    view->SetCOAParam(1, 20, 6, 4);
    // In 0.1 s the camera moves from z 12 to 14, which is 20 per second, the second value passed
    // to SetCOAParam. The full way would end at 16.86, which is the wall's near face at 16.5 plus
    // 0.36.
    EXPECT_NEAR(wayIn(0.1f), 14, 0.5f);
    view->SetCOASubFunctionEnable(true, false, false, false);
    // With just the first sub-function on, or with avoidance off as below, the camera covers the
    // whole way within the same 0.1 s.
    EXPECT_NEAR(wayIn(0.1f), 16.86f, 0.01f);
    view->SetCOAEnable(false);
    EXPECT_NEAR(wayIn(0.1f), 16.86f, 0.01f);
}

TEST_F(ObstaclesTest, AFlightCombatLooksPastThePlayerAsFarAsThereIsRoomBeforeAWallButNotBeforeAPole)
{
    const auto wall = Box({}, {1, 10, 20}), pole = Box({}, {0.3f, 10, 0.3f});
    // Returns how far the camera shifts along x with the obstacle's centre at the given distance
    // beside the player. Afterwards the obstacle is parked high overhead. That move is not synced
    // here, but the next call syncs before it runs a frame.
    const auto looksAside = [&](const Ref<GameObject>& obstacle, float distance) {
        obstacle->transform().SetPosition({20 + distance, 2, 20});
        CollisionScene::SyncPlacements();
        view->ChangeFlyCombat(true, 0, 1.5f, 2, 90, 6, 2, 9);
        Frames(1);
        const float aside = Place().x - 20;
        view->ChangeFlyCombat(false, 0, 0, 0, 0, 0, 0, 0);
        obstacle->transform().SetPosition({0, 100, 0});
        return aside;
    };
    for (const bool hasSolver : {true, false}) {
        SetServerSwitch(GameConfig::CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION, hasSolver);
        // The shift is the distance to the wall's near face minus 0.75, kept between 0 and the 1.5
        // asked for. The face is half a unit nearer than the centre: 0.3 gives 0, 1.0 gives 0.25,
        // 2.0 gives 1.25 and 3.5 gives 1.5. The pole's face at 0.85 would leave 0.1 by that rule,
        // yet it does not shorten the shift.
        EXPECT_NEAR(looksAside(wall, 0.8f), 0, 0.01f);
        EXPECT_NEAR(looksAside(wall, 1.5f), 0.25f, 0.01f);
        EXPECT_NEAR(looksAside(wall, 2.5f), 1.25f, 0.01f);
        EXPECT_NEAR(looksAside(wall, 4), 1.5f, 0.01f);
        EXPECT_NEAR(looksAside(pole, 1), 1.5f, 0.01f);
    }
}

TEST_F(ObstaclesTest, TheSolverCrossesPressesAndRecovers)
{
    CameraObstacleAvoidanceSolver solver;
    solver.SetRecoverParam({}, 10);
    solver.SetVisibleCheckParam(me->positionAgent->gameObject().GetComponent<Collider>().Get(), 4);
    const COAEnvonment env{.position = {20, 1.5f, 12},
                           .target = {20, 1.5f, 20},
                           .cameraRadius = 0.5f,
                           .layer = CameraView::GetCameraColliderLayer(),
                           .enableSmoothCross = true,
                           .enableMultiCheck = true,
                           .coaSlowRecover = true,
                           .pasteOutSpeed = 6,
                           .crossObstacleSpeed = 20};
    // Gives the distance from the player after one step of 0.1 s. The solver carries its state
    // from step to step, so the order of the checks below matters.
    const auto step = [&] { return 20 - solver.Calculate(env, 0.1f).z; };
    const auto move = [](const Ref<GameObject>& box, float z) {
        box->transform().SetPosition({20, 2, z});
        CollisionScene::SyncPlacements();
    };
    EXPECT_EQ(step(), 8);
    Box({20, 2, 18}, {0.05f, 10, 0.05f});
    EXPECT_EQ(step(), 8);  // the player shows beside the pole
    scenery.back()->SetActive(false);

    const auto wall = Box({20, 2, 16}, {10, 10, 1});
    // The wall's near face is 3.5 from the target, and the camera radius of 0.5 leaves 3. Crossing
    // at 20 per second takes 2 off each step: 8, 6, 4, then 3, where it stays.
    for (const float expected : {6, 4, 3, 3}) EXPECT_NEAR(step(), expected, 0.01f);
    move(wall, 17);
    EXPECT_NEAR(step(), 2, 0.01f);
    move(wall, 16);
    // The room grows from 2 back to 3 while the wall still blocks the way. The distance then grows
    // at the paste-out speed of 6, so 2 becomes 2.6, and the next step is capped at 3.
    for (const float expected : {2.6f, 3.0f}) EXPECT_NEAR(step(), expected, 0.01f);
    wall->SetActive(false);
    // With the way clear, the recover speed of 10 adds 1 per step until the wanted 8 is reached.
    for (const float expected : {4, 5, 6, 7, 8, 8}) EXPECT_NEAR(step(), expected, 0.01f);
}

TEST_F(ObstaclesTest, KeepsOffWaterSurfaces)
{
    struct Case {
        int layer;
        float surface, ground, expected;
        bool isDiving;
    };
    using namespace LayerDefine;
    // Surface and ground are the heights of the boxes' tops. From 1.5 the camera goes 0.3 below an
    // ocean surface at 1.3. If ground at 1.1 is in the way there, it goes 0.3 above instead. A
    // diving player leaves it at 1.5. Over the other water it rises to 0.36 above the surface:
    // 1.45 gives 1.81.
    for (const Case c : {Case{LAYER_OCEAN_WATER, 1.3f, -9, 1, false}, Case{LAYER_OCEAN_WATER, 1.3f, 1.1f, 1.6f, false},
                         Case{LAYER_OCEAN_WATER, 1.3f, -9, 1.5f, true}, Case{LAYER_WATER, 1.45f, -9, 1.81f, false}}) {
        const auto water = Box({20, c.surface - 0.05f, 12}, {2, 0.1f, 2}, c.layer),
                   ground = Box({20, c.ground - 0.05f, 12}, {2, 0.1f, 2});
        SetMode(*me, MovementMode::Dive, c.isDiving);
        // The previous case may have moved the camera, so each one starts again at height 1.5. No
        // frame is stepped before the height is read.
        view->transform().SetPosition({20, 1.5f, 12});
        cameras->SetCameraUnderWaterEffectStatus(false);
        EXPECT_NEAR(Place().y, c.expected, 0.001f);
        water->SetActive(false);
        ground->SetActive(false);
    }
}

TEST_F(ObstaclesTest, EntitiesAtTheLensAreHiddenAndOthersCanBePicked)
{
    const auto other = Spawn(2, {20, 1.5f, 12});
    GameObject& body = other->positionAgent->gameObject();
    body.layer = LayerDefine::LAYER_MONSTER;
    body.AddComponent<BoxCollider>();
    CameraHitCheck check;
    check.Init(camera.Get());
    check.hideDistance = 4;
    // This check belongs to the test, so it is stepped by hand after each frame, ten times over
    // before the layer is read.
    const auto look = [&] {
        for (int i = 0; i < 10; ++i) {
            Frames();
            check.CommonUpdate();
        }
        return body.layer;
    };
    EXPECT_EQ(look(), LayerDefine::LAYER_HIDE_ENTITY);
    check.RestoreAllEntity();
    EXPECT_EQ(body.layer, LayerDefine::LAYER_MONSTER);
    EXPECT_EQ(look(), LayerDefine::LAYER_HIDE_ENTITY);
    other->notHideByCamera = true;
    EXPECT_EQ(look(), LayerDefine::LAYER_MONSTER);
    other->notHideByCamera = false;
    EXPECT_EQ(look(), LayerDefine::LAYER_HIDE_ENTITY);
    // The orb copies the hidden layer while the body is hidden, so it never had its own layer
    // recorded. Bringing him back must therefore reach the children he has at that moment.
    const Ref<GameObject> orb = GameObject::Create("orb");
    orb->layer = body.layer;  // it was on his back, and now floats beside him
    orb->transform().SetParent(other->transform.Get());
    // This spot is about 6 from the camera, beyond the hide distance of 4.
    other->SetAgentPos({21, 1.5f, 18});
    EXPECT_EQ(look(), LayerDefine::LAYER_MONSTER);
    EXPECT_EQ(orb->layer, LayerDefine::LAYER_MONSTER);

    other->SetAgentPos({20, 1.5f, 12});
    EXPECT_EQ(look(), LayerDefine::LAYER_HIDE_ENTITY);
    TransformEx::ChangeLayersRecursively(*other->transform, LayerDefine::LAYER_HIDE_ENTITY);
    other->SetAgentPos({21, 1.5f, 18});
    EXPECT_EQ(look(), LayerDefine::LAYER_HIDE_ENTITY) << "the scripts have hidden him meanwhile";
    TransformEx::ChangeLayersRecursively(*other->transform, LayerDefine::LAYER_MONSTER);
    // The result is the number he was spawned with, and 0 where no entity is under the pixel.
    EXPECT_EQ(view->CheckScreenRaycastEntity(cameras->WorldToScreenPositon({21, 1.5f, 18})), 2u);
    EXPECT_EQ(view->CheckScreenRaycastEntity({5, 5}), 0u);
}
