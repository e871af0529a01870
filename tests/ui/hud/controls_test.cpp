/*
 * Plays the battle controls, a movement stick, a touch pad and a skill button, with simulated
 * fingers, mouse and keys in a running game. The fixture fetches the controls from the script that
 * shows them and replaces their callbacks with ones that note the result; the tests press, move
 * and lift, play frames, and compare the notes. A recurring theme is input that ends in an unusual
 * way, such as a lost finger, a pause, a closed panel or a key in between, after which no control
 * may stay held.
 */
#include "hud_test.h"

#include "app/game_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/device/device_input.h"
#include "host/scene/application.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "script/logic/core_manager.h"
#include "ui/framework/guide_utils.h"
#include "ui/hud/controls/joy_stick.h"
#include "ui/hud/controls/skill_markers.h"
#include "ui/hud/controls/skill_slot.h"
#include "ui/hud/controls/touch_pan.h"

using namespace Draxen::GUIs;

class Controls : public HudTest
{
protected:
    void SetUp() override
    {
        HudTest::SetUp();
        Run("hud.show()");
        Play(0.1);
        stick = Lua<Ref<UIJoyStick>>("hud.stick");
        pad = Lua<Ref<TouchPan>>("hud.pad");
        skill = Lua<Ref<SkillSlot>>("hud.skill");
        // The handler that is already set is copied into walk before the assignment and called
        // from the new one, so the player still moves while the test notes the direction. The zero
        // handler below is replaced without such a call.
        stick->actionNavigateChange = [this, walk = stick->actionNavigateChange](float x, float y) {
            direction = {x, y}, walk(x, y);
        };
        stick->actionJoyStickZero = [this] { direction = {}, ++zeros; };
        pad->actionDrag = [this](Vector2 delta) { dragged += delta; };
        pad->actionPress = [this](int) { isPadPressed = true; };
        pad->actionRelease = [this] { isPadPressed = false; };
        pad->actionDragBegin = [this](Vector2) { isDragging = true; };
        pad->actionDragEnd = [this](Vector2) { isDragging = false; };
        skill->actionUseSkill = [this] { ++uses; };
        skill->actionAccurateSkillUpdate = [this](Vector2 offset, Vector3) { aim = offset; };
    }

    // moveBy is an offset from the finger's place, not a target. The frame between touching and
    // moving lets the control see the press first, and the two after it let the move take effect.
    static void Press(int finger, Vector2 at, Vector2 moveBy = {})
    {
        InputDriver::TouchDown(finger, at);
        Play(FRAME);
        InputDriver::TouchMove(finger, moveBy);
        Play(2 * FRAME);
    }
    static void Lift(int finger)
    {
        InputDriver::TouchUp(finger);
        Play(2 * FRAME);
    }
    static Vector2 At(const auto& control) { return InputDriver::CentreOf(control->gameObject()); }

    // The tests refer to these fingers by number: 0 on the stick, 1 on the pad, 2 on the skill.
    // The final 0.6 seconds let aiming begin, which waits for a delay after the press.
    void HoldAll()
    {
        Press(0, At(stick), {0, 100});
        Press(1, {900, 700}, {40, 0});
        Press(2, At(skill), {-75, 0});
        Play(0.6);
    }
    // The first half second lets the player come to rest, and movement is measured over the
    // second. uses must be 0 as well: a press that is lost must not be taken for a release that
    // casts the skill.
    void ExpectNothingHeld()
    {
        Play(0.5);
        const Vector3 before = AppFacade::me()->positionAgent->position();
        Play(0.5);
        EXPECT_LT(Vector3::Distance(AppFacade::me()->positionAgent->position(), before), 0.01f);
        EXPECT_FALSE(SkillSlot::heldSlot());
        EXPECT_EQ(direction, Vector2::Zero);
        EXPECT_EQ(uses, 0);
    }

    Ref<UIJoyStick> stick;
    Ref<TouchPan> pad;
    Ref<SkillSlot> skill;
    Vector2 direction, dragged, aim;
    int zeros = 0, uses = 0;
    bool isPadPressed = false, isDragging = false;
};

TEST_ALONE(Controls, WorkUnderThreeFingersAtOnce)
{
    // After the release the stick goes on reporting zero, and this limit ends that after 10
    // reports. zeros is set back just before the fingers are lifted, so the later check counts
    // these alone.
    stick->zeroFilterLimit = 10;
    HoldAll();
    EXPECT_EQ(direction, Vector2::Up);
    EXPECT_NEAR(stick->joyStickHandler->transform().localPosition().y, 60, 0.01f);
    EXPECT_GT(Vector3::Distance(AppFacade::me()->positionAgent->position(), HOME), 1);
    EXPECT_EQ(dragged, (Vector2{40, 0}));
    // 75 pixels give half the aim, so 150 give all of it, and the 400 used further down are cut to
    // -1.
    EXPECT_LT(Vector2::Distance(aim, {-0.5f, 0}), 0.001f);

    zeros = 0;
    Lift(2), Lift(1), Lift(0);
    Play(1);
    EXPECT_EQ(uses, 1);
    EXPECT_EQ(zeros, 10);

    Press(2, At(skill), {-400, 0});  // beyond the range that cancels
    EXPECT_LT(Vector2::Distance(aim, {-1, 0}), 0.001f);
    Lift(2);
    EXPECT_EQ(uses, 1);

    // uses is 1 before the loop. The first pass, with the cancel aid, casts the skill and makes it
    // 2; the second leaves it at 2, so without the aid sliding 400 pixels off cancels.
    for (const bool hasCancelAid : {true, false}) {  // a skill that isn't aimed, under a thumb that slides off it
        SkillSlot::SetCancelType(false, hasCancelAid);
        skill->SetAccurateInfo(false, false);
        Press(2, At(skill));
        InputDriver::TouchMove(2, {-400, 0});
        Lift(2);  // with its last move
        EXPECT_EQ(uses, 2);
    }
}

TEST_ALONE(Controls, LetGoOfLostFingersAtAPauseAndWhenTheirPanelCloses)
{
    HoldAll();
    EXPECT_TRUE(isPadPressed && isDragging);
    // Reset takes the fingers away without a lift, so the controls have to notice the loss without
    // an ordinary release.
    InputDriver::Reset();
    ExpectNothingHeld();
    EXPECT_FALSE(isPadPressed || isDragging);

    // Two fingers pinch and one is lifted; the one that remains turns into a drag, which has to
    // end when it is lost, just like a drag that began alone.
    Press(0, {800, 700});
    Press(1, {1000, 700});
    Lift(0);
    InputDriver::TouchMove(1, {40, 0});
    Play(2 * FRAME);
    EXPECT_TRUE(isDragging);
    InputDriver::Reset();
    Play(2 * FRAME);
    EXPECT_FALSE(isDragging) << "nor the finger that stayed after a pinch";

    HoldAll();
    ASSERT_TRUE(SkillSlot::heldSlot());
    Application::SetPaused(true);
    Play(FRAME);
    EXPECT_FALSE(SkillSlot::heldSlot());
    Application::SetPaused(false);
    // The pause has already freed the skill, so these late lifts must not cast it;
    // ExpectNothingHeld below still wants uses at 0.
    Lift(2), Lift(1), Lift(0);

    HoldAll();
    EXPECT_TRUE(isPadPressed && isDragging);
    AppFacade::me()->flyVertKeyValue = 1;  // as the key for rising does
    stick->transform().parent()->gameObject().SetActive(false);
    ExpectNothingHeld();
    EXPECT_FALSE(isPadPressed || isDragging);
    EXPECT_EQ(AppFacade::me()->flyVertKeyValue, 0);
    bool isClicked = false;
    stick->actionClickCross = [&](Vector2) { isClicked = true; };
    stick->ProcessHotArea(JoyStickArea::LeftFull);
    const auto click = Make<PointerEvent>();
    // 0 is the finger that held the stick when the panel closed, so a drag still remembered for it
    // would get in the way of this click.
    click->pointerId = 0;
    stick->OnPointerClick(*click);
    EXPECT_TRUE(isClicked);  // no drag is thought to go on
}

TEST_ALONE(Controls, KeysUseASkillAlsoAfterAPressOfItWasLost)
{
    // One pass holds the skill with a finger, the other only rests the mouse on it. Losing and
    // regaining focus must end the press without casting, and the key's press and release must
    // then cast exactly once. The exchange sets the counter back for the next pass.
    for (const bool isTouched : {true, false}) {
        isTouched ? Press(2, At(skill)) : InputDriver::MouseMove(At(skill));
        Play(FRAME);
        for (const bool isFocused : {false, true}) Application::SetFocused(isFocused);
        Play(2 * FRAME);
        if (isTouched) Lift(2);
        EXPECT_EQ(std::exchange(uses, 0), 0);
        skill->OnSkillBtnPressed(), skill->OnSkillBtnRelease();  // as the scripts do for its key
        EXPECT_EQ(std::exchange(uses, 0), 1);
    }
}

TEST_ALONE(Controls, StickKeepsItsFingerAndItsCentreWhileOthersAndKeysComeAndGo)
{
    Press(0, At(stick), {0, 100});
    // Finger 3 lands on the same stick, and neither its move nor its lift may disturb finger 0,
    // which came first.
    Press(3, At(stick), {50, 0});
    Lift(3);
    EXPECT_EQ(direction, Vector2::Up);
    Lift(0);
    EXPECT_EQ(direction, Vector2::Zero);

    InputDriver::Key(KeyCode::D, true);
    Play(2 * FRAME);
    // The finger lands 30 to the right of the middle while D steers. Its landing point then counts
    // as the centre: resting there gives zero, and 100 up gives exactly up, where measuring from
    // the middle would give a slant of (30, 100).
    Press(0, At(stick) + Vector2{30, 0});
    InputDriver::Key(KeyCode::D, false);
    Play(1);
    EXPECT_EQ(direction, Vector2::Zero);
    InputDriver::TouchMove(0, {0, 100});
    Play(2 * FRAME);
    EXPECT_EQ(direction, Vector2::Up);
}

TEST_ALONE(Controls, StickHidesMovesAndFeelsTheDeviceShake)
{
    const Ref<Transform> shown = stick->transform().Find("Position");
    const float height = shown->gameObject().rectTransform()->anchoredPosition().y;
    stick->SetHideInNormal(true);
    EXPECT_EQ(shown->localScale(), Vector3::Zero);
    Press(0, At(stick), {0, 50});
    EXPECT_EQ(shown->localScale(), Vector3::One);
    stick->SetJoyStickVisible(true);  // which hides it
    EXPECT_EQ(shown->localScale(), Vector3::Zero);
    Lift(0);
    stick->SetJoyStickVisible(false);
    stick->SetHideInNormal(false);
    EXPECT_EQ(shown->localScale(), Vector3::One);
    stick->RefreshPosition(false, 50, -1);
    EXPECT_EQ(shown->gameObject().rectTransform()->anchoredPosition(), (Vector2{50, height}));

    int shakes = 0;
    stick->actionInputShake = [&] { ++shakes; };
    stick->SetInputShakeActive(true);
    // The acceleration flips between -2 and 2 on each frame, and the whole run must be reported as
    // a single shake.
    for (int frame = 0; frame < 24; ++frame) {
        DeviceInput::acceleration = {frame % 2 ? 2.0f : -2.0f, 0, 0};
        Play(FRAME);
    }
    EXPECT_EQ(shakes, 1);
    stick->SetInputShakeActive(false);
}

TEST_ALONE(Controls, CancelButtonAndTutorialPadStandInForTheirControls)
{
    // Makes something touchable over a control: it shares the layer, parent and position, and the
    // image gives the touch something to hit.
    const auto cover = [](const auto& control) {
        const auto object = GameObject::Create("cover");
        object->layer = control->gameObject().layer;
        object->AddComponent<RectTransform>()->SetParent(control->transform().parent(), false);
        object->transform().SetPosition(control->transform().position());
        object->AddComponent<host::Image>();
        return object;
    };
    SkillSlot::SetCancelType(true, false);
    const auto cancel = cover(skill);
    cancel->AddComponent<SkillCancelButton>();
    cancel->transform().Translate({-2.5f, 0, 0});
    for (const bool isAimed : {true, false}) {
        skill->SetAccurateInfo(isAimed, false);
        Press(2, At(skill));
        Play(0.6);
        EXPECT_EQ(cancel->transform().localScale(), Vector3::One);
        InputDriver::TouchMove(2, InputDriver::CentreOf(*cancel) - At(skill));
        Play(2 * FRAME);
        Lift(2);
        EXPECT_EQ(uses, 0);
        EXPECT_EQ(cancel->transform().localScale(), Vector3::Zero);
    }

    const auto guide = cover(stick);
    guide->AddComponent<GuideJoystick>();
    GuideUtils::instance().BindJoystick(stick->transform(), guide->transform());
    Press(0, InputDriver::CentreOf(*guide), {0, 100});
    EXPECT_EQ(direction, Vector2::Up);
    // Ends the press while the finger is still down. Neither the rest of that touch nor its lift
    // may set the stick moving again.
    GuideUtils::instance().PressUp(stick->transform());  // the step of the tutorial ends under the finger
    Play(0.5);
    EXPECT_EQ(direction, Vector2::Zero);
    Lift(0);
    EXPECT_EQ(direction, Vector2::Zero);
}

TEST_ALONE(Controls, AimShowsAfterItsDelayAroundTheSkillOrTheFinger)
{
    std::string told;
    skill->actionAccurateSkillShow = [&](bool isShown) { told += isShown ? "shown " : "hidden "; };
    const Transform& range = *skill->transform().Find("Slot/Range");
    const Vector3 home = range.position();
    // The first value is the delay before the aim shows: the three frames that Press plays stay
    // below 0.2 seconds, and the wait that follows passes it.
    SkillSlot::SetAccurateSkillConfig(0.2f, 1, 1, 1);
    for (const bool atFinger : {false, true}) {
        SkillSlot::SetAccurateInitPosOnPressType(atFinger);
        Press(2, At(skill) + Vector2{20, 0});
        EXPECT_EQ(told, "");
        Play(0.2);
        EXPECT_EQ(std::exchange(told, {}), "shown ");
        EXPECT_EQ(range.position().x > home.x + 0.01f, atFinger);
        Lift(2);
        EXPECT_EQ(std::exchange(told, {}), "hidden ");
    }
    EXPECT_EQ(uses, 2);
}

TEST_ALONE(Controls, StickFollowsKeysSprintsAndPassesPressesOn)
{
    Vector2 byKeys;
    int boosts = 0;
    stick->actionKeyNavigateChange = [&](float x, float y) { byKeys = {x, y}; };
    stick->actionStartBoost = [&] { ++boosts; };
    stick->StartCheckSprint(0.9f);
    InputDriver::Key(KeyCode::D, true);
    Play(0.6);
    EXPECT_EQ(byKeys, Vector2::Right);
    EXPECT_EQ(direction, Vector2::Right);
    EXPECT_EQ(boosts, 1);
    EXPECT_EQ(Lua<int>("notedCalls['dz.cmd.keyboardDown'].key"), static_cast<int>(KeyCode::D));
    for (const bool areOn : {false, true}) {  // the player begins to type, and ends it
        // D stays down all through this, so switching the keys on again has to resume the movement
        // without a new press.
        AppFacade::inputManager->RestHotKeys(stick, !areOn);
        Play(1);
        EXPECT_EQ(direction, areOn ? Vector2::Right : Vector2::Zero);
    }
    InputDriver::Key(KeyCode::D, false);
    Play(1);
    EXPECT_EQ(direction, Vector2::Zero);

    // The stick lies over the skill and passes the press down to it. A move of 20 leaves the
    // finger with the skill; 60 more, 80 in all, makes the stick take it over and the skill let
    // go. After a hold of a second the same 80 changes nothing.
    stick->enableRaycastFilter = true;
    skill->transform().SetPosition(stick->transform().position());
    stick->transform().SetAsLastSibling();
    Press(0, At(stick), {20, 0});
    EXPECT_TRUE(skill->isPressing());
    EXPECT_EQ(direction, Vector2::Zero);
    stick->transform().SetAsLastSibling();
    InputDriver::TouchMove(0, {60, 0});
    Play(2 * FRAME);
    EXPECT_FALSE(skill->isPressing());
    EXPECT_EQ(direction, Vector2::Right);
    Lift(0);
    Play(0.5);
    Press(0, At(stick));
    Play(1);
    InputDriver::TouchMove(0, {80, 0});  // after a long press the finger is the skill's
    Play(2 * FRAME);
    EXPECT_TRUE(skill->isPressing());
    EXPECT_EQ(direction, Vector2::Zero);
    Lift(0);
    Press(0, At(stick) + Vector2{200, 0});
    EXPECT_FALSE(isPadPressed);
    InputDriver::TouchMove(0, {0, 100});
    for (const bool isPressed : {true, false}) {  // by another finger, behind the stick
        isPressed ? Press(1, At(stick)) : Lift(1);
        EXPECT_EQ(skill->isPressing(), isPressed);
        EXPECT_EQ(direction, Vector2::Up);
    }
}

TEST_ALONE(Controls, PadPinchesAndTheWarningFollowsItsEntity)
{
    float zoom = 0;
    int clicks = 0;
    pad->actionZoom = [&](float amount) { zoom += amount; };
    pad->actionClick = [&] { ++clicks; };
    Press(0, {800, 700});
    // The distance between the fingers grows from 200 to 230, and spreading is reported as
    // negative, hence -30. A pinch must not count as a drag as well.
    Press(1, {1000, 700}, {30, 0});
    EXPECT_FLOAT_EQ(zoom, -30);
    EXPECT_EQ(dragged, Vector2::Zero);
    Lift(0);
    EXPECT_FALSE(pad->isInGestureZoom);
    Lift(1);
    EXPECT_EQ(clicks, 0) << "one finger stayed in its place";
    Press(0, {800, 700});
    Lift(0);
    EXPECT_EQ(clicks, 1);
    Press(0, {800, 700});
    pad->SetEnabled(false);
    Lift(0);
    pad->SetEnabled(true);
    EXPECT_FALSE(isPadPressed) << "the scripts hear of the end, also when they have switched it off meanwhile";
    zoom = 0;
    InputDriver::MouseMove({900, 700});
    InputDriver::Scroll(1);
    Play(2 * FRAME);
    EXPECT_EQ(zoom, -2);
    InputDriver::Mouse(1, true);
    Press(0, {900, 700}, {50, 0});
    EXPECT_EQ(std::exchange(dragged, {}), (Vector2{50, 0})) << "with both mouse buttons it turns no faster";
    Lift(0);
    InputDriver::Mouse(1, false);

    const auto guide = GameObject::Create("guide")->AddComponent<TouchPan>();
    Vector2 heard;
    guide->CopyGuideActions(*pad, [&](Vector2 delta) { heard = delta; });
    // The copied action has to reach both the pad's handler and the extra one. dragged was emptied
    // above, so it holds this move alone.
    guide->actionDrag({5, 0});
    EXPECT_EQ(std::pair(dragged, heard), std::pair(Vector2{5, 0}, Vector2{5, 0}));

    const auto warning = GameObject::Create("warning")->AddComponent<SkillWarningItem>();
    warning->Init(AppFacade::me().Get());
    Play(2 * FRAME);
    const Vector3 feet = AppFacade::me()->GetPositionVec3();
    EXPECT_LT(ApartOnScreen(warning->transform().position(), {feet.x, AppFacade::me()->GetLockedCenterHeight(), feet.z}), 2);
    warning->OnPlayAni();
    Play(2 * FRAME);
    EXPECT_EQ(warning->transform().localScale(), Vector3::Zero);
    AppFacade::me()->positionAgent->Translate({1, 0, 0});
    warning->Init(AppFacade::me().Get());
    EXPECT_LT(ApartOnScreen(warning->transform().position(), {feet.x + 1, AppFacade::me()->GetLockedCenterHeight(), feet.z}), 2)
        << "it never shows where it warned last";

    const auto clip = New<AnimationClip>();
    clip->legacy = true;
    // The clip keeps writing 1 to the x scale, which hiding sets to 0, so the two compete and the
    // hiding has to win.
    clip->SetCurve("", "Transform", "localScale.x", AnimationCurve({{0, 1}, {1, 1}}));
    const auto animated = GameObject::Create("warning");
    animated->AddComponent<ClipPlayer>()->defaultClip = clip;
    const auto behind = animated->AddComponent<SkillWarningItem>();
    AppFacade::cameraManager->SetFPS(-1);
    Manager::CameraManager::worldCamera()->transform().SetPositionAndRotation(feet + Vector3{0, 1, 5}, {});
    behind->Init(AppFacade::me().Get());
    EXPECT_EQ(behind->transform().localScale(), Vector3::Zero) << "its entity is behind the camera";
}

TEST_ALONE(Controls, SkillCountsDownAndReportsItsEndAndNewCharges)
{
    int ends = 0;
    skill->actionCDEnd = [&] { ++ends; };
    const Ref<Transform> sweep = skill->transform().Find("Slot/Scale/CD");
    const auto labelWith = [&](double secondsLeft, int charges = 0) {
        // One FRAME is added because the Play that follows uses it up, so the label is read with
        // secondsLeft remaining. The whole cooldown is 3 seconds: 1.2 left fills 1.2 / 3 = 0.4 of
        // the sweep.
        skill->SetSkillNt(Manager::GameManager::GameTime() + secondsLeft + FRAME, 3, charges, charges ? 3 : 0);
        Play(FRAME);
        return std::string(sweep->gameObject().InChildren<Text>()->text());
    };
    EXPECT_EQ(labelWith(0.1), "0.1");
    EXPECT_EQ(labelWith(1.2), "1");
    EXPECT_NEAR(sweep->gameObject().GetComponent<Image>()->fillAmount(), 0.4f, 0.02f);
    InputDriver::Tap(At(skill));
    EXPECT_EQ(uses, 0);

    // A charge that arrives is reported as an end although the next one is still cooling down; the
    // end of that second cooldown makes it 2.
    EXPECT_EQ(labelWith(2, 1), "");
    EXPECT_EQ(ends, 1);
    Play(2.2);
    EXPECT_EQ(ends, 2);

    skill->SetButtonEnable(false);
    InputDriver::Tap(At(skill));
    EXPECT_EQ(uses, 0);
}

TEST_ALONE(Controls, SkillShowsItsBansItsSubSkillAndQuickTimeEvents)
{
    const auto addImage = [this](std::string_view parent, std::string_view name) {
        const auto object = GameObject::Create(name);
        object->AddComponent<RectTransform>()->SetParent(skill->transform().Find(parent).Get(), false);
        return object->AddComponent<host::Image>();
    };
    // SmallIcon comes first because SmallCD is placed below it. Init then runs again so that the
    // slot can find the parts added here.
    addImage("Slot", "SmallIcon");
    const auto bar = addImage("Slot/Scale", "QteImage"), small = addImage("Slot/SmallIcon", "SmallCD");
    skill->Init();
    const auto isMasked = [this] { return skill->transform().Find("Slot/Scale/Mask")->gameObject().activeSelf(); };
    for (const auto ban : {&SkillSlot::SetMpLimit, &SkillSlot::SetEpLimit, &SkillSlot::SetSPLimit, &SkillSlot::SetDressSPLimit,
                           &SkillSlot::SetInExclusion, &SkillSlot::SetInBan}) {
        (skill.Get()->*ban)(true);
        EXPECT_TRUE(isMasked());
        (skill.Get()->*ban)(false);
        EXPECT_FALSE(isMasked());
    }

    // 15 of 30 frames left is 0.5. One logic frame later it is 14 / 30 = 0.47, which the tolerance
    // of 0.04 admits.
    skill->SetSubSkillNf(Core::CoreManager::GetWorldLogicFrame() + 15, 30);
    Play(FRAME);
    EXPECT_NEAR(small->fillAmount(), 0.5f, 0.04f);
    EXPECT_EQ(small->transform().localScale(), Vector3::One);
    skill->SetSubSkillInfo(5);
    Play(FRAME);
    EXPECT_EQ(small->transform().localScale(), Vector3::Zero);

    const double now = Manager::GameManager::GameTime();
    // The skill cools down for 3 seconds, while the event has 1 of its 2 seconds left, so the bar
    // is half full. Until it ends a tap casts; after 1.1 seconds the cooldown is in force again.
    skill->SetSkillNt(now + 3, 3, 0, 0);
    skill->SetQteInfo(true, 2, now + 1);
    EXPECT_NEAR(bar->fillAmount(), 0.5f, 0.01f);
    InputDriver::Tap(At(skill));
    EXPECT_EQ(uses, 1);  // though it cools down
    Play(1.1);
    EXPECT_FALSE(bar->gameObject().activeSelf());
    InputDriver::Tap(At(skill));
    EXPECT_EQ(uses, 1);
    skill->SetSkillInfo(2);
    InputDriver::Tap(At(skill));
    EXPECT_EQ(uses, 2);

    skill->SetIsSubstituting(true);
    EXPECT_TRUE(bar->gameObject().activeSelf());
    skill->SetIsSubstituting(false);
    skill->SetSkillRandomState(true);
    skill->SetSkillNt(now + 9, 3, 0, 0);  // ignored meanwhile
    skill->SetSkillRandomState(false);
    const Ref<Transform> sweep = skill->transform().Find("Slot/Scale/CD");
    skill->SetShowNextCanDo(true);
    const int64_t frame = Core::CoreManager::GetWorldLogicFrame();
    skill->SetSkillNf(frame, 30, 0, 0);
    // 9 of 12 frames left is 0.75 and one frame later 8 / 12 = 0.67, both within 0.1 of 0.7. The
    // skill's own cooldown ends with the current frame, so the sweep shows the shared pause.
    SkillSlot::SetSkillNextCanDoFrame(frame + 9, 12);
    Play(2 * FRAME);
    EXPECT_NEAR(sweep->gameObject().GetComponent<host::Image>()->fillAmount(), 0.7f, 0.1f);
    InputDriver::Tap(At(skill));
    EXPECT_EQ(uses, 3);  // the pause of all skills forbids nothing
}

TEST_ALONE(Controls, HeldSkillIsAimedAtTheGroundUnderTheFinger)
{
    // Turns a place relative to the player into pixels: viewport coordinates run from 0 to 1 and
    // are scaled to 1920 by 1080.
    const auto onScreen = [](Vector3 fromPlayer) {
        const Vector3 place = AppFacade::me()->positionAgent->position() + fromPlayer;
        return Vector2::Scale(Manager::CameraManager::worldCamera()->WorldToViewportPoint(place).XY(), {1920, 1080});
    };
    constexpr int CANCELS_BEYOND_RANGE = 4;
    skill->SetSkillRange(4, CANCELS_BEYOND_RANGE);
    skill->setHoldPress(true);
    InputDriver::TouchDown(2, At(skill));
    Play(FRAME);
    InputDriver::TouchMove(2, onScreen({1, 0, 2}) - At(skill));
    Play(0.6);
    // With a range of 4, the point 1 across and 2 ahead gives 1 / 4 and 2 / 4.
    EXPECT_LT(Vector2::Distance(aim, {0.25f, 0.5f}), 0.02f);
    const auto other = GameObject::Create("other")->AddComponent<SkillSlot>();
    // Pressing and releasing another slot must not clear the flag that belongs to the skill still
    // held.
    other->OnSkillBtnPressed(), other->OnSkillBtnRelease();
    EXPECT_TRUE(AppFacade::me()->isUsingSkill);
    // 8 ahead is twice the range, so the lift cancels the skill. The move is relative, hence the
    // difference of two screen points.
    InputDriver::TouchMove(2, onScreen({0, 0, 8}) - onScreen({1, 0, 2}));
    Play(2 * FRAME);
    Lift(2);
    EXPECT_EQ(uses, 0);
    EXPECT_FALSE(AppFacade::me()->isUsingSkill);
}
