/*
 * Hooks a processing unit into the channel group of a bus, or of the master, and copies the sound
 * that passes through it into a ring. Starting first ends any running capture, then finds the
 * group, creates the unit if needed, and adds and activates it. The isStreaming flag is set only
 * when all of that worked, and it guards the buffer against being cleared or dropped while samples
 * may arrive.
 */
#include "audio/capture/dsp_capture.h"

#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "core/game_log.h"
#include "host/maths/mathx.h"

namespace Draxen::Audio
{

int DspCapture::getSampleRate()
{
    int rate = 0, speakerMode = 0, rawSpeakers = 0;
    if (const SoundSystem* system = RuntimeManager::CoreSystem()) system->GetSoftwareFormat(rate, speakerMode, rawSpeakers);
    // A rate of 0 means that the sound system is missing or gave none, so the platform's settings
    // are asked next.
    if (rate == 0) rate = SoundSettings::Of(RuntimeUtils::GetCurrentPlatform()).sampleRate;
    return rate ? rate : 24000;
}

int DspCapture::GetBufferSize(float extraTimeWindow)
{
    // For 2 extra seconds at 24000 hertz this is 3 * 24000 * 2 = 144000 bytes.
    return Mathx::CeilToInt((extraTimeWindow + 1) * static_cast<float>(getSampleRate()) * SAMPLE_SIZE);
}

void DspCapture::StartCaptureStream()
{
    StopCaptureStream();
    // The ring must exist before Attach, because Capture writes to it without a null check.
    if (!buffer) buffer = std::make_unique<AudioStreamBuffer>(GetBufferSize(2));
    isStreaming = Attach();
}

void DspCapture::StopCaptureStream()
{
    // The flag drops before the clearing below, which would otherwise be refused, and the unit is
    // detached first because a reset needs a ring that nobody writes to.
    if (std::exchange(isStreaming, false)) Detach();
    ClearOutputBuffer();
}

bool DspCapture::Check(SoundResult result, std::string_view failure) const
{
    if (result != SoundResult::OK) GameLog::DevError(failure, ResultName(result), busPath);
    return result == SoundResult::OK;
}

bool DspCapture::FindGroup()
{
    SoundSystem* const system = RuntimeManager::StudioSystem();
    if (!system) return false;
    if (busPath.empty()) return Check(system->GetMasterChannelGroup(group), "get masterChannelGroup fail, result {0}");
    Bus bus;
    // The chain ends at the first failure, so only the step that failed is logged.
    return Check(system->GetBus(busPath, bus), failures.bus) && Check(bus.GetChannelGroup(group), failures.group);
}

bool DspCapture::Attach()
{
    if (!FindGroup()) {
        GameLog::DevError(failures.noGroup);
        return false;
    }
    // Detach keeps the unit, so a later start reuses it instead of creating another.
    const bool exists = dsp.IsValid() || Check(RuntimeManager::CoreSystem()->CreateDsp(description, dsp), failures.create);
    if (!exists || !Check(group.AddDsp(0, dsp), "add dsp fail, result {0}")) return false;
    if (Check(dsp.SetActive(true), "dsp set active true fail, result {0}")) return true;
    // The unit is already in the group at this point, so the failed start has to be undone.
    Detach();
    return false;
}

void DspCapture::Detach()
{
    if (dsp.IsValid() && Check(dsp.SetActive(false), "dsp set active false fail, result {0}"))
        Check(group.RemoveDsp(dsp), failures.remove);
}

SoundResult DspCapture::Capture(const float* in, float* out, int frames, int inChannels, int outChannels, float ratio, int copies)
{
    // The gain touches only the output, while the capture reads the input, so muting doesn't
    // silence it. With a ratio of 1 an input of 0.25 is stored as 8192.
    const float gain = muteDspOutput ? 0 : 1, scale = ratio * INT16_MAX;
    for (int i = 0; i < frames; ++i, in += inChannels, out += outChannels) {
        const auto sample = static_cast<int16_t>(std::clamp(Mathx::RoundToInt(in[0] * scale), INT16_MIN, INT16_MAX));
        for (int copy = 0; copy < copies; ++copy) buffer->WriteInt16Sample(sample);
        // Output channels that the input lacks are filled with zeros.
        for (int channel = 0; channel < outChannels; ++channel) out[channel] = channel < inChannels ? in[channel] * gain : 0;
    }
    return SoundResult::OK;
}

bool DspCapture::ClearOutputBuffer()
{
    if (isStreaming)
        GameLog::DevError(failures.clear);
    else if (buffer)
        buffer->Reset();
    return !isStreaming;
}

bool DspCapture::ReleaseOutputBuffer()
{
    if (isStreaming)
        GameLog::DevError(failures.release);
    else
        buffer = nullptr;
    return !isStreaming;
}

void DspCapture::ReleaseDsp()
{
    if (dsp.IsValid()) Check(dsp.Release(), "dsp release fail, result {0}");
}

}
