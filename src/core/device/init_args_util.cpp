/*
 * Keeps the start arguments as one list in memory, backed by a file of `key=value` lines. The
 * first use loads the file; after that reads and changes work on the list, and only saving writes
 * it back.
 */
#include "core/device/init_args_util.h"

#include "core/game_log.h"
#include "host/device/host_paths.h"
#include "host/device/whole_file.h"

namespace Draxen::Utility
{

namespace
{

constexpr size_t FileLimit = 1024;  // the engine reads no more

std::optional<std::vector<std::pair<std::string, std::string>>> keyValues;  // in the order of the file

// Needs `keyValues` to exist. A known key keeps its place and takes the new value, so of duplicate
// lines in the file the last one wins.
void Put(std::string_view key, std::string_view value)
{
    const auto found =
        std::find_if(keyValues->begin(), keyValues->end(), [key](const auto& entry) { return entry.first == key; });
    if (found == keyValues->end())
        keyValues->emplace_back(key, value);
    else
        found->second = value;
}

}

void InitArgsUtil::LoadArgs()
{
    // Made before the read, so a failed one leaves an empty list and later calls don't try again.
    // On a repeated load the file's values replace those in memory, and keys it lacks stay.
    if (!keyValues) keyValues.emplace();
    std::optional<std::string> text;
    try {
        text = ReadWholeFile(HostPaths::initArgsPath());
    } catch (const std::exception&) {  // the same as no file
    }
    if (!text) return;
    for (const std::string& line : Split(std::string_view(*text).substr(0, FileLimit), '\n')) {
        const std::vector<std::string> parts = Split(line, '=');
        // A line such as "a=b=c" has three parts and is skipped, so neither key nor value may
        // contain '='.
        if (parts.size() == 2) Put(parts[0], parts[1]);
    }
}

void InitArgsUtil::SaveArgs()
{
    if (!keyValues) LoadArgs();
    std::string text;
    for (const auto& [key, value] : *keyValues) text += key + "=" + value + "\n";
    // Checked before the write, so the old file stays whole when the list is too long.
    if (text.size() > FileLimit) return GameLog::DevError("There are too many initArgs to write, {0} bytes", text.size());
    try {
        ReplaceFileDurably(HostPaths::initArgsPath(), text);
    } catch (const std::exception&) {
        GameLog::DevError("Having no permission to write initArgs {0}", HostPaths::initArgsPath());
    }
}

std::string InitArgsUtil::Get(std::string_view key)
{
    if (!keyValues) LoadArgs();
    for (const auto& [name, value] : *keyValues) {
        if (name == key) return value;
    }
    return {};
}

void InitArgsUtil::Set(std::string_view key, std::string_view value, bool save)
{
    if (!keyValues) LoadArgs();
    Put(key, value);
    if (save) SaveArgs();
}

}
