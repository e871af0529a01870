/*
 * Schedules the notes of a score and plays live notes. `PlayNote` makes and warms up each sound
 * ahead of time and queues it as a command; `Update` ends the notes whose length has passed, then
 * runs the commands that are due, which moves their notes into `playingNotes`. Live notes skip the
 * queue: `PlayOnlineNote` starts them at once, and `MainThreadUpdate` later carries out the
 * requests to stop them. `Reset` has to come before a score, as it gives each channel its play
 * modes.
 */
#include "audio/music/notes/normal_note_player.h"

#include "audio/music/mml/track_state.h"
#include "audio/runtime_utils.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"

namespace Draxen::Musician
{

namespace
{

/// A short note a whole tone away, which takes the beginning of the note's time.
struct LeadIn {
    int64_t lengthTicks;
    int steps;
    float volumeRatio;
};

// The first technique that fits wins. For a note of 4,000,000 ticks, a YiYin lead-in takes
// 1,000,000.
std::optional<LeadIn> LeadInOf(const Note& note, const MusicianSettings& settings)
{
    for (const auto& [tech, param] : note.Tech) {
        if (tech == YiYinAbove || tech == YiYinBelow)
            return LeadIn{note.LengthTicks / 4, tech == YiYinAbove ? 2 : -2, settings.YI_YIN_TECH_VOL_RATIO};
        // The note must be longer than the fixed lead-in, or nothing would be left for the main
        // note. A shorter one is played without it.
        if ((tech == DaYinAbove || tech == DaYinBelow) && note.LengthTicks > settings.DA_YIN_TECH_LEN_OFFSET)
            return LeadIn{settings.DA_YIN_TECH_LEN_OFFSET, tech == DaYinAbove ? 2 : -2, settings.DA_YIN_TECH_VOL_RATIO};
    }
    return std::nullopt;
}

/// After a pause of the game, all its notes are due at once. Those that are over stay silent, but a short note may begin and end
/// between two updates.
bool IsOver(int64_t endTicks)
{
    return endTicks < Clock::Now() - Clock::TicksPerSecond / 5;
}

}

void NormalNotePlayer::Reset(int channelCount)
{
    // `Stop` is virtual, so a derived player also lets go of what it holds before the channels
    // change.
    Stop();
    channelModes.assign(channelCount, {});
}

void NormalNotePlayer::Stop()
{
    for (const InstrumentNote& note : playingNotes) note.Stop();
    for (const auto& [id, note] : onlineNotes) note.Stop();
    // Volume changes share the event of their note, so only the commands that own a note to be
    // started discard it.
    for (const NotePlayerCmd& command : commands) {
        if (const auto* const prepared = std::get_if<PlayNormalNoteCmd>(&command.action)) prepared->note.Discard();
    }
    playingNotes.clear();
    onlineNotes.clear();
    commands.clear();
    playedNotes.clear();
}

void NormalNotePlayer::SetVol(float volume)
{
    for (const InstrumentNote& note : playingNotes) note.SetVolume(volume);
    for (const auto& [id, note] : onlineNotes) note.SetVolume(volume);
}

std::optional<InstrumentNote> NormalNotePlayer::CreateNoteInst(const Note& note, int channel, int64_t timeTicks)
{
    if (IsOver(timeTicks + note.LengthTicks)) return std::nullopt;
    // A channel outside the score, such as that of live notes, gets the default modes.
    auto sound =
        InstrumentNote::CreateInst(note, performer, channel, HasChannel(channel) ? channelModes[channel] : ChannelModes());
    if (!sound) return sound;
    sound->startTime = timeTicks;
    if (performer.isBindToEntity) followers.push_back(sound->eventInst);
    return sound;
}

void NormalNotePlayer::PlayNote(Note& note, int channel, int64_t timeTicks)
{
    // This may turn `note` into its lead-in, so all that follows works with the changed note.
    SplitOffLeadIn(note, channel, timeTicks);
    if (const auto sound = CreateNoteInst(note, channel, timeTicks)) {
        QueueVolumeChanges(*sound, note);
        QueueNote(*sound);
    } else if (!IsOver(timeTicks + note.LengthTicks)) {
        return;  // the instrument has no sound for it
    }
    // A note that came too late is silent but still gets here, to be reported to the scripts.
    if (note.CodeLen == 0 || note.HasChord) return;
    const auto seconds = static_cast<float>(MusicianLib::GetSecFromTicks(note.LengthTicks));
    playedNotes.push_back({note.ChordSize, channel, note.CodeIndex, seconds, timeTicks});
}

/// Queues the main note, and makes `note` its lead-in.
void NormalNotePlayer::SplitOffLeadIn(Note& note, int channel, int64_t timeTicks)
{
    if (!performer.instrument || !performer.instrument->hasLeadIns) return;
    const std::optional<LeadIn> leadIn = LeadInOf(note, *performer.settings);
    if (!leadIn) return;
    // The main note has to be made while `note` still has its own pitch and volume. With
    // YiYinAbove, a note of 4,000,000 ticks at time 0 becomes a lead-in of 1,000,000 at 0, two
    // steps higher, and a main note of 3,000,000 at 1,000,000.
    note.LengthTicks -= leadIn->lengthTicks;
    if (const auto main = CreateNoteInst(note, channel, timeTicks + leadIn->lengthTicks)) QueueNote(*main);
    note.LengthTicks = leadIn->lengthTicks;
    note.StepOffset(leadIn->steps);
    note.Volume *= leadIn->volumeRatio;
}

void NormalNotePlayer::QueueVolumeChanges(const InstrumentNote& sound, const Note& note)
{
    const std::vector<Note::Part>& parts = note.combinedNotes;
    int64_t time = sound.startTime;
    // The sound was made with the volume of the note, so changes begin with the second part. Parts
    // of 100, 200 and 50 ticks can change it 100 and 300 ticks after the start.
    for (size_t i = 1; i < parts.size(); ++i) {
        time += parts[i - 1].LengthTicks;
        // A technique may have shortened the sound, and changes after its end are dropped.
        if (time > sound.GetEndTime()) return;
        if (parts[i].Volume != parts[i - 1].Volume) commands.push_back({time, ChangeVolumeCmd{sound, parts[i].Volume}});
    }
}

void NormalNotePlayer::QueueNote(InstrumentNote sound)
{
    sound.WarmUp();
    commands.push_back({sound.startTime, PlayNormalNoteCmd{std::move(sound)}});
}

void NormalNotePlayer::QueuePlayModeChange(int channel, int mode, bool isOn, int64_t timeTicks)
{
    commands.push_back({timeTicks, ChangePlayModeCmd{channel, mode, isOn}});
}

void NormalNotePlayer::Update(int64_t now)
{
    // Ended notes go before the commands. A sustain pedal that goes down in this update doesn't
    // catch them; one that goes up still does, and then lets them go at once.
    std::erase_if(playingNotes, [&](const InstrumentNote& note) {
        const bool hasEnded = note.GetEndTime() <= now;
        if (hasEnded) EndNote(note);
        return hasEnded;
    });
    // Due commands run in the order of their coming, not of their times. `Execute` must not queue
    // new ones, since that could invalidate this loop.
    for (NotePlayerCmd& command : commands) {
        if (command.executeTime <= now) std::visit([this](auto& action) { Execute(action); }, command.action);
    }
    // The same `now` as above makes sure that exactly the commands that ran are removed.
    std::erase_if(commands, [now](const NotePlayerCmd& command) { return command.executeTime <= now; });
    if (performer.settings->ENABLE_NOTE_CNT_CTRL) CheckNoteCntOverhead();
}

void NormalNotePlayer::EndNote(const InstrumentNote& note)
{
    note.Stop();
    // From here on the fading tail stays where the performer last was.
    std::erase(followers, note.eventInst);
}

void NormalNotePlayer::Execute(PlayNormalNoteCmd& command)
{
    if (IsOver(command.note.GetEndTime())) return command.note.Discard();
    command.note.Start();
    playingNotes.push_back(std::move(command.note));
}

void NormalNotePlayer::Execute(const ChangeVolumeCmd& command)
{
    command.note.SetVelocity(command.volume * MusicianLib::MML::MMLSettings::MAX_VOLUME, *performer.settings);
}

std::optional<PlayNoteActParam> NormalNotePlayer::TakePlayedNote(int64_t now)
{
    // With notes at 10, 20 and 30 and a `now` of 25, the first call returns the one at 20 and the
    // next the one at 10.
    const auto found = std::find_if(playedNotes.rbegin(), playedNotes.rend(), [now](const auto& p) { return p.actTime < now; });
    if (found == playedNotes.rend()) return std::nullopt;
    const PlayNoteActParam played = *found;
    // The base of a reverse iterator points one element further on, hence the `next`.
    playedNotes.erase(std::next(found).base());
    return played;
}

/// The more notes sound, the shorter their tails.
float NormalNotePlayer::OnlineRelease() const
{
    constexpr float Shortest = 0.5f;
    const auto count = static_cast<float>(OnlineNoteCount());
    const auto low = static_cast<float>(performer.settings->MAX_ONLINE_NOTE_THRESHOLD_MIN);
    const auto high = static_cast<float>(performer.settings->MAX_ONLINE_NOTE_THRESHOLD_MAX);
    // With thresholds of 4 and 12, 8 notes give (8 - 4) * 0.5 / 8 = 0.25. If both thresholds are
    // equal, the first two cases cover every count, so nothing is divided by zero.
    return count <= low ? 0 : count >= high ? Shortest : (count - low) * Shortest / (high - low);
}

int NormalNotePlayer::PlayOnlineNote(const Note& note)
{
    // Notes that are still fading count too, so fast playing can't get round the limit.
    if (OnlineNoteCount() >= performer.settings->MAX_ONLINE_NOTE_CNT) return -1;
    std::optional<InstrumentNote> sound = CreateNoteInst(note, InstrumentNote::OnlineChannel, Clock::Now());
    if (!sound) return -1;
    sound->SetRelease(OnlineRelease());
    sound->Start();
    onlineNotes.emplace(nextOnlineNoteId, std::move(*sound));
    // Ids count upwards and aren't given out again, so a late request to stop can't hit a newer
    // note.
    return nextOnlineNoteId++;
}

void NormalNotePlayer::MainThreadUpdate(int64_t now, Transform* place)
{
    if (performer.isBindToEntity) FollowPerformer(place);
    StopRequestedNotes(now);
}

void NormalNotePlayer::FollowPerformer(Transform* place)
{
    std::erase_if(followers, [](const Audio::EventInst& event) { return event->HasEnded(); });
    if (!place) return;
    // Kept for the notes made later, which `CreateInst` places here.
    performer.position = place->position();
    for (const Audio::EventInst& event : followers) event->set3DAttributes(Audio::RuntimeUtils::To3DAttributes(*place));
}

void NormalNotePlayer::StopRequestedNotes(int64_t now)
{
    const MusicianSettings& settings = *performer.settings;
    std::erase_if(onlineNotes, [](const auto& note) { return note.second.eventInst->HasEnded(); });  // nobody has to stop these
    std::erase_if(onlineNoteToStop, [&](int id) {
        const auto found = onlineNotes.find(id);
        // The note has already ended by itself, so the request is dropped.
        if (found == onlineNotes.end()) return true;
        // Too young to be stopped: the request stays and is tried again at the next update.
        if (now - found->second.startTime <= settings.MIN_OL_NOTE_STOP_DELAY) return false;
        found->second.Stop();
        onlineNotes.erase(found);
        onlineNoteStoppingTime.push_back(now);
        return true;
    });
    // Stopped notes go on counting for this long, as their tails may still sound.
    const int64_t faded = now - settings.MAX_ONLINE_NOTE_FADE_DELAY * Clock::TicksPerSecond;
    std::erase_if(onlineNoteStoppingTime, [faded](int64_t stopped) { return stopped < faded; });
}

}
