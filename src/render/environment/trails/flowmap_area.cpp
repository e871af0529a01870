/*
 * Ties entering and leaving a field to static handlers of the flowmap component, so the fields
 * share one state and need no instance.
 */
#include "render/environment/trails/flowmap_area.h"

#include "host/object/describe.h"
#include "render/environment/trails/flowmap_component.h"

namespace Draxen
{

void FlowmapArea::Awake()
{
    actionEnterArea.Add(&FlowmapComponent::OnEnterGrassArea);
    actionLeaveArea.Add(&FlowmapComponent::OnLeaveGrassArea);
}

void FlowmapArea::Describe(TypeBuilder<FlowmapArea>& t)
{
    t.Name("FlowmapArea").Base<AreaComponent>();
}

static const Registered<FlowmapArea> registered;

}
