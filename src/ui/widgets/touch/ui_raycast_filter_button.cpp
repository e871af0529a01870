/*
 * Lets a button react to pointer events and also send them to an object behind it. A press
 * searches the raycast hits for that object and stores it by pointer id; release and click read it
 * back, while the start of a drag stores a target of its own for the drag events that follow. The
 * swipe variant builds on release and drag, and measures the travel from the press position.
 */
#include "ui/widgets/touch/ui_raycast_filter_button.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/ui/events/event_system.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

// Counting starts at the first hit whose press handler is `self`, and from there every hit counts,
// whoever owns it. With level 2 and the hits popup, button, row, the popup is skipped, the button
// is 1 and the row is returned.
PointerHit FindHitBehind(const GameObject& self, std::span<const PointerHit> hits, int level)
{
    // Level 1 would be the button itself, so there is nothing behind it to find.
    if (level <= 1) return {};
    int count = 0;
    for (const PointerHit& hit : hits) {
        const bool counts = count > 0 || EventSystem::FindHandler<IPointerDown>(hit.gameObject.Get()).Get() == &self;
        if (counts && ++count == level) return hit;
    }
    return {};
}

template <class Handler>
Ref<GameObject> UIRaycastFilterButton::FindLevelHitGo(PointerEvent& event)
{
    raycastResultCache.clear();
    AppFacade::uiManager->RaycastAll(event, raycastResultCache);
    // Stored even when empty, so that the receiver doesn't see the button's own hit as the current
    // one.
    event.currentHit = FindHitBehind(gameObject(), raycastResultCache, level);
    const Ref<GameObject> handler = EventSystem::FindHandler<Handler>(event.currentHit.gameObject.Get());
    // Sending an event to the button itself would call the same handler again, hence null.
    return handler.Get() == &gameObject() ? nullptr : handler;
}

void UIRaycastFilterButton::OnPointerDown(PointerEvent& event)
{
    // The search runs before `actionPress`, which may change what lies under the finger.
    const Ref<GameObject> target = pressGo[event.pointerId] = FindLevelHitGo<IPointerDown>(event);
    // Forgets the drag of an earlier gesture with this id, which would otherwise get another end
    // of drag and block the click.
    dragGo[event.pointerId] = nullptr;
    if (interactable()) actionPress();
    EventSystem::Send<IPointerDown>(target.Get(), event);
    if (!IsActive()) EventSystem::Send<IPointerUp>(target.Get(), event);  // `actionPress` has hidden it
}

void UIRaycastFilterButton::OnPointerUp(PointerEvent& event)
{
    if (interactable()) actionRelease();
    EventSystem::Send<IPointerUp>(pressGo[event.pointerId].Get(), event);
    EventSystem::Send<IEndDrag>(dragGo[event.pointerId].Get(), event);
}

void UIRaycastFilterButton::OnPointerClick(PointerEvent& event)
{
    // Searched anew at the place of the click; the click is passed on only if this is also the
    // object that took the press.
    const Ref<GameObject> target = FindLevelHitGo<IPointerClick>(event);
    if (interactable()) actionClick();
    const Ref<GameObject> pressed = pressGo[event.pointerId], dragged = dragGo[event.pointerId];
    const bool hasScrolled = dragged && dragged != pressed;  // as without this button, that is no click on the row
    if (target == pressed && !hasScrolled) EventSystem::Send<IPointerClick>(target.Get(), event);
}

void UIRaycastFilterButton::OnBeginDrag(PointerEvent& event)
{
    const Ref<GameObject> target = FindLevelHitGo<IBeginDrag>(event);
    // The entry then stays null, as the press has set it.
    if (!target) return;
    dragGo[event.pointerId] = target;
    EventSystem::Send<IBeginDrag>(target.Get(), event);
}

void UIRaycastFilterButton::OnDrag(PointerEvent& event)
{
    EventSystem::Send<IDrag>(dragGo[event.pointerId].Get(), event);
}

void UIRaycastFilterButton::OnEndDrag(PointerEvent& event)
{
    EventSystem::Send<IEndDrag>(dragGo[event.pointerId].Get(), event);
}

// Signed distance along the chosen axis: a press at y 300 that is now at y 180 gives -120 when
// vertical.
float UISwipeGestureHandler::Travel(const PointerEvent& event) const
{
    const Vector2 way = event.position - event.pressPosition;
    return swipeAxis == Axis::Vertical ? way.y : way.x;
}

void UISwipeGestureHandler::OnPointerUp(PointerEvent& event)
{
    UIRaycastFilterButton::OnPointerUp(event);
    const float travel = Travel(event);
    // A travel of exactly the threshold counts. With 100, a travel of -120 reports -1 and one of
    // 99 reports nothing.
    if (event.isLost || std::abs(travel) < triggerSwipeThershold) return;
    if (travel > 0 ? enableSwipeRightOrUp : enableSwipeLeftOrDown) actionSwipe(travel > 0 ? 1 : -1);
}

void UISwipeGestureHandler::OnDrag(PointerEvent& event)
{
    UIRaycastFilterButton::OnDrag(event);
    // Called for every drag event, even if no object behind has taken the drag.
    actionDrag(Travel(event));
}

void UISwipeGestureHandler::OnClear()
{
    actionSwipe = nullptr;
    actionDrag = nullptr;
    UIButton::OnClear();
}

void UIRaycastFilterButton::Describe(TypeBuilder<UIRaycastFilterButton>& t)
{
    t.Name("Host.UI.UIRaycastFilterButton").Base<UIButton>();
    t.Saved("level", &UIRaycastFilterButton::level);
    // Scripts pass bare objects, front to back; wrapping them as hits lets the same counting serve
    // both.
    t.Method("FindLevelRaycast", [](UIRaycastFilterButton& button, const std::vector<Ref<GameObject>>& hitObjects) {
        std::vector<PointerHit> hits(hitObjects.size());
        for (size_t i = 0; i < hits.size(); ++i) hits[i].gameObject = hitObjects[i];
        return FindHitBehind(button.gameObject(), hits, button.level).gameObject;
    });
}

void UISwipeGestureHandler::Describe(TypeBuilder<UISwipeGestureHandler>& t)
{
    t.Name("Host.UI.UISwipeGestureHandler").Base<UIRaycastFilterButton>();
    t.Saved("swipeAxis", &UISwipeGestureHandler::swipeAxis);
    t.Saved("triggerSwipeThershold", &UISwipeGestureHandler::triggerSwipeThershold);
    t.Saved("enableSwipeLeftOrDown", &UISwipeGestureHandler::enableSwipeLeftOrDown);
    t.Saved("enableSwipeRightOrUp", &UISwipeGestureHandler::enableSwipeRightOrUp);
    t.Field("actionSwipe", &UISwipeGestureHandler::actionSwipe);
    t.Field("actionDrag", &UISwipeGestureHandler::actionDrag);
}

static const Registered<UIRaycastFilterButton, UISwipeGestureHandler> registered;

}
