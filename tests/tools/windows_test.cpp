/*
 * Opens the debug windows and tuning panels inside the sample game and checks what they show and
 * what they change. Windows drawn through DebugGui are worked by the labels of their buttons.
 * Panels made of UI objects find their children by name, so Node first builds the tree they expect
 * and the panel component is added last. The remaining tests call debugging helpers from Lua and
 * compare the state on the C++ side or the files written.
 */
#include "camera/camera_manager.h"
#include "camera/view/camera_view.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/device/profiler_slots.h"
#include "host/particles/particle_renderer.h"
#include "host/particles/particle_system.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/debug_gui.h"
#include "host/ui/text/text.h"
#include "render/environment/grass/grass_manager.h"
#include "render/postprocess/post_process_volume.h"
#include "render/quality/quality_manager.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "tool_test.h"
#include "tools/child_lookup.h"
#include "tools/debug_windows/adjust_camera_panel.h"
#include "tools/debug_windows/adjust_fly_panel.h"
#include "tools/debug_windows/runtime_hierarchy.h"
#include "tools/log/network_flow_debug_kit.h"
#include "tools/profiling/check_what_ui_rebuild.h"
#include "tools/profiling/render_electricity_panel.h"
#include "tools/qa/diagnostic_placeholders.h"
#include "ui/framework/window_size_manager.h"
#include "ui/hud/controls/touch_pan.h"
#include "ui/widgets/ui_button.h"
#include "ui/widgets/ui_toggle.h"
#include "weather/effects/meteor_shower.h"
#include "world/boids/boids_group.h"

using namespace Draxen;

namespace
{

class Windows : public SampleGame
{
protected:
    // Plays on after the press, so that the next label is drawn from the changed state. A label
    // that isn't on the screen fails the test by name, but the test goes on.
    static void Press(std::string_view label)
    {
        EXPECT_TRUE(InputDriver::PressDebug(label)) << label;
        Play(0.3);
    }

    /// Makes the objects of a path that are missing.
    static GameObject& Node(GameObject& root, std::string_view path)
    {
        // Walks down name by name and reuses what exists, so ItemPrefab/ParameterText and
        // ItemPrefab/InputField end up under one ItemPrefab. A misspelt path therefore makes a new
        // object instead of failing.
        Transform* node = &root.transform();
        for (const std::string& name : Split(path, '/')) {
            if (!node->Find(name)) GameObject::Create(name)->transform().SetParent(node, false);
            node = node->Find(name).Get();
        }
        return node->gameObject();
    }

    // The tree must be complete before the panel joins it, because the panel fills its grid from
    // ItemPrefab and tests read the rows right after this returns.
    template <class Panel>
    static Ref<Panel> OpenTuningPanel()
    {
        GameObject& panel = *GameObject::Create("Panel");
        Node(panel, "Grid");
        Node(panel, "OKButton").AddComponent<UIButton>();
        Node(panel, "ItemPrefab/ParameterText").AddComponent<Text>();
        Node(panel, "ItemPrefab/InputField").AddComponent<InputField>();
        return panel.AddComponent<Panel>();
    }

    // Rows count from 0 in the order of the grid's children. The test must know which value a row
    // stands for, since the label isn't checked.
    static InputField& Row(const Component& panel, int row)
    {
        return *RequiredChild<InputField>(*panel.transform().Find("Grid")->Child(row), "InputField");
    }

    // Raises the button's event directly, so the panel has reacted when this returns and no frame
    // needs to pass.
    static void Click(const Component& panel, std::string_view button)
    {
        RequiredChild<UIButton>(panel.transform(), button)->onClick.Raise();
    }
};

}

TEST_ALONE(Windows, ShowTheFiguresOfMemoryAndFights)
{
    // Mode 9 has no name and must be shown as unknown together with its number, while 2 is a named
    // mode.
    Run(R"(Draxen.Profile.ClientProfileRecorder.ToggleMemoryProfilePanel()
           local pk = Draxen.PKDebug.PKRedDebugger
           pk.PKMode, pk.PKRedMode, pk.FightBackList = 9, 2, {"Ann"}
           pk.OpenPKRedPanel())");
    Play(0.1);
    for (const char* line :
         {"RevedReserved: 0.00 MB", "PK状态：Unkown(9)", "开红模式：和平模式(2)", "可反击的玩家列表(1)：", "\tAnn"})
        EXPECT_TRUE(DebugGui::Shows(line)) << line;
    // The scripts are running, so their memory can't be zero, unlike the reserve above.
    EXPECT_FALSE(DebugGui::Shows("Lua: 0.00 MB"));
    // The two windows have different closing labels: this one belongs to the memory window, the
    // next to the fight panel.
    Press("Close");
    Press("关闭");
    EXPECT_FALSE(GameObject::Find("memoryWindow"));
    EXPECT_FALSE(Lua<bool>("Draxen.PKDebug.PKRedDebugger.IsPKRedPanelOpen()"));
}

TEST_ALONE(Windows, TheReplayWindowFollowsTheScripts)
{
    // Stands in for the scripts behind the window. The queries answer from tables, and the actions
    // note their value in calls and raise the stage that the window asks about next. Seeking is
    // hooked up as well, so a seek that nobody asked for would show up in calls.
    Run(R"(calls, stages = {}, {[3] = true}
           local window = Draxen.Replay.ReplayTestUI.ToggleTestReplayUI()
           window.queryReplayStage = function(stage) return stages[stage] == true end
           window.tryGetLocalRecordReplayTags = function() return {duel = true} end
           window.queryEnableReplayScene = function() return {[1001] = true} end
           window.getReplayFrameInfo = function() return {5, 0, 100, 50} end
           window.getReplayCanFollowPlayerInfo = function() return {{7, "Ann"}} end
           window.actionStartRecord = function(tag, seconds) stages[2] = true  table.insert(calls, seconds) end
           window.actionInitReplay = function(tag) stages[1] = true  table.insert(calls, tag) end
           for _, action in ipairs {"actionScaleReplay", "actionStartReplayFollowPlayer", "actionSeekReplay"} do
               window[action] = function(value) table.insert(calls, value) end
           end)");
    Play(0.3);
    Press("录制");
    EXPECT_TRUE(DebugGui::Shows("1001"));
    // The order matters: the start of a recording raises stage 2 before it is stopped, and playing
    // raises stage 1 before speed and following are used.
    for (const char* label :
         {"开始录制", "停止录制", "刷新", "播放", "x2.0", "刷新跟随列表", "Ann", "开始跟随", "退出录像", "关闭"})
        Press(label);
    // One value for each action: the length of the recording, the tag, the speed and the followed
    // player's id.
    EXPECT_EQ(Lua<std::string>("table.concat(calls, ' ')"), "7200 duel 2 7");
    EXPECT_FALSE(DebugGui::Shows("录像功能测试"));
}

TEST_ALONE(Windows, TheHierarchyFiltersSortsAndInspects)
{
    GameObject& root = *GameObject::Create("Shelf");
    Node(root, "Needle without a renderer");
    Node(root, "Hay");
    // The farther cube is made first, so the order of creation can't pass for a sorted one.
    for (const float distance : {9000, 5000}) {
        const Ref<GameObject> cube = GameObject::CreatePrimitive(Primitive::Cube);
        cube->name = Format("Needle {0}", distance);
        cube->transform().SetParent(&root.transform());
        cube->transform().SetPosition({distance, 0, 0});
    }
    const auto window = GameObject::Create("Inspector")->AddComponent<Tools::RuntimeHierarchy>();
    window->searchString = "Needle";
    Play(0.1);
    // The first arrow unfolds the scene and the second the shelf, whose children are compared
    // below.
    for (const char* label : {"Sort by distance", "Refresh", "→", "→"}) Press(label);
    ASSERT_EQ(window->tree().childern.size(), 1u);
    std::vector<std::string> names;
    for (const auto& node : window->tree().childern[0].childern.at(0).childern) names.push_back(node.name);
    // Nearest first, with the object that has no renderer, and so no distance, at the end. Hay
    // fails the search.
    EXPECT_EQ(Join(names, ", "), "Needle 5000, Needle 9000, Needle without a renderer");

    // Pressing a name switches the object off. Node would make a missing object, and that one
    // would be active, so the check can't pass by accident.
    Press("Needle 9000");
    EXPECT_FALSE(Node(root, "Needle 9000").activeSelf());
    Press("i");  // of its scene, which is no object
    EXPECT_FALSE(DebugGui::Shows("layer: 0"));
    Press("X");
    EXPECT_FALSE(window);

    // Draws the inspector of its own object without the window, which is closed by now.
    class Inspector : public Component
    {
        void OnGui() override { Tools::HierarchyNode{.target = &gameObject()}.DrawInspector(); }
    };
    Node(root, "Needle 5000").AddComponent<Inspector>();
    Play(0.1);
    for (const char* line :
         {"layer: 0", "    localPosition: (5000, 0, 0)", "    sharedMesh: Cube (Mesh)", "    lightmapIndex: -1"})
        EXPECT_TRUE(DebugGui::Shows(line)) << line;
}

// The rows are written in order until one can't be read. Row 15 arrives as 0.5, the word in row 16
// stops the rest, and so the 9 in row 19 never reaches gyroX, which keeps its 3.
TEST_ALONE(Windows, TheFlightPanelWritesUpToTheFirstBadRow)
{
    const auto panel = OpenTuningPanel<GUIs::AdjustFlyPanel>();
    EXPECT_EQ(Row(*panel, 15).text(), "0.17");
    Row(*panel, 15).SetText("0.5");
    Row(*panel, 16).SetText("fast");
    Row(*panel, 19).SetText("9");
    Click(*panel, "OKButton");
    EXPECT_EQ(AppFacade::me()->gyroMinX, 0.5f);
    EXPECT_EQ(AppFacade::me()->gyroX, 3);
    EXPECT_EQ(log.Count(LogType::Warning, "AdjustFlyPanel SetValues error "), 1);
    log.Take("SetValues error");
}

TEST_ALONE(Windows, TheCameraPanelKeepsTheEdgeOfTheSticksZone)
{
    // Opened before there is a stick, the panel has to get by with a warning.
    OpenTuningPanel<GUIs::AdjustCameraPanel>();
    EXPECT_EQ(log.Count(LogType::Warning, "AdjustCameraPanel cannot find BoxColliderJoyStick"), 1);
    log.Take("cannot find BoxColliderJoyStick");
    GameObject::Create("HP_camera_target");
    GameObject::Create("TouchPan")->AddComponent<GUIs::TouchPan>();
    const Ref<BoxCollider> zone = GameObject::Create("JoyStick")->AddComponent<BoxCollider>();
    // The zone is 100 wide around 0, so its left edge lies at -50. Widened to 120 it must move its
    // centre to 10, as 10 - 60 = -50.
    zone->SetSize({100, 50, 1});
    const auto panel = OpenTuningPanel<GUIs::AdjustCameraPanel>();
    Row(*panel, 8).SetText("12");
    Row(*panel, 15).SetText("120");
    Row(*panel, 28).SetText("5");
    Click(*panel, "OKButton");
    EXPECT_EQ(AppFacade::cameraManager->GetCameraView()->maxDistance, 12);
    EXPECT_EQ(zone->center(), (Vector3{10, 0, 0}));
    // This row doesn't keep what was typed: it shows -1 after the click, not 5.
    EXPECT_EQ(Row(*panel, 28).text(), "-1");
    EXPECT_TRUE(Has(Row(*panel, 29).text(), "/"));
}

TEST_ALONE(Windows, ThePowerPanelMasksTheSceneAndRestoresIt)
{
    // The panel looks for the scene by the name root, so the sample's own one has to step aside
    // for the one built here.
    if (const Ref<GameObject> own = GameObject::Find("/root")) own->name = "sample";
    GameObject& scene = *GameObject::Create("root");
    const GameObject& trees = Node(scene, "root/model/tree");
    const Ref<Shader> foam = New<Shader>();
    foam->name = "Water/SceneRiverFoam";
    const Ref<Material> river = New<Material>(foam.Get());
    river->name = "river";
    // A queue set by hand, which must survive both the change of shader and the way back.
    river->SetRenderQueue(2450);
    Node(scene, "root/river").AddComponent<MeshRenderer>()->SetSharedMaterial(river.Get());

    GameObject& object = *GameObject::Create("Panel");
    const Transform& grid = Node(object, "Grid").transform();
    Node(object, "ApplyButton").AddComponent<UIButton>();
    Node(object, "ItemPrefab").AddComponent<UIToggle>();
    Node(object, "ItemPrefab/Label").AddComponent<Text>();
    std::vector<Ref<UIToggle>> densities;
    for (int i = 0; i < 5; ++i) densities.push_back(Node(object, Format("GrassDensity/Toggle{0}", i)).AddComponent<UIToggle>());
    const auto panel = object.AddComponent<GUIs::RenderElectricityPanel>();
    EXPECT_TRUE(densities[4]->isOn());
    // Choosing one density has to clear the former choice, although the test puts the toggles into
    // no group.
    densities[2]->Set(true);
    Play(0.1);
    EXPECT_FALSE(densities[4]->isOn());

    // Masks twice in a row. If the second pass took the transparent shader for the original, the
    // last pass couldn't bring the foam back.
    for (const bool masks : {true, true, false}) {
        for (const Transform* row : grid.children()) row->gameObject().GetComponent<UIToggle>()->Set(masks);
        Click(*panel, "ApplyButton");
        EXPECT_EQ(trees.activeSelf(), !masks);
        EXPECT_EQ(river->shader()->name, masks ? "Velmara Shaders/Util/SimpleTransparent" : foam->name);
        EXPECT_EQ(river->renderQueue(), 2450);
    }

    // The weather stays from scene to scene.
    const Ref<Shader> clouds = New<Shader>();
    clouds->name = "Sky/Cloud";
    const Ref<Material> sky = New<Material>(clouds.Get());
    Node(*GameObject::Find("/_WeatherSystem"), "cloud layer").AddComponent<MeshRenderer>()->SetSharedMaterial(sky.Get());
    for (const bool masks : {true, false}) {
        for (const Transform* row : grid.children()) row->gameObject().GetComponent<UIToggle>()->Set(masks);
        Click(*panel, "ApplyButton");
        EXPECT_EQ(sky->shader() == clouds, !masks);
        // The scene's name changes between masking and restoring, and the sky must still get its
        // own shader back.
        AppFacade::resManager->sceneName = "elsewhere";
    }
}

TEST_ALONE(Windows, TheScriptsFlipGraphicsFeatures)
{
    if (!AppFacade::qualityManager->current) AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
    AppFacade::qualityManager->current->fps = Quality::FPSType::fps_30;
    // The script's settings need objects to act on: a volume, a lawn, a shoal and the particles of
    // a meteor shower. The single shoal is the one group counted below.
    Camera::Main()->gameObject().AddComponent<PostProcessing::PostProcessVolume>();
    GameObject::Create("Lawn")->AddComponent<Gazon::GrassManager>();
    GameObject::Create("Shoal")->AddComponent<Boids::BoidsGroup>();
    GameObject& shower = FindFirst<Weather::MeteorShower>()->gameObject();  // the meadow's
    shower.AddComponent<ParticleSystem>();
    shower.AddComponent<ParticleRenderer>();
    // Each switch is set on twice, since a repeated call must do no harm, and then off. Each
    // setting is read back through the helper itself.
    Run(R"(local helper = Draxen.GUIs.QualitySettingsHelper
           for _, feature in ipairs {"FXAAEnabled", "SREnabled", "DOFEnabled", "GTAOEnabled", "HighFPSOpened", "CustomShadowOn",
                                     "LODCrossFadeEnabled", "CharacterShadowQuality", "SystraceSupportEnabled", "BloomEnabled",
                                     "VolumetricLightmapActive", "VisibilityProfilerEnabled"} do
               for _, on in ipairs {true, true, false} do
                   helper["Set" .. feature](on)
                   assert(helper["Get" .. feature]() == on, feature)
               end
           end
           for _, dpi in ipairs {264, 300, 330} do
               helper["SetDPI" .. dpi .. "Enabled"](true)
               assert(helper.GetDPIEnabled(dpi), dpi)
           end
           helper.SetHighResolutionEnabled(true)
           for _, figure in ipairs {"FXAAOffset", "MeteorMinParticleSize", "MeteorStartSize", "GrassManagerMode"} do
               helper["Set" .. figure](2)
               assert(helper["Get" .. figure]() == 2, figure)
           end
           assert(helper.GetBoidsFishCount(0) == 0)
           assert(helper.GetBoidsGroupCount() == 1)
           helper.SetBoidsFishCount(0, 12)
           assert(helper.GetBoidsFishCount(0) == 12)
           assert(helper.IsEmulator() == "Not Emulator")
           helper.OpenRenderdocPanel()
           local profiler = Draxen.AppFacade.gProfilerManager
           profiler:SetIntCustomStateAtIndex(15, 4)
           profiler:SetFloatCustomStateAtIndex(3, 0.5)
           profiler:SetCurPlayEffectKey("fireworks"))");
    // High frame rates were switched off last, which must lead back to the 30 set above.
    EXPECT_EQ(AppFacade::qualityManager->current->fps, Quality::FPSType::fps_30);
    // 330 is the last step of the dpi loop, so the earlier steps must leave nothing behind.
    EXPECT_FLOAT_EQ(AppFacade::winSizeManager->multi, 500 / 330.0f);
    EXPECT_TRUE(GameObject::Find("RenderDoc Capturer"));
    EXPECT_EQ(ProfilerSlots::integers[15], 4);
    EXPECT_EQ(ProfilerSlots::floats[3], 0.5f);
    EXPECT_EQ(CustomProfilerData::CurPlayEffectKey, "fireworks");
}

TEST_ALONE(Windows, TheScriptsReportTrafficWhileItIsRecorded)
{
    using Kit = NetworkFlow::NetworkFlowDebugKit;
    // The same message arrives once with recording off, when it must leave no trace, and once with
    // it on.
    for (const bool isRecorded : {false, true}) {
        Kit::SetRecord(isRecorded);
        Run("NetworkFlow.NetworkFlowDebugKit.RecvMsgInfo {frame = 3, name = 'c2s_msg_sum', curLen = 40, avgCount = 1.5}");
        EXPECT_EQ(Kit::GetCurLen(3), isRecorded ? 40 : 0);
    }
    EXPECT_EQ(Kit::GetAvgCount(3), 1.5f);
}

TEST_ALONE(Windows, RebuildsOfTheInterfaceAreCounted)
{
    GameObject& canvas = GameObject::Create("Main")->AddComponent<Canvas>()->gameObject();
    const Ref<Text> label = Node(canvas, "Bag/Count").AddComponent<Text>();
    // Builds the interface once before the recording, so that its first layout isn't counted.
    Play(0.1);
    CheckWhatUIRebuild::StartRecord();
    // One frame for each text, or the three changes would melt into a single rebuild.
    for (const char* text : {"1", "2", "3"}) label->SetText(text), FrameLoop::Step(FRAME);
    // The record is complete on disk after this, so the files are read below it.
    CheckWhatUIRebuild::Destroy();

    std::string record;
    // Joins the csv files in whatever order the folder lists them, so the checks look for whole
    // lines and not for positions.
    for (const auto& file : std::filesystem::directory_iterator(HostPaths::persistentDataPath())) {
        if (file.path().extension() == ".csv") record += ReadWholeFile(file.path()).value();
    }
    EXPECT_TRUE(Has(record, ",,,duringFrameCount:3\nno,canvasName,canvasPath,rebuildFrameCount\n")) << record;
    EXPECT_TRUE(Has(record, ",Main,Main,3\n") && Has(record, ",Count,Main,3,0,3,Main/Bag/Count\n")) << record;
}
