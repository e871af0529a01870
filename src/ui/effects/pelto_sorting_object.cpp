/*
 * Turns an authored sorting order into an offset from a panel's order and applies it to the
 * renderer, or else to the canvas, of the same object. The authored value is cached once, by Awake
 * or by the first SetSortingOrder, because `sortIndex` is overwritten with each result.
 */
#include "ui/effects/pelto_sorting_object.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"

namespace Draxen
{

void PeltoSortingObject::Awake()
{
    if (!Find() || cacheIndex) return;
    Apply(sortIndex);
    cacheSortIndex = sortIndex;
    cacheIndex = true;
}

void PeltoSortingObject::SetSortingOrder(int index)
{
    effect = nullptr;
    if (!cacheIndex) cacheSortIndex = sortIndex, cacheIndex = true;
    if (!Find()) return;
    // An authored 20002 in a panel at 20100 gives 20100 + 20002 - 20000 = 20102. Starting from the
    // cached value keeps repeated calls from adding up.
    sortIndex = index + cacheSortIndex - SORT_INDEX_BASE;
    Apply(sortIndex);
}

void PeltoSortingObject::RiseAbovePanelOf(Transform& wholeEffect)
{
    effect = &wholeEffect;
    OnEnable();
}

void PeltoSortingObject::OnEnable()
{
    // The search starts at the effect's parent, so a canvas on the effect itself is not taken for
    // the panel. Under an inactive parent `effect` stays set and the next OnEnable tries again;
    // SetSortingOrder clears it.
    const Transform* const around = effect ? effect->parent() : nullptr;
    if (!around || !around->gameObject().activeInHierarchy()) return;
    if (const auto panel = around->gameObject().InParents<Canvas>()) SetSortingOrder(panel->drawnOrder() + 1);
}

bool PeltoSortingObject::Find()
{
    if (!r) r = gameObject().GetComponent<Renderer>();
    if (!r && !canvas) canvas = gameObject().GetComponent<Canvas>();
    return r || canvas;
}

void PeltoSortingObject::Apply(int order)
{
    if (r) {
        r->sortingOrder = order;
    } else {
        canvas->overrideSorting = true;
        canvas->sortingOrder = order;
    }
}

void PeltoSortingObject::Describe(TypeBuilder<PeltoSortingObject>& t)
{
    t.Name("RodezSortingObject").Base<Component>().Alias("PeltoSortingObject");
    t.Saved("sortIndex", &PeltoSortingObject::sortIndex);
    t.Saved<Access::None>("cacheSortIndex", &PeltoSortingObject::cacheSortIndex);  // for copies of a part that is in use
    t.Saved<Access::None>("cacheIndex", &PeltoSortingObject::cacheIndex);
    t.Method("SetSortingOrder", &PeltoSortingObject::SetSortingOrder);
}

static const Registered<PeltoSortingObject> registered;

}
