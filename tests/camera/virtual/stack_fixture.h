/*
 * Sets up a camera stack over a motionless view, with scripts, an input manager and a clock that
 * moves by frames, for tests to build on. `Play` drives it: each frame steps the host, resets the
 * view and lets the stack write its pose, which `position`, `forward`, `yaw` and `fov` then read
 * from the view's camera. Cameras are put in with `Push`, and the nodes they follow come from
 * `Node` and are destroyed with the fixture.
 */
#pragma once

#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/text.h"
#include "host/render/camera.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "script/lua_arr_access.h"
#include "script/message_registry.h"
#include "support/clean_log.h"
#include "support/scoped_manager.h"
#include "support/script_test.h"
#include "ui/framework/input_manager.h"

using namespace Draxen;
using namespace Draxen::Game;

// The expected value is variadic so that it may be three numbers with bare commas or one
// `Vector3`.
#define EXPECT_AT(actual, ...) EXPECT_LT(Vector3::Distance(actual, Vector3{__VA_ARGS__}), 0.01f) << ToText(actual)

/// A view that stands at (0, 2, 0) and looks along z, with a field of view of 40.
class StillView : public Shared, public OverridableCamera
{
public:
    const Ref<Camera> camera = GameObject::Create("view")->AddComponent<Camera>();

    StillView()
    {
        camera->transform().SetPosition({0, 2, 0});
        camera->fieldOfView = 40;
        camera->SetAspect(2);
    }

private:
    Transform* PoseNode() const override { return &camera->transform(); }
    Camera* PoseCamera() const override { return camera.Get(); }
};

/// A stack of its own over a `StillView`, with scripts and an input manager.
class StackTest : public ScriptTest
{
protected:
    static constexpr float FRAME = 0.02f;

    StackTest()
    {
        TimeSource::UseFrames(Clock::UnixEpoch);
        const Value messages = lua->DoString("local access messageArray, access = share(32) return access");
        lua->messages().InitMsgBufferAccess(messages.As<Held<LuaArrAccess>>());  // carries the callbacks
        Play(FRAME);
    }
    ~StackTest() override
    {
        // The stack goes first, while the input manager and the view still exist. The time scale
        // and the time source are global and would leak into the next test.
        stack->ClearStack();
        stack = nullptr;
        for (const auto& node : nodes) DestroyLater(node.Get());
        DestroyLater(&view->camera->gameObject());
        DestroyPending();
        Time::timeScale = 1;
        TimeSource::UseMachine();
    }

    void Play(float seconds, float frame = FRAME)
    {
        // Rounded, since a quotient such as 0.3 / 0.02 may come out just below 15 and lose a
        // frame.
        for (int frames = Mathx::RoundToInt(seconds / frame); frames > 0; --frames) {
            FrameLoop::Step(frame);
            // The reset comes before the pass, so the stack starts from the view's own pose and
            // not from its last result.
            view->ResetCameraViewResult();
            stack->ProcessVirtualCamera(view.Get());
        }
    }
    template <class T>
    Held<T> Push(Held<T> camera = Make<T>())
    {
        stack->PushVirtualCamera(camera.Get(), 0);
        return camera;
    }
    static Held<VirtualCameraBase> CameraAt(float x, float weight = 1)
    {
        const auto camera = Make<VirtualCameraBase>();
        camera->UpdateCameraState({x, 2, 0}, Quaternion::Identity, 60, weight);
        return camera;
    }
    Transform* Node(Vector3 position)
    {
        // Growing the vector moves the reference and not the node, so pointers given out earlier
        // stay valid.
        Transform& node = nodes.emplace_back(GameObject::Create("node"))->transform();
        node.SetPosition(position);
        return &node;
    }
    template <class T>
    Held<T> FromScript(const std::string& script)
    {
        return lua->DoString(script).template As<Held<T>>();
    }

    Vector3 position() const { return view->camera->transform().position(); }
    Vector3 forward() const { return view->camera->transform().forward(); }
    float yaw() const { return Mathx::DeltaAngle(0, view->camera->transform().eulerAngles().y); }
    float fov() const { return view->camera->fieldOfView; }
    bool HearsInput() const { return !input->eventInGameCameraDrag.empty() || !input->eventInGameCameraZoom.empty(); }

    const CleanLog log;
    ScopedManager<Manager::InputManager> input{AppFacade::inputManager, false};
    const Held<StillView> view = Make<StillView>();
    Held<VirtualCameraProcessor> stack = Make<VirtualCameraProcessor>();
    std::vector<Ref<GameObject>> nodes;
};
