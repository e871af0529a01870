/*
 * Turns the JSON description of a bundle file into the content of a bank. Read takes the plain
 * lists first, then each event through ReadEvent, or through ReadSeries where one entry stands for
 * many notes, and both share one Blobs so that layers can share a decoded sound. Ids and the
 * sorted pathIds come last, when every event has its final path. What can't be understood throws
 * JsonError, so a half-read bank never gets out.
 */
#include "host/sound/bank_content.h"

#include "host/assets/bundle_file.h"
#include "host/codecs/crypto.h"
#include "host/maths/mathx.h"
#include "host/object/no_case.h"
#include "host/sound/sound_data.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace host
{

namespace
{

constexpr struct {
    std::string_view name;
    Drives drives;
} DrivesNames[] = {{"", Drives::Nothing},      {"gain", Drives::Gain},       {"pitch", Drives::Pitch},
                   {"attack", Drives::Attack}, {"release", Drives::Release}, {"layer", Drives::Layer}};

std::vector<std::string> ReadTexts(const Json& bank, std::string_view name)
{
    std::vector<std::string> texts;
    if (const Json* list = bank.Find(name)) {
        for (const Json& text : list->Items()) texts.push_back(text.AsText());
    }
    return texts;
}

ParameterContent ReadParameter(const Json& json)
{
    ParameterContent parameter;
    parameter.name = json["name"].AsText();
    parameter.id = BankContent::NameId(parameter.name);
    parameter.min = static_cast<float>(json.Double("min"));
    parameter.max = static_cast<float>(json.Double("max", 1));
    parameter.initial = static_cast<float>(json.Double("default", parameter.min));
    // The negated comparison also refuses a value that is no number. Driven divides by max minus
    // min, so equal ends must not pass.
    if (!(parameter.min < parameter.max)) throw JsonError("parameter \"" + parameter.name + "\" has no range");
    const std::string drives = json.Text("drives");
    const auto found =
        std::find_if(std::begin(DrivesNames), std::end(DrivesNames), [&](const auto& d) { return d.name == drives; });
    if (found == std::end(DrivesNames)) throw JsonError("a parameter can't drive \"" + drives + '"');
    parameter.drives = found->drives;
    return parameter;
}

/// Decodes each blob once, however many layers play it.
class Blobs
{
public:
    explicit Blobs(const BundleFile& file) : file(file), sounds(file.blobs.size()) {}

    // There are as many slots as blobs from the start, so the returned reference holds as long as
    // this object does.
    const std::shared_ptr<const SoundData>& Sound(int index)
    {
        const std::string_view blob = file.Blob(index);
        if (!sounds[index]) sounds[index] = SoundData::Decode(blob);
        if (!sounds[index]) throw JsonError("blob " + std::to_string(index) + " is no sound");
        return sounds[index];
    }

private:
    const BundleFile& file;
    std::vector<std::shared_ptr<const SoundData>> sounds;
};

LayerContent Tone(double frequency)
{
    constexpr int Highest = 100'000;  // hertz
    // Zero, negative and NaN frequencies fail this test too, and so never become a rate that
    // ReadEvent divides by for the length.
    if (!(frequency > 0 && frequency <= Highest)) throw JsonError("there is no tone of " + std::to_string(frequency) + " Hz");
    LayerContent layer;
    layer.sound = SoundData::Sine();
    layer.rate = layer.sound->rate * frequency;
    layer.loop = true;
    return layer;
}

LayerContent ReadLayer(const Json& json, Blobs& blobs)
{
    LayerContent layer;
    if (const Json* tone = json.Find("tone")) {
        layer = Tone(tone->AsDouble());
    } else {
        layer.sound = blobs.Sound(json["blob"].AsInt());
        layer.rate = layer.sound->rate;
        layer.loop = json.Bool("loop");
    }
    // Set after the branch, since the layer that Tone returns replaces the whole of this one. 250
    // becomes 0.25 seconds.
    layer.at = json.Double("at") / 1000;
    layer.gain = static_cast<float>(json.Double("gain", 1));
    return layer;
}

EventContent ReadEvent(const Json& json, Blobs& blobs)
{
    EventContent event;
    event.path = json.Text("path");
    event.bus = json.Text("bus", event.bus);
    event.flags = json.Int("flags", event.flags);
    event.attack = json.Double("attack") / 1000;
    event.release = json.Double("release") / 1000;
    event.gain = static_cast<float>(json.Double("gain", 1));
    event.minDistance = static_cast<float>(json.Double("minDistance", event.minDistance));
    event.maxDistance = static_cast<float>(json.Double("maxDistance", event.maxDistance));

    if (const Json* parameters = json.Find("params")) {
        for (const Json& parameter : parameters->Items()) event.parameters.push_back(ReadParameter(parameter));
    }
    if (event.parameters.size() > EventContent::MostParameters) throw JsonError('"' + event.path + "\" has too many parameters");

    // A tone of the event itself comes before the listed layers, so it is layer 0 for a parameter
    // that drives Layer.
    if (const Json* tone = json.Find("tone")) event.layers.push_back(Tone(tone->AsDouble()));
    if (const Json* layers = json.Find("layers")) {
        for (const Json& layer : layers->Items()) event.layers.push_back(ReadLayer(layer, blobs));
    }
    if (const Json* factors = json.Find("factors")) {
        for (const Json::Member& factor : factors->Members())
            event.busFactors.emplace_back(factor.name, static_cast<float>(factor.value.AsDouble()));
    }

    event.length = json.Int("length");
    // A layer that begins at 500 ms with 48000 frames at a rate of 32000 ends after 2000 ms. A
    // looping one counts with a single pass, and an event without layers keeps a length of zero or
    // less, which the mixer takes as no length to wrap at.
    if (event.length <= 0) {  // as long as its layers
        for (const LayerContent& layer : event.layers) {
            const double end = layer.at + static_cast<double>(layer.sound->frames) / layer.rate;
            event.length = std::max(event.length, Mathx::ToInt(std::ceil(end * 1000)));
        }
    }
    return event;
}

/// "Piano_{0:D2}" with 7 is "Piano_07".
std::string Numbered(const std::string& pattern, int number)
{
    const size_t begin = pattern.find("{0"), end = pattern.find('}', begin);
    if (begin == std::string::npos || end == std::string::npos) throw JsonError('"' + pattern + "\" has no place for a number");
    const std::string format = pattern.substr(begin + 2, end - begin - 2);
    // "{0:D2}" leaves ":D2" and so two digits; "{0}" or a longer format gives the bare number.
    const int digits = format.starts_with(":D") && format.size() == 3 ? format[2] - '0' : 1;
    char text[16];
    std::snprintf(text, sizeof text, "%0*d", digits, number);
    return pattern.substr(0, begin) + text + pattern.substr(end + 1);
}

/// One event for each number, each a semitone above the last.
void ReadSeries(const Json& json, Blobs& blobs, std::vector<EventContent>& events)
{
    const int from = json["from"].AsInt(), to = json["to"].AsInt();
    const EventContent first = ReadEvent(json, blobs);
    // Counted in 64 bits, because the difference of two ints can overflow. From 0 to 1000 passes
    // with 1001 events, and a range that runs backwards gives none.
    if (static_cast<int64_t>(to) - from > 1000) throw JsonError("a series is too long");
    for (int64_t number = from; number <= to; ++number) {
        EventContent& event = events.emplace_back(first);
        event.path = Numbered(json["series"].AsText(), static_cast<int>(number));
        // Twelve steps double the rate: in a series from 60, number 72 plays twice as fast. The
        // length stays the one found for the first event.
        for (LayerContent& layer : event.layers) layer.rate *= std::exp2(static_cast<double>(number - from) / 12.0);
    }
}

}

std::shared_ptr<const BankContent> BankContent::Read(const BundleFile& file)
{
    const Json json = file.description.root().ToJson();
    const auto bank = std::make_shared<BankContent>();
    bank->name = json["name"].AsText();
    bank->buses = ReadTexts(json, "buses");
    bank->vcas = ReadTexts(json, "vcas");
    for (const std::string& path : ReadTexts(json, "paths")) bank->pathIds.push_back(PathId(path));
    if (const Json* events = json.Find("events")) {
        Blobs blobs(file);
        for (const Json& event : events->Items()) {
            if (event.Find("series"))
                ReadSeries(event, blobs, bank->events);
            else
                bank->events.push_back(ReadEvent(event, blobs));
        }
    }
    for (EventContent& event : bank->events) {
        event.id = PathId(event.path);
        bank->pathIds.push_back(event.id);
    }
    std::sort(bank->pathIds.begin(), bank->pathIds.end());
    return bank;
}

// Lower case goes into the hash, so "bus:/Music" and "BUS:/music" get the same id.
Guid BankContent::PathId(std::string_view path)
{
    return {Md5::Of(NoCase::Lower(path))};
}

ParameterId BankContent::NameId(std::string_view name)
{
    uint64_t hash = 0xCBF29CE484222325;  // FNV-1a
    // The cast keeps a negative char from filling the upper bits, and the product wraps at 64 bits
    // as the hash wants. Parameters are found by this hash alone, so reading a bank and asking by
    // name must both come through here.
    for (const char c : name) hash = (hash ^ static_cast<uint8_t>(NoCase::Lower(c))) * 0x100000001B3;
    return {hash};
}

}
