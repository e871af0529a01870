#include "host/sound/sound_system.h"

#include "host/assets/bundle_file.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/no_case.h"
#include "host/sound/sound_core.h"
#include "host/sound/sound_data.h"

#include <algorithm>
#include <filesystem>

namespace host
{

using Core = SoundCore;

namespace
{

constexpr int CommandCapacity = 32768, HandleCapacity = 65536;  // what the parts of the real queue and table would hold

/// Runs `f` on the running system, below its lock.
template <class F>
SoundResult WithCore(F f, const char* name = __builtin_FUNCTION())
{
    const std::lock_guard lock(Core::mutex);
    if (const SoundResult failure = Core::TakeFailure(name); failure != SoundResult::OK) return failure;
    return Core::current ? f(*Core::current) : SoundResult::ERR_UNINITIALIZED;
}

SoundResult Failure(const char* name = __builtin_FUNCTION())
{
    const std::lock_guard lock(Core::mutex);
    return Core::TakeFailure(name);
}

/// Calls that wait for the thread that started the system. Each is taken from its list first: callbacks call back in.
void DeliverCallbacks()
{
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
                if (ChannelState* const state = core.Find(channel)) channelCallback = std::exchange(state->callback, nullptr);
            } else {
                return;
            }
        }
        if (eventCallback) eventCallback(EventDestroyed, instance);
        if (channelCallback) channelCallback(0, 0, channel);

        const std::lock_guard lock(Core::mutex);
        if (!Core::current) return;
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

SoundResult SoundSystem::Create(SoundSystem*& system)
{
    static SoundSystem theSystem;
    system = nullptr;
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    if (theSystem.isCreated) return SoundResult::ERR_INITIALIZED;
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
    return WithCore([](Core&) { return SoundResult::OK; });
}

SoundResult SoundSystem::SetSoftwareChannels(int count)
{
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    return count >= 0 ? SoundResult::OK : SoundResult::ERR_INVALID_PARAM;
}

SoundResult SoundSystem::SetSoftwareFormat(int newRate, int newSpeakerMode, int newRawSpeakers)
{
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    if (newRate != 0 && (newRate < 8000 || newRate > 192000)) return SoundResult::ERR_INVALID_PARAM;
    if (newRate != 0) rate = newRate;
    speakerMode = newSpeakerMode;
    rawSpeakers = newRawSpeakers;
    return SoundResult::OK;
}

SoundResult SoundSystem::GetSoftwareFormat(int& nowRate, int& nowSpeakerMode, int& nowRawSpeakers) const
{
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    if (!isCreated) return SoundResult::ERR_UNINITIALIZED;
    nowRate = rate;
    nowSpeakerMode = speakerMode;
    nowRawSpeakers = rawSpeakers;
    return SoundResult::OK;
}

SoundResult SoundSystem::SetAdvancedSettings(const CoreSettings&)
{
    return Failure();
}

SoundResult SoundSystem::SetAdvancedSettings(const StudioSettings&)
{
    return Failure();
}

SoundResult SoundSystem::SetOutput(SoundOutput output)
{
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    return output == SoundOutput::AUDIOTRACK ? SoundResult::ERR_OUTPUT_INIT : SoundResult::OK;  // no such device here
}

SoundResult SoundSystem::LoadPlugin(std::string_view, uint32_t& handle)
{
    return WithCore([&](Core&) {
        handle = ++plugins;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::Initialize(int, uint32_t studioFlags, uint32_t)
{
    const std::lock_guard lock(Core::mutex);
    if (const SoundResult failure = Core::TakeFailure("Initialize"); failure != SoundResult::OK) return failure;
    if (!isCreated) return SoundResult::ERR_INVALID_HANDLE;
    if (Core::current) return SoundResult::ERR_INITIALIZED;
    auto core = std::make_unique<Core>(rate);
    core->sink = nextSink ? std::move(nextSink) : SinkOfRun();
    try {
        if (core->sink) core->sink->Begin(rate, Core::Channels);
    } catch (const std::runtime_error& error) {
        Log::Write(LogType::Error, error.what(), "Sound");
        return SoundResult::ERR_OUTPUT_INIT;
    }
    Core::current = std::move(core);
    wantsPort = studioFlags & LIVEUPDATE;
    return SoundResult::OK;
}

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
    DeliverCallbacks();
    const std::lock_guard lock(Core::mutex);
    Core::current = nullptr;
    isCreated = false;
    return SoundResult::OK;
}

void SoundSystem::SetSink(std::unique_ptr<SoundSink> sink)
{
    const std::lock_guard lock(Core::mutex);
    if (!Core::current) {
        nextSink = std::move(sink);
        return;
    }
    Core::current->MixToNow();
    if (sink) sink->Begin(rate, Core::Channels);
    Core::current->sink = std::move(sink);
}

SoundResult SoundSystem::Update()
{
    if (wantsPort) return SoundResult::ERR_NET_SOCKET_ERROR;  // this device opens none
    bool isOwner = false;
    const SoundResult result = WithCore([&](Core& core) {
        core.banks.ForEach([&](uint64_t, BankState& bank) {
            if (bank.loading == LoadingState::LOADING) core.Publish(bank);
        });
        core.MixToNow();
        core.SettleStates();
        isOwner = core.owner == std::this_thread::get_id();
        return SoundResult::OK;
    });
    if (isOwner) DeliverCallbacks();
    return result;
}

SoundResult SoundSystem::LoadBankFile(std::string_view path, bool nonBlocking, Bank& bank)
{
    bank = {};
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    try {
        const std::string file(path);
        std::optional<std::string> bytes = ReadWholeFile(file);
        if (!bytes) return SoundResult::ERR_FILE_NOTFOUND;
        return LoadBank(std::move(*bytes), std::filesystem::path(file).parent_path().string(), nonBlocking, bank);
    } catch (const std::system_error&) {
        return SoundResult::ERR_FILE_NOTFOUND;
    }
}

SoundResult SoundSystem::LoadBankMemory(std::span<const std::byte> bytes, bool nonBlocking, Bank& bank)
{
    bank = {};
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    return LoadBank({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, {}, nonBlocking, bank);
}

/// The content is read at once; until the next update a non-blocking load only looks unfinished.
SoundResult SoundSystem::LoadBank(std::string bytes, const std::string& folder, bool nonBlocking, Bank& bank)
{
    BankState state;
    try {
        state.content = BankContent::Read(*BundleFile::Parse(std::move(bytes), folder));
    } catch (const std::exception& error) {
        Log::Write(LogType::Warning, error.what(), "Sound");
        state.loading = LoadingState::ERROR;
    }
    return WithCore([&](Core& core) {
        SoundResult result = SoundResult::OK;
        core.banks.ForEach([&](uint64_t handle, BankState& other) {
            if (state.content && other.content && NoCase::Equal(other.content->name, state.content->name)) bank.raw = handle;
        });
        if (bank.HasHandle()) return SoundResult::ERR_EVENT_ALREADY_LOADED;

        if (!state.content && !nonBlocking) result = SoundResult::ERR_FORMAT;
        bank.raw = core.banks.Add(std::move(state));
        BankState& added = *core.Find(bank);
        if (!nonBlocking && added.content) core.Publish(added);
        return result;
    });
}

SoundResult Bank::Unload() const
{
    return Core::Change(*this, [&](Core& core, BankState& bank) {
        core.Withdraw(bank);
        core.banks.Remove(raw);
    });
}

SoundResult Bank::GetLoadingState(LoadingState& state) const
{
    state = LoadingState::UNLOADED;
    return Core::Read(*this, [&](Core&, BankState& bank) { state = bank.loading; });
}

SoundResult Bank::GetSampleLoadingState(LoadingState& state) const
{
    return GetLoadingState(state);  // samples come with the bank
}

bool Bank::IsValid() const
{
    return Core::Exists(*this);
}

SoundResult SoundSystem::ParseId(std::string_view text, Guid& id)
{
    id = {};
    if (text.size() != 38 || text.front() != '{' || text.back() != '}') return SoundResult::ERR_INVALID_PARAM;
    size_t digits = 0;
    for (const char c : text.substr(1, 36)) {
        if (c == '-') continue;
        const char lower = NoCase::Lower(c);
        const int value = lower >= '0' && lower <= '9' ? lower - '0' : lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
        if (value < 0 || digits == 32) return SoundResult::ERR_INVALID_PARAM;
        id.bytes[digits / 2] = static_cast<uint8_t>(id.bytes[digits / 2] << 4 | value);
        ++digits;
    }
    return digits == 32 ? SoundResult::OK : SoundResult::ERR_INVALID_PARAM;
}

SoundResult SoundSystem::LookupId(std::string_view path, Guid& id)
{
    id = {};
    return WithCore([&](Core& core) {
        const Guid wanted = BankContent::PathId(path);
        const bool isKnown = core.banks.Any([&](const BankState& bank) {
            return bank.loading == LoadingState::LOADED &&
                   std::binary_search(bank.content->pathIds.begin(), bank.content->pathIds.end(), wanted);
        });
        if (!isKnown) return SoundResult::ERR_EVENT_NOTFOUND;
        id = wanted;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetEventById(const Guid& id, EventDescription& event)
{
    event = {};
    return WithCore([&](Core& core) {
        const auto found = core.eventsById.lower_bound(id);
        if (found == core.eventsById.end() || found->first != id) return SoundResult::ERR_EVENT_NOTFOUND;
        event.raw = found->second;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetBus(std::string_view path, Bus& bus)
{
    bus = {};
    return WithCore([&](Core& core) {
        const auto found = std::find_if(core.nodes.begin(), core.nodes.end(),
                                        [&](const MixNode& node) { return node.bus && NoCase::Equal(node.path, path); });
        if (found == core.nodes.end()) return SoundResult::ERR_EVENT_NOTFOUND;
        bus.raw = found->bus;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetVca(std::string_view path, Vca& vca)
{
    vca = {};
    return WithCore([&](Core& core) {
        core.banks.ForEach([&](uint64_t handle, BankState& bank) {
            if (bank.loading != LoadingState::LOADED) return;
            const std::vector<std::string>& all = bank.content->vcas;
            if (std::any_of(all.begin(), all.end(), [&](const std::string& known) { return NoCase::Equal(known, path); }))
                vca.raw = handle;
        });
        return vca.HasHandle() ? SoundResult::OK : SoundResult::ERR_EVENT_NOTFOUND;
    });
}

SoundResult SoundSystem::GetMasterChannelGroup(ChannelGroup& group)
{
    group = {};
    return WithCore([&](Core& core) {
        group.raw = core.nodes[0].group;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::SetNumListeners(int count)
{
    if (count < 1 || count > MostListeners) return SoundResult::ERR_INVALID_PARAM;
    return WithCore([&](Core& core) {
        core.MixToNow();
        core.listenerCount = count;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::SetListenerAttributes(int listener, const Attributes3D& attributes)
{
    if (listener < 0 || listener >= MostListeners) return SoundResult::ERR_INVALID_PARAM;
    return WithCore([&](Core& core) {
        core.MixToNow();
        core.listeners[listener] = attributes;
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetListenerAttributes(int listener, Attributes3D& attributes)
{
    if (listener < 0 || listener >= MostListeners) return SoundResult::ERR_INVALID_PARAM;
    return WithCore([&](Core& core) {
        attributes = core.listeners[listener];
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::CreateSound(std::string_view path, uint32_t mode, Sound& sound)
{
    sound = {};
    if (const SoundResult failure = Failure(); failure != SoundResult::OK) return failure;
    SoundState state{nullptr, mode};
    try {
        const std::optional<std::string> bytes = ReadWholeFile(std::string(path));
        if (!bytes) return SoundResult::ERR_FILE_NOTFOUND;
        state.data = SoundData::Decode(*bytes);
    } catch (const std::system_error&) {
        return SoundResult::ERR_FILE_NOTFOUND;
    }
    if (!state.data) return SoundResult::ERR_FORMAT;
    return WithCore([&](Core& core) {
        sound.raw = core.sounds.Add(std::move(state));
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::PlaySound(Sound sound, ChannelGroup group, bool paused, Channel& channel)
{
    channel = {};
    return WithCore([&](Core& core) {
        const SoundState* const state = core.Find(sound);
        const MixNode* const node = group.HasHandle() ? core.Find(group) : &core.nodes[0];
        if (!state || !node) return SoundResult::ERR_INVALID_HANDLE;
        core.MixToNow();
        ChannelState playing;
        playing.data = state->data;
        playing.sound = sound.raw;
        playing.node = core.NodeIndex(*node);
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
    if (!description.read) return SoundResult::ERR_INVALID_PARAM;
    return WithCore([&](Core& core) {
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
    return WithCore([&](Core& core) {
        DspState state;
        state.kind = DspState::Kind::Spectrum;
        state.spectrum = std::make_unique<SpectrumAnalyzer>();
        dsp.raw = core.dsps.Add(std::move(state));
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetBufferUsage(BufferUsage& usage)
{
    return WithCore([&](Core& core) {
        usage.commandQueue = {CommandCapacity, core.lastCommands, core.mostCommands};
        usage.handles = {HandleCapacity, static_cast<int>(core.instances.count()), static_cast<int>(core.mostHandles)};
        return SoundResult::OK;
    });
}

SoundResult SoundSystem::GetMemoryStats(int& now, int& peak, bool)
{
    now = Mathx::ToInt(static_cast<double>(SoundData::bytes));
    peak = Mathx::ToInt(static_cast<double>(SoundData::peakBytes));
    return SoundResult::OK;
}

}
