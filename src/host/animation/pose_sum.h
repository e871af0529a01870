#pragma once

#include "host/animation/pose_values.h"

#include <vector>

namespace host
{

/// A pose that clips add up to. A value counts by its weight; without one nothing animates it.
struct PoseSum {
    std::vector<Float4> values;
    std::vector<float> weights;

    void Clear(size_t slots)
    {
        values.assign(slots, Float4{});
        weights.assign(slots, 0);
    }
    void Grow(size_t slots)
    {
        if (values.size() >= slots) return;
        values.resize(slots);
        weights.resize(slots);
    }
};

/// An empty sum whose storage serves again and again.
class ScratchPose
{
public:
    explicit ScratchPose(size_t slots);
    ~ScratchPose() { --depth; }
    ScratchPose(const ScratchPose&) = delete;

    PoseSum& operator*() const { return *sum; }
    PoseSum* operator->() const { return sum; }

private:
    inline static size_t depth = 0;
    PoseSum* sum;
};

}
