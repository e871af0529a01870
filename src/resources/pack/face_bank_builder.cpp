/*
 * Turns lists of facial keys into banks, one for each source file. Build reads a file's clips in
 * order, bakes each into a blob and has Bank join them behind a table of offsets. A clip's keys go
 * through nested maps, which sort them by channel and then by frame, whatever their order in the
 * source.
 */
#include "resources/pack/face_bank_builder.h"

#include "character/facial/fbank.h"
#include "character/facial/play_data.h"
#include "core/binary.h"
#include "host/device/whole_file.h"
#include "resources/pack/source_text.h"

#include <filesystem>

namespace Draxen::Pack
{

using namespace FacialAnimation;

std::string FaceClipSource::Bake() const
{
    // A frame has one bit for each channel: 64 of them, or 128 with a marker of the multi kind.
    const uint8_t words = marker & AnimMarker::MultiMask ? 2 : 1;
    std::vector<uint64_t> masks(static_cast<size_t>(std::max(frames, 0)) * words);
    std::vector<uint16_t> values;
    for (const auto& [channel, keys] : channels) {
        for (const auto& [frame, weight] : keys) {
            // This comes before the mask is touched, as a key outside the clip would index past
            // its end.
            if (channel < 0 || channel >= 64 * words || frame < 0 || frame >= frames)
                throw std::out_of_range("a facial key lies outside its clip");
            // Masks go by frame, but values by channel first. With two words, channel 70 in frame
            // 3 sets bit 6 of word 7.
            masks[static_cast<size_t>(frame * words + channel / 64)] |= uint64_t{1} << channel % 64;
            // A weight of 50 becomes 32768. 100 would give 65536, which doesn't fit 16 bits, so it
            // is held at 65535.
            values.push_back(static_cast<uint16_t>(std::clamp(weight * 655.36f, 0.0f, 65535.0f)));
        }
    }

    BinaryWriter blob;
    blob.Write(marker);
    blob.Write(frames);
    // The number of words is written for two alone; with one, the list of masks follows the frames
    // directly.
    if (words > 1) blob.Write(words);
    for (const uint64_t mask : masks) blob.Write(mask);
    blob.Write(static_cast<int32_t>(values.size()));
    for (const uint16_t value : values) blob.Write(value);
    return blob.bytes;
}

std::string FaceBankBuilder::Bank(std::span<const std::string> clips)
{
    constexpr size_t EntrySize = sizeof(uint64_t) + sizeof(uint32_t);
    BinaryWriter table;
    std::string body;
    for (const std::string& clip : clips) {
        // Offsets count from the start of the bank, table included. Two clips of 100 and 50 bytes
        // have a table of 24 bytes and start at 24 and 124.
        table.Write<uint64_t>(EntrySize * clips.size() + body.size());
        table.Write(static_cast<uint32_t>(clip.size()));
        body += clip;
    }
    return table.bytes + body;
}

static FaceClipSource ReadClip(const SourceText& source, const Json& json)
{
    static constexpr SourceText::Key Keys[] = {
        {"name", Json::Kind::Text}, {"frames", Json::Kind::Int}, {"keys", Json::Kind::List}};
    source.CheckKeys(json, Keys);
    FaceClipSource clip{.marker = AnimMarker::BlendShape, .frames = static_cast<int>(json.Int("frames"))};
    // Where a shape has two keys in one frame, the later one's weight replaces the earlier.
    for (const Json& key : json["keys"].Items())
        clip.channels[static_cast<int>(key.Int("shape"))][static_cast<int>(key.Int("frame"))] =
            static_cast<float>(key.Int("weight"));
    return clip;
}

void FaceBankBuilder::Build(const SourceFolders& sources, const std::string& banks)
{
    std::filesystem::create_directories(banks);
    for (const auto& [path, file] : sources.Files()) {
        const SourceText source(file.string());
        std::vector<std::string> clips;
        for (const Json& clip : source.json["clips"].Items()) clips.push_back(ReadClip(source, clip).Bake());
        ReplaceFile(banks + "/" + std::filesystem::path(path).stem().string() + std::string(FBank::EXT_FBANK), Bank(clips));
    }
}

}
