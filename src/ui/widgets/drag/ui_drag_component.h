#pragma once

#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

enum class DragPostionUpdateType : int { OFFSET, FOLLOW };  // by the pointer's move, or onto the pointer
enum class DragDirectionType : int { All, Horizontal, Vertical };

/// Moves objects with a drag. Drags in a direction that it doesn't accept go to the list around it.
class UIDragComponent : public Component,
                        public IBeginDrag,
                        public IDrag,
                        public IEndDrag,
                        public IPointerClick,
                        public IPointerDown,
                        public IPointerUp,
                        public IPointerEnter,
                        public IPointerExit,
                        public IClear
{
public:
    Ref<Transform> targetTransform;
    std::vector<Ref<Transform>> otherTargetTransform;
    DragPostionUpdateType updateType = DragPostionUpdateType::OFFSET;
    DragDirectionType dragDirectionType = DragDirectionType::All;
    float limitAngle = 50;  // degrees from the x axis that count as horizontal
    bool enableDrag = true;
    Callback<void()> onDragBegin, onDragEnd, onDraging, onClick, onPointerDown, onPointerUp, onPointerEnter, onPointerExit;

    void SetTarget(Transform* target);
    Vector2 GetScreenPosition() const;
    void SetScreenPosition(Vector2 screenPos);
    void SetNeedDirectionAndAngle(bool needHorizontal, bool needVertical, float unusedAngle);
    void OnClear() override;

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnPointerClick(PointerEvent&) override { onClick(); }
    void OnPointerDown(PointerEvent&) override { onPointerDown(); }
    void OnPointerUp(PointerEvent&) override { onPointerUp(); }
    void OnPointerEnter(PointerEvent&) override { onPointerEnter(); }
    void OnPointerExit(PointerEvent&) override { onPointerExit(); }

    static void Describe(TypeBuilder<UIDragComponent>& t);

protected:
    void Start() override;
    void OnDestroy() override { OnClear(); }
    virtual void SetTargetPosition(Transform& target, const PointerEvent& event);
    Vector2 Moved(const Transform& target, const PointerEvent& event) const;

private:
    bool TakesDrag() const;

    SurroundingLists lists{this};
    bool isHorizontal = false;
};

/// Keeps the local position of what it drags inside a rectangle.
class UILimitDragComponent : public UIDragComponent
{
public:
    void SetLimitTarget(RectTransform* target);

    static void Describe(TypeBuilder<UILimitDragComponent>& t);

protected:
    void SetTargetPosition(Transform& target, const PointerEvent& event) override;

private:
    Ref<RectTransform> limitTransform;
    Rect limit;  // the template's; if that has none, `limitTransform`'s at the first use
};

}
