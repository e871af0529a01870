/*
 * Compares, searches and joins texts, and hashes them for lookups that ignore case. The prefix and
 * suffix tests leave the case to NoCase::Equal, while the search for a part folds both texts to
 * upper case in UTF-16 first. EqualsIgnoreCase combines the two ways, and the list search and
 * IgnoreCaseComparer build on it. Upper uses one fixed locale, made at its first call, so the
 * device's language has no say.
 */
#include "core/string_util.h"

#include "core/binary.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/object/no_case.h"

#include <locale.h>
#include <cwctype>

namespace Draxen
{

namespace
{

char16_t Upper(char16_t unit)
{
    static const locale_t anyCulture = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    // Half of a surrogate pair is no letter by itself, so letters beyond 16 bits keep their case
    // and match only exactly.
    if (unit >= 0xD800 && unit < 0xE000) return unit;
    const wint_t upper = towupper_l(unit, anyCulture);
    return upper <= 0xFFFF ? static_cast<char16_t>(upper) : unit;
}

std::u16string Upper(std::string_view text)
{
    std::u16string units = ToUtf16(text);
    for (char16_t& unit : units) unit = Upper(unit);
    return units;
}

bool IsAscii(std::string_view text)
{
    return std::none_of(text.begin(), text.end(), [](char c) { return c < 0; });
}

}

bool StringUtil::CustomStartsWith(std::string_view a, std::string_view b, bool ignoreCase)
{
    if (a.size() < b.size()) return false;
    return ignoreCase ? NoCase::Equal(a.substr(0, b.size()), b) : a.starts_with(b);
}

bool StringUtil::CustomEndsWith(std::string_view a, std::string_view b, bool ignoreCase)
{
    // Must come first: with a longer `b` the subtraction below would wrap around and `substr`
    // would throw.
    if (a.size() < b.size()) return false;
    return ignoreCase ? NoCase::Equal(a.substr(a.size() - b.size()), b) : a.ends_with(b);
}

bool StringUtil::EqualsIgnoreCase(std::string_view a, std::string_view b)
{
    // The folding allocates two UTF-16 texts, so it comes last, after the cheaper tests.
    return NoCase::Equal(a, b) || (!(IsAscii(a) && IsAscii(b)) && Upper(a) == Upper(b));
}

bool StringUtil::StringContainsIgnoreCase(std::string_view str, std::string_view substr)
{
    return Upper(str).find(Upper(substr)) != std::u16string::npos;
}

bool StringUtil::ListContainsIgnoreCase(const std::vector<std::string>& list, std::string_view value)
{
    return std::any_of(list.begin(), list.end(), [&](const std::string& item) { return EqualsIgnoreCase(item, value); });
}

std::string StringUtil::Append(std::string_view s1, std::string_view s2, std::string_view s3, std::string_view s4,
                               std::string_view s5)
{
    std::string text;
    text.reserve(s1.size() + s2.size() + s3.size() + s4.size() + s5.size());
    return text.append(s1).append(s2).append(s3).append(s4).append(s5);
}

std::string StringUtil::ReadBinaryString(BinaryReader& reader, int length)
{
    // Checked before the cast, which would turn -1 into a huge size and so take all that remains.
    if (length < 0) throw std::length_error("no text has " + std::to_string(length) + " bytes");
    return std::string(reader.Take(std::min<size_t>(reader.remaining(), static_cast<size_t>(length))));
}

void SampleUtil::Describe(TypeBuilder<SampleUtil>& t)
{
    t.Name("SampleUtil");
    t.Method("SampleOn", &SampleUtil::SampleOn);
    t.Method("BeginSample", &SampleUtil::BeginSample);
    t.Method("EndSample", &SampleUtil::EndSample);
}

static const Registered<SampleUtil> registered;

}

namespace Draxen::Load
{

int IgnoreCaseComparer::GetHashCode(std::string_view s)
{
    uint32_t hash = 0;
    // Small letters count as capitals: "ab" and "AB" both give 65 * 31 + 66 = 2081. The sum is
    // unsigned, so long texts wrap around without undefined behaviour.
    const auto add = [&hash](char16_t unit) { hash = hash * 31 + (unit >= 'a' && unit <= 'z' ? unit - 32u : unit); };
    if (IsAscii(s)) {
        for (const char c : s) add(static_cast<char16_t>(c));
    } else {
        for (const char16_t unit : ToUtf16(s)) add(unit);
    }
    return static_cast<int>(hash);
}

}
