#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"
#include "host/scene/routine.h"
#include "ui/framework/i_clear.h"
#include "ui/widgets/drag/drag_helpers.h"

namespace Draxen
{

/// A row or column of items that comes to rest with one of them in the centre of the view.
class CenterScrollRect : public DZ::Core::DZBehaviour, public IBeginDrag, public IDrag, public IEndDrag, public IClear
{
public:
    enum class Axis : int { Horizontal, Vertical };

    Ref<RectTransform> contentRect, viewRect;
    Vector2 childSize;
    Axis axis = Axis::Vertical;
    float elasticity = 0.1f;  // seconds that springing back takes, about
    float maxOffset = 50;     // how far it can be pulled over an end
    bool inertia = true;
    float decelerationRate = 0.01f;  // what a second leaves of the velocity
    float triggleSpeed = 100;        // slower than this it glides to the nearest item
    float adsorbSpeed = 0.05f;       // the part of the remaining glide that a frame makes
    Callback<void(int)> onIndexChanged;

    void SetIndex(int index);
    Routine DelaySetIndexImmediately(int index);  // at the end of the frame
    int GetIndex();                               // ends a scroll first
    void ImmediatelyStopScroll();

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnClear() override { onIndexChanged = nullptr; }

    static void Describe(TypeBuilder<CenterScrollRect>& t);

protected:
    void LateUpdate() override;
    void OnDisable() override;

    virtual void OnContentMoved() {}
    float DistanceFromCentre(const Transform& item) const;

private:
    static constexpr float maxFloat = 100000;

    struct Nearest {
        int index = 0;
        float distance = 0;
    };

    int along() const { return axis == Axis::Horizontal ? 0 : 1; }
    bool MayDrag(DragStep step, PointerEvent& event);
    float position() const;  // of the content along the axis
    void MoveContentTo(float to);
    float Centre() const;
    float PositionOf(int index) const;
    void JumpTo(int index);
    Nearest FindNearest() const;
    float CalculateOffset(float at) const;  // what brings the first and the last item back to the centre
    float RubberDelta(float over) const;
    void Coast(float deltaTime);
    void Glide();
    void EndGlide();

    int curIndex = 0, targetIndex = 0;
    float placedFor = 0;  // the view's centre when the content was placed
    float velocity = 0, adsorbDistance = 0;
    float pointerStartLocalCursor = 0, contentStartPosition = 0, prevPosition = 0;
    FirstFinger finger{this};
    bool isInScrolling = false;  // from the start of a drag to the end of the glide
    bool inDragging = false, inAdsorbing = false;
};

/// A `CenterScrollRect` whose items shrink with their distance from the centre.
class CenterScaleScrollRect : public CenterScrollRect
{
public:
    float scaleDistance = 1000;  // at which nothing is left
    float scaleRate = 1;         // of a column
    float scaleMin = 0.3f;

    static void Describe(TypeBuilder<CenterScaleScrollRect>& t);

protected:
    void OnEnable() override { OnContentMoved(); }
    void LateUpdate() override { CenterScrollRect::LateUpdate(), ScaleItems(); }
    void OnContentMoved() override;

private:
    void ScaleItems();

    std::vector<std::pair<Ref<Transform>, float>> scaled;  // each item and its scale
};

}
