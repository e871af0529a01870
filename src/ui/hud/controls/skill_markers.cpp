/*
 * Runs three markers that accompany skills on the screen. The cancel button and the range edge are
 * each reached through a static instance that Awake stores, so a slot can drive them without
 * holding a reference. The button passes its pointer events to the slot being held. The warning
 * keeps an entity's id, looks the entity up again as it follows it, and ends in Clear, which
 * reports through onClear.
 */
#include "ui/hud/controls/skill_markers.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/engine/animation_clip_ex.h"
#include "entities/entity.h"
#include "entities/managers/entity_manager.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/hud/controls/skill_slot.h"
#include "ui/hud/hud_parts.h"

namespace Draxen::GUIs
{

using Hud::ShowByScale;

// ---- The cancel button

void SkillCancelButton::Awake()
{
    // The static SetVisible reads instance, so it has to be stored first.
    instance = this;
    SetVisible(false);
}

void SkillCancelButton::SetVisible(bool visible)
{
    ShowByScale(instance, visible);
}

void SkillCancelButton::OnPointerEnter(PointerEvent& event)
{
    if (const auto slot = SkillSlot::heldSlot()) slot->OnOverCancelButton(true);
}

void SkillCancelButton::OnPointerExit(PointerEvent& event)
{
    if (const auto slot = SkillSlot::heldSlot()) slot->OnOverCancelButton(false);
}

void SkillCancelButton::OnPointerUp(PointerEvent& event)
{
    if (const auto slot = SkillSlot::heldSlot()) slot->OnSkillBtnRelease();
}

void SkillCancelButton::Describe(TypeBuilder<SkillCancelButton>& t)
{
    t.Name("Draxen.GUIs.SkillCancelButton").Base<Component>();
}

// ---- The edge of the range

void SkillCancelRangeRemind::Awake()
{
    instance = this;
    inRange = transform().Find("InRange");
    outRange = transform().Find("OutRange");
    SetVisible(false);
    SetState(true);
}

void SkillCancelRangeRemind::SetVisible(bool visible)
{
    ShowByScale(instance, visible);
}

void SkillCancelRangeRemind::SetState(bool isInRange)
{
    if (!instance) return;
    ShowByScale(instance->inRange, isInRange);
    ShowByScale(instance->outRange, !isInRange);
}

void SkillCancelRangeRemind::UpdatePosAndRot(Vector3 basePos, Vector3 rotPos, float range)
{
    if (!instance) return;
    // With the base at (0, 0, 0), the knob at (3, 4, 0) and a range of 2, the direction is (0.6,
    // 0.8, 0) and the mark goes to (1.2, 1.6, 0).
    const Vector3 direction = (rotPos - basePos).Normalized();
    instance->transform().SetUp(direction);
    instance->transform().SetPosition(basePos + direction * range);
}

void SkillCancelRangeRemind::Describe(TypeBuilder<SkillCancelRangeRemind>& t)
{
    t.Name("Draxen.GUIs.SkillCancelRangeRemind").Base<Component>();
}

// ---- The warning

void SkillWarningItem::Awake()
{
    ani = gameObject().GetComponent<ClipPlayer>();
}

void SkillWarningItem::Init(Entites::Entity* ent)
{
    entityId = ent ? ent->id : 0;
    waitAniEnd = false;
    SetVisible(true);
    if (ani) {
        ani->Stop();
        // Puts back the pose of the clip's start, since a reused item may have stopped anywhere in
        // it.
        AnimationClipEx::SampleAnimationEx(ani->defaultClip.Get(), &gameObject(), 0);
    }
    if (ent) Follow(*ent);  // or it would flash up where it warned last
}

void SkillWarningItem::Update()
{
    if (Time::frameCount % 2 == 0) return;
    const auto entity = entityId != 0 ? AppFacade::entityManager->GetEntity(entityId) : nullptr;
    if (!entity) return Clear();
    Follow(*entity);
    // Without a ClipPlayer it clears at the first check after OnPlayAni. While the item is hidden,
    // clearing waits until it can be seen again.
    if (visible && waitAniEnd && !(ani && ani->IsPlaying())) Clear();
}

void SkillWarningItem::Follow(const Entites::Entity& entity)
{
    const Vector3 feet = entity.GetPositionVec3();
    const Vector4 place =
        Utility::UIUtil::WorldToUI({feet.x, entity.GetLockedCenterHeight(), feet.z}, Manager::CameraManager::worldCamera().Get(),
                                   AppFacade::uiManager->uiCamera().Get());
    // With w at 0 or below the point is not in front of the camera, so the item is hidden and the
    // division is skipped. Otherwise x = 200 and w = 4 give 50.
    SetVisible(place.w > 0);
    if (visible) transform().SetPosition({place.x / place.w, place.y / place.w, 0});
}

void SkillWarningItem::Clear()
{
    // The state is reset before onClear runs, so a handler may call Init again at once without its
    // values being wiped.
    entityId = 0;
    waitAniEnd = false;
    SetVisible(false);
    onClear();
}

void SkillWarningItem::SetVisible(bool newVisible)
{
    // Follow comes here whenever it runs, so the scale is touched just on a change.
    if (std::exchange(visible, newVisible) != newVisible) ShowByScale(Ref(this), newVisible);
}

void SkillWarningItem::OnDestroy()
{
    DZBehaviour::OnDestroy();
    onClear = nullptr;
}

void SkillWarningItem::Describe(TypeBuilder<SkillWarningItem>& t)
{
    t.Name("Draxen.GUIs.SkillWarningItem").Base<DZBehaviour>();
    t.Field("onClear", &SkillWarningItem::onClear);
    t.Method("Init", &SkillWarningItem::Init);
    t.Method("OnPlayAni", &SkillWarningItem::OnPlayAni);
    t.Method("Clear", &SkillWarningItem::Clear);
}

static const Registered<SkillCancelButton, SkillCancelRangeRemind, SkillWarningItem> registered;

}
