/*
 * Reads rich text tags and turns them into a kind and a style index for each character, plus lists
 * of quads and links. `FindTags` collects well-formed tags and pairs them through a stack; `Parse`
 * then walks them in text order, keeping a second stack of the styles around the current place.
 * Tags without a partner or with a bad value stay visible as ordinary text. The indices go with
 * the text that was parsed, and the views in `tags` point into it.
 */
#include "host/ui/text/text_markup.h"

#include "host/ui/text/font.h"

#include <algorithm>
#include <charconv>

namespace host
{

namespace
{

std::u16string_view Unquoted(std::u16string_view value)
{
    // Strips a pair of double quotes; a single one stays and makes the value invalid as a number
    // or color.
    if (value.size() >= 2 && value.front() == u'"' && value.back() == u'"') return value.substr(1, value.size() - 2);
    return value;
}

std::optional<float> ParseNumber(std::u16string_view text)
{
    text = Unquoted(text);
    float number = 0, place = 0;
    if (text.empty()) return {};
    for (const char16_t c : text) {
        if (c == u'.' && place == 0) {
            // From here `place` is the weight of the last digit, and being no longer 0 it refuses
            // a second point. "12.5" gives 12, then adds 5 * 0.1. Signs and exponents are refused.
            place = 1;
        } else if (c >= u'0' && c <= u'9') {
            const float digit = static_cast<float>(c - u'0');
            if (place == 0)
                number = number * 10 + digit;
            else
                number += digit * (place /= 10);
        } else {
            return {};
        }
    }
    return number;
}

std::optional<Color32> ColorOf(std::u16string_view text)
{
    text = Unquoted(text);
    char plain[16];
    // Longer than any color name or hex form, so it cannot be one.
    if (text.size() > sizeof plain) return {};
    const char* const end =
        std::transform(text.begin(), text.end(), plain, [](char16_t c) { return c < 128 ? static_cast<char>(c) : '?'; });
    return TextMarkup::ParseColor({plain, end});
}

/// Of `size=20 width=1 /`.
float Attribute(std::u16string_view tag, std::u16string_view name, float otherwise)
{
    // The name includes its `=`. In `size=20 width=1 /`, looking for `width=` leaves `1 /`, which
    // is cut at the blank to 1. A missing or unreadable value gives `otherwise`.
    const size_t at = tag.find(name);
    if (at == tag.npos) return otherwise;
    const std::u16string_view rest = tag.substr(at + name.size());
    return ParseNumber(rest.substr(0, rest.find_first_of(u" /"))).value_or(otherwise);
}

}

std::optional<Color32> TextMarkup::ParseColor(std::string_view text)
{
    static constexpr std::pair<std::string_view, uint32_t> names[] = {
        {"aqua", 0x00FFFF},     {"black", 0x000000},   {"blue", 0x0000FF},   {"brown", 0xA52A2A},  {"cyan", 0x00FFFF},
        {"darkblue", 0x0000A0}, {"fuchsia", 0xFF00FF}, {"green", 0x008000},  {"grey", 0x808080},   {"lightblue", 0xADD8E6},
        {"lime", 0x00FF00},     {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"navy", 0x000080},   {"olive", 0x808000},
        {"orange", 0xFFA500},   {"purple", 0x800080},  {"red", 0xFF0000},    {"silver", 0xC0C0C0}, {"teal", 0x008080},
        {"white", 0xFFFFFF},    {"yellow", 0xFFFF00}};
    uint32_t value = 0;
    if (text.starts_with('#') && (text.size() == 7 || text.size() == 9)) {
        const char* const end = text.data() + text.size();
        // The number has to use up all digits, so `#12345G` is refused.
        if (std::from_chars(text.data() + 1, end, value, 16).ptr != end) return {};
        // Six digits are opaque: `#FF8000` becomes 0xFF8000FF. Names get the same alpha below.
        if (text.size() == 7) value = value << 8 | 0xFF;
    } else {
        // Compared exactly, so capitals do not match.
        const auto found = std::find_if(std::begin(names), std::end(names), [&](const auto& name) { return name.first == text; });
        if (found == std::end(names)) return {};
        value = found->second << 8 | 0xFF;
    }
    return Color32{static_cast<uint8_t>(value >> 24), static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8),
                   static_cast<uint8_t>(value)};
}

void TextMarkup::FindTags(std::u16string_view text)
{
    static constexpr std::pair<std::u16string_view, Name> names[] = {
        {u"color", Name::Color}, {u"size", Name::Size}, {u"b", Name::Bold}, {u"i", Name::Italic}, {u"a", Name::Link}};
    tags.clear();
    open.clear();
    // Goes on right behind the last `<`, not behind its `>`, so in `<<b>` the second `<` still
    // begins a tag.
    for (size_t at = text.find(u'<'); at != text.npos; at = text.find(u'<', at + 1)) {
        const size_t end = text.find(u'>', at);
        // No later `<` can find a `>` either.
        if (end == text.npos) break;
        std::u16string_view inside = text.substr(at + 1, end - at - 1);
        const int begin = static_cast<int>(at), behind = static_cast<int>(end) + 1;
        if (inside.starts_with(u"quad ")) {
            // A quad needs no closing tag: it is its own partner and does not go on the stack.
            tags.push_back({begin, behind, Name::Quad, false, static_cast<int>(tags.size()), inside.substr(5)});
            continue;
        }
        const bool isClosing = inside.starts_with(u'/');
        if (isClosing) inside.remove_prefix(1);
        const size_t equals = inside.find(u'=');
        const auto found = std::find_if(std::begin(names), std::end(names),
                                        [&](const auto& name) { return name.first == inside.substr(0, equals); });
        if (found == std::end(names)) continue;
        const Name name = found->second;
        const bool needsValue = name != Name::Bold && name != Name::Italic;
        // An opening color, size or link must have a value; bold, italic and closing tags must
        // not. `<color>`, `<b=1>` and `</size=3>` stay text.
        if ((equals != inside.npos) != (needsValue && !isClosing)) continue;
        const std::u16string_view value = needsValue && !isClosing ? inside.substr(equals + 1) : std::u16string_view();
        if (!isClosing) {
            // `Apply` relies on this check when it reads the values without testing them again.
            if ((name == Name::Color && !ColorOf(value)) || (name == Name::Size && !ParseNumber(value))) continue;
            open.push_back(static_cast<int>(tags.size()));
        } else {
            // Only the innermost open tag can be closed. In `<b><i></b></i>` the `</b>` is
            // refused, the italic pair holds, and `<b>` stays without a partner.
            if (open.empty() || tags[static_cast<size_t>(open.back())].name != name) continue;
            tags[static_cast<size_t>(open.back())].partner = static_cast<int>(tags.size());
        }
        tags.push_back({begin, behind, name, isClosing, isClosing ? open.back() : -1, value});
        // Popped only now, because the tag above still needed its partner's index.
        if (isClosing) open.pop_back();
    }
}

bool TextMarkup::Apply(const Tag& tag, TextStyle& style, const TextStyle& plain, float scale) const
{
    switch (tag.name) {
        case Name::Color:
            style.color = *ColorOf(tag.value);
            // Uses the alpha of the plain style, not of the one around, so nested colors do not
            // fade twice. 128 in both gives 128 * 128 / 255 = 64.
            style.color.a = static_cast<uint8_t>(style.color.a * plain.color.a / 255);
            return true;
        case Name::Size: style.size = Font::PixelSize(*ParseNumber(tag.value), scale); return true;
        // Bold is bit 1 and italic bit 2, so nested tags add up to 3.
        case Name::Bold: style.style = static_cast<FontStyle>(static_cast<int>(style.style) | 1); return true;
        case Name::Italic: style.style = static_cast<FontStyle>(static_cast<int>(style.style) | 2); return true;
        // A link changes no style and needs no new entry.
        default: return false;
    }
}

void TextMarkup::Clear(const TextStyle& plain)
{
    kinds.clear(), styleOf.clear(), quadWidths.clear(), links.clear();
    // Entry 0 is the plain style, on which readers of the empty lists rely.
    styles.assign(1, plain);
}

void TextMarkup::Parse(std::u16string_view text, const TextStyle& plain, float scale)
{
    Clear(plain);
    FindTags(text);
    // Leaves `kinds` and `styleOf` empty, which stands for plain characters throughout.
    if (std::none_of(tags.begin(), tags.end(), [](const Tag& tag) { return tag.partner >= 0; })) return;

    kinds.resize(text.size(), Kind::Character);
    styleOf.resize(text.size(), 0);
    around.assign(1, 0);
    size_t done = 0;
    for (const Tag& tag : tags) {
        if (tag.partner < 0) continue;
        const auto begin = static_cast<size_t>(tag.begin), end = static_cast<size_t>(tag.end);
        // Everything since the last tag gets the style in force before this one changes it; the
        // tag itself is then hidden.
        std::fill(styleOf.begin() + static_cast<ptrdiff_t>(done), styleOf.begin() + tag.end, around.back());
        std::fill(kinds.begin() + tag.begin, kinds.begin() + tag.end, Kind::Hidden);
        done = end;
        if (tag.name == Name::Quad) {
            TextStyle style = styles[around.back()];
            // The size is given in units and falls back to that of the text around. At scale 2,
            // `<quad size=20 width=1.5 />` is 40 pixels high and 60 wide, as the width is a
            // multiple of the size.
            style.size = Mathx::RoundToInt(Attribute(tag.value, u"size=", static_cast<float>(style.size) / scale) * scale);
            kinds[begin] = Kind::Quad;
            styleOf[begin] = static_cast<uint16_t>(styles.size());
            styles.push_back(style);
            quadWidths.push_back(static_cast<float>(style.size) * Attribute(tag.value, u"width=", 1));
        } else if (tag.isClosing) {
            // Matches the push for its opening tag, links included, so the plain style at the
            // bottom stays.
            around.pop_back();
        } else {
            TextStyle style = styles[around.back()];
            const bool isOther = Apply(tag, style, plain, scale);
            around.push_back(isOther ? static_cast<uint16_t>(styles.size()) : around.back());
            if (isOther) styles.push_back(style);
            // For `<a=x>go</a>` this stores characters 5 to 7 as the text and 3 to 4 as the
            // argument, which begins behind `<a=`.
            if (tag.name == Name::Link)
                links.push_back({tag.end, tags[static_cast<size_t>(tag.partner)].begin, tag.begin + 3, tag.end - 1});
        }
    }
    // All pairs are closed by now, so the rest is plain.
    std::fill(styleOf.begin() + static_cast<ptrdiff_t>(done), styleOf.end(), around.back());
}

}
