#pragma once

#include "host/sound/sound_handles.h"

#include <cstddef>
#include <memory>
#include <string>

namespace host
{

class SoundSink;

/// Choices of a run, read when the sound system starts.
struct SoundOptions {
    static inline bool render = true;    // false: positions and states move, but all sound is silence
    static inline std::string wavFile;   // the mix is written there; nowhere when empty
    static inline bool isHeard = false;  // by the machine's sound device, if it has one
};

enum class SoundOutput : int { AUTODETECT, AUDIOTRACK };

/// One for each part of the system that has settings of its own. They are only recorded.
struct CoreSettings {
    int maxFADPCMCodecs = 0;
    uint32_t randomSeed = 0;
};
struct StudioSettings {
    int studioupdateperiod = 0;  // ms
};

struct BufferUsage {
    struct Part {
        int capacity = 0, current = 0, peak = 0;
    };
    Part commandQueue, handles;
};

/// Banks, events, buses and single sounds. They are mixed as the sound device asks for them, and without one up to the host's
/// clock at every call that changes something.
/// There is one at a time. The calls of one that isn't running answer `ERR_UNINITIALIZED`.
class SoundSystem
{
public:
    enum StudioFlags : uint32_t { LIVEUPDATE = 1, SYNCHRONOUS_UPDATE = 2, DEFERRED_CALLBACKS = 4 };
    static constexpr int SpectrumDsp = 29;
    static constexpr int MostListeners = 8;

    static SoundResult Create(SoundSystem*& system);
    bool IsValid() const;  // between `Create` and `Release`

    SoundResult SetSoftwareChannels(int count);
    SoundResult SetSoftwareFormat(int rate, int speakerMode, int rawSpeakers);
    SoundResult GetSoftwareFormat(int& rate, int& speakerMode, int& rawSpeakers) const;
    SoundResult SetAdvancedSettings(const CoreSettings& settings);
    SoundResult SetAdvancedSettings(const StudioSettings& settings);
    SoundResult SetOutput(SoundOutput output);
    SoundResult LoadPlugin(std::string_view path, uint32_t& handle);
    SoundResult Initialize(int virtualChannels, uint32_t studioFlags, uint32_t coreFlags);
    SoundResult Release();
    void SetSink(std::unique_ptr<SoundSink> sink);  // in place of the run's own

    /// Finishes the loading of banks, mixes, settles states, and calls back on the thread that started the system.
    SoundResult Update();
    SoundResult FlushCommands() { return IsRunning(); }
    SoundResult FlushSampleLoading() { return IsRunning(); }

    SoundResult LoadBankFile(std::string_view path, bool nonBlocking, Bank& bank);
    SoundResult LoadBankMemory(std::span<const std::byte> bytes, bool nonBlocking, Bank& bank);
    static SoundResult ParseId(std::string_view text, Guid& id);  // "{...}"
    SoundResult LookupId(std::string_view path, Guid& id);
    SoundResult GetEventById(const Guid& id, EventDescription& event);
    SoundResult GetBus(std::string_view path, Bus& bus);
    SoundResult GetVca(std::string_view path, Vca& vca);
    SoundResult GetMasterChannelGroup(ChannelGroup& group);

    SoundResult SetNumListeners(int count);
    SoundResult SetListenerAttributes(int listener, const Attributes3D& attributes);
    SoundResult GetListenerAttributes(int listener, Attributes3D& attributes);

    SoundResult CreateSound(std::string_view path, uint32_t mode, Sound& sound);
    SoundResult PlaySound(Sound sound, ChannelGroup group, bool paused, Channel& channel);
    SoundResult CreateDsp(const DspDescription& description, Dsp& dsp);
    SoundResult CreateDspByType(int type, Dsp& dsp);

    SoundResult GetBufferUsage(BufferUsage& usage);
    static SoundResult GetMemoryStats(int& now, int& peak, bool blocking);

    /// The next call of that name returns `result`, of any class of the sound system.
    static void FailNext(std::string_view call, SoundResult result);

private:
    SoundSystem() = default;

    SoundResult IsRunning() const;
    SoundResult LoadBank(std::string bytes, const std::string& folder, bool nonBlocking, Bank& bank);

    bool isCreated = false;
    bool wantsPort = false;  // to be changed by the authoring tool while it runs
    int rate = 48000, speakerMode = 2, rawSpeakers = 0;
    uint32_t plugins = 0;
    std::unique_ptr<SoundSink> nextSink;
};

}
