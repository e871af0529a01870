/*
 * Turns a state's blend tree into clip weights. The root starts with weight 1 and a single forward
 * pass hands weights down, so a leaf ends with the product along its path and a child has to come
 * after its parent in the node list. The array is sized for the largest state of one machine.
 */
#include "character/animation/controller/blend_tree_workspace.h"

#include "character/animation/controller/playable_controller.h"
#include "host/maths/mathx.h"

namespace DZ::Animations
{

BlendTreeWorkspace::BlendTreeWorkspace(const StateMachineConstant& machine)
{
    size_t maxNodeCount = 1;
    for (const StateConstant& state : machine.states) maxNodeCount = std::max(maxNodeCount, state.nodes().size());
    blendArray.resize(maxNodeCount);
}

float BlendTreeWorkspace::DoBlendTreeEvaluation(const StateConstant& state, const PlayableController& controller, Playable mixer)
{
    const auto nodes = state.nodes();
    // Children that are given no weight rely on this reset, or they would keep what the previous
    // evaluation left.
    std::fill_n(blendArray.begin(), nodes.size(), 0.0f);
    blendArray[0] = 1;

    int input = 0;
    float duration = 0, sum = 0;
    for (size_t i = 0; i < nodes.size(); ++i) {
        const BlendTreeNodeConstant& node = nodes[i];
        if (!node.IsLeaf()) {
            WeighChildren(node, blendArray[i], controller);
            continue;
        }
        const float weight = blendArray[i] > 0 ? blendArray[i] : 0;
        // A leaf uses up an input even at weight 0, so the pairing of clips and inputs doesn't
        // shift with the blend.
        mixer.SetInputWeight(input++, weight);
        if (weight == 0) continue;
        duration += weight * std::abs(node.duration * controller.ClipLength(node.clipID));
        sum += weight;
    }
    for (const int count = mixer.inputCount(); input < count; ++input) mixer.SetInputWeight(input, 0);
    // A sum below 1 is scaled up: a single leaf of 2 seconds at weight 0.5 gives 1 / 0.5 = 2
    // seconds.
    return sum > 0 && sum < 1 ? duration / sum : duration;
}

void BlendTreeWorkspace::WeighChildren(const BlendTreeNodeConstant& node, float weight, const PlayableController& controller)
{
    if (node.childIndices.empty()) return;
    if (node.blendType != BlendTreeType::Simple1D) {  // the other kinds aren't blended: they show their first child
        blendArray[node.childIndices.front()] = weight;
        return;
    }
    const std::span<const float> thresholds = node.blend1dData;
    const float blend = Mathx::Clamp(controller.parameters[node.blendEventID].floatVal, thresholds.front(), thresholds.back());
    for (size_t i = 0; i < thresholds.size(); ++i)
        blendArray[node.childIndices[i]] = weight * WeightForIndex(thresholds, i, blend);
}

float BlendTreeWorkspace::WeightForIndex(std::span<const float> thresholds, size_t index, float blend)
{
    // With thresholds 0, 1 and 3 and a blend of 1.5, index 0 gets 0, index 1 gets (1.5 - 3) / (1 -
    // 3) = 0.75 and index 2 gets (1.5 - 1) / (3 - 1) = 0.25.
    const float own = thresholds[index];
    const bool isAbove = blend >= own;
    if (index == (isAbove ? thresholds.size() - 1 : 0)) return 1;
    const float neighbour = thresholds[isAbove ? index + 1 : index - 1];
    if (isAbove ? blend > neighbour : blend < neighbour) return 0;
    // Equal thresholds would divide by zero.
    return own == neighbour ? 1 : (blend - neighbour) / (own - neighbour);
}

}
