/*
 * Passes the drags of one scroll view on to an outer one as well, and lets the direction of each
 * movement decide which of the two stays enabled. The choice is made anew on every drag event and
 * ends with the drag.
 */
#include "ui/lists/nested_scroll_rect.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/controls/scroll_view.h"
#include "host/ui/events/pointer_event.h"

namespace Draxen
{

void NestedScrollRect::Awake()
{
    childScrollRect = gameObject().GetComponent<ScrollView>();
    // The search starts one object higher, as it could otherwise find this object's own view.
    if (!parentScrollRect && transform().parent()) parentScrollRect = transform().parent()->gameObject().InParents<ScrollView>();
}

void NestedScrollRect::OnBeginDrag(PointerEvent& event)
{
    if (parentScrollRect) parentScrollRect->OnBeginDrag(event);
}

void NestedScrollRect::OnDrag(PointerEvent& event)
{
    if (!parentScrollRect) return;
    parentScrollRect->OnDrag(event);
    const float fromUp = Vector2::Angle(event.delta, Vector2::Up);
    const bool isSideways = fromUp > 45 && fromUp < 135;
    // A delta of (10, 2) is about 79 degrees from up and so sideways: a child that isn't up and
    // down stays enabled, and the parent is disabled.
    Enable(isSideways != childIsUpAndDown, isSideways == childIsUpAndDown);
}

void NestedScrollRect::OnEndDrag(PointerEvent& event)
{
    if (parentScrollRect) parentScrollRect->OnEndDrag(event);
    // Otherwise the view that lost this drag would stay disabled after it.
    Enable(true, true);
}

void NestedScrollRect::Enable(bool child, bool parent)
{
    if (childScrollRect) childScrollRect->SetEnabled(child);
    if (parentScrollRect) parentScrollRect->SetEnabled(parent);
}

void NestedScrollRect::Describe(TypeBuilder<NestedScrollRect>& t)
{
    t.Name("NestedScrollRect").Base<Component>();
    t.Saved("parentScrollRect", &NestedScrollRect::parentScrollRect);
    t.Saved("childIsUpAndDown", &NestedScrollRect::childIsUpAndDown);
}

static const Registered<NestedScrollRect> registered;

}
