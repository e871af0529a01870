#pragma once

#include "audio/spectrum/frequency_bands.h"
#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Audio
{

/// Gives all shaders the levels of a bus in 8 and in 64 bands, as "band" and "band64". Of several such components only the
/// first starts a spectrum, and the last stops one.
class AudioSourceGetSpectrumData : public Component
{
public:
    std::string targetAudioBusName = "bus:/StoryCmtMusic";
    bool sendDataToShader = true;                 // zeros otherwise
    float audioProfile = 1;                       // the highest level of every band at first
    float magicNum = 0.005f, magicNum2 = 0.005f;  // the first fall of a buffer, for 8 and for 64 bands
    float decreaseSpeed = 1.2f;

    float Amplitude = 0, AmplitudeBuffer = 0;  // of all bands together, as parts of the highest
    float AmplitudeHighest = 2;

    static void Describe(TypeBuilder<AudioSourceGetSpectrumData>& t);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    const std::vector<float>* Grab() const;
    void MeasureAmplitude(const FrequencyBands& of);
    void Publish(int shaderProperty, const FrequencyBands& of) const;

    static inline int instanceCnt = 0;
    static inline std::string startedBus;      // of the first
    static inline bool isOwnSpectrum = false;  // no script has started it

    FrequencyBands eight = FrequencyBands::Eight(), sixtyFour = FrequencyBands::SixtyFour();
};

}
