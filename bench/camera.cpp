/*
 * Measures a frame of the camera that follows the player, beside the bare physics casts for such a
 * frame. Both benchmarks build a Walk of their own before the timing: scripts, managers, a town of
 * box colliders, the player, the camera and a circular path. FollowThePlayer moves the player's
 * transform and then updates the view; CastForTheCamera uses only the path and the colliders. Walk
 * and Scripts depend on the order of their members, which are made from top to bottom and ended in
 * reverse.
 */
#include "host/render/camera.h"
#include "app/app_facade.h"
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "app/lua_manager.h"
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "camera/view/raycast_util.h"
#include "entities/managers/entity_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/primitive_colliders.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "ratio.h"
#include "resources/extra_config.h"
#include "script/logic/core_manager.h"
#include "script/lua_file_utils.h"
#include "script/lua_utils.h"
#include "script/voxels/voxel_manager.h"
#include "standing.h"

#include <benchmark/benchmark.h>
#include <random>

using namespace Draxen;
using Game::CameraView;
using Game::RaycastUtil;

namespace
{

constexpr int Colliders = 5000, Frames = 3000;  // of one walk
constexpr float TownSize = 300, Frame = 1 / 60.0f;

/// The sample's scripts, which have the switch of the obstacle solver on.
struct Scripts {
    Scripts()
    {
        // The folder and the debug mode are set before Init, and the scripts are marked as ready
        // only after both managers have started. The members declared below already exist when
        // this body runs.
        Load::ExtraConfigLoader::config().luaScriptFolder = GAME_SOURCES "/lua/";
        LuaFileUtils::Instance().IsDebugMode = true;
        AppFacade::gameManager = holder->AddComponent<Manager::GameManager>();
        lua.manager->Init();
        core.manager->InitStart();
        LuaUtils::SignLuaScriptAsInited();
    }
    ~Scripts()
    {
        // The managers are ended by hand here, while both still stand and the GameManager's object
        // is alive; the members themselves go after this body.
        lua.manager->Destroy();
        core.manager->Destroy();
        DestroyNow(holder.Get());
    }

    Ref<GameObject> holder = GameObject::Create("GameManager");
    Standing<Manager::LuaManager> lua{AppFacade::luaManager};
    Standing<Core::CoreManager> core{AppFacade::coreManager};
};

/// The main player walks in a circle through a town of houses, and the camera follows.
struct Walk {
    Walk()
    {
        // The fixed seed gives both benchmarks the same town in each run.
        std::mt19937 random(1);
        std::uniform_real_distribution<float> anywhere(0, TownSize);
        for (int i = 0; i < Colliders; ++i) {
            GameObject& house = Add("house");
            house.layer = LayerDefine::LAYER_GROUND;
            // A box of height 4 centred at 2 stands on the ground, from 0 to 4.
            house.transform().SetPosition({anywhere(random), 2, anywhere(random)});
            house.AddComponent<BoxCollider>()->SetSize({1.5f, 4, 1.5f});
        }
        GameObject &body = Add("player"), &lookAt = Add("look at"), &holder = Add("holder"), &eye = Add("camera");
        body.AddComponent<CapsuleCollider>()->SetHeight(1.8f);
        lookAt.transform().SetParent(&body.transform());
        eye.transform().SetParent(&holder.transform());
        eye.AddComponent<Camera>();
        me = Make<Entites::EntityMainPlayer>(&body);
        // The agent is the body's own transform. Moving it also carries the "look at" object,
        // which is its child.
        me->SetPositionAgent(&body.transform());
        AppFacade::entityManager->RegisterMainPlayer(me.Get());

        view = holder.AddComponent<CameraView>();
        // The curve rises linearly from 2 at 0 to 32 at 3, so halfway, at 1.5, it gives 17.
        view->socketSmoothSpeedCurveX = view->socketSmoothSpeedCurveY = view->socketSmoothSpeedCurveZ =
            AnimationCurve::Linear(0, 2, 3, 32);
        view->cameraSpeedCurve = view->speedDragCurve = view->dragCameraAngle2Time = AnimationCurve::Linear(0, 1, 10, 100);
        view->Init(&lookAt.transform(), &body.transform(), 1.8f);
        view->targetY = 1.5f;
        // The same angle, distance and target height of 1.5 are used in CastForTheCamera, so both
        // look from a similar place. Change them together.
        view->SetCameraPositionImmediately({20, 0, 0}, 8);
        // Nothing here advances the clock, so the length of a frame is set once and stays.
        Time::deltaTime = Time::unscaledDeltaTime = Frame;
        for (int i = 0; i < Frames; ++i) {
            const float angle = 2 * Mathx::Pi * static_cast<float>(i) / Frames;
            // A circle of radius 40 around the middle of the town. It is about 251 long, so one of
            // 3000 steps is about 0.084, or 5 a second at 60 frames. The last step leads back to
            // the first, so starting over makes no jump.
            path.push_back(Vector3{TownSize / 2, 0, TownSize / 2} + Vector3{std::sin(angle), 0, std::cos(angle)} * 40);
        }
    }
    ~Walk()
    {
        // The player is unregistered while the entity manager still stands, and before his body is
        // destroyed.
        AppFacade::entityManager->UnRegisterMainPlayer();
        for (const Ref<GameObject>& object : objects) DestroyNow(object.Get());
        FreeEnded();
    }
    // Returns the object itself, not its place in the list, so the reference stays valid when the
    // list grows.
    GameObject& Add(const char* name) { return *objects.emplace_back(GameObject::Create(name)); }

    // First of the members, so the scripts are there before the other managers are made and
    // outlast them.
    Scripts scripts;
    Standing<VoxelManager> voxels{AppFacade::voxelManager};
    Standing<Manager::EntityManager> entities{AppFacade::entityManager};
    Standing<Manager::CameraManager> cameras{AppFacade::cameraManager};
    std::vector<Ref<GameObject>> objects;
    Held<Entites::EntityMainPlayer> me;
    Ref<CameraView> view;
    std::vector<Vector3> path;
};

void FollowThePlayer(benchmark::State& state)
{
    const Walk walk;
    // With the switch off the view would do less work and the comparison would mean little, so the
    // benchmark reports an error instead of a time.
    if (!AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_MAIN_CAMERA_MULTI_OCCLUSION))
        state.SkipWithError("the solver is off");
    size_t frame = 0;
    for (auto _ : state) {
        // The player moves before the view is updated, so each update has a new position to
        // follow.
        walk.me->positionAgent->SetPosition(walk.path[frame++ % Frames]);
        walk.view->CommonUpdate();
    }
}
BENCHMARK(FollowThePlayer);

/// The casts that every moving frame needs: for obstacles, for the sea and for lakes.
void CastForTheCamera(benchmark::State& state)
{
    const Walk walk;
    const Vector3 back = Quaternion::Euler(20, 0, 0) * Vector3::Back;
    size_t frame = 0;
    RayHit hit;
    int hits = 0;
    for (auto _ : state) {
        // The eye is 8 behind the target along the view's direction, the same length as the sphere
        // cast.
        const Vector3 target = walk.path[frame++ % Frames] + Vector3::Up * 1.5f, eye = target + back * 8;
        hits += RaycastUtil::SphereCast(target, 0.36f, back, hit, 8, CameraView::GetCameraColliderLayer());
        // Starts 1.2 above the eye and is 1.5 long, so it ends 0.3 below it; the next ray ends 0.1
        // below.
        hits += RaycastUtil::Raycast(eye + Vector3::Up * 1.2f, Vector3::Down, hit, 1.5f,
                                     LayerDefine::MaskOf(LayerDefine::LAYER_OCEAN_WATER));
        hits +=
            RaycastUtil::Raycast(eye + Vector3::Up * 5, Vector3::Down, hit, 5.1f, LayerDefine::MaskOf(LayerDefine::LAYER_WATER));
    }
    // The count is used once, so that the compiler can't drop the casts as having no effect.
    benchmark::DoNotOptimize(hits);
}
BENCHMARK(CastForTheCamera);

}

static const Ratio followRatio("FollowThePlayer", "CastForTheCamera", 1.5, Ratio::Unnoticed);
