/*
 * Takes a slot from press to release. A slot with useSkillInRelease is held and aimed from
 * OnSkillBtnPressed on and uses its skill in OnSkillBtnRelease, while other slots use theirs at
 * the press. curPressSlot names the held slot and keeps a second one from being held beside it.
 * The ways out lead through ExitBtnPressState, which resets the press, the aim and isUsingSkill.
 */
#include "app/app_facade.h"
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/ui/events/pointer_event.h"
#include "platform/device/sdk_device_info.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/framework/input_manager.h"
#include "ui/hud/controls/skill_slot.h"
#include "ui/hud/hud_parts.h"
#include "ui/widgets/ui_button.h"

// Any callback may close the slot's panel: its parts are tested after each.

namespace Draxen::GUIs
{

void SkillSlot::OnSkillBtnPressed()
{
    // Set before the cooldown test, so that a press that is refused can still show the tips after
    // a long press.
    isPressing_ = isPressInside = true;
    isHideTips = false;
    if (CheckCanNotUseInCd() || (useSkillInRelease && curPressSlot && !isHeld())) return;
    useSkillInRelease ? Hold() : TryUseSkill();

    if (parts.btn) parts.btn->PlayTween();
    if (parts.pressEffect) parts.pressEffect->Play(true);
    if (parts.scalePressEffect) parts.scalePressEffect->Play(true);
    actionPressSlot(true);
}

void SkillSlot::Hold()
{
    curPressSlot = this;
    transform().SetAsLastSibling();
    if (!DeviceInput::touches().empty()) fingerId = parts.btn && parts.btn->eventData ? parts.btn->eventData->pointerId : 0;
    BeginAim();
}

void SkillSlot::OnFingerOverButton(bool isOver)
{
    if (!isPressing_) return;
    isPressInside = isOver;
    if (!useSkillInRelease) isOver ? parts.btn->PlayTween() : parts.btn->PauseTween();
    if (isOver) return;
    isHideTips = true;
    Hud::Activate(parts.skillTips, false);
}

void SkillSlot::OnSkillBtnLongPress() const
{
    if (!isHideTips) Hud::Activate(parts.skillTips, true);
}

void SkillSlot::OnSkillBtnRelease()
{
    const bool isLost = parts.btn && parts.btn->eventData && parts.btn->eventData->isLost;
    const bool hasCancelAid = aimSettings.showCancelButton || aimSettings.showCancelRangeRemind;
    // With a cancel aid the finger may leave the button while aiming, and only isInCancel calls
    // the skill off; without one, letting go outside the button does. A lost touch doesn't use the
    // skill.
    if (isHeld() && !isLost && (hasCancelAid ? !isInCancel : isPressInside)) TryUseSkill();
    ExitBtnPressState();
}

void SkillSlot::ExitBtnPressState()
{
    isPressing_ = isPressInside = false;
    if (isHeld()) {
        curPressSlot = nullptr;
        EndAim();
    }
    if (parts.btn) parts.btn->PauseTween();
    Hud::Activate(parts.skillTips, false);
    actionPressSlot(false);
    holdPress = false;
    if (parts.btn) parts.btn->SetInteractable(true);
    // Another slot may still be held with holdPress, so the flag isn't simply cleared.
    if (const auto me = AppFacade::me()) me->isUsingSkill = curPressSlot && curPressSlot->holdPress;
}

void SkillSlot::ForceReleaseSlot()
{
    if (curPressSlot) curPressSlot->ExitBtnPressState();
}

void SkillSlot::SetButtonEnable(bool enable)
{
    // The exit makes the button interactable again, so it has to come before the line that applies
    // enable.
    if (!enable) ExitBtnPressState();
    if (parts.btn) parts.btn->SetInteractable(enable);
}

void SkillSlot::setHoldPress(bool flag)
{
    holdPress = flag;
    if (!flag) SetButtonEnable(true);
    if (const auto me = AppFacade::me()) me->isUsingSkill = flag || (curPressSlot && curPressSlot->holdPress);
}

void SkillSlot::CheckExitBtnPressState()
{
    if (!isHeld()) return;
    const bool usesMouse = SDK::SdkDeviceInfo::IsIpaInMac();
    if (usesMouse && holdPress) return WaitForMouseButton();
    if (!(usesMouse ? DeviceInput::mouse(0) : AppFacade::inputManager->CheckMobilePressing(fingerId))) ExitBtnPressState();
}

/// With a mouse, a skill that is aimed at the ground stays held until the next click.
void SkillSlot::WaitForMouseButton()
{
    if (parts.btn) parts.btn->SetInteractable(false);
    const bool isLeft = DeviceInput::mouseUp(0);
    if (!isLeft && !DeviceInput::mouseUp(1)) return;
    // This exit enables the button, so it is disabled again while the scripts handle the click.
    // The second exit enables it and drops any press that the call has left on this slot.
    ExitBtnPressState();
    if (parts.btn) parts.btn->SetInteractable(false);
    AppFacade::instance().CallLuaFunc(isLeft ? "dz.cmd.onClickMouseLeft" : "dz.cmd.onClickMouseRight");
    ExitBtnPressState();
}

}
