#pragma once

#include "core/names.h"

#include <vector>

namespace TessikPackModule
{

/// The whole mesh at one frame. A list of the wrong length leaves its channel as it was.
struct KeyFrame {
    int frame = 0;
    std::vector<float> points;  // x, y of each vertex, absolute
    std::vector<float> uvs;
    std::vector<int> colors;  // red, green, blue, alpha, each 0 to 255
};

/// The two key frames to mix at one play time.
struct TessikPackSampleData {
    const KeyFrame& first;
    const KeyFrame& second;
    float sampleFraction;  // the weight of the second
};

/// One animation of a pack. Times are frame numbers.
class TessikPackAnimClip
{
public:
    TessikPackAnimClip() = default;
    /// In any order; of two keys at one frame the later one counts.
    explicit TessikPackAnimClip(std::vector<KeyFrame> keyFrames);

    bool IsEmpty() const { return keys.empty(); }
    int startTime() const { return keys.empty() ? 0 : keys.front().frame; }
    int endTime() const { return keys.empty() ? 0 : keys.back().frame; }

    /// A time that rounds to a key frame shows it unmixed, one outside the clip shows the first. Throws for an empty clip.
    TessikPackSampleData sampleTime(float time) const;
    /// Clamps, or with `loop` jumps to the other end and drops the overshoot.
    float correctTime(float time, bool loop) const;

private:
    std::vector<KeyFrame> keys;  // by frame
};

}
