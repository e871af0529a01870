/*
 * Sends a text to a web service, reads the JSON answer into frames of channel values, and packs
 * such frames into the bytes that the face's player loads. Fetching is asynchronous: the caller's
 * callback gets the parsed frames when the request completes, and packing is a step that the
 * caller starts from there. To pack, each channel is thinned out twice, first to the frames where
 * it changes, then to those where its slope does. What remains becomes a bit mask for each frame
 * and one list of 16-bit values, ordered by channel and then by frame.
 */
#include "cutscene/tracks/team/text_to_face.h"

#include "app/const/services.h"
#include "character/facial/play_data.h"
#include "core/binary.h"
#include "core/game_log.h"
#include "host/device/log.h"
#include "host/net/http_fetch.h"
#include "host/object/json.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Draxen::Timeline::TextToFace
{

using namespace FacialAnimation;

// ---- The service

/// The service is always asked for the mild form. The tags beyond `Neutral` go out as their numbers.
static std::string EmotionName(EmotionTag tag)
{
    // The tag's number is the index, so the order has to follow `EmotionTag`: `Guilty` is 5 and
    // gives "guilty_small". `Happy_small` is 8, past the end, and goes out as "8".
    constexpr const char* names[] = {"sad_small",   "happy_small",  "angry_small", "surprise",
                                     "doubt_small", "guilty_small", "neutral"};
    const int number = static_cast<int>(tag);
    return number >= 0 && number < std::ssize(names) ? names[number] : std::to_string(number);
}

static std::string BodyOf(const Request& request)
{
    constexpr std::pair<const char*, const char*> models[] = {{"man", "M021"}, {"woman", "M022"}, {"girl", "M023"}};
    // A model of 3 or more becomes 1. A negative one would read before the array, so the caller
    // has to refuse it first.
    const auto& [avatar, faceModel] = models[request.modelid < std::ssize(models) ? request.modelid : 1];
    return Json::Object({{"appkey", std::string_view(Const::GameConst::TEXT_TO_FACE_APP_KEY)},
                         {"avatar_id", avatar},
                         {"face_model_id", faceModel},
                         {"inputs", Json::List({"text"})},
                         {"outputs", Json::List({"face"})},
                         {"tags", Json::Object({{"emotion", EmotionName(request.emotion)}})},
                         {"text", request.text},
                         {"face_amplitude", static_cast<double>(request.emotionPercentage)}})
        .Write();
}

void NewGetAnimationRawData(const Request& request, Callback<void(const Frames&)> onCompleted,
                            Callback<void(std::string_view)> onError)
{
    // Neither callback is called on this return or the next, so a caller must not wait for one.
    if (Const::GameConst::TEXT_TO_FACE_URL.empty()) return;
    if (request.modelid < 0) return GameLog::Error("TextToFace: there is no face model {0}", request.modelid);

    const auto fetch = Make<HttpFetch>(Const::GameConst::TEXT_TO_FACE_URL);
    fetch->request.method = "POST";
    fetch->request.body = BodyOf(request);
    fetch->request.SetHeader("Content-Type", "application/json");
    // The callbacks are captured by value because the request completes after this function has
    // returned.
    fetch->completed.Add([onCompleted, onError](AsyncOperation* operation) {
        const auto& answer = static_cast<const HttpFetch&>(*operation);
        if (answer.result != HttpFetch::Result::Success) return onError("'" + answer.error + "'");
        // The guard spans the parsing and the callback, so that what `CompressData` throws for an
        // answer without frames is logged here too.
        Log::Guard([&] { onCompleted(ParseResults(answer.data)); });
    });
    fetch->Send();
}

/// The eyes come on a scale of -1 to 1. A single frame is left as it comes.
Frames ParseResults(std::string_view body)
{
    // A double beyond the range of float has no defined conversion, so values are cut to that
    // range first.
    constexpr double largest = std::numeric_limits<float>::max();
    const Json answer = Json::Parse(body);
    const std::vector<Json>& face = answer["face"].Items();
    Frames frames;
    for (const Json& channels : face) {
        std::vector<float>& frame = frames.emplace_back();
        for (const Json& channel : channels.Items()) {
            double value = channel.AsDouble();
            // The frame's size before the value is added is the index of the channel; the eyes
            // follow the blend shapes.
            const bool isEye = std::ssize(frame) >= BLEND_SHAPE_BASE_COUNT;
            // For an eye -1 becomes 0, 0 becomes 50 and 1 becomes 100. Only the upper end is cut
            // here; `Quantise` cuts the lower one.
            if (face.size() >= 2) value = std::min(isEye ? value * 50 + 50 : value, 100.0);
            frame.push_back(static_cast<float>(std::clamp(value, -largest, largest)));
        }
    }
    return frames;
}

// ---- Key frames

namespace
{

struct KeyFrame {
    size_t frame;
    float value;
};

/// Keys come in the order of their frames, each frame once.
void Append(std::vector<KeyFrame>& keys, const KeyFrame& key)
{
    if (keys.empty() || keys.back().frame != key.frame) keys.push_back(key);
}

// Keeps both sides of a change, so that its beginning isn't lost: 5, 5, 5, 9, 9 gives keys at
// frames 0, 2, 3 and 4. Needs at least one frame, which `CompressData` has checked.
std::vector<KeyFrame> ChangeKeys(const Frames& frames, size_t channel, float valueE)
{
    const auto at = [&](size_t frame) { return KeyFrame{frame, frames[frame][channel]}; };
    std::vector<KeyFrame> keys{at(0)};
    for (size_t frame = 1; frame < frames.size(); ++frame) {
        if (std::abs(at(frame).value - at(frame - 1).value) <= valueE) continue;
        Append(keys, at(frame - 1));
        Append(keys, at(frame));
    }
    // With a single frame this is the key from above again, and `Append` drops it.
    Append(keys, at(frames.size() - 1));
    return keys;
}

/// Looks at the values only, not at how far the keys are apart.
std::vector<KeyFrame> BendKeys(const std::vector<KeyFrame>& keys, float deltaE)
{
    std::vector<KeyFrame> kept{keys.front()};
    // A slope on either side takes three keys. The values 0, 10, 20, 20 with a `deltaE` of 0.1
    // lose the 10, where the slope stays the same.
    for (size_t i = 2; i < keys.size(); ++i) {
        const float before = keys[i - 1].value - keys[i - 2].value, after = keys[i].value - keys[i - 1].value;
        if (std::abs(before - after) <= deltaE * std::abs(before)) continue;
        Append(kept, keys[i - 1]);
        Append(kept, keys[i]);
    }
    Append(kept, keys.back());
    return kept;
}

uint16_t Quantise(float value)
{
    // 100 becomes 65535 and 20 becomes 13107. Without the clamp a value below 0 would wrap round
    // to a high one.
    return static_cast<uint16_t>(std::clamp(Mathx::RoundToInt(value * 655.35f), 0, 65535));
}

}

std::string CompressData(const Frames& frames, int marker, float valueE, float deltaE)
{
    const auto channels = static_cast<size_t>(PlayData{.marker = marker}.channels());
    // The key functions index frames and channels unchecked and rely on this test.
    if (frames.empty() || std::any_of(frames.begin(), frames.end(), [&](const auto& frame) { return frame.size() < channels; }))
        throw std::invalid_argument("a facial animation lacks frames or channels");

    // Rounds up: 64 channels fit one word, 65 need two.
    const size_t maskWords = (channels + 63) / 64;
    std::vector<uint64_t> masks(frames.size() * maskWords);
    std::vector<uint16_t> values;
    for (size_t channel = 0; channel < channels; ++channel) {
        for (const KeyFrame& key : BendKeys(ChangeKeys(frames, channel, valueE), deltaE)) {
            // With two words a frame, channel 70 of frame 3 is bit 6 of word 7.
            masks[key.frame * maskWords + channel / 64] |= uint64_t{1} << channel % 64;
            values.push_back(Quantise(key.value));
        }
    }

    // The bit announces the extra byte with the number of words, so it has to be set before the
    // marker is written.
    if (maskWords >= 2) marker |= AnimMarker::MultiMask;
    BinaryWriter out;
    out.Write<int32_t>(marker);
    out.Write(static_cast<int32_t>(frames.size()));
    if (marker & AnimMarker::MultiMask) out.Write(static_cast<uint8_t>(maskWords));
    for (const uint64_t mask : masks) out.Write(mask);
    out.Write(static_cast<int32_t>(values.size()));
    for (const uint16_t value : values) out.Write(value);
    return std::move(out.bytes);
}

}
