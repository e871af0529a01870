#pragma once

#include "core/names.h"
#include "host/object/callback.h"

#include <string>
#include <vector>

/// Has a remote service make a facial animation of a text, and turns that into key frames for the face's player.
namespace Draxen::Timeline::TextToFace
{

enum class EmotionTag : int {
    Sad,
    Happy,
    Angry,
    Surprise,
    Doubt,
    Guilty,
    Neutral,
    Sad_small,
    Happy_small,
    Angry_small,
    Doubt_small,
    Guilty_small
};

struct Request {
    std::string text;
    EmotionTag emotion = EmotionTag::Neutral;
    int modelid = 1;  // 0 man, 1 woman, 2 girl; a higher one counts as 1
    float emotionPercentage = 0.5f;
};

/// 30 frames a second, each with the channels of a face on a scale of 0 to 100.
using Frames = std::vector<std::vector<float>>;

/// Sends nothing without an address in the build's settings, or for a negative model. An answer that can't be read, and an
/// error of `onCompleted`, are logged.
void NewGetAnimationRawData(const Request& request, Callback<void(const Frames&)> onCompleted,
                            Callback<void(std::string_view)> onError = {});
Frames ParseResults(std::string_view body);

/// Keeps the frames where a channel changes by more than `valueE`, and of those the ones where its slope changes by more than
/// the fraction `deltaE`. Throws without frames, and for one with fewer channels than the `AnimMarker` bits ask for.
std::string CompressData(const Frames& frames, int marker, float valueE, float deltaE);

}
