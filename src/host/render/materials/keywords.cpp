/*
 * Gives each keyword name a small number from one process-wide table and keeps every set as an
 * ascending list of such numbers. Set is where a name enters the table; Has merely looks it up.
 * Because the lists are sorted and free of repeats, equal sets compare equal whatever the order of
 * switching.
 */
#include "host/render/materials/keywords.h"

#include <algorithm>
#include <deque>
#include <stdexcept>
#include <string>
#include <unordered_map>

namespace host
{

namespace
{

struct KeywordTable {
    // A deque leaves its strings in place when it grows, which the views used as map keys depend
    // on.
    std::deque<std::string> names;
    std::unordered_map<std::string_view, uint16_t> numbers;

    static KeywordTable& Get()
    {
        static KeywordTable& table = *new KeywordTable;
        return table;
    }
};

}

bool Keywords::Set(std::string_view name, bool on)
{
    KeywordTable& table = KeywordTable::Get();
    auto known = table.numbers.find(name);
    if (known == table.numbers.end()) {
        // Switching off an unknown name changes nothing, so it takes up no number.
        if (!on || name.empty()) return false;
        // Numbers run from 0 to 65535; the check stops before the cast below would wrap.
        if (table.names.size() > UINT16_MAX) throw std::length_error("too many shader keywords");
        table.names.emplace_back(name);
        known = table.numbers.emplace(table.names.back(), static_cast<uint16_t>(table.names.size() - 1)).first;
    }
    const uint16_t number = known->second;
    const auto place = std::lower_bound(numbers.begin(), numbers.end(), number);
    const bool isOn = place != numbers.end() && *place == number;
    if (on == isOn) return false;
    if (on)
        numbers.insert(place, number);
    else
        numbers.erase(place);
    return true;
}

bool Keywords::Has(std::string_view name) const
{
    const KeywordTable& table = KeywordTable::Get();
    const auto known = table.numbers.find(name);
    return known != table.numbers.end() && std::binary_search(numbers.begin(), numbers.end(), known->second);
}

void Keywords::Clear()
{
    numbers.clear();
}

std::vector<std::string_view> Keywords::names() const
{
    std::vector<std::string_view> names;
    for (const uint16_t number : numbers) names.push_back(KeywordTable::Get().names[number]);
    // The numbers follow the order of first use, so the texts need a sort of their own.
    std::sort(names.begin(), names.end());
    return names;
}

void Keywords::Merge(const Keywords& other)
{
    for (const uint16_t number : other.numbers) {
        const auto place = std::lower_bound(numbers.begin(), numbers.end(), number);
        // Inserting at the lower bound keeps the order: {1, 4} merged with {2, 4} gives {1, 2, 4}.
        if (place == numbers.end() || *place != number) numbers.insert(place, number);
    }
}

}
