/*
 * Keeps settings in one map in memory, each with the type it was written with. `UseFile` fills the
 * map from JSON and remembers two paths; the setters change memory only, and nothing reaches the
 * disk until `Save` writes the whole map to both. Without a file `Save` does nothing.
 */
#include "host/device/preferences.h"

#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"

#include <algorithm>
#include <limits>
#include <variant>

namespace host
{

namespace
{

using Setting = std::variant<int, float, std::string>;

std::map<std::string, Setting, std::less<>> settings;
std::vector<std::string> files;  // all the same: the second serves when the first is damaged

template <class T, class Default>
T Get(std::string_view key, Default otherwise)
{
    const auto found = settings.find(key);
    // An entry of another type counts as absent: after `SetInt("a", 3)`, `GetFloat("a", 1)` gives
    // 1.
    const T* value = found == settings.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : T(otherwise);
}

void Load(const Json& json)
{
    for (const auto& [key, value] : json.Members()) {
        switch (value.kind()) {
            case Json::Kind::Int: settings[key] = value.AsInt(); break;
            case Json::Kind::Double: settings[key] = static_cast<float>(value.AsDouble()); break;
            case Json::Kind::Text: settings[key] = value.AsText(); break;
            default: Log::Write(LogType::Warning, "preference " + key + " has no known type"); break;
        }
    }
}

}

void Preferences::UseFile(std::string_view path)
{
    settings.clear();
    files = {std::string(path), std::string(path) + ".last"};
    for (const std::string& file : files) {
        const std::optional<std::string> text = ReadWholeFile(file);
        // Without a text the store stays empty; only one that doesn't parse leads on to the copy.
        if (!text) return;
        try {
            // Parsing ends before the first setting is stored, so a text that doesn't parse leaves
            // nothing behind.
            return Load(Json::Parse(*text));
        } catch (const JsonError& error) {
            Log::Write(LogType::Error, file + " can't be read: " + error.what());
        }
    }
}

void Preferences::UseMemory()
{
    settings.clear();
    files.clear();
}

int Preferences::GetInt(std::string_view key, int otherwise)
{
    return Get<int>(key, otherwise);
}

float Preferences::GetFloat(std::string_view key, float otherwise)
{
    return Get<float>(key, otherwise);
}

std::string Preferences::GetText(std::string_view key, std::string_view otherwise)
{
    return Get<std::string>(key, otherwise);
}

void Preferences::SetInt(std::string_view key, int value)
{
    // The new value also replaces the type, so a float under this name is gone.
    settings[std::string(key)] = value;
}

void Preferences::SetFloat(std::string_view key, float value)
{
    settings[std::string(key)] = value;
}

void Preferences::SetText(std::string_view key, std::string_view value)
{
    settings[std::string(key)] = std::string(value);
}

bool Preferences::Has(std::string_view key)
{
    return settings.contains(key);
}

void Preferences::Delete(std::string_view key)
{
    if (const auto found = settings.find(key); found != settings.end()) settings.erase(found);
}

void Preferences::Save()
{
    if (files.empty()) return;
    constexpr double Largest = std::numeric_limits<double>::max();  // JSON has no infinity; as a float this is one again
    std::vector<Json::Member> members;
    for (const auto& [key, setting] : settings) {
        std::visit([&](const auto& value) { members.push_back({key, value}); }, setting);
        // The visitor has stored the float as it is; an infinite one is replaced here by the
        // largest double, which JSON can hold.
        if (const float* number = std::get_if<float>(&setting))
            members.back().value = std::clamp<double>(*number, -Largest, Largest);
    }
    const std::string text = Json::Object(std::move(members)).Write(true);
    // One after the other, and a failure throws: if the first write breaks off, the second file
    // still holds what was saved before.
    for (const std::string& file : files) ReplaceFileDurably(file, text);
}

}
