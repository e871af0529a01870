#pragma once

#include "character/facial/play_data.h"
#include "core/binary.h"

#include <map>

/// A clip of `frames` frames in which each channel goes from one weight in the first frame to another in the last.
inline std::string ClipBlob(int marker, int frames, const std::map<int, std::pair<float, float>>& ramps)
{
    uint64_t mask[2] = {};
    for (const auto& [channel, ramp] : ramps) mask[channel / 64] |= uint64_t{1} << channel % 64;
    const uint8_t words = marker & Draxen::FacialAnimation::AnimMarker::MultiMask ? 2 : 1;

    host::BinaryWriter blob;
    blob.Write(marker);
    blob.Write(frames);
    if (words > 1) blob.Write(words);
    for (int frame = 0; frame < frames; ++frame) {
        for (int word = 0; word < words; ++word) blob.Write(frame == 0 || frame == frames - 1 ? mask[word] : uint64_t{0});
    }
    blob.Write(static_cast<int32_t>(2 * ramps.size()));
    for (const auto& [channel, ramp] : ramps) {
        for (const float weight : {ramp.first, ramp.second}) blob.Write(static_cast<uint16_t>(weight * 655.36f));
    }
    return blob.bytes;
}

inline std::string BankFile(const std::vector<std::string>& blobs)
{
    host::BinaryWriter table;
    std::string body;
    for (const std::string& blob : blobs) {
        table.Write<uint64_t>(12 * blobs.size() + body.size());
        table.Write(static_cast<uint32_t>(blob.size()));
        body += blob;
    }
    return table.bytes + body;
}
