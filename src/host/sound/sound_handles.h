#pragma once

#include "host/maths/values.h"
#include "host/sound/sound_result.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace host
{

/// What every sound object is known by: a slot and its generation. It stays set after the object has died; calls then
/// answer `ERR_INVALID_HANDLE` and touch nothing.
struct SoundHandle {
    uint64_t raw = 0;

    bool HasHandle() const { return raw != 0; }
    friend bool operator==(SoundHandle, SoundHandle) = default;
};

struct Guid {
    std::array<uint8_t, 16> bytes{};
    friend auto operator<=>(const Guid&, const Guid&) = default;
};

/// Left-handed: right is up x forward.
struct Attributes3D {
    Vector3 position, velocity, forward{0, 0, 1}, up{0, 1, 0};
};

enum class LoadingState : int { UNLOADING, UNLOADED, LOADING, LOADED, ERROR };
enum class PlaybackState : int { PLAYING, SUSTAINING, STOPPED, STARTING, STOPPING };
enum class StopMode : int { ALLOWFADEOUT, IMMEDIATE };
enum class EventProperty : int { MINIMUM_DISTANCE = 3, MAXIMUM_DISTANCE = 4 };  // -1: the event's own
constexpr int EventPropertyCount = 5;

class EventInstance;
class Channel;
class ChannelGroup;
class Sound;

constexpr uint32_t EventDestroyed = 1;  // the only callback type of events
using EventCallback = SoundResult (*)(uint32_t type, EventInstance instance);
/// Control type 0 is a channel, type 0 its end. Nothing else is reported.
using ChannelCallback = SoundResult (*)(int controlType, int type, Channel channel);

struct ParameterId {
    uint64_t value = 0;
    friend bool operator==(ParameterId, ParameterId) = default;
};

class EventDescription : public SoundHandle
{
public:
    SoundResult CreateInstance(EventInstance& instance) const;
    SoundResult GetPath(std::string_view& path) const;  // lives as long as the bank is loaded
    SoundResult Is3D(bool& is3D) const;
    SoundResult IsOneShot(bool& isOneShot) const;
    SoundResult IsSnapshot(bool& isSnapshot) const;
    SoundResult GetParameterId(std::string_view name, ParameterId& id) const;
    SoundResult GetInstanceCount(int& count) const;
    SoundResult GetInstanceList(std::vector<EventInstance>& instances) const;
    bool IsValid() const;
};

/// The content of one file: events, buses and the paths by which they are found.
class Bank : public SoundHandle
{
public:
    SoundResult Unload() const;  // ends its instances
    SoundResult GetLoadingState(LoadingState& state) const;
    SoundResult GetSampleLoadingState(LoadingState& state) const;
    bool IsValid() const;
};

/// An event that plays or may play. It dies in the first update that finds it released and stopped.
class EventInstance : public SoundHandle
{
public:
    SoundResult Start() const;  // from the beginning, also while it runs
    SoundResult Stop(StopMode mode) const;
    SoundResult Release() const;
    SoundResult GetPlaybackState(PlaybackState& state) const;
    SoundResult GetPaused(bool& paused) const;
    SoundResult SetPaused(bool paused) const;
    SoundResult GetTimelinePosition(int& milliseconds) const;
    SoundResult SetTimelinePosition(int milliseconds) const;

    // The second value is the effective one.
    SoundResult GetVolume(float& volume, float* effective = nullptr) const;
    SoundResult SetVolume(float volume) const;
    SoundResult GetPitch(float& pitch, float* effective = nullptr) const;
    SoundResult SetPitch(float pitch) const;
    SoundResult GetParameterByName(std::string_view name, float& value, float* effective = nullptr) const;
    SoundResult SetParameterByName(std::string_view name, float value) const;
    SoundResult SetParameterById(ParameterId id, float value) const;
    SoundResult GetAttributes3D(Attributes3D& attributes) const;
    SoundResult SetAttributes3D(const Attributes3D& attributes) const;
    SoundResult GetProperty(EventProperty property, float& value) const;
    SoundResult SetProperty(EventProperty property, float value) const;

    SoundResult GetDescription(EventDescription& description) const;
    SoundResult SetCallback(EventCallback callback, uint32_t mask) const;
    SoundResult GetUserData(void*& data) const;
    SoundResult SetUserData(void* data) const;
    bool IsValid() const;
};

/// A step in the chain of a channel group: its own volume, the client's function, or a spectrum.
class Dsp : public SoundHandle
{
public:
    enum SpectrumParameter : int { WindowSize = 0, WindowType = 1, SpectrumData = 2 };
    static constexpr int Hanning = 3;

    /// A full-scale sine gives 1. There are no channels before the first block of sound.
    struct Spectrum {
        int length = 0, channels = 0;
        std::span<const float> values[2];  // until the next call
    };

    SoundResult SetActive(bool active) const;
    SoundResult SetMeteringEnabled(bool input, bool output) const;
    SoundResult SetParameterInt(int index, int value) const;
    SoundResult GetParameterData(int index, Spectrum& spectrum) const;
    SoundResult Release() const;
    bool IsValid() const;
};

/// The client's own step. `read` gets interleaved samples, writes all of `out`, and runs inside the sound system's lock:
/// it may only copy samples away. The rest of a block stays silent when it fails.
struct DspDescription {
    std::string_view name;
    SoundResult (*read)(const float* in, float* out, int frames, int inChannels, int outChannels) = nullptr;
};

/// The place of a bus where sounds and DSPs are added. Both indexes, 0 and -1, are the end nearest the output.
class ChannelGroup : public SoundHandle
{
public:
    SoundResult GetDsp(int index, Dsp& dsp) const;
    SoundResult AddDsp(int index, Dsp dsp) const;  // and switches it on
    SoundResult RemoveDsp(Dsp dsp) const;
};

class Bus : public SoundHandle
{
public:
    SoundResult SetVolume(float gain) const;
    SoundResult SetMute(bool mute) const;
    SoundResult SetPaused(bool paused) const;
    SoundResult GetChannelGroup(ChannelGroup& group) const;  // only while it is locked or an event lives on it
    SoundResult LockChannelGroup() const;
    SoundResult UnlockChannelGroup() const;
    bool IsValid() const;
};

class Vca : public SoundHandle
{
public:
    bool IsValid() const { return HasHandle(); }
};

/// A decoded file.
class Sound : public SoundHandle
{
public:
    enum Mode : uint32_t { LOOP_NORMAL = 0x2, IS_3D = 0x10, CREATESTREAM = 0x80, CREATESAMPLE = 0x100, ACCURATETIME = 0x4000 };

    SoundResult GetLength(uint32_t& milliseconds) const;
    SoundResult Release() const;  // its channels end without a callback
};

/// A sound that plays. Its callback comes in an update after the natural end, otherwise inside `Stop`.
class Channel : public SoundHandle
{
public:
    SoundResult Stop() const;
    SoundResult IsPlaying(bool& playing) const;
    SoundResult GetVolume(float& volume) const;
    SoundResult SetVolume(float volume) const;
    SoundResult SetPaused(bool paused) const;
    SoundResult SetMute(bool mute) const;
    SoundResult SetPriority(int priority) const;
    SoundResult GetPosition(uint32_t& milliseconds) const;
    SoundResult SetPosition(uint32_t milliseconds) const;
    SoundResult Set3DAttributes(Vector3 position, Vector3 velocity) const;
    SoundResult SetCallback(ChannelCallback callback) const;
    SoundResult GetCurrentSound(Sound& sound) const;
};

}
