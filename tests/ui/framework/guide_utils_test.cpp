/*
 * Raises canvases and whole panels to a given sorting order through GuideUtils, then checks that
 * each comes back as it was; one last test places a hand beside a target. The tests build small
 * canvas trees and overlap or repeat the raising. GuideUtils keeps the earlier state between a set
 * and its reset, so the order of these calls is what the tests vary. Each test has a GuideUtils of
 * its own, and the scenes are cleared afterwards.
 */
#include "ui/framework/guide_utils.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "host/ui/canvas.h"
#include "host/ui/events/raycaster.h"
#include "ui/effects/pelto_sorting_object.h"

using namespace Draxen;

namespace
{

struct Guide : testing::Test {
    GuideUtils guide;

    // The body runs before the guide member is destroyed, so the scene objects end while the
    // helper that worked on them still exists.
    ~Guide() override
    {
        Scenes::UnloadAll();
        FreeEnded();
    }
    // Gives a canvas on a new object, left without a parent when the given one is null. A test
    // that needs overrideSorting sets it itself.
    static Ref<Canvas> Add(std::string_view name, const Ref<Canvas>& parent, int order)
    {
        const Ref<GameObject> object = GameObject::Create(name);
        if (parent) object->transform().SetParent(&parent->transform(), false);
        const Ref<Canvas> canvas = object->AddComponent<Canvas>();
        canvas->sortingOrder = order;
        return canvas;
    }
};

}

TEST_F(Guide, PutsATargetBackAsItWas)
{
    struct Case {
        bool hasCanvas, overrides;
        int order;
    };
    for (const Case& before : {Case{false, false, 0}, Case{true, false, 7}, Case{true, true, 5}}) {
        const Ref<Canvas> panel = Add("panel", nullptr, 0);
        Ref<Canvas> canvas = Add("target", panel, before.order);
        Transform& target = canvas->transform();
        canvas->overrideSorting = before.overrides;
        // Only the component goes; its object and transform stay, so the target reference remains
        // usable for the case without a canvas.
        if (!before.hasCanvas) DestroyNow(canvas.Get());

        guide.ResetTargetSortingOrder(target);  // nothing was set
        canvas = target.gameObject().GetComponent<Canvas>();
        EXPECT_EQ(canvas && canvas->overrideSorting, before.overrides);

        guide.SetTargetSortingOrder(target, 200);
        // A second set without a reset must not take 200 for the earlier state: the third case has
        // to come back to 5.
        guide.SetTargetSortingOrder(target, 300);
        EXPECT_EQ(target.gameObject().GetComponent<Canvas>()->sortingOrder, 300);
        EXPECT_TRUE(target.gameObject().GetComponent<Canvas>()->overrideSorting);
        EXPECT_TRUE(target.gameObject().GetComponent<Raycaster>());

        guide.ResetTargetSortingOrder(target);
        canvas = target.gameObject().GetComponent<Canvas>();
        EXPECT_FALSE(target.gameObject().GetComponent<Raycaster>());
        EXPECT_EQ(static_cast<bool>(canvas), before.hasCanvas);
        EXPECT_EQ(canvas && canvas->overrideSorting, before.overrides);
        if (before.overrides) EXPECT_EQ(canvas->sortingOrder, before.order);
    }
}

TEST_F(Guide, RemembersEachOfSeveralTargets)
{
    const Ref<Canvas> own = Add("own", nullptr, 5), none = Add("none", nullptr, 0), low = Add("low", nullptr, 1),
                      high = Add("high", nullptr, 2);
    own->overrideSorting = true;
    Transform& bare = none->transform();
    DestroyNow(none.Get());

    for (Transform* target : {&own->transform(), &bare}) guide.SetTargetSortingOrder(*target, 300);
    // Both panels go to the same 100 and must still return to 1 and 2. Resets run in the order of
    // the sets, so remembering just the latest target or panel would fail.
    for (const auto& panel : {low, high}) guide.SetPanelSortingOrder(panel->transform(), 100);
    for (Transform* target : {&own->transform(), &bare}) guide.ResetTargetSortingOrder(*target);
    for (const auto& panel : {low, high}) guide.ResetPanelSortingOrder(panel->transform());
    EXPECT_TRUE(own->overrideSorting);
    EXPECT_EQ(own->sortingOrder, 5);
    EXPECT_FALSE(bare.gameObject().GetComponent<Canvas>() || bare.gameObject().GetComponent<Raycaster>());
    EXPECT_EQ(low->sortingOrder, 1);
    EXPECT_EQ(high->sortingOrder, 2);
}

TEST_F(Guide, MovesAPanelWithAllThatSortsInIt)
{
    const Ref<Canvas> panel = Add("panel", nullptr, 10), first = Add("first", panel, 11), second = Add("second", panel, 12);
    second->gameObject().SetActive(false);
    const Ref<PeltoSortingObject> effect = GameObject::Create("effect")->AddComponent<PeltoSortingObject>();
    effect->transform().SetParent(&panel->transform());
    const Ref<MeshRenderer> drawn = effect->gameObject().AddComponent<MeshRenderer>();
    effect->sortIndex = 20002;

    guide.ResetPanelSortingOrder(panel->transform());  // nothing was set
    EXPECT_EQ(panel->sortingOrder, 10);
    // The panel moves by 90 and its children keep their distance: 11 becomes 101, and 12 becomes
    // 102 although that canvas is inactive. The effect's renderer stays 2 above the panel, at 102
    // here and 12 after the reset.
    guide.SetPanelSortingOrder(panel->transform(), 100);
    EXPECT_EQ(panel->sortingOrder, 100);
    EXPECT_EQ(first->sortingOrder, 101);
    EXPECT_EQ(second->sortingOrder, 102);
    EXPECT_EQ(drawn->sortingOrder, 102);
    guide.ResetPanelSortingOrder(panel->transform());
    EXPECT_EQ(panel->sortingOrder, 10);
    EXPECT_EQ(first->sortingOrder, 11);
    EXPECT_EQ(second->sortingOrder, 12);
    EXPECT_EQ(drawn->sortingOrder, 12);

    first->overrideSorting = true;
    // The child is held at 300 while its panel goes from 10 to 100, so its own reset must land on
    // 101, its place in the raised panel, and not on the 11 it had when it was lifted.
    guide.SetTargetSortingOrder(first->transform(), 300);
    guide.SetPanelSortingOrder(panel->transform(), 100);  // the next step begins before the last one ends
    guide.ResetTargetSortingOrder(first->transform());
    EXPECT_EQ(first->sortingOrder, 101);
    // The other way round: the child is lifted from 101, the panel goes back to 10 meanwhile, and
    // the child must end at 11.
    guide.SetTargetSortingOrder(first->transform(), 300);
    guide.ResetPanelSortingOrder(panel->transform());
    guide.ResetTargetSortingOrder(first->transform());
    EXPECT_EQ(first->sortingOrder, 11);

    guide.SetPanelSortingOrder(first->transform(), 300);
    guide.SetPanelSortingOrder(panel->transform(), 100);
    guide.ResetPanelSortingOrder(first->transform());
    EXPECT_EQ(first->sortingOrder, 101);
    guide.ResetPanelSortingOrder(panel->transform());
    EXPECT_EQ(first->sortingOrder, 11);

    panel->sortingOrder = 0;
    guide.SetPanelSortingOrder(panel->transform(), 100);
    guide.ResetPanelSortingOrder(panel->transform());
    EXPECT_EQ(drawn->sortingOrder, 2);
}

TEST_F(Guide, PutsAPanelBackWhereItWasOpenedAgain)
{
    const Ref<Canvas> panel = Add("panel", nullptr, 10), button = Add("button", panel, 12);
    button->overrideSorting = true;
    guide.SetPanelSortingOrder(panel->transform(), 300);
    guide.SetTargetSortingOrder(button->transform(), 400);
    panel->sortingOrder = 40, button->sortingOrder = 42;  // closed within the step, and opened above others

    // The orders 40 and 42 were written from outside while 10 and 12 were remembered. Setting
    // again has to notice this and remember the new ones, whereas the sets to 350 and 500 that
    // follow must not replace them.
    guide.SetPanelSortingOrder(panel->transform(), 300);
    guide.SetTargetSortingOrder(button->transform(), 400);
    guide.SetPanelSortingOrder(panel->transform(), 350);
    guide.SetTargetSortingOrder(button->transform(), 500);
    guide.ResetPanelSortingOrder(panel->transform());
    guide.ResetTargetSortingOrder(button->transform());
    EXPECT_EQ(panel->sortingOrder, 40);
    EXPECT_EQ(button->sortingOrder, 42);
}

TEST_F(Guide, PointsFromOneOfEightSides)
{
    Transform& target = GameObject::Create("target")->transform();
    Transform& hand = GameObject::Create("hand")->transform();
    target.SetPosition({10, 0, 0});
    hand.SetPosition({11, 0, 0});
    // Side 2 puts the hand below the target, at the distance of 1 it had before, with its right
    // axis pointing away from the target.
    guide.SetGuideHandRotation(target, hand, 2);
    EXPECT_LT(Vector3::Distance(hand.position(), {10, -1, 0}), 1e-5f);
    EXPECT_LT(Vector3::Distance(hand.right(), Vector3::Down), 1e-5f);
    guide.SetGuideHandRotation(target, hand, 8);
    EXPECT_LT(Vector3::Distance(hand.position(), {10, -1, 0}), 1e-5f);
}
