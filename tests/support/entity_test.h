/*
 * Runs entities against a real logic, scripts and voxels, with no sample game around them. The
 * constructor writes the scene's files, connects the Lua messages and enters the scene in the
 * logic before the voxels load it. `Spawn` then makes entities, `GiveModel` and after it
 * `GiveAnimator` dress them, and `Play` steps the frame loop and the managers. The destructor
 * takes the entities down while the managers, which are members, still live.
 */
#pragma once

#include "app/coroutine_manager.h"
#include "app/lua_manager.h"
#include "camera/camera_manager.h"
#include "character/animation/view/animator_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_manager.h"
#include "entities/managers/entity_manager.h"
#include "entities/managers/filter_manager.h"
#include "entities/player/entity_main_player.h"
#include "entities/records/view_info_entity.h"
#include "host/animation/animator.h"
#include "host/animation/animator_controller.h"
#include "host/logic/entries.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "script/logic/core_manager.h"
#include "script/lua_arr_access.h"
#include "script/message_registry.h"
#include "script/voxels/voxel_manager.h"
#include "support/clean_log.h"
#include "support/scoped_manager.h"
#include "support/script_test.h"
#include "support/voxel_scene_files.h"

/// Scripts, the logic and the managers that entities need, in a voxel scene that begins at x and z 0: sand at height 0 up to
/// x 44, with a wall 3 high at x 10 to 11; beyond it a lake with its surface at -0.2 and its bed at -5.
/// Errors in the log fail the test.
class EntityTest : public ScriptTest
{
protected:
    using AppFacade = Draxen::AppFacade;
    using Entity = Draxen::Entites::Entity;
    using MovableEntity = Draxen::Entites::MovableEntity;
    using EntityMainPlayer = Draxen::Entites::EntityMainPlayer;

    static constexpr float FRAME = 0.02f;

    EntityTest()
    {
        // Time follows the frames from a fixed start, so results don't depend on the machine's
        // clock; the destructor switches back.
        host::TimeSource::UseFrames(host::Clock::UnixEpoch);
        // A box is placed by the middle of its base: the sand at x 22 with size 44 covers 0 to 44
        // and rises from -5 to 0, and the wall at 10.5 with size 1 covers 10 to 11. Both reach
        // from z 0 to 64.
        files.Add("lake", R"({"regionXCount": 1, "regionZCount": 1, "regionXSize": 128, "regionZSize": 128,
                             "minPosX": 0, "minPosY": -50, "minPosZ": 0})",
                  R"([{"shape": "plane", "y": -5}, {"shape": "box", "at": [22, -5, 32], "size": [44, 5, 64], "material": 3},
                      {"shape": "water", "y": -0.2, "material": 5},
                      {"shape": "box", "at": [10.5, 0, 32], "size": [1, 3, 64]}])");
        // The name must be the one of the files above, as the scripts and the voxels ask for
        // "lake" too.
        resources->sceneName = "lake";
        // Only `access` is local. `messageArray` becomes a global, so the array stays reachable
        // for Lua after this chunk has ended.
        const host::Value messages = lua->DoString("local access messageArray, access = share(32) return access");
        lua->messages().InitMsgBufferAccess(messages.As<host::Held<Draxen::LuaArrAccess>>());  // carries the callbacks
        core->InitStart();
        lua->DoString("world.EnterScene('lake')");
        voxels->UpdateSceneSetting(0, -50, 0);
        voxels->InitScene(host::SceneHash("lake"));
        voxels->NotifySceneLoadingStateChange(false);
        voxels->onBornInNewSpace();
    }
    // Entities go first, then the pending destruction is done at once, and only then does the
    // logic leave the scene. The members follow after this body, in reverse order.
    ~EntityTest() override
    {
        for (const auto& entity : spawned) entity->OnDestroyEntity();
        spawned.clear();
        entities->UnRegisterMainPlayer();
        for (const auto& controller : controllers) host::DestroyLater(controller.Get());
        host::DestroyPending();
        lua->DoString("world.LeaveScene()");
        host::TimeSource::UseMachine();
    }

    /// A bound entity, a movable one with its motor. From `MAX_ACTOR_ID` on it is an actor of the logic too.
    template <class T = MovableEntity>
    host::Held<T> Spawn(uint32_t id, host::Vector3 position = {20, 0, 20})
    {
        const host::Held<T> entity = host::Make<T>(host::GameObject::Create("shell").Get());
        // Listed before anything else is done with it, so the destructor also takes down an entity
        // whose setup broke off.
        spawned.push_back(entity);
        entity->SetPositionAgent(AddNode("Position", *entity->transform).Get());
        entity->SetAgentPos(position);
        // Tells the logic the same id and position, so that both sides agree on where the actor
        // begins.
        if (id >= Entity::MAX_ACTOR_ID)
            lua->DoString(Draxen::Format("world.CreateActor({0}, {1}, {2}, {3}, 0)", id, position.x, position.y, position.z));
        // Decided by the type when compiling, so a plain `Entity` needs no motor functions and a
        // main player is registered without being asked for.
        if constexpr (std::is_base_of_v<EntityMainPlayer, T>) entities->RegisterMainPlayer(entity.Get());
        entity->SetProxy(id, host::Make<Draxen::Entites::ViewInfoEntity>().Get());
        if constexpr (std::is_base_of_v<MovableEntity, T>) {
            entity->CreateDefaultMovableComponents();
            entity->InitDefaultMovableComponents();
        }
        return entity;
    }

    /// A model without assets: its views, and a skeleton with a head node at height 1.8.
    static void GiveModel(Entity& entity)
    {
        // The views hang on the root that this creates, so it comes first; `InitModelRelatedViews`
        // comes last, when the views and the skeleton's nodes are in place.
        entity.CreateModelRoot();
        entity.modelView = entity.modelRoot->gameObject().AddComponent<Draxen::Game::ModelView>();
        entity.modelView->shaderView = host::Make<Draxen::Game::ShaderView>();
        entity.modelView->lodView = host::Make<Draxen::Game::LODView>();
        entity.modelView->queue = host::Make<Draxen::Game::TaskQueuedScheduler>();
        const auto skeleton = entity.modelView->skeletonView = host::Make<Draxen::Game::SkeletonView>(entity.modelRoot.Get());
        skeleton->skeletonRoot = AddNode("Bip001", *entity.modelRoot);
        skeleton->headNode = AddNode("head", *skeleton->skeletonRoot, {0, 1.8f, 0});
        entity.InitModelRelatedViews();
    }

    /// For a model from `GiveModel`: an animator of one layer with these empty states, which begins in the first.
    host::Ref<host::Animator> GiveAnimator(Entity& entity, std::initializer_list<const char*> states)
    {
        // Kept in a list because the controller belongs to no scene object; the destructor
        // destroys it.
        const auto controller = controllers.emplace_back(host::New<host::AnimatorController>());
        controller->layers.resize(1);
        for (const char* name : states) controller->layers[0].states.emplace_back().name = name;
        // Has to follow the adding of the states and precede `SetController`.
        controller->FindPlaces();
        const auto animator = entity.modelRoot->gameObject().AddComponent<host::Animator>();
        animator->SetController(controller.Get());

        // Goes through `physiqueModel`, so the entity must have its `modelView` by now.
        const auto view = entity.modelView->physiqueModel->animatorLoader->animatorView =
            host::Make<Draxen::Game::AnimatorView>();
        view->InitAnimatorView(false, entity.isMainPlayer(), entity.id, animator.Get());
        return animator;
    }

    static host::Ref<host::Transform> AddNode(std::string_view name, host::Transform& parent, host::Vector3 localPosition = {})
    {
        host::Transform& node = host::GameObject::Create(name)->transform();
        // Without keeping the world position, so the node's local position alone says where it is
        // below its parent.
        node.SetParent(&parent, false);
        node.SetLocalPosition(localPosition);
        return &node;
    }

    /// Makes it a global of the scripts.
    template <class T>
    void Expose(const char* name, const T& value)
    {
        lua->SetGlobal(name, host::Value::Of(value));
    }

    void Play(float seconds = FRAME)
    {
        // Rounds to whole frames: 0.5 seconds are 25 frames, and less than half a frame is none.
        for (int frames = host::Mathx::RoundToInt(seconds / FRAME); frames > 0; --frames) {
            host::FrameLoop::Step(FRAME);
            // Messages that the frame has caused are collected before the logic updates, and
            // entities follow the logic, so they see its newest state.
            lua->messages().CollectLuaMessage();
            core.Update(FRAME);
            entities.Update(FRAME);
            filters.Update(FRAME);
        }
    }

    // Declared before the managers and so destroyed after them: faults logged while they shut down
    // still fail the test.
    CleanLog log;
    VoxelSceneFiles files;
    // These are built from top to bottom and destroyed from bottom to top, so the scripts are
    // there before the managers below and outlast them.
    ScopedManager<Draxen::Manager::LuaManager> scripts{AppFacade::luaManager, false};
    ScopedManager<Draxen::Manager::ResourcesManager> resources{AppFacade::resManager, false};
    ScopedManager<Draxen::Quality::QualityManager> quality{AppFacade::qualityManager, false};
    ScopedManager<Draxen::Manager::CameraManager> cameras{AppFacade::cameraManager, false};
    ScopedManager<Draxen::Manager::CoroutineManager> routines{AppFacade::coroutineManager};
    ScopedManager<Draxen::Core::CoreManager> core{AppFacade::coreManager};
    ScopedManager<Draxen::VoxelManager> voxels{AppFacade::voxelManager};
    ScopedManager<Draxen::Manager::EffectManager> effects{AppFacade::effectManager};
    ScopedManager<Draxen::Manager::FilterManager> filters{AppFacade::filterManager};
    ScopedManager<Draxen::Manager::EntityManager> entities{AppFacade::entityManager};
    std::vector<host::Held<Entity>> spawned;  // torn down at the end
    std::vector<host::Ref<host::AnimatorController>> controllers;
};
