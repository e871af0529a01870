#pragma once

#include "character/facial/play_data.h"
#include "core/binary.h"
#include "resources/pack/face_bank_builder.h"

#include <map>

/// A clip of `frames` frames in which each channel goes from one weight in the first frame to another in the last.
inline std::string ClipBlob(int marker, int frames, const std::map<int, std::pair<float, float>>& ramps)
{
    Draxen::Pack::FaceClipSource clip{.marker = marker, .frames = frames};
    for (const auto& [channel, ramp] : ramps) clip.channels[channel] = {{0, ramp.first}, {frames - 1, ramp.second}};
    return clip.Bake();
}

inline std::string BankFile(const std::vector<std::string>& blobs)
{
    return Draxen::Pack::FaceBankBuilder::Bank(blobs);
}
