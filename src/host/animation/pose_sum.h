#pragma once

#include "host/animation/pose_values.h"

#include <vector>

namespace host
{

/// The weighted sum of the poses of clips. A value without a weight isn't animated.
struct PoseSum {
    std::vector<Float4> values;
    std::vector<float> weights;

    void Clear(size_t slots)
    {
        values.assign(slots, Float4{});
        weights.assign(slots, 0);
    }
    /// Values that count more than once come down to their mean.
    void LimitWeights()
    {
        for (size_t i = 0; i < weights.size(); ++i) {
            if (weights[i] > 1) values[i] = values[i] * (1 / weights[i]), weights[i] = 1;
        }
    }
    void Grow(size_t slots)
    {
        if (values.size() >= slots) return;
        values.resize(slots);
        weights.resize(slots);
    }
};

}
