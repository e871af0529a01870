#pragma once

#include <memory>
#include <string_view>

namespace Draxen
{

/// A compiled regular expression over 16-bit units. Surrogates are characters of their own.
class TextPattern
{
public:
    explicit TextPattern(std::u16string_view pattern);  // throws `std::invalid_argument` for a broken one

    bool IsFoundIn(std::u16string_view text) const;

private:
    struct Compiled;
    std::shared_ptr<Compiled> compiled;
};

}
