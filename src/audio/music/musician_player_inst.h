#pragma once

#include "audio/music/mml/multi_track_mml_player.h"
#include "audio/music/notes/normal_note_player.h"

#include <mutex>
#include <random>

namespace Draxen::Musician
{

/// What a performer plays without fault. Of the notes beyond it, some are missed.
struct Skill {
    int minOctave = MusicianLib::ValidationSettings::MIN_OCTAVE, maxOctave = MusicianLib::ValidationSettings::MAX_OCTAVE;
    int minTempo = MusicianLib::ValidationSettings::MIN_TEMPO, maxTempo = MusicianLib::ValidationSettings::MAX_TEMPO;
    int maxChannelCnt = 10;
    float skillMistakeRate = 0;

    bool HasOctave(int octave) const { return octave >= minOctave && octave <= maxOctave; }
    bool HasTempo(int tempo) const { return tempo >= minTempo && tempo <= maxTempo; }
};

/// What loading has found in a score.
struct ScoreAnalysis {
    bool couldMistake() const { return couldMisOctave || couldMisTempo || couldMisChannelCnt; }

    bool couldMisOctave = false, couldMisTempo = false, couldMisChannelCnt = false;  // it goes beyond the skill
    int minNoteStep = 1000, maxNoteStep = 0;                                         // final steps
    int noteArea = 0;                                                                // a bit for each octave with a note
};

/// One performance: a score, its performer and the sound. It knows neither scripts nor scene objects, so that a worker may
/// advance it. Whoever shares it with one holds `lock` for every call.
class MusicianPlayerInst final : public MusicianLib::MML::MultiTrackMMLPlayer
{
public:
    explicit MusicianPlayerInst(std::shared_ptr<const MusicianSettings> settings);  // silent until it has an instrument
    ~MusicianPlayerInst() override { Kill(); }

    void SetInstrumentType(int instrumentType);
    void SetVolume(float volume);
    void Kill();
    bool isKilled() const { return isKilled_; }

    void Load(std::string_view text) override { LoadOnChannels(SplitTracks(text)); }
    void LoadOnChannels(std::span<const std::string_view> texts);
    const ScoreAnalysis& analysis() const { return analysis_; }
    float duration() const;  // seconds

    void Play(int64_t currentTimeTicks) override;
    void Stop() override;
    void CommonUpdate(int64_t currentTimeTicks) override;
    void SeekSeconds(float seconds);
    void playToEnd() override;

    NormalNotePlayer* notePlayer() const { return notePlayer_.get(); }  // null once it is killed

    std::mutex lock;
    Performer performer;
    Skill skill;
    bool hasPlayedToEnd = false;  // until the main thread has told the scripts

private:
    void PlayNote(Note& note, int channel, int64_t timeTicks) override;
    void OnPlayModeChanged(int channel, int mode, bool isOn, int64_t timeTicks) override;
    float GetStrengthRate(int level, MusicianLib::MML::VolStrength strength) const override;
    void LogError(const std::string& text) override;

    void Analyse(const Note& note, int tempo);
    int MistakeOffset(const Note& note, int channel);
    void SeekTo(int64_t currentTimeTicks, int64_t positionTicks);

    std::unique_ptr<NormalNotePlayer> notePlayer_;
    Instrument::Player notePlayerKind = Instrument::Player::Normal;
    ScoreAnalysis analysis_;
    std::minstd_rand random;
    bool isKilled_ = false, isSeeking = false;
};

}
