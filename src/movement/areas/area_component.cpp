/*
 * Follows a target through areas of the scene and applies or takes back what each area stands for.
 * `OnUpdate` compares the present state with `inRange` and, on a change, calls `OnEnterArea` or
 * `OnLeaveArea`. These raise the events and keep the stack of the area's kind, whose top decides
 * the values; the default returns when the stack is empty. The derived classes switch a shader
 * keyword and the shadow mode in this way.
 */
#include "movement/areas/area_component.h"

#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/object/describe.h"
#include "host/physics/colliders_2d.h"
#include "host/render/materials/shader_globals.h"
#include "host/scene/game_object.h"
#include "movement/areas/area_manager.h"
#include "render/shadows/shadow_manager.h"
#include "script/voxels/voxel_data.h"

#include <algorithm>

namespace Draxen::Area
{

using VoxelRuntime::VoxelDefineData;

static constexpr char DEPTH_DECAL[] = "_DEPTH_DECAL";

void AreaComponent::OnEnable()
{
    if (AppFacade::areaManager) AppFacade::areaManager->RegisterArea(this);
    // Without a matching collider `shape` stays empty, and the area is never entered.
    if (trigger == Trigger::polygon) shape = gameObject().GetComponent<PolygonCollider2D>();
    if (trigger == Trigger::circle) shape = gameObject().GetComponent<CircleCollider2D>();
}

void AreaComponent::OnDisable()
{
    if (AppFacade::areaManager) AppFacade::areaManager->UnRegisterArea(this);
    if (std::exchange(inRange, false)) OnLeaveArea();  // a far area that is unloaded changes nothing where the target stands
}

void AreaComponent::OnUpdate()
{
    if (disabled) return;
    if (const auto me = AppFacade::me(); me && !target) target = me->positionAgent;
    // The order matters: `InRange()` uses the target without a check.
    if (!target || !shape || InRange() == inRange) return;
    inRange = !inRange;
    inRange ? OnEnterArea() : OnLeaveArea();
}

bool AreaComponent::InRange() const
{
    return InRange(target->position());
}

bool AreaComponent::InRange(Vector3 point) const
{
    // The height is tested against the world's y, the outline against x and z.
    if (height != 0 && !VoxelDefineData::IsAtHeight(point.y, transform().position().y, height)) return false;
    return shape && shape->Contains(point.XZ());
}

void AreaComponent::OnEnterArea()
{
    const Ref<AreaComponent> self = this;
    // Fetched before the event, whose handlers may destroy this area. The stacks of the kinds
    // below are static and outlive it.
    AreaList* const stack = areaList();
    actionEnterArea.Raise();
    // An area already on the stack is not added again, so one removal is enough.
    if (!self || !stack || std::ranges::find(*stack, self) != stack->end()) return;
    stack->push_back(self);
    ApplyValue(true);
}

void AreaComponent::OnLeaveArea()
{
    const Ref<AreaComponent> self = this;
    AreaList* const stack = areaList();
    actionLeaveArea.Raise();
    if (!stack || stack->empty()) return;
    // With A, B and C on the stack, leaving B changes nothing, while leaving C applies B again.
    const bool wasTop = stack->back() == self;
    if (std::erase(*stack, self) == 0) return;
    if (stack->empty())
        ApplyDefault(true);
    else if (wasTop && stack->back())
        stack->back()->ApplyValue(true);
}

void DisableDepthDecalArea::Awake()
{
    actionLeaveArea.Add([] { ShaderGlobals::EnableKeyword(DEPTH_DECAL); });
}

AreaComponent::AreaList* DisableDepthDecalArea::areaList()
{
    // One stack for all areas of this kind.
    static AreaList stack;
    return &stack;
}

void DisableDepthDecalArea::OnUpdate()
{
    // Repeated at each update, because leaving another area of this kind turns the keyword on
    // although the target may still be in this one.
    if (inRange) ShaderGlobals::DisableKeyword(DEPTH_DECAL);
    AreaComponent::OnUpdate();
}

static void SetHorizontalShadows(bool on)
{
    if (AppFacade::shadowManager) AppFacade::shadowManager->SetShadowHorizontalMode(on);
}

void HorizontalShadowCastArea::ApplyValue(bool)
{
    SetHorizontalShadows(true);
}

// Reached only when the last area of the kind is left, so overlapping areas do not end the mode
// early.
void HorizontalShadowCastArea::ApplyDefault(bool)
{
    SetHorizontalShadows(false);
}

AreaComponent::AreaList* HorizontalShadowCastArea::areaList()
{
    static AreaList stack;
    return &stack;
}

// Only the setup is saved; `inRange` is found out anew while running.
void AreaComponent::Describe(TypeBuilder<AreaComponent>& t)
{
    t.Name("Draxen.Area.AreaComponent").Base<DZ::Core::DZBehaviour>();
    t.Saved("trigger", &AreaComponent::trigger);
    t.Saved("height", &AreaComponent::height);
}

void DisableDepthDecalArea::Describe(TypeBuilder<DisableDepthDecalArea>& t)
{
    t.Name("Draxen.Area.DisableDepthDecalArea").Base<AreaComponent>();
}

void HorizontalShadowCastArea::Describe(TypeBuilder<HorizontalShadowCastArea>& t)
{
    t.Name("Draxen.Area.HorizontalShadowCastArea").Base<AreaComponent>();
}

static const Registered<AreaComponent, DisableDepthDecalArea, HorizontalShadowCastArea> registered;

}
