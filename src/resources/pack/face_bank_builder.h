#pragma once

#include "resources/pack/source_folders.h"

#include <span>

namespace Draxen::Pack
{

/// The keys of one facial clip.
struct FaceClipSource {
    int marker = 0;  // of `AnimMarker`
    int frames = 0;
    std::map<int, std::map<int, float>> channels = {};  // by channel and frame: weights from 0 to 100

    std::string Bake() const;  // throws `std::out_of_range` for a key outside the clip
};

/// Writes the banks of facial clips.
class FaceBankBuilder
{
public:
    /// Makes a bank of each file in `sources`, under the same name.
    static void Build(const SourceFolders& sources, const std::string& banks);
    static std::string Bank(std::span<const std::string> clips);
};

}
