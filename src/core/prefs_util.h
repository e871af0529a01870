#pragma once

#include "core/names.h"

#include <string>
#include <string_view>
#include <vector>

namespace Draxen::Utility
{

/// Small settings that last. A write waits in memory and reaches the device's store some seconds later, one entry at a time;
/// reading sees it at once. What is written or deleted last counts, whichever way.
class PrefsUtil
{
public:
    static void SetInt(std::string_view key, int value);
    static void SetIntImmediately(std::string_view key, int value);
    static void SetBool(std::string_view key, bool value);
    static void SetBoolImmediately(std::string_view key, bool value);
    static void SetFloat(std::string_view key, float value);
    static void SetFloatImmediately(std::string_view key, float value);
    static void SetString(std::string_view key, std::string_view value);
    static void SetStringImmediately(std::string_view key, std::string_view value);

    static int GetInt(std::string_view key, int defaultValue);
    static bool GetBool(std::string_view key, bool defaultValue);  // true for exactly 1
    static float GetFloat(std::string_view key, float defaultValue);
    static std::string GetString(std::string_view key, std::string_view defaultValue);

    static void DeleteKey(std::string_view key);
    static void Save();                                                                        // everything, to the disk
    static std::vector<std::string> GetPlayerPrefsKeys(std::string_view playerPrefsFilePath);  // this platform can't list them
    static void OutPutCallRecord() {}                                                          // nothing records the calls

    static void Describe(TypeBuilder<PrefsUtil>& t);
};

}
