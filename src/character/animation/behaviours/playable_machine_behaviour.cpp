/*
 * Maps class names to factory functions and builds a behaviour from the name it is given. The
 * table is filled on the first call and handed out as a mutable reference, so an entry added
 * through it is found by later lookups.
 */
#include "character/animation/behaviours/playable_machine_behaviour.h"

#include "character/animation/behaviours/state_events.h"

namespace DZ::Animations
{

// The arguments are dropped, so a class listed in the table needs a default constructor.
template <class T>
static std::unique_ptr<PlayableMachineBehaviour> Create(const BehaviourArguments&)
{
    return std::make_unique<T>();
}

NameMap<PlayableMachineBehaviourWrap::Factory>& PlayableMachineBehaviourWrap::factories()
{
    static NameMap<Factory> all = {{"PlayableSkillAnimEndEvent", Create<PlayableSkillAnimEndEvent>},
                                   {"PlayableSpecialIdleEvent", Create<PlayableSpecialIdleEvent>},
                                   {"PlayableNPCActionEvent", Create<PlayableNPCActionEvent>},
                                   {"PlayableSpecialIdleAnimEvent", Create<PlayableSpecialIdleAnimEvent>}};
    return all;
}

std::unique_ptr<PlayableMachineBehaviour> PlayableMachineBehaviourWrap::CreateInstance(std::string_view behaviourType,
                                                                                       const BehaviourArguments& argDict)
{
    const auto found = factories().find(behaviourType);
    return found == factories().end() ? nullptr : found->second(argDict);
}

}
