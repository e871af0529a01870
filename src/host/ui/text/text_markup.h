#pragma once

#include "host/maths/values.h"
#include "host/ui/text/text_options.h"

#include <optional>
#include <string_view>
#include <vector>

namespace host
{

/// How a run of characters looks.
struct TextStyle {
    Color32 color;
    int size = 0;
    FontStyle style = FontStyle::Normal;

    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

/// The tags of a text: `color`, `size`, `b`, `i`, `a` and `quad`. What is no tag, or lacks its other half, is text.
class TextMarkup
{
public:
    enum class Kind : uint8_t { Character, Hidden, Quad };
    struct Link {
        int first, end;  // characters of its text
        int firstOfArgument, endOfArgument;
    };

    void Clear(const TextStyle& plain);                                         // as for a text without tags
    void Parse(std::u16string_view text, const TextStyle& plain, float scale);  // sizes in tags are scaled
    /// "#RRGGBB", "#RRGGBBAA" or a name such as "red", as tags give them. None for anything else.
    static std::optional<Color32> ParseColor(std::string_view text);

    std::vector<Kind> kinds;        // for each character; empty without tags
    std::vector<uint16_t> styleOf;  // likewise
    std::vector<TextStyle> styles;  // the plain one first
    std::vector<float> quadWidths;  // in order, in pixels
    std::vector<Link> links;

private:
    enum class Name : uint8_t { None, Color, Size, Bold, Italic, Link, Quad };
    struct Tag {
        int begin, end;  // with its brackets
        Name name;
        bool isClosing;
        int partner;
        std::u16string_view value;
    };

    void FindTags(std::u16string_view text);
    bool Apply(const Tag& tag, TextStyle& style, const TextStyle& plain, float scale) const;

    std::vector<Tag> tags;
    std::vector<int> open;
    std::vector<uint16_t> around;  // the styles of the tags that are open, innermost last
};

}
