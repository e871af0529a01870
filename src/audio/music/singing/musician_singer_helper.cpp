/*
 * Turns the first track of a score into timed notes and bar lines. LoadMML parses the text and
 * keeps the commands; tempoSet and ConvertToSingerInfo only read them, so they can be called
 * repeatedly and in either order. The conversion walks the commands once, with a TrackState for
 * the settings in force and a running position in ticks.
 */
#include "audio/music/singing/musician_singer_helper.h"

#include "audio/music/mml/mml_parser.h"
#include "audio/music/mml/track_state.h"
#include "host/object/describe.h"

namespace Draxen::Musician
{

using namespace MusicianLib::MML;

void MusicianSingerHelper::LoadMML(std::string_view mmlStr)
{
    // Without a comma, find gives npos and substr takes the whole text.
    commands = MMLParser::ParseTrack(mmlStr.substr(0, mmlStr.find(',')));
}

void MusicianSingerHelper::Clear()
{
    // The list stays loaded but empty, so a conversion then gives an empty melody, whereas after
    // ReleaseMemory it gives none.
    if (commands) commands->clear();
}

std::vector<int> MusicianSingerHelper::tempoSet() const
{
    std::vector<int> tempos;
    if (!commands) return tempos;
    for (const MMLCommand& command : *commands) {
        if (command.Type == MMLCommandType::Tempo && std::ranges::find(tempos, command.number) == tempos.end())
            tempos.push_back(command.number);
    }
    // A loaded score without a tempo command reports the default of a fresh TrackState.
    if (tempos.empty()) tempos.push_back(TrackState().tempo);
    return tempos;
}

std::optional<MusicianSingerHelper::Melody> MusicianSingerHelper::ConvertToSingerInfo() const
{
    if (!commands) return std::nullopt;
    Melody melody;
    TrackState state;
    int64_t position = 0;
    Held<SingerNoteInfo> longest;  // of the open chord
    for (const MMLCommand& command : *commands) {
        state.Apply(command);
        if (command.Type == MMLCommandType::Tempo && command.number > 0) {
            state.spm = TrackState::SecondsPerMeasure(command.number);  // as written, also beyond what instruments play
        } else if (command.Type == MMLCommandType::SectionLine) {
            const Held<SingerNoteInfo>& line = melody.emplace_back(Make<SingerNoteInfo>());
            line->type = SingerNoteInfo::TYPE_SECTIONLINE;
            line->positionTick = position - 1;
        } else if (command.Type == MMLCommandType::Rest) {
            position += state.LengthOf(command).ToTimeTicks(state.spm);
        } else if (command.IsNote()) {
            const int64_t duration = state.LengthOf(command).ToTimeTicks(state.spm);
            // Strictly longer, so the first of equally long notes keeps its pitch: of 300, 500 and
            // 500 ticks the second is taken, and the position moves on by 500.
            if (!longest || duration > longest->durationTick) {
                longest = Make<SingerNoteInfo>();
                longest->pitch = state.PitchOf(command).GetStep();
                longest->durationTick = duration;
            }
            if (command.hasChord) continue;
            longest->positionTick = std::exchange(position, position + longest->durationTick);
            // The test of longest at the next note relies on this move leaving it empty.
            melody.push_back(std::move(longest));
        }
    }
    return melody;
}

void SingerNoteInfo::Describe(TypeBuilder<SingerNoteInfo>& t)
{
    t.Name("Draxen.Musician.SingerNoteInfo").Base<Shared>();
    t.Constructor<>();
    t.Constant("TYPE_NOTE", TYPE_NOTE);
    t.Constant("TYPE_SECTIONLINE", TYPE_SECTIONLINE);
    t.Field("type", &SingerNoteInfo::type);
    t.Field("pitch", &SingerNoteInfo::pitch);
    t.Field("durationTick", &SingerNoteInfo::durationTick);
    t.Field("positionTick", &SingerNoteInfo::positionTick);
}

static const Registered<SingerNoteInfo> registered;

}
