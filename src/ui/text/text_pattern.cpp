/*
 * Wraps PCRE2 for searches in UTF-16 text: the constructor compiles a pattern, and the searches
 * run it and translate the raw offsets into views of the searched text. Copies of a pattern share
 * one match block, which each search overwrites, so they mustn't search at the same time.
 */
#include "ui/text/text_pattern.h"

#include "host/object/utf16.h"

// Must come before the include, as it picks the 16-bit functions.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>
#include <stdexcept>

namespace Draxen
{

struct TextPattern::Compiled {
    pcre2_code* code = nullptr;
    // Room for the whole match and two groups.
    pcre2_match_data* match = pcre2_match_data_create(3, nullptr);

    ~Compiled()
    {
        pcre2_match_data_free(match);
        pcre2_code_free(code);
    }
};

static PCRE2_SPTR UnitsOf(std::u16string_view text)
{
    // An empty view may hold a null pointer.
    return reinterpret_cast<PCRE2_SPTR>(text.empty() ? u"" : text.data());
}

TextPattern::TextPattern(std::u16string_view pattern) : compiled(std::make_shared<Compiled>())
{
    int error = 0;
    PCRE2_SIZE offset = 0;
    compiled->code = pcre2_compile(UnitsOf(pattern), pattern.size(), PCRE2_ALT_BSUX, &error, &offset, nullptr);
    if (!compiled->code) throw std::invalid_argument("Broken pattern " + host::ToUtf8(pattern) + " at " + std::to_string(offset));
}

bool TextPattern::IsFoundIn(std::u16string_view text) const
{
    return pcre2_match(compiled->code, UnitsOf(text), text.size(), 0, 0, compiled->match, nullptr) >= 0;
}

std::optional<TextPattern::Match> TextPattern::Find(std::u16string_view text, size_t from) const
{
    const int count = pcre2_match(compiled->code, UnitsOf(text), text.size(), from, 0, compiled->match, nullptr);
    if (count < 0) return {};
    const PCRE2_SIZE* bounds = pcre2_get_ovector_pointer(compiled->match);
    Match match{bounds[0], bounds[1], {}};
    for (int group = 1; group <= 2; ++group) {
        const PCRE2_SIZE start = bounds[2 * group], end = bounds[2 * group + 1];
        // For (a)|(b), a match of "b" leaves group 1 unset, while one of "a" returns a count of 2.
        const bool isSet = (count == 0 || group < count) && start != PCRE2_UNSET;  // 0: there are more than fit
        if (isSet) match.groups[group - 1] = text.substr(start, end - start);
    }
    return match;
}

}
