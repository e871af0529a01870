/*
 * Checks text features one at a time against fixed results: sprite tags, links, gradients, input
 * limits, lyric timing, regional records and countdowns. Plain functions are compared directly,
 * while components are built through the fixture, changed and read back. Where a mesh is read, a
 * Step comes between the change and the read. The loops over the static trimVertices end with
 * true, which is what later tests then find.
 */
#include "host/assets/instantiate.h"
#include "host/render/mesh.h"
#include "host/ui/text/mesh_text.h"
#include "host/ui/vertex_stream.h"
#include "support/ui_test.h"
#include "ui/text/lyric_roll_item.h"
#include "ui/text/region_adjusters.h"
#include "ui/text/rich_text.h"
#include "ui/text/ui_input_field.h"
#include "ui/widgets/labels/base_count.h"

using namespace Draxen;

namespace
{

using Texts = UiTest;

TEST_F(Texts, SpriteTagsBecomeQuads)
{
    const auto findEmoji = [](const std::string& name) {
        return name == "smile" ? std::optional(SpriteInfo{"", name, 32, 1}) : std::nullopt;
    };
    // Size and width come from the finder (32 and 1 for smile), from the tag itself (40 and 2),
    // or, when the tag gives no size, from the 20 passed in. An unknown name stays when it is the
    // whole text but vanishes between other characters, as the empty tag does. A tag that isn't
    // closed stays as text.
    const std::pair<std::u16string_view, std::u16string_view> cases[] = {{u"a<#smile>b", u"a<quad size=32 width=1 />b"},
                                                                         {u"<#ui_atlas/icon>", u"<quad size=20 width=1 />"},
                                                                         {u"<#ui_images/pic/40/2>", u"<quad size=40 width=2 />"},
                                                                         {u"<#unknown>", u"<#unknown>"},
                                                                         {u"a<#unknown><#>b", u"ab"},
                                                                         {u"a<#smile", u"a<#smile"}};
    std::vector<SpriteInfo> sprites;
    for (const auto& [text, output] : cases) EXPECT_TRUE(ConvertSpriteTags(text, 20, findEmoji, sprites) == output);
}

TEST_F(Texts, TapOnALinkReportsItsParameterInBothLayouts)
{
    for (const bool trimmed : {false, true}) {
        TextGenerator::trimVertices = trimmed;
        const auto label = Add<RichText>("chat", {600, 100});
        std::vector<std::string> heard;
        label->SetClickAction([&](std::string_view parameter) { heard.emplace_back(parameter); }, nullptr);
        label->SetFontSize(40);
        label->SetText("hello<a=42>Go</a>on");
        Step();
        VertexStream mesh;
        label->BuildMesh(mesh);
        // The link tags take no vertices, so with four to a letter number 5 is the G of the link,
        // from vertex 20, and number 0 is the h. Vertices 0 and 2 of a letter are opposite
        // corners, so their mean is its middle. A tap beside the link is reported too, with an
        // empty parameter.
        for (const int letter : {5, 0})
            InputDriver::Tap(InputDriver::CentreOf(label->gameObject()) +
                             ((mesh.At(4 * letter).position + mesh.At(4 * letter + 2).position) / 2).XY());
        EXPECT_EQ(heard, (std::vector<std::string>{"42", ""}));
    }
}

TEST_F(Texts, AGradientColoursAllButLinks)
{
    for (const bool trims : {false, true}) {
        TextGenerator::trimVertices = trims;
        const auto label = Add<RichText>("chat", {600, 100});
        label->SetText("AB<a=1>C</a>D");
        Step();
        TypeOf<RichText>().FindMember("enableGradient")->Set(label.Get(), Value::Of(true));
        Step();
        // The gradient is on but has no colours from the test yet, and the text is black until it
        // gets them.
        EXPECT_EQ(label->mesh()->colors()[0], Color::Black);
        label->SetGradientColors({Color(255, 0, 0), Color(0, 0, 255)});
        Step();
        const std::span<const Color> shown = label->mesh()->colors();
        EXPECT_EQ(shown[0], Color::Red);
        // C is the third visible letter, so its corners are 8 to 11, and as a link it stays white.
        // Corner 0 lies on the left of A and has the first colour; corner 13 lies on the right of
        // D and has the last.
        for (size_t corner = 8; corner < 12; ++corner) EXPECT_EQ(shown[corner], Color::White) << corner;
        EXPECT_EQ(shown[13], Color::Blue);
    }
}

TEST_F(Texts, InputFieldRefusesEmojiAndCutsAtItsLimit)
{
    const auto field = Add<UIInputField>("field", {300, 50});
    int overLimit = 0;
    field->realCharacterLimit = 4;
    field->onInputCharacterOverLimit = [&] { ++overLimit; };
    std::string kept;
    field->onValueChanged.Add([&](std::string_view text) { kept = text; });
    // The emoji and U+2702 are refused and don't count towards the limit. The star, b and c fill
    // it up to 4 after the a; d and e are cut, with one call for both.
    field->Paste(u"a\U0001F600\u2702\u2605bcde");
    EXPECT_EQ(field->text(), "a\u2605bc");
    EXPECT_EQ(kept, field->text());
    EXPECT_EQ(overLimit, 1);
    field->LimitWideChar();
    field->SetText("");
    field->Paste(u"a\u2605b");
    // After LimitWideChar the star is no longer kept but turns into a space.
    EXPECT_EQ(field->text(), "a b");
    // The copy takes the limit of 4 along, and SetText is cut by it just as Paste is.
    const auto copy = Instantiate(&field->gameObject())->GetComponent<UIInputField>();
    copy->SetText("abcde");
    EXPECT_EQ(copy->text(), "abcd");

    for (const int asked : {0, 2}) {  // by the scripts, before its first show
        const Ref<GameObject> object = Add("any");
        object->SetActive(false);
        const auto any = object->AddComponent<UIInputField>();
        // The a and the emoji are three UTF-16 units, so a limit of 2 falls inside the pair. With
        // 0 asked, characterLimit gives that 2; with 2 asked, characterLimit is 4 and would let
        // the emoji in, so realCharacterLimit has to win.
        any->patten.clear(), any->characterLimit = 2 + asked, any->realCharacterLimit = asked;
        object->SetActive(true);
        any->Paste(u"a\U0001F600");
        EXPECT_EQ(any->text(), "a") << "not with half of the emoji";
    }
}

TEST_F(Texts, EverySyllableOfALyricHasTheSameShare)
{
    const LyricLine line{10, 12, "abc", {0.5f, 0.5f, 1}};
    EXPECT_EQ(line.SungPart(9), 0);
    // After 0.75 s the first syllable is done and the second is 0.25 / 0.5 through: 1.5 of 3
    // syllables make 0.5, however long the third one lasts.
    EXPECT_FLOAT_EQ(line.SungPart(10.75f), 0.5f);
    EXPECT_EQ(line.SungPart(12.5f), 1);
}

TEST_F(Texts, TheRegionsFirstRecordChangesWhatItFlags)
{
    const auto label = Add<UIText>("label", {300, 50});
    label->SetFontSize(20);
    label->rollSpeed = 7;
    GameObject& object = label->gameObject();
    object.SetActive(false);  // adjusters apply their records when they wake
    MBATextData korean, ours, later;
    korean.key = MultBrancheKey::KOREAN;
    korean.bFontSize = ours.bFontSize = later.bFontSize = ours.bRollSpeed = true;
    korean.FontSize = 30, ours.FontSize = 40, later.FontSize = 50, ours.RollSpeed = 9, ours.LineSpacing = 3;
    // The first record that fits is applied alone: korean is passed over for its key, ours gives
    // 40, and the 50 of later is ignored. The LineSpacing of 3 has no flag, so 1 stays.
    object.AddComponent<MultBranchesAdjustText>()->SerializeDatas = {korean, ours, later};
    MBARectTransData rect;
    rect.bSizeDelta = true;
    rect.SizeDelta = {200, 80};
    object.AddComponent<MultBranchesAdjustRectTrans>()->SerializeDatas = {rect};
    object.SetActive(true);
    EXPECT_EQ(label->fontSize(), 40);
    EXPECT_EQ(label->lineSpacing(), 1);
    EXPECT_EQ(label->rollSpeed, 7);  // it needs the flag of the rolling itself
    EXPECT_EQ(object.rectTransform()->sizeDelta(), (Vector2{200, 80}));
    EXPECT_EQ(object.rectTransform()->pivot(), (Vector2{0.5f, 0.5f}));

    const auto sign = Add<MeshText>("sign", {300, 50});
    sign->gameObject().SetActive(false);
    MBAMeshTextData size;
    size.bFontSize = true;
    size.FontSize = 12;
    sign->gameObject().AddComponent<MultBranchesAdjustMeshText>()->SerializeDatas = {size};
    sign->gameObject().SetActive(true);
    EXPECT_EQ(sign->fontSize, 12);
}

TEST_F(Texts, CountdownFormats)
{
    // Minutes don't wrap at 60 here: 6090 = 101 * 60 + 30.
    EXPECT_EQ(GUIs::FormatSeconds(6090, GUIs::TimeFormat::MinSecFormat), "101:30");
    EXPECT_EQ(GUIs::FormatSeconds(3725, GUIs::TimeFormat::HourMinSecFormat), "01:02:05");
    // Below an hour this format falls back to minutes and seconds.
    EXPECT_EQ(GUIs::FormatSeconds(3599, GUIs::TimeFormat::DayHourFormat), "59分59秒");
}

}
