/*
 * Puts a capture unit on the master group or a bus and copies what the mixer sends through it into
 * a buffer of 16-bit samples. StartCaptureStream prepares the buffer and attaches the unit, the
 * mixer's thread then calls Capture, and the game pulls the bytes. StopCaptureStream detaches the
 * unit and empties the buffer, so wanted data must be pulled before it.
 */
#include "audio/stream_dump_dsp_helper.h"

#include "audio/runtime_manager.h"
#include "core/game_log.h"
#include "host/object/mathx.h"
#include "host/sound/sound_system.h"

namespace Draxen::Audio
{

/// The pattern has the result as {0}, and the bus as {1}.
static bool Check(SoundResult result, std::string_view failure, std::string_view bus = {})
{
    if (result != SoundResult::OK) GameLog::DevError(failure, ResultName(result), bus);
    return result == SoundResult::OK;
}

StreamDumpDspHelper& StreamDumpDspHelper::Inst()
{
    static auto& instance = *new StreamDumpDspHelper;  // the mixer may still run while the process ends
    return instance;
}

int StreamDumpDspHelper::getSampleRate()
{
    int rate = 0, speakerMode = 0, rawSpeakers = 0;
    if (const SoundSystem* system = RuntimeManager::CoreSystem()) system->GetSoftwareFormat(rate, speakerMode, rawSpeakers);
    return rate ? rate : 24000;
}

int StreamDumpDspHelper::GetBufferSize(float extraTimeWindow)
{
    // For 2 extra seconds at 48000 Hz this is 3 * 48000 * 2 = 288000 bytes.
    return Mathx::CeilToInt((extraTimeWindow + 1) * static_cast<float>(getSampleRate()) * sizeof(int16_t));
}

void StreamDumpDspHelper::StartCaptureStream()
{
    // A running capture is detached first, while group is still the one it is attached to;
    // FindGroup overwrites it with the group of the current busPath.
    StopCaptureStream();
    // The buffer must exist before Attach, as Capture writes to it without a null check.
    if (!buffer) buffer = std::make_unique<AudioStreamBuffer>(GetBufferSize(2));
    isStreaming = Attach();
}

void StreamDumpDspHelper::StopCaptureStream()
{
    // The flag has to be false before ClearOutputBuffer, which refuses to work during a capture.
    if (std::exchange(isStreaming, false)) Detach();
    ClearOutputBuffer();
}

bool StreamDumpDspHelper::FindGroup()
{
    SoundSystem* const system = RuntimeManager::StudioSystem();
    if (!system) return false;
    if (busPath.empty()) return Check(system->GetMasterChannelGroup(group), "get masterChannelGroup fail, result {0}");
    Bus bus;
    return Check(system->GetBus(busPath, bus), "get {1} bus fail, result {0}", busPath) &&
           Check(bus.GetChannelGroup(group), "get {1} channel group fail, result {0}", busPath);
}

bool StreamDumpDspHelper::Attach()
{
    if (!FindGroup()) {
        GameLog::DevError("get channel group fail");
        return false;
    }
    const bool exists = dsp.IsValid() || Check(RuntimeManager::CoreSystem()->CreateDsp({"streamDumpDsp", &Capture}, dsp),
                                               "create dump dsp fail, result {0}");
    return exists && Check(group.AddDsp(0, dsp), "add dsp fail, result {0}");
}

void StreamDumpDspHelper::Detach()
{
    if (dsp.IsValid() && Check(dsp.SetActive(false), "dsp set active false fail, result {0}"))
        Check(group.RemoveDsp(dsp), "remove dsp from {1} fail, result {0}", busPath);
}

SoundResult StreamDumpDspHelper::Capture(const float* in, float* out, int frames, int inChannels, int outChannels)
{
    StreamDumpDspHelper& self = Inst();
    const float gain = self.muteDspOutput ? 0 : 1, scale = self.dumpStreamVolRatio * INT16_MAX;
    const int copies = forceDoubleSampleRateOutput ? 2 : 1;
    for (int i = 0; i < frames; ++i, in += inChannels, out += outChannels) {
        // The clamp matters for ratios above 1: an input of 0.75 at ratio 2 comes to about 49150
        // and is held at 32767.
        const auto sample = static_cast<int16_t>(std::clamp(Mathx::RoundToInt(in[0] * scale), INT16_MIN, INT16_MAX));
        for (int copy = 0; copy < copies; ++copy) self.buffer->WriteInt16Sample(sample);
        for (int channel = 0; channel < outChannels; ++channel) out[channel] = channel < inChannels ? in[channel] * gain : 0;
    }
    return SoundResult::OK;
}

bool StreamDumpDspHelper::ClearOutputBuffer()
{
    if (isStreaming)
        GameLog::DevError("the buffer of the sound capture is in use");
    else if (buffer)
        buffer->Reset();
    return !isStreaming;
}

bool StreamDumpDspHelper::ReleaseOutputBuffer()
{
    // Freeing is refused while Capture may still write to the buffer. The next start makes a new
    // one.
    if (!ClearOutputBuffer()) return false;
    buffer = nullptr;
    return true;
}

// This does not detach the unit, so StopCaptureStream belongs before it.
void StreamDumpDspHelper::ReleaseDsp()
{
    if (dsp.IsValid()) Check(dsp.Release(), "dsp release fail, result {0}");
}

}
