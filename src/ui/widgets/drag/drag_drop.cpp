/*
 * Carries an item from one numbered slot to another by drag. A begin step goes through Takes,
 * which claims the drag or hands it to the surrounding lists; PickUp then floats a copy on the
 * surface. Moves shift the copy and tell slots through PassOver, and the end step runs PutDown
 * before it reports a swap to the surface. The carrying pointer is a static that the items share,
 * so PutDown has to clear it before another pointer can begin a drag.
 */
#include "ui/widgets/drag/drag_drop.h"

#include "core/engine/game_object_ex.h"
#include "host/assets/instantiate.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"
#include "host/ui/layout/layout_element.h"
#include "host/ui/rect_math.h"

namespace Draxen
{

// The pointer may hit a child of the slot, so the search goes up from the hit object. A pointer
// over nothing gives null.
static Ref<DragDropContainer> ContainerUnder(const PointerEvent& event)
{
    return event.currentHit ? event.currentHit.gameObject->InParents<DragDropContainer>() : nullptr;
}

void DragDropSurface::Register(DragDropItem& item)
{
    item.SetSurface(this);
}

void DragDropItem::Init(DragDropContainer* slot, GameObject* cloneTarget, DragDropSurface* layer)
{
    if (slot) container = slot;
    if (cloneTarget) cloneTargetGameObject = cloneTarget;
    SetSurface(layer);
}

void DragDropItem::SetSurface(DragDropSurface* layer)
{
    if (layer) surface = layer;
}

void DragDropItem::SetThirdDrag(ScrollBase* loopList, ScrollBase* list)
{
    if (loopList) loopScrollRect = loopList;
    if (list) scrollRect = list;
}

void DragDropItem::SetNeedHorizontalAngle(bool need, double angle)
{
    needVerticalAngle = false;
    needHorizontalAngle = need;
    horizontalAngle = angle;
}

// The angle is ignored: the test goes on using horizontalAngle, and what falls outside it counts
// as vertical.
void DragDropItem::SetNeedVerticalAngle(bool need, double)
{
    needHorizontalAngle = false;
    needVerticalAngle = need;
}

// Compares addresses, so a pointer has to keep the same event object from begin to end. False
// while nothing is carried.
bool DragDropItem::IsOtherPointer(const PointerEvent& event)
{
    return curPointerEventData && curPointerEventData.Get() != &event;
}

// Decides the direction once, at begin, so that move and end go the same way as long as the flags
// stay. With needHorizontalAngle and 30 degrees, a delta of (10, 5) lies at about 27 and is taken,
// while (10, 10) lies at 45 and goes to the lists. With neither flag set, both are taken.
bool DragDropItem::Takes(DragStep step, PointerEvent& event)
{
    // The pointer is checked first at begin, because Follows would claim the finger of a drag that
    // is then refused.
    if ((step == DragStep::Begin && IsOtherPointer(event)) || !Follows(step, event)) return false;
    if (step == DragStep::Begin) isHorizontal = IsHorizontalDrag(event.delta, horizontalAngle);
    if ((isHorizontal ? needHorizontalAngle : needVerticalAngle) || (!needHorizontalAngle && !needVerticalAngle)) return true;
    PassToLists(step, event);
    return false;
}

void DragDropItem::PickUp(PointerEvent& event)
{
    // Set even without a clone target, so that an item without a copy also keeps other pointers
    // from beginning.
    curPointerEventData = &event;
    isCarried = true;
    if (!cloneTargetGameObject) return;
    moveGo = Instantiate(cloneTargetGameObject.Get(), &surface->transform(), false);
    if (RectTransform* const rect = moveGo->rectTransform()) {  // it may have filled its slot: it doesn't fill the surface
        // With both anchors in one place the size delta is the size itself, so the copy gets the
        // measured size of the original.
        rect->SetAnchorMax(rect->anchorMin());
        rect->SetSizeDelta(cloneTargetGameObject->rectTransform()->rect().size());
    }
    // The copy floats under the pointer. If it took raycasts, ContainerUnder would find it instead
    // of the slot below.
    GameObjectEx::GetOrAddComponent<CanvasGroup>(*moveGo)->blocksRaycasts = false;
    // Keeps a layout group on the surface from placing the copy itself.
    GameObjectEx::GetOrAddComponent<LayoutElement>(*moveGo)->SetIgnoreLayout(true);
    // Makes up for the different scales of the two parents. With the item at world scale 0.5, the
    // surface at 1 and dragItemScale 1.2, the copy gets a local scale of 0.6, which is 1.2 times
    // the item's.
    const float panelScale = transform().worldScale().x / surface->transform().worldScale().x;
    moveGo->transform().SetLocalScale(Vector3::One * dragItemScale * panelScale);
    surface->curMoveGo = moveGo;
    hasHiddenTarget =
        dragingHideTarget && !transform().IsChildOf(cloneTargetGameObject->transform());  // hidden, it ends its drag
    // Comes after the copying, since a copy of an inactive object would be inactive too.
    if (hasHiddenTarget) cloneTargetGameObject->SetActive(false);
}

void DragDropItem::PutDown()
{
    // An idle item stops here and so leaves the shared pointer of a carried one alone. The test is
    // isCarried and not canDrag, which may change during a drag.
    if (!std::exchange(isCarried, false)) return;
    curPointerEventData = nullptr;
    DestroyLater(std::exchange(moveGo, nullptr).Get());
    if (surface) surface->curMoveGo = nullptr;
    if (std::exchange(hasHiddenTarget, false) && cloneTargetGameObject) cloneTargetGameObject->SetActive(true);
}

// Reports a change of slot once, leave before enter. When an item from slot 2 moves from slot 5 to
// slot 7, slot 5 gets a leave with 2, then slot 7 an enter with 2. A null hovered gives a leave
// alone, and an item without a slot reports nothing.
void DragDropItem::PassOver(const Ref<DragDropContainer>& hovered)
{
    if (!container || hovered.Get() == passContainer.Get()) return;
    // Read before the callbacks, which might give the item another slot.
    const int markId = container->markId;
    if (const Ref<DragDropContainer> left = std::exchange(passContainer, hovered)) left->DragDropItemLeave(markId);
    if (hovered) hovered->DragDropItemEnter(markId);
}

void DragDropItem::OnBeginDrag(PointerEvent& event)
{
    if (!Takes(DragStep::Begin, event)) return;
    // onChangeDrag follows PickUp, so its listener can find the copy in curMoveGo. onBeginDrag
    // runs even if canDrag is false.
    if (canDrag) {
        PickUp(event);
        onChangeDrag();
    }
    onBeginDrag();
}

void DragDropItem::OnDrag(PointerEvent& event)
{
    if (!Takes(DragStep::Move, event) || !canDrag) return;
    PassOver(ContainerUnder(event));
    Vector3 point;
    // The item's own rectangle gives the plane in which the copy moves. If the pointer's ray
    // misses that plane, the copy stays where it was.
    const RectTransform* const plane = moveGo ? gameObject().rectTransform() : nullptr;
    if (plane && RectMath::ScreenToWorld(*plane, event.position, event.pressCamera().Get(), point))
        moveGo->transform().SetPosition(point);
}

void DragDropItem::OnEndDrag(PointerEvent& event)
{
    // Comes before Takes, which may refuse the step, and before the callbacks, which then find the
    // copy let go and the target shown again. The lift of another pointer must not drop the item.
    if (!IsOtherPointer(event)) PutDown();
    if (!Takes(DragStep::End, event)) return;
    if (canDrag) {
        const Ref<DragDropContainer> drop = event.isLost ? nullptr : ContainerUnder(event);
        // A lost drag has no drop, but the slot last passed still gets its leave.
        if (event.isLost) PassOver(nullptr);
        onRestoreDrag();
        // Slots are compared by number, so a drop on the item's own slot swaps nothing.
        if (surface && container && drop && drop->markId != container->markId) {
            // Set first, so that the listener of the swap can read it.
            surface->dropPos = event.position;
            surface->DragDropSwap(container->markId, drop->markId);
        }
    }
    onEndDrag();
}

void DragDropContainer::Describe(TypeBuilder<DragDropContainer>& t)
{
    t.Name("Host.UI.DragDropContainer").Base<Component>();
    t.Saved("markId", &DragDropContainer::markId);
    t.Field<Access::Write>("onDragDropItemEnter", &DragDropContainer::onDragDropItemEnter);
    t.Field<Access::Write>("onDragDropItemLeave", &DragDropContainer::onDragDropItemLeave);
}

void DragDropSurface::Describe(TypeBuilder<DragDropSurface>& t)
{
    t.Name("Host.UI.DragDropSurface").Base<Component>();
    t.Field("curMoveGo", &DragDropSurface::curMoveGo);
    t.Field("dropPos", &DragDropSurface::dropPos);
    t.Field<Access::Write>("onDragDropSwap", &DragDropSurface::onDragDropSwap);
    t.Method("Register", &DragDropSurface::Register);
}

void DragDropItem::Describe(TypeBuilder<DragDropItem>& t)
{
    t.Name("Host.UI.DragDropItem").Base<Component>();
    t.Saved("dragItemScale", &DragDropItem::dragItemScale);
    t.Saved<Access::None>("container", &DragDropItem::container);
    t.Saved<Access::None>("surface", &DragDropItem::surface);
    t.Saved<Access::None>("cloneTargetGameObject", &DragDropItem::cloneTargetGameObject);
    t.Saved<Access::None>("loopScrollRect", &DragDropItem::loopScrollRect);
    t.Saved<Access::None>("scrollRect", &DragDropItem::scrollRect);
    t.Saved<Access::None>("horizontalAngle", &DragDropItem::horizontalAngle);
    t.Saved<Access::None>("needHorizontalAngle", &DragDropItem::needHorizontalAngle);
    t.Saved<Access::None>("needVerticalAngle", &DragDropItem::needVerticalAngle);
    t.Saved<Access::None>("canDrag", &DragDropItem::canDrag);
    t.Saved<Access::None>("dragingHideTarget", &DragDropItem::dragingHideTarget);
    t.Field<Access::Write>("onBeginDrag", &DragDropItem::onBeginDrag);
    t.Field<Access::Write>("onEndDrag", &DragDropItem::onEndDrag);
    t.Field<Access::Write>("onChangeDrag", &DragDropItem::onChangeDrag);
    t.Field<Access::Write>("onRestoreDrag", &DragDropItem::onRestoreDrag);
    t.Method("Init", &DragDropItem::Init);
    t.Method("SetSurface", &DragDropItem::SetSurface);
    t.Method("SetThirdDrag", &DragDropItem::SetThirdDrag);
    t.Method("SetNeedHorizontalAngle", &DragDropItem::SetNeedHorizontalAngle);
    t.Method("SetNeedVerticalAngle", &DragDropItem::SetNeedVerticalAngle);
    t.Method("SetCanDrag", &DragDropItem::SetCanDrag);
    t.Method("SetDragHideTraget", &DragDropItem::SetDragHideTraget);
}

static const Registered<DragDropContainer, DragDropSurface, DragDropItem> registered;

}
