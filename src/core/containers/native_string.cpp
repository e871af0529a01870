/*
 * Builds a text within a fixed room. Each kind of value is measured in units of the stored text
 * and passed to `Need` before anything is appended, so a value that doesn't fit throws without
 * leaving a part of itself. Paths are made from the same additions.
 */
#include "core/containers/native_string.h"

#include "core/text.h"
#include "host/device/log.h"

#include <algorithm>
#include <stdexcept>

namespace Draxen
{

namespace
{

bool IsAscii(std::string_view text)
{
    return std::all_of(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) < 0x80; });
}

}

template <class Unit>
NativeText<Unit>::NativeText(int capcity) : capcity(capcity)
{
    if (capcity <= 0) throw std::invalid_argument("Capcity must > 0!");
    text.reserve(static_cast<size_t>(capcity));
}

template <class Unit>
void NativeText<Unit>::Need(size_t room) const
{
    // With `capcity` 10 and 3 units present, a string of 5 passes (3 + 6 = 9) and one of 6 throws.
    if (text.size() + room >= static_cast<size_t>(capcity)) throw std::out_of_range("the text doesn't fit");
}

template <class Unit>
void NativeText<Unit>::Add(char16_t c)
{
    Need(2);
    text += static_cast<Unit>(c);
}

template <class Unit>
void NativeText<Unit>::Add(int value)
{
    const std::string number = std::to_string(value);
    // With `capcity` 10 and 7 units present, 12 fits and fills 9; a single digit asks for two
    // places, as a character does.
    Need(std::max<size_t>(2, number.size()));  // only a number may take the last place
    text.append(number.begin(), number.end());
}

template <class Unit>
void NativeText<Unit>::Add(std::string_view str)
{
    if (IsAscii(str)) {
        Need(str.size() + 1);
        text.append(str.begin(), str.end());
    } else {
        // Counted after conversion: "中文" needs 2 units, not its 6 bytes.
        const std::u16string units = ToUtf16(str);
        Need(units.size() + 1);
        for (const char16_t unit : units) text += static_cast<Unit>(unit);
    }
}

template <class Unit>
void NativeText<Unit>::Add(const NativeText& str)
{
    Need(str.text.size() + 1);
    text += str.text;
}

template <class Unit>
void NativeText<Unit>::AddPath(std::string_view str)
{
    Add(str);
    // Looks at the whole text, so an empty `str` after "a/" adds no second slash, and an empty
    // text gets none.
    if (!text.empty() && text.back() != '/') Add('/');
}

template <class Unit>
void NativeText<Unit>::CombinePath(std::string_view p1, std::string_view p2)
{
    AddPath(p1);
    Add(p2);
}

template <class Unit>
std::string NativeText<Unit>::ToString() const
{
    // Built from a bare pointer, the view stops at the first zero.
    const std::basic_string_view<Unit> units(text.c_str());
    if constexpr (sizeof(Unit) == 1)
        return IsAscii(units) ? std::string(units) : ToUtf8(ToUtf16(units));
    else
        return ToUtf8(units);
}

// The member bodies are visible only here, and the header declares both instantiations `extern`,
// so another `Unit` needs a line in each place.
template class NativeText<char>;
template class NativeText<char16_t>;

void NativeUString::Test()
{
    NativeUString text(1024);
    text.Add("english", "中文", "にほんご", "ру́сский язы́к", 12345, -12345);
    Log::Write(LogType::Message, text.ToString());
}

}
