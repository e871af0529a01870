#pragma once

#include "audio/music/mml/mml_command.h"

#include <string_view>
#include <vector>

namespace MusicianLib::MML
{

/// Reads one track of a score in the music macro language. Text that fits no command is skipped; nothing is an error.
class MMLParser
{
public:
    static std::vector<MMLCommand> ParseMmlCode(std::string_view code);
    /// The same without a chord mark on the last note, so that the track doesn't end inside a chord.
    static std::vector<MMLCommand> ParseTrack(std::string_view code);
};

}
