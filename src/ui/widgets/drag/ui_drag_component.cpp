/*
 * Moves one or more transforms along with a pointer drag and gives the drags it declines to the
 * scroll list around it. At each drag step `lists` first says whether the event is followed, then
 * TakesDrag chooses between handling it here and PassToLists. The direction is judged once, at the
 * begin step, and kept in isHorizontal for the steps after it. The movement itself goes through
 * the virtual SetTargetPosition, which the limited variant overrides to keep the result inside a
 * rectangle.
 */
#include "ui/widgets/drag/ui_drag_component.h"

#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "ui/lists/ui_scroll_rect.h"

namespace Draxen
{

void UIDragComponent::Start()
{
    // Stays empty when no list surrounds the object, which is why OnEndDrag tests it before use.
    lists.loopScrollRect = gameObject().InParents<UIScrollRect>().Get();
}

void UIDragComponent::SetTarget(Transform* target)
{
    // A null target keeps the previous one, so this can't be used to detach the component from its
    // object.
    if (target) targetTransform = target;
}

Vector2 UIDragComponent::GetScreenPosition() const
{
    return targetTransform ? PointOnScreen(*targetTransform) : Vector2();
}

void UIDragComponent::SetScreenPosition(Vector2 screenPos)
{
    const Rect screen{0, 0, static_cast<float>(ScreenInfo::width), static_cast<float>(ScreenInfo::height)};
    if (!targetTransform) return;
    // The point is pulled onto the screen before it is converted: on a screen of 1920 by 1080,
    // (2000, -50) becomes (1920, 0).
    targetTransform->SetLocalPosition(PointBeside(*targetTransform, screen.ClosestPoint(screenPos)).WithZ());
}

void UIDragComponent::SetNeedDirectionAndAngle(bool needHorizontal, bool needVertical, float)
{
    // Horizontal wins when both flags are set; All comes only from two false flags. limitAngle
    // keeps its value whatever the last argument says.
    dragDirectionType = needHorizontal ? DragDirectionType::Horizontal
                        : needVertical ? DragDirectionType::Vertical
                                       : DragDirectionType::All;
}

void UIDragComponent::OnClear()
{
    // Runs on destruction too, so the handlers, and what they hold, are let go together with the
    // component.
    onDragBegin = onDragEnd = onDraging = onClick = onPointerDown = onPointerUp = onPointerEnter = onPointerExit = nullptr;
}

bool UIDragComponent::TakesDrag() const
{
    // For Vertical the comparison on the right is false, so only a drag with isHorizontal false
    // passes. enableDrag is read afresh at each step: switching it off during a drag sends the
    // remaining steps to the lists.
    return enableDrag &&
           (dragDirectionType == DragDirectionType::All || isHorizontal == (dragDirectionType == DragDirectionType::Horizontal));
}

void UIDragComponent::OnBeginDrag(PointerEvent& event)
{
    if (!lists.Follows(DragStep::Begin, event)) return;
    // Has to come before TakesDrag, which would otherwise judge by the direction of the previous
    // drag.
    isHorizontal = IsHorizontalDrag(event.delta, limitAngle);
    // An accepted drag without an onDragBegin handler still passes its begin to the lists. That
    // can start a drag in the scroll rect, which OnEndDrag then closes.
    if (TakesDrag() && onDragBegin) return onDragBegin();
    lists.PassToLists(DragStep::Begin, event);
}

void UIDragComponent::OnDrag(PointerEvent& event)
{
    if (!lists.Follows(DragStep::Move, event)) return;
    if (!TakesDrag()) return lists.PassToLists(DragStep::Move, event);
    if (targetTransform) SetTargetPosition(*targetTransform, event);
    // Each target is placed on its own from the same event. In the base class OFFSET moves them
    // side by side, while FOLLOW puts them all onto the pointer.
    for (const Ref<Transform>& other : otherTargetTransform) {
        if (other) SetTargetPosition(*other, event);
    }
    onDraging();
}

void UIDragComponent::OnEndDrag(PointerEvent& event)
{
    if (!lists.Follows(DragStep::End, event)) return;
    if (!TakesDrag()) return lists.PassToLists(DragStep::End, event);
    if (lists.loopScrollRect && lists.loopScrollRect->isDragging()) lists.loopScrollRect->OnEndDrag(event);  // it began there
    onDragEnd();
}

Vector2 UIDragComponent::Moved(const Transform& target, const PointerEvent& event) const
{
    // Both pointer positions are converted before they are subtracted, so the move is in the
    // target's own units: where one unit covers two pixels, a delta of 10 pixels moves it by 5.
    return target.localPosition().XY() + PointBeside(target, event.position) - PointBeside(target, event.position - event.delta);
}

void UIDragComponent::SetTargetPosition(Transform& target, const PointerEvent& event)
{
    const bool follows = updateType == DragPostionUpdateType::FOLLOW;
    target.SetLocalPosition((follows ? PointBeside(target, event.position) : Moved(target, event)).WithZ());
}

void UILimitDragComponent::SetLimitTarget(RectTransform* target)
{
    // Null keeps the old limit. The rectangle is copied below, so a later resize of the target has
    // no effect until this is called again.
    if (!target) return;
    limitTransform = target;
    limit = target->rect();
}

void UILimitDragComponent::SetTargetPosition(Transform& target, const PointerEvent& event)
{
    // updateType plays no part here: a limited target moves by the pointer's offset even when
    // FOLLOW is set.
    Vector2 position = Moved(target, event);
    // Without a limitTransform the saved limit isn't applied, whatever its size. With a limit from
    // (-100, -50) to (100, 50), a position of (130, 20) becomes (100, 20).
    if (limitTransform) {
        if (limit.size() == Vector2()) limit = limitTransform->rect();
        position = limit.ClosestPoint(position);
    }
    target.SetLocalPosition(position.WithZ());
}

void UIDragComponent::Describe(TypeBuilder<UIDragComponent>& t)
{
    t.Name("Host.UI.UIDragComponent").Base<Component>();
    t.Saved<Access::None>("mTargetTransform", &UIDragComponent::targetTransform);
    t.Saved<Access::None>("otherTargetTransform", &UIDragComponent::otherTargetTransform);
    t.Saved<Access::None>("updateType", &UIDragComponent::updateType);
    t.Saved<Access::None>("dragDirectionType", &UIDragComponent::dragDirectionType);
    t.Saved<Access::None>("limitAngle", &UIDragComponent::limitAngle);
    t.Saved("enableDrag", &UIDragComponent::enableDrag);
    t.Field<Access::Write>("onDragBegin", &UIDragComponent::onDragBegin);
    t.Field<Access::Write>("onDragEnd", &UIDragComponent::onDragEnd);
    t.Field<Access::Write>("onDraging", &UIDragComponent::onDraging);
    t.Field<Access::Write>("onClick", &UIDragComponent::onClick);
    t.Field<Access::Write>("onPointerDown", &UIDragComponent::onPointerDown);
    t.Field<Access::Write>("onPointerUp", &UIDragComponent::onPointerUp);
    t.Field<Access::Write>("onPointerEnter", &UIDragComponent::onPointerEnter);
    t.Field<Access::Write>("onPointerExit", &UIDragComponent::onPointerExit);
    t.Method("SetTarget", &UIDragComponent::SetTarget);
    t.Method("GetScreenPosition", &UIDragComponent::GetScreenPosition);
    t.Method("SetScreenPosition", &UIDragComponent::SetScreenPosition);
    t.Method("SetNeedDirectionAndAngle", &UIDragComponent::SetNeedDirectionAndAngle);
}

void UILimitDragComponent::Describe(TypeBuilder<UILimitDragComponent>& t)
{
    t.Name("Host.UI.UILimitDragComponent").Base<UIDragComponent>();
    t.Saved<Access::None>("mLimitTransform", &UILimitDragComponent::limitTransform);
    t.Saved<Access::None>("limit", &UILimitDragComponent::limit);
    t.Method("SetLimitTarget", &UILimitDragComponent::SetLimitTarget);
}

static const Registered<UIDragComponent, UILimitDragComponent> registered;

}
