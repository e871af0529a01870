/*
 * Drives small UI widgets one step at a time, with input given either to their handlers directly
 * or through InputDriver, and checks positions, callbacks and meshes. The gesture cases settle a
 * carousel or a pair of cards and read the numbers their callbacks pushed into a list. Other cases
 * reuse one object for a second owner through PooledCopy or Instantiate, where a value applied
 * twice or left over would show. The screen size, the gyroscope and the fabric switch are static
 * state shared by all tests, so a case that needs a certain value sets it first.
 */
#include "core/engine/pooled_copy.h"
#include "host/assets/instantiate.h"
#include "host/device/screen_info.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/ui/controls/slider.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/vertex_stream.h"
#include "support/ui_test.h"
#include "ui/effects/book/page_curl.h"
#include "ui/effects/game_object_gray_state.h"
#include "ui/effects/gestures/enhance_scroll_view.h"
#include "ui/effects/gestures/flip_page.h"
#include "ui/effects/panels/gyro_clamp.h"
#include "ui/effects/panels/ui_drape_fabric.h"
#include "ui/effects/pelto_sorting_object.h"
#include "ui/effects/ui_outline.h"
#include "ui/effects/ui_particle_scale.h"
#include "ui/effects/ui_slider_effect.h"
#include "ui/framework/ui_effect_manager.h"
#include "ui/widgets/ui_button.h"

using namespace Draxen;

namespace
{

class EffectWidgets : public UiTest
{
protected:
    static void Steps(int count)
    {
        while (count-- > 0) Step();
    }
    // Calls the widget's handlers with a made-up event, without hit testing. The movement at
    // release is separate from the drag itself, because it is what tells a flick from a slow drag
    // that was let go. Fifteen steps then let the widget settle.
    template <class T>
    static void Drag(T& widget, float pixels, float lastMove)
    {
        const auto event = Make<PointerEvent>();
        event->delta.x = pixels;
        widget.OnBeginDrag(*event);
        widget.OnDrag(*event);
        event->delta.x = lastMove;
        widget.OnEndDrag(*event);
        Steps(15);
    }
};

TEST_F(EffectWidgets, ACarouselSnapsToTheNearestItemWithinItsLimit)
{
    const auto view = Add<EnhanceScrollView>("view", {800, 200});
    // A drag on a carousel with no items must do nothing; the list of what is heard starts only
    // afterwards.
    Drag(*view, -10, 0);  // without items
    std::vector<Ref<EnhanceItem>> items;
    for (int i = 0; i < 4; ++i)
        items.push_back(
            Add<UIButton>("item", {100, 100}, {}, view->transform().Child(0))->gameObject().AddComponent<EnhanceItem>());
    std::vector<int> heard;
    view->SelectedCallback = [&](int index) { heard.push_back(index); };
    // The selection callback counts from 1, so 0 is free to stand for the limit in the same list.
    view->SelectLimitCallback = [&] { heard.push_back(0); };
    // Counted from 0, so the third item is the last that can be reached; the fourth stays out of
    // reach.
    view->ItemRightThresholed = 2;
    view->RefreshItemList(1);
    Step();
    Drag(*view, -300, 0);
    // Items stand 400 apart here. A drag of -300 is nearer to one whole step than to none, so the
    // second item snaps to the centre and the third rests at 400.
    EXPECT_EQ(items[2]->transform().localPosition().x, 400);
    Drag(*view, -1000, 0);
    // The refresh reports 1 and the short drag 2. The long one runs into the limit, which is heard
    // as 0, and then settles on 3, the last item allowed.
    EXPECT_EQ(heard, (std::vector{1, 2, 0, 3}));
    items[0]->gameObject().GetComponent<UIButton>()->onClick.Raise();
    Steps(15);
    EXPECT_EQ(heard.back(), 1);

    view->RefreshItemList(3);
    // Checked before every step, the first included: a refresh has to place the item at once,
    // whereas a slide to the centre would show other positions on the way.
    for (int frame = 0; frame < 15; ++frame, Step()) EXPECT_EQ(items[2]->transform().localPosition().x, 0) << frame;
    EXPECT_EQ(heard.back(), 3);

    // Gives the carousel a graphic, so that touches at its centre have something to hit.
    view->gameObject().AddComponent<Image>();
    // Both fingers go down on the same carousel, but only the first may move it. Its 400 pixels
    // are one step to the right, so after it lifts the selection goes from 3 to 2, and the -100 of
    // the other finger has no part in it.
    for (const int finger : {0, 1}) {
        InputDriver::TouchDown(finger, InputDriver::CentreOf(view->gameObject())), Step();
        InputDriver::TouchMove(finger, {finger == 0 ? 400.0f : -100.0f, 0}), Step();
    }
    InputDriver::TouchUp(1), Steps(15);
    EXPECT_NEAR(items[2]->centerOffSet, 0.4f, 1e-4f) << "the first finger still holds it";
    InputDriver::TouchUp(0), Steps(15);
    EXPECT_EQ(heard.back(), 2);
    view->SetShowItemsCount(9);  // there are only four
    view->RefreshItemList(1);
    EXPECT_NEAR(items[1]->centerOffSet, 1 / 3.0f, 1e-5f);

    items[0]->gameObject().SetActive(false);
    view->gameObject().SetActive(false);
    view->RefreshItemList(1);
    EXPECT_EQ(items[1]->transform().localPosition().x, 0) << "a hidden carousel also leaves out what is switched off";
}

TEST_F(EffectWidgets, ACarouselFollowsTheOrderThatScriptsGiveItsItems)
{
    const auto view = Add<EnhanceScrollView>("view", {800, 200});
    std::vector<Ref<EnhanceItem>> items;
    const auto add = [&](std::string_view name) {
        items.push_back(Add(name, {100, 100}, {}, view->transform().Child(0))->gameObject().AddComponent<EnhanceItem>());
    };
    for (const char* name : {"A", "B", "C", "D", "E"}) add(name);
    // Refreshes with the given centre, counted from 1, and returns the names of the active items
    // in the order of their index. A result of BE means that B has the lowest index and E the
    // next.
    const auto refreshed = [&](int centre) {
        view->RefreshItemList(centre);
        Steps(2);
        std::vector<Ref<EnhanceItem>> shown;
        view->gameObject().Collect(shown);
        std::ranges::sort(shown, {}, &EnhanceItem::index);
        std::string names;
        for (const Ref<EnhanceItem>& item : shown) names += item->name();
        return names;
    };
    const auto show = [&](std::initializer_list<size_t> which, bool on) {
        for (const size_t i : which) items[i]->gameObject().SetActive(on);
    };
    EXPECT_EQ(refreshed(3), "ABCDE");
    show({0, 2, 3}, false);
    EXPECT_EQ(refreshed(2), "BE");
    // With every item switched off, a refresh still asks for the first one as centre and has to
    // cope with an empty list.
    show({1, 4}, false);
    EXPECT_EQ(refreshed(1), "");
    show({0, 1, 2, 3, 4}, true);
    EXPECT_EQ(refreshed(1), "ABCDE") << "a filter is taken off";
    // Sending each item to the end in turn leaves them in the order of the loop: E goes first and
    // ends up in front, A goes last and stays last.
    for (const size_t i : {4, 3, 2, 1, 0}) items[i]->transform().SetAsLastSibling();
    EXPECT_EQ(refreshed(1), "EDCBA") << "turned round, which is also how they are stacked";

    for (int i = 0; i < 5; ++i) items[static_cast<size_t>(i)]->transform().SetSiblingIndex(i);
    EXPECT_EQ(refreshed(1), "ABCDE") << "and back by their places";

    for (const size_t i : {1, 3, 0, 2, 4}) items[i]->transform().SetAsLastSibling();
    EXPECT_EQ(refreshed(4), "BDACE") << "sorted anew";
    // A is destroyed but keeps its slot in items, so F is number 5 and G number 6. The children
    // are then B, D, C, E, F, G, and moving F to the front gives FBDCEG.
    DestroyNow(&items[0]->gameObject());
    add("F"), add("G");
    items[5]->transform().SetAsFirstSibling();
    EXPECT_EQ(refreshed(1), "FBDCEG") << "new ones stay where they were added";

    Transform* const content = view->transform().Child(0);
    const auto pool = Add("pool");
    // Starts at 1 because slot 0 still refers to the destroyed A.
    for (size_t i = 1; i < items.size(); ++i) items[i]->transform().SetParent(&pool->transform());
    // Numbers 6, 4 and 2 are G, E and C, and the order in which they return to the content is the
    // order expected.
    for (const size_t i : {6, 4, 2}) items[i]->transform().SetParent(content);
    EXPECT_EQ(refreshed(1), "GEC") << "a pool gives back fewer, in its own order";
    DestroyNow(&Add("glow", {}, {}, content)->gameObject());
    EXPECT_EQ(refreshed(1), "GEC") << "what is no card has come and gone";
    DestroyNow(&items[2]->gameObject());
    add("H");
    // H is number 7, so the order asked for is H, E, G: a new item together with two that already
    // had an index.
    for (const size_t i : {7, 4, 6}) items[i]->transform().SetAsLastSibling();
    EXPECT_EQ(refreshed(1), "HEG") << "sorted with a new one, the old ones as they are stacked";
}

TEST_F(EffectWidgets, CardsSwapAfterAFlickAndRecoverFromASlowDrag)
{
    const auto page = Add<FlipPage>("page", {100, 100});
    for (int i = 0; i < 2; ++i) page->content.push_back(&Add("card", {100, 100}, {}, page.Get())->gameObject());
    std::vector<int> heard;
    page->OnContentSelected = [&](int way) { heard.push_back(way); };
    // Lies beyond the two cards on purpose. After one drag that turns nothing and one that turns
    // forward, the index must be back in range at 0, with the first card behind the second in the
    // sibling order.
    page->curIndex = 7;
    Drag(*page, -100, 0);
    InputDriver::Drag(InputDriver::CentreOf(page->gameObject()), {-100, 0}, 4);
    Steps(15);
    EXPECT_EQ(std::pair(page->curIndex, page->content[0]->transform().siblingIndex()), std::pair(0, 1));
    Drag(*page, 100, 5);
    page->FlipContent(true);
    Steps(15);
    // The callback tells the way: 0 for a drag that fell back, 1 for a turn forward, -1 for a turn
    // back. The slow drag gives 0, the one through InputDriver 1, the flick to the right -1 and
    // FlipContent(true) 1.
    EXPECT_EQ(heard, (std::vector{0, 1, -1, 1}));

    page->enableTrunBeforePage = false;
    // Starts a turn and, one step into it, a drag in the direction that has just been forbidden.
    // The cards must still come to rest, with one callback for the whole episode.
    page->FlipContent(true);
    Step();
    Drag(*page, 100, 5);
    Steps(15);
    EXPECT_EQ(heard.size(), 5u) << "a drag that it can't use leaves its cards half-way";

    // Two fingers pull in opposite directions and lift in reverse order. Together they may end in
    // only one callback.
    for (const int finger : {0, 1}) {
        InputDriver::TouchDown(finger, InputDriver::CentreOf(page->gameObject())), Step();
        InputDriver::TouchMove(finger, {finger == 0 ? -30.0f : 30.0f, 0}), Step();
    }
    for (const int finger : {1, 0}) InputDriver::TouchUp(finger), Step();
    Steps(15);
    EXPECT_EQ(heard.size(), 6u) << "also that of a second finger";
}

TEST_F(EffectWidgets, WhatIsHiddenInMidDragComesToRest)
{
    const auto view = Add<EnhanceScrollView>("view", {800, 200});
    std::vector<Ref<EnhanceItem>> items;
    for (int i = 0; i < 3; ++i)
        items.push_back(Add("item", {100, 100}, {}, view->transform().Child(0))->gameObject().AddComponent<EnhanceItem>());
    // The flip page sits on the first carousel item, so a drag there has two possible takers: the
    // page itself or the carousel around it.
    const auto page = items[0]->gameObject().AddComponent<FlipPage>();
    for (int i = 0; i < 2; ++i) page->content.push_back(&Add("card", {100, 100}, {}, page.Get())->gameObject());
    view->RefreshItemList(1);
    Step();
    // Leaves the finger down; the callers decide how the drag ends.
    const auto drag = [](const EnhanceItem& item) {
        InputDriver::TouchDown(0, InputDriver::CentreOf(item.gameObject())), Step();
        InputDriver::TouchMove(0, {-300, 0}), Step();
    };
    // Hides and shows the object before the finger lifts, so the release reaches a widget that has
    // already been through being hidden.
    const auto blink = [&](GameObject& object) {
        object.SetActive(false);
        object.SetActive(true);
        InputDriver::TouchUp(0);
        Steps(15);
    };
    drag(*items[1]);
    blink(view->gameObject());
    EXPECT_EQ(items[1]->transform().localPosition().x, 0);

    std::vector<int> heard;
    page->OnContentSelected = [&](int way) { heard.push_back(way); };
    drag(*items[0]);
    blink(page->gameObject());
    page->FlipContent(true);
    Steps(15);
    // The interrupted drag counts as one that turned nothing, 0. The page must then be free for a
    // new turn, which gives 1.
    EXPECT_EQ(heard, (std::vector{0, 1}));

    page->enableTurnNextPage = false;  // its drags go to the carousel
    drag(*items[0]);
    // Only the component is destroyed and no release follows. The carousel has to end the drag
    // that was passed on to it and still snap to the third item.
    DestroyNow(page.Get());
    Steps(15);
    EXPECT_EQ(items[2]->transform().localPosition().x, 0);
}

TEST_F(EffectWidgets, FabricHasItsGridWithAndWithoutMargins)
{
    const auto fabric = Add<UIDrapeFabric>("flag", {100, 100});
    fabric->grid = {2, 2};
    // The trimmed mesh has 4 x 3 points, hence 3 x 2 quads of six indices, 36. With margins there
    // are 5 x 4 points, hence 4 x 3 quads and 72 indices.
    for (const auto& [trim, vertices, indices] : {std::tuple{true, 12, 36u}, {false, 20, 72u}}) {
        fabric->trim = trim;
        VertexStream mesh;
        fabric->BuildMesh(mesh);
        std::vector<UiVertex> corners;
        mesh.ReadTriangles(corners);
        EXPECT_EQ(mesh.count(), vertices);
        EXPECT_EQ(corners.size(), indices);
        // The vertex has another number with margins than without, 7 against 4, but must have the
        // same texture coordinate: 0.5 + 0.9 * 0.25 * 1.45 = 0.82625.
        EXPECT_NEAR(mesh.At(trim ? 4 : 7).uv0.y, 0.5f + 0.9f * 0.25f * 1.45f, 1e-5f);
    }
}

TEST_F(EffectWidgets, TheBarFillsOnceForEachLevel)
{
    const auto bar = Add<UISliderEffect>("bar", {100, 10});
    bar->expFrontSlider = Add<Slider>("front", {100, 10});
    bar->expBackSlider = Add<Slider>("back", {100, 10});
    bar->enableMultipleLoop = true;
    bar->SetSliderSpeed(0.5f);
    bar->InitCur(1, 0.25f);
    std::vector<float> shown;
    bar->expFrontSlider->onValueChanged.Add([&](float value) { shown.push_back(value); });
    bar->SetTarget(3, 0.25f);
    Steps(35);
    // The front bar waits before it moves, and after 35 steps it has not yet changed; the next 20
    // are enough for the whole run.
    EXPECT_TRUE(shown.empty());
    Steps(20);
    // Each move adds 0.5: 0.25 becomes 0.75, the next would pass the end, so the bar restarts at 0
    // for level 2. It goes to 0.5, restarts at 0 for level 3 and stops at the target, 0.25.
    EXPECT_EQ(shown, (std::vector<float>{0.75f, 0, 0.5f, 0, 0.25f}));

    bar->enableMultipleLoop = false;
    shown.clear();
    bar->SetTarget(3, 1);
    Steps(99);
    // Without the loop the bar goes from 0.25 to 0.75 and then to 1. The many steps show that
    // reaching the end doesn't restart it at 0.
    EXPECT_EQ(shown, (std::vector<float>{0.75f, 1}));  // a full bar stays full

    shown.clear();
    bar->SetWaitInterval(0.1f);
    bar->InitCur(3, 0.5f);
    bar->SetTarget(3, 0.75f);
    bar->Play();
    EXPECT_EQ(bar->expBackSlider->value(), 0.5f);
    Steps(8);
    // The first 0.5 comes from InitCur, which takes the bar down from full. A whole move would
    // then reach 1, so the second value shows that it is cut off at the target of 0.75.
    EXPECT_EQ(shown, (std::vector<float>{0.5f, 0.75f}));
}

TEST_F(EffectWidgets, ACopyOfASortedEffectKeepsItsStepAboveThePanel)
{
    const auto effect = Add<Canvas>("effect", {100, 100});
    // Inactive while the component is added, so that sortIndex is already set when it first
    // becomes active.
    effect->gameObject().SetActive(false);
    effect->gameObject().AddComponent<PeltoSortingObject>()->sortIndex = 20002;
    effect->gameObject().SetActive(true);
    effect->gameObject().GetComponent<PeltoSortingObject>()->SetSortingOrder(300);
    const Ref<GameObject> copy = Instantiate(&effect->gameObject(), effect->transform().parent(), false);
    // The sortIndex of 20002 counts as a step of 2 above the order that is set: 300 gives 302. The
    // copy must keep the step and not add it again to the 302 it was copied with, so 310 gives 312
    // below.
    EXPECT_EQ(copy->GetComponent<Canvas>()->sortingOrder, 302);
    copy->GetComponent<PeltoSortingObject>()->SetSortingOrder(310);
    EXPECT_EQ(copy->GetComponent<Canvas>()->sortingOrder, 312);
}

TEST_F(EffectWidgets, AnEffectPlaysJustAboveThePanelThatShowsIt)
{
    const auto effect = Add<Canvas>("effect", {100, 100});
    const auto sparks = effect->gameObject().AddComponent<ParticleSystem>();
    sparks->main.loop = false;
    const auto sorting = effect->gameObject().AddComponent<PeltoSortingObject>();
    const auto playing = Make<Manager::UIEffectManager::BaseUIEffect>(effect->transform(), "");
    // The orders go up and then down again, so an effect that merely kept the highest one would
    // fail. Each round after the first also starts with the 700 that a script set in the round
    // before, which InitUIEffect and Play must replace.
    for (const auto& [order, isHidden] : {std::pair{300, true}, {500, false}, {400, true}}) {
        const auto panel = Add<Canvas>("panel", {100, 100});
        panel->overrideSorting = true, panel->sortingOrder = order;
        panel->gameObject().SetActive(!isHidden);
        effect->transform().SetParent(&panel->transform());
        playing->InitUIEffect();
        playing->Play(true);
        // Shows the panel twice, since an order that was applied only once, or added up with each
        // showing, would differ in the second round.
        for (int time = 0; time < 2; ++time) {
            panel->gameObject().SetActive(false);
            panel->gameObject().SetActive(true);
            EXPECT_EQ(effect->sortingOrder, order + 1);
        }
        sorting->SetSortingOrder(700);
        playing->Play(false);
        EXPECT_FALSE(sparks->main.autoPlay) << "or it would burst again whenever the panel shows";
        playing->Play(true);
        EXPECT_EQ(sparks->state(), ParticleState::Playing) << order;
        EXPECT_EQ(effect->sortingOrder, 700) << "as a script has chosen";
    }
}

TEST_F(EffectWidgets, ADisabledButtonGreysWhatItsTemplateNames)
{
    const auto label = Add("label", {100, 20}), other = Add("other", {100, 20});
    label->SetColor(Color::Red);
    const auto button = Add<UIButton>("button", {100, 50});
    const auto state = button->gameObject().AddComponent<GameObjectGrayState>();
    // The same label is listed twice. ProcessChange is expected to clear the object of the second
    // entry, which leaves one entry to grey the label and to bring its red back.
    state->goColorList = {{.go = &label->gameObject()}, {.go = &label->gameObject()}};
    state->ProcessChange();
    EXPECT_FALSE(state->goColorList[1].go);
    button->SetState(false);
    EXPECT_EQ(label->color(), GameObjectColor::Gray);
    button->SetState(true);
    EXPECT_EQ(label->color(), Color::Red);
    EXPECT_EQ(other->color(), Color::White);
}

TEST_F(EffectWidgets, AnOutlineMakesRoomByTheWidthInItsMaterial)
{
    const auto material = New<Material>(Shader::Find("Velmara Shaders/UI/UIOutline").Get());
    material->SetFloat("_OutlineWidth", 5);
    const auto icon = Add("icon", {100, 100});
    icon->SetMaterial(material.Get());
    icon->gameObject().AddComponent<UIOutline>();
    PooledCopy::Note(icon->gameObject());
    for (const char* owner : {"first", "next"}) {
        Step();
        Step();
        // The icon of 100 by 100 reaches from -50 to 50, and the outline adds the material's width
        // of 5 on every side.
        EXPECT_EQ(icon->mesh()->bounds, Bounds::MinMax({-55, -55, 0}, {55, 55, 0})) << "for the " << owner << " owner";
        EXPECT_EQ(icon->mesh()->uvs(1)[0], Vector4::Zero);
        // Puts the icon on the shelf and takes it back as a new owner would. The outline has to
        // come out the same the second time, neither missing nor widened by another 5.
        ASSERT_TRUE(PooledCopy::Shelve(icon->gameObject(), &canvas->transform(), true));
        icon->gameObject().SetActive(true);
    }

    icon->transform().SetParent(&Add("panel")->AddComponent<Canvas>()->transform(), false);
    Step();
    EXPECT_FALSE(icon->mesh()->uvs(1).empty()) << "each panel sends them to the shader";
}

TEST_F(EffectWidgets, AnEffectCoversScreensOfAnyShape)
{
    // The effect fits 1920 by 1080 at scale 1. At 1440 the height is the same but the width only
    // three quarters of it, and 1920 / 1440 gives 4/3.
    const std::tuple<int, int, float> screens[] = {{1440, 1080, 4 / 3.0f}, {1920, 1080, 1}, {2520, 1080, 1.0779f}};
    for (const auto& [width, height, scale] : screens) {
        ScreenInfo::width = width, ScreenInfo::height = height;
        const auto effect = Add<UIParticleScale>("effect", {100, 100});
        PooledCopy::Note(effect->gameObject());
        for (const char* owner : {"first", "next"}) {
            Step();
            // The copy is made from an effect that has already been scaled. Scaling it again would
            // give 4/3 * 4/3 = 16/9, so it must recognise the scale as its own.
            const Ref<GameObject> copy = Instantiate(&effect->gameObject());
            Step();
            for (const Transform* each : {&effect->transform(), &copy->transform()})
                EXPECT_NEAR(each->localScale().x, scale, 0.001f) << width << " for the " << owner << " owner";
            DestroyNow(copy.Get());
            ASSERT_TRUE(PooledCopy::Shelve(effect->gameObject(), &canvas->transform(), true));
            effect->gameObject().SetActive(true);
        }
    }
    // The screen size is static and would otherwise stay at the last shape for the tests that
    // follow.
    ScreenInfo::width = 1920, ScreenInfo::height = 1080;
}

TEST_F(EffectWidgets, TheRollIsLimitedAndTheLastUserSwitchesTheGyroscopeOff)
{
    DeviceInput::gyro() = {};
    const auto hard = Add<GyroClamp>("hard", {}), soft = Add<GyroClamp>("soft", {});
    hard->sensitivity = soft->sensitivity = 1;
    // Of the two users only this one may roll freely. For the same roll of 30 degrees the other
    // one stops at 10, while this one goes on to about 26.
    soft->clampZ = false;
    Step();
    DeviceInput::gyro().attitude = Quaternion::Euler(0, 0, 30);
    Step();
    EXPECT_NEAR(hard->transform().eulerAngles().z, 10, 0.01f);
    EXPECT_NEAR(soft->transform().eulerAngles().z, 26.09f, 0.01f);

    const auto sign = Add("sign", {});
    sign->transform().SetEulerAngles({0, 40, 0});
    // From here on the component turns the sign and no longer its own transform, which has to go
    // back to where it was.
    soft->SetCamera(&sign->transform());
    EXPECT_EQ(soft->transform().eulerAngles(), Vector3::Zero);
    DeviceInput::gyro().attitude = {};
    Step();
    soft->SetInitRotaionEula({0, 90, 0});
    Step();
    EXPECT_NEAR(sign->transform().eulerAngles().y, 90, 0.01f);
    // Lets go of the sign, which is then turned to 200 by someone else. The very low sensitivity
    // makes the next swing slow, so after one step the sign must still be near 200; starting from
    // the earlier 90 would show at once.
    soft->SetCamera(nullptr);
    sign->transform().SetEulerAngles({0, 200, 0});
    soft->sensitivity = 0.01f;
    soft->SetCamera(&sign->transform());
    Step();
    EXPECT_NEAR(sign->transform().eulerAngles().y, 200, 0.01f) << "it swings over from where the last one faced";
    Transform& turned = hard->transform();
    turned.SetEulerAngles({0, 120, 0});
    DestroyNow(hard.Get());
    EXPECT_NEAR(turned.eulerAngles().y, 120, 0.01f) << "the next panel has turned it";
    // One user is gone and the other still needs the gyroscope, so it stays on until the last one
    // is destroyed.
    EXPECT_TRUE(DeviceInput::gyro().enabled);
    soft->sensitivity = 1;
    DeviceInput::gyro().attitude = Quaternion::Euler(0, 30, 0);
    Step();
    EXPECT_GT(std::abs(Mathx::DeltaAngle(sign->transform().eulerAngles().y, 200)), 10);
    // The new user finds the sign already tilted by the first. When both have gone, the sign must
    // face 200 as before the first of them, and not the tilted angle that the second one found.
    const auto next = Add<GyroClamp>("next", {});
    next->cam = &sign->transform();
    Step();
    DestroyNow(soft.Get());
    Step();
    DestroyNow(next.Get());
    EXPECT_NEAR(sign->transform().eulerAngles().y, 200, 0.01f) << "others use it after the panel";
    EXPECT_FALSE(DeviceInput::gyro().enabled);
    DeviceInput::gyro() = {};
}

TEST_F(EffectWidgets, ACurlFoldsHalfWayBetweenTheCornerAndTheBack)
{
    const auto curl = Add<GUIs::PageCurl>("curl", {100, 100});
    // Disabled until its four parts are assigned, because enabling it makes it use them.
    curl->SetEnabled(false);
    for (auto* part : {&curl->root, &curl->Back, &curl->Front, &curl->Mask}) *part = &Add("part", {100, 100})->rectTransform();
    // Enabled while the root has scale zero, so a scale worked out by dividing by the root's would
    // be unusable; the back must still come out at one when the root is unfolded.
    curl->root->SetLocalScale({});  // its panel unfolds
    curl->SetEnabled(true);
    curl->root->SetLocalScale(Vector3::One);
    EXPECT_EQ(curl->Back->worldScale(), Vector3::One);
    curl->Back->SetLocalPosition({60, 40, 0});
    Step();
    // The midpoint (80, 20) between the back at (60, 40) and the page's corner at (100, 0) lies on
    // the fold. The line joining them runs along (-40, 40), and the fold, at right angles to it,
    // stands at 45 degrees.
    EXPECT_NEAR(curl->Mask->eulerAngles().z, 45, 0.01f);
    EXPECT_NEAR(Vector3::Distance(curl->Mask->position() - curl->root->position(), {80, 20, 0}), 0, 0.01f);
}

TEST_F(EffectWidgets, AnImageBecomesFabricOnlyWhereTheQualityAllowsItAtItsStart)
{
    const auto pattern = Add<UIDrapeFabric>("pattern", {10, 10});
    for (const bool allowed : {true, false}) {
        UIDrapFabricSwitch::uiFabricEnabled = allowed;
        const auto image = Add("banner", {100, 100});
        image->gameObject().AddComponent<UIDrapFabricSwitch>()->fabricPrefab = &pattern->gameObject();
        Step();
        // The image turns transparent where the fabric takes its place, and stays opaque where it
        // doesn't.
        EXPECT_EQ(image->color().a, allowed ? 0 : 1);
        const auto flag = image->gameObject().InChildren<UIDrapeFabric>();
        EXPECT_EQ(flag && flag->texture().Get() == image->mainTexture(), allowed);
        // The copy of a switched image already contains the fabric as its child. Its own start
        // must not add another, hence one child and not two.
        const Ref<Image> copy = Instantiate(image.Get(), &canvas->transform(), false);
        Step();
        EXPECT_EQ(copy->transform().childCount(), allowed ? 1 : 0);
    }
}

}
