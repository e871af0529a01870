/*
 * Turns values into text and text into values, with the same result whatever the user's language
 * settings for numbers. FormatList walks a pattern and hands each item to AppendItem, which picks
 * the value, lets TextValue write it and then pads what was written. Numbers with a format become
 * a Decimal, which is rounded as a row of digits and written by AppendDigits; those without one go
 * through AppendGeneral or std::to_string. The parsers share ParseWhole and report failure as an
 * empty optional, whereas formatting throws.
 */
#include "core/text.h"

#include <charconv>
#include <stdexcept>

namespace host
{

namespace
{

// Bounds the padding that a pattern can ask for, on either side, and keeps the width in a range
// where `std::abs` can't overflow.
constexpr int MAX_WIDTH = 999999;

/// A number in decimal: its significant digits and the place of the point among them. Formats round from these,
/// with halves away from zero, and keep 7 of a float and 15 of a double.
struct Decimal {
    bool negative = false;
    std::string digits;  // empty for zero
    int point = 0;       // 12.5 is "125" with the point at 2

    // Reads the digits back from scientific notation: 12.5 with 7 digits prints as "1.250000e+01",
    // which leaves "1250000" and the point at 1 + 1 = 2, then "125" once stripped. The value must
    // be finite, because "inf" and "nan" have no 'e' to stop the loop.
    Decimal(double value, int significant)
    {
        char text[40];
        std::snprintf(text, sizeof text, "%.*e", significant - 1, value);
        const char* at = text;
        if (*at == '-') ++at, negative = true;
        for (; *at != 'e'; ++at) {
            if (*at != '.') digits += *at;
        }
        point = std::atoi(at + 1) + 1;
        Strip();
    }
    explicit Decimal(int64_t value) : negative(value < 0)
    {
        // Negated as unsigned, since the lowest int64_t has no positive counterpart.
        digits = std::to_string(negative ? 0 - static_cast<uint64_t>(value) : static_cast<uint64_t>(value));
        point = static_cast<int>(digits.size());
        Strip();
    }

    // Cuts after `decimals` places and carries upwards. 9.995 to two places keeps "999", sees the
    // 5, turns the nines into zeros and puts a 1 in front, moving the point from 1 to 2: that is
    // 10.
    void RoundTo(int decimals)
    {
        const int kept = point + decimals;
        if (kept >= static_cast<int>(digits.size())) return;
        // With `kept` below zero the first digit lies beyond the place that decides, so the number
        // becomes zero. At exactly zero it may still round up: 0.005 to two places becomes 0.01.
        const bool up = kept >= 0 && digits[static_cast<size_t>(kept)] >= '5';
        digits.resize(static_cast<size_t>(std::max(kept, 0)));
        if (up) {
            int i = kept - 1;
            for (; i >= 0 && digits[static_cast<size_t>(i)] == '9'; --i) digits[static_cast<size_t>(i)] = '0';
            if (i >= 0) {
                ++digits[static_cast<size_t>(i)];
            } else {
                digits.insert(digits.begin(), '1');
                ++point;
            }
        }
        Strip();
    }

    // Places outside the stored digits read as '0', which supplies both the leading zeros of "000"
    // and the zeros that Strip removed.
    char At(int place) const  // 0 is the first digit before the point, -1 the next one after it
    {
        const int i = point - 1 - place;
        return i >= 0 && i < static_cast<int>(digits.size()) ? digits[static_cast<size_t>(i)] : '0';
    }

private:
    // Drops zeros at the end without moving the point, so 100 is "1" with the point at 3. A number
    // that is or has been rounded to zero loses its sign here, so -0.001 with "F2" is "0.00".
    void Strip()
    {
        while (!digits.empty() && digits.back() == '0') digits.pop_back();
        if (digits.empty()) negative = false, point = 0;
    }
};

/// Which digits of a number are written.
struct Picture {
    int wholeDigits = 1;       // at least
    int decimals = 0;          // always written
    int optionalDecimals = 0;  // after those, without trailing zeros
    bool grouped = false;
};

// Only counts marks, so their order within each half doesn't matter. "#,0" gives one whole digit
// and grouping, "0.##" one whole digit and two optional decimals. A '#' before the point adds
// nothing: "#.##" writes 0.5 as ".5".
Picture ReadPicture(std::string_view format)
{
    const size_t point = std::min(format.find('.'), format.size());
    const std::string_view whole = format.substr(0, point), fraction = format.substr(point);
    const auto count = [](std::string_view part, char mark) { return static_cast<int>(std::ranges::count(part, mark)); };
    return {count(whole, '0'), count(fraction, '0'), count(fraction, '#'), count(whole, ',') > 0};
}

// Takes the number by value because it rounds it. A comma follows each place that is a multiple of
// three, except the last: 1234567 has them after places 6 and 3 and becomes "1,234,567".
void AppendDigits(std::string& out, Decimal number, const Picture& picture)
{
    number.RoundTo(picture.decimals + picture.optionalDecimals);
    if (number.negative) out += '-';
    for (int place = std::max(number.point, picture.wholeDigits) - 1; place >= 0; --place) {
        out += number.At(place);
        if (picture.grouped && place > 0 && place % 3 == 0) out += ',';
    }
    // The digits left after rounding tell how many optional decimals are needed. With "0.##", 1.5
    // has two digits and the point at 1, so one decimal; 2 has none and gets no point either.
    const int decimals = std::max(picture.decimals, static_cast<int>(number.digits.size()) - number.point);
    if (decimals > 0) out += '.';
    for (int place = -1; place >= -decimals; --place) out += number.At(place);
}

void AppendGeneral(std::string& out, double value, int significant)
{
    // Handled apart because a negative zero would print as "-0".
    if (value == 0) {
        out += '0';
        return;
    }
    char text[40];
    std::snprintf(text, sizeof text, "%.*G", significant, value);
    out += text;
}

[[noreturn]] void FailFormat(std::string_view format)
{
    throw std::invalid_argument("no format for this value: " + std::string(format));
}

template <class T>
std::optional<T> ParseWhole(std::string_view text)
{
    text = Trim(text);
    // `from_chars` takes no leading plus, so it is removed here; the second test keeps "+-5" from
    // passing as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be used up, so "12a" gives none rather than 12.
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

}

void TextValue::AppendTo(std::string& out, std::string_view format) const
{
    switch (kind) {
        case Kind::None: break;
        case Kind::Text: out += text; break;
        case Kind::Character: out += static_cast<char>(integer); break;
        case Kind::Vector2: AppendParts(out, 2, format.empty() ? "F2" : format); break;
        case Kind::Vector3: AppendParts(out, 3, format.empty() ? "F2" : format); break;
        case Kind::Vector4: AppendParts(out, 4, format.empty() ? "F2" : format); break;
        case Kind::Quaternion: AppendParts(out, 4, format.empty() ? "F5" : format); break;
        // The name goes in first, then the parts in brackets, as in "RGBA(1.000, 0.000, 0.000,
        // 1.000)".
        case Kind::Color: AppendParts(out += "RGBA", 4, format.empty() ? "F3" : format); break;
        default: AppendNumber(out, format);
    }
}

void TextValue::AppendParts(std::string& out, size_t count, std::string_view format) const
{
    for (size_t i = 0; i < count; ++i) {
        out += i == 0 ? "(" : ", ";
        // Each part becomes a float value of its own, so it is limited to a float's 7 digits.
        TextValue(parts[i]).AppendNumber(out, format);
    }
    out += ')';
}

void TextValue::AppendNumber(std::string& out, std::string_view format) const
{
    const bool whole = kind == Kind::Integer || kind == Kind::Unsigned;
    // Must return before a Decimal is made, which needs a finite number. The format is ignored for
    // these.
    if (!whole && !std::isfinite(number)) {
        out += std::isnan(number) ? "NaN" : number > 0 ? "Infinity" : "-Infinity";
        return;
    }
    const int significant = kind == Kind::Float ? 7 : 15;
    if (format.empty()) {
        if (kind == Kind::Integer) out += std::to_string(integer);
        if (kind == Kind::Unsigned) out += std::to_string(static_cast<uint64_t>(integer));
        if (!whole) AppendGeneral(out, number, significant);
        return;
    }

    const Decimal decimal = whole ? Decimal(integer) : Decimal(number, significant);
    // Pictures are told from letter formats by their characters alone. From here on the format
    // starts with something else and may carry a digit count.
    if (format.find_first_not_of("0#.,") == std::string_view::npos) {
        AppendDigits(out, decimal, ReadPicture(format));
        return;
    }
    int digits = -1;
    if (format.size() > 1) {
        const std::optional<int32_t> given = ParseInt(format.substr(1));
        // The limit also keeps the hexadecimal text below within its buffer.
        if (!given || *given < 0 || *given > 99) FailFormat(format);
        digits = *given;
    }
    const int decimals = digits < 0 ? 2 : digits;
    const char letter = format[0];
    switch (letter) {
        case 'D':
        case 'd':
            if (!whole) FailFormat(format);
            // The sign isn't counted among the digits: -5 with "D3" is "-005".
            AppendDigits(out, decimal, {.wholeDigits = std::max(digits, 1)});
            break;
        case 'X':
        case 'x': {
            if (!whole) FailFormat(format);
            char text[120];
            std::snprintf(text, sizeof text, letter == 'X' ? "%0*lX" : "%0*lx", std::max(digits, 1),
                          static_cast<unsigned long>(integer));
            out += text;
            break;
        }
        case 'F':
        case 'f': AppendDigits(out, decimal, {.decimals = decimals}); break;
        case 'N':
        case 'n': AppendDigits(out, decimal, {.decimals = decimals, .grouped = true}); break;
        default: FailFormat(format);
    }
}

/// `item` is what stands between the braces: "index,width:format".
static void AppendItem(std::string& out, std::string_view item, std::string_view pattern, std::initializer_list<TextValue> values)
{
    const size_t colon = std::min(item.find(':'), item.size());
    // Only a comma before the colon starts a width; in "0:#,0" the comma belongs to the format.
    const size_t comma = std::min(item.find(','), colon);
    const std::optional<int32_t> index = ParseInt(item.substr(0, comma));
    if (!index || *index < 0 || static_cast<size_t>(*index) >= values.size())
        throw std::invalid_argument("no value for {" + std::string(item) + "}: " + std::string(pattern));
    const std::optional<int32_t> width = comma < colon ? ParseInt(item.substr(comma + 1, colon - comma - 1)) : 0;
    if (!width || *width < -MAX_WIDTH || *width > MAX_WIDTH)
        throw std::invalid_argument("broken pattern: " + std::string(pattern));

    const size_t start = out.size();
    values.begin()[*index].AppendTo(out, colon < item.size() ? item.substr(colon + 1) : std::string_view());
    if (*width == 0) return;
    // Measured in UTF-16 units of what was just appended, not in bytes, so an accented letter
    // takes one place. A text longer than the width is never cut.
    const int missing = std::abs(*width) - static_cast<int>(ToUtf16(std::string_view(out).substr(start)).size());
    if (missing > 0) out.insert(*width > 0 ? start : out.size(), static_cast<size_t>(missing), ' ');
}

std::string FormatList(std::string_view pattern, std::initializer_list<TextValue> values)
{
    std::string out;
    out.reserve(pattern.size() + values.size() * 8);
    for (size_t i = 0; i < pattern.size(); ++i) {
        const char c = pattern[i];
        if (c != '{' && c != '}') {
            out += c;
            continue;
        }
        // Doubled braces are looked for before items, so "{{{0}}}" with 5 gives "{5}".
        if (i + 1 < pattern.size() && pattern[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        const size_t end = pattern.find('}', i);
        // The first closing brace ends an item, so a format can't contain one. A closing brace on
        // its own is as broken as an item that never ends.
        if (c == '}' || end == std::string_view::npos) throw std::invalid_argument("broken pattern: " + std::string(pattern));
        AppendItem(out, pattern.substr(i + 1, end - i - 1), pattern, values);
        i = end;
    }
    return out;
}

std::string ToText(TextValue value)
{
    std::string out;
    value.AppendTo(out);
    return out;
}

// There is always one piece more than there are separators: "a,,b" gives "a", "" and "b", and an
// empty text gives one empty piece.
std::vector<std::string> Split(std::string_view text, char separator)
{
    std::vector<std::string> pieces;
    for (;;) {
        const size_t end = text.find(separator);
        pieces.emplace_back(text.substr(0, end));
        if (end == std::string_view::npos) return pieces;
        text.remove_prefix(end + 1);
    }
}

std::string Join(const std::vector<std::string>& pieces, std::string_view separator)
{
    std::string text;
    for (const std::string& piece : pieces) {
        // Compares addresses, not contents, so a later piece equal to the first still gets its
        // separator.
        if (&piece != &pieces.front()) text += separator;
        text += piece;
    }
    return text;
}

std::string_view Trim(std::string_view text)
{
    static constexpr std::string_view blanks = " \t\r\n\v\f";
    const size_t first = text.find_first_not_of(blanks);
    // Without this a text of blanks alone would call `substr` with a start past its end, which
    // throws.
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to)
{
    std::string out;
    // An empty `from` would be found forever without moving on, so the text then stays as it is.
    // What was put in isn't searched again: "aaa" with "aa" replaced by "a" gives "aa".
    for (size_t found; !from.empty() && (found = text.find(from)) != std::string_view::npos;
         text.remove_prefix(found + from.size())) {
        out.append(text.substr(0, found)).append(to);
    }
    return out.append(text);
}

std::optional<int32_t> ParseInt(std::string_view text)
{
    return ParseWhole<int32_t>(text);
}

std::optional<int64_t> ParseLong(std::string_view text)
{
    return ParseWhole<int64_t>(text);
}

std::optional<double> ParseDouble(std::string_view text)
{
    return ParseWhole<double>(text);
}

std::string DecodeText(std::string bytes)
{
    if (bytes.starts_with("\xEF\xBB\xBF")) return bytes.substr(3);
    const bool little = bytes.starts_with("\xFF\xFE");
    if (!little && !bytes.starts_with("\xFE\xFF")) return bytes;
    std::u16string units;
    // Starts behind the two bytes of the mark and stops before an odd byte at the end, which is
    // dropped. After the mark FF FE, the bytes 41 00 make the unit 0x0041, "A".
    for (size_t i = 2; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<unsigned char>(bytes[i]), second = static_cast<unsigned char>(bytes[i + 1]);
        units += static_cast<char16_t>(little ? second << 8 | first : first << 8 | second);
    }
    return ToUtf8(units);
}

}
