/*
 * Turns the JSON source of an animator controller into a `ControllerConstant`, where states,
 * parameters and clips are found by their index. `Baker` takes the parameters first and then layer
 * by layer, each with its states, transitions and blend trees. That order is needed, because a
 * condition looks up its parameter, and a transition its state, among those gathered so far.
 * Unknown keys and names end the work with `std::invalid_argument`, so a typo can't get lost.
 */
#include "resources/pack/controller_baker.h"

#include "character/animation/data/clip_paths.h"
#include "character/animation/data/controller_constant.h"
#include "core/text.h"
#include "host/object/json.h"

#include <algorithm>

namespace Draxen::Pack
{

using namespace DZ::Animations;

namespace
{

template <class T>
using Words = std::initializer_list<std::pair<std::string_view, T>>;

// Never returns, which lets `Choose` and the look-ups below end with a call to it although they
// have a result to give.
[[noreturn]] void RefuseUnknown(std::string_view what, std::string_view name)
{
    throw std::invalid_argument(Format("unknown {0} \"{1}\"", what, name));
}

// Callers have to spell out `T`, as it can't be deduced from the braces of the word list. Words
// are compared exactly, so "Float" is not "float".
template <class T>
T Choose(std::string_view what, std::string_view word, Words<T> words)
{
    for (const auto& [known, value] : words) {
        if (known == word) return value;
    }
    RefuseUnknown(what, word);
}

/// An object of the source, whose keys are all known. Each may be left out.
class Entry
{
public:
    // Refuses unknown keys as soon as the entry is made. A key that is to be read later must
    // therefore be in the list given here, or no source could use it.
    Entry(const Json& json, std::initializer_list<std::string_view> keys) : json(json)
    {
        for (const Json::Member& member : json.Members()) {
            if (!std::ranges::count(keys, member.name)) RefuseUnknown("key", member.name);
        }
    }

    bool Has(std::string_view key) const { return json.Find(key); }
    bool Flag(std::string_view key) const { return Has(key) && json[key].AsBool(); }
    float Number(std::string_view key, float otherwise = 0) const
    {
        return Has(key) ? static_cast<float>(json[key].AsDouble()) : otherwise;
    }
    std::string Text(std::string_view key, const char* otherwise = "") const { return Has(key) ? json[key].AsText() : otherwise; }
    // A missing list is an empty one, so callers can loop over it without asking `Has` first.
    std::span<const Json> Items(std::string_view key) const { return Has(key) ? json[key].Items() : std::span<const Json>(); }
    std::span<const Json::Member> Members(std::string_view key) const
    {
        return Has(key) ? json[key].Members() : std::span<const Json::Member>();
    }

private:
    // Only a reference: the JSON has to outlive the entry and the spans that it hands out.
    const Json& json;
};

// Holds the controller while it grows, and the look-ups search in that half-made state. An
// instance is good for one source.
class Baker
{
public:
    ControllerConstant Bake(const Json& source)
    {
        using enum ParameterType;
        const Entry root(source, {"name", "parameters", "layers"});
        controller.name = root.Text("name");
        // The place of a parameter in the source becomes its index, which is what blends store.
        for (const auto& [name, type] : root.Members("parameters")) {
            const auto kind = Choose<ParameterType>("parameter type", type.AsText(),
                                                    {{"float", Float}, {"int", Int}, {"bool", Bool}, {"trigger", Trigger}});
            controller.parameters.push_back({name, NameHash(name), kind});
        }
        // Only now, since conditions and blends in the layers look for parameters that must all be
        // there.
        for (const Json& layer : root.Items("layers")) AddLayer(layer);
        // Moves the result out, so the baker is of no use afterwards.
        return std::move(controller);
    }

private:
    void AddLayer(const Json& source)
    {
        const Entry layer(source, {"name", "additive", "weight", "mask", "default", "states", "anyState", "entry"});
        const auto mode = layer.Flag("additive") ? LayerBlendingMode::kLayerBlendingModeAdditive
                                                 : LayerBlendingMode::kLayerBlendingModeOverride;
        // Each layer adds one entry here and one to `stateMachines`, so the same index leads to
        // both.
        controller.layers.push_back({layer.Text("name"), mode, layer.Number("weight", 1), layer.Text("mask")});

        stateNames.clear();
        // All names are gathered before any state is added, since a transition may lead to a state
        // further down. Both loops follow the source's order, so an index here is also one into
        // `machine.states`.
        for (const Json& state : layer.Items("states")) stateNames.push_back(state["name"].AsText());
        // The reference holds until the end of the method, as nothing else is added to
        // `stateMachines` meanwhile.
        StateMachineConstant& machine = controller.stateMachines.emplace_back();
        if (layer.Has("default")) machine.defaultStateIndex = StateIndex(layer.Text("default"));
        for (const Json& state : layer.Items("states")) AddState(state, machine);
        for (const Json& transition : layer.Items("anyState")) machine.anyStateTransitions.push_back(Transition(transition));
        // A choice consists of a target and its conditions only; keys for timing are refused here.
        for (const Json& each : layer.Items("entry")) {
            const Entry choice(each, {"to", "when"});
            machine.entryTransitions.push_back({StateIndex(choice.Text("to")), Conditions(choice)});
        }
    }

    void AddState(const Json& source, StateMachineConstant& machine)
    {
        const Entry entry(source, {"name", "motion", "loop", "behaviour", "transitions"});
        StateConstant& state = machine.states.emplace_back();
        state.name = entry.Text("name");
        state.stateId = NameHash(state.name);
        state.loop = entry.Flag("loop");
        for (const Json& transition : entry.Items("transitions")) state.transitions.push_back(Transition(transition));
        if (entry.Has("behaviour")) {
            // The size before adding is the index of the behaviour that comes next, so these two
            // lines can't be swapped. The first one of a layer gets 0.
            state.behaviourIndex = static_cast<int>(machine.behaviours.size());
            machine.behaviours.emplace_back().name = entry.Text("behaviour");
        }
        // A state without a motion gets no blend tree at all. Otherwise the root of the tree is
        // the first node of the array.
        if (entry.Has("motion")) AddNode(source["motion"], state.blendTree.emplace().nodeArray);
        // Counts the clips at the ends of the tree, so it has to follow `AddNode`. States with 1,
        // 3 and 2 of them leave 3 as the layer's maximum.
        const auto clips = static_cast<uint32_t>(std::ranges::count_if(state.nodes(), &BlendTreeNodeConstant::IsLeaf));
        machine.maxBlendedClipCount = std::max(machine.maxBlendedClipCount, clips);
    }

    /// A clip's name, a clip with its path, or a blend of such.
    uint32_t AddNode(const Json& source, std::vector<BlendTreeNodeConstant>& nodes)
    {
        // A node takes its place before its children do. A blend of "walk" and "run" becomes node
        // 0 with the children 1 and 2, and 0 is returned.
        const auto index = static_cast<uint32_t>(nodes.size());
        nodes.emplace_back();
        if (source.kind() == Json::Kind::Text) {
            nodes[index].clipID = ClipIndex({}, source.AsText());
            return index;
        }
        const Entry motion(source, {"clip", "path", "blend", "children", "at"});
        // A clip ends the branch, and a "blend" or "children" next to it isn't read.
        if (motion.Has("clip")) {
            nodes[index].clipID = ClipIndex(motion.Text("path"), motion.Text("clip"));
            return index;
        }
        nodes[index].blendEventID = ParameterIndex(motion.Text("blend"));
        for (const Json& child : motion.Items("children")) {
            // Kept in a variable first, because the call can make `nodes` grow and move. For the
            // same reason nodes are reached by index here and not through a reference.
            const uint32_t childIndex = AddNode(child, nodes);
            nodes[index].childIndices.push_back(childIndex);
            nodes[index].blend1dData.push_back(static_cast<float>(child["at"].AsDouble()));
        }
        // Equal neighbours pass: 0, 0.5, 0.5 is accepted, but 0, 1, 0.5 is refused.
        if (!std::ranges::is_sorted(nodes[index].blend1dData)) throw std::invalid_argument("the children of a blend must ascend");
        return index;
    }

    StateTransitionConst Transition(const Json& source) const
    {
        using enum TransitionInterruptionSource;
        const Entry entry(source,
                          {"to", "when", "exitTime", "duration", "seconds", "offset", "toSelf", "ordered", "interruption"});
        const std::string to = entry.Text("to");
        // "@entry" is no state's name but leads back to the choice at the entry, so it isn't
        // looked up. Having an "exitTime" is what switches it on, even if it's 0. "seconds" goes
        // before "duration": with 0.2 and 0.5 the transition takes a fixed 0.2, and with
        // "duration" alone 0.5 that isn't fixed.
        return {.destinationState = to == "@entry" ? StateTransitionConst::s_SelectorStateEncodeKey : StateIndex(to),
                .conditions = Conditions(entry),
                .hasExitTime = entry.Has("exitTime"),
                .exitTime = entry.Number("exitTime"),
                .hasFixedDuration = entry.Has("seconds"),
                .transitionDuration = entry.Number("seconds", entry.Number("duration")),
                .transitionOffset = entry.Number("offset"),
                .canTransitionToSelf = entry.Flag("toSelf"),
                .orderedInterruption = entry.Flag("ordered"),
                .interruptionSource =
                    Choose<TransitionInterruptionSource>("interruption", entry.Text("interruption", "none"),
                                                         {{"none", kTransitionInterruptionNone},
                                                          {"current", kTransitionInterruptionCurrent},
                                                          {"next", kTransitionInterruptionNext},
                                                          {"currentThenNext", kTransitionInterruptionCurrentThenNext},
                                                          {"nextThenCurrent", kTransitionInterruptionNextThenCurrent}})};
    }

    // Serves transitions and entry choices alike, as both have "when". Without it the list is
    // empty.
    NullableList<ConditionConst> Conditions(const Entry& transition) const
    {
        NullableList<ConditionConst> conditions;
        for (const Json& text : transition.Items("when")) conditions.push_back(Condition(text.AsText()));
        return conditions;
    }

    /// "moving", "!moving" or "speed > 0.5".
    ConditionConst Condition(const std::string& text) const
    {
        using enum ConditionMode;
        // The spaces are needed: "speed>0.5" is a single word and is refused as an unknown
        // parameter.
        const std::vector<std::string> words = Split(text, ' ');
        const bool isNegated = text.starts_with('!');
        // `isNegated` counts as 0 or 1 here, so just the "!" is cut off: "!moving" looks for
        // "moving".
        const ParameterConstant& parameter = controller.parameters[ParameterIndex(words[0].substr(isNegated))];
        if (words.size() == 1) return {parameter.name, parameter.id, isNegated ? kConditionModeIfNot : kConditionModeIf};

        // A comparison has exactly three words, no "!" in front and a number at the end. Anything
        // else leaves `value` empty, and the whole text is refused.
        const std::optional<double> value = words.size() == 3 && !isNegated ? ParseDouble(words[2]) : std::nullopt;
        if (!value) RefuseUnknown("condition", text);
        const auto mode = Choose<ConditionMode>("comparison", words[1],
                                                {{">", kConditionModeGreater},
                                                 {"<", kConditionModeLess},
                                                 {"==", kConditionModeEquals},
                                                 {"!=", kConditionModeNotEqual}});
        return {parameter.name, parameter.id, mode, static_cast<float>(*value)};
    }

    // Knows the states of the current layer only, so a transition can't lead to another one. Of
    // two states with the same name the first is found.
    uint32_t StateIndex(std::string_view name) const
    {
        const auto found = std::ranges::find(stateNames, name);
        if (found == stateNames.end()) RefuseUnknown("state", name);
        return static_cast<uint32_t>(found - stateNames.begin());
    }

    uint32_t ParameterIndex(std::string_view name) const
    {
        const auto found = std::ranges::find(controller.parameters, name, &ParameterConstant::name);
        if (found == controller.parameters.end()) RefuseUnknown("parameter", name);
        return static_cast<uint32_t>(found - controller.parameters.begin());
    }

    /// Each use gets a slot of its own, so that replacing one state's clip leaves the others alone.
    uint32_t ClipIndex(std::string_view path, const std::string& name)
    {
        // Nothing is looked up, so a clip that two states use is in the list twice, for instance
        // as 0 and 1.
        controller.animationClips.push_back({ClipPaths::GetAnimationRealPath(path, name), name});
        return static_cast<uint32_t>(controller.animationClips.size() - 1);
    }

    ControllerConstant controller;
    std::vector<std::string> stateNames;  // of the layer at hand
};

}

// Takes a new `Baker` for each source, because parameters and clips of an earlier one would
// otherwise shift the indices.
ControllerData ControllerBaker::Bake(const Json& source)
{
    return ControllerConstant::Share(Baker().Bake(source));
}

}
