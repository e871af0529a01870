#include "tools/console/address_ranges.h"

#include "core/game_log.h"
#include "core/names.h"

namespace Draxen
{

static std::optional<uint32_t> ParseAddress(std::string_view dotted)
{
    const std::vector<std::string> parts = Split(dotted, '.');
    if (parts.size() != 4) return std::nullopt;
    uint32_t address = 0;
    for (const std::string& part : parts) {
        const int number = ParseInt(part).value_or(-1);
        if (number < 0 || number > 255) return std::nullopt;
        address = address << 8 | static_cast<uint32_t>(number);
    }
    return address;
}

AddressRanges::AddressRanges(std::string_view list)
{
    for (const std::string& entry : Split(list, ',')) {
        if (Trim(entry).empty()) continue;
        const size_t slash = entry.find('/');
        const std::optional<uint32_t> address = ParseAddress(entry.substr(0, slash));
        const int bits = slash == entry.npos ? 32 : ParseInt(entry.substr(slash + 1)).value_or(-1);
        if (!address || bits < 0 || bits > 32) {
            GameLog::Error("\"{0}\" is no range of addresses", Trim(entry));
            continue;
        }
        const auto mask = static_cast<uint32_t>(~uint64_t{0} << (32 - bits));
        ranges.push_back({*address & mask, mask});
    }
}

bool AddressRanges::Contains(std::string_view dottedAddress) const
{
    const std::optional<uint32_t> address = ParseAddress(dottedAddress);
    return address && std::ranges::any_of(ranges, [&](const Range& range) { return (*address & range.mask) == range.network; });
}

}
