/*
 * Converts a bank record between JSON and a map, and reads single values from it. The JSON is an
 * object with a list of texts for each bank, and a text's place in the list gives its meaning. A
 * missing bank or a short list reads as an empty text, which becomes 0 where a number is wanted.
 */
#include "audio/remote/remote_bank_version_info.h"

#include "core/game_log.h"
#include "host/object/json.h"
#include "host/scene/time.h"

#include <cmath>

namespace Draxen::Audio
{

int64_t RemoteBankVersionInfo::FileTimeOf(int64_t utcTicks)
{
    constexpr int64_t Year1601 = 504'911'232'000'000'000, Minute = 60 * Clock::TicksPerSecond;
    // The clock is read twice, so the difference is rounded to whole minutes: in a zone of +05:30
    // it comes out as exactly 330 minutes.
    const int64_t zone = std::llround(static_cast<double>(Clock::Now() - Clock::UtcNow()) / Minute) * Minute;
    return utcTicks + zone - Year1601;
}

void RemoteBankVersionInfo::DecodeFromJson(std::string_view text)
{
    // An empty text keeps the present record, unlike a damaged one.
    if (text.empty()) return;
    Clear();
    try {
        const Json banks = Json::Parse(text);
        for (const auto& [bank, entry] : banks.Members()) {
            std::vector<std::string>& texts = versionInfos[bank];
            // A null still takes its place, or the texts after it would move to a wrong index.
            for (const Json& item : entry.Items()) texts.push_back(item.IsNull() ? "" : item.AsText());
        }
    } catch (const JsonError& error) {
        GameLog::DevError("remote bank version info decode error:{0}", error.what());
        // Banks read before the error are already in the map, so they are dropped as well.
        Clear();
    }
}

std::string RemoteBankVersionInfo::EncodeToJson() const
{
    std::vector<Json::Member> banks;
    for (const auto& [bank, texts] : versionInfos) banks.push_back({bank, Json::List({texts.begin(), texts.end()})});
    return Json::Object(std::move(banks)).Write();
}

void RemoteBankVersionInfo::UpdateVersionInfo(const std::string& bank, std::string version, std::string md5)
{
    versionInfos[bank] = {std::move(version), std::move(md5), ToText(FileTimeOf(Clock::UtcNow()))};
}

std::string RemoteBankVersionInfo::TextOf(std::string_view bank, size_t index) const
{
    const auto found = versionInfos.find(bank);
    return found != versionInfos.end() && index < found->second.size() ? found->second[index] : "";
}

int64_t RemoteBankVersionInfo::NumberOf(std::string_view bank, const char* caller) const
{
    const std::string text = TextOf(bank, NumberIndex);
    const std::optional<int64_t> number = ParseLong(text);
    if (!number && !text.empty()) GameLog::DevError("{0} convert to time fail: {1}", caller, text);
    return number.value_or(0);
}

}
