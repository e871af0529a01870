/*
 * Decodes a facial clip's blob into one key track per channel and samples those tracks. The marker
 * at the start of the blob fixes the number of channels; the key masks of the frames and the
 * packed values follow. ReadTrack pairs the two, and because the tracks draw on one reader, they
 * must be read in channel order. Small helpers map a category to its folder and bank map names.
 */
#include "character/facial/play_data.h"

#include "core/binary.h"
#include "core/text.h"
#include "host/maths/values.h"

#include <algorithm>

namespace Draxen::FacialAnimation
{

// This is 65536 / 100: a stored 32768 becomes a weight of 50.
static constexpr float StoredUnitsPerWeight = 655.36f;

std::string_view CategoryMethods::GetFolder(Category category)
{
    switch (category) {
        case Category::Dialogue_CV: return "dialogue_cv";
        case Category::Dialogue_Text: return "dialogue_text";
        case Category::Mocap_Cutscene: return "mocap_cutscene";
        case Category::GAME_FACIAL: return "game_facial";
        case Category::CLOSE_SHOT: return "close_shot";
        case Category::Dialogue_CV_EN: return "dialogue_cv_en";
        default: return "unpack_default";
    }
}

std::vector<std::string> CategoryMethods::GetAssetNames(Category category)
{
    const std::string folder(GetFolder(category));
    if (category == Category::Dialogue_CV) return {folder + "_base", folder + "_extension", folder};
    return {folder};
}

std::string CategoryMethods::GetFile(Category category, std::string_view name)
{
    return Format("{0}/{1}", GetFolder(category), name);
}

float InnerPlayData::Sample(float time) const
{
    const auto next = std::ranges::lower_bound(keys, time, {}, &Key::time);
    if (next == keys.end()) return keys.back().value;
    if (next == keys.begin()) return next->value;
    const Key& previous = *(next - 1);
    // Keys of 20 at 1 s and 40 at 2 s give 25 at 1.25 s, as the share is 0.75 towards the earlier
    // key. The two times differ because ReadTrack adds at most one key per frame.
    return Mathx::Lerp(next->value, previous.value, (next->time - time) / (next->time - previous.time));
}

int PlayData::blendShapeCount() const
{
    // The emotion face includes the base shapes whatever the BlendShape bit says: 51 + 5 = 56, or
    // 64 with the extension.
    if (!(marker & AnimMarker::EmotionFace)) return marker & AnimMarker::BlendShape ? BLEND_SHAPE_BASE_COUNT : 0;
    const int extension = marker & AnimMarker::ExtensionEmotion ? BLEND_SHAPE_EMOTION_EXTENSION_COUNT : 0;
    return BLEND_SHAPE_BASE_COUNT + BLEND_SHAPE_EMOTION_COUNT + extension;
}

/// `masks` has `maskSize` bytes for each frame, with a bit for each channel that has a key in that frame.
static InnerPlayData ReadTrack(size_t channel, std::string_view masks, size_t maskSize, BinaryReader& values)
{
    // A mask of 8 bytes covers channels 0 to 63; later ones get no keys. The test also keeps a
    // mask size of 0 from the division below.
    if (channel / 8 >= maskSize) return {};
    const size_t frames = masks.size() / maskSize;
    const auto hasKey = [&](size_t frame) {
        return (static_cast<uint8_t>(masks[frame * maskSize + channel / 8]) >> channel % 8 & 1) != 0;
    };

    size_t keyCount = 0;
    for (size_t frame = 0; frame < frames; ++frame) keyCount += hasKey(frame);
    InnerPlayData track;
    track.keys.reserve(keyCount);
    for (size_t frame = 0; frame < frames; ++frame) {
        if (hasKey(frame))
            track.keys.push_back({static_cast<float>(frame) / FRAME_COUNT, values.Read<uint16_t>() / StoredUnitsPerWeight});
    }
    return track;
}

static size_t ReadCount(BinaryReader& reader)
{
    const auto count = reader.Read<int32_t>();
    // A negative count would turn into a huge size. Decode catches this exception and returns an
    // invalid record.
    if (count < 0) throw std::out_of_range("a count is negative");
    return static_cast<size_t>(count);
}

PlayData PlayData::Decode(std::string_view name, Category category, std::string_view blob)
{
    try {
        BinaryReader reader(blob);
        PlayData clip;
        clip.category = category;
        clip.path = name;
        clip.marker = reader.Read<int32_t>();
        if (clip.channels() == 0) return {};

        const size_t frames = ReadCount(reader);
        // A stored 2 gives 16 bytes per frame; without the MultiMask bit it is 8.
        const size_t maskSize = sizeof(uint64_t) * (clip.marker & AnimMarker::MultiMask ? reader.Read<uint8_t>() : 1u);
        const std::string_view masks = reader.Take(frames * maskSize);
        // A reader limited to the announced values makes masks with more bits than values fail
        // instead of reading on.
        BinaryReader values(reader.Take(ReadCount(reader) * sizeof(uint16_t)));

        std::vector<InnerPlayData> tracks(static_cast<size_t>(clip.channels()));
        for (size_t channel = 0; channel < tracks.size(); ++channel)
            tracks[channel] = ReadTrack(channel, masks, maskSize, values);
        clip.frameCount = static_cast<int>(frames);
        clip.data = std::make_shared<const std::vector<InnerPlayData>>(std::move(tracks));
        return clip;
    } catch (const std::out_of_range&) {
        return {};
    }
}

}
