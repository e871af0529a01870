#include "render/environment/trails/flowmap_area.h"

#include "host/object/describe.h"
#include "render/environment/trails/flowmap_component.h"

namespace Draxen
{

static void EnterGrassSea()
{
    if (const auto flowmap = FlowmapComponent::TryGetInstance()) flowmap->OnEnterGrassArea();
}

static void LeaveGrassSea()
{
    if (const auto flowmap = FlowmapComponent::TryGetInstance()) flowmap->OnLeaveGrassArea();
}

void FlowmapArea::Awake()
{
    actionEnterArea.Add(&EnterGrassSea);
    actionLeaveArea.Add(&LeaveGrassSea);
}

FlowmapArea::AreaList* FlowmapArea::areaList()
{
    static AreaList stack;
    return &stack;
}

void FlowmapArea::Describe(TypeBuilder<FlowmapArea>& t)
{
    t.Name("FlowmapArea").Base<AreaComponent>();
}

static const Registered<FlowmapArea> registered;

}
