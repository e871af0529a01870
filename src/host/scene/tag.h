#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace host
{

/// What an object counts as, such as "MainCamera". The text of each one is kept once for all objects.
class Tag
{
public:
    Tag& operator=(std::string_view text);
    const std::string& text() const;  // "Untagged" as long as nobody sets it

    friend bool operator==(Tag tag, std::string_view text) { return tag.text() == text; }

private:
    uint32_t number = 0;
};

}
