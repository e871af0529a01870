/*
 * Types out dialogue lines and checks both the label's text and the place of its glyphs, with
 * readings set over words, pictures among letters and pauses within a line. The typewriter takes
 * markup through ShowText and rewrites the label as time passes, either with the frames or, with
 * processByOutside set, to the time a test names. What isn't typed yet stays in the text in a
 * transparent colour and so keeps its room. The count in ends shows how often a run has reported
 * its end.
 */
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/text/font.h"
#include "host/ui/vertex_stream.h"
#include "support/sample_game.h"
#include "ui/text/ui_dialogue_text.h"
#include "ui/text/ui_text_type_effect.h"

#include <random>

using namespace Draxen;

namespace
{

class Dialogue : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        const auto canvas = GameObject::Create("Canvas");
        canvas->AddComponent<Canvas>();
        const auto object = GameObject::Create("line");
        object->AddComponent<RectTransform>()->SetParent(&canvas->transform(), false);
        label = object->AddComponent<UIDialogueText>();
        label->SetFontSize(20);
        Resize(800);
        typewriter = object->AddComponent<UITextTypeEffect>();
        typewriter->InitDialogueSetting(1, 0.1f);
        typewriter->endAction = [this] { ++ends; };
    }
    void Resize(float width) { label->rectTransform().SetSizeDelta({width, 100}); }
    // A character has four vertices, of which 3 and 1 are opposite corners. Tags take no index,
    // but a newline does, and a reading comes right after its base: in [ruby@漢字:かんじ] the base is 0
    // and 1, the reading 2 to 4. The mesh is built anew at each call.
    Rect Glyph(int character)
    {
        VertexStream mesh;
        label->BuildMesh(mesh);
        const Vector3 low = mesh.At(4 * character + 3).position, high = mesh.At(4 * character + 1).position;
        return Rect::MinMax(low.x, low.y, high.x, high.y);
    }
    // Once the line is fully typed the transparent tag is gone; find then gives npos, and substr
    // returns the whole text.
    std::string Visible() const { return label->text().substr(0, label->text().find("<color=#00000000>")); }

    Ref<UIDialogueText> label;
    Ref<UITextTypeEffect> typewriter;
    int ends = 0;
};

// Left edge plus right edge is twice the centre, so equal sums mean that the reading is centred
// over its base. Three kana at 0.6 of the size are wider than a single base character, yet they
// must not push the next letter away.
TEST_ALONE(Dialogue, AnAnnotationStandsSmallOverItsBase)
{
    label->SetText("漢字です");
    const float plainHeight = label->preferredHeight();
    EXPECT_NEAR(label->preferredWidth(), 80, 1);
    label->SetText("[ruby@漢字:かんじ]/stopです");
    EXPECT_NEAR(Glyph(2).x + Glyph(4).xMax(), Glyph(0).x + Glyph(1).xMax(), 0.01);
    EXPECT_NEAR(Glyph(2).y, Glyph(0).yMax(), 0.01);
    EXPECT_NEAR(Glyph(3).width, 0.6 * Glyph(0).width, 0.01);
    EXPECT_LT(Glyph(5).x - Glyph(1).xMax(), 5);
    EXPECT_GT(label->preferredHeight(), plainHeight + 5);

    const Ref<Font> font = new Font;
    font->SetBlob({});  // the device's own, which leaves room beside its characters
    label->SetFont(font.Get());
    label->SetText("話を");
    const float gap = Glyph(1).x - Glyph(0).xMax();
    label->SetText("[ruby@話:はなし]を");
    EXPECT_NEAR(Glyph(4).x - Glyph(0).xMax(), gap, 1);
}

// At size 20 six characters take 120 of the 125. A comma in seventh place stays beside the sixth
// letter rather than begin a line, while an opening bracket goes down to the next. The break
// before a unit is written into the text as a newline.
TEST_ALONE(Dialogue, TheSecondLineSplitsNoUnitAndBeginsWithNoPunctuation)
{
    Resize(125);  // six characters
    label->SetText("[ruby@一:い]二三[ruby@四五:しご]");
    EXPECT_EQ(label->text(), "[ruby@一:い]二三\n[ruby@四五:しご]");
    EXPECT_LT(Glyph(5).y, Glyph(0).y);

    for (const char* line : {"一二三四五六、七", "一二[ruby@三:さん]四、五六"}) {
        label->SetText(line);
        EXPECT_NEAR(Glyph(6).x - Glyph(5).xMax(), 5, 1) << line;
    }
    label->SetText("一二三四五六《七");
    EXPECT_LT(Glyph(6).x, Glyph(5).x);
}

// The label is centred on 0, so its edges lie at 62.5 on either side, and 75 allows for a slight
// overhang.
TEST_ALONE(Dialogue, AnnotatedLinesKeepTheirAlignment)
{
    Resize(125);
    label->SetText("一[ruby@二三:にさん]四五六七八[ruby@九:きゅう]十一二三四五六");
    for (const TextAnchor anchor : {TextAnchor::UpperLeft, TextAnchor::UpperCenter, TextAnchor::UpperRight}) {
        label->SetAlignment(anchor);
        for (int character = 0; character < 20; ++character) {
            EXPECT_GT(Glyph(character).x, -75) << character;
            EXPECT_LT(Glyph(character).xMax(), 75) << character;
        }
        EXPECT_GT(Glyph(12).y, Glyph(11).y) << "though it is laid out on the next line";
    }
}

// The text is ASCII, so byte counts serve as character indexes: the base umi takes three, and its
// reading of 17 characters follows at base + 3.
TEST_ALONE(Dialogue, AnAnnotationThatALinesEndSplitsComesTogetherOverItsBase)
{
    const std::string before = "We walked along the shore until the evening came and saw ", annotation = "the wide blue sea";
    label->SetText(before + "[ruby@umi:" + annotation + "] and [ruby@sora:sky] until we went back home.");
    const int base = static_cast<int>(before.size()), first = base + 3, end = first + static_cast<int>(annotation.size());
    int splits = 0;
    for (float width = 180; width < 260; width += 20) {
        label->rectTransform().SetSizeDelta({width, 300});
        for (const TextAnchor anchor : {TextAnchor::UpperLeft, TextAnchor::UpperCenter, TextAnchor::UpperRight}) {
            label->SetAlignment(anchor);
            std::vector<Rect> glyphs;
            for (int character = 0; character < end + 35; ++character) glyphs.push_back(Glyph(character));
            const auto at = [&](int character) { return glyphs[static_cast<size_t>(character)]; };
            // Counts the layouts in which a line begins inside the reading; if there were none,
            // the checks below would pass without meeting the case.
            splits += std::ranges::any_of(label->generator().lines(), [&](const TextLine& line) {
                return first < line.firstCharacter && line.firstCharacter < end;
            });
            for (int character = 0; character < end + 35; ++character) {
                if (character >= first && character < end) continue;  // it is wider than its base
                EXPECT_GT(at(character).x, -width / 2 - 5) << width << " " << character;
                EXPECT_LT(at(character).xMax(), width / 2 + 5) << width << " " << character;
            }
            for (int character = first + 1; character < end; ++character) {
                EXPECT_GT(at(character).y, at(base).y);
                EXPECT_NEAR(at(character).x, at(character - 1).xMax(), 10) << width << " " << character;
            }
            EXPECT_NEAR(at(first).x + at(end - 1).xMax(), at(base).x + at(first - 1).xMax(), 0.1f);
        }
    }
    EXPECT_GT(splits, 0);

    label->SetAlignment(TextAnchor::UpperLeft);
    Resize(125);  // six characters
    // Here the base itself is split: 二 is the twelfth character and ends the second line, while 三
    // starts the third.
    label->SetText("一二三四五六七八九十一[ruby@二三:に]四五六七八");
    EXPECT_NEAR(Glyph(13).y, Glyph(11).yMax(), 0.01) << "over the base's part on the second line";
}

// Centring makes the check strict, since any change in the line's width would shift its first
// letter too. The untyped rest therefore has to keep its size, slant and reading.
TEST_ALONE(Dialogue, NoLetterMovesWhileALineIsTyped)
{
    label->SetAlignment(TextAnchor::UpperCenter);
    typewriter->processByOutside = true;
    for (const char* line :
         {"ab<i>cdef</i>", "ab<size=30>cd</size>ef", "ab<color=#ff0000>c<i>de</i></color>f", "ab[ruby@cd:e*]f"}) {
        typewriter->ShowText(line);
        typewriter->ProcessToTime(0);
        const float first = Glyph(0).x;
        for (const double time : {0.15, 0.35, 0.55}) {
            typewriter->ProcessToTime(time);
            EXPECT_NEAR(Glyph(0).x, first, 0.01f) << line;
        }
    }
}

// The timed run takes seven steps of 0.1 and a stop of 1 second, 170 frames of 0.01. In scrubbing
// the stop is just the fourth step, and a reading without a base appears together with the unit
// after it.
TEST_ALONE(Dialogue, ScrubbingShowsWhatTheTimedRunShows)
{
    const char* line = "a<color=#ff0000>bc</color>/stop[ruby@de:x][ruby@:y][ruby@f:z]<i>g</i>";
    const std::string red = "a<color=#ff0000>b</color>", first = red + "<color=#ff0000>c</color>", unit = first + "[ruby@de:x]",
                      units = unit + "[ruby@:y][ruby@f:z]";
    const std::string visible[] = {"a", red, first, first, unit, units, units + "<i>g</i>"};
    typewriter->ShowText(line);
    std::vector<std::string> shown{label->text()};
    const float firstLetter = Glyph(0).x;
    int frames = 0;
    for (; !ends; ++frames) {
        if (label->text() != shown.back()) shown.push_back(label->text());
        FrameLoop::Step(0.01f);
    }
    EXPECT_NEAR(frames, 170, 9);  // seven steps and the stop

    typewriter->processByOutside = true;
    typewriter->ShowText(line);
    // The steps are taken out of order, so the text may depend on the time alone and not on what
    // was shown before. Steps 2 and 3 show the same text, which the timed run recorded once, hence
    // step - 1.
    for (const size_t step : {6, 0, 4, 1, 5, 3, 2}) {
        typewriter->ProcessToTime(0.1 * static_cast<double>(step) + 0.05);
        EXPECT_EQ(Visible(), visible[step]);
        EXPECT_EQ(label->text(), shown[step < 3 ? step : step - 1]);
        EXPECT_TRUE(step > 3 || Glyph(0).x == firstLetter);
    }
    EXPECT_EQ(ends, 1);
}

// The picture is there from the start at scale zero and keeps its place, so its turn changes
// nothing but the scale. Five steps of 0.1 end the run before 0.55.
TEST_ALONE(Dialogue, AnEmojiIsTypedAsOneLetter)
{
    const auto picture = [this] { return label->gameObject().InChildren<Image>(); };
    typewriter->ShowText("ab<#101000>cd");
    Play(0.15);
    EXPECT_EQ(Visible(), "ab");
    ASSERT_TRUE(picture());
    EXPECT_EQ(picture()->transform().localScale(), Vector3::Zero);
    Play(0.1);
    EXPECT_EQ(Visible(), "ab<#101000>");
    EXPECT_EQ(picture()->transform().localScale(), Vector3::One);
    const Vector3 place = picture()->transform().localPosition();
    Play(0.3);
    EXPECT_EQ(label->text(), "ab<#101000>cd");
    EXPECT_EQ(picture()->transform().localPosition(), place);
    EXPECT_EQ(ends, 1);

    for (const char* line : {"ab<#101000^20^1>cd", "ab/stop<#101000^20>cd"}) {
        typewriter->ShowText(line);
        Play(2);
        EXPECT_EQ(label->text(), "ab<#101000>cd") << line;
    }
    label->SetAlignment(TextAnchor::UpperCenter);
    label->SetText("a<#101000>[ruby@b:a long way]c");
    const float letterEnd = Glyph(0).xMax(), width = picture()->rectTransform().sizeDelta().x;
    EXPECT_NEAR(picture()->transform().localPosition().x - width / 2, letterEnd, 3) << "it moves with its line";
}

// The old line has eight letters and would end at 0.8, so no end by 0.9 proves that its run was
// dropped. Given a duration of 0, the ten digits last as long as typing them would, 1 second.
TEST_ALONE(Dialogue, ANewLineEndsTheOldRunSilently)
{
    typewriter->ShowText("old line");
    typewriter->ShowTextWithoutType("0123456789", 0, 0);
    Play(0.9);
    EXPECT_EQ(std::pair(label->text(), ends), std::pair(std::string("0123456789"), 0));
    Play(0.2);
    EXPECT_EQ(ends, 1);

    typewriter->ShowText("old line");
    typewriter->ShowText("");
    Play(2);
    EXPECT_EQ(std::pair(label->text(), ends), std::pair(std::string(), 2));

    typewriter->ShowTextWithoutType("whole", 2, 0);
    typewriter->ProcessToTimeWithoutType(1);
    EXPECT_EQ(ends, 2);
    typewriter->ProcessToTimeWithoutType(2);
    EXPECT_EQ(ends, 3);

    // A line given to an inactive object has to wait and play once the object is active; its 19
    // letters need 1.9 of the 3 seconds.
    const auto hidden = GameObject::Create("hidden");
    hidden->SetActive(false);
    hidden->AddComponent<RectTransform>();
    const auto next = hidden->AddComponent<UIDialogueText>();
    hidden->AddComponent<UITextTypeEffect>()->ShowText("for a panel to come");
    hidden->SetActive(true);
    Play(3);
    EXPECT_EQ(next->text(), "for a panel to come");

    typewriter->ShowText("cut/stop short");
    typewriter->StopEffect();
    EXPECT_EQ(std::pair(label->text(), ends), std::pair(std::string("cut short"), 4));
}

// Nothing is expected of the result but that the calls return. Pieces are joined at random, among
// them a UTF-8 sequence that breaks off, and the trace prints the line so that a failure can be
// repeated.
TEST_ALONE(Dialogue, BrokenMarkupDoesNoHarm)
{
    const char* pieces[] = {
        "[ruby@", "[ruby@漢字:かんじ]", "[ruby@:x]", "[ruby@x:]", ":", "]",  "/stop", "<color=#f00>", "</color>", "<i>",
        "</i>",   "<size=9>",           "</size>",   "<#",        ">", "、", "\n",    "word ",        "😀",       "\xED\xA0"};
    std::mt19937 random(static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed()));
    typewriter->processByOutside = true;
    for (int round = 0; round < 150; ++round) {
        std::string line;
        for (size_t count = round == 0 ? 300 : random() % 12; count > 0; --count) line += pieces[random() % std::size(pieces)];
        SCOPED_TRACE(line);
        label->rectTransform().SetSizeDelta({static_cast<float>(random() % 200), static_cast<float>(random() % 80)});
        typewriter->ShowText(line);
        // The times jump past the end, far beyond the range of an integer, and back to before the
        // start.
        for (const double time : {0.0, 0.55, 1e30, 9.0, -1.0}) {
            typewriter->ProcessToTime(time);
            Canvas::ForceUpdate();
        }
    }
}

}
