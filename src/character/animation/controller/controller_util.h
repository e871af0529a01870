#pragma once

#include "character/animation/names.h"
#include "host/object/object.h"

namespace DZ::Animations
{

/// Turns baked data into running controllers. Each gets a new graph in `graph`, whose old one is destroyed, and is registered
/// with the `PlayableManager`. Missing data gives null and broken data throws; both leave `graph` alone.
class ControllerUtil
{
public:
    static constexpr char fileName[] = "/myTest1.dat";

    /// From the manager's cache, or else loaded and added to that cache.
    static Held<PlayableController> InitPlayableByPath(std::string_view ctrlPath, Animator* animator, PlayableGraph& graph,
                                                       bool cachePermanently = false);
    static Held<PlayableController> InitPlayableController(const TextAsset* asset, Animator* animator, PlayableGraph& graph);
    static Held<PlayableController> InitPlayableWithCache(const ControllerData& constant, Animator* animator,
                                                          PlayableGraph& graph);

    /// Takes it from the manager, destroys it and leaves null. Does nothing for null.
    static void DestroyPlayable(Held<PlayableController>& controller);

    /// Generates the controller's graph, leads it to the animator and plays it.
    static void StartGraph(PlayableController& controller);
    /// Within the call and past all caches. Null for a missing asset.
    static ControllerData LoadControllerData(std::string_view ctrlPath);

    // For developers. The files lie below the application's data folder; `dest` begins with a separator.
    static void SaveControllerConst(const ControllerConstant& dstController, std::string_view dest);
    static ControllerData LoadControllerConst();  // from `fileName`
};

}
