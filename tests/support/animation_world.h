/*
 * Plays controllers on a model, with the playable manager running and clips coming from bundles on
 * disk. A test writes clips and controllers, starts one from baked data and lets time pass with
 * Frames(). In each frame Ticker updates the bundles, the resources and the manager in this order,
 * so an arrival can reach the manager in the same frame.
 */
#pragma once

#include "character/animation/controller/controller_util.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/data/controller_file.h"
#include "character/animation/manager/playable_manager.h"
#include "host/assets/bundle_file.h"
#include "resources/pack/controller_baker.h"
#include "support/animated_scene.h"
#include "support/clean_log.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"

/// A model with an animator, the playable manager, and clips that are loaded from bundles.
struct AnimationWorld : AnimatedScene {
    using PlayableController = DZ::Animations::PlayableController;
    using ControllerUtil = DZ::Animations::ControllerUtil;

    static constexpr float Frame = 0.125f;  // seconds; its multiples are exact

    /// Ticks the managers where the game does: before graphs are evaluated.
    struct Ticker : host::Component {
        AnimationWorld* world = nullptr;
        void Update() override
        {
            // With `loadsArrive` off the bundles are not updated, so a test can keep loads pending
            // while frames go on.
            if (world->loadsArrive) world->content.bundles->CommonUpdate();
            world->content.res->CommonUpdate();
            world->manager->CommonUpdate();
        }
    };

    AnimationWorld()
    {
        content.holder->AddComponent<Ticker>()->world = this;
        Frames(1);
    }
    // Also runs when nothing was started, with an empty controller. The playable is ended while
    // animator, graph and manager still exist.
    ~AnimationWorld() override { ControllerUtil::DestroyPlayable(controller); }

    static void Frames(int count)
    {
        for (int i = 0; i < count; ++i) host::FrameLoop::Step(Frame);
    }

    /// Holds the hip at `x`. The name begins with a model id.
    static void WriteClip(const std::string& name, float length, float x, bool loops = false)
    {
        // Both keys have the same value, so the curve stays at `x` and the second key only sets
        // the length. Braces are doubled where the format has to print them.
        const std::string asset = host::Format(
            R"("type": "Host.AnimationClip", "name": "{0}", "isLooping": {1}, "curves": [{{"path": "hip", "member": "localPosition.x",
               "curve": {{"keys": [{{"time": 0, "value": {2}}}, {{"time": {3}, "value": {2}}}]}}}}])",
            name, loops ? "true" : "false", x, length);
        // The first five characters choose the folder: "10001_run" goes to
        // character/10001/ani/10001_run.fbx.
        LoadedContent::Write("character/" + name.substr(0, 5) + "/ani/" + name + ".fbx", asset, name);
    }
    /// The same, and it is in the manager's cache.
    void CacheClip(const std::string& name, float length, float x, bool loops = false)
    {
        WriteClip(name, length, x, loops);
        Draxen::Manager::ClipRefDict owner;
        // The load is an argument and so happens before the unload; the clip then stays cached
        // without an owner.
        manager->UnloadSingleClip(
            owner, manager->LoadSingleClip("Character/" + name.substr(0, 5) + "/ani/" + name + ".FBX", name, owner));
    }
    static DZ::Animations::ControllerData Bake(std::string_view source)
    {
        return Draxen::Pack::ControllerBaker::Bake(host::Json::Parse(source));
    }
    static void WriteBytes(const std::string& bundle, const std::string& bytes)
    {
        using host::Json;
        // The bundle holds one text asset, whose content is blob 0, the raw bytes.
        const Json asset = Json::Object({{"id", 1}, {"type", "Host.TextAsset"}, {"names", Json::List({bundle})}, {"blob", 0}});
        const std::filesystem::path path = Draxen::Load::LoadUtils::FileBundleRootPath + bundle;
        std::filesystem::create_directories(path.parent_path());
        const std::vector<std::string> blobs = {bytes};
        host::ReplaceFile(path,
                          host::BundleFile::Write(Json::Object({{"name", bundle}, {"assets", Json::List({asset})}}), blobs));
    }
    static void WriteController(const std::string& bundle, std::string_view source)
    {
        WriteBytes(bundle, DZ::Animations::ControllerFile::Write(*Bake(source)));
    }

    void Start(const DZ::Animations::ControllerData& data)
    {
        // Ends what an earlier Start has made, so a test can start several controllers in turn.
        ControllerUtil::DestroyPlayable(controller);
        animator->SetEnabled(true);
        controller = ControllerUtil::InitPlayableWithCache(data, animator.Get(), graph);
    }
    void Start(std::string_view source) { Start(Bake(source)); }
    void SwitchOn(int gameConfig)
    {
        content.run.Start();
        Draxen::AppFacade::gameManager->GetGameConfig(gameConfig);
        Draxen::AppFacade::gameManager->UpdateGameConfig(gameConfig, true);
    }

    // Members are destroyed from the bottom up: the controller first and the log last, so it is
    // still there while the others end.
    CleanLog log;
    LoadedContent content;
    ScopedManager<Draxen::Manager::PlayableManager> manager{Draxen::AppFacade::playableManager};
    bool loadsArrive = true;

    Ref<host::Animator> animator = body->AddComponent<host::Animator>();
    host::PlayableGraph graph;
    host::Held<PlayableController> controller;
};
