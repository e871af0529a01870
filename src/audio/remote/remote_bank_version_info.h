#pragma once

#include "core/names.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace Draxen::Audio
{

/// Banks by name, each with its version, its MD5 and a third text: in the server's record the file's size, in the device's
/// the time of the entry. What is missing reads as empty or 0.
class RemoteBankVersionInfo
{
public:
    static int64_t FileTimeOf(int64_t utcTicks);  // local ticks since 1601, as the device's record has them

    void DecodeFromJson(std::string_view text);  // a damaged text leaves the record empty
    std::string EncodeToJson() const;
    void Clear() { versionInfos.clear(); }

    bool IsEmpty() const { return versionInfos.empty(); }
    bool Contains(std::string_view bank) const { return versionInfos.contains(bank); }
    std::string GetBankFileVersion(std::string_view bank) const { return TextOf(bank, VERSION_INFO_VERSION_INDEX); }
    std::string GetBankFileMD5(std::string_view bank) const { return TextOf(bank, VERSION_INFO_MD5_INDEX); }
    int64_t GetBankFileSize(std::string_view bank) const { return NumberOf(bank, "GetBankFileSize"); }
    int64_t GetVersionInfoUpdateTime(std::string_view bank) const { return NumberOf(bank, "GetVersionInfoUpdateTime"); }

    void UpdateVersionInfo(const std::string& bank, std::string version, std::string md5);  // with the time of now

private:
    static constexpr size_t VERSION_INFO_VERSION_INDEX = 0, VERSION_INFO_MD5_INDEX = 1, NumberIndex = 2;

    std::string TextOf(std::string_view bank, size_t index) const;
    int64_t NumberOf(std::string_view bank, const char* caller) const;

    std::map<std::string, std::vector<std::string>, std::less<>> versionInfos;
};

}
