/*
 * Combines the groups on the way up from an object into one alpha and one answer about input. The
 * alpha follows links that Surround leaves when the canvas is arranged; input walks the live tree
 * instead. The setters tell what is below only when a value changes.
 */
#include "host/ui/canvas_group.h"

#include "host/object/describe.h"
#include "host/scene/game_object.h"

namespace host
{

void CanvasGroup::SetInteractable(bool interactable)
{
    if (std::exchange(interactable_, interactable) != interactable) TellBelow();
}

void CanvasGroup::SetIgnoreParentGroups(bool ignore)
{
    if (std::exchange(ignoreParentGroups_, ignore) != ignore) TellBelow();
}

float CanvasGroup::TotalAlpha() const
{
    // Two nested groups at 0.5 give 0.25.
    return above && !ignoreParentGroups_ ? alpha * above->TotalAlpha() : alpha;
}

bool CanvasGroup::AllowsInput(const Transform& transform)
{
    for (const Transform* at = &transform; at; at = at->parent()) {
        const Ref<CanvasGroup> group = at->gameObject().GetComponent<CanvasGroup>();
        if (!group || !group->enabled()) continue;
        // Tested before the ignore flag: a group that ignores its parents still refuses for
        // itself.
        if (!group->interactable_) return false;
        if (group->ignoreParentGroups_) return true;
    }
    return true;
}

void CanvasGroup::Surround(CanvasPlace& own, CanvasPlace& below) const
{
    // Read before the next line replaces it with this group.
    above = own.group;
    own.group = below.group = this;
}

void CanvasGroup::Describe(TypeBuilder<CanvasGroup>& t)
{
    t.Name("Host.UI.CanvasGroup").Base<UiComponent>();
    t.Saved("alpha", &CanvasGroup::alpha);
    t.Saved("blocksRaycasts", &CanvasGroup::blocksRaycasts);
    t.SavedProperty("interactable", &CanvasGroup::interactable_, &CanvasGroup::interactable, &CanvasGroup::SetInteractable);
    t.SavedProperty("ignoreParentGroups", &CanvasGroup::ignoreParentGroups_, &CanvasGroup::ignoreParentGroups,
                    &CanvasGroup::SetIgnoreParentGroups);
}

static const Registered<CanvasGroup> registered;

}
