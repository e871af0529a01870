/*
 * Keeps key frames sorted with one key per frame, the order that both the start and end times and
 * the binary search in sampling depend on.
 */
#include "character/mesh2d/tessik_pack_anim_clip.h"

#include "host/maths/mathx.h"

#include <algorithm>

namespace TessikPackModule
{

TessikPackAnimClip::TessikPackAnimClip(std::vector<KeyFrame> keyFrames)
{
    std::ranges::stable_sort(keyFrames, {}, &KeyFrame::frame);
    for (KeyFrame& key : keyFrames) {
        // The stable sort keeps keys of one frame in their given order, so the one replaced here
        // is the earlier.
        if (!keys.empty() && keys.back().frame == key.frame) keys.pop_back();
        keys.push_back(std::move(key));
    }
}

TessikPackSampleData TessikPackAnimClip::sampleTime(float time) const
{
    const KeyFrame& start = keys.at(0);
    const int frame = Mathx::RoundToInt(time);
    if (frame < startTime() || frame > endTime()) return {start, start, 0};

    const auto after = std::ranges::lower_bound(keys, frame, {}, &KeyFrame::frame);
    if (after->frame == frame) return {*after, *after, 0};
    const KeyFrame& before = *std::prev(after);
    const auto length = static_cast<float>(int64_t{after->frame} - before.frame);
    // Between keys at 10 and 20, time 13 gives the second a weight of 0.3, while 10.4 rounds to 10
    // and has already returned unmixed.
    return {before, *after, (time - static_cast<float>(before.frame)) / length};
}

float TessikPackAnimClip::correctTime(float time, bool loop) const
{
    const auto start = static_cast<float>(startTime()), end = static_cast<float>(endTime());
    if (std::isnan(time)) return start;
    if (time < start) return loop ? end : start;
    if (time > end) return loop ? start : end;
    return time;
}

}
