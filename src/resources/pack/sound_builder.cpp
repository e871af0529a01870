/*
 * Turns the JSON texts at the top of the source folders into sound banks, and writes the files
 * that cover all banks together. Each text is checked for its keys, parsed with its blobs, read as
 * a `BankContent` and written out as a bank. The contents collect in `banks`, and their order
 * there gives the bank numbers in the event map. Buses and paths can only be compared once all
 * banks are read, so an error in them comes after the single banks have been written.
 */
#include "resources/pack/sound_builder.h"

#include "core/message_pack.h"
#include "core/names.h"
#include "core/text.h"
#include "host/assets/bundle_file.h"
#include "host/codecs/compression.h"
#include "host/device/whole_file.h"
#include "host/sound/bank_content.h"
#include "resources/pack/source_text.h"

#include <filesystem>
#include <set>
#include <stdexcept>

namespace Draxen::Pack
{

namespace fs = std::filesystem;

namespace
{

// These tables list what a text may contain. A key that isn't listed is refused, while a missing
// one passes this check.
constexpr SourceText::Key BankKeys[] = {
    {"name", Json::Kind::Text}, {"events", Json::Kind::List}, {"buses", Json::Kind::List}, {"vcas", Json::Kind::List}};
// A `Double` also takes a whole number, but an `Int` takes no fraction: a "gain" of 1 is accepted,
// a "length" of 1.5 is not. What stands inside "factors" isn't checked here.
constexpr SourceText::Key EventKeys[] = {
    {"path", Json::Kind::Text},     {"series", Json::Kind::Text},        {"from", Json::Kind::Int},
    {"to", Json::Kind::Int},        {"bus", Json::Kind::Text},           {"flags", Json::Kind::Int},
    {"length", Json::Kind::Int},    {"attack", Json::Kind::Double},      {"release", Json::Kind::Double},
    {"gain", Json::Kind::Double},   {"minDistance", Json::Kind::Double}, {"maxDistance", Json::Kind::Double},
    {"tone", Json::Kind::Double},   {"layers", Json::Kind::List},        {"params", Json::Kind::List},
    {"factors", Json::Kind::Object}};
constexpr SourceText::Key LayerKeys[] = {{"tone", Json::Kind::Double},
                                         {"blob", Json::Kind::Text},
                                         {"at", Json::Kind::Double},
                                         {"gain", Json::Kind::Double},
                                         {"loop", Json::Kind::Bool}};
constexpr SourceText::Key ParameterKeys[] = {{"name", Json::Kind::Text},
                                             {"min", Json::Kind::Double},
                                             {"max", Json::Kind::Double},
                                             {"default", Json::Kind::Double},
                                             {"drives", Json::Kind::Text}};

// The owner's own keys have to be checked first, since this relies on the value being a list. A
// missing list counts as empty.
void CheckEach(const SourceText& source, const Json& owner, std::string_view list, std::span<const SourceText::Key> keys)
{
    if (const Json* const items = owner.Find(list)) {
        for (const Json& item : items->Items()) source.CheckKeys(item, keys);
    }
}

void Check(const SourceText& source)
{
    source.CheckKeys(source.json, BankKeys);
    CheckEach(source, source.json, "events", EventKeys);
    const Json* const events = source.json.Find("events");
    for (const Json& event : events ? std::span(events->Items()) : std::span<const Json>()) {
        CheckEach(source, event, "layers", LayerKeys);
        CheckEach(source, event, "params", ParameterKeys);
    }
}

using Banks = std::vector<std::shared_ptr<const BankContent>>;

/// What the client knows of events before it loads their banks.
std::string EventMap(const Banks& banks)
{
    // MessagePack puts the size of a map before its entries, so the events are counted in advance.
    // The count has to match the entries written below.
    size_t count = 0;
    for (const auto& bank : banks) count += bank->events.size();

    MessagePackWriter map;
    map.Map(2);
    map.Write("events");
    map.Map(count);
    for (size_t i = 0; i < banks.size(); ++i) {
        for (const EventContent& event : banks[i]->events) {
            map.Write(event.path);
            map.List(3);
            // This number is a position in "bankNames" below. An event of the second bank with
            // length 1200 and flags 0 becomes [1, 1200, 0].
            map.Write(static_cast<int>(i));
            map.Write(event.length);
            map.Write(event.flags);
        }
    }
    map.Write("bankNames");
    map.List(banks.size());
    for (const auto& bank : banks) map.Write(bank->name);
    return Compression::ToZlib(map.bytes);
}

void CheckBuses(const Banks& banks)
{
    // The default bus of an event needs no bank to list it.
    std::set<std::string> known = {EventContent().bus};
    // All banks are gathered before any event is checked, so an event may go to a bus that a later
    // bank lists.
    for (const auto& bank : banks) known.insert(bank->buses.begin(), bank->buses.end());
    for (const auto& bank : banks) {
        for (const EventContent& event : bank->events) {
            if (!known.contains(event.bus))
                throw std::runtime_error(
                    Format("the sound \"{0}\" goes to \"{1}\", but no bank lists that bus", event.path, event.bus));
        }
    }
}

std::string Paths(const Banks& banks)
{
    std::set<std::string> known;
    Json paths = Json::List();
    for (const auto& bank : banks) {
        for (const EventContent& event : bank->events) {
            // The comparison is exact, so paths that differ in capitals count as two. A path
            // repeated within one bank is refused as well.
            if (!known.insert(event.path).second) throw std::runtime_error('"' + event.path + "\" stands in two banks");
            paths.Add(event.path);
        }
    }
    return BundleFile::Write(Json::Object({{"name", "MasterBank.strings"}, {"paths", paths}}), {});
}

}

void SoundBuilder::Build(const SourceFolders& sourceFolders, const std::string& bankFolder)
{
    fs::create_directories(bankFolder);
    Banks banks;
    for (const auto& [path, source] : sourceFolders.Files()) {
        // The paths are relative, so one with a parent lies in a subfolder: "a.json" becomes a
        // bank, "sub/a.json" doesn't.
        if (source.extension() != ".json" || fs::path(path).has_parent_path()) continue;
        // This stays outside the `try` because its errors already name the file and line.
        Check(SourceText(source.string()));
        try {
            const auto file = BundleFile::Parse(ReadWholeFile(source.string()).value(), sourceFolders.folders);
            banks.push_back(BankContent::Read(*file));
            const std::vector<std::string> blobs(file->blobs.begin(), file->blobs.end());
            // The bank's file is named after the "name" in the text, not after the source.
            ReplaceFile(bankFolder + '/' + banks.back()->name + ".bank",
                        BundleFile::Write(file->description.root().ToJson(), blobs));
        } catch (const JsonError& error) {
            throw std::runtime_error(source.string() + ": " + error.what());
        }
    }
    CheckBuses(banks);
    ReplaceFile(bankFolder + "/MasterBank.strings.bank", Paths(banks));
    // Despite its ending, this file holds MessagePack packed with zlib.
    ReplaceFile(bankFolder + "/eventMap.json", EventMap(banks));
    ReplaceFile(bankFolder + "/remoteBankVersion.json", "{}");  // no bank lies on a server
}

}
