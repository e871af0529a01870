/*
 * Hands the sound of one shared capture to the feeders in `recording`, each with its own buffer.
 * The first `Start` begins the capture if it isn't streaming, and the last `Stop` ends it.
 */
#include "platform/screenrecord/game_voice_feeder.h"

#include "audio/capture/stream_dump_dsp_helper.h"
#include "host/maths/mathx.h"
#include "host/scene/time.h"

namespace Draxen::Manager
{

using Audio::StreamDumpDspHelper;

static constexpr int LowRate = 24000, FullRate = 48000;

int GameVoiceFeeder::ChooseRate()
{
    const int rate = StreamDumpDspHelper::getSampleRate();
    if (rate != LowRate) return rate;
    StreamDumpDspHelper::forceDoubleSampleRateOutput = true;
    return FullRate;
}

void GameVoiceFeeder::Start()
{
    ChooseRate();
    // Sound captured so far goes to the feeders already listed; a new one joins after this and
    // doesn't get it.
    Distribute();
    heard.Reset(StreamDumpDspHelper::GetBufferSize(2) * 2);  // of samples that may be doubled
    if (!isRunning()) recording.push_back(this);
    if (!StreamDumpDspHelper::Inst().isCaptureStreaming()) StreamDumpDspHelper::Inst().StartCaptureStream();
}

void GameVoiceFeeder::Stop()
{
    const bool wasRecording = std::erase(recording, this) > 0;
    // The others still need the capture and the doubled rate.
    if (!recording.empty()) return;
    if (wasRecording) StreamDumpDspHelper::Inst().StopCaptureStream();
    StreamDumpDspHelper::forceDoubleSampleRateOutput = false;
}

void GameVoiceFeeder::Distribute()
{
    static std::string captured;
    const int size = StreamDumpDspHelper::Inst().PullDspOutputData(captured);
    for (GameVoiceFeeder* feeder : recording) feeder->heard.WriteByteArr(std::string_view(captured).substr(0, size));
}

int GameVoiceFeeder::ReadFrame()
{
    Distribute();
    // Rounded up to whole samples: a frame of 0.02 s asks for 960 samples, or 1920 bytes.
    const int wantedSamples = Mathx::CeilToInt(Time::unscaledDeltaTime * FullRate) * ChannelCount;
    return heard.ReadByteArr(samples, wantedSamples * (BitsPerSample / 8));
}

}
