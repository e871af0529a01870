#pragma once

#include <string>
#include <string_view>

namespace host
{

/// The device's small store of settings by name. Reading with another type than the written one returns the default.
class Preferences
{
public:
    /// Loads the file, to which `Save` writes from now on. Until then everything stays in memory.
    static void UseFile(std::string_view path);
    static void UseMemory();  // empties the store; for tests

    static int GetInt(std::string_view key, int otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static std::string GetText(std::string_view key, std::string_view otherwise = {});
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetText(std::string_view key, std::string_view value);

    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void Save();  // throws `std::system_error` when the file can't be written
};

}
