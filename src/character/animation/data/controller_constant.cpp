/*
 * Turns a controller record that was just filled into a shared, constant one. Share takes the
 * record by value, has Linker check it and write the parameter indexes into it in place, and only
 * then moves it into shared ownership, after which it can't be changed. The map from ids to
 * indexes must be complete before the state machines are walked, because conditions are resolved
 * through it. The first rule that fails throws, so no half-linked record gets out.
 */
#include "character/animation/data/controller_constant.h"

#include "core/text.h"

#include <algorithm>
#include <stdexcept>

namespace DZ::Animations
{

namespace
{

constexpr uint32_t MaxBlendedClips = 256;  // each costs two nodes in the graph of every model

/// Checks every index that evaluation follows, and tells each condition where its parameter is.
class Linker
{
public:
    explicit Linker(ControllerConstant& controller) : controller(controller) {}

    void Link()
    {
        Require(controller.layers.size() == controller.stateMachines.size(), "layers and state machines differ in number");
        // A record copied from a shared one brings its old map along, and without this emplace
        // would take its ids for duplicates.
        controller.parameterIndexes.clear();
        for (uint32_t i = 0; i < controller.parameters.size(); ++i)
            Require(controller.parameterIndexes.emplace(controller.parameters[i].id, i).second, "two parameters have one id");
        for (StateMachineConstant& machine : controller.stateMachines) Link(machine);
    }

private:
    void Link(StateMachineConstant& machine)
    {
        Require(machine.maxBlendedClipCount <= MaxBlendedClips, "a layer blends too many clips");
        // Spare values pass: two names with three values are fine, three names with two values
        // throw.
        for (const BehaviourConstant& behaviour : machine.behaviours)
            Require(behaviour.argValues.size() >= behaviour.argNames.size(), "an argument of a behaviour has no value");
        // Must come before the next check, which an empty machine would fail even with default
        // state 0.
        if (machine.states.empty()) return;  // it never runs

        Require(machine.defaultStateIndex < machine.states.size(), "a default state doesn't exist");
        for (TransitionConst& entry : machine.entryTransitions) {
            Require(entry.destinationState < machine.states.size(), "an entry leads to a state that doesn't exist");
            Link(entry.conditions);
        }
        Link(machine.anyStateTransitions, machine);
        for (StateConstant& state : machine.states) {
            Link(state.transitions, machine);
            Check(state.nodes(), machine);
        }
    }

    void Link(std::vector<StateTransitionConst>& transitions, const StateMachineConstant& machine)
    {
        for (StateTransitionConst& transition : transitions) {
            const uint32_t destination = transition.destinationState;
            // With ten states, 0 to 9 and everything from 30000 on pass, while 10 to 29999 throw.
            Require(destination < machine.states.size() || destination >= StateTransitionConst::s_SelectorStateEncodeKey,
                    "a transition leads to a state that doesn't exist");
            Link(transition.conditions);
        }
    }

    void Link(std::vector<ConditionConst>& conditions)
    {
        for (ConditionConst& condition : conditions) {
            const auto found = controller.parameterIndexes.find(condition.paramId);
            // Has to precede the use of found, which may be the end iterator.
            Require(found != controller.parameterIndexes.end(), "a condition tests a parameter that doesn't exist");
            condition.parameterIndex = found->second;
        }
    }

    void Check(std::span<const BlendTreeNodeConstant> nodes, const StateMachineConstant& machine) const
    {
        Require(std::ranges::count_if(nodes, &BlendTreeNodeConstant::IsLeaf) <= machine.maxBlendedClipCount,
                "a state has more clips than its layer blends");
        for (size_t i = 0; i < nodes.size(); ++i) {
            const BlendTreeNodeConstant& node = nodes[i];
            if (node.IsLeaf() || node.childIndices.empty()) continue;
            // Indexes that only grow rule out cycles, so a walk down the tree ends. Node 2 may
            // have children 3 and 5, but not 1 or 2.
            for (const uint32_t child : node.childIndices)
                Require(child > i && child < nodes.size(), "a child of a blend tree doesn't follow its parent");
            // Only this type has its parameter index and thresholds checked; for the others the
            // check ends with the child indexes.
            if (node.blendType != BlendTreeType::Simple1D) continue;
            Require(node.blendEventID < controller.parameters.size(), "a blend parameter doesn't exist");
            Require(node.blend1dData.size() == node.childIndices.size(), "thresholds and children differ in number");
        }
    }

    void Require(bool holds, const char* fault) const
    {
        if (!holds) throw std::invalid_argument(Format("controller \"{0}\": {1}", controller.name, fault));
    }

    ControllerConstant& controller;
};

}

ControllerData ControllerConstant::Share(ControllerConstant record)
{
    Linker(record).Link();
    return std::make_shared<const ControllerConstant>(std::move(record));
}

int StateMachineConstant::GetStateIndex(int stateId) const
{
    const auto found = std::ranges::find(states, stateId, &StateConstant::stateId);
    return found == states.end() ? -1 : static_cast<int>(found - states.begin());
}

}
