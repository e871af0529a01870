#include "resources/pack/sound_builder.h"

#include "core/message_pack.h"
#include "core/names.h"
#include "host/assets/bundle_file.h"
#include "host/codecs/compression.h"
#include "host/device/whole_file.h"
#include "host/sound/bank_content.h"

#include <filesystem>
#include <set>
#include <stdexcept>

namespace Draxen::Pack
{

namespace fs = std::filesystem;

namespace
{

using Banks = std::vector<std::shared_ptr<const BankContent>>;

/// What the client knows of events before it loads their banks.
std::string EventMap(const Banks& banks)
{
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

std::string Paths(const Banks& banks)
{
    std::set<std::string> known;
    Json paths = Json::List();
    for (const auto& bank : banks) {
        for (const EventContent& event : bank->events) {
            if (!known.insert(event.path).second) throw std::runtime_error('"' + event.path + "\" stands in two banks");
            paths.Add(event.path);
        }
    }
    return BundleFile::Write(Json::Object({{"name", "MasterBank.strings"}, {"paths", paths}}), {});
}

}

void SoundBuilder::Build(const std::string& sourceFolder, const std::string& bankFolder)
{
    std::set<fs::path> sources;
    for (const fs::directory_entry& entry : fs::directory_iterator(sourceFolder)) {
        if (entry.path().extension() == ".json") sources.insert(entry.path());
    }

    fs::create_directories(bankFolder);
    Banks banks;
    for (const fs::path& source : sources) {
        try {
            const auto file = BundleFile::Parse(ReadWholeFile(source.string()).value(), sourceFolder);
            banks.push_back(BankContent::Read(*file));
            const std::vector<std::string> blobs(file->blobs.begin(), file->blobs.end());
            ReplaceFile(bankFolder + '/' + banks.back()->name + ".bank",
                        BundleFile::Write(file->description.root().ToJson(), blobs));
        } catch (const JsonError& error) {
            throw std::runtime_error(source.string() + ": " + error.what());
        }
    }
    ReplaceFile(bankFolder + "/MasterBank.strings.bank", Paths(banks));
    ReplaceFile(bankFolder + "/eventMap.json", EventMap(banks));
    ReplaceFile(bankFolder + "/remoteBankVersion.json", "{}");  // no bank lies on a server
}

}
