/*
 * Lays out dialogue text with small annotations above their base characters, and keeps punctuation
 * from starting the second line. The annotations are first laid out inline, right behind their
 * base, so PrepareForShow can find the line break and move it off an annotated unit. BuildMesh
 * then lifts each annotation, closes the gap it leaves, hangs leading punctuation on the first
 * line and places the pictures. The run indices, the generator's lines and the mesh must all
 * belong to the same outputText.
 */
#include "ui/text/ui_dialogue_text.h"

#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/scene/rect_transform.h"
#include "host/scene/time.h"
#include "host/ui/text/font.h"
#include "host/ui/vertex_stream.h"
#include "ui/text/text_pattern.h"

namespace Draxen
{

namespace
{

constexpr std::u16string_view SpecialSymbols = u"…☆";  // count as punctuation
// Opening marks, which may begin a line.
constexpr std::u16string_view AllowedAtLineHead = u"《“";

// The order of a character's four vertices in the mesh; At adds it to four times the character's
// index.
enum Corner { TopLeft, TopRight, BottomRight, BottomLeft };

bool IsPunctuation(char16_t character)
{
    static const TextPattern punctuation(uR"(\p{P})");
    return punctuation.IsFoundIn({&character, 1});
}

Vector3& At(VertexStream& mesh, int character, Corner corner)
{
    return mesh.At(4 * character + corner).position;
}

/// Moves the characters from `first` up to `end`, as far as the mesh has them.
void Move(VertexStream& mesh, int first, int end, float x, float y)
{
    for (int i = 4 * first; i < mesh.count() && i / 4 < end; ++i) mesh.At(i).position += Vector3{x, y, 0};
}

// Needs at least one character, with the last one inside the mesh.
float CentreOf(VertexStream& mesh, int first, int end)
{
    return (At(mesh, first, TopLeft).x + At(mesh, end - 1, BottomRight).x) / 2;
}

/// Scales the glyphs and closes them up.
void Shrink(VertexStream& mesh, int first, int end, float zoom)
{
    // Two glyphs at x 0 to 10 and 10 to 20 with zoom 0.5 become 2.5 to 7.5 and 7.5 to 12.5. The
    // first shrinks about its own centre and the others follow, so the centre of the whole moves
    // left and has to be restored by CentreOver.
    float saved = 0, floor = Mathx::Infinity;  // which all letters keep, so that they stay on one line
    for (int c = first; c < end; ++c) floor = std::min(floor, At(mesh, c, BottomRight).y);
    for (int c = first; c < end; ++c) {
        const Vector3 topLeft = At(mesh, c, TopLeft), bottomRight = At(mesh, c, BottomRight);
        const float width = bottomRight.x - topLeft.x, scaled = width * zoom;
        const float left = c == first ? topLeft.x + (width - scaled) / 2 : topLeft.x - saved;
        const float bottom = floor + (bottomRight.y - floor) * zoom, top = floor + (topLeft.y - floor) * zoom;
        saved += c == first ? (width - scaled) / 2 : width - scaled;
        At(mesh, c, TopLeft) = {left, top, 0};
        At(mesh, c, TopRight) = {left + scaled, top, 0};
        At(mesh, c, BottomRight) = {left + scaled, bottom, 0};
        At(mesh, c, BottomLeft) = {left, bottom, 0};
    }
}

/// Glyphs that the layout had put on a higher line come down to the others.
void CentreOver(VertexStream& mesh, int first, int end, float centre)
{
    const float middle = (At(mesh, first, TopLeft).y + At(mesh, end - 1, BottomRight).y) / 2;
    Move(mesh, first, end, centre - CentreOf(mesh, first, end), 0);
    for (int c = first; c < end; ++c) {
        const float bottom = At(mesh, c, BottomRight).y, top = At(mesh, c, TopLeft).y;
        // Brings the glyph's own centre to the middle: with a middle of 10, a glyph from 30 to 40
        // moves down by 25, to 5 to 15.
        if (bottom > middle) Move(mesh, c, c + 1, 0, -((bottom - middle) + (top - bottom) / 2));
    }
}

}

// ---- The text and its lines

void UIDialogueText::MarkVertices()
{
    if (isPrepareForTextEffect) return;
    // BuildMesh sets this again when it meets an annotation.
    isRubtText = false;
    LocalizedText::MarkVertices();
    PrepareForShow();
}

// The order matters: the lines come from the converted text, and the check for a split unit needs
// the line start that ReadLineHead stores. The result may contain an inserted line break. The
// earlier value of isBuilding is put back, so nested calls work.
const std::string& UIDialogueText::PrepareForShow()
{
    const bool before = std::exchange(isBuilding, true);
    RefreshOutput();
    ReadLineHead(LayOut());
    KeepRubyUnitWhole();
    isBuilding = before;
    return text();
}

void UIDialogueText::RefreshOutput()
{
    if (text() == lastPreProcessText) return;
    lastPreProcessText = text();
    // Picture tags are converted first, so the positions in the runs already count the longer quad
    // tags.
    rubyInfos = CollectRuns(sprites.Convert(units(), isRelyOnFontSize));
    outputText.clear();
    for (const RubyInfo& run : rubyInfos) outputText.append(run.str).append(run.rtStr);
    sprites.Fill(outputText);
}

std::span<const TextLine> UIDialogueText::LayOut()
{
    generator().Generate(outputText, SettingsFor(rectTransform().rect().size()));
    return generator().lines();
}

// Judges the head of the second line when there are two lines or more, but stores its start just
// for exactly two. A start of 0 stands for no second line and switches off the hanging in
// BuildMesh, whatever the other two fields still hold.
void UIDialogueText::ReadLineHead(std::span<const TextLine> lines)
{
    secondLineStartIndex = 0;
    const size_t start = lines.size() >= 2 ? static_cast<size_t>(lines[1].firstCharacter) : 0;
    if (start == 0 || start >= outputText.size()) return;

    const char16_t head = outputText[start];
    const bool followsBreak = outputText[start - 1] == u'\n';
    if (!followsBreak) {
        const auto first = outputText.begin() + static_cast<ptrdiff_t>(start);
        // The whole run of punctuation hangs together: a second line beginning with two commas and
        // a letter gives 2.
        secondLineSymbolCount = static_cast<int>(std::find_if_not(first, outputText.end(), IsPunctuation) - first);
    }
    const bool isSymbol = IsPunctuation(head) || SpecialSymbols.find(head) != SpecialSymbols.npos;
    isSymbolAtLineHead = isSymbol && AllowedAtLineHead.find(head) == AllowedAtLineHead.npos && !followsBreak;
    if (lines.size() == 2) secondLineStartIndex = static_cast<int>(start);
}

// If the second line would begin inside a base or its annotation, a break is put before the unit.
// A unit from 8 to 14 with a line start at 11 is moved; one that starts exactly at the line start
// is not.
void UIDialogueText::KeepRubyUnitWhole()
{
    const auto split = std::ranges::find_if(rubyInfos, [&](const RubyInfo& run) {
        return run.isRuby && run.strIndex < secondLineStartIndex && secondLineStartIndex < run.end();
    });
    if (split == rubyInfos.end()) return;
    std::u16string stored(units());
    const size_t mark = FindRubyMark(stored, split->mark);
    if (mark == stored.npos) return;

    // The cached units must be dropped after this direct write. RefreshOutput then sees a
    // different text and replaces rubyInfos, so the iterator found above can't be used any more.
    text_ = ToUtf8(stored.insert(mark, 1, u'\n'));
    ForgetUnits();
    RefreshOutput();
    const std::span<const TextLine> lines = LayOut();
    secondLineStartIndex = lines.size() >= 2 ? lines[1].firstCharacter : 0;
    isSymbolAtLineHead = false;  // that line now follows a break
}

// ---- The mesh

void UIDialogueText::BuildMesh(VertexStream& mesh)
{
    AddGlyphs(mesh);
    const int count = mesh.count() / 4, second = secondLineStartIndex;
    const bool hasSecondLine = second > 0 && second < count;
    for (const RubyInfo& run : rubyInfos) {
        if (!run.isRuby) continue;
        isRubtText = true;
        // The later units lie even further along, so the loop ends here, but the pictures still
        // have to be placed.
        if (!LiftAnnotation(mesh, run)) return sprites.Place(mesh);
    }
    if (hasSecondLine && isSymbolAtLineHead) HangPunctuation(mesh);
    sprites.Place(mesh);

    // Feeds preferredHeight, which uses these extents for text with annotations.
    for (int i = 0; i < mesh.count(); ++i) {
        axisYMax = std::max(axisYMax, mesh.At(i).position.y);
        axisYMin = std::min(axisYMin, mesh.At(i).position.y);
    }
}

/// Where a character's room begins: most leave some of it free on their left.
static float PenAt(UIDialogueText& text, std::u16string_view characters, VertexStream& mesh, int character)
{
    const float left = At(mesh, character, TopLeft).x;
    if (left == At(mesh, character, TopRight).x) return left;  // nothing is drawn
    const float scale = text.pixelsPerUnit();
    const GlyphInfo* const glyph = Font::OrBuiltIn(text.font())
                                       .FindGlyph(CharacterAt(characters, static_cast<size_t>(character)),
                                                  Font::PixelSize(static_cast<float>(text.fontSize()), scale), text.fontStyle());
    // The glyph's left bearing is in pixels: with the glyph drawn at 105, a bearing of 4 and 2
    // pixels per unit, its room begins at 103.
    return left - (glyph ? static_cast<float>(glyph->minX) / scale : 0);
}

/// False when the unit reaches beyond the mesh.
bool UIDialogueText::LiftAnnotation(VertexStream& mesh, const RubyInfo& unit)
{
    const int count = mesh.count() / 4, first = unit.rtStrIndex, end = unit.end();
    if (end >= count) return Shrink(mesh, first, count, 0), false;  // what is cut off there isn't read as part of the line

    // Over a base that a line's end splits, it stands on the longer part.
    const std::span<const TextLine> lines = generator().lines();
    int baseFirst = unit.strIndex, baseEnd = first;
    for (const TextLine& line : lines) {
        const int second = line.firstCharacter;
        if (second <= baseFirst || second >= baseEnd) continue;
        // A base from 4 to 10 with a line starting at 8 keeps 4 to 8, the longer part. On a tie
        // the earlier part wins.
        if (second - baseFirst >= baseEnd - second)
            baseEnd = second;
        else
            baseFirst = second;
    }
    if (baseEnd == 0) return true;

    // The lines that it was laid out on close up and keep their alignment. Its own parts come together on that of the base.
    const float across = static_cast<float>(static_cast<int>(alignment()) % 3) / 2;
    // The alignments run left, centre, right within each row, so across is 0, 0.5 or 1. The pen is
    // where the next part of the annotation goes, which joins parts from different lines into one
    // row.
    float baseTop = 0, pen = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        const int lineFirst = lines[i].firstCharacter, lineEnd = i + 1 < lines.size() ? lines[i + 1].firstCharacter : count;
        if (lineFirst <= baseFirst) baseTop = lines[i].top;
        const int partFirst = std::max(first, lineFirst), partEnd = std::min(end, lineEnd);
        if (partFirst >= partEnd) continue;
        const auto standsAbove = [lineFirst](const RubyInfo& run) {  // it is that of a base on the line before
            return run.isRuby && run.rtStrIndex <= lineFirst && lineFirst < run.end();
        };
        // An annotation at the head of this line that belongs to a base further up mustn't take
        // part in the alignment shift. This can be the current unit itself.
        const auto above = std::ranges::find_if(rubyInfos, standsAbove);
        const float right = partEnd < lineEnd ? PenAt(*this, outputText, mesh, partEnd) : At(mesh, partEnd - 1, BottomRight).x;
        const float width = right - PenAt(*this, outputText, mesh, partFirst);
        // For centred text and a width of 20, what follows the annotation moves left by 20 and
        // then right by 10, and what precedes it moves right by 10.
        Move(mesh, partEnd, lineEnd, -width, 0);
        Move(mesh, above == rubyInfos.end() ? lineFirst : above->end(), lineEnd, width * across, 0);
        // Taking off the line's top brings parts from different lines to a common level; the base
        // line's top is added back below.
        Move(mesh, partFirst, partEnd, pen - At(mesh, partFirst, TopLeft).x, -lines[i].top / pixelsPerUnit());
        pen += width;
        if (outputText[static_cast<size_t>(partEnd) - 1] == u' ') pen += static_cast<float>(fontSize() / 4);
    }

    // Read after the loop, since the shifts above may have moved the base.
    const float centre = CentreOf(mesh, baseFirst, baseEnd);
    float height = 0, floor = Mathx::Infinity;  // some letters hang below the line
    for (int c = first; c < end; ++c) floor = std::min(floor, At(mesh, c, BottomRight).y + baseTop / pixelsPerUnit());
    for (int c = baseFirst; c < baseEnd; ++c) {
        const float top = At(mesh, c, TopLeft).y;
        // Lifts the annotation's lowest point to at least the top of the base. With a base from 2
        // to 30 and letters hanging down to -4, the height is 34 instead of 28.
        height = std::max({height, top - At(mesh, c, BottomLeft).y, top - floor});
    }
    Move(mesh, first, end, centre - CentreOf(mesh, first, end), height + baseTop / pixelsPerUnit());
    Shrink(mesh, first, end, zoomFactor);
    CentreOver(mesh, first, end, centre);
    return true;
}

/// From the head of the second line to the end of the first.
void UIDialogueText::HangPunctuation(VertexStream& mesh) const
{
    const int second = secondLineStartIndex;
    // Measured from the left of the first symbol to the right of the first line's last character.
    // Line spacing 1 and font size 30 raise the symbols by 42.
    const float toLineEnd = At(mesh, second - 1, BottomRight).x - At(mesh, second, TopLeft).x;
    Move(mesh, second, second + secondLineSymbolCount, toLineEnd + static_cast<float>(fontSize() / 4),
         (lineSpacing() + 0.4f) * static_cast<float>(fontSize()));
}

float UIDialogueText::preferredWidth()
{
    return generator().PreferredWidth(outputText, SettingsFor({})) / pixelsPerUnit();
}

float UIDialogueText::preferredHeight()
{
    // The generator would measure the annotations as inline text, so the built mesh is used
    // instead. Before the first build the flag isn't set and the estimate below applies.
    if (isRubtText) return std::abs(axisYMax - axisYMin + zoomFactor * static_cast<float>(Font::OrBuiltIn(font()).ownSize()));
    return generator().PreferredHeight(outputText, SettingsFor({rectTransform().rect().width, 0})) / pixelsPerUnit();
}

// ---- Life

void UIDialogueText::OnEnable()
{
    // The shown text has to be ready before the base class reacts to being enabled.
    RefreshOutput();
    LocalizedText::OnEnable();
}

void UIDialogueText::Update()
{
    sprites.Animate(Time::deltaTime);
}

void UIDialogueText::OnDestroy()
{
    LocalizedText::OnDestroy();
    sprites.Release();
}

void UIDialogueText::Describe(TypeBuilder<UIDialogueText>& t)
{
    // Text is the described base, although the calls above go to LocalizedText.
    t.Name("UIDialogueText").Base<Text>();
    t.Saved<Access::None>("isRelyOnFontSize", &UIDialogueText::isRelyOnFontSize);
    t.Saved<Access::None>("zoomFactor", &UIDialogueText::zoomFactor);
}

static const Registered<UIDialogueText> registered;

}
