#include "render/environment/trails/flowmap_area.h"

#include "host/object/describe.h"
#include "render/environment/trails/flowmap_component.h"

namespace Draxen
{

void FlowmapArea::ApplyValue(bool)
{
    if (const auto flowmap = FlowmapComponent::TryGetInstance()) flowmap->OnEnterGrassArea();
}

void FlowmapArea::ApplyDefault(bool)
{
    if (const auto flowmap = FlowmapComponent::TryGetInstance()) flowmap->OnLeaveGrassArea();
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
