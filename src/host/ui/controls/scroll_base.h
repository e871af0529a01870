#pragma once

#include "host/object/event.h"
#include "host/ui/controls/scroll_math.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/ui_component.h"

namespace host
{

class Scrollbar;

enum class ScrollbarVisibility : int { Permanent, AutoHide, AutoHideAndExpandViewport, AutoHideAndNotShowStatic };

/// Moves a larger rectangle behind its viewport: by dragging, flinging, the wheel and scrollbars.
class ScrollBase : public UiComponent, public IPotentialDrag, public IBeginDrag, public IDrag, public IEndDrag, public IScroll
{
public:
    Ref<RectTransform> content;
    bool horizontal = true, vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f;  // seconds that springing back takes, about
    bool inertia = true;
    float decelerationRate = 0.135f;  // what a second leaves of the velocity
    float scrollSensitivity = 1;
    Vector2 velocity;               // units per second
    Event<Vector2> onValueChanged;  // with the normalized position

    Ref<RectTransform> viewport() const { return viewport_; }  // none: its own rectangle
    void SetViewport(RectTransform* rect);
    Ref<Scrollbar> scrollbar(int axis) const { return Side(axis).bar; }
    void SetScrollbar(int axis, Scrollbar* bar);
    ScrollbarVisibility scrollbarVisibility(int axis) const { return Side(axis).visibility; }
    void SetScrollbarVisibility(int axis, ScrollbarVisibility visibility);
    float scrollbarSpacing(int axis) const { return Side(axis).spacing; }
    void SetScrollbarSpacing(int axis, float spacing);

    Vector2 normalizedPosition() { return {normalizedPosition(0), normalizedPosition(1)}; }
    virtual float normalizedPosition(int axis);  // 0 at the left or bottom end
    void SetNormalizedPosition(Vector2 position);
    virtual void SetNormalizedPosition(float value, int axis);
    virtual void StopMovement() { velocity = {}; }
    bool isDragging() const { return dragging; }
    RectTransform& viewRect() const;

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

    void Rebuild(CanvasStep step) override;
    void ArrangeChildren(int axis) override;
    static void Describe(TypeBuilder<ScrollBase>& t);

    struct Bar {
        Ref<Scrollbar> bar;
        ScrollbarVisibility visibility = ScrollbarVisibility::Permanent;
        float spacing = 0;
        int listener = 0;      // to its value
        bool expands = false;  // the viewport grows into its place
        float thickness = 0;
        static void Describe(TypeBuilder<Bar>& t);
    };

protected:
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnRectDimensionsChanged() override;

    bool IsActiveWithContent() const { return IsActive() && content; }
    void SetContentAnchoredPosition(Vector2 position);
    void ShiftContent(Vector2 by);  // a drag goes on from there, and doesn't take it for speed
    virtual const ScrollMath& UpdateBounds();
    /// The same around each move of the content: here a list may add and drop cells.
    virtual void UpdateContent() { UpdateBounds(); }
    /// What would bring the content back to the edges if it stood there.
    virtual Vector2 EdgeOffsetAt(Vector2 position) const;
    virtual float MoveTo(int axis, float normalized) const { return boxes.MoveTo(axis, normalized); }
    virtual float rubberBandScale() const { return 1; }
    void UpdateLayout();  // unless that has happened since it was enabled
    /// Whether this is the pointer that drags: of several fingers the last to begin.
    bool Follows(const PointerEvent& event) const;
    /// Where that pointer is in the viewport. False for all others.
    bool FindPointer(PointerEvent& event, Vector2& local);
    void DragTo(Vector2 local);

    // the steps of a frame; `offset` is how far the content has been pulled over the edges
    Vector2 MoveFreely(Vector2 offset);  // changes the velocity and returns the next position
    void MeasureDragVelocity();
    void TellChanges(Vector2 offset);
    void Remember();  // as if listeners had been told

    // of scrollbars
    void UpdateBars(Vector2 offset);
    virtual void ShowBars();
    virtual float barSize(int axis, Vector2 offset) const;  // the visible part of the whole
    virtual bool IsBarNeeded(int axis) const { return boxes.IsNeeded(axis); }

    ScrollMath boxes;
    Vector2 dragStart, contentStart;  // the pointer in the viewport, and the content's place then
    Vector2 toldPosition;             // of the content, when listeners last heard of it
    ScrollMath told;                  // the boxes then
    bool dragging = false;
    int finger = 0;  // that it follows then

private:
    void Listen(int axis), StopListening(int axis);
    void OnScrollbarMoved(int axis, float value);
    void MarkForRebuild();
    void MeasureBars();

    Bar& Side(int axis) { return axis == 0 ? horizontalBar : verticalBar; }
    const Bar& Side(int axis) const { return axis == 0 ? horizontalBar : verticalBar; }

    Ref<RectTransform> viewport_;
    Bar horizontalBar, verticalBar;
    bool hasBeenLaidOut = false;
};

}
