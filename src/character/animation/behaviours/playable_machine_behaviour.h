#pragma once

#include "character/animation/names.h"
#include "host/object/name_map.h"

namespace DZ::Animations
{

/// Hears when a state of a playable controller is entered and left. Each controller has its own; states that name the same
/// one share it. The animator is null once it has been destroyed.
class PlayableMachineBehaviour
{
public:
    virtual ~PlayableMachineBehaviour() = default;

    virtual void OnStateEnter(Animator* animator, const AnimatorStateInfo& stateInfo, int layerIndex) {}
    virtual void OnStateExit(Animator* animator, const AnimatorStateInfo& stateInfo, int layerIndex) {}
};

using BehaviourArguments = NameMap<float>;

/// Makes the behaviours that baked controllers name.
class PlayableMachineBehaviourWrap
{
public:
    using Factory = std::unique_ptr<PlayableMachineBehaviour> (*)(const BehaviourArguments& argDict);

    /// Null for an unknown class.
    static std::unique_ptr<PlayableMachineBehaviour> CreateInstance(std::string_view behaviourType,
                                                                    const BehaviourArguments& argDict);
    static NameMap<Factory>& factories();  // by class name
};

}
