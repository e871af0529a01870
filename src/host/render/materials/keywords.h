#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace host
{

/// The shader keywords that are switched on somewhere. Their names are numbered, so that switching makes no text.
class Keywords
{
public:
    bool Set(std::string_view name, bool on);  // false when it was so already
    bool Has(std::string_view name) const;
    void Clear();

    std::vector<std::string_view> names() const;  // by name
    const std::vector<uint16_t>& ids() const { return numbers; }
    void Merge(const Keywords& other);

    friend bool operator==(const Keywords&, const Keywords&) = default;

private:
    std::vector<uint16_t> numbers;  // ascending
};

}
