#pragma once

#include "audio/music/notes/instrument_note.h"

#include <variant>

namespace Draxen::Musician
{

/// What the scripts are told of a note or a chord that has begun.
struct PlayNoteActParam {
    int chordSize, channel, codeIndex;
    float noteTime;  // its length in seconds
    int64_t actTime;
};

/// Turns the notes of one performance into sound. A note of the score is prepared when it comes, let go at its time and stopped
/// at its end. Times are ticks of `Clock`. Its performance lets in one thread at a time.
class NormalNotePlayer
{
public:
    explicit NormalNotePlayer(Performer& performer) : performer(performer) {}
    virtual ~NormalNotePlayer() = default;

    virtual void Reset(int channelCount);  // before a score plays
    virtual void Stop();                   // also the live notes, and those that were prepared
    void SetVol(float volume);             // of the notes that sound

    void PlayNote(Note& note, int channel, int64_t timeTicks);
    virtual void OnPlayModeChanged(int channel, int mode, bool isOn, int64_t timeTicks) {}
    void Update(int64_t now);

    int PlayOnlineNote(const Note& note);  // returns its id, or -1
    void StopOnlineNote(int noteId) { onlineNoteToStop.push_back(noteId); }

    // On the main thread.
    void MainThreadUpdate(int64_t now, Transform* place);         // `place` is the performer's, or null
    std::optional<PlayNoteActParam> TakePlayedNote(int64_t now);  // the latest first

protected:
    virtual void EndNote(const InstrumentNote& note);  // its length has passed
    virtual void DoPlayModeChange(int channel, int mode, bool isOn) {}
    virtual void CheckNoteCntOverhead() {}

    void QueuePlayModeChange(int channel, int mode, bool isOn, int64_t timeTicks);
    bool HasChannel(int channel) const { return channel >= 0 && channel < std::ssize(channelModes); }

    Performer& performer;
    std::vector<ChannelModes> channelModes;
    std::vector<InstrumentNote> playingNotes;

private:
    struct PlayNormalNoteCmd {
        InstrumentNote note;
    };
    struct ChangeVolumeCmd {
        InstrumentNote note;
        float volume;
    };
    struct ChangePlayModeCmd {
        int channel, mode;
        bool isOn;
    };
    struct NotePlayerCmd {
        int64_t executeTime;
        std::variant<PlayNormalNoteCmd, ChangeVolumeCmd, ChangePlayModeCmd> action;
    };

    std::optional<InstrumentNote> CreateNoteInst(const Note& note, int channel, int64_t timeTicks);
    void SplitOffLeadIn(Note& note, int channel, int64_t timeTicks);
    void QueueVolumeChanges(const InstrumentNote& sound, const Note& note);
    void QueueNote(InstrumentNote sound);

    void Execute(PlayNormalNoteCmd& command);
    void Execute(const ChangeVolumeCmd& command);
    void Execute(const ChangePlayModeCmd& command) { DoPlayModeChange(command.channel, command.mode, command.isOn); }

    int OnlineNoteCount() const { return static_cast<int>(onlineNotes.size() + onlineNoteStoppingTime.size()); }
    float OnlineRelease() const;
    void StopRequestedNotes(int64_t now);
    void FollowPerformer(Transform* place);

    std::vector<NotePlayerCmd> commands;  // in the order of their coming
    std::vector<PlayNoteActParam> playedNotes;
    std::vector<Audio::EventInst> followers;  // notes that move with the performer

    int nextOnlineNoteId = 0;
    std::map<int, InstrumentNote> onlineNotes;
    std::vector<int> onlineNoteToStop;
    std::vector<int64_t> onlineNoteStoppingTime;  // of those that are fading out
};

}
