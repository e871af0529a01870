#pragma once

#include <memory>
#include <optional>
#include <string_view>

namespace Draxen
{

/// A compiled regular expression over 16-bit units. Surrogates are characters of their own.
class TextPattern
{
public:
    struct Match {
        size_t start = 0, end = 0;
        std::u16string_view groups[2];  // the first two, within the searched text
    };

    explicit TextPattern(std::u16string_view pattern);  // throws `std::invalid_argument` for a broken one

    bool IsFoundIn(std::u16string_view text) const;
    std::optional<Match> Find(std::u16string_view text, size_t from = 0) const;

    /// Cuts a text into its matches and what lies before, between and after them, which may be empty.
    template <class Between, class Found>
    void Split(std::u16string_view text, Between&& between, Found&& found) const
    {
        size_t at = 0;
        for (auto match = Find(text); match && match->end > at; match = Find(text, at)) {
            between(text.substr(at, match->start - at));
            found(*match);
            at = match->end;
        }
        between(text.substr(at));
    }

private:
    struct Compiled;
    std::shared_ptr<Compiled> compiled;
};

}
