/*
 * Brings controller data from the cache, an asset or given bytes to a playing graph. The Init
 * methods meet in InitPlayableWithCache, which replaces the caller's graph, starts the controller
 * and then registers it. DestroyPlayable takes the controller off the manager before destroying
 * it. Creation needs the playable manager to exist, whereas teardown checks for it.
 */
#include "character/animation/controller/controller_util.h"

#include "app/app_facade.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/data/controller_file.h"
#include "character/animation/manager/playable_manager.h"
#include "host/animation/animator.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/object/data_asset.h"
#include "resources/resources_manager.h"

#include <system_error>

namespace DZ::Animations
{

Held<PlayableController> ControllerUtil::InitPlayableByPath(std::string_view ctrlPath, Animator* animator, PlayableGraph& graph,
                                                            bool cachePermanently)
{
    Draxen::Manager::PlayableManager& manager = *AppFacade::playableManager;
    if (manager.HasCtrlCache(ctrlPath)) return InitPlayableWithCache(manager.GetCtrlCache(ctrlPath), animator, graph);
    const ControllerData constant = LoadControllerData(ctrlPath);
    if (!constant) return nullptr;
    // Only data that was really loaded is cached, so a missing asset is looked for again on the
    // next call.
    manager.AddCtrlCache(ctrlPath, constant, cachePermanently);
    return InitPlayableWithCache(constant, animator, graph);
}

Held<PlayableController> ControllerUtil::InitPlayableController(const TextAsset* asset, Animator* animator, PlayableGraph& graph)
{
    // The bytes are read anew on each call, without going through the manager's cache.
    return asset ? InitPlayableWithCache(ControllerFile::Read(asset->bytes()), animator, graph) : nullptr;
}

Held<PlayableController> ControllerUtil::InitPlayableWithCache(const ControllerData& constant, Animator* animator,
                                                               PlayableGraph& graph)
{
    // This check has to stay ahead of Destroy, or missing data would cost the caller the graph it
    // has.
    if (!constant) return nullptr;
    graph.Destroy();
    graph = PlayableGraph::Create();
    const auto controller = Make<PlayableController>(constant, graph, animator);
    StartGraph(*controller);
    // Registered last, so the manager receives a controller whose graph is already generated and
    // playing.
    AppFacade::playableManager->AddPlayableController(controller.Get());
    return controller;
}

void ControllerUtil::DestroyPlayable(Held<PlayableController>& controller)
{
    // The caller's handle is emptied first, so code reached from the teardown finds null there,
    // while the local handle holds the controller until DestroyAll has returned.
    const Held<PlayableController> ending = std::exchange(controller, nullptr);
    if (!ending) return;
    if (AppFacade::playableManager) AppFacade::playableManager->DeletePlayableController(ending.Get());
    ending->DestroyAll();
}

void ControllerUtil::StartGraph(PlayableController& controller)
{
    AnimationOutput output =
        CreateAnimationOutput(controller.playableGraph, controller.ctrlConstant->name, controller.animator.Get());
    controller.GenerateGraph();
    // Set after GenerateGraph, so the output gets the layer mixer as that call leaves it.
    output.SetSource(controller.layerMixer);
    controller.playableGraph.Play();
}

ControllerData ControllerUtil::LoadControllerData(std::string_view ctrlPath)
{
    const auto asset = AppFacade::resManager->LoadAsset<TextAsset>(ctrlPath, Draxen::Manager::LoadSessionKey::InvalidKey);
    return asset ? ControllerFile::Read(asset->bytes()) : nullptr;
}

void ControllerUtil::SaveControllerConst(const ControllerConstant& dstController, std::string_view dest)
{
    WriteInto(HostPaths::dataPath() + std::string(dest), 0, ControllerFile::Write(dstController));
}

ControllerData ControllerUtil::LoadControllerConst()
{
    const std::string path = HostPaths::dataPath() + fileName;
    const std::optional<std::string> bytes = ReadWholeFile(path);
    // An unreadable file throws here, unlike a missing asset in LoadControllerData, which gives
    // null.
    if (!bytes) throw std::system_error(std::make_error_code(std::errc::no_such_file_or_directory), path);
    return ControllerFile::Read(*bytes);
}

}
