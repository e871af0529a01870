#pragma once

#include "host/object/utf16.h"

#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// In `host`, so that every root namespace sees it.
namespace host
{

/// One value of a message: written as the system writes it.
class TextValue
{
public:
    TextValue(std::same_as<bool> auto value) : TextValue(std::string_view(value ? "True" : "False")) {}
    TextValue(int32_t value) : kind(Kind::Integer), integer(value) {}
    TextValue(int64_t value) : kind(Kind::Integer), integer(value) {}
    TextValue(uint32_t value) : kind(Kind::Integer), integer(value) {}
    TextValue(uint64_t value) : kind(Kind::Unsigned), integer(static_cast<int64_t>(value)) {}
    TextValue(float value) : kind(Kind::Float), number(value) {}
    TextValue(double value) : kind(Kind::Double), number(value) {}
    TextValue(std::string_view text) : kind(Kind::Text), text(text) {}
    TextValue(std::nullptr_t) : kind(Kind::None), integer(0) {}
    TextValue(const char* text) : kind(text ? Kind::Text : Kind::None), text(text ? text : "") {}
    TextValue(const std::string& text) : TextValue(std::string_view(text)) {}

    bool IsNone() const { return kind == Kind::None; }
    void AppendTo(std::string& out, std::string_view format = {}) const;

private:
    enum class Kind : uint8_t { None, Integer, Unsigned, Float, Double, Text };
    Kind kind;
    union {
        int64_t integer;
        double number;
        std::string_view text;
    };
};

std::string FormatList(std::string_view pattern, std::initializer_list<TextValue> values);

/// Fills "{0}", "{1:D2}" and so on; "{{" and "}}" are braces. Formats: D, X, F and N with a number of digits, and "000".
/// Throws `std::invalid_argument` for a broken pattern and a missing value.
template <class... A>
std::string Format(std::string_view pattern, const A&... values)
{
    return FormatList(pattern, {TextValue(values)...});
}

/// A number or a bool as messages show it: 3.0f is "3", 1e-5f is "1E-05".
std::string ToText(TextValue value);

std::vector<std::string> Split(std::string_view text, char separator);  // keeps empty pieces
std::string Join(const std::vector<std::string>& pieces, std::string_view separator);
std::string_view Trim(std::string_view text);
std::string Replace(std::string_view text, std::string_view from, std::string_view to);  // every `from`

/// None for a text that is no whole number, or one out of range. Blanks around it don't matter.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<int64_t> ParseLong(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);

/// A text file's content without its byte-order mark, which may also announce 16-bit units.
std::string DecodeText(std::string bytes);

}
