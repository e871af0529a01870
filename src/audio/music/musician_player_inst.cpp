/*
 * Joins a score to the sound of an instrument: the base class keeps the tracks and their time, and
 * the notes it hands to PlayNote may be shifted by a mistake before they go to the note player.
 * The note player exists from the first known instrument until Kill, and Play won't start without
 * it. Nothing here takes the lock; that is left to the caller.
 */
#include "audio/music/musician_player_inst.h"

#include "audio/music/notes/piano_note_player.h"
#include "audio/music/notes/violin_note_player.h"
#include "core/game_log.h"
#include "host/scene/time.h"

namespace Draxen::Musician
{

using MusicianLib::MML::MMLSettings;

static std::unique_ptr<NormalNotePlayer> MakeNotePlayer(Instrument::Player kind, Performer& performer)
{
    switch (kind) {
        case Instrument::Player::Piano: return std::make_unique<PianoNotePlayer>(performer);
        case Instrument::Player::Violin: return std::make_unique<ViolinNotePlayer>(performer);
        default: return std::make_unique<NormalNotePlayer>(performer);
    }
}

MusicianPlayerInst::MusicianPlayerInst(std::shared_ptr<const MusicianSettings> settings)
    : performer{std::move(settings)}, random(static_cast<uint32_t>(Clock::Now()))
{}

void MusicianPlayerInst::SetInstrumentType(int instrumentType)
{
    if (instrumentType == performer.instrumentType) return;
    if (Playing()) return GameLog::DevError("change instrumentType when playing");
    const std::optional<InstrumentKind> kind = performer.settings->KindOf(instrumentType);
    performer.instrumentType = instrumentType;
    performer.instrument = kind ? &Instrument::Of(*kind) : nullptr;
    // The note player is kept when the new instrument uses the same kind: from Guitar to Violin
    // only performer.instrument changes. An unknown type also ends here, with its number stored
    // and the instrument null.
    if (!kind || isKilled_ || (notePlayer_ && notePlayerKind == performer.instrument->player)) return;

    if (notePlayer_) notePlayer_->Stop();
    notePlayerKind = performer.instrument->player;
    notePlayer_ = MakeNotePlayer(notePlayerKind, performer);
}

void MusicianPlayerInst::SetVolume(float volume)
{
    // The comparison also turns NaN into 0; 1.5 becomes 1.
    performer.volume = volume > 0 ? std::min(volume, 1.0f) : 0;
    if (notePlayer_) notePlayer_->SetVol(performer.volume);
}

void MusicianPlayerInst::Kill()
{
    // Has to come while the note player is still there to be stopped. A second call, such as the
    // destructor's after a Kill, finds none and only stops the score again.
    Stop();
    notePlayer_ = nullptr;
    isKilled_ = true;
}

void MusicianPlayerInst::LoadOnChannels(std::span<const std::string_view> texts)
{
    // Analyse gathers into these fields during LoadTracks, so they must start afresh. If no note
    // is found, minNoteStep stays 1000 and maxNoteStep 0, the lowest above the highest.
    analysis_ = {};
    performer.needTechRes = false;
    const int channels =
        LoadTracks(texts, MMLSettings::MAX_CHANNEL, [this](const Note& note, int tempo) { Analyse(note, tempo); });
    analysis_.couldMisChannelCnt = channels > skill.maxChannelCnt;
}

void MusicianPlayerInst::Analyse(const Note& note, int tempo)
{
    analysis_.couldMisOctave |= !skill.HasOctave(note.Octave);
    analysis_.couldMisTempo |= !skill.HasTempo(tempo);
    // Octave 4 sets bit 4, which adds 16. An octave outside the limits sets no bit, but its step
    // still counts below.
    if (note.Octave >= MMLSettings::MIN_OCTAVE && note.Octave <= MMLSettings::MAX_OCTAVE) analysis_.noteArea |= 1 << note.Octave;
    const int step = performer.GetFinalStep(note);
    analysis_.minNoteStep = std::min(analysis_.minNoteStep, step);
    analysis_.maxNoteStep = std::max(analysis_.maxNoteStep, step);
}

void MusicianPlayerInst::LogError(const std::string& text)
{
    GameLog::DevError(text);
}

float MusicianPlayerInst::duration() const
{
    return static_cast<float>(MusicianLib::GetSecFromTicks(DurationTicks()));
}

void MusicianPlayerInst::Play(int64_t currentTimeTicks)
{
    if (Playing() || !notePlayer_) return;
    // The note player learns the number of tracks before the base class can send it a note.
    notePlayer_->Reset(trackCount());
    MultiTrackMMLPlayer::Play(currentTimeTicks);
}

void MusicianPlayerInst::Stop()
{
    MultiTrackMMLPlayer::Stop();
    if (notePlayer_) notePlayer_->Stop();
}

// Stop alone leaves the flag as it is, so stopPlayAction follows an end of the score but not a
// stop by hand.
void MusicianPlayerInst::playToEnd()
{
    Stop();
    hasPlayedToEnd = true;
}

/// The score runs ahead of the sound, so that each note is ready when its time comes.
void MusicianPlayerInst::CommonUpdate(int64_t currentTimeTicks)
{
    if (!notePlayer_) return;
    // More than a second behind the last update counts as set back: after 10 s, a clock at 8.5 s
    // moves the score's start to keep its position, while 9.5 s is let pass.
    const bool isClockSetBack = Playing() && currentTimeTicks < LastUpdateTicks() - Clock::TicksPerSecond;
    if (isClockSetBack) SeekTo(currentTimeTicks, ElapsedTicks());
    MultiTrackMMLPlayer::CommonUpdate(currentTimeTicks + (isSeeking ? 0 : performer.settings->WARM_UP_OFFSET));
    notePlayer_->Update(currentTimeTicks);
}

void MusicianPlayerInst::SeekSeconds(float seconds)
{
    // In a score of 90 seconds, 120 leads to 90 and -5 to 0. NaN fails the comparison and gives 0
    // too.
    const double position = seconds > 0 ? std::min(seconds, duration()) : 0;
    SeekTo(Clock::Now(), std::llround(position * Clock::TicksPerSecond));
}

void MusicianPlayerInst::SeekTo(int64_t currentTimeTicks, int64_t positionTicks)
{
    // An update made from within Seek must see this flag, or it would add the warm-up offset to
    // the position asked for.
    isSeeking = true;
    Seek(currentTimeTicks, positionTicks);
    isSeeking = false;
}

void MusicianPlayerInst::PlayNote(Note& note, int channel, int64_t timeTicks)
{
    note.StepOffset(MistakeOffset(note, channel));
    notePlayer_->PlayNote(note, channel, timeTicks);
}

int MusicianPlayerInst::MistakeOffset(const Note& note, int channel)
{
    // Channels count from 0: with a maxChannelCnt of 2, channels 0 and 1 are within the skill and
    // channel 2 is not. The tempo is the track's present one, so a score may pass in and out of
    // the skill.
    if (skill.HasOctave(note.Octave) && skill.HasTempo(track(channel).Tempo()) && channel < skill.maxChannelCnt) return 0;
    const int range = performer.settings->NOTE_MISTAKE_RANGE;
    // A range of 2 draws from -2 to 1, both included. A range of 0 would ask for a draw from 0 to
    // -1, which the distribution doesn't allow, hence the test.
    const bool misses = range > 0 && std::uniform_real_distribution<float>()(random) < skill.skillMistakeRate;
    return misses ? std::uniform_int_distribution(-range, range - 1)(random) : 0;
}

void MusicianPlayerInst::OnPlayModeChanged(int channel, int mode, bool isOn, int64_t timeTicks)
{
    notePlayer_->OnPlayModeChanged(channel, mode, isOn, timeTicks);
}

/// A score may name a level that has no rates: that one has no accents.
float MusicianPlayerInst::GetStrengthRate(int level, MusicianLib::MML::VolStrength strength) const
{
    const auto& levels = performer.settings->BEAT_STRENGTH;
    const auto rates = levels.find(level);
    // The enum's values serve as indices, so their order must match that of the rates in the
    // settings.
    return rates == levels.end() ? 1 : rates->second[static_cast<size_t>(strength)];
}

}
