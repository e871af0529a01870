#pragma once

#include <string>

namespace Draxen::Manager
{

/// Takes the game's sound for a recorder, frame by frame.
class GameVoiceFeeder
{
public:
    static constexpr int ChannelCount = 1, BitsPerSample = 16;

    int ChooseRate();  // recorders want more than 24000 Hz: that rate is doubled until `Stop`
    void Start();
    void Stop();

    int ReadFrame();  // into the start of `samples`; returns the number of bytes
    std::string samples;

private:
    bool isCapturing = false, isDoubled = false;
};

}
