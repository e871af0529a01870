/*
 * Turns one written note into a sound event with its parameters set, and steers that event until
 * it ends. `CreateInst` has `ChooseSound` pick a sample and an event path format, creates the
 * event, and then has `InitTech` set its length, release, pitch and velocity from the techniques
 * and play modes. The caller then starts it, at once or after a `WarmUp`, and ends it with `Stop`,
 * or with `Discard` if it was never let go.
 */
#include "audio/music/notes/instrument_note.h"

#include "audio/music/mml/track_state.h"
#include "audio/runtime_manager.h"
#include "audio/runtime_utils.h"
#include "core/game_log.h"

namespace Draxen::Musician
{

using MusicianLib::MML::Technique;
using Touch = Instrument::Touch;

namespace
{

constexpr std::string_view DEFAULT_EVENT_PATH_FORMAT = "{0}_{1:D2}";
constexpr float FullVolume = MusicianLib::MML::MMLSettings::MAX_VOLUME;

/// From b and from f sharp, the next note of the five-tone scale is three semitones up; from the others two.
bool IsBeforeGap(const Pitch& pitch)
{
    return pitch.Type == 'b' || (pitch.Type == 'f' && pitch.Sharp);
}

struct SoundChoice {
    Pitch pitch;  // after bends
    int sample;
    std::string_view format = DEFAULT_EVENT_PATH_FORMAT;
    bool needTechRes = false;
};

// Applies the techniques in their written order. A bend therefore moves the pitch and the sample
// before later techniques test them. None means that the note, or the note it bends to, lies
// outside the sample map.
std::optional<SoundChoice> ChooseSound(const Note& note, const Performer& performer, ChannelModes modes)
{
    const Instrument& instrument = *performer.instrument;
    const std::optional<int> plain = performer.SampleOf(note);
    if (!plain) return std::nullopt;

    SoundChoice choice{note, *plain};
    for (const Technique& tech : note.Tech) {
        if (tech.type == ZitherBend && instrument.touch == Touch::Zither) {
            // The sample has to be looked up again after the bend: a goes up two semitones to b,
            // and b goes up three to d.
            choice.pitch.StepOffset(IsBeforeGap(choice.pitch) ? 3 : 2);
            const std::optional<int> bent = performer.SampleOf(choice.pitch);
            if (!bent) return std::nullopt;
            choice.sample = *bent;
        }
        const auto sound = std::ranges::find(instrument.sounds, tech.type, &TechSound::tech);
        // A technique without a sound here, or below its lowest sample, leaves the format as it
        // was, so the choice of an earlier technique stays.
        if (sound == instrument.sounds.end() || choice.sample < sound->lowestSample) continue;
        choice.format = !sound->formatBeforeGap.empty() && IsBeforeGap(choice.pitch) ? sound->formatBeforeGap : sound->format;
        choice.needTechRes |= sound->needsPack;
    }
    if (modes.hardBow && !instrument.hardBowFormat.empty()) {
        choice.format = instrument.hardBowFormat;
        choice.needTechRes = true;
    }
    // Only the format falls back. `needTechRes` stays set, so that `CreateInst` can still record
    // that the package was wanted.
    if (choice.needTechRes && !performer.settings->TECH_RES_IS_VALID) choice.format = DEFAULT_EVENT_PATH_FORMAT;
    return choice;
}

}

std::optional<InstrumentNote> InstrumentNote::CreateInst(const Note& note, Performer& performer, int channel, ChannelModes modes)
{
    // The playable area is tested with the written pitch, before any bend.
    if (!performer.instrument || !performer.NoteIsAvalid(note)) return std::nullopt;
    const std::optional<SoundChoice> sound = ChooseSound(note, performer, modes);
    if (!sound) return std::nullopt;

    InstrumentNote made;
    const std::string path = Format(sound->format, performer.instruEventPath, sound->sample);
    made.eventInst = Audio::RuntimeManager::DoCreateLocalInstProxyFromSubThread(path);
    if (!made.eventInst) return std::nullopt;
    made.channel = channel;
    made.lenTick = note.LengthTicks;
    // This has to come before `InitTech`, where Dun replaces it with 0.75. Live notes get their
    // release from `PlayOnlineNote`.
    if (channel != OnlineChannel) made.SetRelease(0.5f);
    made.InitTech(note, sound->pitch, performer, modes);
    made.eventInst->set3DAttributes(Audio::RuntimeUtils::To3DAttributes(performer.position));
    made.SetVolume(performer.volume);
    performer.needTechRes |= sound->needTechRes;
    return made;
}

void InstrumentNote::InitTech(const Note& note, const Pitch& pitch, const Performer& performer, ChannelModes modes)
{
    constexpr int SHORT_FADE_IN_NOTE_VOL_MODIFY = 2;
    constexpr int64_t ShortNote = 6'000'000;  // ticks
    const MusicianSettings& settings = *performer.settings;
    const Touch touch = performer.instrument->touch;

    float raise = 0;  // of the volume
    for (const Technique& tech : note.Tech) {
        // On sustained instruments the raises add up, so an accent together with Dun gets both
        // offsets. Elsewhere the accent sets the raise, so two accents count once.
        if (tech.type == Accent) raise = (touch == Touch::Sustained ? raise : 0) + static_cast<float>(settings.HEAVY_TECH_OFFSET);
        // Both halvings start from the score's length, so Staccato and Dun together still halve it
        // once: 8,000,000 ticks become 4,000,000.
        if (tech.type == Staccato && performer.instrument->hasStaccato) lenTick = note.LengthTicks / 2;
        if (tech.type == Dun && touch == Touch::Sustained) {
            lenTick = note.LengthTicks / 2;
            SetRelease(0.75f);
            raise += MusicianSettings::DUN_TECH_VOL_OFFSET;
        }
        if (touch == Touch::Zither) InitZitherTech(tech.type, pitch, note.CodeLen);
    }
    if (modes.soft && touch == Touch::Piano) eventInst->setParameterByName("pianotech1", 1);
    if (modes.soft && touch == Touch::Sustained) {
        eventInst->setParameterByName("Attack", 0.5f);
        // This tests the shortened length: a note of 10,000,000 ticks that Dun has halved counts
        // as short.
        if (lenTick < ShortNote) raise += SHORT_FADE_IN_NOTE_VOL_MODIFY;
    }
    SetVelocity(note.Volume * FullVolume + raise, settings);
}

void InstrumentNote::InitZitherTech(int tech, const Pitch& pitch, int codeLen) const
{
    constexpr int LongText = 8, UnitsPerSpeed = 4;
    if (tech == ZitherParameter)
        eventInst->setParameterByName("tech4", IsBeforeGap(pitch) ? 2 : 1);
    else if (tech == ZitherBend)
        eventInst->setParameterByName("tech5", pitch.Type == 'd' || pitch.Type == 'a' ? 2 : 1);
    else
        return;
    // The division drops the remainder: a `CodeLen` of 9 to 11 gives 2, and 12 gives 3. Up to 8
    // the pitch is left alone.
    if (codeLen > LongText) eventInst->setPitch(static_cast<float>(codeLen / UnitsPerSpeed));
}

/// The events' range leaves room for an accent on the loudest note.
void InstrumentNote::SetVelocity(float scoreVolume, const MusicianSettings& settings) const
{
    // The lower limit of 1 keeps the division below from dividing by zero. With an offset of 5 on
    // the scale of 15 the range is 20, so a plain 15 gives three quarters of the maximum and an
    // accented one all of it.
    const float range = std::max(static_cast<float>(settings.HEAVY_TECH_OFFSET) + FullVolume, 1.0f);
    eventInst->setParameterByName("Velo", scoreVolume / range * static_cast<float>(settings.MAX_VOLUME));
}

void InstrumentNote::SetRelease(float release) const
{
    eventInst->setParameterByName("Release", release);
}

void InstrumentNote::SetNoteTailLen(float seconds, float maxNoteTailLen, const MusicianSettings& settings) const
{
    // With a longest tail of 4 seconds and a wanted one of 1, the release is 0.75. A longest tail
    // of 0 means that none is known, and the release stays as it is.
    if (maxNoteTailLen > 0) SetRelease(1 - std::max(settings.FAST_FADE_MIN, std::min(maxNoteTailLen, seconds)) / maxNoteTailLen);
}

void InstrumentNote::WarmUp()
{
    eventInst->startMultiThread();
    eventInst->setPaused(true);
    // The event is shared between copies but this flag is not. `Start` must be called on this note
    // or on a copy made later, or the event would be started a second time.
    isWarmedUp = true;
}

void InstrumentNote::Start()
{
    if (isWarmedUp) {
        eventInst->setPaused(false);
    } else if (const SoundResult result = eventInst->startMultiThread();
               result != SoundResult::OK && result != SoundResult::ERR_PROXY_INST_NOT_EXIST) {
        // A proxy without an instance is passed over in silence. After any failure the event is
        // still released below.
        GameLog::Warn("MusicianPlayer.PlayNote play note event error: {0}", ResultName(result));
    }
    eventInst->release();
}

void InstrumentNote::Stop() const
{
    eventInst->stopMultiThread(StopMode::ALLOWFADEOUT);
}

void InstrumentNote::Discard() const
{
    // A warmed-up event is already running, though paused, so it has to be stopped as well as
    // released.
    eventInst->release();
    eventInst->stopMultiThread(StopMode::IMMEDIATE);
}

}
