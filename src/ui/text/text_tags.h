#pragma once

#include "core/names.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Draxen
{

/// A picture in a text.
struct SpriteInfo {
    static constexpr std::string_view EmojiAtlas = "expression_atlas";

    std::string atlas, icon;
    float size = 0;   // its height
    float width = 1;  // in heights
};

/// A link of a text in which every character has four vertices.
struct TextLink {
    int startVertex = 0, endVertex = 0;  // the end is excluded
    std::string parameter;
};

using EmojiLookup = std::function<std::optional<SpriteInfo>(const std::string& name)>;

/// Turns `<#emoji>` and `<#atlas/icon/size/width>` into quad tags. Unknown emoji vanish, unless nothing stands before them.
std::u16string ConvertSpriteTags(std::u16string_view text, int fontSize, const EmojiLookup& findEmoji,
                                 std::vector<SpriteInfo>& sprites);

/// Leaves of `<a=parameter>text</a>` only the text.
std::u16string ConvertLinkTags(std::u16string_view text, std::vector<TextLink>& links);

/// Where the first `count` quad tags begin.
std::vector<int> FindQuadTags(std::u16string_view text, size_t count);

}
