/*
 * Checks numbers, finds the pointer and gathers children for the lists.
 */
#include "ui/lists/list_helpers.h"

#include "core/text.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"

namespace Draxen
{

int CheckedListNumber(int number, const char* what, int lowest)
{
    // Two numbers within this limit add up to at most 2^30, which an int still holds.
    constexpr int Highest = 1 << 29;
    if (number < lowest || number > Highest) throw std::out_of_range(Format("a list can't have the {0} {1}", what, number));
    return number;
}

Vector2 PointerIn(const RectTransform& rect, const PointerEvent& event)
{
    Vector2 local;
    RectMath::ScreenToLocal(rect, event.position, event.pressCamera().Get(), local);
    return local;
}

std::vector<Ref<RectTransform>> ActiveChildrenOf(const Transform& parent)
{
    std::vector<Ref<RectTransform>> active;
    for (const Transform* child : parent.children()) {
        // The result is a copy, so a caller can reorder or remove children while going through it.
        if (child->gameObject().activeSelf()) active.emplace_back(child->gameObject().rectTransform());
    }
    return active;
}

}
