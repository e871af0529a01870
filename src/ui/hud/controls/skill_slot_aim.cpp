/*
 * Turns the finger that holds a slot into an aim for its skill. BeginAim resets the state of one
 * press, UpdateAim reads the finger by knob or by ground while the slot is held, and EndAim puts
 * the display away. Both ways of aiming produce touchOffset, a share of the skill's range, which
 * UpdateAccurateSkillSelect turns into a direction for the scripts. The settings, the held slot,
 * its finger and the cancel state are shared by all slots. Callbacks may end the press, hence the
 * repeated isHeld checks.
 */
#include "app/app_facade.h"
#include "app/const/layer_define.h"
#include "camera/camera_manager.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/scene/time.h"
#include "ui/framework/input_manager.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/controls/skill_markers.h"
#include "ui/hud/controls/skill_slot.h"
#include "ui/hud/hud_parts.h"

namespace Draxen::GUIs
{

using Hud::Activate;

// Defined out here because the default values of a nested struct cannot be used until the
// enclosing class is complete.
SkillSlot::AimSettings SkillSlot::aimSettings;

static void ShowCancelAids(bool button, bool rangeRemind)
{
    SkillCancelButton::SetVisible(button);
    SkillCancelRangeRemind::SetVisible(rangeRemind);
}

static Vector2 CanvasPointOfFinger(int fingerId)
{
    return AppFacade::uiManager->ScenePositionToCanvasPosition(AppFacade::inputManager->GetInputPosition(fingerId));
}

static Vector3 InScene(Vector2 canvasPoint)
{
    return AppFacade::uiManager->CanvasPositionToWorldPosition(canvasPoint).WithZ();
}

// ---- Settings

void SkillSlot::SetSkillRange(float range, int type)
{
    aim.range = range;
    aim.skillType = type;
}

void SkillSlot::SetAccurateInfo(bool canAccurate, bool ignoreCenterTouch)
{
    aim.canAccurate = canAccurate;
    aim.ignoreCenterTouch = ignoreCenterTouch;
}

void SkillSlot::SetAccurateSkillConfig(float selectDelay, float showSelectDisPercent, float changeDirDisPercent,
                                       float cancelRange)
{
    aimSettings.showAccurateSkillSelectDelay = selectDelay;
    aimSettings.showAccurateSelectDisPercent = showSelectDisPercent;
    aimSettings.changeAccurateDirDisPercent = changeDirDisPercent;
    aimSettings.cancelRange = cancelRange;
}

void SkillSlot::SetCancelType(bool showCancelButton, bool showCancalRangeRemind)
{
    aimSettings.showCancelButton = showCancelButton;
    aimSettings.showCancelRangeRemind = showCancalRangeRemind;
}

void SkillSlot::SetAccurateInitPosOnPressType(bool init)
{
    aimSettings.initAccuratePosOnPress = init;
}

// ---- One press

void SkillSlot::BeginAim()
{
    aim.isShown = false;
    // A press at 10 s with a delay of 0.5 shows its aids after 10.5 s, or sooner if the finger
    // moves far enough. Presses without aiming use this time too, for the cancel button.
    aim.showTime = Time::time + aimSettings.showAccurateSkillSelectDelay;
    // The cancel state is shared, so one left by an earlier press, perhaps of another slot, is
    // cleared first.
    ChangeAccurateSkillState(false);
    aim.isAccuratePress = aim.canAccurate;
    if (!aim.isAccuratePress) return;

    // Holds back the regular updates until the finger has given a usable aim.
    aim.keepAccuratePos = true;
    Activate(parts.stick, !holdPress);
    Activate(parts.range, !holdPress);
    if (!holdPress) InitStickPosition();
    actionAccurateSkillShowRange();
}

void SkillSlot::InitStickPosition()
{
    // Reads fingerId, which must already be that of this press.
    aim.initPressPos = CanvasPointOfFinger(fingerId);
    aim.touchOffset = Vector2::Zero;
    parts.stick->SetLocalPosition(Vector3::Zero);
    // Set directly, because ChangeAccurateSkillState returns early when the cancel state has not
    // changed.
    Activate(parts.inside, true);
    Activate(parts.outside, false);
    if (aimSettings.initAccuratePosOnPress)
        parts.range->SetPosition(InScene(aim.initPressPos));
    else
        parts.range->SetLocalPosition(aim.origRangePos);
}

void SkillSlot::EndAim() const
{
    ShowCancelAids(false, false);
    // Sent even if the display was not shown during this press, so handlers have to accept a lone
    // false.
    actionAccurateSkillShow(false);
    Activate(parts.stick, false);
    Activate(parts.range, false);
}

void SkillSlot::UpdateAim()
{
    if (!isHeld()) return;
    if (!aim.isAccuratePress) return ShowCancelAids(aimSettings.showCancelButton && Time::time > aim.showTime, false);
    holdPress ? AimAtGround() : AimByKnob();
    if (isHeld() && aim.isShown && !aim.keepAccuratePos) UpdateAccurateSkillSelect(false);
    // Once the delay has passed the display appears even for a still finger, and force lets a zero
    // offset through. Later frames stop at isShown.
    if (isHeld() && Time::time > aim.showTime) ShowAccurateSelect(true);
}

void SkillSlot::AimByKnob()
{
    Transform &stick = *parts.stick, &range = *parts.range;
    const Vector2 finger = CanvasPointOfFinger(fingerId);
    stick.SetPosition(InScene(finger));
    // With a reach of 100 and a threshold of 1, a finger 120 from where it pressed gives 1.2 and
    // shows the aim before the delay is over.
    if (Vector2::Distance(finger, aim.initPressPos) / aim.outRange > aimSettings.showAccurateSelectDisPercent)
        ShowAccurateSelect(false);
    if (!isHeld()) return;

    const bool cancelsByRange = aimSettings.showCancelRangeRemind;
    // Comes before the early return below, so the mark follows the knob near the centre too.
    if (cancelsByRange) SkillCancelRangeRemind::UpdatePosAndRot(range.position(), stick.position(), aimSettings.cancelRange);
    // Near the centre the last offset and cancel state stand, so a small movement does not swing
    // the aim. With a reach of 100 and a threshold of 0.3, a length of 20 gives 0.2 and returns.
    if (aim.ignoreCenterTouch && stick.localPosition().XY().Length() / aim.outRange < aimSettings.changeAccurateDirDisPercent)
        return;
    // Measured before the knob is pulled back to the ring below, which would hide how far the
    // finger really went.
    if (cancelsByRange)
        ChangeAccurateSkillState(Vector2::Distance(stick.position().XY(), range.position().XY()) > aimSettings.cancelRange);

    // For a range at (10, 0), a knob at (160, 200) and a reach of 100, the offset is (1.5, 2).
    // That is longer than 1, so it becomes (0.6, 0.8) and the knob goes to (70, 80).
    const Vector2 way = (stick.localPosition() - range.localPosition()).XY();
    aim.touchOffset = aim.outRange > 0 ? way / aim.outRange : Vector2::Zero;
    if (aim.touchOffset.SquaredLength() > 1) {
        aim.touchOffset = aim.touchOffset.Normalized();
        stick.SetLocalPosition(range.localPosition() + (aim.touchOffset * aim.outRange).WithZ());
    }
    aim.keepAccuratePos = false;
}

void SkillSlot::AimAtGround()
{
    using namespace LayerDefine;
    constexpr int CANCELS_BEYOND_RANGE = 4;  // a type of skill

    ShowCancelAids(false, false);
    const auto me = AppFacade::me();
    const Ray ray = AppFacade::cameraManager->ScreenPointToRayWithScale(AppFacade::inputManager->GetInputPosition(fingerId));
    RayHit hit;
    // Without a player or a point on ground or water the previous aim stands.
    if (!me || !CollisionScene::CastRay(ray, hit, Mathx::Infinity, MaskOf(LAYER_WATER, LAYER_GROUND, LAYER_OCEAN_WATER))) return;

    const Vector2 way = (hit.point - me->positionAgent->position()).XZ();
    if (way.Length() / aim.range > aimSettings.showAccurateSelectDisPercent) ShowAccurateSelect(false);
    aim.touchOffset = Mathx::Approximately(aim.range, 0) ? Vector2::Zero : way / aim.range;
    // With a range of 8, a point (6, 8) away gives (0.75, 1). This type then cancels and keeps the
    // offset longer than 1; other types shorten it to (0.6, 0.8).
    if (aim.skillType == CANCELS_BEYOND_RANGE)
        ChangeAccurateSkillState(aim.touchOffset.SquaredLength() > 1);
    else
        aim.touchOffset = aim.touchOffset.ClampLength(1);
    aim.keepAccuratePos = false;
}

// ---- Telling the scripts

void SkillSlot::ShowAccurateSelect(bool force)
{
    // Passes once per press, until BeginAim resets the flag. It is set before the callbacks, so a
    // call from within them returns here.
    if (std::exchange(aim.isShown, true)) return;
    actionAccurateSkillShow(true);
    // With ignoreCenterTouch no first aim is sent, as none has been chosen yet; UpdateAim sends it
    // once the finger leaves the centre.
    if (!aim.ignoreCenterTouch) UpdateAccurateSkillSelect(force);
    // If a callback above ended the press, the aids must not come back.
    if (isHeld()) ShowCancelAids(aimSettings.showCancelButton, aimSettings.showCancelRangeRemind);
}

void SkillSlot::UpdateAccurateSkillSelect(bool force) const
{
    const Vector2 offset = aim.touchOffset;
    if (!force && Mathx::Approximately(offset.x, 0) && Mathx::Approximately(offset.y, 0)) return;
    // An aim at the ground is already in the world's axes. The knob's is relative to the view, so
    // it turns with the camera: at a yaw of 0, (0, 1) gives (0, 0, 1).
    const float yaw = holdPress ? 0 : AppFacade::cameraManager->GetCameraRotationAngle().y;
    actionAccurateSkillUpdate(offset, Quaternion::Euler(0, yaw, 0) * Vector3{offset.x, 0, offset.y});
}

void SkillSlot::OnOverCancelButton(bool isOver)
{
    if (aimSettings.showCancelButton) ChangeAccurateSkillState(isOver);
}

void SkillSlot::ChangeAccurateSkillState(bool inCancel)
{
    // Called every frame while aiming, so the scripts hear just the changes.
    if (std::exchange(isInCancel, inCancel) == inCancel) return;
    if (aim.isAccuratePress) {
        Activate(parts.inside, !inCancel);
        Activate(parts.outside, inCancel);
    }
    actionAccurateSkillChangeState(inCancel);
    SkillCancelRangeRemind::SetState(!inCancel);
}

}
