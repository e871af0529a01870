/*
 * Carries the calls of the scripts to a performance that a worker may be advancing at the same
 * time. They reach it through Inst(), whose result keeps the lock until it is destroyed: a
 * temporary covers one statement, a named one its whole scope. News comes back by polling, as
 * MainThreadUpdate collects the end of the score and the due notes under the lock, and runs the
 * callbacks after releasing it. The mutex is not recursive, so a method that holds the lock must
 * not call another that takes it.
 */
#include "audio/music/musician_player.h"

#include "app/const/services.h"
#include "audio/audio_utils.h"
#include "core/game_log.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "script/lua_table.h"
#include "update/dz_manager.h"

namespace Draxen::Musician
{

MusicianPlayer::MusicianPlayer(int instrumentType, std::string_view eventPath, Vector3 position, bool isBindToEntity,
                               uint32_t entityId)
    : inst(std::make_shared<MusicianPlayerInst>(MusicianConfig::Inst().settings())), entityId(entityId)
{
    // No lock is needed in the constructor, since nobody else shares the performance yet. After
    // the Kill there is no note player, so Play does nothing and PlayOnlineNote returns -1.
    if (!inst->performer.settings->KindOf(instrumentType)) {
        GameLog::DevError("Create MusicianPlayer with illegal instrument type {0}", instrumentType);
        inst->Kill();
        return;
    }
    inst->SetInstrumentType(instrumentType);
    inst->performer.instruEventPath = eventPath;
    inst->performer.position = position;
    inst->performer.isBindToEntity = isBindToEntity;
}

MusicianPlayer::Locked MusicianPlayer::Inst() const
{
    const auto& settings = MusicianConfig::Inst().settings();  // before the lock: it may ask the scripts
    Locked locked{std::unique_lock(inst->lock), inst.get()};
    // Compares the pointers, so settings that were replaced reach the performance at its next call
    // from here. It is done under the lock because the worker reads them while advancing.
    if (inst->performer.settings != settings) inst->performer.settings = settings;
    return locked;
}

void MusicianPlayer::SetInstrumentProp(int count, const Held<LuaTable>& areas)
{
    // A count of 0 keeps the former areas and doesn't touch the table.
    if (count == 0) return;
    // An area takes two entries, so a table of 5 holds 2 areas, and a count of 3 throws.
    if (count < 0 || count > areas->Length() / 2) throw std::out_of_range(Format("the table doesn't hold {0} areas", count));
    const auto step = [&](int index) { return Mathx::RoundToInt((*areas)[index].As<float>()); };
    // The list is complete before Inst() takes the lock, so an exception while reading the table
    // leaves the former areas in place.
    std::vector<std::pair<int, int>> validArea;
    // The table counts from 1: area 0 comes from entries 1 and 2, area 1 from entries 3 and 4.
    for (int area = 0; area < count; ++area) validArea.emplace_back(step(2 * area + 1), step(2 * area + 2));
    Inst()->performer.validArea = std::move(validArea);
}

void MusicianPlayer::SetSkillInfo(int maxOctave, int minOctave, int maxTempo, int minTempo, int maxChannelCnt,
                                  float skillMistakeRate)
{
    // The parameters give the upper bound first but Skill holds the lower one first, so the order
    // changes here. A new skill affects mistakes from the next note on, but the analysis only at
    // the next load.
    Inst()->skill = {minOctave, maxOctave, minTempo, maxTempo, maxChannelCnt, skillMistakeRate};
}

bool MusicianPlayer::LoadMMLCode(std::string_view code)
{
    return LoadMMLCodeOnChannels(MusicianPlayerInst::SplitTracks(code));
}

bool MusicianPlayer::LoadMMLCodeOnChannels(std::span<const std::string_view> codes)
{
    MusicianConfig::RefreshTechResValid();
    const Locked performance = Inst();
    // The test and the load share one lock, so the worker can't advance the score while its tracks
    // are being replaced.
    if (performance->Playing()) return false;
    performance->LoadOnChannels(codes);
    return true;
}

std::optional<std::vector<MusicianLib::MML::FalseCodeSeg>> MusicianPlayer::GetErrorCode(int channel) const
{
    const Locked performance = Inst();
    if (channel < 0 || channel >= performance->trackCount()) return std::nullopt;
    return performance->track(channel).FalseCodeSegs();
}

float MusicianPlayer::RenewDuration()
{
    // The temporary lock ends with this statement. Were it held in a variable, duration() would
    // lock the same mutex twice on one thread.
    Inst()->CalculateDuration();
    return duration();
}

void MusicianPlayer::Play()
{
    Inst()->Play(Clock::Now());
}

float MusicianPlayer::playedTime() const
{
    return static_cast<float>(MusicianLib::GetSecFromTicks(std::max<int64_t>(Inst()->ElapsedTicks(), 0)));
}

int MusicianPlayer::PlayOnlineNote(int octave, std::string_view noteType, float vol, int tech, int techParm)
{
    // Bounds what a script may pass, so that arithmetic on steps can't overflow: at 12 steps to an
    // octave this is 1.2 million, far within an int.
    constexpr int BeyondEveryMap = 100'000;  // octaves
    const Locked performance = Inst();
    if (performance->muted || noteType.empty() || !performance->notePlayer()) return -1;
    Note note;
    note.Octave = std::clamp(octave, -BeyondEveryMap, BeyondEveryMap);
    // Only the first two characters count: "c#" and "c+" both give a sharp c, while "cb" gives a c
    // without the sharp.
    note.Type = noteType[0];
    note.Sharp = noteType.size() > 1 && (noteType[1] == '#' || noteType[1] == '+');
    note.Volume = vol;
    note.Tech[0] = {tech, techParm};
    return performance->notePlayer()->PlayOnlineNote(note);
}

void MusicianPlayer::StopOnlineNote(int noteId)
{
    if (const Locked performance = Inst(); performance->notePlayer()) performance->notePlayer()->StopOnlineNote(noteId);
}

std::optional<PlayNoteActParam> MusicianPlayer::TakePlayedNote(int64_t now)
{
    const Locked performance = Inst();
    // Locks for a single note, which lets MainThreadUpdate run the callback between two calls
    // without the lock. playNoteAction is tested anew each time, so a callback that clears it ends
    // the loop.
    return playNoteAction && performance->notePlayer() ? performance->notePlayer()->TakePlayedNote(now) : std::nullopt;
}

void MusicianPlayer::MainThreadUpdate()
{
    if (isKilled()) return;
    const int64_t now = Clock::Now();
    // The flag is cleared before the callback runs, not after, so that an end reached in the
    // meantime is reported by the next update instead of being lost.
    const bool hasEnded = std::exchange(Inst()->hasPlayedToEnd, false);
    if (hasEnded) Log::Guard(stopPlayAction);
    while (const std::optional<PlayNoteActParam> note = TakePlayedNote(now)) {
        Log::Guard([&] { playNoteAction(note->chordSize, note->channel, note->codeIndex, note->noteTime); });
    }

    bool lacksTechRes;
    {
        const Locked performance = Inst();
        // Tested again although isKilled() was false above, because one of the callbacks may have
        // killed the performance since.
        if (!performance->notePlayer()) return;
        const Performer& performer = performance->performer;
        // The entity is looked up here because the performance knows no scene objects and its own
        // update may run on the worker. Without a binding the place is null.
        Transform* const place = performer.isBindToEntity ? Audio::AudioUtils::PlaceOfEntity(entityId) : nullptr;
        performance->notePlayer()->MainThreadUpdate(now, place);
        lacksTechRes = performer.needTechRes && !performer.settings->TECH_RES_IS_VALID;
    }
    // Comes after the block so that the lock is free during the report. The exchange runs only
    // when resources are lacking, and lets each player report that once.
    if (lacksTechRes && !std::exchange(hasReportedTechRes, true))
        Update::DzManager::Instance().OnFuncResMissing(GameConst::FuncType::Musician);
}

// Scripts find the members by these strings, so a string must stay even if its C++ name changes. A
// property with nullptr for its setter can only be read.
void MusicianPlayer::Describe(TypeBuilder<MusicianPlayer>& t)
{
    using Self = const MusicianPlayer&;
    t.Name("Draxen.Musician.MusicianPlayer").Base<Shared>();
    t.Constructor<int, std::string_view, Vector3, bool, uint32_t>();
    t.Field<Access::Write>("playNoteAction", &MusicianPlayer::playNoteAction);
    t.Field<Access::Write>("stopPlayAction", &MusicianPlayer::stopPlayAction);
    t.Property("instrumentType", &MusicianPlayer::instrumentType, &MusicianPlayer::SetInstrumentType);
    t.Property("duration", &MusicianPlayer::duration, nullptr);
    t.Property("playedTime", &MusicianPlayer::playedTime, nullptr);
    t.Property("isPlaying", &MusicianPlayer::isPlaying, nullptr);
    t.Property("maxNoteStep", [](Self self) { return self.analysis().maxNoteStep; }, nullptr);
    t.Property("minNoteStep", [](Self self) { return self.analysis().minNoteStep; }, nullptr);
    t.Property("couldMistake", [](Self self) { return self.analysis().couldMistake(); }, nullptr);
    t.Property("couldMisOctave", [](Self self) { return self.analysis().couldMisOctave; }, nullptr);
    t.Property("couldMisTempo", [](Self self) { return self.analysis().couldMisTempo; }, nullptr);
    t.Property("couldMisChannelCnt", [](Self self) { return self.analysis().couldMisChannelCnt; }, nullptr);
    t.Method("LoadMMLCode", &MusicianPlayer::LoadMMLCode);
    t.Method("SetSkillInfo", &MusicianPlayer::SetSkillInfo);
    t.Method("SetInstrumentProp", &MusicianPlayer::SetInstrumentProp);
    t.Method("SetSoundSrc", &MusicianPlayer::SetSoundSrc);
    t.Method("SetResMapId", &MusicianPlayer::SetResMapId);
    t.Method("SetVolume", &MusicianPlayer::SetVolume);
    t.Method("Play", &MusicianPlayer::Play);
    t.Method("Stop", &MusicianPlayer::Stop);
    t.Method("Seek", &MusicianPlayer::Seek);
    t.Method("Mute", &MusicianPlayer::Mute);
    t.Method("Unmute", &MusicianPlayer::Unmute);
    t.Method("Kill", &MusicianPlayer::Kill);
    t.Method("PlayOnlineNote", &MusicianPlayer::PlayOnlineNote);
    t.Method("StopOnlineNote", &MusicianPlayer::StopOnlineNote);
}

static const Registered<MusicianPlayer> registered;

}
