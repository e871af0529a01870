#include "ui/widgets/drag/drag_helpers.h"

#include "host/device/screen_info.h"
#include "host/scene/game_object.h"
#include "host/ui/events/event_system.h"

namespace Draxen
{

ReferenceScale ReferenceScale::OfScreen()
{
    const int width = std::max(1, ScreenInfo::width), height = std::max(1, ScreenInfo::height);
    const bool isWide = width / height > 1;  // in whole numbers: panels are made for the switch at 2 to 1
    return {{static_cast<float>(width / 2), static_cast<float>(height / 2)},
            isWide ? 1080 / static_cast<float>(height) : 1920 / static_cast<float>(width)};
}

bool IsHorizontalDrag(Vector2 delta, double degrees)
{
    const float angle = std::abs(std::atan2(delta.y, delta.x)) * Mathx::RadiansToDegrees;
    return angle < degrees || 180 - angle < degrees;
}

static void Pass(DragStep step, PointerEvent& event, ScrollBase* list)
{
    if (!list) return;
    switch (step) {
        case DragStep::Begin: return list->OnBeginDrag(event);
        case DragStep::Move: return list->OnDrag(event);
        case DragStep::End: return list->OnEndDrag(event);
    }
}

void SurroundingLists::PassToLists(DragStep step, PointerEvent& event)
{
    const bool hasRowLeft = step == DragStep::End && event.dragged && !event.dragged->activeInHierarchy();
    if (hasRowLeft && loopScrollRect && loopScrollRect->IsActive() && loopScrollRect->isDragging())
        EventSystem::HandOnDrag(event, *loopScrollRect);  // a recycling list goes on following the finger
    else
        Pass(step, event, loopScrollRect.Get());
    Pass(step, event, scrollRect.Get());
}

}
