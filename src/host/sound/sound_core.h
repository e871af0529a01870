#pragma once

#include "host/sound/bank_content.h"
#include "host/sound/sound_sink.h"
#include "host/sound/sound_slots.h"
#include "host/sound/sound_system.h"
#include "host/sound/speaker.h"
#include "host/sound/spectrum.h"
#include "host/sound/voice_mixer.h"

#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <tuple>
#include <type_traits>

namespace host
{

class SoundData;

/// A bus or the master: voices and children come in, the chain works on the sum, the parent gets the result.
struct MixNode {
    std::string path;
    int parent = -1;
    uint64_t group = 0;           // handles: of its channel group,
    uint64_t bus = 0;             // and while a loaded bank lists it, of the bus
    std::vector<uint64_t> chain;  // DSPs, the one nearest the output first
    float volume = 1;
    bool mute = false, paused = false;
    int locks = 0;
    std::optional<float> heard;  // the gain that the last block ended with; none after silence

    // Of the present block:
    float snapshotFactor = 1;
    bool isHeld = false;    // it or a node above is paused
    bool hasSound = false;  // else `samples` are left as they are
    std::vector<float> samples;
};

struct BankState {
    std::shared_ptr<const BankContent> content;  // none when it is damaged
    LoadingState loading = LoadingState::LOADING;
    std::vector<uint64_t> events;
};

struct EventState {
    std::shared_ptr<const BankContent> bank;
    const EventContent* content = nullptr;
    int node = 0;
    std::vector<std::pair<int, float>> nodeFactors;  // of a snapshot
};

struct InstanceState {
    bool IsRunning() const { return playback != PlaybackState::STOPPED; }

    std::shared_ptr<const BankContent> bank;  // outlives its unloading until the instance has gone
    const EventContent* content = nullptr;
    uint64_t description = 0;
    int node = 0;

    PlaybackState playback = PlaybackState::STOPPED;
    bool paused = false, released = false;
    bool isDying = false;            // waits for its callback
    double played = 0;               // mixer frames since the start, at its own pitch
    double startAt = 0;              // where the next start begins
    double tail = 0, wholeTail = 0;  // frames of the release: left, and at its begin
    float volume = 1, pitch = 1;
    StereoGain heard = Silence;  // the gain that the last block ended with
    Attributes3D place;
    float properties[EventPropertyCount] = {-1, -1, -1, -1, -1};
    float parameters[EventContent::MostParameters] = {};

    EventCallback callback = nullptr;
    void* userData = nullptr;
};

/// What the parameters make of an instance.
struct Driven {
    explicit Driven(const InstanceState& instance);

    float gain = 1, pitch = 1;
    double attack, release;  // seconds
    int onlyLayer = -1;
};

struct SoundState {
    std::shared_ptr<const SoundData> data;
    uint32_t mode = 0;
};

struct ChannelState {
    std::shared_ptr<const SoundData> data;
    uint64_t sound = 0;
    int node = 0;
    double position = 0;  // frames of the sound
    float volume = 1;
    StereoGain heard = Silence;  // the gain that the last block ended with
    bool loops = false, is3D = false, mute = false, paused = false;
    bool hasEnded = false;  // waits for its callback
    int priority = 0;
    Attributes3D place;
    ChannelCallback callback = nullptr;
};

struct DspState {
    enum class Kind : uint8_t { Volume, Client, Spectrum };

    Kind kind = Kind::Volume;
    bool active = true;
    int node = -1;  // in whose chain it is
    DspDescription client;
    std::unique_ptr<SpectrumAnalyzer> spectrum;
};

/// The running sound system. Everything below `mutex`; callbacks to the client run outside it.
class SoundCore
{
public:
    static constexpr int Channels = 2, LongestBlock = 256;

    static inline std::mutex mutex;
    static inline std::unique_ptr<SoundCore> current;

    explicit SoundCore(int rate);
    ~SoundCore() { speaker = nullptr; }  // first: its thread uses the rest

    /// Runs `f` on the running system. `name` is the calling function's: tests make it fail by that.
    template <class F>
    static SoundResult Run(F f, const char* name = __builtin_FUNCTION())
    {
        const std::lock_guard lock(mutex);
        if (const SoundResult failure = TakeFailure(name); failure != SoundResult::OK) return failure;
        return current ? f(*current) : SoundResult::ERR_UNINITIALIZED;
    }
    /// Runs `f` on what the handle stands for.
    template <class H, class F>
    static SoundResult Read(H handle, F f, const char* name = __builtin_FUNCTION())
    {
        return Use<false>(handle, f, name);
    }
    /// The same for what changes the sound: it is mixed up to the present first.
    template <class H, class F>
    static SoundResult Change(H handle, F f, const char* name = __builtin_FUNCTION())
    {
        return Use<true>(handle, f, name);
    }
    static bool Exists(auto handle)
    {
        const std::lock_guard lock(mutex);
        return current && current->Find(handle);
    }
    /// The result that `SoundSystem::FailNext` has set for the calling function, else OK.
    static SoundResult Failure(const char* name = __builtin_FUNCTION());
    static SoundResult TakeFailure(std::string_view name);  // the same, for callers that hold the lock

    InstanceState* Find(EventInstance handle);  // none for one that waits for its callback
    EventState* Find(EventDescription handle) { return events.Find(handle.raw); }
    BankState* Find(Bank handle) { return banks.Find(handle.raw); }
    SoundState* Find(Sound handle) { return sounds.Find(handle.raw); }
    ChannelState* Find(Channel handle) { return channels.Find(handle.raw); }
    DspState* Find(Dsp handle) { return dsps.Find(handle.raw); }
    MixNode* Find(Bus handle);
    MixNode* Find(ChannelGroup handle);
    int NodeIndex(const MixNode& node) const { return static_cast<int>(&node - nodes.data()); }

    // Banks.
    int NodeOf(std::string_view busPath);  // made at the first use
    void Publish(BankState& bank);         // its events and buses can be found from now on
    void Withdraw(BankState& bank);
    bool HasLiveEvent(int node) const;                            // or one below it
    void Destroy(EventInstance handle, InstanceState& instance);  // its callback comes with the next update

    // Mixing.
    void MixToNow();                               // does nothing while a speaker sets the pace
    static void Play(float* samples, int frames);  // what the speaker asks for
    void SettleStates();                           // what has started plays, what has ended leaves
    void Detach(Dsp handle, DspState& dsp);
    /// For a voice that stops, pauses or jumps, which would click: what it would have played next fades out.
    template <class Voice>
    void Cut(Voice& voice)
    {
        if (voice.heard == Silence) return;
        std::get<std::vector<Voice>>(fading).emplace_back(voice).volume = 0;
        voice.heard = Silence;
    }

    const int rate;
    const std::thread::id owner = std::this_thread::get_id();
    std::vector<MixNode> nodes;  // the master first, parents before their children
    SoundSlots<BankState> banks;
    SoundSlots<EventState> events;
    SoundSlots<InstanceState> instances;
    SoundSlots<SoundState> sounds;
    SoundSlots<ChannelState> channels;
    SoundSlots<DspState> dsps;
    std::multimap<Guid, uint64_t> eventsById;  // a patch may bring an event that another bank has too: the first counts
    Attributes3D listeners[SoundSystem::MostListeners];
    int listenerCount = 1;
    std::unique_ptr<SoundSink> sink;
    std::unique_ptr<Speaker> speaker;
    int commands = 0, lastCommands = 0, mostCommands = 0;
    size_t mostHandles = 0;

    // What is called in the next update.
    std::vector<EventInstance> dying;
    std::vector<Channel> ended;

private:
    template <bool changes, class H, class F>
    static SoundResult Use(H handle, F& f, const char* name)
    {
        const std::lock_guard lock(mutex);
        if (const SoundResult failure = TakeFailure(name); failure != SoundResult::OK) return failure;
        auto* const state = current ? current->Find(handle) : nullptr;
        if (!state) return SoundResult::ERR_INVALID_HANDLE;
        if constexpr (changes) {
            current->MixToNow();
            ++current->commands;
        }
        if constexpr (std::is_void_v<decltype(f(*current, *state))>) {
            f(*current, *state);
            return SoundResult::OK;
        } else {
            return f(*current, *state);
        }
    }

    void MixBlock(int frames);
    void PlayInstance(InstanceState& instance, int frames);
    void PlayLayers(InstanceState& instance, const Driven& driven, int offset, int frames);
    void PlayChannel(ChannelState& channel, int frames);
    void RunChain(MixNode& node, int frames);
    float* Target(int node);
    StereoGain Place(const Attributes3D& place, float minDistance, float maxDistance) const;

    double startTime = 0;
    int64_t mixed = 0;  // frames since `startTime`
    std::vector<float> scratch;
    std::tuple<std::vector<InstanceState>, std::vector<ChannelState>> fading;  // copies, for one block
};

}
