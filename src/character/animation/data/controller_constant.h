#pragma once

#include "character/animation/names.h"
#include "host/maths/vectors.h"

#include <optional>
#include <span>
#include <tuple>
#include <unordered_map>

// The records of a baked controller. Each `Fields` lists what a file holds of its record, in the file's order.

namespace DZ::Animations
{

/// A text or list that a file may also hold as null. To everything but the file, null is empty.
template <class T>
struct Nullable : T {
    using T::T;
    Nullable() = default;
    Nullable(T value) : T(std::move(value)) {}

    bool isNull = false;
};
using NullableText = Nullable<std::string>;
template <class T>
using NullableList = Nullable<std::vector<T>>;

enum class ConditionMode : int {
    kConditionModeIf = 1,
    kConditionModeIfNot,
    kConditionModeGreater,
    kConditionModeLess,
    kConditionModeExitTime,  // never holds
    kConditionModeEquals,
    kConditionModeNotEqual,
    kConditionModeCount
};
enum class LayerBlendingMode : int { kLayerBlendingModeOverride, kLayerBlendingModeAdditive };
enum class TransitionInterruptionSource : int {
    kTransitionInterruptionNone,
    kTransitionInterruptionCurrent,
    kTransitionInterruptionNext,
    kTransitionInterruptionCurrentThenNext,
    kTransitionInterruptionNextThenCurrent
};
enum class BlendTreeType : uint32_t { Simple1D, SimpleDirectionnal2D, FreeformDirectionnal2D, FreeformCartesian2D, Direct };

struct ParameterConstant {
    NullableText name;
    int id = 0;  // hash of the name
    ParameterType type = ParameterType::Float;

    static auto Fields(auto& r) { return std::tie(r.name, r.id, r.type); }
};

struct ConditionConst {
    NullableText paramName;  // for people only
    int paramId = 0;
    ConditionMode conditionMode = ConditionMode::kConditionModeIf;
    float value = 0;
    uint32_t parameterIndex = 0;  // from `ControllerConstant::Share`

    static auto Fields(auto& r) { return std::tie(r.paramName, r.paramId, r.conditionMode, r.value); }
};

/// One choice of a layer's entry.
struct TransitionConst {
    uint32_t destinationState = 0;  // always a state's index
    NullableList<ConditionConst> conditions;
    bool isExit = false;

    static auto Fields(auto& r) { return std::tie(r.destinationState, r.conditions, r.isExit); }
};

struct StateTransitionConst {
    static constexpr uint32_t s_SelectorStateEncodeKey = 30000;  // destinations from here on mean the layer's entry
    static constexpr uint32_t FirstState = 0xFFFFFFFF;           // apart from this one

    uint32_t destinationState = 0;
    NullableList<ConditionConst> conditions;
    bool hasExitTime = false;
    float exitTime = 0;             // in lengths of the source state; up to 1 it comes in every cycle
    bool hasFixedDuration = false;  // the duration is in seconds, not in lengths of the source state
    float transitionDuration = 0;
    float transitionOffset = 0;  // where the destination starts, in its lengths
    bool canTransitionToSelf = false;
    bool orderedInterruption = false;  // only transitions of higher priority interrupt it
    TransitionInterruptionSource interruptionSource = TransitionInterruptionSource::kTransitionInterruptionNone;

    static auto Fields(auto& r)
    {
        return std::tie(r.destinationState, r.conditions, r.hasExitTime, r.exitTime, r.hasFixedDuration, r.transitionDuration,
                        r.transitionOffset, r.canTransitionToSelf, r.orderedInterruption, r.interruptionSource);
    }
};

struct BlendDirectDataConstant {
    NullableList<uint32_t> childBlendEventIDArray;
    bool normalizedBlendValues = false;

    static auto Fields(auto& r) { return std::tie(r.childBlendEventIDArray, r.normalizedBlendValues); }
};

struct BlendTreeNodeConstant {
    static constexpr uint32_t NoClip = 0xFFFFFFFF;

    BlendTreeType blendType = BlendTreeType::Simple1D;
    uint32_t blendEventID = 0, blendEventYID = 0;  // indexes into the controller's parameters, not ids
    NullableList<uint32_t> childIndices;
    NullableList<float> blend1dData;  // a threshold for each child, ascending
    BlendDirectDataConstant blendDirectData;
    uint32_t clipID = NoClip;  // index into the controller's clips
    float duration = 1;        // factor of the clip's length

    bool IsLeaf() const { return clipID != NoClip; }

    static auto Fields(auto& r)
    {
        return std::tie(r.blendType, r.blendEventID, r.blendEventYID, r.childIndices, r.blend1dData, r.blendDirectData, r.clipID,
                        r.duration);
    }
};

struct BlendTreeConstant {
    NullableList<BlendTreeNodeConstant> nodeArray;  // the root first, each node after its parent

    static auto Fields(auto& r) { return std::tie(r.nodeArray); }
};

struct StateConstant {
    NullableText name;
    int stateId = 0;                                 // hash of the name
    NullableList<StateTransitionConst> transitions;  // by priority
    std::optional<BlendTreeConstant> blendTree;
    bool loop = false;
    int behaviourIndex = -1;

    /// Empty for a state without motion.
    std::span<const BlendTreeNodeConstant> nodes() const
    {
        return blendTree ? std::span(blendTree->nodeArray) : std::span<const BlendTreeNodeConstant>();
    }

    static auto Fields(auto& r) { return std::tie(r.name, r.stateId, r.transitions, r.blendTree, r.loop, r.behaviourIndex); }
};

struct BehaviourConstant {
    NullableText name;  // of its class
    NullableList<NullableText> argNames;
    NullableList<float> argValues;

    static auto Fields(auto& r) { return std::tie(r.name, r.argNames, r.argValues); }
};

struct StateMachineConstant {
    NullableList<StateConstant> states;
    NullableList<StateTransitionConst> anyStateTransitions;
    uint32_t defaultStateIndex = 0;
    NullableList<TransitionConst> entryTransitions;
    uint32_t maxBlendedClipCount = 0;  // inputs of each state mixer
    NullableList<BehaviourConstant> behaviours;

    int GetStateIndex(int stateId) const;  // of the first such state, or -1

    static auto Fields(auto& r)
    {
        return std::tie(r.states, r.anyStateTransitions, r.defaultStateIndex, r.entryTransitions, r.maxBlendedClipCount,
                        r.behaviours);
    }
};

struct LayerConstant {
    NullableText name;
    LayerBlendingMode blendingMode = LayerBlendingMode::kLayerBlendingModeOverride;
    float defaultWeight = 1;
    NullableText mask;  // path of a `PlayableMaskAsset`

    static auto Fields(auto& r) { return std::tie(r.name, r.blendingMode, r.defaultWeight, r.mask); }
};

/// Where a clip is loaded from.
struct ClipSource {
    NullableText bundle, name;

    friend bool operator==(const ClipSource&, const ClipSource&) = default;

    static auto Fields(auto& r) { return std::tie(r.bundle, r.name); }
};

/// A baked controller.
struct ControllerConstant {
    NullableList<LayerConstant> layers;
    NullableList<StateMachineConstant> stateMachines;  // one for each layer
    NullableList<ParameterConstant> parameters;
    NullableList<ClipSource> animationClips;
    NullableText name;
    std::unordered_map<int, uint32_t> parameterIndexes;  // by id, from `Share`

    /// Makes a record ready to be played. Throws `std::invalid_argument` for one that evaluation couldn't follow safely.
    static ControllerData Share(ControllerConstant record);

    static auto Fields(auto& r) { return std::tie(r.layers, r.stateMachines, r.parameters, r.animationClips, r.name); }
};

// Baked blend shapes are stored in the same way.

struct BlendShapeOneFrameData {
    float weight = 0;
    NullableList<Vector3> deltaVertices, deltaNormals, deltaTangents;

    static auto Fields(auto& r) { return std::tie(r.weight, r.deltaVertices, r.deltaNormals, r.deltaTangents); }
};

struct BlendShapeData {
    NullableText name;
    uint32_t vertexCount = 0;
    NullableList<BlendShapeOneFrameData> frameDataArray;

    static auto Fields(auto& r) { return std::tie(r.name, r.vertexCount, r.frameDataArray); }
};

}
