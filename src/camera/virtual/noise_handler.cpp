/*
 * Adds layered noise to a pose that the caller passes in. `MutateCameraState` advances the clock,
 * sums the layers of the current profile for position and rotation, and scales both sums by the
 * strength. Seed and profile are made at first use and last until `Dispose`.
 */
#include "camera/virtual/noise_handler.h"

#include "host/scene/random.h"

namespace Draxen::PCCameraTool
{

float NoiseParams::GetValueAt(float time, float offset) const
{
    const float phase = Frequency * time + offset;
    // Both forms swing around 0 with the same width: an amplitude of 10 gives about -5 to 5. The
    // cosine needs the half because it already spans 2.
    return Constant ? std::cos(2 * Mathx::Pi * phase) * Amplitude * 0.5f : (Mathx::Perlin(phase, 0) - 0.5f) * Amplitude;
}

Vector3 TransformNoiseParams::GetValueAt(float time, Vector3 offsets) const
{
    return {X.GetValueAt(time, offsets.x), Y.GetValueAt(time, offsets.y), Z.GetValueAt(time, offsets.z)};
}

Vector3 NoiseSetting::GetCombinedFilterResults(std::span<const TransformNoiseParams> layers, float time, Vector3 offsets)
{
    Vector3 sum;
    for (const TransformNoiseParams& layer : layers) sum += layer.GetValueAt(time, offsets);
    return sum;
}

void NoiseSetting::GetSignal(float timeSinceSignalStart, Vector3& pos, Quaternion& rot) const
{
    // Zero offsets make the signal depend on the time alone, not on a handler's seed.
    pos = GetCombinedFilterResults(PositionNoise, timeSinceSignalStart, Vector3::Zero);
    rot = Quaternion::Euler(GetCombinedFilterResults(OrientationNoise, timeSinceSignalStart, Vector3::Zero));
}

Game::CameraState NoiseHandler::MutateCameraState(Game::CameraState state, float deltaTime)
{
    if (!mInitialized) Initialize();
    mNoiseTime += deltaTime;
    // The shift is along the camera's own axes, so it has to use the rotation before the noise
    // changes that.
    state.position += state.rotation * GetCombinedFilterResultsPos(mNoiseTime, mNoiseOffsets) * m_AmplitudeGain;
    const Vector3 euler = state.eulerAngles() + GetCombinedFilterResultsQuat(mNoiseTime, mNoiseOffsets) * m_AmplitudeGain;
    state.rotation = Quaternion::Euler(euler.x, euler.y, 0);
    return state;
}

void NoiseHandler::Initialize()
{
    mNoiseTime = 0;
    mInitialized = true;
    // A seed that is already set is kept, so a new start of the clock does not change the pattern.
    if (mNoiseOffsets == Vector3::Zero) ReSeed();
}

void NoiseHandler::ReSeed()
{
    // Separate offsets let the axes read different stretches of the noise, so that they do not
    // move in step.
    for (int axis = 0; axis < 3; ++axis) mNoiseOffsets[axis] = Random::Range(-1000.0f, 1000.0f);
}

void NoiseHandler::Dispose()
{
    mInitialized = false;
    _handheldNormal.reset();
    mNoiseOffsets = Vector3::Zero;
}

NoiseSetting NoiseHandler::GetDefultNoistSetting()
{
    // At strength 1 the pitch layers add up to 10 + 5 + 3 = 18 degrees from peak to peak, the yaw
    // layers to 14. Without position layers the camera does not shift.
    return {.OrientationNoise = {
                {.X = {0.4f, 10}, .Y = {0.06f, 10}}, {.X = {1.44f, 5}, .Y = {0.73f, 3}}, {.X = {2.49f, 3}, .Y = {2.0f, 1}}}};
}

NoiseSetting& NoiseHandler::GetCurNoistSetting()
{
    if (!_handheldNormal) _handheldNormal = GetDefultNoistSetting();
    return *_handheldNormal;
}

Vector3 NoiseHandler::GetCombinedFilterResultsPos(float time, Vector3 offsets)
{
    return NoiseSetting::GetCombinedFilterResults(GetCurNoistSetting().PositionNoise, time, offsets);
}

Vector3 NoiseHandler::GetCombinedFilterResultsQuat(float time, Vector3 offsets)
{
    return NoiseSetting::GetCombinedFilterResults(GetCurNoistSetting().OrientationNoise, time, offsets);
}

}
