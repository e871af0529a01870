/*
 * Tests canvases through what reaches the recording device: names in drawing order, material
 * values, clip rectangles and meshes. A test builds a small tree under the fixture's canvas, steps
 * a frame and reads the draws, because layout, sorting and meshes are brought up to date in that
 * step. The draws belong to the last frame, so they are read again after a further step. Positions
 * count from the middle of a screen of 1920 by 1080, unless a test changes it.
 */
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/sprite.h"
#include "host/ui/canvas_group.h"
#include "host/ui/canvas_scaler.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/masks.h"
#include "host/ui/rect_math.h"
#include "support/allocations.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

class Canvases : public UiTest
{
protected:
    Canvases()
    {
        device.Forget();
        // Names and values are recorded at this level. The device is shared, so the destructor
        // returns it to counting.
        device.level = RecordingDevice::Level::Values;
    }
    ~Canvases() override
    {
        device.level = RecordingDevice::Level::Counts;
        device.Forget();
    }
    // Steps a frame first, so changes made just before are included. Names come in drawing order,
    // with a space after the last one too.
    std::string Drawn()
    {
        Step();
        std::string names;
        for (const DrawRecord& draw : device.Draws()) names += std::string(draw.rendererName) + ' ';
        return names;
    }
    Ref<Camera> AddCamera()
    {
        const Ref<Camera> camera = Add("Camera")->AddComponent<Camera>();
        camera->transform().SetPosition({0, 0, -10});
        return camera;
    }

    RecordingDevice& device = RecordingDevice::Get();
};

}

TEST_F(Canvases, ScaleWithTheScreen)
{
    const Ref<CanvasScaler> scaler = canvas->gameObject().AddComponent<CanvasScaler>();
    scaler->referenceResolution = {1280, 720};
    struct {
        // On 2400 by 1080 the width asks for 2400 / 1280 = 1.875 and the height for 1080 / 720 =
        // 1.5. Halfway is their geometric mean, the root of 2.8125 = 1.677, not the average
        // 1.6875. The canvas size is the screen divided by the factor.
        float match, factor;
        Vector2 size;
    } cases[] = {{0, 1.875f, {1280, 576}}, {1, 1.5f, {1600, 720}}, {0.5f, 1.6770509f, {1431.08f, 643.98f}}};
    ScreenInfo::SetResolution(2400, 1080, true);
    for (const auto& c : cases) {
        scaler->matchWidthOrHeight = c.match;
        Step();
        EXPECT_NEAR(canvas->scaleFactor(), c.factor, 1e-4f);
        EXPECT_NEAR(canvas->rectTransform().rect().width, c.size.x, 0.1f);
        EXPECT_NEAR(canvas->rectTransform().rect().height, c.size.y, 0.1f);
        // The canvas stays centred on the screen, in pixels, whatever its scale.
        EXPECT_EQ(canvas->transform().position(), Vector3(1200, 540, 0));
    }
    ScreenInfo::SetResolution(1920, 1080, true);
    Step();
    EXPECT_EQ(canvas->pixelRect(), Rect(0, 0, 1920, 1080));
}

TEST_F(Canvases, BeforeACameraTheyFillItsView)
{
    const Ref<Camera> camera = AddCamera();
    canvas->worldCamera = camera;
    canvas->planeDistance = 20;
    canvas->SetRenderMode(CanvasMode::Camera);
    const Ref<Image> corner = Add("corner", {100, 100}, {-910, 490});  // the upper left one
    // Both projections must put the picture at the same pixels, though the canvas needs another
    // size in the world for each.
    for (const bool flat : {false, true}) {
        camera->orthographic = flat;
        camera->transform().SetPositionAndRotation({3, 2, 1}, Quaternion::Euler(10, 70, 0));
        Step();
        const Vector3 centre = camera->WorldToScreenPoint(corner->transform().position());
        // 960 - 910 = 50 and 540 + 490 = 1030, at the plane's distance of 20.
        EXPECT_LT(Vector3::Distance(centre, {50, 1030, 20}), 0.1f);
        Vector2 local;
        EXPECT_TRUE(RectMath::ScreenToLocal(corner->rectTransform(), {0, 1080}, camera.Get(), local));
        // The screen's upper left corner is also the picture's, 50 from its middle both ways.
        EXPECT_LT(Vector2::Distance(local, {-50, 50}), 0.1f);
    }
    EXPECT_LT(Vector2::Distance(InputDriver::CentreOf(corner->gameObject()), {50, 1030}), 0.1f);

    const Ref<GameObject> above = Add("above");
    above->transform().SetPositionAndRotation({1, 2, 3}, Quaternion::Euler(1, 2, 3));
    // A turned and shrunken parent must not move the canvas out of the view. Undoing such a parent
    // rounds, so a placement repeated each frame could keep changing the transforms.
    above->transform().SetLocalScale(Vector3::One * 0.3f);
    canvas->transform().SetParent(&above->transform());
    Step();
    const Vector3 centre = corner->transform().position();
    const uint32_t version = corner->transform().version();
    Step();
    EXPECT_EQ(corner->transform().version(), version);  // nothing is placed again before a still camera
    EXPECT_EQ(corner->transform().position(), centre);
}

TEST_F(Canvases, DrawInOrder)
{
    const Ref<Camera> camera = AddCamera();
    const Ref<Image> first = Add("first", {10, 10}), second = Add("second", {10, 10});
    Add("child", {10, 10}, {}, first.Get());
    const Ref<Canvas> nested = Add<Canvas>("nested", {10, 10});
    Add("inner", {10, 10}, {}, nested.Get());
    Add("last", {10, 10});
    // Parents come before their children and siblings in their order. A nested canvas without
    // sorting of its own takes its place among them.
    EXPECT_EQ(Drawn(), "first child second inner last ");
    second->transform().SetAsFirstSibling();
    nested->overrideSorting = true;
    nested->sortingOrder = -1;
    // With an order of -1 the nested canvas leaves the tree's order and comes before the canvas
    // above it.
    EXPECT_EQ(Drawn(), "inner second first child last ");

    // Seen by a camera, they take their turns among its transparent objects.
    const Ref<GameObject> effect = GameObject::CreatePrimitive(Primitive::Quad);
    objects.push_back(effect);
    const Ref<MeshRenderer> renderer = effect->GetComponent<MeshRenderer>();
    renderer->SetSharedMaterial(Graphic::defaultMaterial().Get());
    canvas->SetRenderMode(CanvasMode::Camera);
    canvas->worldCamera = camera;
    EXPECT_EQ(Drawn(), "inner second first child last Quad ");  // the nearer one later
    canvas->sortingOrder = 1;
    // The sorting order counts before the distance: -1 for inner, 0 for the quad, 1 for the rest.
    EXPECT_EQ(Drawn(), "inner Quad second first child last ");
    nested->overrideSorting = false;
    nested->gameObject().layer = 11;
    camera->cullingMask = ~(1 << 11);  // hides a panel with a canvas of its own
    EXPECT_EQ(Drawn(), "Quad second first child last ");
    nested->gameObject().layer = 0;
    DestroyNow(nested.Get());  // the component only: what it has shown goes back to the canvas above
    EXPECT_EQ(Drawn(), "Quad second first child inner last ");
    camera->cullingMask = 0;
    // A mask of no layers hides the main canvas as well as the quad.
    EXPECT_EQ(Drawn(), "");
}

TEST_F(Canvases, GroupsFadeAndMasksCut)
{
    const Ref<Image> window = Add("window", {100, 100});
    // The window covers -50 to 50. This one covers 15 to 65 and is cut, the next covers 65 to 115
    // and is left out.
    const Ref<Image> inside = Add("inside", {50, 50}, {40, 0}, window.Get());
    const Ref<Image> outside = Add("outside", {50, 50}, {90, 0}, window.Get());
    window->gameObject().AddComponent<RectMask>();
    window->gameObject().AddComponent<CanvasGroup>()->alpha = 0.5f;
    inside->gameObject().AddComponent<CanvasGroup>()->alpha = 0.5f;
    inside->CrossFadeColor(Color::Red, 0, true, false);
    const Ref<Image> apart = Add("apart", {50, 50}, {90, 0}, window.Get());
    apart->gameObject().AddComponent<RectMask>();
    // Covers -60 to 240 and so reaches into the window, but its own mask leaves 65 to 115, which
    // the window's mask doesn't meet.
    Add("wide", {300, 10}, {}, apart.Get());
    EXPECT_EQ(Drawn(), "window inside ") << "two masks that have nothing in common leave nothing";
    DestroyNow(&apart->gameObject());
    EXPECT_EQ(Drawn(), "window inside ");
    const auto draws = device.Draws({.renderer = nullptr});
    EXPECT_EQ(draws[0].values.Vector("_RendererColor"), Vector4(1, 1, 1, 0.5f));
    // Nested groups multiply, 0.5 * 0.5 = 0.25. The fade tints what is drawn without touching the
    // picture's own colour, which is still white below.
    EXPECT_EQ(draws[1].values.Vector("_RendererColor"), Vector4(1, 0, 0, 0.25f));
    EXPECT_EQ(draws[1].values.Vector("_ClipRect"), Vector4(-50, -50, 50, 50));
    EXPECT_EQ(inside->color(), Color::White);
    // Now from 45 to 95, so a strip of 5 is inside the window.
    outside->rectTransform().SetAnchoredPosition({70, 0});
    EXPECT_EQ(Drawn(), "window inside outside ");

    outside->rectTransform().SetAnchoredPosition({90, 0});
    const Vector2 there = outside->transform().position().XY();
    // What the mask cuts away can't be hit either; lifted out, it is drawn and hit again.
    EXPECT_FALSE(outside->HitTest(there, nullptr));
    outside->gameObject().AddComponent<Canvas>()->overrideSorting = true;  // lifted out of the window
    EXPECT_EQ(Drawn(), "window inside outside ");
    EXPECT_TRUE(outside->HitTest(there, nullptr));
}

TEST_F(Canvases, AnotherPivotMovesThePicture)
{
    const Ref<Image> image = Add("image", {100, 100});
    Step();
    image->rectTransform().SetPivot({0, 0});
    Step();
    // The size is unchanged, so a mesh rebuilt on a new size alone would keep its old bounds of
    // -50 to 50.
    EXPECT_EQ(image->mesh()->bounds, Bounds::MinMax({0, 0, 0}, {100, 100, 0}));
}

TEST_F(Canvases, ChangeWithAPlainObjectAbove)
{
    const Ref<GameObject> holder = Add("holder");
    const Ref<Image> image = Add("image", {100, 100});
    // The holder is no graphic and has no canvas, yet moving it must change the canvas found by
    // the picture below. No step runs in between, so the answer has to be right at once.
    image->transform().SetParent(&holder->transform(), false);
    EXPECT_EQ(image->canvas(), nullptr);
    holder->transform().SetParent(&canvas->transform(), false);
    EXPECT_EQ(image->canvas(), canvas.Get());
    const Ref<Canvas> other = Add("other")->AddComponent<Canvas>();
    holder->transform().SetParent(&other->transform(), false);
    EXPECT_EQ(image->canvas(), other.Get());
}

TEST_F(Canvases, UnderAGraphicMaskAPictureFollowsItsMaterial)
{
    const Ref<Image> window = Add("window", {100, 100}), inside = Add("inside", {50, 50}, {}, window.Get());
    const Ref<GraphicMask> mask = window->gameObject().AddComponent<GraphicMask>();
    const Ref<Material> own = New<Material>(*Graphic::defaultMaterial());
    inside->SetMaterial(own.Get());
    // Under a mask the picture is drawn with stencil values that its own material lacks. The
    // second turn changes that material after the first drawing and expects the new value to get
    // through.
    for (const float glow : {1.0f, 2.0f}) {
        own->SetFloat("_Glow", glow);
        // The window is drawn twice: first to mark its shape in the stencil, then, after its
        // children, to remove it.
        EXPECT_EQ(Drawn(), "window inside window ");
        EXPECT_EQ(device.Draws()[1].values.Float("_Glow"), glow);
        EXPECT_EQ(device.Draws()[1].values.Float("_Stencil"), 1);
    }
    mask->showMaskGraphic = false;
    EXPECT_EQ(Drawn(), "window inside window ");
    // A hidden mask is still drawn, since the stencil needs its shape, but it writes no colour.
    EXPECT_EQ(device.Draws()[0].values.Float("_ColorMask"), 0);
    inside->transform().SetParent(&canvas->transform());
    EXPECT_EQ(Drawn(), "window window inside ");
    EXPECT_EQ(device.Draws()[2].values.Float("_Stencil"), 0);
}

TEST_F(Canvases, AGraphicMaskTakesItsShapeBack)
{
    const Ref<Image> first = Add("first", {100, 100}), inner = Add("inner", {50, 50}, {}, first.Get());
    Add("content", {20, 20}, {}, inner.Get());
    Add("beside", {20, 20}, {}, first.Get());
    first->gameObject().AddComponent<GraphicMask>();
    inner->gameObject().AddComponent<GraphicMask>();
    EXPECT_EQ(Drawn(), "first inner content inner beside first ");

    // What the device does to a pixel that all of them cover, and to one that only the first two and the last do.
    for (const bool isInInner : {true, false}) {
        int stencil = 0;
        std::string seen;
        for (const DrawRecord& draw : device.Draws()) {
            if (!isInInner && (draw.rendererName == "inner" || draw.rendererName == "content")) continue;
            const auto value = [&](const char* name) { return Mathx::ToInt(draw.values.Float(name)); };
            const int reference = value("_Stencil"), read = value("_StencilReadMask"), write = value("_StencilWriteMask");
            if (value("_StencilComp") == 3 && (stencil & read) != (reference & read)) continue;
            if (value("_ColorMask")) seen += std::string(draw.rendererName) + ' ';
            if (const int operation = value("_StencilOp"))
                stencil = (stencil & ~write) | (operation == 2 ? reference & write : 0);
        }
        EXPECT_EQ(seen, isInInner ? "first inner content beside " : "first beside ");
        // A mark left behind would cut whatever is drawn later.
        EXPECT_EQ(stencil, 0);
    }
    first->SetEnabled(false);  // a mask without a shape cuts nothing
    EXPECT_EQ(Drawn(), "inner content inner beside ");
    // Comparison 8 passes always: beside stands under the disabled mask alone and is not tested.
    EXPECT_EQ(device.Draws().back().values.Float("_StencilComp"), 8);
}

TEST_F(Canvases, WhatLeavesARectMaskIsWholeAgain)
{
    const Ref<Image> window = Add("window", {100, 100}, {30, 0});
    const Ref<Image> inside = Add("inside", {80, 80}, {50, 0}, window.Get());
    window->gameObject().AddComponent<RectMask>();
    Step();
    // A copy, because the next step records new draws.
    const RecordedValues cut = device.Draws()[1].values;
    // The window's edges as seen from the canvas: 30 - 50 = -20 and 30 + 50 = 80.
    EXPECT_EQ(cut.Vector("_ClipRect"), Vector4(-20, -50, 80, 50));
    inside->transform().SetParent(&canvas->transform(), false);
    Step();
    EXPECT_EQ(device.Draws()[1].values.Vector("_ClipRect"), Vector4());
}

TEST_F(Canvases, SpritesAreSlicedTiledFittedAndFilled)
{
    const Ref<Texture2D> texture = New<Texture2D>(100, 100);
    const Ref<Sprite> sprite =
        New<Sprite>(texture.Get(), Rect{0, 0, 100, 100}, Vector2{0.5f, 0.5f}, 100.0f, Vector4{10, 10, 20, 20});
    const Ref<Image> image = Add("image", {200, 100});
    image->SetSprite(sprite.Get());
    image->SetType(ImageType::Sliced);
    Step();
    // Nine parts of four vertices. Vertex 8 begins the third, so the parts run up the left column
    // first; its lower edge is 50 - 20 = 30, and in the texture (100 - 20) / 100 = 0.8.
    EXPECT_EQ(image->mesh()->vertexCount(), 36);
    EXPECT_EQ(image->mesh()->vertices()[8], Vector3(-100, 30, 0));  // the upper left part
    EXPECT_LT((image->mesh()->uvs(0)[8] - Vector4{0, 0.8f, 0, 0}).SquaredLength(), 1e-9f);

    image->SetType(ImageType::Tiled);
    Step();
    // The sprite is 100 wide and the picture 200, so two tiles fill it.
    EXPECT_EQ(image->mesh()->vertexCount(), 2 * 4);
    image->SetType(ImageType::Simple);
    image->SetPreserveAspect(true);
    Step();
    // A square sprite in 200 by 100 is limited by the height and reaches from -50 to 50.
    EXPECT_EQ(image->mesh()->bounds.max().x, 50);
    image->SetPreserveAspect(false);

    image->SetType(ImageType::Filled);
    image->SetFillMethod(FillMethod::Horizontal);
    image->SetFillAmount(0.25f);
    Step();
    // A quarter of 200 from the left edge: -100 + 50.
    EXPECT_EQ(image->mesh()->bounds.max().x, -50);
    image->SetFillMethod(FillMethod::Radial360);  // from the bottom, clockwise
    Step();
    // The first quarter clockwise from the bottom is the lower left one.
    EXPECT_EQ(image->mesh()->bounds, Bounds::MinMax({-100, -50, 0}, {0, 0, 0}));
    image->SetFillAmount(3);
    // Amounts above 1 are clamped.
    EXPECT_EQ(image->fillAmount(), 1);
    image->SetNativeSize();
    EXPECT_EQ(image->rectTransform().sizeDelta(), Vector2(100, 100));
    // The picture goes before the sprite it shows, and the sprite before its texture.
    DestroyNow(image.Get());
    DestroyNow(sprite.Get(), true);
    DestroyNow(texture.Get(), true);
}

TEST_F(Canvases, AStillCanvasAllocatesNothing)
{
    device.level = RecordingDevice::Level::Counts;
    for (int i = 0; i < 100; ++i) Add("image", {50, 50}, {static_cast<float>(i), 0});
    const Ref<Image> window = Add("window", {100, 100});
    window->gameObject().AddComponent<RectMask>();
    Add("inside", {50, 50}, {}, window.Get());
    InputDriver::MouseMove({960, 540});  // the pointer rests on them
    // The first frames build meshes and let lists grow; only then is a frame expected to need no
    // memory.
    for (int i = 0; i < 10; ++i) Step();
    const Allocations allocations;
    Step();
    EXPECT_EQ(allocations.count(), 0u);
    // The hundred images, the window and what is inside it, so the quiet frame did draw.
    EXPECT_EQ(device.lastFrame.draws, 102);
    window->SetColor(Color::Red);
    Add("new", {50, 50});
    // Shows that the counter does notice allocations, without which the zero above would prove
    // nothing.
    EXPECT_GT(allocations.count(), 0u);
}
