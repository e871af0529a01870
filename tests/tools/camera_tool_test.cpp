/*
 * Tests the camera tool at two levels. The first tests use shots, curves, noise and the shot's
 * JSON directly; the others open the panel in the sample game and work it with a simulated mouse,
 * touch and keyboard, then compare the shot's keys with the markers on the timeline. Input takes
 * effect only as frames pass, so the helpers step or play after what they send. Several tests
 * build on the state that their earlier steps have left, so the order of the steps matters.
 */
#include "camera/camera_manager.h"
#include "camera/virtual/explore/super_free_camera.h"
#include "camera/virtual/noise_handler.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/ascii_json.h"
#include "host/particles/line_renderers.h"
#include "host/render/camera.h"
#include "host/ui/controls/input_field.h"
#include "host/ui/text/text.h"
#include "render/postprocess/effects/bloom.h"
#include "render/postprocess/effects/diaphragm_dof.h"
#include "render/postprocess/post_process_profile.h"
#include "render/postprocess/post_process_volume.h"
#include "support/sample_game.h"
#include "tool_test.h"
#include "tools/camera_tool/const.h"
#include "tools/camera_tool/depth_of_field_handler.h"
#include "tools/camera_tool/pc_camera_tool_panel.h"
#include "tools/camera_tool/timeline/key_frame.h"
#include "tools/camera_tool/timeline/timeline_area_view.h"
#include "tools/camera_tool/utils.h"
#include "tools/child_lookup.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"

#include <random>

using namespace Draxen;
using namespace Draxen::PCCameraTool;
using Times = std::vector<float>;

TEST(CutSceneTest, BendsOnlyPositionsWithThreeKeys)
{
    CutScene shot;
    shot.samplingType = ESamplingType::Bezier;
    shot.SetTimeInfo(0, {.quaternion = Quaternion::Euler(0, 350, 0), .fov = 20});
    shot.SetTimeInfo(2, {.pos = {8, 0, 0}, .quaternion = Quaternion::Euler(0, 30, 0), .fov = 60});
    // Two keys give a straight line even with Bezier: a quarter of the way from 0 to 8 is 2.
    EXPECT_FLOAT_EQ(shot.GetTimeInfo(0.5f).pos.x, 2);
    // The turn from 350 to 30 degrees takes the short way of 40, so its middle is 10; the long way
    // would give 190.
    EXPECT_NEAR(shot.GetTimeInfo(1).quaternion.EulerAngles().y, 10, 0.01);

    shot.SetTimeInfo(4, {.fov = 10});
    // A cubic Hermite curve a quarter into the first two seconds. The end value 8 weighs 0.15625;
    // both tangents are 0.45, times the 2 s between the keys, with weights 0.140625 and -0.046875.
    // That makes about 1.334 instead of the straight line's 2.
    EXPECT_FLOAT_EQ(shot.GetTimeInfo(0.5f).pos.x, 8 * 0.15625f + 2 * 0.45f * (0.140625f - 0.046875f));
    // The field of view stays straight with three keys too: a quarter of the way from 20 to 60.
    // After the last key its value holds.
    EXPECT_FLOAT_EQ(shot.GetTimeInfo(0.5f).fov, 30);
    EXPECT_FLOAT_EQ(shot.GetTimeInfo(9).fov, 10);

    // Setting a value close to a key replaces that key, so 2 becomes 2.03 and no fourth key
    // appears. Moving is stricter: 2.03 is taken and refused, but 2 is free although its neighbour
    // is only 0.03 away. Removing 2.03 then has to spare the key at 2.
    shot.SetFOV(2.03f, 70);
    EXPECT_FALSE(shot.MoveKey(4, 2.03f, EKeyFramType::FOV));
    EXPECT_EQ(shot.fovCurve.GetKeyTimes(0, 4), (Times{0, 2.03f, 4}));
    EXPECT_TRUE(shot.MoveKey(4, 2, EKeyFramType::FOV));
    EXPECT_EQ(shot.fovCurve.GetKeyTimes(0, 4), (Times{0, 2, 2.03f}));
    shot.RemoveKey(2.03f, EKeyFramType::FOV);
    EXPECT_EQ(shot.fovCurve.GetKeyTimes(0, 4), (Times{0, 2}));
    EXPECT_TRUE(shot.MoveKey(2, 4, EKeyFramType::FOV));

    // With a key this far out, the number of points on the path must stop at a limit and not grow
    // with the length of the shot.
    shot.SetPos(1e30f, {});
    PCCameraTool::Utils::RefreshPath(&shot, ESamplingType::Bezier);
    EXPECT_EQ(PCCameraTool::Utils::pathRender->positionCount(), 720'000);
    PCCameraTool::Utils::HidePath(true);
    FreeEnded();
}

TEST(CutSceneTest, TangentsAreChangedOnOneSideOfOneKeyOrEverywhere)
{
    PositionCurve curve;
    for (const float time : {0, 1}) curve.SetPosition(time, {});
    // 1.04 is near enough to mean the key at 1. The key at 0 must keep its 0.45 until a tangent is
    // set without a time.
    curve.SetCurveInTangent(1.04f, 3);
    curve.SetCurveOutTangent(1, 5);
    float in = 0, out = 0;
    EXPECT_TRUE(curve.TryGetKeyTangent(1, in, out));
    EXPECT_EQ((Vector2{in, out}), (Vector2{3, 5}));
    EXPECT_FLOAT_EQ(curve.components()[CurveBase::Z][0].inTangent, 0.45f);
    curve.SetCurveTangent(2);
    EXPECT_EQ(curve.components()[CurveBase::Z][0].inTangent, 2);
    EXPECT_FALSE(curve.TryGetKeyTangent(0.5f, in, out));
}

TEST(NoiseHandlerTest, SwaysAnewAfterItsEnd)
{
    NoiseHandler noise;
    const auto turned = [&](float seconds) { return noise.MutateCameraState({}, seconds).eulerAngles(); };
    const Vector3 first = turned(1);
    // No time has passed, so the state must be exactly the same; after `Dispose` the same second
    // has to turn out differently.
    EXPECT_EQ(turned(0), first);
    noise.Dispose();
    EXPECT_NE(turned(1), first);

    // Only the position has noise here, so the rotation must stay the identity.
    noise.CustomNoistSetting({.PositionNoise = {{.Y = {1, 2, true}}}});
    Vector3 place;
    Quaternion rotation;
    noise.GetCurNoistSetting().GetSignal(0.5f, place, rotation);
    EXPECT_LT(Vector3::Distance(place, Vector3::Down), 0.001f);
    EXPECT_EQ(rotation, Quaternion::Identity);
}

TEST(CutSceneTest, ItsFileIsPlainAsciiWithRealNumbers)
{
    CutScene shot;
    // One character beyond ASCII, one that JSON must escape, and the control character 0x7f, which
    // JSON itself would let through.
    shot.Name = "镜\"\x7f";
    shot.SetFOV(3, 1e-5f);
    const std::string text = WriteAsciiJson(shot.ToJson());
    // Whole numbers keep their `.0`. Floats are written as the doubles they widen to, with 15
    // digits, so 0.45f shows as 0.449999988079071.
    for (const char* part : {R"("Name": "\u955C\"\u007F")", R"("time": 3.0,)", "9.99999974737875E-06", "0.449999988079071"})
        EXPECT_TRUE(Has(text, part)) << part << " in " << text;

    CutScene read;
    read.FromJson(Json::Parse(text));
    EXPECT_EQ(WriteAsciiJson(read.ToJson()), text);
    // A time without its decimal point is refused, and so is one that no float can hold.
    for (const char* time : {"3,", "1e300,"}) EXPECT_THROW(read.FromJson(Json::Parse(Replace(text, "3.0,", time))), JsonError);
}

namespace
{

// The sample game with the tool open. A test may destroy the panel and call `Open` again, which
// points both references at the new one.
class CameraTool : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Open();
    }

    void Open()
    {
        panel = AppFacade::uiManager->InstantiateUIView("CameraTool", false, false)->GetComponent<PCCameraToolPanel>();
        Play(0.2);
        timeline = Child("TimeLineArea").GetComponent<TimelineAreaView>();
    }

    // Paths start at the panel's `Content`; what lies beside it has to be looked up from the
    // panel.
    GameObject& Child(const std::string& path) const { return RequiredChild(panel->transform(), "Content/" + path); }
    CutScene& shot() const { return *panel->cutScene(); }
    Times PositionKeys() const { return shot().positionCurve.GetKeyTimes(0, 100); }

    /// The place of a time on the ruler or a track, on the screen.
    Vector2 At(float time, const std::string& strip = "Tracks/PosTrack/KeyFrames") const
    {
        const GameObject& object = Child("TimeLineArea/" + strip);
        const GameObject& start = Child("TimeLineArea/Tracks/PosTrack/KeyFrames");
        // The distance between two buttons serves as the measure, so the result follows the
        // layout's scale. The middle of a strip is 2.5 s, as the timeline first shows 0 to 5 s.
        // The view's later zooming and shifting is not taken in: then the result is just the place
        // where that time was at first.
        const float pixelsASecond =
            (InputDriver::CentreOf(Child("Btns/Load")).x - InputDriver::CentreOf(Child("Btns/Save")).x) * 4 / 3;
        return {InputDriver::CentreOf(start).x + (time - 2.5f) * pixelsASecond, InputDriver::CentreOf(object).y};
    }

    static void Click(Vector2 place, int times = 1)
    {
        InputDriver::MouseMove(place);
        // Even turns press and odd ones release, each with a frame of its own. The clicks of one
        // call thus follow closely enough for a double click, and the pause afterwards parts them
        // from the next call's.
        for (int i = 0; i < 2 * times; ++i) {
            InputDriver::Mouse(0, i % 2 == 0);
            FrameLoop::Step(0.02f);
        }
        Play(0.4);
    }
    void Click(const std::string& path) const { Click(InputDriver::CentreOf(Child(path))); }
    void Drag(float from, float to) const { InputDriver::Drag(At(from), At(to) - At(from)), Play(0.4); }

    static void Press(KeyCode key)
    {
        for (const bool isDown : {true, false}) InputDriver::Key(key, isDown), FrameLoop::Step(0.02f);
    }

    // The time is chosen first, because a change of time puts the camera where the shot has it and
    // would undo the position set here. The button then sets position, rotation and field of view
    // together, so up to three keys are new.
    void Key(float time, Vector3 position)
    {
        Click(At(time, "TopArea/TimeInfo/bg"));
        panel->freeCamera().SetCameraStatePos(position);
        panel->freeCamera().SetCameraStateQuat(Quaternion::Euler(0, 20 * time, 0));
        Click("Btns/Key");
    }

    // Looks at all tracks, so a time comes up once for each highlighted marker there. The markers
    // come in no promised order, hence the sorting.
    Times Highlighted() const
    {
        std::vector<Ref<KeyFrame>> markers;
        timeline->gameObject().Collect(markers);
        Times times;
        for (const Ref<KeyFrame>& marker : markers) {
            if (marker->selectGo->activeSelf()) times.push_back(marker->Info().time);
        }
        std::ranges::sort(times);
        return times;
    }

    Ref<PCCameraToolPanel> panel;
    Ref<TimelineAreaView> timeline;
};

}

TEST_ALONE(CameraTool, KeysAreDraggedAloneOrAsOneAndNeverLost)
{
    for (const float time : {1, 2, 3}) Key(time, {time, 5, 0});
    // 2 is taken, so the dragged key goes back to 3. The key at 0 was in the shot from the start.
    Drag(3, 2);
    EXPECT_EQ(PositionKeys(), (Times{0, 1, 2, 3}));
    Drag(3, 4.5f);
    EXPECT_EQ(PositionKeys(), (Times{0, 1, 2, 4.5f}));

    // With Control the second click adds to the selection, and dragging one key moves both by a
    // second: 1 and 2 become 2 and 3. The first lands where the second was, so they have to move
    // as one and not be refused one by one.
    Click(At(1));
    InputDriver::Key(KeyCode::LeftControl, true);
    Click(At(2));
    Drag(1, 2);
    EXPECT_EQ(PositionKeys(), (Times{0, 2, 3, 4.5f}));
    EXPECT_EQ(Highlighted(), (Times{2, 3}));
    Click(At(3));
    InputDriver::Key(KeyCode::LeftControl, false);
    Click(At(1, "Tracks/DofTrack/KeyFrames"), 2);  // its first click empties the selection
    EXPECT_EQ(shot().dofCurve.GetKeyTimes(0, 5), Times{1});

    // The key at 3 is selected, and the one at 2 is dragged past it. The highlight has to stay
    // with the time 3, whichever marker now shows it, and a drag that starts on no key must leave
    // the selection alone.
    Click(At(3));
    Drag(2, 4);                               // the markers change their keys
    InputDriver::Drag(At(1), At(2) - At(1));  // on the empty track
    Play(0.4);
    EXPECT_EQ(Highlighted(), Times{3});

    // Each move is half a second to the left. The deletion takes the selected key at 3 and ends
    // the drag, so the held key must still be at 4.
    InputDriver::TouchDown(0, At(4));
    for (int i = 0; i < 4; ++i) {
        Play(0.1);
        if (i == 2) Press(KeyCode::Delete);  // rebuilds the tracks while a marker is dragged
        InputDriver::TouchMove(0, (At(0) - At(1)) / 2);
    }
    Play(0.1);
    InputDriver::TouchUp(0);
    Play(0.4);
    EXPECT_EQ(PositionKeys(), (Times{0, 4, 4.5f}));
    EXPECT_EQ(Highlighted(), Times{});
    Click(At(4.5f));
    EXPECT_EQ(Highlighted(), Times{4.5f});

    for (const int width : {2400, 1920}) {
        ScreenInfo::SetResolution(width, 1080, false);
        Play(0.1);
        std::vector<Ref<KeyFrame>> markers;
        timeline->gameObject().Collect(markers);
        for (const Ref<KeyFrame>& marker : markers)
            EXPECT_EQ(marker->GetCurPos(), timeline->TimeToPos(marker->Info().time)) << "in a window of another size";
    }
    Click("Btns/Save");
    Click("SaveCutScene/InputField");
    Press(KeyCode::Delete);
    EXPECT_EQ(PositionKeys(), (Times{0, 4, 4.5f})) << "the key was for the text";
    // The key at 4.5 is still selected at this point.
    panel->SetCutScene(Make<CutScene>());
    EXPECT_TRUE(timeline->selection().empty()) << "its keys are another shot's";

    // Zooming out never shows a time before 0: the left edge stays and the range grows to the
    // right.
    InputDriver::MouseMove(At(2));
    InputDriver::Scroll(-10);
    Play(0.1);
    EXPECT_FLOAT_EQ(timeline->viewTimeMin, 0);
    EXPECT_GT(timeline->viewTimeMax, 5.4f);

    const float shown = timeline->viewTimeMax;
    // The strip showed five seconds at first, so this is a fifth of its width, whatever range it
    // shows now. Two such moves to the left shift the view by 0.4 of the range. The drag on the
    // ruler then ends two fifths from the left edge, at 0.4 + 0.4 = 0.8 of the range.
    const Vector2 fifth = At(1) - At(0);
    InputDriver::Mouse(2, true);
    for (int i = 0; i < 2; ++i) Play(0.1), InputDriver::MouseMove(At(2) - static_cast<float>(i + 1) * fifth);
    Play(0.1);
    InputDriver::Mouse(2, false);
    Play(0.1);
    EXPECT_NEAR(timeline->viewTimeMin, 0.4f * shown, 0.01);
    EXPECT_NEAR(timeline->viewTimeMax, 1.4f * shown, 0.01);
    InputDriver::Drag(At(1, "TopArea/TimeInfo/bg"), fifth);
    Play(0.1);
    EXPECT_NEAR(timeline->curTime(), 0.8f * shown, 0.01);
}

/// Each key has one marker, at its time; the selected ones are highlighted; only adding and deleting changes their number.
TEST_ALONE(CameraTool, EachKeyKeepsItsMarkerWhateverIsDone)
{
    std::mt19937 random;
    // The generator's numbers are fixed by the standard and the remainder is taken by hand, so a
    // seed gives the same steps with each library. Each seed also begins with a new shot, so a
    // failing one can be run alone.
    const auto choose = [&](size_t count) { return random() % count; };
    const auto someTime = [&] { return static_cast<float>(choose(50)) / 10; };
    // In the order of `EKeyFramType`, whose value is the index here.
    constexpr const char* tracks[] = {"PosTrack", "QuatTrack", "FovTrack", "DofTrack"};
    const auto keysUntil = [this](float time) { return shot().GetKeyFramInRange(0, time); };
    for (unsigned seed = 1; seed <= 20; ++seed) {
        random.seed(seed);
        panel->SetCutScene(Make<CutScene>());
        for (int step = 0; step < 50; ++step) {
            SCOPED_TRACE(Format("seed {0}, step {1}", seed, step));
            const std::vector<KeyInfo> before = keysUntil(5);
            // Mostly aims at a key that exists, and otherwise at any tenth of a second from 0 to
            // 4.9 on any track, where there may be no key.
            const KeyInfo aim = before.empty() || choose(3) == 0 ? KeyInfo{someTime(), static_cast<EKeyFramType>(choose(4))}
                                                                 : before[choose(before.size())];
            const Vector2 place = At(aim.time, Format("Tracks/{0}/KeyFrames", tracks[static_cast<size_t>(aim.keyFramType)]));
            // Both are read before the action, which changes them. The count goes up to 100 s, so
            // a key pushed out of the visible five seconds is not taken for a lost one.
            const size_t oldCount = keysUntil(100).size(), selected = timeline->selection().size();
            // These are upper bounds: a key set where one exists replaces it.
            size_t added = 0, deleted = 0;
            InputDriver::Key(KeyCode::LeftControl, choose(3) == 0);
            // 6 and 7 both drag, so dragging is tried twice as often as any other action.
            switch (choose(8)) {
                case 0: Key(someTime(), {static_cast<float>(step), 5, 0}), added = 3; break;
                case 1: Click(place, 2), added = 1; break;  // or it opens the dialog of a key
                case 2: Press(KeyCode::Delete), deleted = selected; break;
                case 3: Press(choose(2) ? KeyCode::F5 : KeyCode::F6); break;
                case 4: Click(place); break;
                case 5:
                    if (!Child("KeyFrameAdjust").activeSelf()) break;
                    Click("KeyFrameAdjust/PosInput/InputField");
                    Click("KeyFrameAdjust/Confirm");
                    break;
                default: InputDriver::Drag(place, At(someTime()) - At(aim.time)), Play(0.4);
            }
            InputDriver::Key(KeyCode::LeftControl, false);
            Play(0.1);

            const size_t newCount = keysUntil(100).size();
            // Written as a sum, because the sizes are unsigned and a difference could wrap below
            // zero.
            ASSERT_TRUE(newCount + deleted >= oldCount && newCount <= oldCount + added) << oldCount << " became " << newCount;
            const std::vector<KeyInfo> keys = keysUntil(5);
            std::vector<Ref<KeyFrame>> markers;
            timeline->gameObject().Collect(markers);
            ASSERT_EQ(markers.size(), std::min<size_t>(keys.size(), 51));
            for (const Ref<KeyFrame>& marker : markers) {
                const KeyInfo& key = marker->Info();
                // Keys are compared by what they say, since the list holds copies.
                const auto isIt = [&key](const KeyInfo& other) { return other.Matches(key); };
                ASSERT_TRUE(std::ranges::any_of(keys, isIt));
                ASSERT_EQ(marker->GetCurPos(), timeline->TimeToPos(key.time));
                ASSERT_EQ(marker->selectGo->activeSelf(), std::ranges::any_of(timeline->selection(), isIt));
            }
        }
    }
}

TEST_ALONE(CameraTool, AShotIsEditedPlayedSavedAndOpenedAgain)
{
    EXPECT_EQ(shot().GetTimeInfo(0).fov, 45) << "the tool was opened before the player's camera had its first frame";
    Key(1, {4, 5, 0});
    Key(2, {4, 9, 6});
    Click("Btns/Curve");
    // The key goes to 3 and back while its dialog is open, and the slider is used in between. The
    // new tangent has to be on the same key once that is at 1 again.
    Click(At(1), 2);
    Drag(1, 3);
    Click(InputDriver::CentreOf(Child("KeyFrameAdjust/XOut/sys_slider")) + Vector2{60, 0});
    Drag(3, 1);
    EXPECT_GT(shot().positionCurve.GetXYZWKeyframes(1).value()[0].outTangent, 2);
    const Ref<InputField> place = Child("KeyFrameAdjust/PosInput/InputField").GetComponent<InputField>();
    EXPECT_EQ(place->text(), "4.00, 5.00, 0.00");
    Click("KeyFrameAdjust/PosInput/InputField");
    // The second number is too large for a float and becomes 0; the other two still count.
    place->SetText("1.5, 1e99, 3");
    Click("KeyFrameAdjust/Confirm");
    EXPECT_EQ(shot().GetTimeInfo(1).pos, (Vector3{1.5f, 0, 3}));
    EXPECT_EQ(shot().positionCurve.GetXYZWKeyframes(1).value()[0].outTangent, 0.45f) << "the key is set anew";

    // With Control the shot plays from its beginning: after 1.3 s the time is near 1.3, though the
    // last key was set at 2.
    InputDriver::Key(KeyCode::LeftControl, true);
    Press(KeyCode::F5);
    InputDriver::Key(KeyCode::LeftControl, false);
    Play(1.3);
    Press(KeyCode::F6);
    const float time = timeline->curTime();
    const Vector3 seen = Manager::CameraManager::worldCamera()->transform().position();
    EXPECT_NEAR(time, 1.3, 0.1);
    EXPECT_LT((seen - shot().GetTimeInfo(time).pos).Length(), 0.001);

    Click("Btns/Load");
    Click("SelectCutScene/close");
    Click("Btns/Save");
    const std::string folder = PCCameraTool::Const::QZ31_CUTSCENE_PATH();
    // A file where the folder should be makes saving fail. The first name leads out of the folder
    // and is refused, the second fails on the file, and the logged failure has the file removed,
    // so that the third can succeed. The dialog must stay open until then.
    ReplaceFile(folder, "in the folder's place");
    for (const char* name : {"../flight", "flight", "flight"}) {
        EXPECT_TRUE(Child("SaveCutScene").activeSelf());
        Child("SaveCutScene/InputField").GetComponent<InputField>()->SetText(name);
        Click("SaveCutScene/confirm");
        if (log.Take("CutScenes") > 0) std::filesystem::remove(folder);
    }
    EXPECT_EQ(Child("SelectCutScene/Viewport/Content").transform().childCount(), 2);
    // Taken now, as the panel that holds the shot is about to go.
    const Json saved = shot().ToJson();
    ReplaceFile(folder + "/a note.txt", "no shot");
    DestroyNow(&panel->gameObject());

    Open();
    Click("Btns/Load");
    EXPECT_EQ(log.Take("a note.txt is no camera shot"), 1);
    const Transform& list = Child("SelectCutScene/Viewport/Content").transform();
    ASSERT_EQ(list.childCount(), 2);  // with the template
    Click(InputDriver::CentreOf(list.Child(1)->gameObject()));
    EXPECT_EQ(shot().ToJson().Write(), saved.Write());
    // Choosing the time is enough to place the camera, and the place must be exactly the earlier
    // one: the file has lost no precision.
    timeline->SetCurTime(time);
    Play(0.1);
    EXPECT_EQ(Manager::CameraManager::worldCamera()->transform().position(), seen);
}

TEST_ALONE(CameraTool, LoadsAShotAsItWasLastSaved)
{
    // Expects the dialog for saving to be open; `save` opens it first.
    const auto name = [this](const char* shotName) {
        Child("SaveCutScene/InputField").GetComponent<InputField>()->SetText(shotName);
        Click("SaveCutScene/confirm");
    };
    const auto save = [&](const char* shotName) { Click("Btns/Save"), name(shotName); };
    // Item 0 is the list's template, so the saved shots start at 1. A failed assertion leaves only
    // this function.
    const auto load = [this](int item) {
        Click("Btns/Load");
        const Transform& list = Child("SelectCutScene/Viewport/Content").transform();
        ASSERT_GT(list.childCount(), item);
        Click(InputDriver::CentreOf(list.Child(item)->gameObject()));
    };
    // The list is shown once while there is nothing to load, so later it must take in what has
    // been saved since.
    Click("Btns/Load");
    Click("SelectCutScene/close");
    save("flight");
    Key(1, {1, 5, 0});
    save("flight");
    load(1);
    EXPECT_EQ(PositionKeys(), (Times{0, 1}));

    // Saved under another name, the longer shot must leave the first one as it was, with two keys.
    Key(2, {2, 5, 0});
    save("longer flight");
    load(1);
    EXPECT_EQ(PositionKeys(), (Times{0, 1}));
    // The dialog is opened for the first shot, and the second is loaded behind it.
    Click("Btns/Save");
    load(2);
    EXPECT_EQ(PositionKeys(), (Times{0, 1, 2}));
    name("short flight");  // of the shot for which the dialog was opened
    load(3);
    EXPECT_EQ(PositionKeys(), (Times{0, 1}));
}

TEST_ALONE(CameraTool, SteersThePlayerOfALaterScene)
{
    DestroyNow(&panel->gameObject());
    Run("tour.takeOrder()  scene = require 'game.scene'  scene.change(scene.find 'meadow')  require('game.console').run "
        "'camera'");
    ASSERT_TRUE(PlayUntil("scene.isShown()"));
    // This panel was opened by the console command and not by `Open`, so it has to be found in the
    // scene; `timeline` still names the old one.
    panel = GameObject::Find("TimeLineArea")->InParents<PCCameraToolPanel>();
    Click("Btns/GameCamera");
    const Transform& player = *AppFacade::me()->positionAgent;
    const Vector3 start = player.position();
    InputDriver::Drag(InputDriver::CentreOf(RequiredChild(panel->transform(), "touchPanel/JoyStick")), {0, 100}, 40);
    EXPECT_GT(Vector3::Distance(start, player.position()), 1);
}

TEST_ALONE(CameraTool, IsSteeredByItsHotKeys)
{
    // The tool hides its parts by their scale, so whether they are active would tell nothing.
    const auto isLarge = [&](const char* part) { return panel->transform().Find(part)->localScale() == Vector3::One; };
    const auto withControl = [](KeyCode key) {
        InputDriver::Key(KeyCode::LeftControl, true);
        Press(key);
        InputDriver::Key(KeyCode::LeftControl, false);
        FrameLoop::Step(0.02f);
    };
    // Each row starts from what the one before it left: Insert first brings the content back and
    // then hides it. The columns are Control, the key, the content and the settings.
    const std::tuple<bool, KeyCode, bool, bool> panels[] = {{false, KeyCode::Home, false, true},
                                                            {false, KeyCode::Insert, true, false},
                                                            {false, KeyCode::Insert, false, false},
                                                            {true, KeyCode::F1, true, false},
                                                            {true, KeyCode::F2, false, false}};
    Run("dz.global.ui:open(1)");
    for (const auto& [needsControl, key, showsContent, showsSettings] : panels) {
        needsControl ? withControl(key) : Press(key);
        EXPECT_EQ(isLarge("Content"), showsContent) << static_cast<int>(key);
        EXPECT_EQ(isLarge("SettingPanel"), showsSettings) << static_cast<int>(key);
    }
    EXPECT_FALSE(Lua<bool>("dz.global.ui:isShown(1)"));
    withControl(KeyCode::F1);
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isShown(1)"));

    const Ref<LineRenderer> path = PCCameraTool::Utils::pathRender;
    Press(KeyCode::F7);
    EXPECT_TRUE(path->gameObject().activeSelf());
    Press(KeyCode::F7);
    EXPECT_FALSE(path->gameObject().activeSelf());
    // Had playing left the path visible, the last F7 would hide it.
    for (const KeyCode key : {KeyCode::F7, KeyCode::F5, KeyCode::F6, KeyCode::F7}) Press(key);
    EXPECT_TRUE(path->gameObject().activeSelf()) << "playing has hidden it";

    withControl(KeyCode::S);
    EXPECT_TRUE(Child("SaveCutScene").activeSelf()) << "it has no name yet";
    shot().Name = "quick";
    withControl(KeyCode::S);
    EXPECT_TRUE(ReadWholeFile(PCCameraTool::Const::QZ31_CUTSCENE_PATH() + "/quick.json"));

    const auto flownIn = [&](int frames) {
        const Vector3 before = panel->freeCamera().GetCameraState().position;
        InputDriver::Key(KeyCode::W, true);
        for (int i = 0; i < frames; ++i) FrameLoop::Step(0.02f);
        InputDriver::Key(KeyCode::W, false);
        FrameLoop::Step(0.02f);
        return Vector3::Distance(before, panel->freeCamera().GetCameraState().position);
    };
    const float usual = flownIn(10);
    // The ratios fit a speed of 6 that changes by 1 a press and ends at 10: nine presses up stop
    // at 10, and nine down from there reach 1. Without the upper limit the second ratio would be
    // 1.
    for (int i = 0; i < 9; ++i) withControl(KeyCode::Plus);
    EXPECT_NEAR(flownIn(10) / usual, 10 / 6.0, 0.01);
    for (int i = 0; i < 9; ++i) withControl(KeyCode::KeypadMinus);
    EXPECT_NEAR(flownIn(10) / usual, 1 / 6.0, 0.01);

    Click("handheld");
    EXPECT_TRUE(shot().enableHandheld);
    // The label says what the next click does, which is to turn the handheld mode off.
    EXPECT_EQ(RequiredChild<Text>(Child("handheld").transform(), "Text")->text(), "关闭手持");
    Press(KeyCode::F12);
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isShown(17004)"));
}

TEST_ALONE(CameraTool, ClosingGivesEverythingBack)
{
    Click("Sliders/DOF_2");
    const auto dof = DepthOfFieldHandler::volume()->profile()->GetSettings<PostProcessing::DiaphragmDOF>();
    EXPECT_FLOAT_EQ(dof->aperture, 0.5f);
    EXPECT_FLOAT_EQ(dof->farMaxBlur, 8);
    EXPECT_FLOAT_EQ(Manager::CameraManager::worldCamera()->fieldOfView, 75.75f);
    Press(KeyCode::F8);
    EXPECT_TRUE(dof->debugCoC);
    DepthOfFieldHandler::ModifyBloom({.enabled = true, .intensity = 0.8f});
    EXPECT_EQ(DepthOfFieldHandler::volume()->profile()->GetSettings<PostProcessing::Bloom>()->intensity, 0.8f);
    Run("dz.global.ui:open(1)");
    Click("Btns/ShowUI");
    EXPECT_FALSE(Lua<bool>("dz.global.ui:isShown(1)"));
    EXPECT_FALSE(AppFacade::inputManager->enableHotKey());
    // Rests are told apart by who asked for them. The one that begins and ends here for another
    // owner must not end the tool's, and closing must also undo the panel's repeated one.
    AppFacade::inputManager->RestHotKeys(panel, true);
    AppFacade::inputManager->RestHotKeys(&panel->gameObject(), true);  // a name is typed
    AppFacade::inputManager->RestHotKeys(&panel->gameObject(), false);
    EXPECT_FALSE(AppFacade::inputManager->enableHotKey()) << "the tool still has the keyboard";

    DestroyNow(&panel->gameObject());
    // Some frames pass so that what the closing has begun can finish before the game's state is
    // checked.
    Play(0.2);
    EXPECT_TRUE(Lua<bool>("dz.global.ui:isShown(1)"));
    EXPECT_TRUE(AppFacade::inputManager->enableHotKey());
    EXPECT_FALSE(AppFacade::cameraManager->vcProcessor().isProcessing());
    EXPECT_FALSE(DepthOfFieldHandler::volume());
    EXPECT_FALSE(GameObject::Find("PCCameraPathRender"));
}
