#pragma once

#include "camera/virtual/camera_state.h"

#include <optional>
#include <span>
#include <vector>

namespace Draxen::PCCameraTool
{

/// One axis of one layer of noise.
struct NoiseParams {
    float Frequency = 0;    // per second
    float Amplitude = 0;    // from peak to peak, in degrees or metres
    bool Constant = false;  // a cosine wave in place of Perlin noise

    float GetValueAt(float time, float offset) const;
};

/// One layer of noise.
struct TransformNoiseParams {
    NoiseParams X, Y, Z;

    Vector3 GetValueAt(float time, Vector3 offsets) const;
};

/// A profile of layered noise for a camera's position and rotation.
struct NoiseSetting {
    std::vector<TransformNoiseParams> PositionNoise, OrientationNoise;

    static Vector3 GetCombinedFilterResults(std::span<const TransformNoiseParams> layers, float time, Vector3 offsets);
    void GetSignal(float timeSinceSignalStart, Vector3& pos, Quaternion& rot) const;
    float SignalDuration() const { return 0; }  // it has no end
};

/// Makes a camera look hand-held. It keeps a clock but no pose: callers pass theirs in each tick.
class NoiseHandler
{
public:
    Game::CameraState MutateCameraState(Game::CameraState state, float deltaTime);  // the roll becomes 0
    void SetStrength(float value) { m_AmplitudeGain = value; }

    void Initialize();
    void ReSeed();
    void Dispose();  // the next use starts again, at the same strength

    static NoiseSetting GetDefultNoistSetting();  // a mild sway in pitch and yaw
    void CustomNoistSetting(NoiseSetting setting) { _handheldNormal = std::move(setting); }
    NoiseSetting& GetCurNoistSetting();
    Vector3 GetCombinedFilterResultsPos(float time, Vector3 offsets);
    Vector3 GetCombinedFilterResultsQuat(float time, Vector3 offsets);

private:
    std::optional<NoiseSetting> _handheldNormal;
    float m_AmplitudeGain = 1;
    bool mInitialized = false;
    float mNoiseTime = 0;
    Vector3 mNoiseOffsets;  // the seed: where each axis starts on the clock
};

}
