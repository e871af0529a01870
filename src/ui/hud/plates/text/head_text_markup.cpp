/*
 * Splits a text into items, one glyph per UTF-16 unit and one sprite per sprite tag. Colour tags
 * work on a stack whose top is given to each glyph as it is added. A tag that isn't understood
 * adds nothing and is shown as ordinary characters. Only contents are set here; boxes and
 * positions are left to the layout.
 */
#include "ui/hud/plates/text/head_text_markup.h"

#include "app/const/interface.h"
#include "host/object/utf16.h"
#include "ui/hud/plates/top_logo_const.h"

namespace Draxen::TopLogos
{

namespace
{

/// Letters beyond 'f' count on.
int GetSingleCharValue(char16_t c)
{
    if (c >= u'0' && c <= u'9') return c - u'0';
    if (c >= u'a' && c <= u'z') return c - u'a' + 10;
    if (c >= u'A' && c <= u'Z') return c - u'A' + 10;
    // Any other character counts as 0 and doesn't make the colour invalid.
    return 0;
}

float GetRichTextColorValue(char16_t c1, char16_t c2)
{
    // "80" gives 128 / 255, about 0.5. Letters beyond 'f' can exceed 1, as "gg" gives 272 / 255.
    return static_cast<float>(GetSingleCharValue(c1) * 16 + GetSingleCharValue(c2)) / 255;
}

std::optional<Color> ParseColor(std::u16string_view value)
{
    if (!value.starts_with(u'#') || (value.size() != 7 && value.size() != 9)) return std::nullopt;
    // The sizes include the '#'. With six digits the alpha would start at 7, the end of the value,
    // and becomes 1.
    const auto channel = [&](size_t at) { return at < value.size() ? GetRichTextColorValue(value[at], value[at + 1]) : 1; };
    return Color(channel(1), channel(3), channel(5), channel(7));
}

bool IsColorTag(std::u16string_view name)
{
    return name == u"color" || name == u"c";
}

std::u16string_view UpTo(char16_t separator, std::u16string_view text)
{
    // Without a separator, find returns npos and the whole text is kept.
    return text.substr(0, text.find(separator));
}

/// Its steps for tags return false for what is no tag after all.
struct Parser {
    const FrameFinder& findFrames;
    std::vector<HeadTextInfo>& items;
    std::vector<Color> colorList;
    int imageMeshes = 0;

    bool Tag(std::u16string_view body)
    {
        // What follows a '^' is ignored, so "#atlas/face^2" looks for "atlas/face".
        if (body.starts_with(u'#')) return SpriteTag(ToUtf8(UpTo(u'^', body.substr(1))));
        if (body.starts_with(u'/')) return ClosingTag(body.substr(1));
        const size_t equals = body.find(u'=');
        return equals != body.npos && OpeningTag(body.substr(0, equals), UpTo(u'=', body.substr(equals + 1)));
    }

    bool SpriteTag(std::string_view path)
    {
        const size_t slash = path.find('/');
        const std::string_view atlas = slash == path.npos ? GameConst::UI_ATLAS_EXPRESSION : path.substr(0, slash);
        std::vector<Ref<Sprite>> frames = findFrames(atlas, slash == path.npos ? path : path.substr(slash + 1));
        // Returns before an item is added, so the tag of an unknown sprite appears as text.
        if (frames.empty()) return false;
        // The nine-slice takes its texture range over all frames of an item, so a sliced sprite is
        // held to one.
        if (CheckSpriteSliced(*frames.front())) frames.resize(1);

        HeadTextInfo& item = items.emplace_back();
        item.sprites = std::move(frames);
        item.isExpression = atlas == GameConst::UI_ATLAS_EXPRESSION || atlas == GameConst::UI_ATLAS_CHAT;
        // Counts only sprites outside the shared texture, so the indices run from 0 without gaps
        // and can address the image records directly.
        if (atlas != GameConst::UI_ATLAS_TOPLOGO) item.meshIndex = imageMeshes++;
        return true;
    }

    bool OpeningTag(std::u16string_view name, std::u16string_view value)
    {
        // Link tags are swallowed without effect.
        if (name == u"a") return true;
        const std::optional<Color> color = IsColorTag(name) ? ParseColor(value) : std::nullopt;
        if (color) colorList.push_back(*color);
        return color.has_value();
    }

    bool ClosingTag(std::u16string_view name)
    {
        if (!IsColorTag(name)) return name == u"a";
        // A closing tag too many is swallowed as well.
        if (!colorList.empty()) colorList.pop_back();
        return true;
    }

    void Glyph(char16_t c)
    {
        HeadTextInfo& item = items.emplace_back();
        item.c = c;
        // The innermost open colour wins, and the outer one returns once that is closed.
        if (!colorList.empty()) item.color = colorList.back();
        item.canBeFirstChar = TopLogoConst::changeLineSpecialCharSet.find(c) == std::u16string_view::npos;
    }
};

}

void ParseText(std::u16string_view text, bool richText, const FrameFinder& findFrames, std::vector<HeadTextInfo>& items)
{
    items.clear();
    Parser parser{findFrames, items};
    for (size_t i = 0; i < text.size(); ++i) {
        // The search stops at either bracket, so in "<<c=#ff0000>" the first '<' becomes a glyph
        // and the second opens the tag.
        const size_t end = richText && text[i] == u'<' ? text.find_first_of(u"<>", i + 1) : text.npos;
        // If this fails, only the '<' becomes a glyph here, and the characters after it are read
        // one by one in the next rounds.
        if (end != text.npos && text[end] == u'>' && parser.Tag(text.substr(i + 1, end - i - 1)))
            i = end;
        else
            parser.Glyph(text[i]);
    }
}

}
