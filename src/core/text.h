#pragma once

#include "host/maths/values.h"
#include "host/object/type.h"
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

/// One value of a message. It refers to a text that it is given, and must not outlive that.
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
    TextValue(std::same_as<char> auto value) : kind(Kind::Character), integer(value) {}
    TextValue(const Vector2& v) : kind(Kind::Vector2), parts{v.x, v.y} {}
    TextValue(const Vector3& v) : kind(Kind::Vector3), parts{v.x, v.y, v.z} {}
    TextValue(const Vector4& v) : kind(Kind::Vector4), parts{v.x, v.y, v.z, v.w} {}
    TextValue(const Quaternion& q) : kind(Kind::Quaternion), parts{q.x, q.y, q.z, q.w} {}
    TextValue(const Color& c) : kind(Kind::Color), parts{c.r, c.g, c.b, c.a} {}
    /// The value's name where the enumeration is described and has one, else its number.
    template <class E>
        requires std::is_enum_v<E>
    TextValue(E value) : TextValue(static_cast<int64_t>(value))
    {
        const std::string_view name = TypeOf<E>().ValueName(integer);
        if (!name.empty()) *this = name;
    }

    bool IsNone() const { return kind == Kind::None; }
    void AppendTo(std::string& out, std::string_view format = {}) const;

private:
    enum class Kind : uint8_t {
        None,
        Integer,
        Unsigned,
        Float,
        Double,
        Text,
        Character,
        Vector2,
        Vector3,
        Vector4,
        Quaternion,
        Color
    };

    void AppendNumber(std::string& out, std::string_view format) const;
    void AppendParts(std::string& out, size_t count, std::string_view format) const;

    Kind kind;
    union {
        int64_t integer;
        double number;
        std::string_view text;
        float parts[4];
    };
};

std::string FormatList(std::string_view pattern, std::initializer_list<TextValue> values);

/// Fills "{0}", "{1:D2}" and so on; "{{" and "}}" are braces. "{0,5}" pads to five places on the left, "{0,-5}" on the right.
/// Formats: D, X, F and N with a number of digits, and pictures such as "000", "0.00", "0.##" and "#,0".
/// A vector is "(1.00, 2.00, 3.00)"; a format applies to each of its parts.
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
