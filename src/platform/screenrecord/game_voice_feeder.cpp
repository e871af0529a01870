#include "platform/screenrecord/game_voice_feeder.h"

#include "audio/capture/stream_dump_dsp_helper.h"
#include "host/object/mathx.h"
#include "host/scene/time.h"

namespace Draxen::Manager
{

using Audio::StreamDumpDspHelper;

static constexpr int LowRate = 24000, FullRate = 48000;

int GameVoiceFeeder::ChooseRate()
{
    const int rate = StreamDumpDspHelper::getSampleRate();
    if (rate != LowRate) return rate;
    StreamDumpDspHelper::forceDoubleSampleRateOutput = isDoubled = true;
    return FullRate;
}

void GameVoiceFeeder::Start()
{
    StreamDumpDspHelper::Inst().StartCaptureStream();
    isCapturing = true;
}

void GameVoiceFeeder::Stop()
{
    if (std::exchange(isCapturing, false)) StreamDumpDspHelper::Inst().StopCaptureStream();
    if (std::exchange(isDoubled, false)) StreamDumpDspHelper::forceDoubleSampleRateOutput = false;
}

int GameVoiceFeeder::ReadFrame()
{
    Audio::AudioStreamBuffer* const captured = StreamDumpDspHelper::Inst().outputBuffer();
    const int wantedSamples = Mathx::CeilToInt(Time::unscaledDeltaTime * FullRate) * ChannelCount;
    return captured ? captured->ReadByteArr(samples, wantedSamples * (BitsPerSample / 8)) : 0;
}

}
