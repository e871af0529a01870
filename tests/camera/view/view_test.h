/*
 * Builds the small world that the camera view tests run in, and steps it. The constructor spawns
 * the player with a collider and a look-at node, attaches the view, exposes the camera manager to
 * Lua and only then sends the view's parameters from a script, followed by 0.2 s to settle. Tests
 * then move things, call Frames and read Place, Yaw and Pitch. The destructor puts back static
 * settings and a saved preference, which would otherwise carry over into the next test of the same
 * process.
 */
#pragma once

#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "camera/view/camera_view.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/animation/clip_player.h"
#include "host/device/device_input.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "platform/hub_sdk_manager.h"
#include "support/entity_test.h"
#include "ui/framework/input_manager.h"

using namespace Draxen;
using namespace Draxen::Game;

// The tolerance applies to the distance between the points, not to each axis. The expression for
// the actual place appears twice, so it should have no side effects. More text can be streamed
// after the macro.
#define EXPECT_AT(actual, ...) \
    EXPECT_LT(Vector3::Distance(actual, Vector3{__VA_ARGS__}), 0.02f) << Format("at {0}", static_cast<Vector3>(actual))

/// The main player at (20, 0, 20), and a level camera 8 behind its look-at point, which is 1.5 high. Both face +z.
/// Scripts have the manager as `cameras` and `parameters(changes)` for the view.
class ViewTest : public EntityTest
{
protected:
    ViewTest()
    {
        // In `array`, `kept` is not local, so Lua holds on to the values until the next call
        // replaces them. In `parameters`, a missing entry gets its default, while a 0 is passed on
        // because Lua counts 0 as true. The field `smooth` is negated, so leaving it out sends
        // true.
        lua->DoString(R"(
            function array(values)
                local access
                kept, access = share(#values)
                for i, value in ipairs(values) do kept[i] = value end
                return access
            end
            function parameters(p)
                return array {p.behind or false, p.layout or 1003, 720, -0.18, 0.5, -30, 60, 0.1, p.distance or 8, 1.6, 15, 0.8,
                    false, 0, 0, 0, p.count or 2, p.pitch or 0, p.yaw or 0, 0, 5, p.fov or 45, p.curveDistance or 0, 0, 0, 0, 30, 30, 1, 0.1,
                    1.7, 1.5, 1.7, 1.7, 38, 42, 3.3, 1.46, 1.46, 8, 1.5, 1.2, not p.smooth, false, 1, 1, 1}
            end)");
        me = Spawn<EntityMainPlayer>(1);
        me->positionAgent->gameObject().layer = LayerDefine::LAYER_MAIN_PLAYER;
        const auto capsule = me->positionAgent->gameObject().AddComponent<CapsuleCollider>();
        // With a height of 1.8 the centre at 0.9 puts the bottom of the capsule at the player's
        // feet.
        capsule->SetCenter({0, 0.9f, 0});
        capsule->SetRadius(0.4f);
        capsule->SetHeight(1.8f);
        lookAt = AddNode("HP_camera_target", *me->positionAgent, {0, 1.5f, 0});
        AttachView();
        Expose("cameras", AppFacade::cameraManager);
        lua->DoString("cameras:OnChangeViewMode(parameters {})");
        Frames(0.2f);
    }
    ~ViewTest() override
    {
        cameras->UninitCameraView();
        for (const auto& object : scenery) DestroyLater(object.Get());
        Utility::PrefsUtil::DeleteKey(Utility::PrefsKey::SETTING_CAMERA_DISTANCE);
        CameraView::movableWorldActive = false;
        CameraView::SetMovableWorldRotation({});
        DeviceInput::gyro() = {};
        Time::timeScale = 1;
    }

    void AttachView()
    {
        const auto body = GameObject::Create("CameraBody");
        camera = AddNode("MainCamera", body->transform())->gameObject().AddComponent<Camera>();
        AddNode("ShakeTarget", body->transform());
        body->AddComponent<ClipPlayer>();
        view = body->AddComponent<CameraView>();
        // A curve with a single point has the same value everywhere, so speeds and times in the
        // tests do not depend on distance or angle.
        const auto constant = [](float value) { return AnimationCurve{CurvePoint{0, value}}; };
        view->socketSmoothSpeedCurveX = view->socketSmoothSpeedCurveY = view->socketSmoothSpeedCurveZ = constant(20);
        view->scaleCameraDistance2Speed = view->battleDistance2Speed = view->cameraSpeedCurve = constant(10);
        view->speedDragCurve = view->threeDYCurve = view->twoPFiveYCurve = constant(1);
        view->dragCameraAngle2Time = view->battleAngle2Time = constant(360);
        view->scaleSpeed2DecTime = constant(0.4f);
        view->autoRotateSpeedCurve = constant(5);
        view->dis2TimeInCVM = view->pos2TimeInCVM = view->rotateAngle2TimeInCVM = view->fov2TimeInCVM =
            AnimationCurve::Linear(0, 0, 1, 1);
        cameras->SetCameraView(view.Get());
        cameras->InitCameraDelegate(1.8f, lookAt.Get(), me->positionAgent.Get());
    }

    void Frames(float seconds = FRAME)
    {
        // Rounding keeps a quotient just below a whole number from losing a frame, but anything
        // under half a frame runs none. The engine steps before the cameras, so they see the world
        // as it stands after that step.
        for (int frames = Mathx::RoundToInt(seconds / FRAME); frames > 0; --frames) {
            FrameLoop::Step(FRAME);
            cameras->CommonUpdate();
        }
    }

    Ref<GameObject> Box(Vector3 center, Vector3 size, int layer = LayerDefine::LAYER_GROUND)
    {
        // The list keeps a reference so that the destructor can remove the box even if the test
        // drops the returned one.
        const auto box = scenery.emplace_back(GameObject::Create("Box"));
        box->layer = layer;
        box->transform().SetPosition(center);
        box->AddComponent<BoxCollider>()->SetSize(size);
        // Queries may follow before any frame has run, so the collider's new place is passed on at
        // once.
        CollisionScene::SyncPlacements();
        return box;
    }

    void SetServerSwitch(int key, bool on)
    {
        // The handler says yes to the given key at most and no to every other. Clearing the game's
        // config afterwards keeps an earlier answer from being used.
        lua->DoString(Format("onMessage(22, 3, function(key) return key == {0} and {1} end)", key, on ? "true" : "false"));
        AppFacade::gameManager->ClearGameConfig();
    }

    Vector3 Place() const { return view->transform().position(); }
    // The angle is brought into the range around zero, so 350 reads as -10 and can be compared
    // with values near 0.
    float Yaw() const { return Mathx::DeltaAngle(0, view->yaw()); }
    float Pitch() const { return Mathx::DeltaAngle(0, view->pitch()); }

    // Members are destroyed in reverse order, so these managers outlive the player and the camera
    // references declared below them.
    ScopedManager<Manager::GameManager> game{AppFacade::gameManager, false};
    ScopedManager<Manager::InputManager> input{AppFacade::inputManager, false};
    ScopedManager<HubSdkManager> kit{AppFacade::hubSdkManager, false};
    Held<EntityMainPlayer> me;
    Ref<Transform> lookAt;
    Ref<CameraView> view;
    Ref<Camera> camera;
    std::vector<Ref<GameObject>> scenery;
};
