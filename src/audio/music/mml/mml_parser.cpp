#include "audio/music/mml/mml_parser.h"

#include "host/object/utf16.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>

namespace MusicianLib::MML
{

namespace
{

/// What a character begins.
constexpr auto TypeByFirst = [] {
    std::array<MMLCommandType, 256> all;
    all.fill(MMLCommandType::Unknown);
    const auto set = [&all](std::string_view characters, MMLCommandType type) {
        for (const char c : characters) all[static_cast<uint8_t>(c)] = type;
    };
    set("tT", MMLCommandType::Tempo);
    set("lL", MMLCommandType::Length);
    set("vV", MMLCommandType::Volume);
    set("oO", MMLCommandType::Octave);
    set("<", MMLCommandType::OctaveDown);
    set(">", MMLCommandType::OctaveUp);
    set("abcdefgABCDEFG", MMLCommandType::Note);
    set("rR", MMLCommandType::Rest);
    set("nN", MMLCommandType::NoteNumber);
    set("&", MMLCommandType::Tie);
    set("mM", MMLCommandType::BeatTime);
    set("|", MMLCommandType::SectionLine);
    set("[", MMLCommandType::PlayMode);
    return all;
}();

/// A place in a text that ends with a zero. It never goes back: a character that breaks a command may begin the next.
class Reader
{
public:
    explicit Reader(const char* text) : at(text) {}

    /// Takes one character and what belongs to it. False when that is no command, or a broken one.
    bool Read(MMLCommand& command);

    const char* at;

private:
    using Number = MMLCommand::Number;

    bool Take(char wanted) { return *at == wanted && ++at; }
    int ReadNumber(int mostDigits);                        // wraps at 32 bits
    bool ReadDigits(Number& number, int least, int most);  // without a digit, the number stays as it was
    bool ReadDots(MMLCommand& command);
    bool ReadBeats(MMLCommand& command);
    bool ReadNoteMarks(MMLCommand& command);
    void ReadTechnique(Technique& technique);
};

int Reader::ReadNumber(int mostDigits)
{
    uint32_t number = 0;
    for (; mostDigits > 0 && *at >= '0' && *at <= '9'; --mostDigits) number = number * 10 + static_cast<uint32_t>(*at++ - '0');
    return static_cast<int>(number);
}

bool Reader::ReadDigits(Number& number, int least, int most)
{
    const char* const start = at;
    const int value = ReadNumber(most);
    if (at != start) number = static_cast<Number>(value);
    return at - start >= least;
}

/// Any number of them, also none.
bool Reader::ReadDots(MMLCommand& command)
{
    constexpr int Most = 100;  // more add nothing to a length
    while (Take('.')) command.dots += command.dots < Most;
    return true;
}

bool Reader::ReadBeats(MMLCommand& command)
{
    if (!ReadDigits(command.number, 1, 1) || !ReadDigits(command.beatsPerBar, 1, 1)) return false;
    Take('^');
    return ReadDigits(command.beatLevel, 0, 1);
}

void Reader::ReadTechnique(Technique& technique)
{
    if (!Take('*')) return;
    technique.type = ReadNumber(INT32_MAX);
    if (technique.type == 0) technique.type = 1;
    if (Take('^')) technique.param = ReadNumber(INT32_MAX);
}

/// What follows a note's pitch and value: "/3", dots, two techniques and ":".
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
    const char first = *at++;
    command.Type = TypeByFirst[static_cast<uint8_t>(first)];
    switch (command.Type) {
        case MMLCommandType::Tempo:
        case MMLCommandType::Volume: return ReadDigits(command.number, 1, 3);
        case MMLCommandType::Octave: return ReadDigits(command.number, 1, 1);
        case MMLCommandType::Length: return ReadDigits(command.value, 1, 2) && ReadDots(command);
        case MMLCommandType::Rest: return ReadDigits(command.value, 0, 2) && ReadDots(command);
        case MMLCommandType::Note:
            command.letter = static_cast<char>(first < 'a' ? first - 'A' + 'a' : first);
            if (*at == '#' || *at == '+' || *at == '-') command.mark = *at++;
            return ReadDigits(command.value, 0, 2) && ReadNoteMarks(command);
        case MMLCommandType::NoteNumber: return ReadDigits(command.number, 1, 2) && ReadNoteMarks(command);
        case MMLCommandType::BeatTime: return ReadBeats(command);
        case MMLCommandType::PlayMode: return ReadDigits(command.number, 1, 2) && Take(']');
        case MMLCommandType::Unknown: return false;
        default: return true;  // one character says it all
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
    if (last != commands.rend()) last->hasChord = false;
    return commands;
}

}
