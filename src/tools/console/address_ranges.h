#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace Draxen
{

/// A set of IPv4 addresses.
class AddressRanges
{
public:
    /// From "10.0.0.0/8, 192.168.1.17". An entry that is neither a range nor an address is logged and left out.
    explicit AddressRanges(std::string_view list);

    bool Contains(std::string_view dottedAddress) const;

private:
    struct Range {
        uint32_t network, mask;
    };
    std::vector<Range> ranges;
};

}
