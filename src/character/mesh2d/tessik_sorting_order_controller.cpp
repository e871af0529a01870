#include "character/mesh2d/tessik_sorting_order_controller.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

namespace Draxen
{

void TessikSortingOrderController::SetSortingOrder(int order)
{
    if (order == m_sortingOrder) return;
    m_sortingOrder = order;
    Apply();
}

void TessikSortingOrderController::Apply() const
{
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) renderer->sortingOrder = m_sortingOrder;
}

void TessikSortingOrderController::Describe(TypeBuilder<TessikSortingOrderController>& t)
{
    t.Name("TessikSortingOrderController").Base<Component>().Alias("CreatureSortingOrderController");
    t.Saved<Access::None>("m_sortingOrder", &TessikSortingOrderController::m_sortingOrder);
    t.Property("sortingOrder", &TessikSortingOrderController::sortingOrder, &TessikSortingOrderController::SetSortingOrder);
}

static const Registered<TessikSortingOrderController> registered;

}
