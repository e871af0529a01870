#pragma once

#include "core/names.h"

#include <string>
#include <string_view>

namespace Draxen
{

/// Builds a short text without growing: what doesn't fit throws `std::out_of_range` and leaves the text as it was.
/// It counts characters of 16 bits. `Unit` says how much of them is kept.
template <class Unit>
class NativeText
{
public:
    explicit NativeText(int capcity);  // the room for the text and its end

    int Length() const { return static_cast<int>(text.size()); }
    int Capcity() const { return capcity; }
    void Clear() { text.clear(); }
    std::string ToString() const;  // ends at a zero character

    void Add(std::string_view str);
    void Add(char c) { Add(std::string_view(&c, 1)); }
    void Add(char16_t c);
    void Add(int value);
    void Add(const NativeText& str);
    template <class First, class Second, class... More>
    void Add(const First& first, const Second& second, const More&... more)
    {
        Add(first);
        Add(second, more...);
    }

    /// The values with `c` between them.
    template <class First, class... More>
    void Join(char c, const First& first, const More&... more)
    {
        Add(first);
        (Add(c, more), ...);
    }

    void AddPath(std::string_view str);  // closed by a "/"
    void CombinePath(std::string_view p1, std::string_view p2);

private:
    void Need(size_t room) const;

    std::basic_string<Unit> text;
    int capcity;
};

extern template class NativeText<char>;
extern template class NativeText<char16_t>;

/// For ASCII text, such as the names of assets. Of other characters it keeps the low byte.
using NativeString = NativeText<char>;

/// For any text.
class NativeUString : public NativeText<char16_t>
{
public:
    using NativeText::NativeText;
    static void Test();  // writes a line in several scripts to the log
};

}
