/*
 * Drives UI widgets from Lua chunks, as panels do, and checks what they show after some game time
 * has passed. The fixture loads a few Lua helpers; a test builds its widgets with them, keeps them
 * in Lua globals, lets frames run with Play and then looks at the widgets through C++ handles
 * fetched by Part. Callbacks made by the helper note append to the Lua string heard, which Told
 * reads and empties, so one comparison covers both which calls came and their order. Where a
 * component must find its settings ready, the test hides the object, fills in the fields and shows
 * it afterwards.
 */
#include "core/engine/pooled_copy.h"
#include "host/animation/clip_player.h"
#include "host/animation/tweens/tween_animation.h"
#include "host/device/device_input.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/sprite.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/controls/slider.h"
#include "host/ui/image.h"
#include "host/ui/text/scene_text.h"
#include "host/ui/text/text.h"
#include "support/sounding_game.h"
#include "ui/framework/guide_utils.h"
#include "ui/lists/ui_mission_list.h"
#include "ui/widgets/labels/dynamic_bind_font_texture.h"
#include "ui/widgets/layout/ui_styles.h"
#include "ui/widgets/tweens/ui_offset_animation_tool.h"
#include "ui/widgets/tweens/ui_play_tween.h"

using namespace Draxen;

namespace
{

/// The small widgets, as the scripts of panels use them.
class ScriptedWidgets : public SoundingGame
{
protected:
    // The helpers are Lua globals, so chunks run later can call them. note(word) gives a callback
    // that logs the word and its arguments: note("enter 2") called with 1 adds "enter 2 1; ". It
    // joins them with table.concat, which takes only strings and numbers, so a callback that
    // passes an object raises an error. part puts the new object under parent, or under the root
    // canvas if there is none, and on the canvas's layer; parent can be anything that has a
    // transform.
    void SetUp() override
    {
        SoundingGame::SetUp();
        Run(R"(
            heard = ""
            function note(word) return function(...) heard = heard .. table.concat({word, ...}, " ") .. "; " end end
            function part(class, parent, x, y)
                local object = Host.GameObject.Create(class)
                local canvas = Draxen.AppFacade.uiManager.uiRootCanvas
                object.layer = canvas.gameObject.layer
                object:AddComponent("Host.RectTransform"):SetParent((parent or canvas).transform, false)
                object.transform.localPosition = Vector3(x or 0, y or 0, 0)
                return object:AddComponent(class)
            end
            function named(name, component)
                component.gameObject.name = name
                return component
            end)");
    }

    // The name is evaluated as a Lua expression, so "items[1]" works as well as the name of a
    // global. A variable declared local in an earlier chunk can't be reached.
    template <class T>
    static Ref<T> Part(std::string_view name)
    {
        return Lua<Ref<T>>(name);
    }
    // Reading empties the log, so a check sees only the calls since the last one, and comparing
    // with "" proves that nothing was called in between. Call it once per check: a second call in
    // a row returns nothing.
    static std::string Told()
    {
        const auto heard = Lua<std::string>("heard");
        Run("heard = ''");
        return heard;
    }
};

}

TEST_ALONE(ScriptedWidgets, CountByTheGamesClock)
{
    // ServerTime is in milliseconds and the counts take seconds, hence the division.
    // StartCountDown gets the moment of the end, then the whole length: 90 seconds left of 180 put
    // the bar at 0.5.
    Run(R"(function now() return world.ServerTime() / 1000 end
           clock = part("Host.UI.Image")
           label, bar = named("CDTime", part("Host.UI.Text", clock)), named("Progress", part("Host.UI.Slider", clock))
           count = Draxen.Utility.UIUtil.GetBaseCount(clock.gameObject)
           count:StartCountDown(now() + 90, 180, 1, true))");
    const Ref<Text> label = Part<Text>("label");
    Play(2 * FRAME);
    EXPECT_EQ(label->text(), "01:30");
    EXPECT_NEAR(Part<Slider>("bar")->value(), 0.5f, 0.01f);
    // 3725 is 3600 + 2 * 60 + 5, so 01:02:05. 90061 is a day, an hour, a minute and a second, of
    // which format 2 keeps the two largest units. 7200 is exactly two hours, and no zero part is
    // written after them.
    const std::tuple<int, int, const char*> formats[] = {
        {3725, 3, "01:02:05"}, {30, 0, "30"}, {90061, 2, "1天1小時"}, {7200, 4, "2小時"}};
    for (const auto& [seconds, format, text] : formats) {
        Run(Format("count:StopCountDown() count:StartCountDown(now() + {0}, 100000, {1}, false)", seconds, format));
        Play(2 * FRAME);
        EXPECT_EQ(label->text(), text);
    }
    // The loop ended with 7200 seconds in format 4, and this start comes without a stop. A label
    // that is rewritten only when the number of seconds changes would still read "2小時". Format 1
    // doesn't carry minutes into hours, so two hours are 120:00.
    Run("count:StartCountDown(now() + 7200, 100000, 1, false)");  // as many seconds in another format
    Play(2 * FRAME);
    EXPECT_EQ(label->text(), "120:00");
    Run("count.textFormat = 'free in {0}' count:StopCountDown() count:StartCountDown(now() + 60, 60, 1, false)");
    Play(2 * FRAME);
    EXPECT_EQ(label->text(), "free in 01:00");
    // Here the count is fetched, given its format and started while its object is hidden, and all
    // of that has to last until the object is shown. The object has no children: it is the label
    // itself.
    Run(R"(local hidden = part("Host.UI.Text").gameObject
           hidden:SetActive(false)
           local soon = Draxen.Utility.UIUtil.GetBaseCount(hidden)
           soon.textFormat = 'free in {0}'
           soon:StartCountDown(now() + 60, 60, 1, false)
           hidden:SetActive(true)
           other = hidden:GetComponent("Host.UI.Text"))");
    Play(2 * FRAME);
    EXPECT_EQ(Part<Text>("other")->text(), "free in 01:00");
    // StartCount counts upwards: from 5, after 1.1 seconds, it shows 6. After 3.3 seconds it would
    // be past its end of 8, and the label is emptied.
    Run("count.textFormat = '' count:StopCountDown() count:StartCount(5, 8, 0)");
    Play(1.1);
    EXPECT_EQ(label->text(), "6");
    Play(2.2);
    EXPECT_EQ(label->text(), "");
    Run("count:StartCount(5, 80, 0)");
    Play(2 * FRAME);
    // Stopping freezes the text as it is. The new format isn't applied to it, so the label reads
    // "5" and neither "6" nor "in 5".
    Run("count.textFormat = 'in {0}' count:StopCount()");
    Play(1.1);
    EXPECT_EQ(label->text(), "5");
    // These two write the label at once, with no count running and no frame played. For the same
    // 90061 seconds the first gives days and hours, the second only the largest unit.
    Run("count:RefreshTextFormatWithDayHour(90061)");
    EXPECT_EQ(label->text(), "in 1天1小時");
    Run("count:RefreshTextFormatWithMaxTimeUnit(90061)");
    EXPECT_EQ(label->text(), "in 1天");

    // Note has to come before the countdown starts: the label is expected to go back to the text
    // it had at that moment, "in 1天". With the countdown still running after shelving, it would
    // show a time below one minute instead.
    const Ref<GameObject> clock = Lua<Ref<GameObject>>("clock.gameObject");
    PooledCopy::Note(*clock);
    Run("count:StartCountDown(now() + 60, 60, 1, false)");
    Play(2 * FRAME);
    ASSERT_TRUE(PooledCopy::Shelve(*clock, clock->transform().parent(), true));
    clock->SetActive(true);
    Play(1.1);
    EXPECT_EQ(label->text(), "in 1天") << "its next owner doesn't count";
}

TEST_ALONE(ScriptedWidgets, ItemsCoolDownAndExpire)
{
    // The slot component is added while its object is hidden, so both switches are on and both
    // children are in place when it first becomes active. The global slot is the image at first
    // and the component from then on.
    Run(R"(function now() return world.ServerTime() / 1000 end
           slot = part("Host.UI.Image")
           slot.gameObject:SetActive(false)
           seconds, overdue = named("CDTime", part("Host.UI.Text", slot)), named("OverdueMask", part("Host.UI.Image", slot))
           slot = slot.gameObject:AddComponent("Draxen.GUIs.ItemSlot")
           slot.enableCD, slot.enableExpiryTime = true, true
           slot.gameObject:SetActive(true))");
    const Ref<GameObject> cell = Lua<Ref<GameObject>>("slot.gameObject");
    // Noted before the slot is given an item, so that what the pool brings back is an empty slot.
    PooledCopy::Note(*cell);
    // The slot holds item 7, so the cooldown sent for item 8 has to be ignored. If it weren't, the
    // label would show 9 and not 2.
    Run(R"(slot:InitItemInfo(7)
           slot:UpdateNtAndCD(7, now() + 2, 2)
           slot:UpdateNtAndCD(8, now() + 9, 9)
           slot:UpdateExpiryTime(now() + 1))");
    Play(0.3);
    EXPECT_EQ(Part<Text>("seconds")->text(), "2");
    EXPECT_FALSE(Part<Image>("overdue")->gameObject().activeSelf());
    // 2.8 seconds in all, past the cooldown of 2 and the expiry of 1.
    Play(2.5);
    EXPECT_EQ(Part<Text>("seconds")->text(), "");
    EXPECT_TRUE(Part<Image>("overdue")->gameObject().activeSelf());

    Run("slot:UpdateNtAndCD(7, now() + 9, 9)");
    Play(0.3);
    // The time given lies 10 seconds ahead, but a cooldown of length 0 counts as none and also
    // ends the 9 seconds that were running.
    Run("slot:UpdateNtAndCD(7, now() + 10, 0)");
    Play(0.3);
    EXPECT_EQ(Part<Text>("seconds")->text(), "") << "it can be used at once";

    Run("slot:UpdateExpiryTime(now() + 1)");  // of the next item in this slot
    // No frame is played in between: the new expiry time must take the mask away within the call,
    // or the next item would look expired for a moment.
    EXPECT_FALSE(Part<Image>("overdue")->gameObject().activeSelf());
    Play(1.5);
    EXPECT_TRUE(Part<Image>("overdue")->gameObject().activeSelf());

    // At shelving a cooldown of 20 seconds is running and the mask is on, so neither could have
    // gone by itself in the 0.3 seconds before the check.
    Run("slot:UpdateNtAndCD(7, now() + 20, 20)");
    Play(0.3);
    ASSERT_TRUE(PooledCopy::Shelve(*cell, cell->transform().parent(), true));
    cell->SetActive(true);
    Play(0.3);
    EXPECT_EQ(Part<Text>("seconds")->text(), "") << "its next owner's item is ready";
    EXPECT_FALSE(Part<Image>("overdue")->gameObject().activeSelf());
}

TEST_ALONE(ScriptedWidgets, TweensEndAtTheirTargets)
{
    // tween sets the fields before Play, in whatever order pairs yields them, so no field may
    // depend on another. The duration of 0.2 is the same for all, so half a second is enough for
    // them to end.
    Run(R"(function tween(class, fields)
               local made = part("Host.UI.Image").gameObject:AddComponent("Host.UI." .. class)
               for name, value in pairs(fields) do made[name] = value end
               made._duration, made._style = 0.2, 0
               made.onComplete = note(class)
               made:Play()
               return made
           end
           here, there = part("Host.UI.Image", nil, 10, 0), part("Host.UI.Image", nil, 60, 0)
           alpha = tween("AlphaTween", {from = 1, to = 0.5})
           colour = tween("ColorTween", {from = Color(0, 0, 0, 1), to = Color(1, 0, 0, 1)})
           group = tween("CanvasGroupTween", {from = 1, to = 0.25})
           step = tween("MoveTween", {_add = Vector3(5, 0, 0)})
           place = tween("PositionTween", {to = Vector3(7, 8, 0)})
           turn = tween("RotationTween", {to = Vector3(0, 0, 90)})
           scale = tween("ScaleTweenEx", {from = Vector3(1, 1, 1), to = Vector3(2, 1, 1)})
           size = tween("SizeDeltaTween", {to = Vector2(40, 30)})
           way = tween("MovePosition", {target = part("Host.UI.Image").gameObject, from = here.gameObject, to = there.gameObject}))");
    Play(0.5);
    // A call of note writes one semicolon whatever arguments it gets, so this counts the
    // completions without relying on their order. Nine tweens were started.
    EXPECT_EQ(std::ranges::count(Told(), ';'), 9);
    EXPECT_EQ(Part<Component>("alpha")->gameObject().GetComponent<Image>()->color().a, 0.5f);
    EXPECT_EQ(Part<Component>("colour")->gameObject().GetComponent<Image>()->color(), Color::Red);
    EXPECT_EQ(Part<Component>("group")->gameObject().GetComponent<CanvasGroup>()->alpha, 0.25f);
    // _add is an offset from where the object stood, here the origin, while the to of the other
    // tweens is the place or value itself.
    EXPECT_EQ(Lua<Vector3>("step.transform.localPosition"), Vector3(5, 0, 0));
    EXPECT_EQ(Lua<Vector3>("place.transform.localPosition"), Vector3(7, 8, 0));
    // Angles read back from a stored rotation are recalculated, so they only come close to 90.
    EXPECT_NEAR(Lua<Vector3>("turn.transform.localEulerAngles").z, 90, 1e-2);
    EXPECT_EQ(Lua<Vector3>("scale.transform.localScale"), Vector3(2, 1, 1));
    EXPECT_EQ(Part<Component>("size")->gameObject().rectTransform()->sizeDelta(), Vector2(40, 30));
    // This tween moves a third object between two others, so world positions are compared and
    // neither from nor to is a vector.
    EXPECT_EQ(Lua<Vector3>("way.target.transform.position"), Lua<Vector3>("there.transform.position"));
    // After Reverse the same tween leads back to its from object. PauseTween on a step that has
    // already ended takes the object back to where it began, from 5 to 0.
    Run("way:Reverse() way:Play() step:PauseTween()");
    Play(0.5);
    EXPECT_EQ(Lua<Vector3>("way.target.transform.position"), Lua<Vector3>("here.transform.position"));
    EXPECT_EQ(Lua<Vector3>("step.transform.localPosition"), Vector3());
}

TEST_ALONE(ScriptedWidgets, PlayersRunTheAnimationsOfTheirTemplates)
{
    // autoPlay is off, so nothing moves until a player starts it. Halfway x lies between 0 and 10,
    // which lets the checks tell a running animation from one that hasn't begun or has ended.
    const auto animated = [](std::string_view name) {
        const Ref<GameObject> object = GameObject::Create(name);
        const auto animation = object->AddComponent<TweenAnimation>();
        animation->end = {10, 0, 0, 0};
        animation->duration = 0.2f;
        animation->autoPlay = false;
        return object;
    };
    const auto backwards = animated("backwards")->AddComponent<UIPlayTween>();
    // Playing backwards from rest starts at the end of the animation: x is above 0 at first and
    // arrives at 0, although the object stood at 0 before.
    backwards->PlayDirection(false);
    Play(0.1);
    EXPECT_GT(backwards->transform().localPosition().x, 0);
    Play(0.3);
    EXPECT_EQ(backwards->transform().localPosition().x, 0);

    const Ref<GameObject> first = animated("first"), second = animated("second");
    // The follow-up is found by two things together: the target object and an id, which must equal
    // the playTweenId of a player on that object.
    second->AddComponent<UIPlayTween>()->playTweenId = "next";
    first->SetActive(false);
    const auto player = first->AddComponent<UIPlayTween>();
    player->isPlayNextTween = player->isPlaySound = true;
    player->nextPlayTweenTarget = second;
    player->nextPlayTweenId = "next";
    first->SetActive(true);
    // Two calls before the first frame must make one run, so "finished" is expected once. The
    // follow-up waits for that run: second is still at 0 while first is moving.
    Run(R"(player = Host.GameObject.Find("first"):GetComponent("UIPlayTween")
           player.actionAllFinished = note("finished")
           player:Play() player:Play())");  // both wait for the first frame
    Play(0.1);
    EXPECT_TRUE(Lua<bool>("player:IsPlaying()"));
    EXPECT_EQ(second->transform().localPosition().x, 0);
    Play(0.2);
    EXPECT_EQ(Told(), "finished; ");
    EXPECT_EQ(first->transform().localPosition().x, 10);
    Play(0.3);
    EXPECT_EQ(second->transform().localPosition().x, 10);
    // This heard is the C++ record of the sound played, not the Lua string that Told reads. An
    // onset below 0 means silence, as the test of the button's sound expects.
    EXPECT_GT(heard.Onset(0), 0);

    player->PlayDirection(false);
    Play(0.4);
    EXPECT_EQ(first->transform().localPosition().x, 0);

    // The steering component takes over the animation already on the object, which stands at its
    // end after the run before. Rewind and Complete act within the call, so no frame is played
    // before these checks.
    Run(R"(steered = Host.GameObject.Find("second"):AddComponent("Host.UI.UIDOTween") steered:Rewind())");
    EXPECT_EQ(second->transform().localPosition().x, 0);
    Run("steered:PlayForward() steered:Complete()");
    EXPECT_EQ(second->transform().localPosition().x, 10);
    Run("steered:PlayBackwards()");
    // 0.1 of 0.2 seconds is half the way, so a pause here leaves x strictly between the ends. The
    // later wait of 0.3 seconds would be enough to finish if the pause didn't hold.
    Play(0.1);
    Run("steered:TogglePause()");
    const float stopped = second->transform().localPosition().x;
    Play(0.3);
    EXPECT_TRUE(stopped > 0 && stopped < 10);
    EXPECT_EQ(second->transform().localPosition().x, stopped);
    Run("steered:Restart()");
    Play(0.1);
    Run("steered:Pause()");
    Play(0.3);
    EXPECT_LT(second->transform().localPosition().x, 10);
    Run("steered:Play()");
    Play(0.3);
    EXPECT_EQ(second->transform().localPosition().x, 10);
    // Once killed, the animation no longer obeys: Rewind leaves x at 10, where it went to 0
    // before.
    Run("steered:Kill() steered:Rewind()");
    EXPECT_EQ(second->transform().localPosition().x, 10);
}

TEST_ALONE(ScriptedWidgets, APlayerFinishesWithoutTheAnimationsThatWereDestroyed)
{
    const auto panel = GameObject::Create("panel");
    panel->SetActive(false);
    std::vector<Ref<TweenAnimation>> rows;
    // The three lengths give one row that is done, one still moving and one that would hold up the
    // player for 9 seconds, all at the time of the first check.
    for (const float seconds : {0.1f, 0.2f, 9.0f}) {
        const auto row = GameObject::Create("row");
        row->transform().SetParent(&panel->transform());
        rows.push_back(row->AddComponent<TweenAnimation>());
        rows.back()->duration = seconds;
        rows.back()->autoPlay = false;
    }
    const auto player = panel->AddComponent<UIPlayTween>();
    player->includeChildren = true;
    int finished = 0;
    player->actionAllFinished = [&] { ++finished; };
    panel->SetActive(true);
    player->Play();
    Play(0.15);
    // A finished row that is destroyed mustn't be counted a second time, or the player would
    // report the end while other rows are still moving.
    DestroyNow(&rows[0]->gameObject());  // this one has finished
    Play(FRAME);
    EXPECT_EQ(finished, 0);
    Play(0.3);
    EXPECT_EQ(finished, 0);
    // By now the second row has ended too and only the 9 second row is awaited. Once it is gone,
    // nothing is left to wait for and the end is reported.
    DestroyNow(&rows[2]->gameObject());
    Play(0.1);
    EXPECT_EQ(finished, 1);
    // The only row left is hidden, so there is nothing to play, and the callback stays silent
    // instead of reporting an empty run.
    rows[1]->gameObject().SetActive(false);
    player->Play();
    Play(0.1);
    EXPECT_EQ(finished, 1) << "none was shown";

    rows[1]->gameObject().SetActive(true);
    // The second Play comes 0.1 seconds into a delay of 0.2, so the animation is turned round
    // before it moves. A full run would take 0.4 seconds; the callback is expected within 0.2 and
    // once for both calls.
    rows[1]->delay = 0.2f;
    player->playDirection = UIPlayTween::Direction::Toggle;
    player->Play();
    Play(0.1);
    player->Play();
    Play(0.1);
    EXPECT_EQ(finished, 2) << "turned round before it had begun";
}

TEST_ALONE(ScriptedWidgets, TouchesOpenADrawerAndShutIt)
{
    Run("button, drawer = part('Host.UI.Image'), part('Host.UI.Image', nil, 0, 300) part('Host.UI.Image', drawer)");
    GameObject &button = Part<Component>("button")->gameObject(), &drawer = Part<Component>("drawer")->gameObject();
    GameObject& handle = drawer.transform().Child(0)->gameObject();
    // Both animations sit on the same object, and only the player's tweenId picks the one to run.
    // The end repeats the drawer's own y of 300, so only x moves.
    for (const char* id : {"slide", "other"}) {
        const auto animation = drawer.AddComponent<TweenAnimation>();
        animation->id = id;
        animation->end = {10, 300, 0, 0};
        animation->duration = 0.2f;
        animation->autoPlay = false;
    }
    // All three are hidden on their own account. Activating the button must be enough for its
    // player to show the drawer and also the handle, which showing the parent alone wouldn't do.
    drawer.SetActive(false), handle.SetActive(false), button.SetActive(false);
    const auto onButton = [&](UIPlayTween::Trigger trigger) {
        const auto player = button.AddComponent<UIPlayTween>();
        player->tweenTarget = &drawer;
        player->tweenId = "slide";
        player->trigger = trigger;
        return player;
    };
    const auto byClick = onButton(UIPlayTween::Trigger::Click);
    byClick->playDirection = UIPlayTween::Direction::Toggle;
    byClick->actionAllFinished = [] { Run("heard = heard .. 'moved; '"); };
    button.SetActive(true);
    EXPECT_TRUE(handle.activeInHierarchy());
    // Toggle turns round at each tap, so x goes to 10, back to 0 and to 10 again, with one report
    // for each run.
    for (const float end : {10.0f, 0.0f, 10.0f}) {
        InputDriver::Tap(button);
        Play(0.4);
        EXPECT_EQ(drawer.transform().localPosition().x, end);
        EXPECT_EQ(Told(), "moved; ");
    }
    byClick->Reset();
    EXPECT_EQ(drawer.transform().localPosition().x, 0);

    // A press and a release would also make a click, so the toggling player has to go before the
    // other two are tested. The button is hidden while they are set up, so they become active with
    // their triggers already chosen.
    DestroyNow(byClick.Get());
    button.SetActive(false);
    onButton(UIPlayTween::Trigger::Press);
    onButton(UIPlayTween::Trigger::Release)->disableWhenFinished = UIPlayTween::DisableCondition::DisableTarget;
    button.SetActive(true);
    InputDriver::TouchDown(0, InputDriver::CentreOf(button));
    Play(0.4);
    EXPECT_EQ(drawer.transform().localPosition().x, 10);
    EXPECT_TRUE(drawer.activeSelf());
    // Releasing plays the same animation anew, so x drops below 10 first. The drawer is hidden
    // only when that run ends; the run on press leaves it shown.
    InputDriver::TouchUp(0);
    Play(0.1);
    EXPECT_LT(drawer.transform().localPosition().x, 10);
    Play(0.3);
    EXPECT_FALSE(drawer.activeSelf());
}

TEST_ALONE(ScriptedWidgets, ButtonsSoundOnceTheyCanBePressed)
{
    Run(R"(button = part("Host.UI.Image").gameObject:AddComponent("Host.UI.UIButton")
           sound = button.gameObject:AddComponent("UIFmodEmitter")
           button:SetState(false))");
    const GameObject& button = Part<Component>("button")->gameObject();
    Play(FRAME);
    Listen();
    InputDriver::Tap(button);
    Play(0.5);
    EXPECT_LT(heard.Onset(0), 0);
    Run("button:SetState(true)");
    InputDriver::Tap(button);
    Play(0.5);
    EXPECT_GT(heard.Onset(0), 0);
    // The emitter is told to play after its object was hidden, and the music still starts.
    // Destroying the object is what ends it.
    Run("sound.Event = 'event:/Music/bgm_shore' button.gameObject:SetActive(false) sound:Play()");
    Play(1);
    EXPECT_EQ(InstancesOf("event:/Music/bgm_shore"), 1);
    Run("button.gameObject:Destroy()");
    Play(5);
    EXPECT_EQ(InstancesOf("event:/Music/bgm_shore"), 0);
}

TEST_ALONE(ScriptedWidgets, RowsComeInOneAfterTheOther)
{
    Run(R"(list = part("Host.UI.Image")
           items = {}
           for i = 1, 4 do
               items[i] = part("Host.UI.Image", list)
               part("Host.UI.Image", items[i])
           end
           rows = part("Host.UI.Image").gameObject
           rows:SetActive(false)
           rows = rows:AddComponent("Draxen.UiOffsetAnimation.UiOffsetAnimationTool"))");
    // The tool is still hidden here, so its list and timings are set before it becomes active.
    const auto rows = Part<UiOffsetAnimation::UiOffsetAnimationTool>("rows");
    rows->cacheTransform = Part<Component>("list")->gameObject().rectTransform();
    rows->rowCount = 2;
    rows->startOffsetData.duration = 0.4f;
    rows->startOffsetData.interval = 0.2f;
    rows->startOffsetData.alpha = AnimationCurve::Linear(0, 0, 1, 1);
    Run("rows.gameObject:SetActive(true) rows:OnlyPlayStartAnimation()");
    // With two items to a row, items 1 and 2 move together and 3 and 4 follow 0.2 seconds later.
    // At 0.3 the first row is at 0.3 / 0.4 = 0.75 and the second at 0.1 / 0.4 = 0.25, hence the
    // difference of 0.5.
    Play(0.3);
    // The items were made without a CanvasGroup, so this works only after the tool has started and
    // put one on them.
    const auto alphaOf = [](int item) {
        return Part<Component>(Format("items[{0}]", item))->gameObject().GetComponent<CanvasGroup>()->alpha;
    };
    EXPECT_LT(alphaOf(1), 1);
    EXPECT_EQ(alphaOf(1), alphaOf(2));
    EXPECT_NEAR(alphaOf(1) - alphaOf(3), 0.5f, 1e-3);
    Play(1);
    EXPECT_EQ(alphaOf(4), 1);
    rows->endOffsetData = rows->startOffsetData;
    rows->endOffsetData.alpha = AnimationCurve::Linear(0, 1, 1, 0);
    Run("rows:OnlyPlayStartAnimation()");
    Play(0.1);
    // The end phase breaks into the start phase and runs in the same order of rows, so after 0.3
    // seconds the first row is the fainter one.
    Run("rows:OnlyPlayEndAnimation()");
    Play(0.3);
    EXPECT_LT(alphaOf(1), alphaOf(3));
    // The second row is still on its way out at this moment. Hiding the tool takes it straight to
    // the last value of the curve, 0.
    Run("rows.gameObject:SetActive(false)");
    EXPECT_EQ(alphaOf(4), 0);
}

TEST_ALONE(ScriptedWidgets, RowsLookAsBeforeWhenTheirListIsShownAgain)
{
    Run(R"(list, shelf, rows = part("Host.UI.Image"), part("Host.UI.Image"), part("Host.UI.Image"))");
    const auto rows = Part<Component>("rows")->gameObject().AddComponent<UiOffsetAnimation::UiOffsetAnimationTool>();
    rows->cacheTransform = Part<Component>("list")->gameObject().rectTransform();
    std::vector<Ref<CanvasGroup>> items;
    std::vector<Ref<ClipPlayer>> badges;
    // The second row differs on purpose: half transparent and with its badge stopped. A tool that
    // simply set every row to 1 and switched every badge on would show up in the comparison.
    for (const float alpha : {1.0f, 0.5f, 1.0f}) {
        Run("item = part('Host.UI.Image', list) badge = part('Host.UI.Image', item)");
        items.push_back(Part<Component>("item")->gameObject().AddComponent<CanvasGroup>());
        items.back()->alpha = alpha;
        badges.push_back(Part<Component>("badge")->gameObject().AddComponent<ClipPlayer>());
    }
    badges[1]->SetEnabled(false);
    const auto look = [&] {
        std::string told;
        for (size_t i = 0; i < items.size(); ++i)
            told += Format("{0:F1} {1}; ", items[i]->alpha, badges[i]->enabled() ? "plays" : "stands");
        return told;
    };
    // Stands for a row that is handed to another owner while the tool may still be working on it.
    const auto takeOut = [&](size_t item) { items[item]->transform().SetParent(&Part<Component>("shelf")->transform(), false); };
    rows->StartPlay();
    Play(0.1);
    rows->gameObject().SetActive(false);
    EXPECT_EQ(look(), "1.0 plays; 0.5 stands; 1.0 plays; ");  // no phase would show them again

    rows->startOffsetData.duration = rows->endOffsetData.duration = 0.5f;
    rows->startOffsetData.alpha = AnimationCurve::Linear(0, 0, 1, 1);
    rows->endOffsetData.alpha = AnimationCurve::Linear(0, 1, 1, 0);
    rows->startOffsetData.isEnabled = true;
    rows->gameObject().SetActive(true);
    Play(0.1);
    takeOut(2);
    rows->gameObject().SetActive(false);
    // Rows still in the list stay at 0, ready to come in when it is shown again. The third has
    // left and gets its own look back, since no later phase would reach it.
    EXPECT_EQ(look(), "0.0 plays; 0.0 stands; 1.0 plays; ");
    // These changes are made by others while the list is hidden, and they must outlast the next
    // showing: the stopped badge isn't started again, and the row on the shelf keeps 0.3.
    badges[0]->SetEnabled(false);
    items[2]->alpha = 0.3f;
    rows->gameObject().SetActive(true);
    Play(0.6);
    EXPECT_EQ(look(), "1.0 stands; 1.0 stands; 0.3 plays; ");

    rows->OnlyPlayStartAnimation();
    Play(0.1);
    rows->OnlyPlayEndAnimation();
    Play(0.2);
    // Taken out during the end phase, the first row becomes fully visible again, while the second,
    // still in the list, goes on to 0.
    takeOut(0);
    Play(1);
    EXPECT_EQ(look(), "1.0 stands; 0.0 stands; 0.3 plays; ");

    rows->gameObject().SetActive(false);
    // The end phase had already brought this row to 0 before it left. The start asked for while
    // the tool is hidden must give the row back its look, although it isn't in the list any more.
    takeOut(1);
    rows->OnlyPlayStartAnimation();
    rows->gameObject().SetActive(true);
    EXPECT_EQ(look(), "1.0 stands; 1.0 stands; 0.3 plays; ");

    items[1]->transform().SetParent(rows->cacheTransform.Get(), false);
    rows->OnlyPlayStartAnimation();
    Play(1);
    // The row leaves after its phase has ended, so the tool owes it nothing. Restoring it on the
    // next start would overwrite the 0 set by its new owner.
    takeOut(1);
    items[1]->alpha = 0;
    rows->OnlyPlayStartAnimation();
    EXPECT_EQ(look(), "1.0 stands; 0.0 stands; 0.3 plays; ") << "whoever has it now hides it";

    items[1]->transform().SetParent(rows->cacheTransform.Get(), false);
    rows->OnlyPlayStartAnimation();
    Play(0.1);
    // The opposite case: the row leaves 0.1 seconds into a phase of 0.5, still faint because of
    // the tool, so the next start has to bring it back to 1.
    takeOut(1);
    rows->OnlyPlayStartAnimation();
    Play(1);
    EXPECT_EQ(look(), "1.0 stands; 1.0 stands; 0.3 plays; ") << "it left while it came in";
}

TEST_ALONE(ScriptedWidgets, AMessageFadesInLineByLine)
{
    Run(R"(lines = {part("Host.UI.Text"), part("Host.UI.Text"), part("Host.UI.Text")}
           centre = part("Host.UI.Image").gameObject:AddComponent("Draxen.GUIs.ScreenCenterText")
           centre.textLines = lines
           centre:SetFadeInText("a\nbc", 0.1, 0.5))");
    // Rounded to one digit, so that a frame more or less doesn't matter. The lines are counted
    // from 1, as in Lua.
    const auto alphas = [] {
        std::string shown;
        for (const int line : {1, 2, 3}) shown += Format("{0:F1} ", Part<Text>(Format("lines[{0}]", line))->color().a);
        return shown;
    };
    // 0.25 of the 0.5 seconds that a line takes gives an alpha of 0.5. The second line is half
    // visible only 0.6 seconds later, so it begins after the first is complete. The third has no
    // text and keeps its alpha of 1.
    Play(0.25);
    EXPECT_EQ(alphas(), "0.5 0.0 1.0 ");
    Play(0.6);
    EXPECT_EQ(alphas(), "1.0 0.5 1.0 ");
    // 1.45 seconds have passed, just more than the 1.4 that CalcDuration gives below, and the
    // component has switched itself off.
    Play(0.6);
    EXPECT_EQ(alphas(), "1.0 1.0 1.0 ");
    EXPECT_FALSE(Part<Component>("centre")->enabled());
    EXPECT_NEAR(Lua<double>("centre:CalcDuration({'a', 'bc', ''}, 0.1, 0.5)"), 1.4, 1e-5);
}

TEST_ALONE(ScriptedWidgets, SkillsAndItemsAreDraggedOutOfTheirLists)
{
    Run(R"(view = part("Host.UI.ScrollView")
           view.content = part("Host.UI.Image", view).transform
           skill, icon = part("Host.UI.Image", view.content), part("Host.UI.Image", nil, 0, 300)
           icon.raycastTarget = false
           icon.gameObject:SetActive(false)
           skill = skill.gameObject:AddComponent("Host.UI.SkillSystemDragItem")
           view.gameObject:SetActive(false)  -- its page is shown later
           skill:SetDragTarget(icon.transform, {id = 7},
               function(param) heard = heard .. "begin " .. param.id .. "; " end,
               function(place, param) heard = heard .. "end " .. param.id .. "; " end)
           view.gameObject:SetActive(true))");
    const Vector2 from = InputDriver::CentreOf(Part<Component>("skill")->gameObject());
    // A drag along the list belongs to the scroll view, so the skill must not report a begin.
    InputDriver::Drag(from, {0, 100});
    EXPECT_EQ(Told(), "");
    // That drag has moved the content. Without putting it back, the point from would no longer lie
    // on the skill.
    Run("view:StopMovement() view.content.localPosition = Vector3(0, 0, 0)");
    InputDriver::Drag(from, {100, 0});
    EXPECT_EQ(Told(), "begin 7; end 7; ");
    EXPECT_FALSE(Part<Image>("icon")->gameObject().activeSelf());
    InputDriver::TouchDown(0, from), Play(FRAME);
    InputDriver::TouchMove(0, {100, 0}), Play(FRAME);
    // Hidden in the middle of a drag, the skill gives only its begin. The icon has to vanish all
    // the same, or it would be left on the screen.
    Part<Component>("skill")->gameObject().SetActive(false);
    InputDriver::TouchUp(0), Play(FRAME);
    EXPECT_EQ(Told(), "begin 7; ") << "a hidden skill isn't dropped";
    EXPECT_FALSE(Part<Image>("icon")->gameObject().activeSelf());

    Run(R"(surface = part("Host.UI.Image").gameObject:AddComponent("Host.UI.DragDropSurface")
           surface.gameObject:GetComponent("Host.UI.Image").raycastTarget = false
           surface.onDragDropSwap = note("swap")
           items = {}
           for slot = 1, 2 do
               local holder = part("Host.UI.Image", nil, 300 * slot, -300).gameObject
               local container, item = holder:AddComponent("Host.UI.DragDropContainer"), holder:AddComponent("Host.UI.DragDropItem")
               container.markId = slot
               container.onDragDropItemEnter, container.onDragDropItemLeave = note("enter " .. slot), note("leave " .. slot)
               item:Init(container, part("Host.UI.Image", nil, 0, 400).gameObject, nil)
               surface:Register(item)
               item:SetNeedHorizontalAngle(true, 30)
               item:SetDragHideTraget(true)
               items[slot] = item
           end)");
    const Vector2 first = InputDriver::CentreOf(Part<Component>("items[1]")->gameObject());
    const Vector2 second = InputDriver::CentreOf(Part<Component>("items[2]")->gameObject());
    InputDriver::Drag(first, {0, 80});  // not its direction
    EXPECT_EQ(Told(), "");
    // The containers' callbacks get the id of the dragged item's container: "enter 2 1" is
    // container 2 entered by item 1. The swap names the source first, then the place of the drop.
    InputDriver::Drag(first, second - first);
    EXPECT_EQ(Told(), "enter 2 1; swap 1 2; ");
    // With nil for the container the item keeps the one it had, since it is still reported as 1.
    // The first drop told no leave for container 2, so the next drag opens with it.
    Run("items[1]:Init(nil, items[1].gameObject, nil)");  // to be hidden itself
    InputDriver::Drag(first, second - first);
    EXPECT_EQ(Told(), "leave 2 1; enter 2 1; swap 1 2; ");
    Run("items[1]:SetCanDrag(false)");
    InputDriver::Drag(first, second - first);
    EXPECT_EQ(Told(), "");

    // The shelf gets the drags that the item refuses. Asking for a vertical direction replaces the
    // horizontal one set before: now the drag upwards lifts the item and the one sideways moves
    // the shelf.
    Run(R"(shelf = part("Host.UI.ScrollView")
           shelf.content, shelf.inertia = part("Host.UI.Image", shelf).transform, false
           shelf.movementType = 0
           items[2].onBeginDrag = note("lifted")
           items[2]:SetThirdDrag(nil, shelf)
           items[2]:SetNeedVerticalAngle(true, 30))");
    InputDriver::Drag(second, {0, 80});
    // The item begins above its own container, so it enters and leaves that one, and a drop
    // elsewhere swaps nothing.
    EXPECT_EQ(Told(), "lifted; enter 2 2; leave 2 2; ");
    EXPECT_EQ(Lua<Vector3>("shelf.content.localPosition"), Vector3());
    InputDriver::Drag(second, {80, 0});
    EXPECT_EQ(Told(), "");
    EXPECT_GT(Lua<Vector3>("shelf.content.localPosition").x, 20);
}

TEST_ALONE(ScriptedWidgets, TheMissionListScrollsToTheSelectedOne)
{
    Run(R"(view = part("Host.UI.ScrollView")
           list = part("Host.UI.UIMissionList", view)
           view.content, list.transform.sizeDelta = list.transform, Vector2(100, 500)
           list.transform.anchorMin, list.transform.anchorMax = Vector2(0, 1), Vector2(0, 1)
           list.transform.pivot, list.transform.anchoredPosition = Vector2(0, 1), Vector2(0, 0)
           list.missionPrefab = part("Host.UI.UITab").gameObject
           named("Text", part("Host.UI.Text", list.missionPrefab))
           rows = {}
           for i = 1, 4 do
               rows[i] = list:AddMissionItem("mission " .. i)
               rows[i].transform.anchorMin, rows[i].transform.anchorMax = Vector2(0, 1), Vector2(0, 1)
               rows[i].transform.pivot = Vector2(0, 1)
               rows[i].transform.anchoredPosition = Vector2(0, -150 * (i - 1))
           end)");
    Part<GUIs::UIMissionList>("list")->scroll = Part<ScrollView>("view");
    EXPECT_EQ(Lua<std::string>("rows[3].transform:Find('Text').gameObject:GetComponent('Host.UI.Text').text"), "mission 3");
    // Row 2 lies 150 below the top, so the list moves up by 150. Row 4 lies at 450, but a list of
    // 500 in a view of 100 can move by 400 at most.
    for (const auto& [row, place] : {std::pair{2, 150}, {4, 400}}) {
        Run(Format("rows[{0}]:Set(true) list:ScrollToSeletced()", row));
        Play(2 * FRAME);
        EXPECT_EQ(Lua<float>("list.transform.anchoredPosition.y"), place);
    }
    // Selecting the fourth row has switched the second one off.
    EXPECT_FALSE(Lua<bool>("rows[2].isOn"));
}

TEST_ALONE(ScriptedWidgets, ScriptsFindWhatLiesBehindAButton)
{
    // Both images lie at the same place, and the later one is in front. The search runs inside the
    // click, because it needs the event data of that touch, and it must pass over the button
    // itself.
    Run(R"(under = part("Host.UI.Image")
           front = part("Host.UI.Image").gameObject:AddComponent("Host.UI.UIRaycastFilterButton")
           front.actionClick = function()
               found = front:FindLevelRaycast(Draxen.AppFacade.uiManager:RaycastAll(front.eventData))
           end)");
    InputDriver::Tap(Part<Component>("front")->gameObject());
    EXPECT_EQ(Part<GameObject>("found").Get(), &Part<Component>("under")->gameObject());
}

TEST_ALONE(ScriptedWidgets, ASignStaysOnTheScreen)
{
    Run(R"(local object = part("Host.UI.Image").gameObject
           object:SetActive(false)
           sign = object:AddComponent("Host.UI.UIScreenRangeAdaption")
           corner = Draxen.AppFacade.uiManager:CanvasPositionToWorldPosition(Vector2(10, 500))
           sign:SetTargetPosition(Vector3(corner.x, corner.y, sign.transform.position.z))
           object:SetActive(true))");
    const GameObject& sign = Part<Component>("sign")->gameObject();
    // The target is 10 from the left edge, which would cut off part of the sign. Its centre is
    // moved in to half its width, while the height of 500 fits and stays.
    EXPECT_NEAR(InputDriver::CentreOf(sign).x, sign.rectTransform()->rect().width / 2, 1);
    EXPECT_NEAR(InputDriver::CentreOf(sign).y, 500, 1);
}

TEST_ALONE(ScriptedWidgets, LongTextsRollThroughTheirBox)
{
    Run(R"(label = part("Host.UI.UIText")
           label.gameObject.transform.sizeDelta = Vector2(50, 40)
           label.text, label.alignment = "much wider than its box", 4
           label.autoRoll = true
           label:EnableAutoRoll())");
    const Ref<Text> label = Part<Text>("label");
    Play(0.3);
    // The part of the text that doesn't fit is shared between both sides: with a width of 130 in a
    // box of 50, the text would roll from -40 to 40.
    const float excess = label->preferredWidth() - 50;
    const Vector4 roll = label->materialForRendering()->GetVector("_RollParams");
    EXPECT_GT(excess, 50);
    EXPECT_EQ(roll.x, 1);
    EXPECT_NEAR(roll.z, -excess / 2, 0.1f);
    EXPECT_NEAR(roll.w, excess / 2, 0.1f);
    EXPECT_EQ(label->materialForRendering()->GetFloat("_Inclined"), 0);
    Run("label.transform.localEulerAngles = Vector3(0, 0, 30)");
    // Turning the label by 30 degrees has to be noticed while it rolls, without enabling the roll
    // again.
    Play(0.3);
    EXPECT_EQ(label->materialForRendering()->GetFloat("_Inclined"), 1);
    Run("label.autoRoll = false label:DisableAutoRoll()");
    EXPECT_EQ(label->material(), Graphic::defaultMaterial());

    const Ref<GameObject> sign = GameObject::Create("sign");
    // The sign gets a copy of the default material. The font's texture is bound to the shared
    // material, and with the default itself it would end up on other graphics too.
    sign->AddComponent<MeshRenderer>()->SetSharedMaterial(New<Material>(*Graphic::defaultMaterial()).Get());
    sign->AddComponent<SceneText>();
    sign->AddComponent<DynamicBindFontTexture>();
    Play(FRAME);
    EXPECT_TRUE(sign->GetComponent<Renderer>()->sharedMaterial()->mainTexture());
}

TEST_ALONE(ScriptedWidgets, StylesChangePicturesAndKeepThemLoaded)
{
    Run(R"(icon, photo = part("Host.UI.Image"), part("Host.UI.RawImage")
           states = icon.gameObject:AddComponent("Draxen.UIStyleController"))");
    const auto states = Part<UIStyleController>("states");
    // A style needs both links: InitConfig tells it its controller, and the entry in styleItemList
    // lets the controller reach it when the state changes.
    const auto add = [&](std::string_view widget) {
        const auto style = Part<Component>(widget)->gameObject().AddComponent<UIStyleImage>();
        style->InitConfig(states.Get());
        states->styleItemList.emplace_back(style.Get());
        return style;
    };
    const auto icon = add("icon"), photo = add("photo");
    icon->configs = {{"minimap_atlas", "player", true}, {"minimap_atlas", "villager", true}};
    photo->configs = icon->configs;
    Play(FRAME);
    Run("states:UpdateTargetState(2)");
    // States count from 1, so state 2 is the second entry, "villager". A RawImage draws a whole
    // texture and can't show a picture out of an atlas, so the photo logs an error once and stays
    // without one.
    EXPECT_EQ(log.Take("RawImage不可防图集中图片"), 1);
    EXPECT_EQ(icon->GetCurPic().As<Sprite>()->name, "villager");
    EXPECT_FALSE(photo->GetCurPic());
    EXPECT_EQ(Lua<int>("states:GetCurState()"), 2);
}

TEST_ALONE(ScriptedWidgets, TheGuidePointsAtButtonsAndClosesTouchAreas)
{
    Run(R"(guide = Draxen.GuideUtils.instance
           target, frame = part("Host.UI.Image"), part("Host.UI.Image")
           target.gameObject.transform.sizeDelta = Vector2(-80, 30)
           guide:SetScale(target.transform, frame.transform)
           area = part("Draxen.HotArea", target)
           guide:ControlHotArea(target.transform, false)
           button = target.gameObject:AddComponent("Host.UI.UIButton")
           button.actionClick = note("click")
           copy = part("Host.UI.Image").gameObject:AddComponent("Host.UI.UIButton")
           copy:CopyActionClick(button)
           copy.actionClick())");
    RectTransform &frame = *Part<Component>("frame")->gameObject().rectTransform(),
                  &target = *Part<Component>("target")->gameObject().rectTransform();
    // With its anchors in one point, the target's width is its sizeDelta, and the frame takes -80
    // without the sign. Stretched over its parent, the same -80 means 80 less than the parent, so
    // the size must come from the rect.
    EXPECT_EQ(frame.sizeDelta(), Vector2(80, 30));
    target.SetAnchorMin({});
    target.SetAnchorMax(Vector2::One);
    GuideUtils::instance().SetScale(target, frame);
    EXPECT_EQ(frame.sizeDelta(), target.rect().size()) << "as wide as its panel, less 80";
    EXPECT_FALSE(Part<Component>("area")->enabled());
    EXPECT_EQ(Told(), "click; ");
    GuideUtils::instance().ExecuteButtonEvent(Part<Component>("button")->transform());
    EXPECT_EQ(Told(), "click; ");

    Run(R"(held = part("Host.UI.Image").gameObject:AddComponent("Host.UI.UIButton")
           held.actionPress, held.actionRelease, held.longPressTime = note("press"), note("release"), 0.2
           held.actionLongPress, held.actionLongPressBrake = note("long"), note("short")
           copy = part("Host.UI.Image", nil, 300, 300).gameObject:AddComponent("Host.UI.UIDragButton")
           copy.onBeginDrag, copy.onEndDrag = note("from"), note("to")
           copy:CopyGuideActions(held, note("next")))");
    const Vector2 centre = InputDriver::CentreOf(Part<Component>("copy")->gameObject());
    // The guide's own step, "next", follows both the release and the short press. Held for 0.3
    // seconds, longer than the 0.2 of a long press, the button gives "long" and no "short", so
    // "next" comes once. The touch never moves, so "from" and "to" stay unheard.
    InputDriver::Tap(centre);
    Play(2 * FRAME);
    EXPECT_EQ(Told(), "press; release; next; short; next; ");
    InputDriver::TouchDown(0, centre);
    Play(0.3);
    InputDriver::TouchUp(0);
    Play(2 * FRAME);
    EXPECT_EQ(Told(), "press; long; release; next; ");

    Run("line = part('Host.MeshRenderer', target)");
    // part gives the renderer no material, and the colour needs one to be written to.
    Part<Renderer>("line")->SetSharedMaterial(Graphic::defaultMaterial().Get());
    Run("Draxen.Utility.UIUtil.SetAdvenntureSkillILineColor(line, Color(1, 0, 0, 1), 40)");
    EXPECT_EQ(Part<Renderer>("line")->material()->GetColor("_TintColor"), Color::Red);
}
