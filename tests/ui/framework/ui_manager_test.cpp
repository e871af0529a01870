/*
 * Runs the interface inside a sample game, where Lua scripts and native code drive the same
 * managers, and checks panels, restarts, key bindings, screen fitting and nested templates. These
 * tests build small objects, change the screen or the input, and play some frames before they
 * look, since much of the reaction comes during updates. The two plain tests at the end need no
 * game and check the numbers of the outline mesh and of the text and offset helpers.
 */
#include "ui/framework/ui_manager.h"
#include "camera/display/display_controller.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/vertex_stream.h"
#include "support/sample_game.h"
#include "ui/effects/ui_outline.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/framework/window_size_manager.h"
#include "ui/lists/ui_scroll_rect.h"
#include "ui/widgets/layout/find_objects_cache.h"
#include "ui/widgets/layout/ui_adapter.h"
#include "ui/widgets/layout/ui_prefab_in_prefab.h"

using namespace Draxen;
using Utility::UIUtil;

namespace
{

struct Interface : SampleGame {
    static Manager::UIManager& ui() { return *AppFacade::uiManager; }
    // A null parent leaves the part at the top of the scene. The false keeps local values, so the
    // size stays at 100 by 100, which the sizes expected later build on.
    static Ref<GameObject> AddPart(std::string_view name, Transform* parent)
    {
        const Ref<GameObject> part = GameObject::Create(name);
        part->AddComponent<RectTransform>()->SetParent(parent, false);
        return part;
    }
};

}

TEST_ALONE(Interface, ScriptsOpenAndClosePanels)
{
    Run(R"(ui = Draxen.AppFacade.uiManager
           ui:InstantiateUIViewAsync("Notice", function(panel) opened = panel end, false, false)
           heard = ""
           ui.onActionFullScreenOpen = function() heard = heard .. "old" end
           ui.onActionFullScreenOpen = function() heard = heard .. "new" end)");
    ASSERT_TRUE(PlayUntil("opened ~= nil"));
    const Ref<GameObject> panel = &ui().uiRootCanvasRt()->Find("Notice")->gameObject();
    EXPECT_TRUE(AppFacade::winSizeManager);

    int heard = 0;
    // Assigning from a script replaces the script's former handler, so "old" is never heard. A
    // handler added natively is separate: setting nil in the script leaves it in place, which
    // makes two native calls against one "new".
    ui().onActionFullScreenOpen.Add([&] { ++heard; });
    Run("ui:OpenFullScreen() ui.onActionFullScreenOpen = nil ui:OpenFullScreen()");
    EXPECT_EQ(Lua<std::string>("heard"), "new");
    EXPECT_EQ(heard, 2);

    const Ref<GameObject> hidden = ui().InstantiateItem("GUI/prefabs/Notice.prefab", nullptr, false);
    EXPECT_EQ(hidden->transform().parent()->name(), "UIPool");
    hidden->transform().SetParent(&panel->transform());
    const auto own = hidden->AddComponent<UIScrollRect>();
    const auto engines = hidden->AddComponent<ScrollView>();
    own->actionDragEnd = [] {};
    engines->onValueChanged.Add([](Vector2) {});
    // The handlers on the nested item must be gone as soon as the call returns, while the panel
    // itself ends by the next frame; the components can therefore still be read here.
    Run("ui:DestroyUIView(opened)");
    EXPECT_FALSE(own->actionDragEnd);
    EXPECT_TRUE(engines->onValueChanged.empty());
    Play(FRAME);
    EXPECT_FALSE(panel);
}

TEST_ALONE(Interface, ARestartTakesThePanelsAndStagesThatTheScriptsForget)
{
    const Ref<GameObject> panel = ui().InstantiateUIView("Notice", false, false);
    const Ref<GameObject> pooled = ui().InstantiateItem("GUI/prefabs/Notice.prefab", nullptr, true);
    const Ref<DisplayController> stage = UIUtil::InstantiatePlayerSceneDisplayPlayer();
    Play(0.5);
    ASSERT_TRUE(panel && pooled && stage);
    ui().SetCanvasMaskEnable(true, false);
    // The restart brings a fresh script state in which the global before is nil, and waiting for
    // that together with dz.me tells the new game from the old one. The offset of 9 shows whether
    // the window manager starts anew as well.
    Run("before = true Draxen.AppFacade.winSizeManager.screenXOffset = 9 Draxen.CommonInterface.ChangeToGameClean()");
    ASSERT_TRUE(PlayUntil("not before and dz and dz.me"));
    EXPECT_EQ(AppFacade::winSizeManager->screenXOffset, 0);
    EXPECT_FALSE(panel);
    EXPECT_FALSE(pooled);
    EXPECT_FALSE(stage);
    EXPECT_FALSE(ui().uiMask()->gameObject().activeSelf()) << "it would keep all touches away";
}

TEST_ALONE(Interface, KeysReachTheScriptsAndTheStick)
{
    // The shared array holds a count and then pairs of action and key: 3 pairs take 1 + 2 * 3 = 7
    // numbers. Key 115 goes to action 3 and then to action 2, which is the clash that the log
    // names.
    Run(R"(dz.cmd.keyEscapeDown = function() escaped = true end
           keys, access = share(7)
           for i, value in ipairs{3, 1, 119, 3, 115, 2, 115} do keys[i] = value end
           Draxen.AppFacade.inputManager:UpdateMoveKeys(access))");
    EXPECT_EQ(log.Take("dupplicate hotkey : 115  3 : 2"), 1);
    for (const KeyCode key : {KeyCode::Escape, KeyCode{115}, KeyCode{119}}) InputDriver::Key(key, true);
    Play(2 * FRAME);
    EXPECT_TRUE(Lua<bool>("escaped"));
    float horizontal, vertical, fly, dive;
    AppFacade::inputManager->ProcessMoveKey(horizontal, vertical, fly, dive);
    EXPECT_EQ((Vector4{horizontal, vertical, fly, dive}), (Vector4{0, -1, 0, 0}));
}

TEST_ALONE(Interface, PanelsAndSceneFitTheScreen)
{
    const Ref<GameObject> panel = AddPart("panel", ui().uiRootCanvasRt().Get()), back = AddPart("back", &panel->transform());
    panel->AddComponent<UIAdapter>();
    back->AddComponent<IgnoreUIAdapter>();
    EXPECT_EQ(panel->rectTransform()->sizeDelta(), Vector2::Zero);

    ScreenInfo::notch = 44;
    ui().ResetNotchInfo();
    ScreenInfo::SetResolution(2400, 1080, true);
    Play(3 * FRAME);
    // The notch of 44 is taken off both sides: 0 - 2 * 44 = -88. The child that ignores the
    // adapter wins it back: 100 + 88 = 188.
    EXPECT_EQ(panel->rectTransform()->sizeDelta(), (Vector2{-88, 0}));
    EXPECT_EQ(back->rectTransform()->sizeDelta(), (Vector2{188, 100}));
    const Ref<GameObject> late = AddPart("late", &panel->transform());
    late->AddComponent<IgnoreUIAdapter>();
    EXPECT_EQ(late->rectTransform()->sizeDelta(), (Vector2{188, 100}));
    // The copy of an adjusted part must not be widened a second time, to 188 + 88 = 276, and a
    // width set by a script must survive the copying.
    for (const float width : {188, 500}) {  // a script widens it
        late->rectTransform()->SetSizeDelta({width, 100});
        EXPECT_EQ(Instantiate(late.Get(), &panel->transform(), false)->rectTransform()->sizeDelta(), (Vector2{width, 100}));
    }
    EXPECT_EQ(ui().uiRootCanvasRect().size(), (Vector2{2400, 1080}));
    EXPECT_EQ(ui().ScenePositionToCanvasPosition({1200, 500}), (Vector2{1200, 500}));
    EXPECT_EQ(ui().WorldPositionToCanvasPosition(ui().CanvasPositionToWorldPosition({1200, 500})), (Vector2{1200, 500}));

    GameObject::Create("eye")->AddComponent<Camera>()->gameObject().tag = "MainCamera";
    Manager::WindowSizeManager& window = *AppFacade::winSizeManager;
    // The screen is 2400 by 1080. With 0.5 the height is 720 * 0.5 = 360 and the width 360 * 2400
    // / 1080 = 800. With 1 the expected width is 1601, one above the exact quotient. With 1.45 the
    // product is 1044, yet the full screen size is expected.
    for (const auto [multi, width, height] : {std::tuple{1.0f, 1601, 720}, {1.45f, 2400, 1080}, {0.5f, 800, 360}}) {
        window.LimitSceneResolution(720, multi);
        EXPECT_EQ(std::pair(window.width, window.height), std::pair(width, height));
    }

    int changes = 0;
    window.onWindowSizeChanged.Add([&] { ++changes; });
    ScreenInfo::SetResolution(1200, 540, true);  // of the same shape
    Play(3 * FRAME);
    EXPECT_GT(changes, 0);
}

TEST_ALONE(Interface, ANestedTemplateTakesItsPlaceholdersPlace)
{
    const Ref<GameObject> outer = AddPart("outer", nullptr);
    outer->SetActive(false);
    const Ref<GameObject> slot = AddPart("slot", &outer->transform());
    AddPart("after", &outer->transform());
    for (const char* child : {"A", "B"}) AddPart(child, &slot->transform())->rectTransform()->SetAnchoredPosition({37.4f, 12.6f});
    slot->rectTransform()->SetPivot({0, 1});
    const auto placeholder = slot->AddComponent<PrefabInPrefab::UIPrefabInPrefab>();
    placeholder->prefab = ui().GetUIPrfeabAsset("GUI/prefabs/Notice.prefab");
    const auto cache = outer->AddComponent<FindObjectsCache>();
    // The entry for id 7 points at the slot, which the nesting replaces, so the panel's cache has
    // to be redirected to the instance that takes its place.
    cache->componentIdList = {7}, cache->componentList = {&slot->transform()}, cache->prefabInPrefabList = {placeholder};

    const Ref<GameObject> panel = ui().InstantiateItem(*outer, nullptr);
    // The slot's children move to the instance while the scale above them is zero. Keeping their
    // world scale would then need a division by zero, so their local scale and position are
    // checked afterwards.
    panel->transform().SetLocalScale({});  // it unfolds
    EXPECT_TRUE(panel->GetComponent<FindObjectsCache>()->GetComponentById(7)) << "before it is shown";
    placeholder->Init();
    EXPECT_FALSE(GameObject::Find("slot")) << "it wakes nothing below a hidden panel";
    panel->SetActive(true);
    const Ref<GameObject> copy = ui().InstantiateItem(*panel, nullptr);
    Play(FRAME);
    EXPECT_EQ(copy->transform().childCount(), 2) << "made in the same frame";
    ASSERT_EQ(panel->transform().childCount(), 2);
    Transform& instance = *panel->transform().Child(0);
    EXPECT_EQ(panel->GetComponent<FindObjectsCache>()->GetComponentById(7).Get(), &instance);
    EXPECT_EQ(instance.gameObject().rectTransform()->pivot(), (Vector2{0, 1}));
    std::string names = instance.name();
    for (const Transform* child : instance.children()) names += " " + child->name();
    // The instance takes the slot's name, keeps its own Window first and gets the slot's children
    // behind it in reverse order.
    EXPECT_EQ(names, "slot Window B A");
    EXPECT_EQ(instance.Child(1)->localScale(), Vector3::One);
    EXPECT_EQ(instance.Child(1)->gameObject().rectTransform()->anchoredPosition(), (Vector2{37.4f, 12.6f}));
}

TEST(UIOutline, GrowsGlyphsAndLeavesBlanksFinite)
{
    VertexStream mesh;
    mesh.AddRect({0, 0, 10, 20}, {0.2f, 0.2f, 0.3f, 0.4f}, {});
    mesh.AddRect({10, 0, 0, 0}, {0, 0, 0, 0}, {});
    UIOutline outline;
    outline.OutlineWidth = 2;
    outline.ModifyMesh(mesh);
    // Each rectangle has six vertices. A corner lies 5 + 2 = 7 from the centre, and the texture
    // coordinate goes on at (0.3 - 0.2) / 10 = 0.01 per unit, so x = 12 gives 0.32. uv2 keeps the
    // glyph's far corner without the growth. The blank has no size to divide by, so its
    // coordinates must come out as zero.
    ASSERT_EQ(mesh.count(), 12);
    for (int i = 0; i < 6; ++i) {
        const UiVertex& corner = mesh.At(i);
        EXPECT_EQ(std::abs(corner.position.x - 5), 7);
        EXPECT_EQ(corner.uv0, (Vector4{0.2f + corner.position.x / 100, 0.2f + corner.position.y / 100, 0, 0}));
        EXPECT_EQ(corner.uv2, (Vector4{0.3f, 0.4f, 0, 0}));
        EXPECT_EQ(mesh.At(6 + i).uv0, Vector4::Zero);
    }
}

TEST(UIUtil, CountsDownAndPushesRectanglesIntoAreas)
{
    EXPECT_EQ(UIUtil::CDSeconds2Str(30, 1) + UIUtil::CDSeconds2Str(31, 1) + UIUtil::CDSeconds2Str(0, 0), "(30)(31)0");
    EXPECT_THROW(UIUtil::CDSeconds2Str(-1, 0), std::out_of_range);
    // Across, the rectangle is wider than the area, so it isn't moved. Its lower edge at -10 has
    // to rise by 10 to reach the area's 0.
    EXPECT_EQ(UIUtil::GetOffset({0, -10}, {100, 30}, {20, 0}, {60, 100}), (Vector2{0, 10}));
}
