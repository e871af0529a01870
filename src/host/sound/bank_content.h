#pragma once

#include "host/sound/sound_handles.h"

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace host
{

struct BundleFile;
class SoundData;

/// What a parameter moves while its value goes from its minimum to its maximum.
enum class Drives : uint8_t {
    Nothing,
    Gain,     // from silence to full
    Pitch,    // by its value in semitones
    Attack,   // from none to the event's
    Release,  // from the event's to none
    Layer,    // plays only one layer, the first to the last
};

struct ParameterContent {
    std::string name;
    ParameterId id;
    float min = 0, max = 1, initial = 0;
    Drives drives = Drives::Nothing;
};

struct LayerContent {
    std::shared_ptr<const SoundData> sound;
    double rate = 0;  // frames of the sound a second: higher than its own for a higher tone
    double at = 0;    // seconds from the event's start
    bool loop = false;
    float gain = 1;
};

struct EventContent {
    enum Flags : int { Is3D = 1, IsOneShot = 4 };  // as in the event map
    static constexpr size_t MostParameters = 8;

    bool IsSnapshot() const { return !busFactors.empty(); }

    std::string path;
    Guid id;
    std::string bus = "bus:/";
    int flags = IsOneShot;
    int length = 0;                  // ms
    double attack = 0, release = 0;  // seconds
    float gain = 1;
    float minDistance = 1, maxDistance = 20;
    std::vector<ParameterContent> parameters;
    std::vector<LayerContent> layers;
    std::vector<std::pair<std::string, float>> busFactors;  // of a snapshot
};

/// What a bank file says.
struct BankContent {
    static std::shared_ptr<const BankContent> Read(const BundleFile& file);  // throws `JsonError` for what is no bank

    static Guid PathId(std::string_view path);  // without regard to case
    static ParameterId NameId(std::string_view name);

    std::string name;
    std::vector<EventContent> events;
    std::vector<std::string> buses, vcas;
    std::vector<Guid> pathIds;  // of the paths it lists and of its own events, sorted
};

}
