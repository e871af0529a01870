#include "audio/music/mml/mml_parser.h"

#include "host/object/utf16.h"

#include <algorithm>
#include <cstdint>
#include <string>

namespace MusicianLib::MML
{

namespace
{

/// A place in a text that ends with a zero. It never goes back: a character that breaks a command may begin the next.
class Reader
{
public:
    explicit Reader(const char* text) : at(text) {}

    /// Takes one character and what belongs to it. False when that is no command, or not a whole one.
    bool Read(MMLCommand& command);

    const char* at;

private:
    using Number = MMLCommand::Number;

    bool Take(char wanted) { return *at == wanted && ++at; }
    int ReadNumber(int mostDigits);  // wraps at 32 bits
    bool ReadDigits(Number& number, int least, int most);
    void ReadDots(MMLCommand& command);
    bool ReadNoteMarks(MMLCommand& command);
    void ReadTechnique(Technique& technique);
};

int Reader::ReadNumber(int mostDigits)
{
    uint32_t number = 0;
    for (; mostDigits > 0 && *at >= '0' && *at <= '9'; --mostDigits) number = number * 10 + static_cast<uint32_t>(*at++ - '0');
    return static_cast<int>(number);
}

/// Without a digit the number stays as it was.
bool Reader::ReadDigits(Number& number, int least, int most)
{
    const char* const start = at;
    const int value = ReadNumber(most);
    if (at != start) number = static_cast<Number>(value);
    return at - start >= least;
}

void Reader::ReadDots(MMLCommand& command)
{
    constexpr int Most = 100;  // more add nothing to a length
    while (Take('.')) command.dots += command.dots < Most;
}

void Reader::ReadTechnique(Technique& technique)
{
    if (!Take('*')) return;
    technique.type = ReadNumber(INT32_MAX);
    if (technique.type == 0) technique.type = 1;
    if (Take('^')) technique.param = ReadNumber(INT32_MAX);
}

/// What follows the pitch of a note: "/3", dots, two techniques and ":".
bool Reader::ReadNoteMarks(MMLCommand& command)
{
    command.isTriplet = Take('/');
    if (command.isTriplet && !Take('3')) return false;
    ReadDots(command);
    for (Technique& technique : command.techniques) ReadTechnique(technique);
    command.hasChord = Take(':');
    return true;
}

bool Reader::Read(MMLCommand& command)
{
    const char first = *at++, letter = first >= 'A' && first <= 'Z' ? static_cast<char>(first - 'A' + 'a') : first;
    const auto is = [&command](MMLCommandType type) { return command.Type = type, true; };
    switch (letter) {
        case 'a':
        case 'b':
        case 'c':
        case 'd':
        case 'e':
        case 'f':
        case 'g':
            command.Type = MMLCommandType::Note;
            command.letter = letter;
            if (*at == '#' || *at == '+' || *at == '-') command.mark = *at++;
            ReadDigits(command.value, 0, 2);
            return ReadNoteMarks(command);
        case 'n': return is(MMLCommandType::NoteNumber) && ReadDigits(command.number, 1, 2) && ReadNoteMarks(command);
        case 'r':
            command.Type = MMLCommandType::Rest;
            ReadDigits(command.value, 0, 2);
            ReadDots(command);
            return true;
        case 'l':
            command.Type = MMLCommandType::Length;
            if (!ReadDigits(command.value, 1, 2)) return false;
            ReadDots(command);
            return true;
        case 't': return is(MMLCommandType::Tempo) && ReadDigits(command.number, 1, 3);
        case 'v': return is(MMLCommandType::Volume) && ReadDigits(command.number, 1, 3);
        case 'o': return is(MMLCommandType::Octave) && ReadDigits(command.number, 1, 1);
        case '<': return is(MMLCommandType::OctaveDown);
        case '>': return is(MMLCommandType::OctaveUp);
        case '&': return is(MMLCommandType::Tie);
        case '|': return is(MMLCommandType::SectionLine);
        case '[': return is(MMLCommandType::PlayMode) && ReadDigits(command.number, 1, 2) && Take(']');
        case 'm':
            command.Type = MMLCommandType::BeatTime;
            if (!ReadDigits(command.number, 1, 1) || !ReadDigits(command.beatsPerBar, 1, 1)) return false;
            Take('^');
            return ReadDigits(command.beatLevel, 0, 1);
        default: return false;
    }
}

/// Commands are ASCII; any other character only takes its room, which counts 16-bit units.
std::string OneCharPerUnit(std::string_view code)
{
    uint8_t bits = 0;
    for (const char c : code) bits |= static_cast<uint8_t>(c);
    if (bits < 0x80) return std::string(code);
    std::string narrow;
    for (const char16_t unit : host::ToUtf16(code)) narrow += unit < 0x80 ? static_cast<char>(unit) : ' ';
    return narrow;
}

}

std::vector<MMLCommand> MMLParser::ParseMmlCode(std::string_view code)
{
    const std::string text = OneCharPerUnit(code);
    const char* const begin = text.c_str();
    std::vector<MMLCommand> commands;
    commands.reserve(text.size() / 2);  // most have two characters or more
    for (Reader reader(begin); reader.at < begin + text.size();) {
        MMLCommand& command = commands.emplace_back();
        command.StartIndex = static_cast<int>(reader.at - begin);
        const bool isWhole = reader.Read(command);
        command.Length = static_cast<int>(reader.at - begin) - command.StartIndex;
        if (!isWhole) commands.pop_back();
    }
    return commands;
}

std::vector<MMLCommand> MMLParser::ParseTrack(std::string_view code)
{
    std::vector<MMLCommand> commands = ParseMmlCode(code);
    const auto last = std::find_if(commands.rbegin(), commands.rend(), [](const MMLCommand& c) { return c.IsNote(); });
    if (last != commands.rend()) last->hasChord = 0;
    return commands;
}

}
