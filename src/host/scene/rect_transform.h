#pragma once

#include "host/scene/transform.h"

namespace host
{

/// What a node of the interface has beyond its pose.
struct RectBlock {
    Vector2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f};
    Vector2 anchoredPosition, sizeDelta{100, 100};
    Vector2 size;  // follows from the others and the parent's
};

/// The transform of an object in the interface. Every transform is built as one; those without a rectangle are reached by
/// `GameObject::rectTransform` as none, so ask there instead of casting.
class RectTransform final : public Transform
{
public:
    // independent of one another; the size and the local position follow from them
    Vector2 anchorMin() const { return rectangle->anchorMin; }
    Vector2 anchorMax() const { return rectangle->anchorMax; }
    Vector2 pivot() const { return rectangle->pivot; }
    Vector2 anchoredPosition() const { return rectangle->anchoredPosition; }
    Vector2 sizeDelta() const { return rectangle->sizeDelta; }
    Vector3 anchoredPosition3D() const { return rectangle->anchoredPosition.WithZ(localPosition_.z); }
    void SetAnchorMin(Vector2 anchor) { Set(&RectBlock::anchorMin, anchor); }
    void SetAnchorMax(Vector2 anchor) { Set(&RectBlock::anchorMax, anchor); }
    void SetPivot(Vector2 pivot) { Set(&RectBlock::pivot, pivot); }
    void SetAnchoredPosition(Vector2 position) { Set(&RectBlock::anchoredPosition, position); }
    void SetSizeDelta(Vector2 size) { Set(&RectBlock::sizeDelta, size); }
    void SetAnchoredPosition3D(Vector3 position);

    Rect rect() const;                                          // in its own space, whose origin is the pivot
    void GetWorldCorners(std::span<Vector3, 4> corners) const;  // bottom left, top left, top right, bottom right
    Bounds BoundsIn(const Transform& space) const;              // the smallest box around its corners there
    Rect RectIn(const Transform& space) const;

    static void Describe(TypeBuilder<RectTransform>& t);

private:
    friend class GameObject;
    friend class Transform;

    RectTransform() = default;

    void Set(Vector2 RectBlock::* value, Vector2 to);
    void AddRectangle();
    Vector2 AnchorPoint() const;  // in the parent's space
    void TakeLocalPosition();     // it was set: `anchoredPosition` follows
    /// Size and place follow from the five values and the parent. Those of the children change only with the size or pivot.
    void Refresh(bool hasOtherPivot = false);
    void Place(bool hasOtherPivot, std::vector<Component*>& listeners);
    void TellParentChanged() const;
    void TellChildrenChanged() const;
    static void Tell(const std::vector<Component*>& listeners, void (Component::*hook)());
};

}
