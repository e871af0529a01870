/*
 * Drives a `FlowmapComponent` from its own transform, through the host's callbacks. `Awake` claims
 * the trail if there is none yet, `Update` advances it and publishes the position to the shaders,
 * and `LateUpdate` draws the pass. `OnDestroy` ends the trail and resets the shared switches.
 */
#include "render/environment/trails/flowmap_entity.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "movement/areas/area_component.h"
#include "render/environment/trails/flowmap_component.h"
#include "render/property_id.h"

namespace Draxen
{

void FlowmapEntity::Awake()
{
    if (!AppFacade::qualityManager) FlowmapComponent::flowmapOn = true;
    // Must come before `GetInstanceOrCreate`, after which an instance would be found. It also
    // replaces the saved value.
    enable = !FlowmapComponent::TryGetInstance();
    if (!enable) return;
    flowmapComponent = FlowmapComponent::GetInstanceOrCreate(&transform());
    flowmapComponent->isInGrassSea = true;
    Area::AreaComponent::target = &transform();
}

void FlowmapEntity::Update()
{
    if (!enable || !flowmapComponent) return;
    flowmapComponent->Update();
    UpdatePlayerPos();
}

void FlowmapEntity::UpdatePlayerPos()
{
    const Vector3 position = transform().position();
    if (std::exchange(lastPosition, position) != position) timeLastFixedUpdate = Time::fixedTime;
    // Is 1 during movement and fades to 0 over the next second: 0.25 s after the last movement it
    // is 0.75.
    const float motion = Mathx::Clamp01(timeLastFixedUpdate - Time::fixedTime + 1);
    ShaderGlobals::SetVector("_PlayerPos"_id, {position.x, position.y, position.z, motion});
}

void FlowmapEntity::LateUpdate()
{
    // The targets stay null until the quality and the shader allow the trail, so there may be
    // nothing to draw into.
    if (!enable || !flowmapComponent || !flowmapComponent->flowmapDst()) return;
    Graphics::Blit(flowmapComponent->flowmapSrc().Get(), flowmapComponent->flowmapDst().Get(),
                   flowmapComponent->flowmapMaterial.Get());
}

void FlowmapEntity::OnDestroy()
{
    if (flowmapComponent) flowmapComponent->OnDestroy();
    if (!AppFacade::qualityManager) FlowmapComponent::flowmapOn = false;
    Area::AreaComponent::target = nullptr;
}

void FlowmapEntity::Describe(TypeBuilder<FlowmapEntity>& t)
{
    t.Name("FlowmapEntity").Base<Component>();
    t.Saved("enable", &FlowmapEntity::enable);
}

static const Registered<FlowmapEntity> registered;

}
