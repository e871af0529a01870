#pragma once

#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

class DragDropItem;

/// A numbered slot. Its callbacks get the number of the dragged item's own slot.
class DragDropContainer : public Component, public IClear
{
public:
    int markId = 0;
    Callback<void(int)> onDragDropItemEnter, onDragDropItemLeave;

    void DragDropItemEnter(int fromMarkId) { onDragDropItemEnter(fromMarkId); }
    void DragDropItemLeave(int fromMarkId) { onDragDropItemLeave(fromMarkId); }
    void OnClear() override { onDragDropItemEnter = onDragDropItemLeave = nullptr; }

    static void Describe(TypeBuilder<DragDropContainer>& t);

protected:
    void OnDestroy() override { OnClear(); }
};

/// The layer on which a dragged item's copy floats. It reports drops on another slot.
class DragDropSurface : public Component, public IClear
{
public:
    Callback<void(int from, int to)> onDragDropSwap;
    Ref<GameObject> curMoveGo;
    Vector2 dropPos;  // of the last swap, on the screen

    void Register(DragDropItem& item);
    void DragDropSwap(int fromMarkId, int toMarkId) { onDragDropSwap(fromMarkId, toMarkId); }
    void OnClear() override { onDragDropSwap = nullptr; }

    static void Describe(TypeBuilder<DragDropSurface>& t);

protected:
    void OnDestroy() override { OnClear(); }
};

/// Something that the player can carry from one slot to another. Only one is carried at a time.
class DragDropItem : public Component, public IBeginDrag, public IDrag, public IEndDrag, public IClear, public SurroundingLists
{
public:
    Callback<void()> onBeginDrag, onEndDrag;
    Callback<void()> onChangeDrag, onRestoreDrag;  // only while `canDrag`
    float dragItemScale = 1.2f;

    DragDropItem() : SurroundingLists(this) {}

    // Null arguments change nothing.
    void Init(DragDropContainer* slot, GameObject* cloneTarget, DragDropSurface* layer);
    void SetSurface(DragDropSurface* layer);
    void SetThirdDrag(ScrollBase* loopList, ScrollBase* list);

    void SetNeedHorizontalAngle(bool need, double angle);
    void SetNeedVerticalAngle(bool need, double unusedAngle);  // vertical is what is not horizontal
    void SetCanDrag(bool value) { canDrag = value; }
    void SetDragHideTraget(bool value) { dragingHideTarget = value; }
    void OnClear() override { onBeginDrag = onEndDrag = onChangeDrag = onRestoreDrag = nullptr; }

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    static void Describe(TypeBuilder<DragDropItem>& t);

protected:
    void OnDestroy() override { OnClear(); }

private:
    static bool IsOtherPointer(const PointerEvent& event);
    bool Takes(DragStep step, PointerEvent& event);
    void PickUp(PointerEvent& event);
    void PutDown();
    void PassOver(const Ref<DragDropContainer>& hovered);

    inline static Ref<PointerEvent> curPointerEventData;  // that carries an item

    Ref<DragDropContainer> container, passContainer;  // the one that it lies in, and the one under the pointer
    Ref<DragDropSurface> surface;
    Ref<GameObject> cloneTargetGameObject, moveGo;
    double horizontalAngle = 30;
    bool needHorizontalAngle = false, needVerticalAngle = false;
    bool canDrag = true, dragingHideTarget = false;
    bool isHorizontal = false, isCarried = false, hasHiddenTarget = false;
};

}
