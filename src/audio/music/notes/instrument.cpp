/*
 * Holds a fixed table that tells for each kind of instrument which note player it uses, how it is
 * touched and which techniques have sounds of their own. The table is built at the first call of
 * Of and lasts until the program ends, so a performer may keep a pointer to its entry.
 */
#include "audio/music/notes/instrument.h"

namespace Draxen::Musician
{

namespace
{

using Player = Instrument::Player;
using Touch = Instrument::Touch;

constexpr int HumanVoiceNoteStart = 89;
// D2 pads the number to two digits, so 7 ends the name in "_07".
constexpr std::string_view Spiccato = "{0}_Spiccato_{1:D2}";

// A format without {1}, as for saoxian and qieyin, gives one name whatever the number.
constexpr TechSound yaozhi{1, "{0}_Yaozhi_{1:D2}"}, cy{2, "{0}_CY_{1:D2}"}, fy{5, "{0}_FY_{1:D2}"}, saoxian{6, "{0}_Saoxian"};
constexpr TechSound qieyin{7, "{0}_Qieyin"}, qc{12, "{0}_QC_{1:D2}"}, huashe{17, "{0}_Huashe_{1:D2}"}, cg{18, "{0}_CG_{1:D2}"};
constexpr TechSound my{20, "{0}_MY_{1:D2}"}, pop{21, "{0}_Pop_{1:D2}"}, slap{22, "{0}_Slap_{1:D2}"}, zq{23, "{0}_ZQ_{1:D2}"};
constexpr TechSound pizzicato{24, "{0}_Pizzicato_{1:D2}"};
constexpr TechSound male{.tech = 15, .format = "{0}_Male_{1:D2}", .lowestSample = HumanVoiceNoteStart};
constexpr TechSound female{.tech = 16, .format = "{0}_Female_{1:D2}", .lowestSample = HumanVoiceNoteStart};
// Has the same tech number as cy, so an instrument should list one of the two.
constexpr TechSound erhuCy{.tech = 2, .format = "{0}_CY1_{1:D2}", .formatBeforeGap = "{0}_CY2_{1:D2}"};

// Changes a copy: Guzheng gets yaozhi without the pack, while Pipa still lists the constant
// unchanged.
constexpr TechSound WithoutPack(TechSound sound)
{
    sound.needsPack = false;
    return sound;
}

}

const Instrument& Instrument::Of(InstrumentKind kind)
{
    using enum InstrumentKind;
    constexpr bool LeadIns = true, NoLeadIns = false, HasStaccato = true;
    static const std::map<InstrumentKind, Instrument> all = {
        {Piano, {Player::Piano, Touch::Piano, LeadIns, {}, HasStaccato}},
        {Guzheng, {Player::Normal, Touch::Zither, LeadIns, {WithoutPack(yaozhi), WithoutPack(cy), fy, saoxian}}},
        {Pipa, {Player::Normal, Touch::Zither, LeadIns, {yaozhi, cy, fy, saoxian}}},
        {Dagu, {Player::Normal, Touch::Struck, NoLeadIns, {male, female}}},
        {Drum, {Player::Normal, Touch::Struck, NoLeadIns}},
        {Launchpad, {Player::Normal, Touch::Struck, NoLeadIns}},
        {Malinba, {Player::Normal, Touch::Struck, NoLeadIns}},
        {Bass, {Player::Normal, Touch::Sustained, LeadIns, {cy, fy, my, pop, slap}}},
        {Guitar, {Player::Violin, Touch::Sustained, LeadIns, {cy, fy, qieyin, my}}},
        {Violin, {Player::Violin, Touch::Sustained, LeadIns, {cy}, HasStaccato, Spiccato}},
        {Cello, {Player::Violin, Touch::Sustained, LeadIns, {cy, pizzicato}, HasStaccato, Spiccato}},
        {Erhu, {Player::Violin, Touch::Sustained, LeadIns, {erhuCy, cg}}},
        {Flute, {Player::Violin, Touch::Sustained, LeadIns, {cy, huashe}}},
        {Suona, {Player::Violin, Touch::Sustained, LeadIns, {cy, huashe}}},
        {Xiao, {Player::Violin, Touch::Sustained, LeadIns, {WithoutPack(cy), qc}}},
        {Sax, {Player::Violin, Touch::Sustained, LeadIns, {huashe, zq}}},
    };
    // Throws for a kind that has no entry, so a new InstrumentKind needs its line in the table.
    return all.at(kind);
}

}
