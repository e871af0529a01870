#pragma once

#include "audio/music/musician_player_inst.h"
#include "host/object/callback.h"
#include "host/object/object.h"
#include "script/names.h"

namespace Draxen::Musician
{

/// A performance as the scripts hold it: one score on one instrument, at a place or with an entity. It belongs to the main
/// thread. Its callbacks run outside every lock, and may do with it what they like.
class MusicianPlayer : public Shared
{
public:
    /// With an unknown instrument it is killed from the start.
    MusicianPlayer(int instrumentType, std::string_view eventPath, Vector3 position, bool isBindToEntity, uint32_t entityId);

    Callback<void(int chordSize, int channel, int codeIndex, float noteTime)> playNoteAction;
    Callback<void()> stopPlayAction;  // the score has played to its end

    // ---- the performer
    int instrumentType() const { return Inst()->performer.instrumentType; }
    void SetInstrumentType(int type) { Inst()->SetInstrumentType(type); }  // not while it plays
    void SetSoundSrc(std::string_view eventPath) { Inst()->performer.instruEventPath = eventPath; }
    void SetResMapId(int id) { Inst()->performer.resMapId = id; }
    void SetInstrumentProp(int count, const Held<LuaTable>& areas);  // pairs of the lowest and highest step that it can play
    void SetSkillInfo(int maxOctave, int minOctave, int maxTempo, int minTempo, int maxChannelCnt, float skillMistakeRate);
    void SetVolume(float volume) { Inst()->SetVolume(volume); }

    // ---- the score, of three tracks at most. Times are seconds.
    bool LoadMMLCode(std::string_view code);  // false while it plays
    bool LoadMMLCodeOnChannels(std::span<const std::string_view> codes);
    ScoreAnalysis analysis() const { return Inst()->analysis(); }
    std::optional<std::vector<MusicianLib::MML::FalseCodeSeg>> GetErrorCode(int channel) const;  // none without that track
    float duration() const { return Inst()->duration(); }
    float RenewDuration();
    void SetTempo(int tempo) { Inst()->SetTempo(tempo); }
    void SetBeatTime(int down, int up, int level) { Inst()->SetBeatTime(down, up, level); }

    void Play();
    void Stop() { Inst()->Stop(); }
    void Seek(float seconds) { Inst()->SeekSeconds(seconds); }  // and plays from there
    void playToEnd() { Inst()->playToEnd(); }
    void Mute() { Inst()->muted = true; }
    void Unmute() { Inst()->muted = false; }
    bool isPlaying() const { return Inst()->Playing(); }
    float playedTime() const;

    /// A note that is played live, such as "c#". Returns its id, or -1.
    int PlayOnlineNote(int octave, std::string_view noteType, float vol, int tech, int techParm);
    void StopOnlineNote(int noteId);  // once it has sounded for a moment

    void Kill() { Inst()->Kill(); }
    bool isKilled() const { return Inst()->isKilled(); }

    // ---- for the manager
    const std::shared_ptr<MusicianPlayerInst>& performance() const { return inst; }
    void MainThreadUpdate();

    static void Describe(TypeBuilder<MusicianPlayer>& t);

private:
    /// Holds the performance's lock for as long as it lives.
    struct Locked {
        std::unique_lock<std::mutex> lock;
        MusicianPlayerInst* inst;
        MusicianPlayerInst* operator->() const { return inst; }
    };
    Locked Inst() const;  // with the present settings

    std::optional<PlayNoteActParam> TakePlayedNote(int64_t now);

    const std::shared_ptr<MusicianPlayerInst> inst;
    const uint32_t entityId;
    bool hasReportedTechRes = false;
};

}
