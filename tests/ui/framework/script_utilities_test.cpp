/*
 * Drives the interface from Lua as panel scripts do, then checks the resulting objects from C++. A
 * test runs a script chunk that builds parts and calls the utilities, lets frames pass or feeds in
 * touches and keys where time or input matters, and reads components or Lua values back. Callbacks
 * append words to a Lua or C++ string, so one comparison covers both which of them ran and in what
 * order.
 */
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/particles/line_renderers.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/image.h"
#include "host/ui/line_graphic.h"
#include "host/ui/text/text.h"
#include "support/sample_game.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/widgets/drag/card_handlers.h"
#include "ui/widgets/layout/ui_hud_config.h"

using namespace Draxen;

namespace
{

/// What the scripts of panels do through `UIUtil` and the interface's managers.
class ScriptUtilities : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        // Lua globals outlast the chunk, so later scripts and Part find what an earlier Run made.
        // part names the object after its class, gives it the root canvas's layer and puts it
        // under the given parent, or under the root canvas when there is none.
        Run(R"(
            ui, util, input = Draxen.AppFacade.uiManager, Draxen.Utility.UIUtil, Draxen.AppFacade.inputManager
            function part(class, parent)
                local object = Host.GameObject.Create(class)
                object.layer = ui.uiRootCanvas.gameObject.layer
                object:AddComponent("Host.RectTransform"):SetParent((parent or ui.uiRootCanvas).transform, false)
                return object:AddComponent(class)
            end)");
    }

    template <class T>
    static Ref<T> Part(std::string_view name)
    {
        return Lua<Ref<T>>(name);
    }
};

}

TEST_ALONE(ScriptUtilities, PlaceHideAndGreyParts)
{
    Run(R"(icon = part("Host.UI.Image")
           util.SetAnchors(icon, 0, 0, 1, 0.5) util.SetPivot(icon, 0, 1) util.SetSizeDelta(icon, 10, 20)
           util.SetAnchoredPosition(icon, 1, 2, 3) util.SetLocalScale(icon, 2, 2, 2))");
    const Ref<Image> icon = Part<Image>("icon");
    RectTransform& rect = icon->rectTransform();
    EXPECT_EQ(rect.anchorMax(), (Vector2{1, 0.5f}));
    EXPECT_EQ(rect.pivot(), (Vector2{0, 1}));
    EXPECT_EQ(rect.sizeDelta(), (Vector2{10, 20}));
    EXPECT_EQ(rect.anchoredPosition(), (Vector2{1, 2}));
    EXPECT_EQ(rect.localScale().x, 2);

    Run("util.SetLocalPosition(icon, 4, 5, 6) util.SetRotation(icon, 90)");
    EXPECT_EQ(rect.localPosition(), (Vector3{4, 5, 6}));
    EXPECT_NEAR(rect.localEulerAngles().z, 90, 1e-3);
    Run("util.SetPosition(icon, 7, 8, 9) util.SetTransformUp(icon, 0, -3, 0)");
    EXPECT_LT(Vector3::Distance(rect.position(), {7, 8, 9}), 1e-3f);
    EXPECT_LT(Vector3::Distance(rect.up(), Vector3::Down), 1e-3f);

    // ScaleVisible squeezes the scale but leaves the object active, SetEnable turns off just the
    // component, and ActiveVisible below switches off the object. Greyness is written to the red
    // channel of the colour: 0 here, then 0.5 from SetImageGreyscale.
    Run("util.ScaleVisible(icon, false) util.SetEnable(icon, false) util.SetGameObjectGrey(icon.gameObject, true)");
    EXPECT_EQ(rect.localScale(), (Vector3{0, 0.001f, 0}));
    EXPECT_TRUE(icon->gameObject().activeSelf());
    EXPECT_FALSE(icon->enabled());
    EXPECT_EQ(icon->color(), (Color{0, 1, 1, 1}));
    Run("util.SetImageGreyscale(icon, 0.5) util.ActiveVisible(icon, false)");
    EXPECT_EQ(icon->color().r, 0.5f);
    EXPECT_FALSE(icon->gameObject().activeSelf());
    Run("util.SetPosition(nil, 1, 2, 3) util.SetImageGrey(nil, true) util.ScaleVisible(nil, true)");
}

TEST_ALONE(ScriptUtilities, ColourPickersHaveMaterialsOfTheirOwn)
{
    // Both unload calls run before the checks, so the images' materials have to keep their values
    // after them. The first two vectors for the line share one shader value, and the third fills
    // half of another, with 0 for the rest.
    Run(R"(wheel, square, line = part("Host.UI.Image"), part("Host.UI.Image"), part("Host.UI.Image")
           util.SetAvatarColorImageHue(wheel, 0.3)
           util.SetAvatarColorImageHueSaturation(square, 0.4, 0.6)
           util.InitHSVLineUiPicker(line)
           util.SetHSVLineUiPickerValue(line, Vector2(0.1, 0.2), Vector2(0.3, 0.4), Vector2(0.5, 0.6))
           util.UnloadAvatarColorImageHueSaturationMaterial() util.UnloadHSVLineUiPickerMaterial())");
    EXPECT_EQ(Part<Image>("wheel")->material()->GetFloat("_Hue"), 0.3f);
    EXPECT_EQ(Part<Image>("square")->material()->GetFloat("_Hue"), 0.4f);
    EXPECT_EQ(Part<Image>("square")->material()->GetFloat("_Saturation"), 0.6f);
    EXPECT_EQ(Part<Image>("line")->material()->GetVector("_HueSaturateRange"), (Vector4{0.1f, 0.2f, 0.3f, 0.4f}));
    EXPECT_EQ(Part<Image>("line")->material()->GetVector("_VueRange"), (Vector4{0.5f, 0.6f, 0, 0}));
}

TEST_ALONE(ScriptUtilities, DrawLinesTurnAnimationsAndMeasureTexts)
{
    Run(R"(arc, path, label = part("Host.LineRenderer"), part("Host.UI.LineGraphic"), part("Host.UI.Text")
           util.SetCardGameLineRendererPosition(arc, Vector3(0, 0, 0), Vector3(4, 4, 4), 3)
           util.DrawLineWithLineRender(path, {1.5, 2.5, 3, 4, 5})
           label.text = "a\nb")");
    // The halfway point of a straight line would be (2, 2, 2); the arc adds 1 to y and takes 1 off
    // z.
    EXPECT_EQ(Part<LineRenderer>("arc")->positions()[1], (Vector3{2, 3, 1}));
    // Numbers are read in pairs and rounded, halves to the even side: 1.5 and 2.5 both give 2. The
    // fifth number has no partner and is dropped.
    EXPECT_EQ(Part<LineGraphic>("path")->points(), (std::vector<Vector2>{{2, 2}, {3, 4}}));
    EXPECT_NEAR(Lua<float>("util.GetPreferredHeightBySize(label, 40) / util.GetPreferredHeightBySize(label, 20)"), 2, 0.1);

    const auto clip = New<AnimationClip>();
    clip->SetCurve("", "Transform", "localPosition.x", AnimationCurve::Linear(0, 0, 1, 1));
    const Ref<ClipPlayer> door = GameObject::Create("door")->AddComponent<ClipPlayer>();
    door->AddClip(clip.Get(), "open");
    door->defaultClip = clip;
    // The clip moves x from 0 to 1 in one second. False plays it backwards from the end, so 0.3 s
    // leave 0.7; true then goes on from there instead of starting over, so 0.1 s give 0.8.
    Run("door = Host.GameObject.Find('door'):GetComponent('Host.ClipPlayer') util.PlayAnimation(door, false)");
    Play(0.3);
    EXPECT_NEAR(door->transform().localPosition().x, 0.7f, 0.05f);
    Run("util.PlayAnimation(door, true)");
    Play(0.1);
    EXPECT_NEAR(door->transform().localPosition().x, 0.8f, 0.05f);
}

TEST_ALONE(ScriptUtilities, FindPlacesBetweenSceneAndScreen)
{
    const Camera& eye = *Manager::CameraManager::worldCamera();
    const auto placeOf = [](Vector3 point) {
        return Lua<Vector2>(Format("util.WorldToUIPosition(Vector3({0}, {1}, {2}))", point.x, point.y, point.z));
    };
    // A point straight ahead of the camera falls on the origin of the interface. The next one is 2
    // across and 1 up, and that ratio must survive the projection whatever the scale.
    EXPECT_LT(placeOf(eye.transform().TransformPoint({0, 0, 10})).Length(), 1);
    const Vector2 aside = placeOf(eye.transform().TransformPoint({2, 1, 10}));
    EXPECT_GT(aside.x, 100);
    EXPECT_NEAR(aside.x / aside.y, 2, 1e-2);

    // The pixel is mapped to a point on the level plane y = -3; projecting that point back has to
    // give the same pixel.
    const auto ground = Lua<Vector3>("util.ScreenPointToScenePlanePoint(700, 200, -3)");
    EXPECT_EQ(ground.y, -3);
    EXPECT_LT(Vector2::Distance(Camera::Main()->WorldToScreenPoint(ground).XY(), {700, 200}), 1);
    // Past the end of the segment the result is clamped, so x = 5 gives the end at 4. With the
    // extra 1 in the second call, the nearest spot (2, 0, 0) is moved up to (2, 2, 0), which lies
    // 1 from the point at y = 3.
    EXPECT_EQ(Lua<Vector3>("util.ClosestPointOnSegment(Vector3(5, 3, 0), Vector3(0, 0, 0), Vector3(4, 0, 0))"), Vector3(4, 0, 0));
    EXPECT_EQ(Lua<Vector3>("util.ClosestPointOnSegment(Vector3(2, 3, 0), Vector3(0, 0, 0), Vector3(4, 0, 0), 1)"),
              Vector3(2, 2, 0));

    // The row starts 500 below its content's origin, so the content has to move for the row to
    // meet the view.
    Run(R"(view = part("Host.UI.ScrollView")
           view.content = part("Host.UI.Image", view).transform
           row = part("Host.UI.Image", view.content)
           util.SetLocalPosition(row, 0, -500, 0)
           util.ScrollInToView(row.transform, view))");
    EXPECT_LT(Vector3::Distance(Part<Image>("row")->transform().position(), Part<Component>("view")->transform().position()), 1);
}

TEST_ALONE(ScriptUtilities, ReachTheOtherCanvasesAndHideThemAll)
{
    // The texture load is cancelled in the chunk that starts it, so its callback must not add its
    // word in the second that follows.
    Run(R"(local messages, panel = require "messages", Host.GameObject.Create("panel")
           heard = ""
           messages.on("hideAllUI", 0, function() heard = heard .. "hide " end)
           messages.on("restoreAllUI", 0, function() heard = heard .. "restore " end)
           ui:HideAllUI() ui:RestoreAllUI()
           ui:SetCanvasMaskEnable(true, true)
           panel:AddComponent("Host.RectTransform"):SetParent(ui:GetPanelRootTransform(true, false), false)
           label = ui:AddTextComponent(panel)
           ui:ForceExpandFontTexture(false)
           local task = ui:LoadTextureAsync("textures", "Palette", function() heard = heard .. "loaded " end)
           ui:CancelUIAsyncTask(task))");
    Play(1);
    EXPECT_EQ(Lua<std::string>("heard"), "hide restore ");
    EXPECT_TRUE(AppFacade::uiManager->uiMaskPortrait()->gameObject().activeSelf());
    EXPECT_EQ(Part<Text>("label")->canvas()->worldCamera, AppFacade::uiManager->uiCamera3D());
    EXPECT_LT(Lua<float>("ui:GetCanvas3DCameraPosZ()"), 0);
    EXPECT_NE(Lua<std::string>("ui:DebugData()"), "");
}

TEST_ALONE(ScriptUtilities, SwitchThePresetsOfTheHud)
{
    const Ref<GameObject> button = GameObject::Create("button");
    const auto config = button->AddComponent<UIHudConfig>();
    const auto edge = GameObject::Create("edge")->AddComponent<UIHudAdapterConfig>();
    config->rectTransform().SetAnchoredPosition({5, 5});
    // Presets count from 1 and configList from 0: SaveData(1) keeps the (5, 5), and entry 1 is
    // used by preset 2.
    config->SaveData(1);
    config->configList[1].anchoredPosition = {50, 60};
    edge->configList[1] = {{30, 0}, true};
    ScreenInfo::SetResolution(2400, 1080, true);
    Play(FRAME);
    // Preset 2 is chosen twice to show that the edge's offset of 30 is not added again. Nothing
    // was stored here for 4, and the parts stay as they are.
    for (const auto& [preset, x, edgeX] : {std::tuple{2, 50, 30}, {2, 50, 30}, {4, 50, 30}, {1, 5, 0}}) {
        Run(Format("Draxen.AppFacade.uiHudCustomManager:SetType({0})", preset));
        EXPECT_EQ(config->rectTransform().anchoredPosition().x, x);
        EXPECT_EQ(edge->rectTransform().anchoredPosition().x, edgeX);
    }
    // Switching presets must go on working for the edge after the button is gone.
    DestroyNow(button.Get());
    Run("Draxen.AppFacade.uiHudCustomManager:SetType(2)");
    EXPECT_EQ(edge->rectTransform().anchoredPosition().x, 30);
    // The copy is made while the edge is already shifted by 30. It must not take that for its
    // resting place, or the next switch would put it at 60.
    const Ref<GameObject> copy = Instantiate(&edge->gameObject());
    Run("Draxen.AppFacade.uiHudCustomManager:SetType(2)");
    EXPECT_EQ(copy->rectTransform()->anchoredPosition().x, 30);
}

TEST_ALONE(ScriptUtilities, PassGesturesAndPanelKeysOn)
{
    Manager::InputManager& input = *AppFacade::inputManager;
    std::string heard;
    const auto note = [&](Vector2 delta) { heard += Format("{0} ", delta.x); };
    for (const auto event :
         {&Manager::InputManager::eventInGameAvaterDrag, &Manager::InputManager::eventInGamePhotographYDrag,
          &Manager::InputManager::eventInGamePhotographRightZDrag, &Manager::InputManager::eventInGamePhotographLeftZDrag})
        (input.*event).Add(note);
    input.eventInGameShake.Add([&] { heard += "shake "; });
    Run(R"(input:InGameAvaterDrag(Vector2(1, 0)) input:InGamePhotographYDrag(Vector2(2, 0))
           input:InGamePhotographRightZDrag(Vector2(3, 0)) input:InGamePhotographLeftZDrag(Vector2(4, 0))
           input:InGameShake() input:Vibrate()
           keys, access = share(3)
           keys[1], keys[2], keys[3] = 1, 77, 101
           input:UpdateDownKeys(access)
           pressed = ""
           local me = dz.me.entity
           me.actionKeyDown = function(action) pressed = pressed .. "open" .. action input:UpdatePanelDownKeys(access) end
           me.actionPanelKeyDown = function(action) pressed = pressed .. "down" .. action end
           me.actionPanelKeyUp = function(action) pressed = pressed .. "up" .. action end)");
    EXPECT_EQ(heard, "1 2 3 4 shake ");
    // Holds key 101 for two frames, releases it for two, and returns all that was noted since the
    // Lua string was last emptied.
    const auto press = [] {
        for (const bool isPressed : {true, false}) {
            InputDriver::Key(KeyCode{101}, isPressed);
            Play(2 * FRAME);
        }
        return Lua<std::string>("pressed");
    };
    // The open action registers the panel's keys while key 101 is going down. That press belongs
    // to the opening, so the panel hears its release but no down.
    EXPECT_EQ(press(), "open77up77");
    EXPECT_EQ(press(), "open77up77open77up77") << "another panel opened";
    // With no open action left, the panel's keys stay registered and the panel hears the whole
    // press.
    Run("pressed = '' dz.me.entity.actionKeyDown = nil");
    EXPECT_EQ(press(), "down77up77");
    Run("input:CancelPanelDownKeys()");
    EXPECT_FALSE(AppFacade::me()->actionPanelKeyDown);
    // The string was not emptied, so the unchanged text means that this press added nothing.
    EXPECT_EQ(press(), "down77up77");
}

TEST_ALONE(ScriptUtilities, FollowFingersOnCards)
{
    Run(R"(table3D = part("Host.UI.Image", ui.uiRootCanvas3D)
           heard = ""
           card = part("Host.UI.Image").gameObject:AddComponent("Host.UI.UICardHandler")
           card.actionPressWithPointId = function(id)
               heard = heard .. "press" .. id
               point = ui:GetCardGamePointPosition(id, table3D.transform)
           end
           card.actionMoveWithPointId = function(id) heard = heard .. "move" .. id end
           card.actionReleaseWithPointId = function(id) heard = heard .. "release" .. id end)");
    const Vector2 centre = InputDriver::CentreOf(Part<Component>("card")->gameObject());
    InputDriver::TouchDown(3, centre);
    Play(2 * FRAME);
    // The point was worked out in the press callback from the table's transform; seen through the
    // 3D camera it must lie under the finger again.
    const Vector2 seen = AppFacade::uiManager->uiCamera3D()->WorldToScreenPoint(Lua<Vector3>("point")).XY();
    EXPECT_LT(Vector2::Distance(seen, centre), 1);
    // Steps add up from the press: 99 is not yet a move, 1 more makes 100 and is reported, and the
    // 50 after it does not report again.
    for (const float way : {99.0f, 1.0f, 50.0f}) {
        InputDriver::TouchMove(3, {way, 0});
        Play(2 * FRAME);
        EXPECT_EQ(Lua<std::string>("heard"), way == 99 ? "press3" : "press3move3");
    }
    InputDriver::TouchUp(3);
    Play(2 * FRAME);
    EXPECT_EQ(Lua<std::string>("heard"), "press3move3release3");
    EXPECT_EQ(Lua<Vector3>("ui:GetCardGamePointPosition(3, table3D.transform)"), Vector3::Zero);

    Run("heard = ''");
    InputDriver::TouchDown(3, centre);
    Play(2 * FRAME);
    // The finger goes up while the card is hidden, and showing the card again must not bring a
    // second release.
    Run("card.gameObject:SetActive(false)");
    InputDriver::TouchUp(3);
    Play(2 * FRAME);
    Run("card.gameObject:SetActive(true)");
    Play(2 * FRAME);
    EXPECT_EQ(Lua<std::string>("heard"), "press3release3") << "a hidden card is let go";

    // Two fingers press one card. In the first round 4 is lifted before 3 moves, and 3 is still
    // followed; its second lifting at the end must add nothing. In the second round 4 moves while
    // 3 is held.
    for (const int moving : {3, 4}) {
        Run("heard = ''");
        for (const int finger : {3, 4}) InputDriver::TouchDown(finger, centre), Play(2 * FRAME);
        if (moving == 3) InputDriver::TouchUp(4), Play(2 * FRAME);
        InputDriver::TouchMove(moving, {100, 0}), Play(2 * FRAME);
        for (const int finger : {3, 4}) InputDriver::TouchUp(finger), Play(2 * FRAME);
        EXPECT_EQ(Lua<std::string>("heard"),
                  moving == 3 ? "press3press4release4move3release3" : "press3press4move4release3release4");
    }

    // The parts start on top of each other, so the other three must not catch the finger meant for
    // edit. The name edit passes from the image to its handler only after the image has been
    // moved.
    Run(R"(panel, agent, target, edit = part("Host.UI.Image"), part("Host.UI.Image"), part("Host.UI.Image"), part("Host.UI.Image")
           for _, quiet in ipairs{panel, agent, target} do quiet.raycastTarget = false end
           util.SetLocalPosition(edit, 0, 300, 0) util.SetLocalPosition(target, 300, 300, 0)
           edit = edit.gameObject:AddComponent("Host.UI.UICardEditHandler")
           edit:InitCardEditHandler(panel.transform, agent.transform, nil, target.transform)
           edit:SetEnableDrag(true)
           heard = ""
           edit.actionDragStart = function() heard = heard .. "start " end
           edit.actionDragEnd = function() heard = heard .. "dropped " end)");
    const Vector2 from = InputDriver::CentreOf(Part<Component>("edit")->gameObject());
    const Vector2 way = InputDriver::CentreOf(Part<Component>("target")->gameObject()) - from;
    // Stopping halfway gives a start with no drop; only the drag that reaches the target ends in
    // one.
    InputDriver::Drag(from, way / 2);
    InputDriver::Drag(from, way);
    EXPECT_EQ(Lua<std::string>("heard"), "start start dropped ");
    Run(R"(shelf = part("Host.UI.ScrollView")
           shelf.content, shelf.inertia, shelf.movementType = part("Host.UI.Image", shelf).transform, false, 0
           edit:SetScrollRect(shelf))");
    // An upward drag now goes to the shelf, while the sideways one after it still brings out the
    // agent.
    InputDriver::Drag(from, {0, 80});
    EXPECT_GT(Lua<float>("shelf.content.localPosition.y"), 20);
    EXPECT_EQ(Lua<std::string>("heard"), "start start dropped ");
    EXPECT_FALSE(Part<Component>("agent")->gameObject().activeSelf());
    InputDriver::TouchDown(0, from);
    Play(2 * FRAME);
    InputDriver::TouchMove(0, way / 2);
    Play(2 * FRAME);
    EXPECT_TRUE(Part<Component>("agent")->gameObject().activeSelf());
    // Deactivating the card in mid-drag has to hide the agent at once, with no frame in between.
    Run("edit.gameObject:SetActive(false)");
    EXPECT_FALSE(Part<Component>("agent")->gameObject().activeSelf());

    InputDriver::Reset();
    // The same drag on the 3D canvas, with the flat one switched off. The shelf is detached first,
    // so the handler has no scroll view to pass the movement to.
    Run(R"(heard = "" edit:SetScrollRect(nil) edit.gameObject:SetActive(true)
           local ui = Draxen.AppFacade.uiManager
           for _, piece in ipairs{panel, agent, target, edit} do piece.transform:SetParent(ui.uiRootCanvas3D.transform, false) end
           ui.uiRootCanvas.gameObject:SetActive(false))");
    Play(FRAME);
    const Vector2 inSpace = InputDriver::CentreOf(Part<Component>("edit")->gameObject());
    InputDriver::Drag(inSpace, InputDriver::CentreOf(Part<Component>("target")->gameObject()) - inSpace);
    EXPECT_EQ(Lua<std::string>("heard"), "start dropped ");
    // Agent and target were put under the same canvas, so their local positions can be compared
    // directly.
    EXPECT_LT(Vector3::Distance(Lua<Vector3>("agent.transform.localPosition"), Lua<Vector3>("target.transform.localPosition")),
              5);
}
