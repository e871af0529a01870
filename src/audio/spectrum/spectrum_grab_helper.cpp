/*
 * Puts an FFT unit on a bus and copies its first channel into a frame that is reused.
 * CreateGrabHelper builds the unit, UpdateSpectrumFrame reads it when the frame is dirty, and the
 * destructor takes it off the bus before releasing it.
 */
#include "audio/spectrum/spectrum_grab_helper.h"

#include "audio/runtime_manager.h"
#include "core/game_log.h"

namespace Draxen::Audio
{

std::unique_ptr<SpectrumGrabHelper> SpectrumGrabHelper::CreateGrabHelper(std::string_view busName, int windowSize)
{
    const auto check = [busName](SoundResult result, std::string_view failure) {
        if (result != SoundResult::OK) GameLog::DevError(failure, busName, ResultName(result));
        return result == SoundResult::OK;
    };
    SoundSystem* const system = RuntimeManager::StudioSystem();
    Bus bus;
    ChannelGroup group;
    Dsp dsp;
    if (!check(system ? system->GetBus(busName, bus) : SoundResult::ERR_UNINITIALIZED, "can find fmod bus: {0}, result: {1}") ||
        !check(bus.GetChannelGroup(group), "can find fmod channel group of bus: {0}, result: {1}") ||
        !check(system->CreateDspByType(SoundSystem::SpectrumDsp, dsp), "create fft dsp failed, result: {1}"))
        return nullptr;

    // From here the helper owns the unit, so a failed attachment below still releases it.
    auto grabber = std::make_unique<SpectrumGrabHelper>(group, dsp, windowSize);
    dsp.SetParameterInt(Dsp::WindowType, Dsp::Hanning);
    // An FFT gives half as many bins as it takes samples: 1024 values need a window of 2048.
    dsp.SetParameterInt(Dsp::WindowSize, windowSize * 2);
    return check(group.AddDsp(-1, dsp), "attach dsp to bus failed: {0}, result:{1}") ? std::move(grabber) : nullptr;
}

SpectrumGrabHelper::~SpectrumGrabHelper()
{
    group.RemoveDsp(dsp);
    dsp.Release();
}

const std::vector<float>& SpectrumGrabHelper::UpdateSpectrumFrame()
{
    Dsp::Spectrum spectrum;
    // A failed read returns the old values and leaves the frame dirty, so the next call tries
    // again.
    if (!isDirty || dsp.GetParameterData(Dsp::SpectrumData, spectrum) != SoundResult::OK) return frame;
    isDirty = spectrum.channels < 1;
    if (isDirty)
        std::ranges::fill(frame, 0);
    else
        std::copy_n(spectrum.values[0].begin(), std::min(frame.size(), spectrum.values[0].size()), frame.begin());
    return frame;
}

}
