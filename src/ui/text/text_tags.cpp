/*
 * Rewrites the short tags of a text into what the text generator understands, and reports the
 * pictures and links found on the way. Both converters copy the plain text between tags, move past
 * each tag and stop at the first incomplete one or after MostTags.
 */
#include "ui/text/text_tags.h"

#include "core/text.h"
#include "host/object/utf16.h"

namespace Draxen
{

static constexpr int MostTags = 200;
static constexpr size_t None = std::u16string_view::npos;

static std::u16string QuadTag(const std::string& size, const std::string& width)
{
    return ToUtf16("<quad size=" + size + " width=" + width + " />");
}

std::u16string ConvertSpriteTags(std::u16string_view text, int fontSize, const EmojiLookup& findEmoji,
                                 std::vector<SpriteInfo>& sprites)
{
    const auto number = [](const std::string& digits) { return static_cast<float>(ParseDouble(digits).value_or(0)); };
    sprites.clear();
    std::u16string output;
    size_t copied = 0;
    for (int count = 0; count < MostTags; ++count) {
        // A failed search gives npos, and searching from npos fails too, so testing the last
        // result covers both.
        const size_t open = text.find(u"<#", copied), close = text.find(u'>', open);
        if (close == None) break;
        output += text.substr(copied, open - copied);
        copied = close + 1;

        const std::vector<std::string> parts = Split(ToUtf8(text.substr(open + 2, close - open - 2)), '/');
        if (parts.size() > 1) {
            // With font size 24, <#a/b> gives size 24 and width 1, while <#a/b/30/2> gives 30 and
            // 2.
            const std::string size = parts.size() > 2 ? parts[2] : ToText(fontSize), width = parts.size() > 3 ? parts[3] : "1";
            output += QuadTag(size, width);
            sprites.push_back({parts[0], parts[1], number(size), number(width)});
        } else if (const std::optional<SpriteInfo> emoji = findEmoji(parts.at(0))) {
            output += QuadTag(ToText(emoji->size), ToText(emoji->width));
            sprites.push_back(*emoji);
        }
    }
    return output.empty() ? std::u16string(text) : output.append(text.substr(copied));
}

std::u16string ConvertLinkTags(std::u16string_view text, std::vector<TextLink>& links)
{
    links.clear();
    std::u16string output;
    size_t copied = 0;
    for (int count = 0; count < MostTags; ++count) {
        const size_t open = text.find(u"<a=", copied), close = text.find(u'>', open), end = text.find(u"</a>", close);
        if (end == None) break;
        output += text.substr(copied, open - copied);
        const int start = static_cast<int>(output.size());
        output += text.substr(close + 1, end - close - 1);
        // Four vertices for each character: "ab<a=x>cd</a>" becomes "abcd" with a link from vertex
        // 8 to 16.
        links.push_back({4 * start, 4 * static_cast<int>(output.size()), ToUtf8(text.substr(open + 3, close - open - 3))});
        copied = end + 4;
    }
    return output.empty() ? std::u16string(text) : output.append(text.substr(copied));
}

// Returns fewer places than asked for if the text has fewer complete tags.
std::vector<int> FindQuadTags(std::u16string_view text, size_t count)
{
    std::vector<int> places;
    for (size_t from = 0; places.size() < count;) {
        const size_t open = text.find(u"<quad size=", from);
        from = text.find(u" />", open);
        if (from == None) break;
        places.push_back(static_cast<int>(open));
    }
    return places;
}

}
