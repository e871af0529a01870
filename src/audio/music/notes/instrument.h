#pragma once

#include "audio/music/musician_config.h"

#include <string_view>

namespace Draxen::Musician
{

/// The numbers behind a note's "*" that do more than choose a sound.
enum TechCode : int {
    ZitherParameter = 3,  // "tech4"
    ZitherBend = 4,       // "tech5", on the next note of the five-tone scale
    YiYinAbove = 8,       // a lead-in of a quarter of the note
    YiYinBelow = 9,
    DaYinAbove = 10,  // a lead-in of a fixed length
    DaYinBelow = 11,
    Staccato = 13,
    Accent = 14,
    Dun = 19,  // short, a little louder, with a short tail
};

/// A sound that takes the place of the plain sample. Formats have the instrument's event path as {0} and the sample as {1}.
struct TechSound {
    int tech;
    std::string_view format;
    bool needsPack = true;             // it is in the optional package; without that the plain sample plays
    int lowestSample = INT32_MIN;      // below it the technique is ignored
    std::string_view formatBeforeGap;  // where there is one, for b and f sharp
};

/// All that sets one instrument apart from the others.
struct Instrument {
    enum class Player : uint8_t { Normal, Piano, Violin };
    /// Which techniques and play modes move the velocity and the other parameters.
    enum class Touch : uint8_t { Struck, Piano, Zither, Sustained };

    static const Instrument& Of(InstrumentKind kind);

    Player player;
    Touch touch;
    bool hasLeadIns;
    std::vector<TechSound> sounds;  // of a note's two techniques, the second wins
    bool hasStaccato = false;
    std::string_view hardBowFormat;  // needs the package, and wins over every technique
};

}
