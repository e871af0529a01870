/*
 * Checks how text becomes quads: line breaks, anchors, markup, fitting sizes, glyphs in the font's
 * texture, and the components that show the result. The Generator tests call TextGenerator
 * directly and compare corners and counts that follow from simple letter widths. The UiTest ones
 * go through components, whose meshes are read after a frame has passed. Indices count UTF-16
 * units, four vertices to each, as long as trimming is off; with trimming, blanks and markup have
 * no quads.
 */
#include "host/ui/text/text.h"
#include "host/device/whole_file.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/mesh_effect.h"
#include "host/ui/text/font.h"
#include "host/ui/text/mesh_text.h"
#include "host/ui/text/scene_text.h"
#include "host/ui/vertex_stream.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

/// Shows a picture for each `#`, and scrolls by a material of its own.
class PictureText : public Text
{
public:
    Ref<Image> picture;
    Ref<Material> scrolling;

    void MarkVertices() override
    {
        Text::MarkVertices();
        // The shown text is made anew whenever the vertices are marked, so it keeps up with the
        // text that was set. ShownText hands out a view into it, which holds only until the next
        // marking.
        shown.clear();
        for (const char16_t c : units()) shown += c == u'#' ? u"<quad size=20 width=2 />" : std::u16string(1, c);
    }
    void BuildMesh(VertexStream& mesh) override
    {
        // The mesh ends without the closing quad, as the count of 16 for four shown items in the
        // test below bears out.
        AddGlyphs(mesh, 1);
        for (const QuadRange& quad : generator().quads()) {
            // Made once and then only moved; with several `#` the one picture would end up at the
            // last of them.
            if (!picture) picture = AddPicture();
            picture->transform().SetLocalPosition(mesh.At(quad.endVertex).position);
        }
        // The material is a copy made at the first build and then kept. Setting the same one again
        // at each build must not queue the text forever.
        if (!scrolling) scrolling = New<Material>(*defaultMaterial());
        SetMaterial(scrolling.Get());
    }

protected:
    std::u16string_view ShownText() override { return shown; }

private:
    Ref<Image> AddPicture()
    {
        const Ref<GameObject> object = GameObject::Create("picture");
        object->transform().SetParent(&transform(), false);
        return object->AddComponent<Image>();
    }

    std::u16string shown;
};

/// Generates with size 10, where a Latin letter is 5 pixels wide, a Chinese one 10, and a line 10 high.
class Generator : public testing::Test
{
protected:
    Generator()
    {
        // A static switch, shared with all other texts, so the destructor turns it on again.
        TextGenerator::trimVertices = false;
        settings.fontSize = 10;
        settings.generationExtents = {100, 100};
    }
    ~Generator() override { TextGenerator::trimVertices = true; }

    void Generate(std::u16string_view text) { generator.Generate(text, settings); }
    // Corners run from the upper left clockwise: 0 upper left, 1 upper right, 2 lower right, 3
    // lower left.
    Vector2 At(int character, int corner = 0)
    {
        return generator.vertices()[static_cast<size_t>(character * 4 + corner)].position;
    }
    std::string Breaks()  // where its lines begin
    {
        std::string breaks;
        for (const TextLine& line : generator.lines()) breaks += std::to_string(line.firstCharacter) + ' ';
        return breaks;
    }

    TextGenerator generator;
    GenerationSettings settings;
};

}

TEST_F(Generator, EachCharacterHasFourCorners)
{
    Generate(u"a 中");
    ASSERT_EQ(generator.vertices().size(), 16u);  // one more quad closes the text
    // The origin is the lower left of the 100 by 100 area, so the first line hangs from 100. Its
    // baseline is 8 lower, which is where the pen's 92 comes from.
    EXPECT_EQ(At(0, 0), (Vector2{0, 100}));
    EXPECT_EQ(At(0, 1), (Vector2{5, 100}));
    EXPECT_EQ(At(0, 2), (Vector2{5, 90}));
    EXPECT_EQ(At(0, 3), (Vector2{0, 90}));
    EXPECT_EQ(At(1, 0), (Vector2{5, 92}));  // a blank is a point at the pen
    EXPECT_EQ(At(1, 2), (Vector2{5, 92}));
    EXPECT_EQ(At(2, 1), (Vector2{20, 100}));
    EXPECT_EQ(At(3, 2), (Vector2{20, 92}));

    TextGenerator::trimVertices = true;
    Generate(u"a 中");
    EXPECT_EQ(generator.vertices().size(), 12u);
    // With the blank gone, the second quad is the ideograph, whose right edge is 5 + 5 + 10.
    EXPECT_EQ(At(1, 1), (Vector2{20, 100}));
}

TEST_F(Generator, LinesBreakAtBlanksAndBetweenIdeographs)
{
    // Room for eight Latin letters or four ideographs. Blanks at a line's end may hang over: in
    // the second case three of them follow the eighth character, and the next line begins at 11.
    // An emoji takes two units, so the fifth sign of its case begins at 1 + 3 * 2 = 7. A word too
    // long for a line is cut, but only after a line of its own has been started.
    settings.generationExtents = {40, 100};
    const struct {
        std::u16string_view text;
        const char* breaks;
    } cases[] = {{u"one two three", "0 8 "},        {u"one  two   four", "0 11 "},
                 {u"中文字符，超过", "0 4 "},       {u"abc中文字", "0 5 "},
                 {u"unbreakable", "0 8 "},          {u"a\n\nb", "0 2 3 "},
                 {u"one\u00A0two three", "0 8 "},   {u"中😀😀😀𠮷", "0 7 "},
                 {u"a unbreakableword", "0 2 10 "}, {u"", "0 "}};
    for (const auto& c : cases) {
        Generate(c.text);
        EXPECT_EQ(Breaks(), c.breaks) << testing::PrintToString(std::u16string(c.text));
    }
    settings.horizontalOverflow = HorizontalWrap::Overflow;
    Generate(u"one two three");
    EXPECT_EQ(Breaks(), "0 ");
    // The longer line counts, seven characters of 5.
    EXPECT_EQ(generator.PreferredWidth(u"one two\nthree ", settings), 35);
    EXPECT_EQ(generator.PreferredWidth(u"\u2764\uFE0F", settings), 5) << "a heart, as phones type it";
    settings.horizontalOverflow = HorizontalWrap::Wrap;
    settings.lineSpacing = 1.5f;
    // The first line counts its bare height and later ones theirs times the spacing: 10 + 15 here,
    // 4 + 15 + 15 for the next and 10 + 30 for the last.
    EXPECT_EQ(generator.PreferredHeight(u"one two three", settings), 25);
    EXPECT_EQ(generator.PreferredHeight(u"<size=4>one</size>\n\ntwo", settings), 34);
    EXPECT_EQ(generator.PreferredHeight(u"one two <size=20>x</size>", settings), 40) << "the first line is 10 high";
}

TEST_F(Generator, AnchorsPlaceTheBlock)
{
    settings.pivot = {0.5f, 0.5f};
    const struct {
        TextAnchor anchor;
        // Character 5 is the e, as the line break counts as one. In the middle, a block 20 high
        // reaches from 10 to -10, so its second line hangs from 0 and, 10 wide, begins at -5.
        Vector2 corner;  // upper left, of the second line
    } cases[] = {{TextAnchor::UpperLeft, {-50, 40}}, {TextAnchor::MiddleCenter, {-5, 0}}, {TextAnchor::LowerRight, {40, -40}}};
    for (const auto& c : cases) {
        settings.textAnchor = c.anchor;
        Generate(u"abcd\nef");
        EXPECT_EQ(At(5), c.corner);
    }
    settings.generationExtents = {100, 19};  // one line fits
    Generate(u"abcd\nef");
    // Four letters and the line break.
    EXPECT_EQ(generator.visibleCount(), 5);
    // Two lines of 9.5 would make 19 and fit, but rounded to 10 each they need 20. The extents are
    // not scaled, as the next case shows.
    settings.scaleFactor = 0.95f;  // the font's size is rounded up to whole pixels
    Generate(u"abcd\nef");
    EXPECT_EQ(generator.visibleCount(), 5);
    settings.generationExtents = {100, 20};
    Generate(u"abcd\nef");
    EXPECT_EQ(generator.visibleCount(), 7);
    settings.scaleFactor = 1;
    settings.verticalOverflow = VerticalWrap::Overflow;
    Generate(u"abcd\nef");
    EXPECT_EQ(generator.visibleCount(), 7);
}

TEST_F(Generator, BestFitTakesTheLargestSizeWithRoom)
{
    settings.bestFit = true;
    settings.minSize = 4;
    const struct {
        Vector2 room;
        int size;
    } cases[] = {{{40, 20}, 10}, {{1000, 1000}, 40}, {{40, 26}, 13}, {{1, 1}, 4}};
    for (const auto& c : cases) {
        settings.generationExtents = c.room;
        settings.verticalOverflow = VerticalWrap::Overflow;
        Generate(u"abcdefgh");
        EXPECT_EQ(generator.lines()[0].height, c.size);
    }
}

TEST_F(Generator, TagsColourSizeAndLink)
{
    // Markup counts in the indices: the first tag has 15 characters, so a is number 15, b is 33
    // and c is 61.
    Generate(u"<color=#FF0000>a</color><size=20>b</size><color=#00000000><b>c</b></color>d");
    EXPECT_EQ(generator.vertices()[15 * 4].color, Color32(255, 0, 0));
    EXPECT_EQ(At(33, 1) - At(33, 3), (Vector2{10, 20}));  // b
    // The baseline lies at 0.8 of the size below the top, so 16 for b and 8 for a.
    EXPECT_EQ(At(15, 0).y, At(33, 0).y - 8);              // on one baseline
    EXPECT_EQ(At(3, 0), At(3, 2));                        // markup is a point
    EXPECT_EQ(generator.vertices()[61 * 4].color.a, 0);
    // The invisible c still follows a and b, 5 + 10 wide.
    EXPECT_EQ(At(61, 0).x, 15);  // though it can't be seen

    Generate(u"<color=\"navy\">a</color>");
    EXPECT_EQ(generator.vertices()[14 * 4].color, Color32(0, 0, 128));

    Generate(u"x<a=42>Go</a><quad size=20 width=2 />y");
    ASSERT_EQ(generator.links().size(), 1u);
    const LinkRange link = generator.links()[0];
    // The link runs from the G to just past the o, and its argument likewise ends one past the
    // last digit. A quad's endVertex is instead its own last corner, the lower left.
    EXPECT_EQ(link.startVertex, 7 * 4);
    EXPECT_EQ(link.endVertex, 9 * 4);
    EXPECT_EQ(link.startArgument, 4);
    EXPECT_EQ(link.endArgument, 6);
    ASSERT_EQ(generator.quads().size(), 1u);
    EXPECT_EQ(generator.quads()[0].endVertex, 13 * 4 + 3);
    // The width is a multiple of the size: 2 * 20.
    EXPECT_EQ(At(13, 1) - At(13, 3), (Vector2{40, 20}));
    EXPECT_EQ(At(37, 3).x, 55);  // y

    Generate(u"<a=1>x<a=2>y</a>z</a>");  // one in another
    // Links are listed in the order they open, so the outer one is first though it closes last.
    EXPECT_EQ(generator.links()[0].endVertex, 17 * 4);
    EXPECT_EQ(generator.links()[1].endVertex, 12 * 4);

    TextGenerator::trimVertices = true;
    Generate(u"x<a=42>Go</a><quad size=20 width=2 />y");
    EXPECT_EQ(generator.links()[0].startVertex, 4);
    EXPECT_EQ(generator.links()[0].endVertex, 12);
    EXPECT_EQ(generator.quads()[0].endVertex, 15);
    // Quads remain for x, G, o, the picture, y and the close.
    EXPECT_EQ(generator.vertices().size(), 24u);
}

TEST_F(Generator, WhatIsNoTagIsText)
{
    // Tags left open, never opened, with a bad value, of an unknown name or crossed are kept as
    // characters. Had the leading tag been understood, its first character would be a point
    // without area.
    for (const auto text : {u"<b>a", u"a</b>", u"<color=#12>a</color>", u"<c>a</c>", u"1 < 2 > 1", u"<b><i>a</b></i>", u"<"}) {
        Generate(text);
        EXPECT_NE(At(0, 0), At(0, 2)) << testing::PrintToString(std::u16string(text));
        EXPECT_EQ(generator.vertices().size(), std::u16string_view(text).size() * 4 + 4);
    }
}

TEST_F(Generator, FontsTakeUpCharactersAndStartAgainWhenFull)
{
    const Ref<Font> font = New<Font>();
    settings.font = font;
    settings.fontSize = 40;
    settings.generationExtents = {10000, 100};
    Generate(u"abc");
    EXPECT_TRUE(font->FindGlyph(u'a', 40));
    EXPECT_FALSE(font->FindGlyph(u'z', 40));
    const Vector2 before = generator.vertices()[8].uv;

    static int rebuilds;
    rebuilds = 0;
    // A rebuild drops what was there, so whoever still needs glyphs must ask for them again; b is
    // found below only because of this. The request made in here must not cause another rebuild.
    const int listener = Font::textureRebuilt.Add([](Font& font) { ++rebuilds, font.Request(u"abc", 40); });
    std::u16string many;
    // 64 ideographs of 40 by 40 need more than a texture 256 pixels square can hold, so the font
    // has to start again with a larger one.
    for (char16_t c = 0x4E00; c < 0x4E40; ++c) many += c;
    font->Request(many, 40);
    EXPECT_EQ(rebuilds, 1);
    EXPECT_TRUE(font->FindGlyph(u'b', 40));
    EXPECT_TRUE(font->FindGlyph(many.back(), 40));
    EXPECT_GT(font->texture()->width(), 256);
    // Vertices keep the places of glyphs as they were at generation, so a text made before a
    // rebuild must be generated anew.
    Generate(u"abc");  // again, for they have moved
    EXPECT_NE(generator.vertices()[8].uv, before);
    // The event is static and would go on calling the listener in later tests.
    Font::textureRebuilt.Remove(listener);

    settings.fontSize = 500;
    settings.generationExtents = {100000, 1000};
    Generate(many + u"z");  // the largest texture has no room for the last one
    EXPECT_FALSE(font->FindGlyph(u'z', 500));
    EXPECT_NE(At(0, 0), At(0, 2));
    DestroyNow(font.Get(), true);
}

TEST_F(Generator, RealFontsMeasureTheirOutlines)
{
    // The test needs this font file on the machine that runs it.
    const std::string file = *ReadWholeFile("/usr/share/fonts/truetype/wqy/wqy-microhei.ttc");
    const Ref<Font> font = New<Font>();
    font->SetBlob({nullptr, file});
    settings.font = font;
    settings.fontSize = 30;
    const float narrow = generator.PreferredWidth(u"iii", settings), wide = generator.PreferredWidth(u"WWW", settings);
    EXPECT_GT(narrow, 0);
    EXPECT_GT(wide, 2 * narrow);
    EXPECT_NEAR(generator.PreferredWidth(u"中文か", settings), 90, 3);
    EXPECT_GT(generator.PreferredHeight(u"a", settings), 30);
    EXPECT_EQ(generator.PreferredWidth(u"iii\r\n", settings), narrow);

    const auto measure = [&](FontStyle style) {
        // FindGlyph only looks up, so the character is requested first. The glyph is returned by
        // value, because later requests may move things in the font.
        font->Request(u"l", 30, style);
        return *font->FindGlyph(u'l', 30, style);
    };
    const GlyphInfo plain = measure(FontStyle::Normal), bold = measure(FontStyle::Bold), slanted = measure(FontStyle::Italic);
    EXPECT_GT(bold.width(), plain.width());
    EXPECT_GT(bold.advance, plain.advance);
    EXPECT_GT(slanted.width(), plain.width() + 2);
    // Slanting leans the outline out of its box but doesn't push the next letter away, while bold
    // does.
    EXPECT_EQ(slanted.advance, plain.advance);

    // Exactly as wide as the first word, so the blank after it must not count.
    settings.generationExtents = {wide, 1000};
    Generate(u"WWW WWW");
    EXPECT_EQ(Breaks(), "0 4 ");
    EXPECT_THROW(New<Font>()->SetBlob({nullptr, "nothing"}), std::runtime_error);
    DestroyNow(font.Get(), true);
}

TEST_F(Generator, CharactersArePaintedWhereTheirGlyphsSay)
{
    const Ref<Font> real = New<Font>(), fixed = New<Font>();
    real->SetBlob({});                                                 // the device's own
    const auto inkOf = [](Font& font, char16_t character, int size) {  // the share of its box, from the bottom to the top
        font.Request({&character, 1}, size);
        // Left, bottom, right and top of the glyph, as shares of the texture.
        const Vector4 uv = font.FindGlyph(character, size)->uv;
        const PixelImage& pixels = *font.texture()->Pixels();
        const auto column = [&](float u) { return Mathx::RoundToInt(u * static_cast<float>(pixels.width)); };
        const auto row = [&](float v) { return Mathx::RoundToInt(v * static_cast<float>(pixels.height)); };
        const int middle = (row(uv.y) + row(uv.w)) / 2;
        Vector2 ink;
        for (int y = row(uv.y); y < row(uv.w); ++y) {
            // The lower half is summed in x and the upper in y, both over the area of the whole
            // box.
            for (int x = column(uv.x); x < column(uv.z); ++x) (y < middle ? ink.x : ink.y) += pixels.Get(x, y).a;
        }
        return ink / static_cast<float>((column(uv.z) - column(uv.x)) * (row(uv.w) - row(uv.y)));
    };
    for (const Ref<Font>& font : {real, fixed}) {
        // An L has its foot below and a T its bar above, so glyphs painted upside down would fail
        // here.
        const Vector2 lower = inkOf(*font, u'L', 40), upper = inkOf(*font, u'T', 40);
        EXPECT_GT(lower.x, 1.2f * lower.y);
        EXPECT_GT(upper.y, 1.2f * upper.x);
        const Vector2 dense = inkOf(*font, u'\u56FD', 40);
        EXPECT_GT(dense.x + dense.y, 0.2f);
    }

    // A device takes over only what is new.
    real->texture()->TakeWritten();
    real->Request(u"L", 40);
    EXPECT_FALSE(real->texture()->IsWritten());
    real->Request(u"x", 10);
    const PixelArea written = real->texture()->TakeWritten();
    EXPECT_GT(written.right, written.left);
    EXPECT_LT((written.right - written.left) * (written.top - written.bottom), 150);
    DestroyNow(real.Get(), true);
    DestroyNow(fixed.Get(), true);
}

TEST_F(UiTest, ATextIsDrawnInTheUnitsOfItsCanvas)
{
    canvas->SetScaleFactor(2);
    const Ref<Text> text = Add<Text>("text", {200, 50});
    text->SetFontSize(10);
    text->SetText("abcd");
    EXPECT_EQ(text->preferredWidth(), 20);
    Step();
    // Glyphs are made at twice the size but placed in canvas units: four letters of 5 from the
    // left edge at -100, and a line of 10 below the top at 25.
    EXPECT_EQ(text->mesh()->bounds, Bounds::MinMax({-100, 15, 0}, {-80, 25, 0}));
    text->SetText("ab");
    text->SetText("");
    Step();
    EXPECT_EQ(text->mesh()->vertexCount(), 4);  // the closing quad
    text->SetColor(Color::Red);
    Step();
    EXPECT_EQ(text->mesh()->colors()[0], Color::Red);
}

TEST_F(UiTest, TextsOnMeshesAndInTheSceneHaveGlyphs)
{
    const Ref<MeshText> title = Add<MeshText>("title", {200, 50});
    title->fontSize = 20;
    title->SetText("ab");
    const Ref<GameObject> sign = Add("sign");
    const Ref<MeshRenderer> renderer = sign->AddComponent<MeshRenderer>();
    const Ref<SceneText> text = sign->AddComponent<SceneText>();
    text->text = "abcd";
    text->lineHeight = 2;
    Step();
    EXPECT_EQ(title->mesh()->bounds, Bounds::MinMax({-100, 5, 0}, {-80, 25, 0}));
    // Each letter is half the line height wide, so four make 4, centred on the object.
    EXPECT_EQ(renderer->mesh()->bounds, Bounds::MinMax({-2, -1, 0}, {2, 1, 0})) << "around its place";
    // A plain field with no setter, so the change has to be noticed during the frame.
    text->text = "ab";
    Step();
    EXPECT_EQ(renderer->mesh()->bounds.size().x, 2);
}

TEST_F(UiTest, ATextMayShowAnotherAndChangeItselfWhileItIsBuilt)
{
    const Ref<PictureText> text = Add<PictureText>("text", {200, 40});
    text->SetFontSize(20);
    text->SetText("ab#c");
    // Three letters of 10 and a picture of 40.
    EXPECT_EQ(text->preferredWidth(), 70);
    Step();
    EXPECT_EQ(text->mesh()->vertexCount(), 16);
    // The quad's lower left corner: two letters in from -100, and on the baseline, 16 below the
    // top at 20.
    EXPECT_EQ(text->picture->transform().localPosition(), Vector3(-80, 4, 0));
    EXPECT_EQ(text->materialForRendering(), text->scrolling.Get());
    Step();
    // The picture was created while the text was being built, so its own mesh comes a frame later.
    EXPECT_TRUE(text->picture->mesh());
    Step();
    EXPECT_TRUE(CanvasUpdates::pendingGraphics().empty());

    static int marked;
    marked = 0;
    text->materialMarked.Add([] { ++marked; });
    // The text lets go of the material before it is destroyed below.
    text->SetMaterial(nullptr);
    EXPECT_EQ(marked, 1);
    DestroyNow(text->scrolling.Get(), true);
}

TEST_F(UiTest, OutlinesSurroundTheText)
{
    const Ref<Text> text = Add<Text>("text", {100, 20});
    text->SetText("a");
    Step();
    const int plain = text->mesh()->vertexCount();
    const Ref<TextOutline> outline = text->gameObject().AddComponent<TextOutline>();
    outline->SetEffectColor(Color::Black);
    Step();
    // Each quad becomes two triangles of six vertices, drawn five times: four copies around and
    // the text itself. The letter and the closing quad have 8 vertices, which makes 60.
    EXPECT_EQ(text->mesh()->vertexCount(), plain / 4 * 6 * 5);
    EXPECT_EQ(text->mesh()->colors()[0], Color::Black);
    // The text comes last, so it lies over its outline.
    EXPECT_EQ(text->mesh()->colors().back(), Color::White);
    outline->SetEnabled(false);
    Step();
    EXPECT_EQ(text->mesh()->vertexCount(), plain);
}
