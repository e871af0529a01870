#pragma once

#include "character/animation/data/controller_constant.h"
#include "host/animation/playable.h"

namespace DZ::Animations
{

/// Weighs the clips of a layer's states, without allocating.
class BlendTreeWorkspace
{
public:
    explicit BlendTreeWorkspace(const StateMachineConstant& machine);

    /// Gives each input of the mixer the weight of its leaf. Returns the state's duration in seconds at speed 1, which is 0
    /// while its clips are missing.
    float DoBlendTreeEvaluation(const StateConstant& state, const PlayableController& controller, Playable mixer);

    static float WeightForIndex(std::span<const float> thresholds, size_t index, float blend);

private:
    void WeighChildren(const BlendTreeNodeConstant& node, float weight, const PlayableController& controller);

    std::vector<float> blendArray;  // the weight that reaches each node
};

}
