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

using Cmd = MMLCommand;
using Field = Cmd::Number Cmd::*;

constexpr int MostDots = 100;  // more add nothing to a length

/// What may follow a command's first character.
struct Token {
    enum Kind : uint8_t { End, Number, Dots, Mark, Triplet, Tech, Symbol } kind = End;
    Field field = nullptr;  // takes what was read
    int8_t least = 0;       // digits of a number; 1 for a symbol that is required
    int8_t most = 0;        // digits
    char symbol = 0;
};

struct Syntax {
    std::string_view first;  // the characters that begin it
    MMLCommandType type;
    int required;  // tokens that must be there; those behind them may be missing
    Token tokens[8];
};

constexpr Token Digits(Field field, int8_t least, int8_t most)
{
    return {Token::Number, field, least, most};
}

constexpr Token dots{Token::Dots, &Cmd::dots}, mark{Token::Mark, &Cmd::mark}, triplet{Token::Triplet, &Cmd::isTriplet};
constexpr Token tech{Token::Tech}, chord{.kind = Token::Symbol, .field = &Cmd::hasChord, .symbol = ':'};
constexpr Token caret{.kind = Token::Symbol, .symbol = '^'}, bracket{.kind = Token::Symbol, .least = 1, .symbol = ']'};

constexpr Syntax Grammar[] = {
    {"tT", MMLCommandType::Tempo, 1, {Digits(&Cmd::number, 1, 3)}},
    {"lL", MMLCommandType::Length, 1, {Digits(&Cmd::value, 1, 2), dots}},
    {"vV", MMLCommandType::Volume, 1, {Digits(&Cmd::number, 1, 3)}},
    {"oO", MMLCommandType::Octave, 1, {Digits(&Cmd::number, 1, 1)}},
    {"&", MMLCommandType::Tie, 0},
    {"<", MMLCommandType::OctaveDown, 0},
    {">", MMLCommandType::OctaveUp, 0},
    {"|", MMLCommandType::SectionLine, 0},
    {"rR", MMLCommandType::Rest, 0, {Digits(&Cmd::value, 0, 2), dots}},
    {"mM",
     MMLCommandType::BeatTime,
     2,
     {Digits(&Cmd::number, 1, 1), Digits(&Cmd::beatsPerBar, 1, 1), caret, Digits(&Cmd::beatLevel, 0, 1)}},
    {"abcdefgABCDEFG", MMLCommandType::Note, 0, {mark, Digits(&Cmd::value, 0, 2), triplet, dots, tech, tech, chord}},
    {"nN", MMLCommandType::NoteNumber, 1, {Digits(&Cmd::number, 1, 2), triplet, dots, tech, tech, chord}},
    {"[", MMLCommandType::PlayMode, 2, {Digits(&Cmd::number, 1, 2), bracket}},
};

constexpr auto SyntaxByFirst = [] {
    std::array<const Syntax*, 256> all{};
    for (const Syntax& syntax : Grammar) {
        for (const char first : syntax.first) all[static_cast<uint8_t>(first)] = &syntax;
    }
    return all;
}();

/// Whether a command may go on with that character.
constexpr auto Continues = [] {
    std::array<bool, 256> all{};
    for (const char c : std::string_view("0123456789.#+-/*:^]")) all[static_cast<uint8_t>(c)] = true;
    return all;
}();

/// A place in a text that ends with a zero. It never goes back: a character that breaks a command may begin the next.
class Reader
{
public:
    explicit Reader(const char* text) : at(text) {}

    bool ReadTokens(const Syntax& syntax, MMLCommand& command);  // false drops the command

    const char* at;

private:
    bool Read(const Token& token, MMLCommand& command);
    bool Take(char wanted) { return *at == wanted && ++at; }
    int ReadNumber(int mostDigits);  // wraps at 32 bits
    void ReadTechnique(MMLCommand& command);
};

bool Reader::ReadTokens(const Syntax& syntax, MMLCommand& command)
{
    const Token* const mayBeMissing = syntax.tokens + syntax.required;
    for (const Token* token = syntax.tokens; token->kind != Token::End; ++token) {
        if (token >= mayBeMissing && !Continues[static_cast<uint8_t>(*at)]) return true;
        if (!Read(*token, command)) return false;
    }
    return true;
}

int Reader::ReadNumber(int mostDigits)
{
    uint32_t number = 0;
    for (; mostDigits > 0 && *at >= '0' && *at <= '9'; --mostDigits) number = number * 10 + static_cast<uint32_t>(*at++ - '0');
    return static_cast<int>(number);
}

void Reader::ReadTechnique(MMLCommand& command)
{
    Technique& technique = command.techniques[command.techniques[0].type == 0 ? 0 : 1];
    technique.type = ReadNumber(INT32_MAX);
    if (technique.type == 0) technique.type = 1;
    if (Take('^')) technique.param = ReadNumber(INT32_MAX);
}

bool Reader::Read(const Token& token, MMLCommand& command)
{
    switch (token.kind) {
        case Token::Number: {
            const char* const start = at;
            const int number = ReadNumber(token.most);
            if (at != start) command.*token.field = static_cast<Cmd::Number>(number);
            return at - start >= token.least;
        }
        case Token::Dots:
            while (Take('.')) command.*token.field += command.*token.field < MostDots;
            return true;
        case Token::Mark:
            if (*at == '#' || *at == '+' || *at == '-') command.*token.field = *at++;
            return true;
        case Token::Triplet:
            if (!Take('/')) return true;
            command.*token.field = 1;
            return Take('3');
        case Token::Tech:
            if (Take('*')) ReadTechnique(command);
            return true;
        case Token::Symbol:
            if (!Take(token.symbol)) return token.least == 0;
            if (token.field) command.*token.field = 1;
            return true;
        case Token::End: break;
    }
    return true;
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
    std::vector<MMLCommand> commands;
    commands.reserve(text.size() / 2);  // most have two characters or more

    for (Reader reader(text.c_str()); reader.at < text.c_str() + text.size();) {
        const char* const start = reader.at++;
        const Syntax* const syntax = SyntaxByFirst[static_cast<uint8_t>(*start)];
        if (!syntax) continue;

        MMLCommand& command = commands.emplace_back();
        command.Type = syntax->type;
        if (command.Type == MMLCommandType::Note) command.letter = *start < 'a' ? *start - 'A' + 'a' : *start;
        const bool isWhole = reader.ReadTokens(*syntax, command);
        command.StartIndex = static_cast<int>(start - text.c_str());
        command.Length = static_cast<int>(reader.at - start);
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
