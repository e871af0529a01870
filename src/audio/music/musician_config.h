#pragma once

#include "core/names.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

namespace Draxen::Musician
{

/// In the order in which the scripts name their ids.
enum class InstrumentKind : int {
    Piano,
    Guzheng,
    Dagu,
    Guitar,
    Flute,
    Violin,
    Xiao,
    Pipa,
    Erhu,
    Drum,
    Bass,
    Launchpad,
    Suona,
    Malinba,
    Sax,
    Cello,
    Count
};

/// The numbers behind the instruments. Those of 64 bits are ticks of 100 ns.
struct MusicianSettings {
    std::optional<InstrumentKind> KindOf(int instrumentType) const;  // none for an unknown id

    bool ENABLE_ASYNC_UPDATE = false;  // a worker advances the performances too
    int ASYNC_UPDATE_INTERVAL = 0;     // ms between two advances
    int64_t WARM_UP_OFFSET = 0;        // notes are prepared that long before their time

    int MIN_PITCH = 0, MAX_PITCH = 0;
    int NOTE_OFFSET = 0;  // a note's step and this are its place in the sample maps
    int NOTE_MISTAKE_RANGE = 0;
    int MAX_VOLUME = 0;  // of the events' velocity
    int DEFAULT_TEMPO = 0;

    // Techniques. Offsets of volume are on the score's scale of 15.
    int HEAVY_TECH_OFFSET = 0;
    static constexpr int DUN_TECH_VOL_OFFSET = 1;
    int64_t DA_YIN_TECH_LEN_OFFSET = 0;
    float DA_YIN_TECH_VOL_RATIO = 0, YI_YIN_TECH_VOL_RATIO = 0;
    bool TECH_RES_IS_VALID = false;  // the package with their sounds is installed

    // Notes that are played live. Between the two thresholds, more notes have shorter tails.
    int64_t MIN_OL_NOTE_STOP_DELAY = 0;
    int MAX_ONLINE_NOTE_FADE_DELAY = 0;  // seconds for which a stopped note still counts
    int MAX_ONLINE_NOTE_THRESHOLD_MIN = 0, MAX_ONLINE_NOTE_THRESHOLD_MAX = 0;
    int MAX_ONLINE_NOTE_CNT = 0;

    // Notes under the piano's pedal are faded out while too many sound.
    bool ENABLE_NOTE_CNT_CTRL = false;
    int NOTE_CNT_CTRL_THRESHOLD = 0, NOTE_CNT_CTRL_MAX_THRESHOLD = 0;
    float FAST_FADE_MIN = 0, FAST_FADE_MAX = 0;  // seconds

    std::vector<int> INSTRUMENT_TYPES;                  // ids, by `InstrumentKind`
    std::map<int, std::vector<int>> RES_MAP;            // sample numbers, by the map's id and the final step
    std::map<int, std::array<float, 3>> BEAT_STRENGTH;  // volumes of a strong, a medium and a weak beat, by level
    std::map<int, float> NOTE_TAIL_TIME_MAP;            // the longest release in seconds, by instrument id
};

/// Takes the settings from the scripts, in four batches through the common shared array. It belongs to the main thread;
/// performances get copies that never change.
class MusicianConfig
{
public:
    static MusicianConfig& Inst();

    // `InitConfigMisc` comes first and `InitConfigNoteTail` last. Filling a table again without `Clear` throws.
    void InitConfigMisc();
    void InitConfigBeatStrength();
    void InitConfigResMap(int resMapId);
    void InitConfigNoteTail();
    void Clear();

    bool isReady() const { return isReady_; }
    const std::shared_ptr<const MusicianSettings>& settings();
    static bool RefreshTechResValid();

private:
    MusicianSettings& Edit();

    MusicianSettings draft;
    std::shared_ptr<const MusicianSettings> published;  // null after a change
    bool isReady_ = false;
    bool hasAskedForTechRes = false;
};

}
