#pragma once

#include "audio/capture/audio_stream_buffer.h"

#include <vector>

namespace Draxen::Manager
{

/// Takes the game's sound for a recorder, frame by frame. All recorders share one capture, and each gets all of it.
class GameVoiceFeeder
{
public:
    static constexpr int ChannelCount = 1, BitsPerSample = 16;

    int ChooseRate();  // recorders want more than 24000 Hz: that rate is doubled until the last one stops
    void Start();
    void Stop();
    bool isRunning() const { return std::ranges::count(recording, this) > 0; }

    int ReadFrame();  // into the start of `samples`; returns the number of bytes
    std::string samples;

private:
    static void Distribute();

    static inline std::vector<GameVoiceFeeder*> recording;
    Audio::AudioStreamBuffer heard{0};  // and not read yet
};

}
