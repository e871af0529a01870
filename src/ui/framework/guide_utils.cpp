/*
 * Changes the sorting order of canvases for the tutorial and remembers what they were like, in one
 * list for single elements and one for panels. A setter takes the old record out with Take, works
 * out what a reset should restore and puts a new record in; a reset takes the record out for good.
 * Moving a panel also shifts the canvases below it, together with their records in both lists. The
 * remaining methods act directly on the guide's own objects, joysticks, hot areas and buttons.
 */
#include "ui/framework/guide_utils.h"

#include "core/engine/game_object_ex.h"
#include "host/object/describe.h"
#include "host/ui/canvas.h"
#include "host/ui/events/raycaster.h"
#include "ui/effects/pelto_sorting_object.h"
#include "ui/hud/controls/joy_stick.h"
#include "ui/widgets/touch/hot_area.h"
#include "ui/widgets/ui_button.h"

namespace Draxen
{

using GUIs::GuideJoystick;
using GUIs::JoyStick;

GuideUtils& GuideUtils::instance()
{
    static const Held<GuideUtils> instance = Make<GuideUtils>();
    return *instance;
}

// Removes the record it returns, so a caller that still needs it must add it again. Records whose
// target has been destroyed are dropped first.
std::optional<GuideUtils::Raised> GuideUtils::Take(std::vector<Raised>& raised, const Transform& target)
{
    std::erase_if(raised, [](const Raised& each) { return !each.target; });
    const auto found = std::ranges::find(raised, &target, [](const Raised& each) { return each.target.Get(); });
    if (found == raised.end()) return std::nullopt;
    const Raised taken = *found;
    raised.erase(found);
    return taken;
}

// Raising twice keeps the first order: a canvas at 10, raised to 500 and then to 600, goes back to
// 10. If something else has set it to 30 in between, it no longer matches raisedTo, and 30 is what
// comes back.
void GuideUtils::SetTargetSortingOrder(Transform& target, int order)
{
    GameObject& object = target.gameObject();
    Ref<Canvas> canvas = object.GetComponent<Canvas>();
    std::optional<Raised> before = Take(elements, target);
    if (!before || !canvas) {
        before = Raised{.target = &target};
        if (!canvas) canvas = before->addedCanvas = GameObjectEx::AddComponentEx<Canvas>(object);
        // Stays empty for a canvas that did not override sorting, which tells the reset to switch
        // the override off again.
        if (canvas->overrideSorting) before->order = canvas->sortingOrder;
        if (!object.GetComponent<Raycaster>()) before->addedRaycaster = GameObjectEx::AddComponentEx<Raycaster>(object);
    } else if (before->order && canvas->sortingOrder != before->raisedTo) {
        before->order = canvas->sortingOrder;  // shown again elsewhere
    }
    before->raisedTo = canvas->sortingOrder = order;
    canvas->overrideSorting = true;
    elements.push_back(*before);
}

void GuideUtils::ResetTargetSortingOrder(Transform& target)
{
    const std::optional<Raised> before = Take(elements, target);
    if (!before) return;
    // What was added comes off in reverse: the raycaster first, the canvas last, after its values
    // are restored.
    DestroyNow(before->addedRaycaster.Get());
    if (const Ref<Canvas> canvas = target.gameObject().GetComponent<Canvas>()) {
        canvas->overrideSorting = before->order.has_value();
        canvas->sortingOrder = before->order.value_or(canvas->sortingOrder);
    }
    DestroyNow(before->addedCanvas.Get());
    SetEffectDemmoSortingOrder(target, std::nullopt);
}

// The panel needs a Canvas of its own. Raised from 20 to 500, it moves a child canvas from 25 to
// 505, so the distances inside the panel stay as they were.
void GuideUtils::SetPanelSortingOrder(Transform& panel, int order)
{
    const Ref<Canvas> canvas = panel.gameObject().GetComponent<Canvas>();
    const int now = std::exchange(canvas->sortingOrder, order);
    const std::optional<Raised> before = Take(panels, panel);
    // If the order is still the one set here last time, the older record holds the true original;
    // otherwise the present order becomes the original.
    panels.push_back({.target = &panel, .order = before && before->raisedTo == now ? before->order : now, .raisedTo = order});
    SetChildrenPanelSortingOrder(order - now, panel);
    SetEffectDemmoSortingOrder(panel, order);
}

void GuideUtils::ResetPanelSortingOrder(Transform& panel)
{
    const std::optional<Raised> before = Take(panels, panel);
    if (!before) return;
    const Ref<Canvas> canvas = panel.gameObject().GetComponent<Canvas>();
    // Records of panels carry an order from the start, so it is read without a check.
    const int now = std::exchange(canvas->sortingOrder, *before->order);
    SetChildrenPanelSortingOrder(*before->order - now, panel);
    SetEffectDemmoSortingOrder(panel, before->order);
}

void GuideUtils::SetChildrenPanelSortingOrder(int sortOrderOffset, Transform& panel)
{
    std::vector<Ref<Canvas>> canvases;
    panel.gameObject().Collect(canvases, true);
    for (size_t i = 1; i < canvases.size(); ++i) {  // the first is the panel's own
        canvases[i]->sortingOrder += sortOrderOffset;
        for (std::vector<Raised>* const raised : {&elements, &panels}) {
            for (Raised& each : *raised) {
                if (each.target != &canvases[i]->transform()) continue;
                // Keeps a raised child in step with its panel. A child recorded as 25 and raised
                // to 500 becomes 525 and 1000 when the panel moves by 500, so its own reset lands
                // at the right distance and raisedTo still matches the canvas.
                if (each.order) *each.order += sortOrderOffset;
                each.raisedTo += sortOrderOffset;
            }
        }
        // A disabled canvas gets the new order too but must not be switched on by the refresh.
        if (!canvases[i]->enabled()) continue;
        canvases[i]->SetEnabled(false);
        canvases[i]->SetEnabled(true);
    }
}

void GuideUtils::SetEffectDemmoSortingOrder(Transform& target, std::optional<int> sortingOrder)
{
    std::vector<Ref<PeltoSortingObject>> effects;
    target.gameObject().Collect(effects);
    for (const Ref<PeltoSortingObject>& effect : effects) {
        GameObject& object = effect->gameObject();
        // An effect that is switched off itself stays off and does not get the order.
        if (!object.activeSelf()) continue;
        if (sortingOrder) effect->SetSortingOrder(*sortingOrder);
        object.SetActive(false);  // its renderers look at the order when they come back
        object.SetActive(true);
    }
}

void GuideUtils::SetScale(Transform& target, Transform& guide)
{
    const Vector2 size = Ref(target.gameObject().rectTransform())->rect().size();
    // The absolute value keeps the guide's size positive where the target's rectangle has a
    // negative side.
    Ref(guide.gameObject().rectTransform())->SetSizeDelta({std::fabs(size.x), std::fabs(size.y)});
}

void GuideUtils::SetGuideHandRotation(Transform& target, Transform& guideHand, int index)
{
    // Index 0 is a full turn and changes nothing, 1 turns by 315 degrees and 2 by 270. The turn
    // starts from the present pose, so repeated calls add up.
    guideHand.RotateAround(target.position(), Vector3::Forward, 360.0f - 45.0f * static_cast<float>(index));
}

void GuideUtils::ControlHotArea(Transform& target, bool enable)
{
    std::vector<Ref<HotArea>> areas;
    target.gameObject().Collect(areas);
    for (const Ref<HotArea>& area : areas) area->SetEnabled(enable);
}

void GuideUtils::BindJoystick(Transform& joystick, Transform& guideTransform)
{
    // The guide must carry a GuideJoystick.
    guideTransform.gameObject().GetComponent<GuideJoystick>()->SetJoystick(joystick.gameObject().GetComponent<JoyStick>().Get());
}

void GuideUtils::PressUp(Transform& joystick)
{
    joystick.gameObject().GetComponent<JoyStick>()->OnActionRelease();
}

void GuideUtils::ExecuteButtonEvent(Transform& button)
{
    // Runs the click action directly, without a pointer event; the object must carry a UIButton.
    button.gameObject().GetComponent<UIButton>()->actionClick();
}

void GuideUtils::Describe(TypeBuilder<GuideUtils>& t)
{
    t.Name("Draxen.GuideUtils").Base<Shared>();
    t.Constructor<>();
    t.Property("instance", &GuideUtils::instance, nullptr);
    t.Method("SetTargetSortingOrder", &GuideUtils::SetTargetSortingOrder);
    t.Method("ResetTargetSortingOrder", &GuideUtils::ResetTargetSortingOrder);
    t.Method("SetPanelSortingOrder", &GuideUtils::SetPanelSortingOrder);
    t.Method("ResetPanelSortingOrder", &GuideUtils::ResetPanelSortingOrder);
    t.Method("SetScale", &GuideUtils::SetScale);
    t.Method("SetGuideHandRotation", &GuideUtils::SetGuideHandRotation);
    t.Method("BindJoystick", &GuideUtils::BindJoystick);
    t.Method("PressUp", &GuideUtils::PressUp);
    t.Method("ControlHotArea", &GuideUtils::ControlHotArea);
}

static const Registered<GuideUtils> registered;

}
