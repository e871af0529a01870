/*
 * Drives the painting tools and drag handles with pointer input or direct calls, then checks
 * pixels, material values, transforms and callback counts. Most tests share a fixture that hangs
 * one prefab under the root canvas and either use the widgets inside it or attach their own
 * rectangles to it. Pointer positions are screen pixels, with the middle of the screen at (960,
 * 540). Frames are played between steps wherever start-up, input or animation has to take effect
 * before the next check.
 */
#include "activities/paint/mesh_paint.h"
#include "activities/paint/model_painter.h"
#include "activities/paint/paint_board.h"
#include "activities/paint/ui_painter.h"
#include "activities/palette/pallet_motion.h"
#include "activities/palette/radial_pallets.h"
#include "activities/puzzle/drag_handles.h"
#include "activities/puzzle/one_touch_drawing.h"
#include "core/putil.h"
#include "effects/components/trails/polyline_render.h"
#include "host/assets/instantiate.h"
#include "host/device/screen_info.h"
#include "host/physics/collision_scene.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/sprite.h"
#include "host/scene/frame_loop.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/line_graphic.h"
#include "net/pictures/pictures.h"
#include "script/lua_table.h"
#include "support/loaded_content.h"
#include "support/sample_game.h"
#include "support/ui_test.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/window_size_manager.h"

using namespace Draxen;
using namespace Draxen::GUIs;
using namespace Draxen::Painter;

// Holds a fresh copy of the prefab for each test, already started by a short stretch of play.
class Atelier : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        panel = Lua<Ref<GameObject>>(R"(Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/Atelier.prefab",
            Draxen.AppFacade.uiManager.uiRootCanvas.transform, true))");
        Play(0.1);
    }

    // Makes an empty UI rectangle in its parent's layer. Parenting without keeping the world
    // position leaves it at the parent's anchor, so a test can work out its place on the screen
    // from sizes and offsets alone.
    static Ref<GameObject> AddRect(GameObject& parent, std::string_view name, Vector2 size)
    {
        const Ref<GameObject> object = GameObject::Create(name);
        object->layer = parent.layer;
        object->AddComponent<RectTransform>()->SetParent(&parent.transform(), false);
        object->rectTransform()->SetSizeDelta(size);
        return object;
    }

    Ref<GameObject> panel;
};

// The sheet is 320 pixels wide and high, so an offset from its centre becomes a pixel by adding
// 160: (-100, 20) is pixel (60, 180).
TEST_ALONE(Atelier, TheSheetIsPaintedErasedAndTraced)
{
    UIPainter& sheet = *panel->InChildren<UIPainter>();
    Run("sheet = Host.GameObject.Find('Sheet'):GetComponent('Draxen.Painter.UIPainter')");
    const Vector2 centre = InputDriver::CentreOf(sheet.gameObject());
    sheet.LoadCheckData("Dash");
    sheet.Init(320, 320);
    sheet.brushColor = Color::Red;
    sheet.DrawLine(centre + Vector2{-105, 20}, centre + Vector2{-15, 20});
    EXPECT_EQ(sheet.CheckProgress(), 50);
    // This point lies away from the dash, and the expected progress falls from 50 to 45.
    sheet.DrawPoint(centre + Vector2{20, -100});
    EXPECT_FLOAT_EQ(sheet.CheckProgress(), 45) << "a stray cell costs";
    sheet.erasers = true;
    sheet.DrawPoint(centre + Vector2{-100, 20});
    const Ref<Texture2D> picture = sheet.GetCopiedTexture2D(false);
    EXPECT_EQ(picture->GetPixel(100, 180), Color::Red);
    // Row 140 is row 180 mirrored about the middle, so this would catch a picture copied upside
    // down.
    EXPECT_EQ(picture->GetPixel(100, 140).a, 0);
    EXPECT_EQ(picture->GetPixel(60, 180).a, 0);

    sheet.erasers = false;
    for (const int y : {-60, -120}) {
        // Resetting the state separates the two strokes; otherwise the second could count as going
        // on from the first. The list holds only blue, yet the start is expected in red, the brush
        // colour set earlier.
        Run("sheet:SetColorList {Color(0, 0, 1, 1)}  sheet:ResetDrawingState()");
        sheet.DrawLine(centre + Vector2{-100, static_cast<float>(y)}, centre + Vector2{-97, static_cast<float>(y)});
        EXPECT_EQ(sheet.GetCopiedTexture2D(false)->GetPixel(60, 160 + y), Color::Red) << "each stroke has a stamp at its start";
    }
    // A negative step must still let DrawLine return. What it draws isn't checked, since Clear
    // wipes it.
    sheet.drawLerpStep = -1;
    sheet.DrawLine(centre, centre + Vector2{50, 0});
    sheet.Clear(Color::Gray);
    EXPECT_EQ(sheet.CheckProgress(), 0);
    EXPECT_NEAR(sheet.GetCopiedTexture2D(true)->GetPixel(9, 9).r, 0.5, 0.01);

    // This figure has a single check point in the middle, so one dot completes it. Points left
    // over from the dash would keep the progress below 100.
    LoadedContent::Write("data/painting/dot.asset",
                         R"("type": "Draxen.Painter.UIPainterCheckData", "gridSize": 100, "checkPoints": [[0, 0]])");
    sheet.LoadCheckData("Dot");
    sheet.Clear(Color::Gray);
    sheet.DrawPoint(centre);
    EXPECT_EQ(sheet.CheckProgress(), 100) << "the next figure";
    sheet.Clear(Color::Gray);
    panel->transform().SetParent(AppFacade::uiManager->GetPanelRootTransform(true, false).Get(), false);
    // The centre is asked for again because the new parent may show the sheet elsewhere on the
    // screen.
    sheet.DrawPoint(InputDriver::CentreOf(sheet.gameObject()));
    EXPECT_EQ(sheet.CheckProgress(), 100) << "also in space";

    // The third call doesn't append, so it must drop the two earlier quads and number its own from
    // 0. The frame played afterwards gives the dropped ones time to go.
    for (const bool appends : {true, true, false}) sheet.CreateRetainedObject({}, {}, Vector3::One, appends);
    Play(FRAME);
    EXPECT_TRUE(GameObject::Find("PaintingRetainedQuad_0"));
    EXPECT_FALSE(GameObject::Find("PaintingRetainedQuad_1"));
}

// The quad stands two units in front of the camera, so the screen middle meets pixel (16, 16) of
// its 32 by 32 texture. Green is the original colour, which makes painted and restored pixels easy
// to tell apart.
TEST_ALONE(Atelier, AModelKeepsPaintingAndOriginalThroughASecondBegin)
{
    const Ref<GameObject> wall = GameObject::CreatePrimitive(Primitive::Quad);
    wall->transform().SetPosition({0, 500, 2});
    // No frame has run since the quad was moved, so the collision scene is told of the new place
    // before rays are cast at it.
    CollisionScene::SyncPlacements();
    const auto camera = GameObject::Create("Eye")->AddComponent<Camera>();
    camera->transform().SetPosition({0, 500, 0});
    const auto original = New<Texture2D>(32, 32, TextureFormat::RGBA32, false);
    original->SetPixels(std::vector<Color>(32 * 32, Color::Green));
    const auto material = New<Material>(Shader::Find("Standard").Get());
    material->SetMainTexture(original.Get());
    wall->GetComponent<Renderer>()->SetSharedMaterial(material.Get());

    ModelPainter& painter = *ModelPainter::AttachScript(wall.Get());
    const auto middle = [&] { return painter.GetPaintedTexture(false)->GetPixel(16, 16); };
    const Vector2 screenMiddle = camera->pixelRect().center();
    // Equal limits leave just one possible brush size, which keeps the painted area the same on
    // each run.
    painter.scaleMin = painter.scaleMax = 3;
    painter.colorful = true;
    painter.colorfulChangeRate = 1000;
    // The text between the two colours isn't a colour and must not upset the list; the first
    // stroke is expected in red.
    painter.SetColorList(*Lua<Held<LuaTable>>("{Color(1, 0, 0, 1), 'no colour', Color(0, 0, 1, 1)}"));
    painter.BeginPaintModel(*wall, camera.Get());
    painter.TouchModel(screenMiddle);
    // Beginning again without an end must neither lose the stroke nor take the painted texture for
    // the original. The red middle shows the first, and the texture put back after EndPaintModel
    // shows the second.
    painter.BeginPaintModel(*wall, camera.Get());
    Play(FRAME);
    EXPECT_EQ(middle(), Color::Red);
    EXPECT_EQ(painter.GetPaintedTexture(false)->GetPixel(2, 2), Color::Green);

    painter.SetColorList(*Lua<Held<LuaTable>>("{Color(1, 1, 1, 1)}"));
    painter.TouchModel(screenMiddle);
    EXPECT_EQ(middle(), Color::White);
    // Erasing brings back the colour of the original texture at that place, green here, not
    // transparency.
    painter.erase = true;
    painter.TouchModel(screenMiddle);
    EXPECT_EQ(middle(), Color::Green);
    wall->name = "Mural";
    // From Lua the point and the normal come back as extra results, with nil passed in their
    // places. The point lies on the quad at z = 2 and the normal faces the camera.
    EXPECT_TRUE(Lua<bool>(R"((function()
        local painter = Host.GameObject.Find("Mural"):GetComponent("Draxen.Painter.ModelPainter")
        local painted, point, normal = painter:TouchModel(Vector2(960, 540), nil, nil)
        return painted and math.abs(point.z - 2) < 0.001 and normal.z < -0.99
    end)())"));
    painter.EndPaintModel();
    EXPECT_EQ(material->mainTexture().Get(), original.Get());
    Vector3 point, normal;
    EXPECT_FALSE(painter.TouchModel(screenMiddle, point, normal)) << "whoever records the strokes would keep one too many";

    painter.erase = painter.colorful = false;
    painter.brushColor = Color::Red;
    painter.BeginPaintModel(*wall, camera.Get());
    // Takes a place and a normal in the world instead of a screen position, so a recorded stroke
    // can be repeated without a ray from the camera.
    painter.TouchModelWithRecord({0, 500, 2}, Vector3::Back);
    EXPECT_EQ(middle(), Color::Red);
    painter.Clear();
    EXPECT_EQ(middle(), Color::Green);
    painter.SetPaintedTexture(Texture2D::white().Get());
    // Unlike EndPaintModel, this leaves the painted texture on the material, and the painter can
    // still hand it out afterwards.
    painter.EndPaintModelWithoutResotre();
    EXPECT_EQ(middle(), Color::White) << "it stays on the model";
    ModelPainter& next = *ModelPainter::AttachScript(wall.Get());
    const Ref<GameObject> twin = GameObject::CreatePrimitive(Primitive::Quad);
    twin->GetComponent<Renderer>()->SetSharedMaterial(material.Get());
    // The twin shares the material, so the second painter starts from the white picture the first
    // one left there, not from the green original.
    next.BeginPaintModel(*twin, camera.Get());
    EXPECT_EQ(next.GetPaintedTexture(false)->GetPixel(16, 16), Color::White);
    // The first painter goes while the second is still painting on the same material. Once both
    // are gone the original must be back, so it may not be lost with the first painter, nor may
    // the white picture be kept in its place.
    DestroyNow(&painter);
    DestroyNow(twin.Get());
    Play(FRAME);
    DestroyNow(&next);
    EXPECT_EQ(material->mainTexture().Get(), original.Get());
}

// The figure makes the quad 4 metres wide, so its 32 pixels give 8 to a metre. A brush of one
// metre covers about pixels 12 to 20 around the middle: 13 and 18 are red, 10 and 21 are not. If
// the body's scale of 3 counted too, the brush would be under 3 pixels wide and miss 13.
TEST_ALONE(Atelier, ASkinIsPaintedAtItsTrueSize)
{
    const Ref<GameObject> figure = GameObject::Create("Figure"), body = GameObject::Create("Body"),
                          bone = GameObject::Create("Bone");
    for (const auto& part : {body, bone}) part->transform().SetParent(&figure->transform(), false);
    figure->transform().SetPosition({0, 500, 2});
    figure->transform().SetLocalScale({4, 4, 1});
    body->transform().SetLocalScale({3, 3, 3});  // only the bones move a skin
    const auto skin = body->AddComponent<SkinnedMeshRenderer>();
    // The mesh is copied because bind poses and weights are about to be written to it, and the
    // primitive is shared.
    skin->sharedMesh = Instantiate(Mesh::Primitive(Primitive::Quad).Get());
    skin->sharedMesh->bindPoses = {Matrix4::Identity};
    // All four corners hang on the one bone with full weight, so the skin follows the bone alone.
    skin->sharedMesh->boneWeights.assign(4, {{1}, {0}});
    skin->bones = {&bone->transform()};
    const auto original = New<Texture2D>(32, 32, TextureFormat::RGBA32, false);
    const auto material = New<Material>(Shader::Find("Standard").Get());
    material->SetMainTexture(original.Get());
    skin->SetSharedMaterial(material.Get());

    ModelPainter& painter = *ModelPainter::AttachScript(figure.Get());
    painter.brushColor = Color::Red;
    painter.scaleMin = painter.scaleMax = 10;  // a metre, which is a quarter of the figure
    painter.BeginPaintModel(*figure, GameObject::Create("Eye")->AddComponent<Camera>().Get());
    painter.TouchModelWithRecord({0, 500, 2}, Vector3::Back);
    const Ref<Texture2D> painted = painter.GetPaintedTexture(false);
    for (const auto& [x, isRed] : {std::pair{10, false}, {13, true}, {18, true}, {21, false}})
        EXPECT_EQ(painted->GetPixel(x, 16) == Color::Red, isRed) << x;
    // Measuring or painting the skin must leave the body's own scale as it was.
    EXPECT_EQ(body->transform().localScale(), (Vector3{3, 3, 3}));
}

// With its pivot at the top right corner, the board covers x 760 to 960 and y 440 to 540. The
// saved picture is its middle, 100 by 50, starting at (810, 465): pixel (30, 25) is the screen
// point (840, 490).
TEST_ALONE(Atelier, TheBoardSavesTheMiddleOfItsDrawing)
{
    const Ref<GameObject> root = AddRect(*panel, "Wish", {}), surface = AddRect(*root, "PaintBoard", {200, 100});
    surface->rectTransform()->SetPivot({1, 1});
    surface->AddComponent<MeshFilter>();
    const auto shown = AddRect(*root, "Background", {100, 50})->AddComponent<Image>();
    shown->raycastTarget = false;
    // Each image gets its own copy of the material, so what is set on one reaches neither the
    // other nor anything else that shares it.
    for (const auto& image : {shown, surface->AddComponent<Image>()}) image->SetMaterial(New<Material>(*image->material()).Get());
    PaintBoard& board = *root->AddComponent<PaintBoard>();
    board.brushSize = 4;
    board.paintColor = Color::Red;
    board.showColor = Color::Blue;
    board.showPic = shown;
    int releases = 0;
    board.actionRelease = [&] { ++releases; };
    Play(1);

    // Draws from x 820 to 860 at height 490, which is pixels 10 to 50 of row 25 in the saved
    // picture.
    InputDriver::Drag(Vector2{960, 540} - Vector2{140, 50}, {40, 0});
    EXPECT_EQ(releases, 1);
    const Ref<GameObject> frame = AddRect(*root, "Frame", {100, 100});
    frame->rectTransform()->SetAnchoredPosition({50, -50});
    frame->AddComponent<Image>();
    Play(0.1);
    // Runs from x 980 to 940 at the same height as the first stroke. Joined to that one, which
    // ended at 860, it would paint x 880, and the check of pixel (70, 25) would fail.
    InputDriver::Drag(Vector2{960, 540} + Vector2{20, -50}, {-40, 0});  // begins beside the board: a stroke of its own
    EXPECT_EQ(releases, 2);

    const auto press = [](bool pressed) {
        InputDriver::Mouse(0, pressed);
        Play(0.1);
    };
    InputDriver::MouseMove(Vector2{960, 540} - Vector2{140, 65});
    press(true);
    // Hiding the board in the middle of a stroke must end the stroke and report the release at
    // once. Letting go while it is hidden must not report a second one, so the next full press
    // brings the count to 4.
    root->SetActive(false);
    EXPECT_EQ(releases, 3);
    press(false);
    root->SetActive(true);
    InputDriver::MouseMove(Vector2{960, 540} - Vector2{60, 65});
    press(true);
    press(false);
    EXPECT_EQ(releases, 4);
    board.SetShowPic();
    board.GetPaintPicToPNG();
    const auto saved = Pictures::FromFile(Utility::PUtil::persistentDataPath() + "/MakeWish/MakeWishPic.png", "Wish");
    // The strokes were painted in red, but the saved picture has them in showColor.
    EXPECT_EQ(saved->GetPixel(30, 25), Color::Blue);
    EXPECT_EQ(saved->GetPixel(30, 35).a, 0);
    EXPECT_EQ(saved->GetPixel(70, 25).a, 0);
    EXPECT_EQ(saved->GetPixel(90, 10), Color::Blue);
    EXPECT_EQ(saved->GetPixel(50, 10).a, 0) << "the board was hidden between these two";

    panel->transform().SetParent(AppFacade::uiManager->GetPanelRootTransform(true, false).Get(), false);
    AppFacade::uiManager->uiRootCanvas()->gameObject().SetActive(false);
    Play(0.1);
    // This is pixel (50, 10), found empty in the previous picture, so a blue pixel there can only
    // come from this tap.
    InputDriver::Tap(Vector2{960, 540} - Vector2{100, 65});
    board.SetShowPic();
    board.GetPaintPicToPNG();
    const auto inSpace = Pictures::FromFile(Utility::PUtil::persistentDataPath() + "/MakeWish/MakeWishPic.png", "Wish");
    EXPECT_EQ(inSpace->GetPixel(50, 10), Color::Blue);
    DestroyNow(root.Get());
}

// Follows one wheel through picking, turning, the custom colour square and changes of texture. The
// steps build on each other: the turn, the selected cell and the counters carry over from one
// block to the next.
TEST_ALONE(Atelier, TheWheelPicksCellsSpinsAndFoldsIntoTheSquare)
{
    PalletMotion& motion = *panel->InChildren<PalletMotion>();
    RadialPallets& wheel = *panel->InChildren<RadialPallets>();
    wheel.transform().SetLocalScale(Vector3::One);  // the taps below are measured on the full size
    const Vector2 centre = InputDriver::CentreOf(wheel.gameObject());
    int changes = 0, closes = 0;
    motion.OpenRadialPallet(Color::White);
    motion.actionColorChanged = [&](Color) { ++changes; };
    motion.actionClose = [&] { ++closes; };
    Play(0.5);
    EXPECT_EQ(wheel.columns(), 16);
    EXPECT_EQ(wheel.layerCount(), 6);
    // The mesh keeps 17 vertices to every 19 triangles: n such groups have 17n vertices and 57n
    // indices, so both sides come to 969n.
    EXPECT_EQ(wheel.mesh()->vertexCount() * 19 * 3, wheel.mesh()->GetIndexCount(0) * 17);
    EXPECT_EQ(wheel.material()->GetFloat("_Expand"), 2);

    // Only one of the three taps may count: the first is too near the middle to meet a cell, and
    // the third meets the cell already chosen.
    InputDriver::Tap(centre + Vector2{-100, 10});
    InputDriver::Tap(centre + Vector2{-250, 10});
    InputDriver::Tap(centre + Vector2{-251, 10});
    EXPECT_EQ(changes, 1);
    const Vector2 cell = motion.GetPalletCoord();
    EXPECT_EQ(cell.y, 3);
    // The texture has two texels across for each column of the wheel, hence the doubled x; the row
    // is used as it is.
    EXPECT_EQ(motion.selectedColor(), wheel.tex->GetPixel(2 * static_cast<int>(cell.x), 3));
    motion.SelectColor(wheel.tex->GetPixel(2 * static_cast<int>(cell.x), 7));
    InputDriver::Tap(centre + Vector2{-250, 10});
    EXPECT_EQ(motion.selectedColor(), wheel.tex->GetPixel(2 * static_cast<int>(cell.x), 3)) << "another cell of the column";
    // Sets the count back to a known value, whatever the selection and the tap before it reported.
    // The tap on the other side then makes 2, the drag adds nothing, and the next pick makes 3.
    changes = 1;
    InputDriver::Tap(centre + Vector2{250, -10});
    // Half a turn is 8 of the 16 columns, counted round the wheel: from column 11 it leads to 3.
    EXPECT_EQ(motion.GetPalletCoord().x, std::fmod(cell.x + 8, 16)) << "the other side has other colours";
    InputDriver::Drag(centre + Vector2{-250, 0}, {0, 100});
    Play(2);
    EXPECT_NE(wheel.material()->GetFloat("_Rotation"), 0);

    // The array holds the turn of a ring in units of its arc; multiplied by the arc it becomes an
    // angle in radians, fit for cos and sin below.
    const auto turn = [&] { return wheel.material()->GetFloatArray("_Rotf")[1] * wheel.rings[1].arc; };
    // The source is kept in world coordinates, so the wheel's position is taken off before it is
    // rotated about the centre.
    const auto source = [&] {
        const Vector4 place = wheel.material()->GetVector("_Source");
        return Vector2{place.x, place.y} - wheel.transform().position().XY();
    };
    InputDriver::Tap(centre + Vector2{-250, 10});
    EXPECT_EQ(changes, 3);
    const float turnThen = turn();
    const Vector2 sourceThen = source();
    InputDriver::Tap(centre + Vector2{-251, 10});
    InputDriver::Drag(centre + Vector2{-250, 0}, {0, 20});
    Play(2);
    const float since = turn() - turnThen;
    // Makes sure the wheel really moved, since the next check would also hold for a wheel at rest.
    EXPECT_GT(std::abs(since), 0.01f);
    EXPECT_LT(Vector2::Distance(source(), RadialPallets::Rotate(sourceThen, {std::cos(since), std::sin(since)})), 0.001f)
        << "it turns with the wheel, whatever has been tapped in vain";

    motion.OpenCustomColorWithNoAnim(Color::Blue);
    Play(0.1);
    // The square reaches from -104 to 104 both ways. The full colour sits at its top left; it gets
    // paler to the right and darker downwards.
    EXPECT_LT(Vector2::Distance(motion.colorPicker->transform().localPosition().XY(), {-104, 104}), 0.01f);
    // 110 lies just above the square and is held at its upper edge, which gives full brightness.
    // Half way across is half pale, so red is 0.5.
    InputDriver::Tap(centre + Vector2{0, 110});
    EXPECT_EQ(Color32(motion.selectedColor()).b, 255);
    EXPECT_NEAR(motion.selectedColor().r, 0.5, 0.01);
    const Vector3 picked = motion.colorPicker->transform().localPosition();
    // Starts on the wheel and ends at (-80, 20), inside the square. The gesture belongs to where
    // it began, so the picker stays.
    InputDriver::Drag(centre + Vector2{-260, 20}, {180, 0});
    EXPECT_EQ(motion.colorPicker->transform().localPosition(), picked) << "a turn that ends in the square picks nothing there";
    motion.ChangeCustomColor(Color::Blue);
    Play(2);
    // Both fingers press and move in the square, then the second is lifted. The first must not
    // lose its hold through that: 10 pixels more move the picker by 10.
    for (const int finger : {0, 1}) {
        InputDriver::TouchDown(finger, centre + Vector2{0, 110}), Play(FRAME);
        InputDriver::TouchMove(finger, {20, 0}), Play(FRAME);
    }
    InputDriver::TouchUp(1), Play(FRAME);
    const float place = motion.colorPicker->transform().localPosition().x;
    InputDriver::TouchMove(0, {10, 0}), Play(FRAME);
    EXPECT_NEAR(motion.colorPicker->transform().localPosition().x, place + 10, 0.01f) << "the first finger still moves it";
    InputDriver::TouchUp(0), Play(FRAME);
    EXPECT_EQ(closes, 0);
    motion.CloseCustomColor();
    // Closing is reported once, after the animation, so the count is read only after some play.
    Play(0.5);
    EXPECT_EQ(closes, 1);

    const auto squareHue = [&] { return wheel.material()->GetColor("_Color"); };
    motion.OpenCustomColor(Color::Blue);
    Play(0.5);
    motion.GoToRadialPallet();
    Play(0.5);
    InputDriver::Tap(centre + Vector2{-250, 10});
    // Shows that the tap really changed the hue; otherwise finding blue again below would prove
    // nothing.
    EXPECT_NE(squareHue(), Color::Blue);
    motion.OpenCustomColor(Color::Blue);
    Play(0.5);
    EXPECT_EQ(squareHue(), Color::Blue) << "the square shows what it picks, whatever was tapped since";

    motion.OpenRadialPallet(Color::Red);
    // No frame is played before the next check, so the hue must be set by the call itself and not
    // by the animation.
    motion.GoToCustomColor();
    EXPECT_EQ(squareHue(), Color::Red) << "from the first moment";
    Play(0.5);

    // Opens with a colour that is on the wheel itself, then goes to the square, where the picker
    // must be visible.
    motion.OpenRadialPallet(motion.GetPalletTexture()->GetPixel(0, 3));
    Play(0.5);
    motion.GoToCustomColor();
    Play(0.5);
    EXPECT_TRUE(motion.colorPicker->gameObject().activeSelf());
    changes = 0;
    motion.ChangeCustomColor(Color::Blue);
    Play(0.1);
    const Vector2 marker = motion.colorPicker->transform().localPosition().XY();
    // The argument is an offset. From (-104, 104) it leads to (-52, 52), three quarters up and a
    // quarter across: blue is 0.75, and red is 0.75 * 0.25 = 0.1875.
    motion.MoveColorPickerPosition({52, -52});
    EXPECT_LT(Vector2::Distance(motion.colorPicker->transform().localPosition().XY(), marker + Vector2{52, -52}), 0.01f);
    EXPECT_NEAR(motion.selectedColor().b, 0.75, 0.01);
    EXPECT_NEAR(motion.selectedColor().r, 0.1875, 0.01) << "three quarters as bright, a quarter paler";
    motion.GoToRadialPallet();
    Play(0.5);
    EXPECT_FALSE(motion.colorPicker->gameObject().activeSelf());
    motion.CloseRadialPallet();
    Play(0.5);
    EXPECT_EQ(closes, 2);

    const auto greys = New<Texture2D>(16, 8);
    greys->SetPixels(std::vector<Color>(16 * 8, Color::White));
    greys->SetPixel(6, 0, Color::Clear);  // between the colours of the two rings
    motion.ChangePalletTexture(greys.Get());
    EXPECT_EQ(wheel.colorGroupList[0].size(), 4u);
    EXPECT_EQ(wheel.colorGroupList[1].size(), 5u);

    const auto odd = New<Texture2D>(5, 4);
    odd->SetPixels(std::vector<Color>(20, Color::Red));
    motion.ChangePalletTexture(odd.Get());
    // Two texels make a column, so a width of 5 gives 2 columns and the last texel is left over.
    EXPECT_EQ(wheel.columns(), 2);
    wheel.ring.pop_back();
    motion.ChangePalletTexture(odd.Get());
    Play(0.1);
    // The missing ring must be reported exactly once, not again in each of the frames just played.
    EXPECT_EQ(log.Take("two inner rings"), 1);
}

TEST_ALONE(Atelier, AWheelKeepsItsPlaceThroughResizesAndLeavesNothingToTheNext)
{
    PalletMotion& motion = *panel->InChildren<PalletMotion>();
    RadialPallets& wheel = *panel->InChildren<RadialPallets>();
    motion.OpenRadialPallet(Color::White);
    Play(0.5);
    InputDriver::Drag(InputDriver::CentreOf(wheel.gameObject()) + Vector2{-250, 0}, {0, 100});
    const auto turn = [&] { return wheel.material()->GetFloatArray("_Rotf")[1]; };
    const float released = turn();
    EXPECT_NE(released, 0);
    // One single long frame, unlike Play. The spin after the release must not carry the wheel on
    // by a great leap in it.
    FrameLoop::Step(0.3f);
    EXPECT_EQ(turn(), released) << "after so long a frame it has come to rest";

    wheel.rectTransform().SetSizeDelta({901, 901});
    Play(0.1);
    EXPECT_EQ(wheel.material()->GetFloat("_Custom"), 0) << "it is still a wheel";
    const float rotation = wheel.material()->GetFloat("_Rotation");
    const auto half = New<Texture2D>(wheel.tex->width() / 2, wheel.tex->height());
    half->SetPixels(std::vector<Color>(static_cast<size_t>(half->width() * half->height()), Color::Red));
    motion.ChangePalletTexture(half.Get());
    // Half the texture means half the columns, so the same place is twice the fraction, wrapped at
    // 1: 0.3 becomes 0.6, and 0.7 becomes 0.4.
    EXPECT_NEAR(wheel.material()->GetFloat("_Rotation"), Mathx::Repeat(2 * rotation, 1), 0.001);

    const auto next = Lua<Ref<GameObject>>(R"(Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/Atelier.prefab",
        Draxen.AppFacade.uiManager.uiRootCanvas.transform, true))");
    next->InChildren<PalletMotion>()->OpenRadialPallet(Color::White);
    Play(0.5);
    // The first wheel is still turned at this point, so a rotation kept in anything the two share
    // would show up here.
    EXPECT_EQ(next->InChildren<RadialPallets>()->material()->GetFloat("_Rotation"), 0);

    panel->transform().SetParent(nullptr, false);  // it needs no canvas to be resized
    // Nothing is compared after this; the test only asks that the resize and the frames after it
    // go through without a canvas.
    wheel.rectTransform().SetSizeDelta({700, 700});
    Play(0.1);
}

TEST_ALONE(Atelier, AOneStrokeFigureIsMirroredAndShownInTheScene)
{
    const auto line = AddRect(*panel, "Line", {})->AddComponent<LineGraphic>(),
               mirror = AddRect(*panel, "Mirror", {})->AddComponent<LineGraphic>();
    const auto drawing = Lua<Held<OneTouchDrawing>>("Draxen.GUIs.OneTouchDrawing.New()");
    drawing->SetLineRenderer(line->rectTransform());
    drawing->SetBgPath(*Lua<Held<LuaTable>>("{2.5, 3.5, 1, 1, 9}"));
    // Numbers are taken in pairs, and the odd 9 at the end is dropped. Halves round to the even
    // neighbour: 2.5 becomes 2 and 3.5 becomes 4.
    EXPECT_EQ(line->points(), (std::vector<Vector2>{{2, 4}, {1, 1}}));

    drawing->AddLineRenderer(line->rectTransform(), mirror->rectTransform());
    // The first entry has no pos and counts as (0, 0). The two separate points follow those of the
    // table, and the mirror has the same four with x negated.
    drawing->UpdateMovePath(*Lua<Held<LuaTable>>("{{}, {pos = Vector2(200, 0)}}"), {200, 0}, {200, 400}, 0);
    drawing->UpdateSymmetricPath();
    EXPECT_EQ(mirror->points(), (std::vector<Vector2>{{0, 0}, {-200, 0}, {-200, 0}, {-200, 400}}));
    drawing->SetLineThickness(7, 3);
    EXPECT_EQ(mirror->thickness(), 7);
    const auto arrow = New<Sprite>(), feather = New<Sprite>();
    drawing->SetLineSprite(arrow.Get(), feather.Get());
    // The mirror takes the second of the two sprites, though its thickness was the first of the
    // two numbers.
    EXPECT_EQ(mirror->sprite(), feather);
    const auto root = drawing->DisplaySceneEffect({0, 0, 5}, {}, 2, Color::Red, 1, 1);
    // The second child is the mirrored line. Its last point (-200, 400) is shown at a hundredth of
    // the size, (-2, 4), in the depth given by the first argument.
    const auto last = root->transform().Child(1)->gameObject().GetComponent<Utility::PolylineRender>()->points.back();
    EXPECT_EQ(last.pos, (Vector3{-2, 4, 5}));
    EXPECT_EQ(last.type, Utility::PolylineRender::PointType::END);

    drawing->SetLastPointPos({1, 2}, 0);
    drawing->SetSymmetricLastPointPos({3, 4}, 0);
    // The mirror's end was given as (3, 4), and the line receives it with x negated; the line's
    // own (1, 2) reaches the mirror unchanged.
    drawing->SwapPathPoints();
    EXPECT_EQ(line->points().back(), (Vector2{-3, 4}));
    EXPECT_EQ(mirror->points().back(), (Vector2{1, 2}));
    drawing->ClearPathPoints();
    EXPECT_TRUE(line->points().empty() && mirror->points().empty());
}

// The children are added in the order in which the names are read back, so the expected texts
// depend on it.
TEST_ALONE(Atelier, TheButtonsOfTheWheelComeAndGo)
{
    GameObject& bar = *AddRect(*panel, "Bar", {});
    const auto add = [&](std::string_view name) { return AddRect(bar, name, {}); };
    PalletContrl& buttons = *bar.AddComponent<PalletContrl>();
    buttons.radialPallet = add("Wheel");
    buttons.colorBtn = add("Colour");
    buttons.confirmBtn = add("Confirm");
    buttons.closeBtn = add("Close");
    buttons.customBtn = &add("Custom")->transform();
    buttons.title = add("Title")->AddComponent<Image>();
    buttons.arrow = add("Arrow")->AddComponent<Image>();
    Play(0.1);
    // The rows run in sequence on the same object. Closing gives two different results: after
    // Custom the colour button stays hidden, which it doesn't on the first call.
    for (const auto& [method, shown] : {std::pair{"ClosePallet", "Wheel Colour "},
                                        {"OpenPallet", "Wheel Confirm Close Custom "},
                                        {"Custom", "Wheel Confirm Close Custom Title Arrow "},
                                        {"ClosePallet", "Wheel "}}) {
        EXPECT_TRUE(bar.CallByName(method, {})) << "as a template binds it";
        std::string names;
        for (const Transform* child : bar.transform().children()) {
            if (child->gameObject().activeSelf()) names += child->name() + " ";
        }
        EXPECT_EQ(names, shown) << method;
    }
}

TEST(MeshPaint, MakesItsSharedMaterialAgainOnceItIsGone)
{
    // Destroying the shared material leaves its holder with a dead reference; the next access has
    // to notice that and build a new one.
    DestroyNow(MeshPainter::PaintUtils::guiDrawTextureMat().Get());
    EXPECT_EQ(MeshPainter::PaintUtils::guiDrawTextureMat()->shader()->name, "Hidden/MeshPaint/GUIDrawTexture");
}

TEST_ALONE(Atelier, ADraggedElementFollowsTheFingerAndStaysOnTheScreen)
{
    const Ref<GameObject> handle = AddRect(AppFacade::uiManager->uiRootCanvas()->gameObject(), "Handle", {100, 100});
    handle->AddComponent<Image>();
    const auto mover = handle->AddComponent<LimitPositionDrag>();
    mover->target = handle->rectTransform();
    Play(0.1);
    InputDriver::Drag(InputDriver::CentreOf(*handle), {100, 50});
    EXPECT_LT(Vector3::Distance(handle->transform().localPosition(), {100, 50, 0}), 0.1f);
    InputDriver::Drag(InputDriver::CentreOf(*handle), {5000, 0});
    // The drag goes far beyond the edge, and the handle stops with its centre on it: half of the
    // 1920 pixels across.
    EXPECT_NEAR(handle->transform().localPosition().x, 960, 0.1f);

    const Ref<GameObject> panel = AddRect(AppFacade::uiManager->uiRootCanvas()->gameObject(), "Panel", {400, 400});
    panel->transform().SetLocalPosition({300, 100, 0});
    // Under a parent that is itself moved by (300, 100), the same drag must give the same local
    // position; mixing up screen and parent space would add that offset.
    handle->transform().SetParent(&panel->transform());
    handle->transform().SetLocalPosition({});
    Play(0.1);
    InputDriver::Drag(InputDriver::CentreOf(*handle), {100, 50});
    EXPECT_LT(Vector3::Distance(handle->transform().localPosition(), {100, 50, 0}), 0.1f);
}

using DragHandles = UiTest;

TEST_F(DragHandles, ReportWithinTheirLimits)
{
    const auto add = [&](Vector2 centre) { return &Add("Handle", {200, 200}, centre)->gameObject(); };
    Vector2 moved, located, turned;
    const auto mover = add({-600, 0})->AddComponent<LimitPositionDrag>();
    mover->target = mover->gameObject().rectTransform();
    mover->actionEndChange = [&](Vector2 at) { moved = at; };
    const auto pad = add({600, 0})->AddComponent<RectangleHandleLocator>();
    pad->handleTransform = &Add("Knob", {1, 1}, {}, pad.Get())->transform();
    pad->actionEndChange = [&](Vector2 at) { located = at; };
    const auto turner = add({})->AddComponent<LimitRotateScaleDrag>();
    turner->target = turner->center = turner->gameObject().rectTransform();
    // Packs both results into one vector, so a single comparison covers the angle and the scale.
    turner->actionEndChange = [&](float degrees, float scale) { turned = {degrees, scale}; };
    Step();

    // From 600 left of the middle, 500 more passes the edge, so x is reported as -1, while 270 of
    // 540 upwards is 0.5. The screen position isn't limited and reads 360 - 500 = -140.
    InputDriver::Drag({360, 540}, {-500, 270});
    // The pad reaches 100 each way from its centre: 300 is held at 1, and -50 gives -0.5.
    InputDriver::Drag({1560, 540}, {300, -50});
    // The pull goes straight away from the centre, so nothing turns, which is reported as 360 and
    // not 0. The distance grows from 20 to 320, and the scale stops at its upper end, 1.
    InputDriver::Drag({980, 540}, {300, 0});
    EXPECT_EQ(moved, (Vector2{-1, 0.5f}));
    EXPECT_EQ(mover->GetScreenPosition(), (Vector2{-140, 810}));
    EXPECT_EQ(located, (Vector2{1, -0.5f}));
    EXPECT_EQ(turned, (Vector2{360, 1}));

    int begins = 0;
    pad->actionBeginChange = [&](Vector2) { ++begins; };
    for (const int finger : {0, 1}) InputDriver::TouchDown(finger, {1560, 540}), Step();
    // The sign picks the finger: the first moves by 50, the second by -90. The knob at 50 shows
    // that the second is ignored, and only one begin is reported for the two.
    for (const float way : {50.0f, -90.0f}) InputDriver::TouchMove(way < 0, {way, 0}), Step();
    EXPECT_EQ(pad->handleTransform->localPosition().x, 50) << "the first finger has it";
    for (const int finger : {0, 1}) InputDriver::TouchUp(finger), Step();
    EXPECT_EQ(begins, 1);

    mover->SetNormalizeOffsetPosition({0.25f, 7});
    EXPECT_EQ(mover->GetNormalizeOffsetPosition(), (Vector2{0.25f, 1}));
    pad->SetHandlePos({0.5f, -9});
    // Half of the reach of 100 is 50, and -9 is held at -1, which is -100.
    EXPECT_EQ(pad->handleTransform->localPosition(), (Vector3{50, -100, 0}));
    turner->SetStandardScale(2);
    turner->SetNormalizeScale(0.5f);
    // Half of the normalized range isn't the standard scale of 2 itself but slightly more, 2.1.
    EXPECT_FLOAT_EQ(turner->transform().localScale().x, 2.1f);
    turner->SetNormalizeRotate(90);
    // Positive degrees turn clockwise: after 90, what pointed up points to the right.
    EXPECT_EQ(turner->transform().up(), Vector3::Right);

    int ends = 0;
    pad->actionEndChange = [&](Vector2) { ++ends; };
    InputDriver::MouseMove({1560, 540});
    InputDriver::Mouse(0, true);
    Step();
    InputDriver::MouseMove({1600, 540});
    Step();
    // Hidden while the button is still down, the pad has to report the end itself, at once and
    // before any further frame.
    pad->gameObject().SetActive(false);
    EXPECT_EQ(ends, 1) << "a hidden pad isn't told of the release";
    InputDriver::Mouse(0, false);
    Step();
}
