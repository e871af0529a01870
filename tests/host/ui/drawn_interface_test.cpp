/*
 * Renders a canvas through the OpenGL device and reads pixels back, to check masks, blending, the
 * upright position of text, a rolling text material and the repetition of textures. Positions
 * count from the middle of the screen with y upwards, the same way for placing a box and for
 * reading a colour. A test builds its boxes, lets Step draw a frame and then compares what Seen or
 * At returns from it.
 */
#include "host/render/device/gl/gl_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/render_texture.h"
#include "host/render/textures/sprite.h"
#include "host/ui/masks.h"
#include "host/ui/text/text.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

/// A canvas as the screen shows it, on a machine that may have none.
class DrawnInterface : public UiTest
{
protected:
    DrawnInterface()
    {
        RenderDevice::Use(&device);
        // Covers the whole screen, so a place where nothing else was drawn reads as black.
        Box("background", Color::Black, {1920, 1080});
    }
    // The device is a member and is destroyed after this body has run, so it has to be taken out
    // of use here.
    ~DrawnInterface() override { RenderDevice::Use(nullptr); }

    Ref<Image> Box(std::string_view name, const Color& color, Vector2 size, Vector2 centre = {}, Component* parent = nullptr)
    {
        const Ref<Image> box = Add(name, size, centre, parent);
        box->SetColor(color);
        return box;
    }
    /// Of the last frame, so far from the middle of the screen.
    PixelImage Seen(Vector2 corner, int width = 1, int height = 1)
    {
        // The display is read from its lower left corner, so the offset is added to the middle at
        // {960, 540}.
        PixelImage pixels(TextureFormat::RGBA32, width, height);
        const Rect area{960 + corner.x, 540 + corner.y, static_cast<float>(width), static_cast<float>(height)};
        EXPECT_TRUE(device.Read(RenderTexture::display(), area, pixels));
        return pixels;
    }
    Color At(float x, float y) { return Seen({x, y}).Get(0, 0); }

    GlDevice device{std::make_unique<GlContext>()};
};

}

TEST_F(DrawnInterface, MasksShowWhatIsBelowThemOnlyInTheirShape)
{
    // What each mask shows reaches over the others, which a stencil without an end would show there too.
    const Ref<Image> left = Box("left", Color::White, {100, 100}, {-200, 0}),
                     right = Box("right", Color::White, {100, 100}, {200, 0});
    // The white boxes give the shape but stay unseen themselves, or they would show where the
    // content doesn't reach.
    for (const Ref<Image>& mask : {left, right}) mask->gameObject().AddComponent<GraphicMask>()->showMaskGraphic = false;
    Box("of the left", Color::Red, {900, 80}, {}, left.Get());
    const Ref<Image> ofRight = Box("of the right", Color::Green, {900, 80}, {}, right.Get());
    // This box is content of one mask and a mask itself. The blue one below it is 900 high and has
    // to be cut to the 80 of its parent.
    ofRight->gameObject().AddComponent<GraphicMask>();
    Box("inside", Color::Blue, {20, 900}, {}, ofRight.Get());
    const Ref<Image> window = Box("window", Color::Gray, {100, 100}, {0, 200});
    window->gameObject().AddComponent<RectMask>();
    Box("wide", Color::Red, {900, 20}, {30, 0}, window.Get());
    Step();
    EXPECT_EQ(At(-200, 0), Color::Red);
    // The mask reaches 50 up from its middle and the red content 40, so 45 is inside the one and
    // outside the other.
    EXPECT_EQ(At(-200, 45), Color::Black) << "beyond the content";
    EXPECT_EQ(At(0, 0), Color::Black);
    EXPECT_EQ(At(220, 0), Color::Green);
    EXPECT_EQ(At(200, 0), Color::Blue);
    EXPECT_EQ(At(200, 45), Color::Black) << "beyond the inner mask";
    // The window spans -50 to 50 and its content -420 to 480, so between these two places it is
    // the window that cuts.
    EXPECT_EQ(At(-49, 200), Color::Red);
    EXPECT_EQ(At(-52, 200), Color::Black) << "beyond the window";
}

TEST_F(DrawnInterface, ColoursMixAndTextsStandUpright)
{
    Box("below", Color::Red, {100, 100}, {-200, 0});
    Box("over it", Color::White.WithAlpha(0.5f), {100, 100}, {-200, 0});
    const Ref<Text> letter = Add<Text>("letter", {200, 200});
    letter->SetAlignment(TextAnchor::MiddleCenter);
    letter->SetFontSize(100);
    letter->SetText("L");
    Step();
    const Color mixed = At(-200, 0);
    // Half white over red leaves red at 1 and lifts green from 0 to about a half.
    EXPECT_EQ(mixed.r, 1);
    EXPECT_NEAR(mixed.g, 0.5f, 0.01f);

    const PixelImage seen = Seen({-50, -50}, 100, 100);
    float ink[2][2] = {};  // of the lower and the upper half: on the left, on the right
    for (int y = 0; y < 100; ++y) {
        // Dividing by 50 sorts the pixels into quarters. An L leaves the upper right one nearly
        // empty, so a letter that is upside down or mirrored has its gap elsewhere and fails.
        for (int x = 0; x < 100; ++x) ink[y / 50][x / 50] += seen.Get(x, y).g;
    }
    EXPECT_GT(ink[0][0], 200);
    EXPECT_GT(ink[0][1], 2 * ink[1][1]) << "its foot is below";
    EXPECT_GT(ink[1][0], 2 * ink[1][1]) << "and its stem on the left";
}

TEST_F(DrawnInterface, ALongTextRollsToItsEndAtAnySize)
{
    const Ref<Text> text = Add<Text>("text", {100, 100});
    text->SetFontSize(100);
    text->SetHorizontalOverflow(HorizontalWrap::Overflow);
    // Dots stay low at the baseline. Light in a row well above the middle has to come from the H,
    // which is the last letter.
    text->SetText(". . . . . . . . H");
    const Ref<Material> rolling = New<Material>(Shader::Find("Velmara Shaders/UI/UI Default Roll").Get());
    text->SetMaterial(rolling.Get());
    for (const float scale : {1.0f, 0.5f, 2.0f}) {
        // The corners of the box grow with the scale, while the way to roll, which is what the
        // text is wider than its box, stays in unscaled units.
        const float half = 50 * scale, way = text->preferredWidth() - 100;
        text->transform().SetLocalScale(Vector3::One * scale);
        rolling->SetFloat("_RollOffset", way);
        rolling->SetVector("_RollParams1", {100, 100, -half, half});
        rolling->SetVector("_RollParams2", {-1, 0, -half, -half});
        rolling->SetVector("_RollParams3", {-half, half, half, -half});
        Step();
        Step();
        const PixelImage end = Seen({0, 0}, static_cast<int>(half), static_cast<int>(half / 2));
        float brightest = 0;
        for (int x = 0; x < end.width; ++x) brightest = std::max(brightest, end.Get(x, end.height - 1).r);
        EXPECT_GT(brightest, 0.5f) << scale;
    }
    rolling->SetFloat("_RollOffset", 0);
    text->SetText("HHHHH");
    Step();
    Step();
    // The scale of 2 from the last round still holds, so the box ends at 100. Five wide letters
    // run beyond that and must be cut there.
    for (float x = 110; x < 190; ++x) EXPECT_EQ(At(x, 0), Color::Black) << "beyond its box";
}

TEST_F(DrawnInterface, APictureRepeatsForOneAndEndsAtTheEdgeForTheOther)
{
    const Ref<Texture2D> picture = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    picture->SetPixel(0, 0, Color::Red), picture->SetPixel(1, 0, Color::Green);
    const Ref<Sprite> sprite = New<Sprite>(picture.Get(), Rect{0, 0, 2, 1});
    const Ref<RawImage> row = Add<RawImage>("row", {400, 100}, {-300, 0});
    row->SetTexture(picture.Get());
    // Four repetitions over 400 units make tiles of 100, each half red and half green. The row
    // starts at -500, so -475 is the middle of the first red half.
    row->SetUvRect({0, 0, 4, 1});
    Add("icon", {100, 100}, {0, 0})->SetSprite(sprite.Get());
    Step();
    for (const float tile : {-475.0f, -375.0f, -275.0f, -175.0f}) EXPECT_GT(At(tile, 0).r, 0.95f) << tile;
    // At its outermost pixels the icon shows the pure edge colours. If the texture repeated here
    // too, filtering would mix in the colour of the opposite edge.
    EXPECT_EQ(At(-49, 0), Color::Red);
    EXPECT_EQ(At(48, 0), Color::Green);

    // A copy, so that the tiling doesn't reach everything else drawn with the default material.
    // With it the same sprite repeats after all.
    const Ref<Material> tiled = New<Material>(*Graphic::defaultMaterial());
    tiled->SetTextureScale("_MainTex", {4, 1});
    const Ref<Image> pattern = Add("pattern", {400, 100}, {300, 0});
    pattern->SetSprite(sprite.Get());
    pattern->SetMaterial(tiled.Get());
    Step();
    for (const float tile : {125.0f, 225.0f, 325.0f, 425.0f}) EXPECT_GT(At(tile, 0).r, 0.95f) << tile;
}
