/*
 * Taps interface elements that are seen through cameras and checks who receives the tap. One test
 * builds a small canvas in the world by hand; the other instantiates the built-in canvas prefabs
 * and also looks at the recorded draws. Both read the order of taps from the log that Tapped
 * keeps, which must be cleared before use because it is shared by all its instances.
 */
#include "host/assets/builtin_content.h"
#include "host/assets/instantiate.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/mesh.h"
#include "host/render/textures/render_texture.h"
#include "host/ui/layout/size_fitter.h"
#include "host/ui/text/text.h"
#include "support/ui_test.h"

using namespace host;

namespace
{

struct Tapped : Component, IPointerClick {
    static inline std::string names;
    void OnPointerClick(PointerEvent&) override { names += name() + ' '; }
};

}

/// The name over a head: a canvas in the world, as large as its text, seen by the scene's camera.
TEST_F(UiTest, ANameInTheWorldIsTapped)
{
    Tapped::names.clear();
    const Ref<Camera> camera = Add("Camera")->AddComponent<Camera>();
    // The plate is given no camera of its own, so the taps below have to find it through this one.
    camera->gameObject().tag = "MainCamera";
    camera->transform().SetPosition({0, 2, -10});
    const Ref<Canvas> plate = Add("plate")->AddComponent<Canvas>();
    plate->SetRenderMode(CanvasMode::World);
    plate->gameObject().AddComponent<Raycaster>();
    plate->transform().SetPosition({3, 2.5f, 5});
    // One unit of the canvas becomes a hundredth of the world's, so a name of 35 by 14 is 0.35 by
    // 0.14 there.
    plate->transform().SetLocalScale(Vector3::One * 0.01f);
    plate->rectTransform().SetSizeDelta({});
    const Ref<Text> name = Add<Text>("name", {0, 0}, {}, plate.Get());
    name->SetText("<color=#FFCC00>Mei</color>林");
    const Ref<SizeFitter> fitter = name->gameObject().AddComponent<SizeFitter>();
    fitter->SetHorizontalFit(FitMode::PreferredSize), fitter->SetVerticalFit(FitMode::PreferredSize);
    name->gameObject().AddComponent<Tapped>();
    Step();
    // Three Latin letters of 7 and an ideograph of 14 make 35; the tags take no room.
    EXPECT_EQ(name->rectTransform().rect().size(), Vector2(35, 14));

    const Vector2 screen = InputDriver::CentreOf(name->gameObject());
    EXPECT_LT(Vector2::Distance(screen, camera->WorldToScreenPoint({3, 2.5f, 5}).XY()), 0.01f);
    InputDriver::Tap(screen);
    // This one passes above the name and must add nothing to the log.
    InputDriver::Tap(screen + Vector2{0, 20});
    EXPECT_EQ(Tapped::names, "name ");

    const Ref<RenderTexture> half = New<RenderTexture>(960, 540, 0);
    camera->SetTargetTexture(half.Get());  // the scene is drawn smaller; fingers still count the screen's pixels
    EXPECT_LT(Vector2::Distance(InputDriver::CentreOf(name->gameObject()), screen), 0.01f);
    InputDriver::Tap(screen);
    EXPECT_EQ(Tapped::names, "name name ");
    // The camera lets go of the texture before it is destroyed.
    camera->SetTargetTexture(nullptr);
    DestroyNow(half.Get());

    // It covers the whole screen, so the same point now hits both, and only the window may take
    // the tap.
    Add("window", {1920, 1080})->gameObject().AddComponent<Tapped>();  // an overlay comes first
    InputDriver::Tap(screen);
    EXPECT_EQ(Tapped::names, "name name window ");
}

TEST_F(UiTest, TheInterfacesCanvasesComeWithTheApplication)
{
    // With the fixture's events off, the taps below must arrive without them.
    events->gameObject().SetActive(false);
    std::vector<Ref<Camera>> cameras;
    std::vector<Ref<Image>> parts;  // with canvases of their own
    for (const char* path : {"Prefabs/UICanvasMulRatio", "Prefabs/UICanvas3D"}) {
        const Ref<GameObject> source = BuiltinContent::Load<GameObject>(path);
        ASSERT_TRUE(source) << path;
        // What is loaded is a template that stays out of the scene; the copy is what the test
        // uses.
        EXPECT_FALSE(source->activeInHierarchy());
        const Ref<GameObject> root = Instantiate(source.Get());
        objects.push_back(root);
        const Ref<Transform> object = root->transform().Find("UICanvas");
        const Ref<Canvas> main = object->gameObject().GetComponent<Canvas>();
        // A copy must refer to its own camera, not to that of the template or of another copy.
        EXPECT_EQ(&main->worldCamera->transform().root()->gameObject(), root.Get());
        // The upper right corner of a canvas of 1920 by 1080, measured from its centre, has to
        // meet the screen's corner, so the camera frames the canvas exactly.
        const Vector2 corner = main->worldCamera->WorldToScreenPoint(object->TransformPoint({960, 540, 0})).XY();
        EXPECT_LT(Vector2::Distance(corner, {1920, 1080}), 0.1f);
        EXPECT_TRUE(object->Find("Mask"));

        const Ref<Image> button = Add<Image>("button", {100, 100}, {-300, 200}, main.Get());
        button->gameObject().layer = 5;
        Tapped::names.clear();
        button->gameObject().AddComponent<Tapped>();
        // The fixture's own canvas is put out of the way of the tap.
        canvas->gameObject().SetActive(false);
        // The button's centre: 960 - 300 and 540 + 200. On the second pass the first prefab's
        // button is at this pixel too, and the single name in the log shows that just one of them
        // was tapped.
        InputDriver::Tap(Vector2{660, 740});
        EXPECT_EQ(Tapped::names, "button ");

        cameras.push_back(main->worldCamera);
        parts.push_back(Add<Image>("part", {100, 100}, {}, button.Get()));
        parts.back()->gameObject().layer = 5;
        parts.back()->gameObject().AddComponent<Canvas>()->overrideSorting = true;
    }
    RecordingDevice& device = RecordingDevice::Get();
    // Single draws are kept only at this level. The device is shared, so the level is set back
    // below.
    device.level = RecordingDevice::Level::Draws;
    Step();
    for (const size_t i : {0, 1}) {
        const auto draws = device.Draws({.camera = cameras[i].Get()});
        EXPECT_TRUE(std::ranges::count(draws, parts[i].Id(), &DrawRecord::renderer)) << i;
        // Through this camera the other prefab's part must be far outside the picture, so the two
        // canvases don't show in each other's views.
        const Vector2 elsewhere = cameras[i]->WorldToScreenPoint(parts[1 - i]->transform().position()).XY();
        EXPECT_GT(Vector2::Distance(elsewhere, {960, 540}), 4000) << "out of sight";
    }
    device.level = RecordingDevice::Level::Counts;
    // A path without content gives an empty reference and no exception.
    EXPECT_FALSE(BuiltinContent::Load<GameObject>("Prefabs/None"));
}
