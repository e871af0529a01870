#pragma once

#include "audio/music/mml/mml_command.h"
#include "core/names.h"
#include "host/object/object.h"

#include <optional>
#include <string_view>
#include <vector>

namespace Draxen::Musician
{

/// A note or a bar line on the singer's time line. Times are ticks of 100 ns.
struct SingerNoteInfo : Shared {
    static constexpr int TYPE_NOTE = 1, TYPE_SECTIONLINE = 2;

    int type = TYPE_NOTE;
    int pitch = 0;  // semitones above the C of octave 0
    int64_t durationTick = 0;
    int64_t positionTick = 0;  // a bar line stands one tick before the note that follows it

    static void Describe(TypeBuilder<SingerNoteInfo>& t);
};

/// Turns the first track of a score into the melody that a singer is shown. A chord is its longest note; ties are ignored.
class MusicianSingerHelper
{
public:
    using Melody = std::vector<Held<SingerNoteInfo>>;

    void LoadMML(std::string_view mmlStr);
    std::vector<int> tempoSet() const;                  // in the order of their first use
    std::optional<Melody> ConvertToSingerInfo() const;  // none while nothing is loaded
    void Clear();
    void ReleaseMemory() { commands.reset(); }

private:
    std::optional<std::vector<MusicianLib::MML::MMLCommand>> commands;
};

}
