/*
 * Gives each distinct tag text a number, so that a `Tag` needs to hold only that. All tags share
 * one table, which only grows, so numbers stay valid.
 */
#include "host/scene/tag.h"

#include "host/object/name_map.h"

#include <deque>

namespace host
{

namespace
{

struct Tags {
    // Appending to a deque leaves references to its strings valid, and `Tag::text` hands them out.
    std::deque<std::string> texts;  // by number
    NameMap<uint32_t> numbers;

    uint32_t NumberOf(std::string_view text)
    {
        if (const auto known = numbers.find(text); known != numbers.end()) return known->second;
        const uint32_t number = static_cast<uint32_t>(texts.size());
        numbers.emplace(texts.emplace_back(text), number);
        return number;
    }
    static Tags& Get()
    {
        static Tags& tags = *[] {
            auto* const made = new Tags;
            // Entered first, so it gets number 0.
            made->NumberOf("Untagged");
            return made;
        }();
        return tags;
    }
};

}

Tag& Tag::operator=(std::string_view text)
{
    number = Tags::Get().NumberOf(text);
    return *this;
}

const std::string& Tag::text() const
{
    return Tags::Get().texts[number];
}

}
