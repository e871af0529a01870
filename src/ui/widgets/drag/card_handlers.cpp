/*
 * Hands pointer events of boards, blocks and cards to callbacks that get only the pointer's id.
 * From press to release the event is also held in the static map of `CardGameTouchManager`, where
 * a callback can fetch it by that id. `UICardHandler` keeps a second map of its own presses and
 * checks their distance in `Update`. `UICardEditHandler` decides at the start of a drag whether it
 * is sideways: if so it moves the agent, otherwise it passes each step to the surrounding lists.
 */
#include "ui/widgets/drag/card_handlers.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/rect_math.h"
#include "ui/framework/ui_manager.h"

namespace Draxen
{

Ref<PointerEvent> CardGameTouchManager::GetEventData(int pointerId)
{
    const auto found = pointId2EventData.find(pointerId);
    // An id that isn't pressed gives null, so callers must check the result.
    return found == pointId2EventData.end() ? nullptr : found->second;
}

void UICheckerboardHandler::OnPointerDown(PointerEvent& event)
{
    // Stored before the callback runs, so that the callback can already look up the id.
    CardGameTouchManager::AddEventData(event);
    actionPressWithPointId(event.pointerId);
}

void UICheckerboardHandler::OnPointerUp(PointerEvent& event)
{
    // Removed before the callback runs, so `GetEventData` gives null for this id during a release.
    CardGameTouchManager::RemoveEventData(event.pointerId);
    actionReleaseWithPointId(event.pointerId);
}

void UICheckerboardHandler::OnClear()
{
    actionPressWithPointId = actionReleaseWithPointId = nullptr;
    UIButton::OnClear();
}

void UICardBlockHandler::OnClear()
{
    actionEnterWithPointId = actionExitWithPointId = nullptr;
    UICheckerboardHandler::OnClear();
}

void UICardHandler::OnPointerDown(PointerEvent& event)
{
    UIButton::OnPointerDown(event);
    // Keyed by pointer id, so a new press of the same pointer replaces the old entry and can
    // report a move again.
    presses[event.pointerId] = &event;
    CardGameTouchManager::AddEventData(event);
    actionPressWithPointId(event.pointerId);
}

void UICardHandler::OnPointerUp(PointerEvent& event)
{
    UIButton::OnPointerUp(event);
    // A press released before it has moved far enough is no longer watched and reports no move.
    presses.erase(event.pointerId);
    CardGameTouchManager::RemoveEventData(event.pointerId);
    actionReleaseWithPointId(event.pointerId);
}

void UICardHandler::OnPointerEnter(PointerEvent& event)
{
    UIButton::OnPointerEnter(event);
    actionEnterWithPointId(event.pointerId);
}

void UICardHandler::OnPointerExit(PointerEvent& event)
{
    UIButton::OnPointerExit(event);
    actionExitWithPointId(event.pointerId);
}

void UICardHandler::Update()
{
    const auto hasMoved = [this](const auto& press) {
        const PointerEvent& event = *press.second;
        // Squares are compared, which saves a root. With a distance of 100, a move by (60, 80)
        // gives 3600 + 6400 = 10000 and just counts.
        return (event.position - event.pressPosition).SquaredLength() >= moveTriggerDis * moveTriggerDis;
    };
    // The search starts again from the beginning after each report, because the callback may
    // change `presses` and make an iterator invalid. The entry is taken out before the call, which
    // keeps it to one report for each press and lets the loop end.
    for (auto press = presses.begin(); (press = std::ranges::find_if(presses, hasMoved)) != presses.end();)
        actionMoveWithPointId(presses.extract(press).key());
}

void UICardHandler::OnClear()
{
    actionPressWithPointId = actionReleaseWithPointId = actionEnterWithPointId = actionExitWithPointId = nullptr;
    actionMoveWithPointId = nullptr;
    UIButton::OnClear();
}

// The agent may be null: a drag then still calls `actionDragStart`, but shows nothing and never
// calls `actionDragEnd`. With an agent, the panel and the target must be set too, as they are used
// without a check.
void UICardEditHandler::InitCardEditHandler(RectTransform* panel, Transform* shown, RectTransform* origin, RectTransform* target)
{
    panelTrans = panel;
    agent = shown;
    originRectTransform = origin;
    targetRectTransform = target;
}

void UICardEditHandler::PlaceAgent(const PointerEvent& event)
{
    // The point is local to the panel but is set relative to the agent's parent, so the agent is
    // under the pointer only if its parent is the panel or has the same local space.
    agent->SetLocalPosition(AppFacade::uiManager->ScreenPointToLocalPoint(*panelTrans, event.position).WithZ());
}

void UICardEditHandler::OnBeginDrag(PointerEvent& event)
{
    // A step that `Follows` turns down is neither handled here nor passed to the lists.
    if (!Follows(DragStep::Begin, event)) return;
    // Decided once and kept for the whole drag, so that the lists get begin, move and end of a
    // drag or none of them.
    isHorizontal = IsHorizontalDrag(event.delta, horizontalAngle);
    if (!isHorizontal) return PassToLists(DragStep::Begin, event);
    // Called before `enableDrag` is read, so the callback can still allow or forbid this drag.
    actionDragStart();
    if (!enableDrag) return;
    isDragging = true;
    if (!agent) return;
    agent->gameObject().SetActive(true);
    PlaceAgent(event);
}

void UICardEditHandler::OnDrag(PointerEvent& event)
{
    if (!Follows(DragStep::Move, event)) return;
    if (!isHorizontal) return PassToLists(DragStep::Move, event);
    // If dragging is switched off midway, the agent stays where it is until the drag ends.
    if (enableDrag && isDragging && agent) PlaceAgent(event);
}

void UICardEditHandler::OnEndDrag(PointerEvent& event)
{
    if (!Follows(DragStep::End, event)) return;
    if (!isHorizontal) return PassToLists(DragStep::End, event);
    if (!std::exchange(isDragging, false) || !agent) return;
    // Hidden before the checks below, so that a lost or forbidden drag doesn't leave the agent on
    // the screen.
    agent->gameObject().SetActive(false);
    if (event.isLost || !enableDrag) return;
    // The position is in screen pixels, so the target area is tested through the camera of the
    // press.
    if (RectMath::Contains(*targetRectTransform, event.position, event.pressCamera().Get())) actionDragEnd();
}

void UICardEditHandler::OnClear()
{
    actionDragStart = actionDragEnd = nullptr;
    UIButton::OnClear();
}

void UICheckerboardHandler::Describe(TypeBuilder<UICheckerboardHandler>& t)
{
    t.Name("Host.UI.UICheckerboardHandler").Base<UIButton>();
    t.Field<Access::Write>("actionPressWithPointId", &UICheckerboardHandler::actionPressWithPointId);
    t.Field<Access::Write>("actionReleaseWithPointId", &UICheckerboardHandler::actionReleaseWithPointId);
}

void UICardBlockHandler::Describe(TypeBuilder<UICardBlockHandler>& t)
{
    t.Name("Host.UI.UICardBlockHandler").Base<UICheckerboardHandler>();
    t.Field<Access::Write>("actionEnterWithPointId", &UICardBlockHandler::actionEnterWithPointId);
    t.Field<Access::Write>("actionExitWithPointId", &UICardBlockHandler::actionExitWithPointId);
}

void UICardHandler::Describe(TypeBuilder<UICardHandler>& t)
{
    t.Name("Host.UI.UICardHandler").Base<UIButton>();
    t.Saved<Access::None>("moveTriggerDis", &UICardHandler::moveTriggerDis);
    t.Field<Access::Write>("actionPressWithPointId", &UICardHandler::actionPressWithPointId);
    t.Field<Access::Write>("actionReleaseWithPointId", &UICardHandler::actionReleaseWithPointId);
    t.Field<Access::Write>("actionEnterWithPointId", &UICardHandler::actionEnterWithPointId);
    t.Field<Access::Write>("actionExitWithPointId", &UICardHandler::actionExitWithPointId);
    t.Field<Access::Write>("actionMoveWithPointId", &UICardHandler::actionMoveWithPointId);
}

void UICardEditHandler::Describe(TypeBuilder<UICardEditHandler>& t)
{
    t.Name("Host.UI.UICardEditHandler").Base<UIButton>();
    t.Saved<Access::None>("enableDrag", &UICardEditHandler::enableDrag);
    t.Saved<Access::None>("horizontalAngle", &UICardEditHandler::horizontalAngle);
    // This list and the next are members of `SurroundingLists`, described here with the card's own
    // fields.
    t.Saved<Access::None>("loopScrollRect", &UICardEditHandler::loopScrollRect);
    t.Saved<Access::None>("scrollRect", &UICardEditHandler::scrollRect);
    t.Saved<Access::None>("panelTrans", &UICardEditHandler::panelTrans);
    t.Saved<Access::None>("agent", &UICardEditHandler::agent);
    t.Saved<Access::None>("originRectTransform", &UICardEditHandler::originRectTransform);
    t.Saved<Access::None>("targetRectTransform", &UICardEditHandler::targetRectTransform);
    t.Field<Access::Write>("actionDragStart", &UICardEditHandler::actionDragStart);
    t.Field<Access::Write>("actionDragEnd", &UICardEditHandler::actionDragEnd);
    t.Method("InitCardEditHandler", &UICardEditHandler::InitCardEditHandler);
    t.Method("SetScrollRect", &UICardEditHandler::SetScrollRect);
    t.Method("SetLoopScrollRect", &UICardEditHandler::SetLoopScrollRect);
    t.Method("SetEnableDrag", &UICardEditHandler::SetEnableDrag);
}

static const Registered<UICheckerboardHandler, UICardBlockHandler, UICardHandler, UICardEditHandler> registered;

}
