/*
 * Plays a sample game in short stretches and checks what becomes of its message box, a panel with
 * a text field and a mission list, while a last case reads lyrics from a Lua table. Checks that
 * something is gone rely on Ref, which turns false once its object is destroyed. Effects that come
 * with a later frame need a Play call before they are read.
 */
#include "host/device/device_input.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "script/lua_table.h"
#include "support/sample_game.h"
#include "ui/framework/ui_manager.h"
#include "ui/lists/ui_mission_list.h"
#include "ui/text/lyric_roll_item.h"
#include "ui/text/ui_input_field.h"
#include "ui/widgets/message_box_view.h"

using namespace Draxen;

TEST_ALONE(SampleGame, MessageBoxShowsItsOneButtonAndIsAnsweredByATap)
{
    bool answered = false;
    InitScene::MessageBoxProxy::Instance().Show(InitScene::MessageBoxProxy::Context{
        .content = "Go on?", .rightBtnLabel = "Yes", .rightBtnAction = [&] { answered = true; }});
    Play(0.2);
    const auto view = AppFacade::uiManager->uiRootCanvas()->gameObject().InChildren<InitScene::MessageBoxView>();
    ASSERT_TRUE(view);
    EXPECT_FALSE(view->transform().Find("Dialog/Buttons/Left")->gameObject().activeSelf());
    InputDriver::Tap(view->transform().Find("Dialog/Buttons/Right")->gameObject());
    EXPECT_TRUE(answered);
    EXPECT_FALSE(view);

    // Cleared first, or the answer to the former box would let the last check pass. This box has a
    // left button only, and Escape must answer with it.
    answered = false;
    InitScene::MessageBoxProxy::Instance().Show(InitScene::MessageBoxProxy::Context{
        .content = "Stay?", .leftBtnLabel = "Yes", .leftBtnAction = [&] { answered = true; }});
    Play(0.2);
    InputDriver::Key(KeyCode::Escape, true);
    Play(2 * FRAME);
    EXPECT_TRUE(answered);
}

TEST_ALONE(SampleGame, EscapeLeavesATextFieldBeforeItClosesItsPanel)
{
    const Ref<GameObject> panel = Lua<Ref<GameObject>>("dz.global.ui:open(7, 'Curtain')");
    const auto field = GameObject::Create("field")->AddComponent<UIInputField>();
    field->transform().SetParent(&panel->transform(), false);
    field->Select();
    // On the first pass the field has the focus, so Escape takes only that and the panel stays. On
    // the second the focus is gone and Escape closes the panel. The key is released in between, so
    // that the second pass is a new press.
    for (const bool isTyping : {true, false}) {
        EXPECT_EQ(field->isFocused(), isTyping);
        InputDriver::Key(KeyCode::Escape, true);
        Play(2 * FRAME);
        InputDriver::Key(KeyCode::Escape, false);
        Play(2 * FRAME);
        EXPECT_EQ(static_cast<bool>(panel), isTyping);
    }
}

TEST_ALONE(SampleGame, OpeningAMissionGroupClosesTheOther)
{
    const auto list = GameObject::Create("list")->AddComponent<GUIs::UIMissionList>();
    list->missionPrefab = list->subMissionPrefab = &GameObject::Create("mission")->AddComponent<UITab>()->gameObject();
    list->missionDropdownPrefab = &GameObject::Create("group")->AddComponent<UIToggle>()->gameObject();
    GameObject::Create("DropdownArrow")->transform().SetParent(&list->missionDropdownPrefab->transform());
    list->autoSelectFristTab = true;
    const auto a = list->AddMissionDropdownItem("a"), b = list->AddMissionDropdownItem("b");
    const auto inA = list->AddSubmissionItem("in a", *a), inB = list->AddSubmissionItem("in b", *b);
    a->Set(true);
    b->Set(true);
    EXPECT_FALSE(a->isOn());
    EXPECT_FALSE(inA->gameObject().activeSelf());
    EXPECT_EQ(list->seleted, inB);
    EXPECT_FALSE(list->DelSubmissionItem(*a, *inB));
    EXPECT_TRUE(list->DelSubmissionItem(*b, *inB));
    // Added before "in a" is removed, so the group shrinks to one item while "second" keeps its
    // later place. "third" must still come after it, which a place taken from the item count alone
    // wouldn't ensure.
    const auto second = list->AddSubmissionItem("second", *a);
    list->DelSubmissionItem(*a, *inA);
    EXPECT_GT(list->AddSubmissionItem("third", *a)->transform().siblingIndex(), second->transform().siblingIndex());
    list->Clear();
    // Cleared items stay among the children until the frame ends, so the count is right only after
    // it.
    Play(FRAME);
    EXPECT_EQ(list->transform().childCount(), 0);

    const auto former = list->AddMissionDropdownItem("former");
    Ref<UIToggle> next;
    list->AddSubmissionItem("first", *former)->actionClick = [&] {  // the scripts fill the list anew
        list->Clear();
        next = list->AddMissionDropdownItem("next");
        next->Set(true);
    };
    // Opening the group selects "first", whose click clears the list while this call is still
    // running. The group made in that click must stay open.
    former->Set(true);
    EXPECT_TRUE(next->isOn());

    Ref<UITab> mission;
    for (int time = 0; time < 2; ++time) {
        list->Clear();
        mission = list->AddMissionItem("mission");
        list->InitTabs();
        EXPECT_EQ(list->seleted, mission) << "not one of the former, which goes with this frame";
    }
}

TEST_ALONE(SampleGame, LyricsTakeNumbersAndTextsAndMayLackTimes)
{
    // The number 7 joins the text as "7", the text '1' is read as the time 1, and the third
    // syllable, which has no time, gets 0.
    const auto lines =
        LyricLine::ReadAll(*Lua<Held<LuaTable>>("{{endTime = 2.5, lyrics = {'la', 7, 'x'}, lyricsTime = {0.5, '1'}}}"));
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_EQ(lines[0].text, "la7x");
    EXPECT_EQ(lines[0].endTime, 2.5f);
    EXPECT_EQ(lines[0].syllableTimes, (std::vector<float>{0.5f, 1, 0}));
}
