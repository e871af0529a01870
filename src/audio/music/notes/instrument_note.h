#pragma once

#include "audio/event_instance_proxy.h"
#include "audio/music/notes/performer.h"

namespace Draxen::Musician
{

/// The play modes of one track that its notes are made with.
struct ChannelModes {
    bool soft = false;  // the piano's soft pedal; a soft attack elsewhere
    bool hardBow = false;
};

/// One sounding note: the event that its pitch and techniques choose, with its parameters. Copies share the event.
class InstrumentNote
{
public:
    static constexpr int OnlineChannel = -1;

    /// None for a note that the instrument has no sound for. It may be called on any thread.
    static std::optional<InstrumentNote> CreateInst(const Note& note, Performer& performer, int channel, ChannelModes modes);

    void WarmUp();  // starts it paused, so that `Start` has little left to do
    void Start();   // its event goes by itself once it has stopped
    void Stop() const;
    void Discard() const;  // one that never sounded

    void SetVolume(float volume) const { eventInst->setVolume(volume); }
    void SetVelocity(float scoreVolume, const MusicianSettings& settings) const;  // on the score's scale of 15
    void SetRelease(float release) const;                                         // 0 keeps the whole tail, 1 cuts it
    void SetNoteTailLen(float seconds, float maxNoteTailLen, const MusicianSettings& settings) const;

    int64_t GetEndTime() const { return startTime + lenTick; }

    Audio::EventInst eventInst;
    int channel = OnlineChannel;
    int64_t startTime = 0, lenTick = 0;  // the length may be less than the score's

private:
    void InitTech(const Note& note, const Pitch& pitch, const Performer& performer, ChannelModes modes);
    void InitZitherTech(int tech, const Pitch& pitch, int codeLen) const;

    bool isWarmedUp = false;
};

}
