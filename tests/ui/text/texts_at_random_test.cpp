/*
 * Puts random content through the text layout, an input field and links, and checks rules that
 * must hold for any input. The fixture owns the one engine that all draws go through, and Play
 * seeds it anew for each round, so a failing seed can be run by itself. The order of draws is part
 * of a round: one more or one less changes what follows it under the same seed. The first test
 * looks at the generator alone, while the other two work on live components and step frames
 * between a change and its check.
 */
#include "host/object/utf16.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/text/font.h"
#include "host/ui/vertex_stream.h"
#include "support/ui_test.h"
#include "ui/text/rich_text.h"

#include <random>

using namespace Draxen;

namespace
{

/// Plays with texts at random. What a seed brings is the same in each run.
class RandomTexts : public UiTest
{
protected:
    RandomTexts() { real->SetBlob({}); }
    // A test may end with trimVertices false, also by a failed assertion. It is static, so it
    // would reach the tests that follow.
    ~RandomTexts() override
    {
        TextGenerator::trimVertices = true;
        DestroyNow(real.Get(), true);
    }
    // Gives 0 to below - 1, so below must be at least 1. The standard fixes the output of mt19937
    // but not that of its distributions; using one here could give other rounds with another
    // library.
    int To(int below) { return static_cast<int>(engine() % static_cast<unsigned>(below)); }
    bool OneIn(int many) { return To(many) == 0; }
    template <class T>
    const T& Pick(std::initializer_list<T> choices)
    {
        // The reference points into the caller's temporary list, so it has to be copied or used up
        // within the same expression.
        return choices.begin()[To(static_cast<int>(choices.size()))];
    }
    std::string Words(int most)
    {
        std::string text;
        // Counts pieces, not characters: from none up to most of them. Tags are drawn singly, so
        // they may stay open or close nothing.
        for (int left = To(most + 1); left > 0; --left)
            text += Pick({"a",
                          "word ",
                          "，",
                          "中文字",
                          "😀",
                          "𠮷",
                          "❤️",
                          "\n",
                          "  ",
                          "\u3000",
                          "<b>",
                          "</b>",
                          "<size=30>",
                          "</size>",
                          "<color=#ff0000>",
                          "</color>",
                          "<a=7>",
                          "</a>",
                          "<quad size=9 width=1 />",
                          "<",
                          ">"});
        return text;
    }
    /// Runs `play` with each of so many seeds until one fails.
    template <class F>
    void Play(unsigned seeds, F&& play)
    {
        // A failed ASSERT leaves only the lambda, so without HasFailure the remaining seeds would
        // run on after it.
        for (unsigned seed = 1; seed <= seeds && !HasFailure(); ++seed) {
            SCOPED_TRACE("seed " + std::to_string(seed));
            engine.seed(seed);
            play();
        }
    }

    std::mt19937 engine;
    const Ref<Font> real = New<Font>();  // the device's own
};

}

/// Each character has its place, in a line that lies in the box.
TEST_F(RandomTexts, LinesLieInTheirBox)
{
    // The checks below take vertex 4 * n as the start of UTF-16 unit n, which needs spaces and
    // breaks to keep their vertices.
    TextGenerator::trimVertices = false;
    TextGenerator generator;
    Play(600, [&] {
        const std::u16string text = ToUtf16(Words(30));
        const GenerationSettings how{.fontSize = 5 + To(30),
                                     .textAnchor = static_cast<TextAnchor>(To(9)),
                                     .verticalOverflow = static_cast<VerticalWrap>(To(2)),
                                     .generationExtents = {Pick({0.0f, 40.0f, 100.5f, 300.0f}), Pick({5.0f, 60.0f, 400.0f})},
                                     .scaleFactor = Pick({0.7f, 1.0f, 2.0f})};
        SCOPED_TRACE(ToUtf8(text));
        generator.Generate(text, how);
        const std::span corners = generator.vertices();
        const std::span lines = generator.lines();
        const int count = generator.visibleCount();
        // One more quad follows the visible characters: 3 of them give 16 vertices.
        ASSERT_EQ(std::ssize(corners), 4 * (count + 1));
        // Only Truncate may leave characters out, so here every unit counts as visible, spaces and
        // breaks included.
        if (how.verticalOverflow == VerticalWrap::Overflow) ASSERT_EQ(count, std::ssize(text));
        for (size_t i = 0; i < lines.size(); ++i) {
            // The last line has no successor to end it and runs to the visible count, not to the
            // end of the text, which may have been cut.
            const int first = lines[i].firstCharacter, end = i + 1 < lines.size() ? lines[i + 1].firstCharacter : count;
            ASSERT_TRUE(i == 0 ? first == 0 : first > lines[i - 1].firstCharacter);
            ASSERT_FALSE(IsInCharacter(text, first));
            std::vector<std::pair<float, float>> drawn;
            for (auto at = static_cast<size_t>(4 * first); at < static_cast<size_t>(4 * end); at += 4) {
                const float left = corners[at].position.x, right = corners[at + 1].position.x;
                // Characters without width, such as a break, have no place to compare.
                if (left == right) continue;
                if (!drawn.empty()) ASSERT_GE(left, drawn.back().second);
                drawn.emplace_back(left, right);
            }
            if (drawn.size() < 2) continue;  // a single one may be too wide
            ASSERT_GE(drawn.front().first, -1);
            // Vertices are in scaled units, so the box is scaled as well: 100.5 at a scale of 2
            // allows 201, plus 1 for rounding.
            ASSERT_LE(drawn.back().second, how.generationExtents.x * how.scaleFactor + 1);
        }
    });
}

/// Whatever is typed, selected and set: no character is halved, and what is shown is a part of the text.
TEST_F(RandomTexts, AFieldKeepsWhatIsTyped)
{
    Play(60, [&] {
        const Ref<InputField> field = Add<InputField>("field", {300, 60});
        field->gameObject().AddComponent<Image>();
        field->textComponent = Add<Text>("text", {-50, 0}, {}, field.Get());
        // The text lies over the field, and taps are meant for the field. Rich text is off so that
        // typed tags are shown as they are and can be compared with the field's text.
        field->textComponent->raycastTarget = false;
        field->textComponent->SetRichText(false);
        field->textComponent->SetFont(OneIn(2) ? real.Get() : nullptr);
        // Stretched between the field's corners, the text is 50 narrower than the field: 250 at
        // first, and 5 when a move below shrinks the field to 55.
        field->textComponent->rectTransform().SetAnchorMin({0, 0});
        field->textComponent->rectTransform().SetAnchorMax({1, 1});
        field->lineType = static_cast<LineType>(To(3));
        // 0 stands for no limit; a third of the fields get one of 1 to 12 units.
        field->characterLimit = OneIn(3) ? 1 + To(12) : 0;
        for (int move = 0; move < 100; ++move) {
            const int kind = To(10);
            const KeyCode key = Pick({KeyCode::Left, KeyCode::Right, KeyCode::Up, KeyCode::Down, KeyCode::Home, KeyCode::End,
                                      KeyCode::Backspace, KeyCode::Delete});
            // Kinds 0 to 3 all type, so typing is four moves in ten. The key above is drawn in
            // each move, though only kind 9 presses it.
            if (kind < 4) InputDriver::Type(ToUtf16(Words(2)));
            if (kind == 4) field->SetText(Words(12));
            if (kind == 5) field->SelectText(To(12), To(12));
            if (kind == 6) field->gameObject().SetActive(!field->gameObject().activeSelf());
            if (kind == 7)
                field->rectTransform().SetSizeDelta({static_cast<float>(55 + To(300)), static_cast<float>(20 + To(60))});
            if (kind == 8)
                InputDriver::Tap(InputDriver::CentreOf(field->gameObject()) + Vector2{static_cast<float>(To(200) - 100), 0});
            if (kind == 9) InputDriver::Key(key, true), Step(), InputDriver::Key(key, false);
            Step();
            const std::string &text = field->text(), &shown = field->textComponent->text();
            SCOPED_TRACE(shown + " of " + text);
            // No piece contains the replacement character, so finding it would mean that a
            // surrogate pair was cut in two.
            ASSERT_EQ(text.find("\uFFFD"), text.npos);
            if (field->characterLimit) ASSERT_LE(std::ssize(ToUtf16(text)), field->characterLimit);
            // What a hidden field shows isn't held to its text.
            if (!field->IsActive()) continue;
            ASSERT_NE(text.find(shown), text.npos);
            const std::u16string units = ToUtf16(shown);
            // Tells which units have a quad in the trimmed layout. Spaces, breaks, low surrogates
            // (0xDC00 to 0xDFFF, all 0x37 after the shift) and variation selectors (0xFE00 to
            // 0xFE0F) have none, so an emoji of two units counts once.
            const auto isDrawn = [](char16_t c) { return c > u' ' && c != u'\u3000' && c >> 10 != 0x37 && c >> 4 != 0xFE0; };
            TextGenerator& generator = field->textComponent->generator();
            // When the box cuts the text, the units left out have no quads and the counts can't
            // agree.
            if (generator.visibleCount() < std::ssize(units)) continue;
            ASSERT_EQ(std::ssize(generator.vertices()) / 4 - 1, std::ranges::count_if(units, isDrawn));
        }
        DestroyNow(&field->gameObject());
        // Keys and touches must not reach the next seed's field.
        InputDriver::Reset();
    });
}

/// And its pictures, also between them.
TEST_F(RandomTexts, ALinkIsWhereItsWordsAre)
{
    Play(200, [&] {
        // The seed before may have left this false.
        TextGenerator::trimVertices = true;
        const Ref<RichText> label = Add<RichText>("label", {static_cast<float>(60 + To(400)), 800});
        label->SetAlignment(static_cast<TextAnchor>(To(9)));
        label->SetFontSize(20);
        label->SetFont(OneIn(2) ? real.Get() : nullptr);
        const auto words = [this](int count) {
            std::string text;
            for (; count > 0; --count)
                text += Pick({"a", "word ", "- ", "“", "中文字", "，", "😀", "\n", "<b>bold</b>", "<size=30>large</size>",
                              "<#ui_atlas/icon/20>"});
            return text;
        };
        std::string text, heard;
        // Each link holds at least one piece, so all three have a place to tap; the stretches
        // around them may be empty.
        for (const char* link : {"<a=0>", "<a=1>", "<a=2>"}) text += words(To(6)) + link + words(1 + To(6)) + "</a>";
        text += words(To(6));
        label->SetText(text);
        label->SetClickAction([&](std::string_view parameter) { heard = parameter; }, nullptr);
        Step();
        SCOPED_TRACE(text);
        // The generator's arrays change with the next layout, so the places to tap are copied from
        // the trimmed one first. Half of the rounds then answer the same taps from the untrimmed
        // layout, and both must agree.
        const auto copy = [](const auto& all) { return std::vector(all.begin(), all.end()); };
        const TextGenerator& generator = label->generator();
        const std::vector corners = copy(generator.vertices());
        const std::vector lines = copy(generator.lines());
        const std::vector links = copy(generator.links());
        ASSERT_EQ(links.size(), 3u);
        if (OneIn(2)) {  // the game's own layout
            TextGenerator::trimVertices = false;
            label->SetText(""), label->SetText(text);
            Step();
        }
        const auto tap = [&](Vector2 place) {
            const Held<PointerEvent> event = Make<PointerEvent>();
            event->position = InputDriver::CentreOf(label->gameObject()) + place;
            // The click goes straight to the label without a raycast, so other graphics and the
            // label's edges play no part.
            label->OnPointerClick(*event);
            return heard;
        };
        Vector2 before;
        std::string linkBefore;
        // The last quad belongs to no character and is left out.
        for (size_t i = 0; i + 4 < corners.size(); i += 4) {
            const int vertex = static_cast<int>(i);
            const Vector2 centre = (corners[i].position + corners[i + 2].position) / 2;
            std::string wanted;
            for (size_t link = 0; link < links.size(); ++link) {
                if (vertex >= links[link].startVertex && vertex < links[link].endVertex) wanted = std::to_string(link);
            }
            ASSERT_EQ(tap(centre), wanted) << "at " << centre.x << ", " << centre.y;
            // The middle between two characters is tapped only within a line, since across a break
            // it would lie somewhere between the lines. It counts as the link when both neighbours
            // do, so gaps must not make holes in it.
            const bool beginsLine = std::ranges::binary_search(lines, vertex, {}, &TextLine::firstVertex);
            if (!beginsLine && wanted == linkBefore) ASSERT_EQ(tap((before + centre) / 2), wanted) << "left of " << centre.x;
            before = centre, linkBefore = wanted;
        }
        DestroyNow(&label->gameObject());
    });
}
