/*
 * Checks head text from markup to mesh. The first two tests run the parser and the line layout on
 * plain strings and compare items, colours and line numbers. The others run inside the sample
 * game: NewText gives a component that has had one frame, and the tests then read back its
 * vertices, uvs, colours, bounds and material, or the alphas uploaded for the shader. Some checks
 * directly follow a setter and others come after a Play, so where a check stands relative to Play
 * is part of what it tests.
 */
#include "hud_test.h"

#include "core/engine/animation_clip_ex.h"
#include "core/engine/pooled_copy.h"
#include "host/animation/animation_clip.h"
#include "host/assets/instantiate.h"
#include "host/object/utf16.h"
#include "host/render/materials/material.h"
#include "ui/hud/plates/text/head_alpha_group.h"
#include "ui/hud/plates/text/head_text_assets.h"
#include "ui/hud/plates/text/head_text_markup.h"

namespace
{

std::vector<HeadTextInfo> Parse(std::string_view text)
{
    static const Ref<Sprite> sprite = New<Sprite>(nullptr, Rect{0, 0, 32, 16});
    std::vector<HeadTextInfo> items;
    // The comparison serves as the vector's length, so "icon" finds one sprite and every other
    // name an empty list, which the parser must treat as a broken tag.
    ParseText(ToUtf16(text), true, [](auto, auto name) { return std::vector<Ref<Sprite>>(name == "icon", sprite); }, items);
    return items;
}

/// A sprite reads as '@'.
std::string Shown(std::span<const HeadTextInfo> items)
{
    std::u16string text;
    for (const HeadTextInfo& item : items) text += item.isText() ? item.c : u'@';
    return ToUtf8(text);
}

}

TEST(HeadTextMarkup, RemovesTagsAndShowsBrokenOnesAsTyped)
{
    // An unmatched </c> still vanishes, while the </b> below stays as typed. In the last pair the
    // first '<' opens nothing and is shown, and the tag starting at the second is removed.
    const std::pair<const char*, const char*> known[] = {{"<color=#FF0000>A</color>B", "AB"},
                                                         {"<a=17>name</a></c>", "name"},
                                                         {"<#x_atlas/icon^x2>!", "@!"},
                                                         {"<<c=#000000=z>y", "<y"}};
    for (const auto& [text, shown] : known) EXPECT_EQ(Shown(Parse(text)), shown);
    for (const char* text :
         {"<color=#12345>x", "<colour=#FF0000>x", "<color=>x", "<#atlas/gone>", "</b>", "<>", "a<", "<#", "<color>"})
        EXPECT_EQ(Shown(Parse(text)), text);

    // Each '<' is a broken tag and must come back as one item. Scanning to the end of the text
    // again for each of them would take about 200,000² / 2, or 20 billion, steps, and the test
    // would seem to hang.
    EXPECT_EQ(Parse(std::string(200'000, '<')).size(), 200'000u) << "at once";

    // Colours nest like a stack: b takes the inner green with alpha 0x80, or 128 / 255, c falls
    // back to red after the first close, and d has no colour of its own.
    const auto nested = Parse("<c=#FF0000>a<c=#00FF0080>b</c>c</c>d");
    EXPECT_EQ(nested[1].color, Color(0, 1, 0, 128 / 255.0f));
    EXPECT_EQ(nested[2].color, Color::Red);
    EXPECT_FALSE(nested[3].color);
}

TEST(HeadTextLayout, WrapsAtSpacesAndKeepsPunctuationWithItsCharacter)
{
    const HeadTextLayout layout{.autoBreak = true};  // wide characters advance 20, others 10; lines are 22 apart
    // The expected numbers are line indices, one per item. A width of 80 fits and 100 does not:
    // four wide characters stay together and a fifth wraps. A full stop may not start a line, so
    // it takes the character before it along. A typed newline starts the width afresh, so the
    // eight letters after it fit.
    const std::pair<const char*, std::vector<int>> cases[] = {{"A\nB", {0, 0, 1}},
                                                              {"abcde fghij", {0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1}},
                                                              {"abcd fghij", {0, 0, 0, 0, 0, 1, 1, 1, 1, 1}},
                                                              {"abcd e\nfghijklm", {0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1, 1, 1}},
                                                              {"一二三四五", {0, 0, 0, 0, 1}},
                                                              {"一二三四。", {0, 0, 0, 1, 1}}};
    for (const auto& [text, lines] : cases) {
        std::vector<HeadTextInfo> items = Parse(text);
        // The glyphs are requested before the items are measured, and the items are measured
        // before the lines are laid out, as each step builds on the one before.
        Font::builtIn()->Request(ToUtf16(text), 20);
        MeasureItems(items, layout, *Font::builtIn(), {});
        LayOutLines(items, layout);
        for (size_t i = 0; i < items.size(); ++i) {
            if (items[i].c > u' ') EXPECT_FLOAT_EQ(items[i].pos.y - items[i].charOffset.y, -22.0f * lines[i]) << text << i;
        }
    }
}

class HeadText : public HudTest
{
protected:
    // The parent is set before the component is added, so the text starts out under its groups.
    // The frame at the end lets it build before the caller looks.
    static Ref<HeadTextMesh> NewText(std::string_view text, Transform* parent = nullptr)
    {
        const Ref<GameObject> object = GameObject::Create("text");
        object->transform().SetParent(parent);
        const Ref<HeadTextMesh> mesh = object->AddComponent<HeadTextMesh>();
        mesh->SetText(text);
        Play(FRAME);
        return mesh;
    }
};

TEST_ALONE(HeadText, WritesCopiesColoursAndTheAlphaIndex)
{
    const auto text = NewText("A <#toplogo_atlas/bar>");
    text->SetShadow(true);
    text->SetOutline(true);
    text->SetAlphaIndex(1234);
    text->SetColor({1, 0, 0, 0.5f});
    const Mesh& mesh = MeshOf(*text);
    // The letter is drawn three times, as shadow, outline and itself, with 4 vertices and 6
    // indices each. The sprite adds one quad and the space none.
    ASSERT_EQ(mesh.vertexCount(), 12 + 4);
    EXPECT_EQ(mesh.GetIndexCount(0), 18 + 6);
    EXPECT_EQ(mesh.vertices()[0] - mesh.vertices()[8], (Vector3{1, -1, 0}));
    // The index 1234 is split into 12 and 34, stored as (12 + 0.5) / 100 = 0.125 and (34 + 0.5) /
    // 100 = 0.345. The whole part of x tells the kind of quad: 0 for shadow and letter, 1 for
    // outline, 2 for sprite.
    for (const auto [vertex, kind] : {std::pair(0, 0.0f), {4, 1}, {8, 0}, {12, 2}})
        EXPECT_EQ(mesh.uvs(1)[static_cast<size_t>(vertex)], (Vector4{kind + 0.125f, 0.345f, 0, 0}));
    // The shadow takes the text's alpha once, 0.5 * 255 rounded to 128. The letter takes it twice,
    // 0.25 * 255 rounded to 64.
    EXPECT_EQ(Color32(mesh.colors()[0]), Color32(0, 0, 0, 128));
    EXPECT_EQ(Color32(mesh.colors()[8]), Color32(255, 0, 0, 64));

    text->SetText("AB");
    Run("function tint(text) text:SetEnableGradient(true) text:SetGradientColors {Color(255, 0, 0, 1), Color(0, 0, 255, 1)} end");
    AppFacade::instance().CallLuaFunc("tint", text);
    // The gradient's opaque colours replace one of the two factors of 0.5, so 128 remains. The
    // mesh reference taken earlier still holds, because new text refills the same mesh.
    EXPECT_EQ(Color32(mesh.colors()[8]), Color32(255, 0, 0, 128));
    EXPECT_EQ(Color32(mesh.colors().back()), Color32(0, 0, 255, 128));

    text->SetText(" \n");
    EXPECT_FALSE(text->gameObject().GetComponent<MeshRenderer>()->enabled());
}

TEST_ALONE(HeadText, FillsSlicesAndAnimatesSprites)
{
    const auto bar = NewText("");
    bar->forceExtend = true;
    bar->rectTransform().SetSizeDelta({200, 40});
    bar->SetText("<#toplogo_atlas/bar>");
    bar->SetFillAmountType(FillAmountType::Right);
    bar->SetFillAmount(0.25f);
    // A quarter of the 200 wide bar is 50, counted from the left edge at -100.
    EXPECT_EQ(MeshOf(*bar).bounds, Bounds::MinMax({-100, -20, 0}, {-50, 20, 0}));
    // The copy is noted, shelved and taken out again without a frame between. The new user's 0.5
    // must win over anything left from the old one, so the bar ends at -100 + 100 = 0.
    PooledCopy::Note(bar->gameObject());
    PooledCopy::Shelve(bar->gameObject(), nullptr, false);
    bar->gameObject().SetActive(true);
    bar->SetFillAmount(0.5f);  // the next user's, in the same frame
    Play(FRAME);
    EXPECT_EQ(MeshOf(*bar).bounds, Bounds::MinMax({-100, -20, 0}, {0, 20, 0}));

    bar->SetFillAmount(1);
    bar->gameObject().SetActive(false);
    bar->rectTransform().SetSizeDelta({100, 40});
    bar->gameObject().SetActive(true);
    Play(FRAME);
    EXPECT_EQ(MeshOf(*bar).bounds.extents, (Vector3{50, 20, 0})) << "resized while it was hidden";
    bar->rectTransform().SetSizeDelta({200, 40});
    bar->SetText("<#toplogo_atlas/bubble>");
    // A sliced sprite is a grid of 4 by 4 vertices. Vertex 5 is the inner corner at the top left,
    // 4 units in from the edges at -100 and 20, so the border keeps its size when the middle
    // stretches.
    ASSERT_EQ(MeshOf(*bar).vertexCount(), 16);
    EXPECT_EQ(MeshOf(*bar).vertices()[5], (Vector3{-96, 16, 0}));
    EXPECT_EQ(MeshOf(*bar).uvs(0)[5], (Vector4{4 / 128.0f, 28 / 64.0f, 0, 0}));

    const auto emoji = NewText("<#101000>");
    const Ref<Transform> image = emoji->transform().Find("HeadImageMesh");
    const float firstU = MeshOf(*image).uvs(0)[0].x;
    // Long enough for the picture to move on by one frame, which lies half a texture further
    // along.
    Play(0.13);
    EXPECT_FLOAT_EQ(MeshOf(*image).uvs(0)[0].x, firstU + 0.5f);
    emoji->SetText("none");
    EXPECT_FALSE(image->gameObject().GetComponent<MeshFilter>()->sharedMesh);
    // Text set while the component is disabled must appear once it is enabled.
    emoji->SetEnabled(false);
    emoji->SetText("<#101000>");
    emoji->SetEnabled(true);
    EXPECT_TRUE(image->gameObject().GetComponent<MeshFilter>()->sharedMesh);
}

TEST_ALONE(HeadText, KeepsItsLettersWhenTheFontIsRepackedAndItsMaterialAfterAClear)
{
    const Ref<HeadTextMesh> old = NewText("Z"), young = NewText("");
    Font& font = *HeadTextAssets::Instance().font();
    const uint32_t rebuilds = font.rebuilds();
    std::u16string many;
    for (char16_t c = u'一'; many.size() < 2000; ++c) many += c;
    young->SetText(ToUtf8(many));
    // Without a repack the checks below would prove nothing, so the test stops here if the 2000
    // characters did not force one.
    ASSERT_GT(font.rebuilds(), rebuilds);
    // The old text was not touched, yet its uvs must already point to where the repack moved its
    // letter.
    EXPECT_EQ(MeshOf(*old).uvs(0)[0].XYZ().XY(), font.FindGlyph(u'Z', 20)->uvTopLeft());
    for (size_t i = 0; i < many.size(); ++i)
        ASSERT_EQ(MeshOf(*young).uvs(0)[4 * i].XYZ().XY(), font.FindGlyph(many[i], 20)->uvTopLeft());

    AppFacade::toplogoManager->ClearAllAssets();
    Play(2 * FRAME);
    EXPECT_TRUE(old->gameObject().GetComponent<MeshRenderer>()->sharedMaterial());

    young->SetText("AZ");
    young->SetFont(Font::builtIn().Get());
    Play(FRAME);
    EXPECT_EQ(MeshOf(*old).uvs(0)[0].XYZ().XY(), Font::builtIn()->FindGlyph(u'Z', 20)->uvTopLeft()) << "all share the font";
}

TEST_ALONE(HeadText, FadesWithItsGroupsAndItsPlate)
{
    const auto outer = GameObject::Create("outer")->AddComponent<HeadAlphaGroup>();
    const auto authored = GameObject::Create("inner")->AddComponent<HeadAlphaGroup>();
    authored->SetEnabled(false);  // it fades all the same
    const auto inner = Instantiate(authored.Get(), &outer->transform(), false);
    const auto text = NewText("A", &inner->transform());
    const AlphaIndex plate = AlphaIndex::NewGroup(), own = AlphaIndex::NewMember(plate), beside = AlphaIndex::NewGroup();
    text->SetAlphaIndex(own);
    outer->SetAlpha(0.5f);
    inner->SetAlpha(0.8f);
    AlphaTable::Instance().UpdateAlpha(plate, 0.5f);
    AlphaTable::Instance().UpdateAlpha(beside, -3);
    Play(FRAME);
    // The factors multiply: 0.5 outer * 0.8 inner * 0.5 plate = 0.2. The group beside it was given
    // -3, which is clamped to 0.
    EXPECT_NEAR(UploadedAlpha(own), 0.2f, 0.001f);
    EXPECT_EQ(UploadedAlpha(beside), 0);

    const auto dim = New<AnimationClip>();
    dim->legacy = true;
    dim->SetCurve("", "Draxen.TopLogos.HeadAlphaGroup", "_alpha", {{0, 1}, {1, 1}});
    // The note is taken before the clip changes the group, so that shelving can bring back 0.5.
    // With the clip's 1 the product is 1 * 0.8 * 0.5 = 0.4.
    PooledCopy::Note(outer->gameObject());
    AnimationClipEx::SampleAnimationEx(dim.Get(), &outer->gameObject(), 0.5f);
    Play(FRAME);
    EXPECT_NEAR(UploadedAlpha(own), 0.4f, 0.001f);
    PooledCopy::Shelve(outer->gameObject(), nullptr, false);
    text->SetAlphaIndex(own);
    Play(FRAME);
    EXPECT_NEAR(UploadedAlpha(own), 0.2f, 0.001f) << "the next owner's is as bright as this one's was";
    outer->SetAlpha(1);
    outer->gameObject().SetActive(true);
    text->gameObject().SetActive(false);
    text->transform().SetParent(&outer->transform());
    text->gameObject().SetActive(true);
    Play(FRAME);
    EXPECT_NEAR(UploadedAlpha(own), 0.5f, 0.001f) << "moved out of its group while it was hidden";

    text->SetAlpha(0.5f);
    text->transform().SetParent(nullptr);
    Play(FRAME);
    // Outside all groups, 0.5 of its own * 0.5 of the plate is 0.25. Times 30 that is 7.5, which
    // is cut to 7.
    EXPECT_NEAR(UploadedAlpha(own), 7 / 30.0f, 0.001f);
    const auto fade = New<AnimationClip>();
    fade->legacy = true;
    fade->SetCurve("", "Draxen.TopLogos.HeadTextMesh", "_alpha", {{0, 1}, {1, 1}});
    AnimationClipEx::SampleAnimationEx(fade.Get(), &text->gameObject(), 0.5f);
    Play(FRAME);
    EXPECT_EQ(UploadedAlpha(own), 0.5f);
    // Four alphas share one number, five bits each and the first lowest. The 0.5 becomes 15 and
    // the 7 is clamped to 1, or 30: 15 * 32 + 30 * 1024 = 31200.
    EXPECT_EQ(AlphaTable::PackAlpha(0, 0.5f, 7, 0), 31200);
}
