/*
 * Runs the life of the sound system and answers the calls made on it as a whole. `Create` hands
 * out the single object, `Initialize` builds the `Core` that holds the running state, and
 * `Release` takes it down. Calls that need a running system do their work in a lambda given to
 * `Core::Run`. Changes to listeners, channels or the sink first mix up to now, so that they don't
 * reach back into time already past. Callbacks of events and channels wait in lists of the core
 * until `Update` or `Release` delivers them outside the lock.
 */
#include "host/sound/sound_system.h"

#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/no_case.h"
#include "host/sound/sound_core.h"
#include "host/sound/sound_data.h"

#include <algorithm>

namespace host
{

using Core = SoundCore;

namespace
{

constexpr int CommandCapacity = 32768, HandleCapacity = 65536;  // what the parts of the real queue and table would hold

/// Calls that wait for the thread that started the system. Each is taken from its list first: callbacks call back in.
void DeliverCallbacks()
{
    // One callback per pass, dying events ahead of ended channels. The lock is let go for the
    // callback and taken again to remove the slot, so this loop keeps the handle alive until the
    // callback has returned.
    for (;;) {
        EventCallback eventCallback = nullptr;
        ChannelCallback channelCallback = nullptr;
        EventInstance instance;
        Channel channel;
        {
            const std::lock_guard lock(Core::mutex);
            if (!Core::current) return;
            Core& core = *Core::current;
            if (!core.dying.empty()) {
                instance = core.dying.front();
                core.dying.erase(core.dying.begin());
                eventCallback = core.instances.Find(instance.raw)->callback;
            } else if (!core.ended.empty()) {
                channel = core.ended.front();
                core.ended.erase(core.ended.begin());
                // The channel may be gone by now, hence the check. Taking the callback out of the
                // state keeps it from being called twice.
                if (ChannelState* const state = core.Find(channel)) channelCallback = std::exchange(state->callback, nullptr);
            } else {
                return;
            }
        }
        if (eventCallback) eventCallback(EventDestroyed, instance);
        if (channelCallback) channelCallback(0, 0, channel);

        const std::lock_guard lock(Core::mutex);
        // The callback may have released the system, so `current` is read again.
        if (!Core::current) return;
        // A pass fills one of the two handles, and `Remove` ignores a handle that finds no slot,
        // so this needs no branch.
        Core::current->instances.Remove(instance.raw);
        Core::current->channels.Remove(channel.raw);
    }
}

std::unique_ptr<SoundSink> SinkOfRun()
{
    if (SoundOptions::wavFile.empty()) return nullptr;
    return std::make_unique<WavSink>(SoundOptions::wavFile);
}

}

// Gives out one static object, so a pointer from an earlier `Create` points at the same object as
// a new one. On failure `system` is null.
SoundResult SoundSystem::Create(SoundSystem*& system)
{
    static SoundSystem theSystem;
    system = nullptr;
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    if (theSystem.isCreated) return SoundResult::ERR_INITIALIZED;
    // Starts from the defaults again: the rate goes back to 48000, the plugin count to 0, and a
    // sink that was set but not used is dropped.
    theSystem = SoundSystem();
    theSystem.isCreated = true;
    system = &theSystem;
    return SoundResult::OK;
}

bool SoundSystem::IsValid() const
{
    return isCreated;
}

SoundResult SoundSystem::IsRunning() const
{
    // The work is empty: what counts is whether `Core::Run` gets to do it.
    return Core::Run([](Core&) { return SoundResult::OK; });
}

SoundResult SoundSystem::SetSoftwareChannels(int count)
{
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    // The count is checked but not kept.
    return count >= 0 ? SoundResult::OK : SoundResult::ERR_INVALID_PARAM;
}

SoundResult SoundSystem::SetSoftwareFormat(int newRate, int newSpeakerMode, int newRawSpeakers)
{
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    // 0 keeps the present rate: after 44100, a call with 0 leaves 44100, while 7999 is refused
    // before anything is stored.
    if (newRate != 0 && (newRate < 8000 || newRate > 192000)) return SoundResult::ERR_INVALID_PARAM;
    if (newRate != 0) rate = newRate;
    speakerMode = newSpeakerMode;
    rawSpeakers = newRawSpeakers;
    return SoundResult::OK;
}

SoundResult SoundSystem::GetSoftwareFormat(int& nowRate, int& nowSpeakerMode, int& nowRawSpeakers) const
{
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    if (!isCreated) return SoundResult::ERR_UNINITIALIZED;
    nowRate = rate;
    nowSpeakerMode = speakerMode;
    nowRawSpeakers = rawSpeakers;
    return SoundResult::OK;
}

SoundResult SoundSystem::SetAdvancedSettings(const CoreSettings&)
{
    return Core::Failure();
}

SoundResult SoundSystem::SetAdvancedSettings(const StudioSettings&)
{
    return Core::Failure();
}

SoundResult SoundSystem::SetOutput(SoundOutput output)
{
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    return output == SoundOutput::AUDIOTRACK ? SoundResult::ERR_OUTPUT_INIT : SoundResult::OK;  // no such device here
}

SoundResult SoundSystem::LoadPlugin(std::string_view, uint32_t& handle)
{
    return Core::Run([&](Core&) {
        // The path isn't looked at; handles simply count 1, 2, 3 from `Create` on.
        handle = ++plugins;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::Initialize(int, uint32_t studioFlags, uint32_t)
{
    std::unique_lock lock(Core::mutex);
    if (const SoundResult failure = Core::TakeFailure("Initialize"); failure != SoundResult::OK) return failure;
    if (!isCreated) return SoundResult::ERR_INVALID_HANDLE;
    if (Core::current) return SoundResult::ERR_INITIALIZED;
    auto core = std::make_unique<Core>(rate);
    // A sink given to `SetSink` beforehand wins over the run's WAV file. It is used up here, even
    // if its `Begin` then throws.
    core->sink = nextSink ? std::move(nextSink) : SinkOfRun();
    try {
        // Comes before the core is made current, so a sink that can't start leaves no half-started
        // system behind.
        if (core->sink) core->sink->Begin(rate, Core::Channels);
    } catch (const std::runtime_error& error) {
        Log::Write(LogType::Error, error.what(), "Sound");
        return SoundResult::ERR_OUTPUT_INIT;
    }
    Core::current = std::move(core);
    // Asking for live update doesn't fail here; `Update` reports it. Flags of 5, for example,
    // contain the bit 1 and set this.
    wantsPort = studioFlags & LIVEUPDATE;
    if (!SoundOptions::isHeard) return SoundResult::OK;
    lock.unlock();  // the device's own thread takes its lock first, then this one
    std::unique_ptr<Speaker> speaker = Speaker::Open(rate, &Core::Play);
    lock.lock();
    // Another thread may have released the system while the lock was open.
    if (Core::current) Core::current->speaker = std::move(speaker);
    return SoundResult::OK;
}

// Mixes what is due, destroys the event instances, delivers the waiting callbacks and then lets go
// of the core. A system that was created but not initialized passes through as well, with nothing
// to mix or to call.
SoundResult SoundSystem::Release()
{
    if (!isCreated) return SoundResult::ERR_INVALID_HANDLE;
    {
        const std::lock_guard lock(Core::mutex);
        if (Core::current) {
            Core::current->MixToNow();
            Core::current->instances.ForEach(
                [](uint64_t handle, InstanceState& instance) { Core::current->Destroy({{handle}}, instance); });
        }
    }
    // Has to come while the core still exists, as the callbacks are found through its lists, and
    // after the block above has given up the lock, which is taken again inside.
    DeliverCallbacks();
    std::unique_ptr<Core> ended;  // outside the lock, which its speaker may be waiting for
    // Declared after `ended` and so destroyed before it: the lock opens first, then the core goes.
    // Swapping the two would destroy the core under the lock.
    const std::lock_guard lock(Core::mutex);
    ended = std::move(Core::current);
    isCreated = false;
    return SoundResult::OK;
}

// Before `Initialize` the sink is kept for it, and null leaves the choice to the run's options.
// While the system runs, the change takes effect at once, and null ends the writing.
void SoundSystem::SetSink(std::unique_ptr<SoundSink> sink)
{
    const std::lock_guard lock(Core::mutex);
    if (!Core::current) {
        nextSink = std::move(sink);
        return;
    }
    Core::current->MixToNow();
    // If this throws, the exception goes to the caller and the old sink stays in place, having got
    // the mix up to now.
    if (sink) sink->Begin(rate, Core::Channels);
    Core::current->sink = std::move(sink);
}

SoundResult SoundSystem::Update()
{
    // Ends the call before banks are published, sound is mixed or callbacks are made.
    if (wantsPort) return SoundResult::ERR_NET_SOCKET_ERROR;  // this device opens none
    bool isOwner = false;
    const SoundResult result = Core::Run([&](Core& core) {
        core.banks.ForEach([&](uint64_t, BankState& bank) {
            if (bank.loading == LoadingState::LOADING) core.Publish(bank);
        });
        core.MixToNow();
        core.SettleStates();
        // An `Update` from another thread still mixes and settles states, but leaves the callbacks
        // in their lists for the owner.
        isOwner = core.owner == std::this_thread::get_id();
        return SoundResult::OK;
    });
    if (isOwner) DeliverCallbacks();
    return result;
}

SoundResult SoundSystem::GetBus(std::string_view path, Bus& bus)
{
    bus = {};
    return Core::Run([&](Core& core) {
        // Nodes without a bus handle are passed over, even if their path fits.
        const auto found = std::find_if(core.nodes.begin(), core.nodes.end(),
                                        [&](const MixNode& node) { return node.bus && NoCase::Equal(node.path, path); });
        if (found == core.nodes.end()) return SoundResult::ERR_EVENT_NOTFOUND;
        bus.raw = found->bus;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetMasterChannelGroup(ChannelGroup& group)
{
    group = {};
    return Core::Run([&](Core& core) {
        // Node 0 is the master; `PlaySound` uses it too when it gets no group.
        group.raw = core.nodes[0].group;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::SetNumListeners(int count)
{
    // Checked ahead of `Core::Run`, so a bad count gives `ERR_INVALID_PARAM` even without a
    // running system.
    if (count < 1 || count > MostListeners) return SoundResult::ERR_INVALID_PARAM;
    return Core::Run([&](Core& core) {
        core.MixToNow();
        core.listenerCount = count;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::SetListenerAttributes(int listener, const Attributes3D& attributes)
{
    // Goes by the capacity of 8 and not by the present listener count, so listener 7 can be placed
    // before the count is raised.
    if (listener < 0 || listener >= MostListeners) return SoundResult::ERR_INVALID_PARAM;
    return Core::Run([&](Core& core) {
        core.MixToNow();
        core.listeners[listener] = attributes;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetListenerAttributes(int listener, Attributes3D& attributes)
{
    if (listener < 0 || listener >= MostListeners) return SoundResult::ERR_INVALID_PARAM;
    return Core::Run([&](Core& core) {
        attributes = core.listeners[listener];
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::CreateSound(std::string_view path, uint32_t mode, Sound& sound)
{
    sound = {};
    if (const SoundResult failure = Core::Failure(); failure != SoundResult::OK) return failure;
    SoundState state{nullptr, mode};
    try {
        // Reading and opening come before `Core::Run`, so a missing file or bad content is
        // reported even when the system isn't running. An empty optional and a system error both
        // count as not found; content that `Open` gives no data for is a format error.
        std::optional<std::string> bytes = ReadWholeFile(std::string(path));
        if (!bytes) return SoundResult::ERR_FILE_NOTFOUND;
        state.data = SoundData::Open(std::move(*bytes));
    } catch (const std::system_error&) {
        return SoundResult::ERR_FILE_NOTFOUND;
    }
    if (!state.data) return SoundResult::ERR_FORMAT;
    return Core::Run([&](Core& core) {
        sound.raw = core.sounds.Add(std::move(state));
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::PlaySound(Sound sound, ChannelGroup group, bool paused, Channel& channel)
{
    channel = {};
    return Core::Run([&](Core& core) {
        const SoundState* const state = core.Find(sound);
        // No handle means the master group, but a handle that has ended is an error and doesn't
        // fall back to the master.
        const MixNode* const node = group.HasHandle() ? core.Find(group) : &core.nodes[0];
        if (!state || !node) return SoundResult::ERR_INVALID_HANDLE;
        // Mixed before the channel is added, so that the new sound starts now and not in time
        // already past.
        core.MixToNow();
        ChannelState playing;
        playing.data = state->data;
        playing.sound = sound.raw;
        playing.node = core.NodeIndex(*node);
        // Looping and 3D come from the mode given to `CreateSound`, so they can't be chosen per
        // call here.
        playing.loops = state->mode & Sound::LOOP_NORMAL;
        playing.is3D = state->mode & Sound::IS_3D;
        playing.paused = paused;
        channel.raw = core.channels.Add(std::move(playing));
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::CreateDsp(const DspDescription& description, Dsp& dsp)
{
    dsp = {};
    // Refused before a slot is taken, so a client DSP made here has a `read` function.
    if (!description.read) return SoundResult::ERR_INVALID_PARAM;
    return Core::Run([&](Core& core) {
        DspState state;
        state.kind = DspState::Kind::Client;
        state.client = description;
        dsp.raw = core.dsps.Add(std::move(state));
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::CreateDspByType(int type, Dsp& dsp)
{
    dsp = {};
    if (type != SpectrumDsp) return SoundResult::ERR_INVALID_PARAM;
    return Core::Run([&](Core& core) {
        DspState state;
        state.kind = DspState::Kind::Spectrum;
        state.spectrum = std::make_unique<SpectrumAnalyzer>();
        dsp.raw = core.dsps.Add(std::move(state));
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetBufferUsage(BufferUsage& usage)
{
    return Core::Run([&](Core& core) {
        usage.commandQueue = {CommandCapacity, core.lastCommands, core.mostCommands};
        // The current number counts event instances; channels, sounds and DSPs are not in it.
        usage.handles = {HandleCapacity, static_cast<int>(core.instances.count()), static_cast<int>(core.mostHandles)};
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetMemoryStats(int& now, int& peak, bool)
{
    // Covers what `SoundData` counts. The totals are static, so this answers without a running
    // system too.
    now = Mathx::ToInt(static_cast<double>(SoundData::bytes));
    peak = Mathx::ToInt(static_cast<double>(SoundData::peakBytes));
    return SoundResult::OK;
}

}
