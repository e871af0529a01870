/*
 * Serves the build texts from a map that the first lookup fills from a JSON file. A name that
 * isn't in the map gives an empty text.
 */
#include "app/build_settings.h"

#include "host/device/host_paths.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"

namespace Draxen::Const
{

namespace
{

using Settings = std::map<std::string, std::string, std::less<>>;

Settings Read()
{
    Settings settings;
    try {
        const auto file = host::ReadWholeFile(host::HostPaths::streamingAssetsPath() + "/build_settings.json");
        if (!file) return settings;
        const host::Json json = host::Json::Parse(*file);
        for (const auto& [name, value] : json.Members()) settings[name] = value.AsText();
    } catch (const std::exception& error) {
        host::Log::Write(error, "build_settings.json");
    }
    // After an error this holds the entries read before it, possibly none.
    return settings;
}

Settings& All()
{
    static Settings settings = Read();
    return settings;
}

}

BuildSetting::operator std::string_view() const
{
    const auto found = All().find(name);
    // The view points into the map, so it must not be kept across `ReadFile`.
    return found == All().end() ? std::string_view() : found->second;
}

void BuildSetting::ReadFile()
{
    All() = Read();
}

}
