#pragma once

#include "core/names.h"
#include "host/object/callback.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/ui_component.h"

namespace Draxen::PCCameraTool
{

// Both tell the pointer's distance from the left edge of their rectangle, whose pivot is its centre. It may lie outside.

/// Takes the clicks and drags on the timeline's ruler.
class TimeInfoMouseHandler : public UiComponent, public IPointerClick, public IDrag
{
public:
    Callback<void(float)> OnClick, OnMouseDrag;

    void OnPointerClick(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    static void Describe(TypeBuilder<TimeInfoMouseHandler>& t);
};

/// Takes the wheel, drags with the middle button and left clicks over the timeline's tracks.
class TimelineScrollHandler : public UiComponent, public IScroll, public IDrag, public IPointerClick
{
public:
    Callback<void(PointerEvent&, float)> OnScrollEvent, OnDragEvent;
    Callback<void(PointerEvent&)> OnDoubleClick;
    Callback<void()> OnClick;

    float GetCurTimePos(const PointerEvent& event) const;

    void OnScroll(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;

    static void Describe(TypeBuilder<TimelineScrollHandler>& t);
};

float PointerX(const RectTransform& rect, const PointerEvent& event);  // from the rectangle's pivot

}
