/*
 * Folds the spectrum of a sound bus into band levels in each Update and hands them to the shaders.
 * The instances share static state: the first one tries to start a spectrum, and the last one
 * stops it if isOwnSpectrum says that this class started it. Update takes the values from Grab,
 * feeds both sets of bands, measures the amplitude and publishes the buffers. Without a spectrum,
 * silence takes the same path, so the buffers sink to zero instead of freezing.
 */
#include "audio/spectrum/audio_source_get_spectrum_data.h"

#include "audio/runtime_manager.h"
#include "audio/spectrum/audio_visualize_manager.h"
#include "host/object/describe.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"

#include <numeric>

namespace Draxen::Audio
{

constexpr int SpectrumLength = FrequencyBands::SPECTRUM_LEN;
constexpr float Silence[SpectrumLength] = {};
// Update views the first 512 values of a vector that holds WindowSize, so a shorter window would
// be read past its end.
static_assert(SpectrumLength <= AudioVisualizeManager::WindowSize);

// Tests quietly what CreateGrabHelper needs, because that logs an error at each failure and Grab
// may retry in every frame.
static bool CanBeHeard(std::string_view busName)
{
    SoundSystem* const system = RuntimeManager::StudioSystem();
    Bus bus;
    ChannelGroup group;
    return system && system->GetBus(busName, bus) == SoundResult::OK && bus.GetChannelGroup(group) == SoundResult::OK;
}

void AudioSourceGetSpectrumData::Awake()
{
    if (instanceCnt++ > 0) return;
    AudioVisualizeManager& spectra = AudioVisualizeManager::Inst();
    startedBus = targetAudioBusName;
    // A spectrum that exists already is used but not owned, so OnDestroy leaves it to whoever
    // started it.
    isOwnSpectrum = !spectra.UpdateAndGetSpectrum(startedBus) && spectra.StartGrabFmodSpectrumFrame(startedBus, SpectrumLength);
}

void AudioSourceGetSpectrumData::OnDestroy()
{
    if (--instanceCnt > 0) return;
    if (std::exchange(isOwnSpectrum, false)) AudioVisualizeManager::Inst().StopGrabbFmodSpectrumFrame(startedBus);
}

/// Null while nothing has played on the bus yet.
const std::vector<float>* AudioSourceGetSpectrumData::Grab() const
{
    AudioVisualizeManager& spectra = AudioVisualizeManager::Inst();
    const std::vector<float>* const grabbed = spectra.UpdateAndGetSpectrum(targetAudioBusName);
    // Only the started bus is retried, since OnDestroy stops no other. If this class did start the
    // spectrum and it is gone, someone else stopped it, and it stays stopped.
    if (grabbed || isOwnSpectrum || targetAudioBusName != startedBus || !CanBeHeard(startedBus)) return grabbed;
    isOwnSpectrum = spectra.StartGrabFmodSpectrumFrame(startedBus, SpectrumLength);
    return spectra.UpdateAndGetSpectrum(startedBus);
}

void AudioSourceGetSpectrumData::Start()
{
    for (FrequencyBands* all : {&eight, &sixtyFour}) {
        for (FrequencyBands::Band& band : all->bands) band.highest = audioProfile;
    }
}

void AudioSourceGetSpectrumData::Update()
{
    const std::vector<float>* const grabbed = Grab();
    const std::span<const float, SpectrumLength> spectrum(grabbed ? grabbed->data() : Silence, SpectrumLength);
    eight.Update(spectrum, magicNum, decreaseSpeed);
    sixtyFour.Update(spectrum, magicNum2, decreaseSpeed);
    MeasureAmplitude(eight);
    MeasureAmplitude(sixtyFour);

    static const int band = Shader::PropertyToId("band"), band64 = Shader::PropertyToId("band64");
    Publish(band, eight);
    Publish(band64, sixtyFour);
}

// The highest sum never falls and starts at 2, so silence gives 0 / 2 = 0. A sum of 4 gives 1, and
// a later sum of 1 gives 0.25. Update calls this for 64 bands last, so their result is the one
// that stays.
void AudioSourceGetSpectrumData::MeasureAmplitude(const FrequencyBands& of)
{
    const float levels = std::accumulate(of.audioBand.begin(), of.audioBand.end(), 0.0f);
    const float buffers = std::accumulate(of.audioBandBuffer.begin(), of.audioBandBuffer.end(), 0.0f);
    AmplitudeHighest = std::max(AmplitudeHighest, levels);
    Amplitude = levels / AmplitudeHighest;
    AmplitudeBuffer = buffers / AmplitudeHighest;
}

void AudioSourceGetSpectrumData::Publish(int shaderProperty, const FrequencyBands& of) const
{
    ShaderGlobals::SetFloatArray(shaderProperty, {sendDataToShader ? of.audioBandBuffer.data() : Silence, of.bands.size()});
}

void AudioSourceGetSpectrumData::Describe(TypeBuilder<AudioSourceGetSpectrumData>& t)
{
    t.Name("AudioSourceGetSpectrumData").Base<Component>();
    t.Saved("targetAudioBusName", &AudioSourceGetSpectrumData::targetAudioBusName);
    t.Saved("sendDataToShader", &AudioSourceGetSpectrumData::sendDataToShader);
    t.Saved("audioProfile", &AudioSourceGetSpectrumData::audioProfile);
    t.Saved("magicNum", &AudioSourceGetSpectrumData::magicNum);
    t.Saved("magicNum2", &AudioSourceGetSpectrumData::magicNum2);
    t.Saved("decreaseSpeed", &AudioSourceGetSpectrumData::decreaseSpeed);
}

static const Registered<AudioSourceGetSpectrumData> registered;

}
