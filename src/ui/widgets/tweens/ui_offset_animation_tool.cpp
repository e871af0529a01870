/*
 * Animates the children of a list one row after another. `StartPlay` collects them and starts the
 * clock, `Update` picks the phase and works out each item's progress, and `Show` turns that into a
 * pose read from curves. Alpha, scale and rotation go to the item, the offset to its first child.
 * An item that is moved out of the list is released in its finished start pose, and disabling
 * hides the remaining ones until the next start.
 */
#include "ui/widgets/tweens/ui_offset_animation_tool.h"

#include "app/app_facade.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "host/ui/canvas_group.h"
#include "ui/framework/ui_manager.h"

namespace Draxen::UiOffsetAnimation
{

void UiOffsetAnimationTool::OnEnable()
{
    // `OnDisable` leaves listed items at alpha 0. One that has since moved elsewhere won't be
    // collected by `StartPlay`, so it is made visible here.
    for (const Item& item : items) {
        if (item.group && !IsInList(item) && item.group->alpha == 0) item.group->alpha = 1;  // left while hidden
    }
    StartPlay();
}

void UiOffsetAnimationTool::StartPlay()
{
    // Empties `items` first, so that the new run collects from scratch.
    for (const Item& item : std::exchange(items, {})) {
        if (isUpdate && !IsInList(item)) Show(item, startOffsetData, 1);  // it left a moment ago, half visible
    }
    if (!cacheTransform) return;
    for (int i = 0; i < cacheTransform->childCount(); ++i) {
        GameObject& item = cacheTransform->Child(i)->gameObject();
        if (item.transform().childCount() == 0) {
            GameLog::Error("{0} needs a child that moves into place", item.name);
            continue;
        }
        GameObject& moving = item.transform().Child(0)->gameObject();
        // Stays inactive until the first pose is set, so it isn't seen in its final place
        // beforehand.
        moving.SetActive(false);
        items.push_back({GameObjectEx::GetOrAddComponent<CanvasGroup>(item), moving.rectTransform()});
    }
    phase = &startOffsetData;
    isUpdate = true;
    timeElapsed = 0;
    // Allows one interval per item, which covers the last row for any `rowCount`. Delay 0.1,
    // duration 0.3, interval 0.05 and 6 items give 0.7, while the last item in a single column
    // ends at 0.65.
    const auto lengthOf = [&](const UiOffsetData& data) {
        return data.delay + data.duration + data.interval * static_cast<float>(items.size());
    };
    if (startOffsetData.isEnabled) allTime = lengthOf(startOffsetData);
    if (endOffsetData.isEnabled) allTime += lengthOf(endOffsetData);

    if (AppFacade::uiManager) AppFacade::uiManager->ForceRebuildLayoutImmediate(*cacheTransform);
    // Sets the first pose at once instead of in the next frame.
    Update();
    // Loops over a copy, because activating an object can run code that changes `items`.
    for (const Item& item : std::vector(items)) {
        if (item.moving) item.moving->gameObject().SetActive(true);
    }
}

void UiOffsetAnimationTool::OnlyPlayStartAnimation()
{
    startOffsetData.isEnabled = true;
    endOffsetData.isEnabled = false;
    // While inactive, only the flags change; `OnEnable` starts the run later.
    if (IsActiveAndEnabled()) StartPlay();
}

void UiOffsetAnimationTool::Update()
{
    if (!isUpdate) return;
    timeElapsed += Time::deltaTime;
    // When time is up, this call still goes on and puts every item into its last pose; the next
    // one returns at the top.
    isUpdate = timeElapsed < allTime;
    // The start phase holds as long as its flag is set; the end phase gets its turn only when that
    // flag is off.
    if (startOffsetData.isEnabled) {
        phase = &startOffsetData;
    } else if (isUpdate && endOffsetData.isEnabled && phase != &endOffsetData) {
        phase = &endOffsetData;
        // Restarts the clock but keeps the time that is left: 0.5 of 1.2 becomes 0 of 0.7.
        allTime -= std::exchange(timeElapsed, 0.0f);
    }
    if (!phase->isEnabled) return;
    for (size_t i = 0; i < items.size(); ++i) {
        // With `rowCount` 3, items 0 to 2 are row 0 and items 3 to 5 are row 1. The lower bound of
        // 1 prevents a division by zero.
        const float row = static_cast<float>(i / static_cast<size_t>(std::max(1, rowCount)));
        // Clamped to 0, so waiting items hold the first pose. Elapsed 0.5, interval 0.1, row 2 and
        // delay 0.2 give 0.1.
        const float time = std::max(0.0f, timeElapsed - phase->interval * row - phase->delay);
        // A duration of 0 goes straight to progress 1 without dividing. An item that has left is
        // cleared but keeps its slot, so the others stay in their rows.
        if (IsInList(items[i]))
            Show(items[i], *phase, isUpdate && time < phase->duration ? time / phase->duration : 1);
        else
            Show(std::exchange(items[i], {}), startOffsetData, 1);  // whoever took it out gets it in full view
    }
}

// Also false for cleared slots and destroyed objects.
bool UiOffsetAnimationTool::IsInList(const Item& item) const
{
    return item.group && item.moving && item.group->transform().parent() == cacheTransform.Get();
}

void UiOffsetAnimationTool::Show(const Item& item, const UiOffsetData& data, float progress)
{
    if (!item.moving || !item.group) return;
    // Templates rely on this: a curve is read up to half the number of its keys, whatever their times are.
    const auto sample = [&](const AnimationCurve& curve) {
        // Two keys are read from 0 to 1, four keys from 0 to 2.
        return curve.Evaluate(progress * static_cast<float>(curve.length()) / 2);
    };
    item.group->alpha = sample(data.alpha);
    item.group->transform().SetLocalScale({sample(data.scaleX), sample(data.scaleY), sample(data.scaleZ)});
    item.group->transform().SetLocalEulerAngles({sample(data.rotX), sample(data.rotY), sample(data.rotZ)});
    // Only the child is shifted, so the item keeps its place in the list.
    item.moving->SetAnchoredPosition({sample(data.posX), sample(data.posY)});
}

void UiOffsetAnimationTool::OnDisable()
{
    // Ends a run still in progress: the `Update` below sees no time left and applies the last
    // pose. After a finished run it returns at once.
    allTime = 0;
    Update();  // for items that have just left the list
    for (const Item& item : items) {
        if (!IsInList(item)) continue;
        if (startOffsetData.isEnabled || endOffsetData.isEnabled) item.group->alpha = 0;  // until the next start
        item.moving->gameObject().SetActive(true);
    }
}

void UiOffsetData::Describe(TypeBuilder<UiOffsetData>& t)
{
    t.Name("Draxen.UiOffsetAnimation.UiOffsetData");
    t.Saved("isEnabled", &UiOffsetData::isEnabled);
    t.Saved("duration", &UiOffsetData::duration);
    t.Saved("delay", &UiOffsetData::delay);
    t.Saved("interval", &UiOffsetData::interval);
    t.Saved("posX", &UiOffsetData::posX);
    t.Saved("posY", &UiOffsetData::posY);
    t.Saved("rotX", &UiOffsetData::rotX);
    t.Saved("rotY", &UiOffsetData::rotY);
    t.Saved("rotZ", &UiOffsetData::rotZ);
    t.Saved("scaleX", &UiOffsetData::scaleX);
    t.Saved("scaleY", &UiOffsetData::scaleY);
    t.Saved("scaleZ", &UiOffsetData::scaleZ);
    t.Saved("alpha", &UiOffsetData::alpha);
    t.Saved("isPlayAnimation", &UiOffsetData::isPlayAnimation);
    t.Saved("playAnimations", &UiOffsetData::playAnimations);
    t.Saved("animationLenths", &UiOffsetData::animationLenths);
}

void UiOffsetAnimationTool::Describe(TypeBuilder<UiOffsetAnimationTool>& t)
{
    t.Name("Draxen.UiOffsetAnimation.UiOffsetAnimationTool").Base<Component>();
    t.Saved<Access::None>("cacheTransform", &UiOffsetAnimationTool::cacheTransform);
    t.Saved<Access::None>("rowCount", &UiOffsetAnimationTool::rowCount);
    t.Saved<Access::None>("startOffsetData", &UiOffsetAnimationTool::startOffsetData);
    t.Saved<Access::None>("endOffsetData", &UiOffsetAnimationTool::endOffsetData);
    t.Method("OnlyPlayStartAnimation", &UiOffsetAnimationTool::OnlyPlayStartAnimation);
    t.Method("OnlyPlayEndAnimation", &UiOffsetAnimationTool::OnlyPlayEndAnimation);
}

static const Registered<UiOffsetData, UiOffsetAnimationTool> registered;

}
