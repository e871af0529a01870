/*
 * Sets the stick up, decides how it looks, listens for shakes of the device and takes everything
 * down again; its two relatives stand at the end. In each frame the keys are processed before the
 * finger. Whatever affects visibility sets a flag and calls `UpdateJoystickVisible`, which acts
 * only when the outcome changes. `OnShowJoystick` gives the look of a held stick and
 * `RestoreStick` takes it back, while `ShowPressedKnob` decides which of two knobs
 * `stickTransform` points to, and so which one later code moves.
 */
#include "ui/hud/controls/joy_stick.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/device/device_input.h"
#include "host/object/describe.h"
#include "host/scene/time.h"
#include "host/ui/image.h"
#include "platform/device/sdk_device_info.h"
#include "ui/framework/window_size_manager.h"
#include "ui/hud/hud_parts.h"

namespace Draxen::GUIs
{

using Hud::Activate;
using Manager::WindowSizeManager;
using SDK::SdkDeviceInfo;

void JoyStick::Awake()
{
    // Asked once, so a change of the device's state afterwards doesn't reach this stick.
    usesMoveKeys = SdkDeviceInfo::IsIpaInMac() || SdkDeviceInfo::IsIPad() || SdkDeviceInfo::CheckIsCloudGameWithPCState();
    // The order has to be that of `JoyStickArea`, whose values are the indices. A null entry is
    // tolerated: it is neither measured nor used as a bound.
    moveAreas = {transform().Find("MoveArea"), transform().Find("FullScreenMoveArea"), transform().Find("LeftFullMoveArea")};
    positionNode = transform().Find("Position");
    joystickOrigPosition = positionNode->gameObject().AddComponent<RectTransform>()->anchoredPosition();
    // `cacheMoveSize` is a copy of the area's size, so after a change of the window it has to be
    // measured again, or points would be clamped to the old bounds.
    if (WindowSizeManager::instance) WindowSizeManager::instance->onWindowSizeChanged.Add(this, &JoyStick::OnWindowSizeChanged);

    // This also sets `stickTransform` for the first time, which a press dereferences without a
    // check.
    ShowPressedKnob(false);
    background->SetColor(bkgReleaseColor);
    Activate(background, defaultShowJoyStick);
    Activate(stickLight, false);
    UpdateJoystickVisible();
}

void JoyStick::Update()
{
    // The keys come first: when they steer, `isKeyNavigateActive` makes `ProcessStick` step back,
    // so that one frame doesn't report two directions.
    ProcessKey();
    ProcessStick();
}

/// No further frame will report the release, and the player would walk or rise on.
void JoyStick::OnDisable()
{
    TellVerticalKeys(0, 0);
    // The exchange stands on the left so that the flag is cleared even when no finger is down. It
    // has to be cleared before the release, which would otherwise still count the stick as steered
    // and leave it visible.
    if (std::exchange(isKeyNavigateActive, false) || isTouch_) OnActionRelease();
    NotifyJoyStickZero();
}

void JoyStick::OnDestroy()
{
    DZBehaviour::OnDestroy();
    if (WindowSizeManager::instance) WindowSizeManager::instance->onWindowSizeChanged.Remove(this);
    actionNavigateChange = nullptr;
    actionClickCross = nullptr;
    actionJoyStickZero = actionStartJoystick = actionStartBoost = actionInputShake = nullptr;
}

// ---- Its looks

void JoyStick::ProcessHotArea(JoyStickArea area)
{
    curJoyStickArea = area;
    for (size_t i = 0; i < moveAreas.size(); ++i) {
        const bool isCurrent = i == static_cast<size_t>(area);
        const RectTransform* const rect = isCurrent && moveAreas[i] ? moveAreas[i]->gameObject().rectTransform() : nullptr;
        // With a null entry the old size stays, which does no harm as `ClampPosition` then returns
        // its point unchanged.
        if (rect) cacheMoveSize = rect->rect().size();
        Activate(moveAreas[i], isCurrent);
    }
}

void JoyStick::RefreshPosition(bool fix, float x, float y)
{
    isFixed = fix;
    // Each coordinate falls back on its own: -1 and 40 keep the x of the template and set y to 40.
    // A real position of -1 can't be asked for.
    Hud::SetAnchoredPosition(*positionNode, {x == -1 ? joystickOrigPosition.x : x, y == -1 ? joystickOrigPosition.y : y});
    PlaceAtRest(Vector2::Zero);
}

void JoyStick::SetJoyStickVisible(bool hidden)
{
    hideUI = hidden;
    UpdateJoystickVisible();
}

void JoyStick::SetHideInNormal(bool hide)
{
    hideInNormal = hide;
    UpdateJoystickVisible();
}

void JoyStick::UpdateJoystickVisible()
{
    // A finger counts only once the stick has taken the press over; a press still waiting for
    // that, or one whose drag belongs to the control behind, shows nothing.
    const bool isSteered = (isTouch_ && startUpdateStickPress && !stickPress2OtherDrag) || isKeyNavigateActive;
    const bool shown = !hideUI && (isSteered || !hideInNormal);
    // `prevJoystickVisible` starts as true, so the first call does something only when the stick
    // has to be hidden. Later calls that change nothing end here, without repeating the look of a
    // press.
    if (!positionNode || std::exchange(prevJoystickVisible, shown) == shown) return;
    Hud::ShowByScale(positionNode, shown);
    if (shown && isSteered) OnShowJoystick();
}

void JoyStick::OnShowJoystick()
{
    // The knob is switched first, because `InitPosition` moves whatever `stickTransform` points
    // to. Under the keys it isn't called, as `ReadKeys` places the knob itself.
    ShowPressedKnob(true);
    if (isTouch_) InitPosition();
    background->SetColor(bkgPressColor);
    Activate(background, true);
    Activate(stickLight, true);
    if (ignoreOutBottomPress) Hud::ShowByScale(bottomArea, true);
}

void JoyStick::ShowPressedKnob(bool pressed)
{
    // Without a picture for the held knob the ordinary one stays in use, and `stickTransform` with
    // it.
    if (pressed && !joyStickInPress) return;
    Activate(joyStickInPress, pressed);
    Activate(joyStickHandler, !pressed && defaultShowJoyStick);
    if (const Ref<Image>& knob = pressed ? joyStickInPress : joyStickHandler) stickTransform = &knob->transform();
}

void JoyStick::PlaceAtRest(Vector2 offset) const
{
    if (stickTransform) stickTransform->SetLocalPosition(offset.WithZ());
    if (background) background->transform().SetLocalPosition(offset.WithZ());
}

void JoyStick::RestoreStick()
{
    // Callers clear `isTouch_` or `isKeyNavigateActive` before they come here, since this line
    // reads both.
    UpdateJoystickVisible();
    // Placed twice on purpose: first the held knob goes back to the middle, then `ShowPressedKnob`
    // switches `stickTransform` to the other one, which the second call centres. With one call,
    // one of the two would reappear where it was left.
    PlaceAtRest(Vector2::Zero);
    ShowPressedKnob(false);
    PlaceAtRest(Vector2::Zero);
    naviValue = Vector2::Zero;
    if (background) background->SetColor(bkgReleaseColor);
    Activate(background, defaultShowJoyStick);
    Activate(stickLight, false);
    if (ignoreOutBottomPress) Hud::ShowByScale(bottomArea, false);
}

// ---- Shaking the device

void JoyStick::SetInputShakeActive(bool active)
{
    shake.isActive = active;
    if (!active) return;
    RestInputShake();
    AppFacade::coroutineManager->BeginCoroutine(CheckInputShake(), this);
}

void JoyStick::RestInputShake()
{
    // `lastDir` goes back to zero too, so the first reading after a reset adds its whole squared
    // length: (0, -1, 0) adds 1.
    shake = {.isActive = shake.isActive, .startTime = Time::realtimeSinceStartup()};
}

Routine JoyStick::CheckInputShake()
{
    constexpr double shakeTimer = 1;  // seconds over which the jolts add up

    while (shake.isActive) {
        if (Time::realtimeSinceStartup() - shake.startTime > shakeTimer) RestInputShake();
        // Only changes between frames add up, and a device held still adds nothing. From (0, -1,
        // 0) to (3, -1, 0) the sum grows by 9.
        shake.accumulate += (DeviceInput::acceleration - std::exchange(shake.lastDir, DeviceInput::acceleration)).SquaredLength();
        // Half a second has to pass since the last reset, so a single hard jolt isn't reported at
        // once, nor one shake in every frame.
        if (shake.accumulate > shekeThreshold && Time::realtimeSinceStartup() - shake.startTime > shakeTimer / 2) {
            RestInputShake();
            actionInputShake();
        }
        co_await NextFrame{};
    }
}

void JoyStick::Describe(TypeBuilder<JoyStick>& t)
{
    // Members are known outside by these strings, so they have to stay as they are spelled when a
    // member is renamed.
    t.Name("Draxen.GUIs.JoyStick").Base<DZBehaviour>();
    t.Saved<Access::None>("joyStickHandler", &JoyStick::joyStickHandler);
    t.Saved<Access::None>("joyStickInPress", &JoyStick::joyStickInPress);
    t.Saved<Access::None>("background", &JoyStick::background);
    t.Saved<Access::None>("stickLight", &JoyStick::stickLight);
    t.Saved<Access::None>("bottomArea", &JoyStick::bottomArea);
    t.Saved<Access::None>("bkgPressColor", &JoyStick::bkgPressColor);
    t.Saved<Access::None>("bkgReleaseColor", &JoyStick::bkgReleaseColor);
    t.Saved<Access::None>("curJoyStickArea", &JoyStick::curJoyStickArea);
    t.Saved<Access::None>("stickRadius", &JoyStick::stickRadius);
    t.Saved<Access::None>("backgroundRadius", &JoyStick::backgroundRadius);
    t.Saved<Access::None>("stickOutRadius", &JoyStick::stickOutRadius);
    t.Saved<Access::None>("widthPercent", &JoyStick::widthPercent);
    t.Saved<Access::None>("heightPrecent", &JoyStick::heightPrecent);
    t.Saved<Access::None>("defaultShowJoyStick", &JoyStick::defaultShowJoyStick);
    t.Saved<Access::None>("hideInNormal", &JoyStick::hideInNormal);
    t.Saved<Access::None>("isFixed", &JoyStick::isFixed);
    t.Saved<Access::None>("lockCenterInPress", &JoyStick::lockCenterInPress);
    t.Saved<Access::None>("ignoreOutBottomPress", &JoyStick::ignoreOutBottomPress);
    t.Saved<Access::None>("enableRaycastFilter", &JoyStick::enableRaycastFilter);
    t.Saved<Access::None>("startStickPressDisThershold", &JoyStick::startStickPressDisThershold);
    t.Saved<Access::None>("zeroFilterLimit", &JoyStick::zeroFilterLimit);
    t.Saved<Access::None>("keyChangeStickSensitive", &JoyStick::keyChangeStickSensitive);
    t.Saved("returnNormalized", &JoyStick::returnNormalized);
    t.Saved("stickIgnoreMoveArea", &JoyStick::stickIgnoreMoveArea);
    t.Saved("shekeThreshold", &JoyStick::shekeThreshold);
    t.Saved("shakeKeyboardFactor", &JoyStick::shakeKeyboardFactor);
    t.Property("isInputShakeActive", &JoyStick::isInputShakeActive, &JoyStick::SetInputShakeActive);
    t.Field("actionNavigateChange", &JoyStick::actionNavigateChange);
    t.Field("actionJoyStickZero", &JoyStick::actionJoyStickZero);
    t.Field("actionInputShake", &JoyStick::actionInputShake);
    t.Field("actionStartJoystick", &JoyStick::actionStartJoystick);
    t.Field("actionClickCross", &JoyStick::actionClickCross);
    t.Field("actionStartBoost", &JoyStick::actionStartBoost);
    t.Method("OnActionRelease", &JoyStick::OnActionRelease);
    t.Method("SetJoyStickVisible", &JoyStick::SetJoyStickVisible);
    t.Method("SetHideInNormal", &JoyStick::SetHideInNormal);
    t.Method("CheckJoyStickVisible", &JoyStick::CheckJoyStickVisible);
    t.Method("RefreshPosition", &JoyStick::RefreshPosition);
    t.Method("ProcessHotArea", &JoyStick::ProcessHotArea);
    t.Method("StartCheckSprint", &JoyStick::StartCheckSprint);
    t.Method("SetStickOutRange", &JoyStick::SetStickOutRange);
}

// ---- Its kin

void UIJoyStick::OnKeysSteer(Vector2 direction)
{
    // `ProcessKey` calls this before its own report, so in a frame steered by keys both callbacks
    // get the direction, this one first.
    NotifyKeyNaviChange(direction.x, direction.y);
}

void UIJoyStick::NotifyKeyNaviChange(float x, float y)
{
    ResetZeroCount();
    actionKeyNavigateChange(x, y);
}

void UIJoyStick::NotifyJoyStickZero()
{
    // Hides the method of the same name in `JoyStick`, which isn't virtual: the stick's own frames
    // still call that one, which also halts the motor. Both draw on the same counter.
    if (CountZero()) actionJoyStickZero();
}

void UIJoyStick::OnDestroy()
{
    JoyStick::OnDestroy();
    actionKeyNavigateChange = nullptr;
}

void UIJoyStick::Describe(TypeBuilder<UIJoyStick>& t)
{
    t.Name("Host.UI.UIJoyStick").Base<JoyStick>();
    t.Field("actionKeyNavigateChange", &UIJoyStick::actionKeyNavigateChange);
    t.Method("NotifyKeyNaviChange", &UIJoyStick::NotifyKeyNaviChange);
    t.Method("NotifyJoyStickZero", &UIJoyStick::NotifyJoyStickZero);
}

void GuideJoystick::OnPointerDown(PointerEvent& event)
{
    // With false the stick steers from the first moment and nothing behind it hears of the press.
    // Drags needn't be handed on, as the stick polls the finger's position in each frame.
    if (joystick) joystick->ProcessPointerDown(event, false);
}

void GuideJoystick::OnPointerUp(PointerEvent& event)
{
    if (joystick) joystick->OnPointerUp(event);
}

void GuideJoystick::Describe(TypeBuilder<GuideJoystick>& t)
{
    t.Name("Draxen.GUIs.GuideJoystick").Base<DZBehaviour>();
}

static const Registered<JoyStick, UIJoyStick, GuideJoystick> registered;

}
