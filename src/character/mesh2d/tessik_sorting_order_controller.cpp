/*
 * Stores one sorting order and hands it to the renderers found at that moment, when the component
 * awakes and whenever the order changes. No list of renderers is kept between calls.
 */
#include "character/mesh2d/tessik_sorting_order_controller.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void TessikSortingOrderController::SetSortingOrder(int order)
{
    // Setting the same value again does nothing, so it can't be used to reach renderers added
    // since the last change.
    if (order == sortingOrder_) return;
    sortingOrder_ = order;
    Apply();
}

void TessikSortingOrderController::Apply() const
{
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers, !gameObject().activeInHierarchy());  // of a hidden object also those that will show with it
    for (const Ref<Renderer>& renderer : renderers) renderer->sortingOrder = sortingOrder_;
}

void TessikSortingOrderController::Describe(TypeBuilder<TessikSortingOrderController>& t)
{
    t.Name("TessikSortingOrderController").Base<Component>().Alias("CreatureSortingOrderController");
    t.Saved<Access::None>("m_sortingOrder", &TessikSortingOrderController::sortingOrder_);
    // Goes through the setter and so reaches the renderers at once, while the saved field above is
    // the bare number, which `Awake` applies.
    t.Property("sortingOrder", &TessikSortingOrderController::sortingOrder, &TessikSortingOrderController::SetSortingOrder);
}

static const Registered<TessikSortingOrderController> registered;

}
