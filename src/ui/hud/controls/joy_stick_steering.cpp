/*
 * Decides whose a press is, and turns the finger or the keys into the direction in `naviValue`.
 * The pointer events only settle which finger steers and whether the control behind the stick gets
 * the press; the finger's position is polled in each frame by `ProcessStick`. `ProcessKey` runs
 * before it and claims the frame through `isKeyNavigateActive`. Both report through
 * `NotifyNaviChange` and `NotifyJoyStickZero`, which share one counter of zeros. The callbacks run
 * scripts that may end the stick, hence the checks of `ended()` after some of them.
 */
#include "entities/player/entity_main_player.h"
#include "host/device/device_input.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/ui/events/event_system.h"
#include "host/ui/image.h"
#include "movement/motor/player_motor_view.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/controls/fingers.h"
#include "ui/hud/controls/joy_stick.h"

namespace Draxen::GUIs
{

static Vector2 CanvasPointOf(const Transform& node)
{
    return AppFacade::uiManager->WorldPositionToCanvasPosition(node.position().XY());
}

static void PlaceAt(Transform& node, Vector2 canvasPoint)
{
    node.SetPosition(AppFacade::uiManager->CanvasPositionToWorldPosition(canvasPoint).WithZ());
}

// ---- Presses, and passing them on

/// The handler of what lies first behind the stick; null when that wants nothing passed on.
template <class Handler>
Ref<GameObject> JoyStick::FindLevelHitGo(const PointerEvent& event)
{
    raycastResults.clear();
    AppFacade::uiManager->RaycastAll(event, raycastResults);
    bool isBehind = false;
    for (const PointerHit& hit : raycastResults) {
        // A hit on a child picture counts as the stick as well, because the handler is looked up
        // from the object that was hit. Hits before the stick's own are skipped.
        if (EventSystem::FindHandler<IPointerDown>(hit.gameObject.Get()).Get() == &gameObject()) {
            isBehind = true;
        } else if (isBehind) {
            const Ref<GameObject> handler = EventSystem::FindHandler<Handler>(hit.gameObject.Get());
            // The first foreign hit decides: if it has no such handler, nothing deeper is tried.
            return handler.Get() == &gameObject() || EventSystem::FindHandler<IIgnoreRaycastFilter>(handler.Get()) ? nullptr
                                                                                                                   : handler;
        }
    }
    return nullptr;
}

void JoyStick::ProcessPointerDown(PointerEvent& event, bool checkRaycastFilter)
{
    const bool passesOn = checkRaycastFilter && enableRaycastFilter;
    // A finger can vanish without an event. Its press would still hold `isTouch_`, and
    // `OnActionPress` would turn the new one away.
    if (isTouch_ && IsFingerLost(fingerId)) OnActionRelease();
    const bool isFirst = !isTouch_ || Steers(event);
    if (isFirst) {
        stickPress2OtherDrag = ignoreCheckMoveByLongPress = false;
        if (passesOn && !isKeyNavigateActive) NotifyJoyStickZero();  // none tells of a finger that lifted in this frame
        startUpdateStickPress = !passesOn;
        if (!passesOn) actionStartJoystick();
        if (ended()) return;
        OnActionPress(event.pointerId);
    }
    // Has to follow `OnActionPress`, which sets `fingerId`; earlier, a new finger's press could be
    // filed under `behindOther`.
    BehindStick& behind = BehindFor(event);
    // Emptied even when nothing is passed on, or the release would go to the control of an earlier
    // press.
    behind = {};
    if (!passesOn) return;

    behind.pressGo = FindLevelHitGo<IPointerDown>(event);
    EventSystem::Send<IPointerDown>(behind.pressGo.Get(), event);
    // If the control behind takes drags, as a scrolling list does, the stick leaves it this press
    // to the end.
    if (isFirst) stickPress2OtherDrag = static_cast<bool>(FindLevelHitGo<IBeginDrag>(event));
}

void JoyStick::OnPointerUp(PointerEvent& event)
{
    if (Steers(event)) OnActionRelease();
    // `pressGo` is kept for `OnPointerClick`, which compares against it. `dragGo` is emptied, so
    // that `OnEndDrag` can't end the same drag twice.
    EventSystem::Send<IPointerUp>(BehindFor(event).pressGo.Get(), event);
    EventSystem::Send<IEndDrag>(std::exchange(BehindFor(event).dragGo, nullptr).Get(), event);
}

void JoyStick::OnPointerClick(PointerEvent& event)
{
    const Ref<GameObject> pressGo = BehindFor(event).pressGo;
    // The click is passed on only if the stick hasn't taken the press over and the same control
    // still lies under the finger.
    if (pressGo && !(Steers(event) && startUpdateStickPress) && FindLevelHitGo<IPointerClick>(event) == pressGo)
        EventSystem::Send<IPointerClick>(pressGo.Get(), event);
    if (curJoyStickArea == JoyStickArea::LeftFull && !isInDrag) actionClickCross(event.position);
}

void JoyStick::OnBeginDrag(PointerEvent& event)
{
    if (Steers(event)) isInDrag = true;
    // For the steering finger a drag goes on to the control behind while the stick still waits;
    // for other fingers, whenever the filter is on.
    if (Steers(event) ? startUpdateStickPress : !enableRaycastFilter) return;
    BehindFor(event).dragGo = FindLevelHitGo<IBeginDrag>(event);
    EventSystem::Send<IBeginDrag>(BehindFor(event).dragGo.Get(), event);
}

void JoyStick::OnDrag(PointerEvent& event)
{
    const bool mayTakeOver = Steers(event) && !startUpdateStickPress && !ignoreCheckMoveByLongPress && !stickPress2OtherDrag;
    // Measured in pixels from the press. With a threshold of 50, a move by (30, 40) is exactly 50
    // and still waits, while (31, 40) takes over.
    if (mayTakeOver && Vector2::Distance(event.position, event.pressPosition) > startStickPressDisThershold) {
        startUpdateStickPress = true;
        UpdateJoystickVisible();
        actionStartJoystick();
        // The control behind is told of a release so that it doesn't stay pressed. With `pressGo`
        // emptied, it gets neither the real release nor a click later.
        EventSystem::Send<IPointerUp>(std::exchange(BehindFor(event).pressGo, nullptr).Get(), event);
    }
    EventSystem::Send<IDrag>(BehindFor(event).dragGo.Get(), event);
}

void JoyStick::OnEndDrag(PointerEvent& event)
{
    if (Steers(event)) isInDrag = false;
    EventSystem::Send<IEndDrag>(std::exchange(BehindFor(event).dragGo, nullptr).Get(), event);
}

// ---- The finger

Vector2 JoyStick::FingerPoint() const
{
    return AppFacade::uiManager->ScenePositionToCanvasPosition(AppFacade::inputManager->GetInputPosition(fingerId));
}

/// So that a circle of this radius stays inside the move area.
Vector2 JoyStick::ClampPosition(Vector2 point, float radius) const
{
    const auto area = static_cast<size_t>(curJoyStickArea);
    if (area >= moveAreas.size() || !moveAreas[area]) return point;
    // An area of 400 x 300 around (300, 200) with a radius of 90 leaves a reach of (110, 60): x
    // from 190 to 410 and y from 140 to 260. The area has to be at least two radii wide and high,
    // or the bounds would cross.
    const Vector2 centre = CanvasPointOf(*moveAreas[area]), reach = cacheMoveSize / 2 - Vector2::One * radius;
    return {Mathx::Clamp(point.x, centre.x - reach.x, centre.x + reach.x),
            Mathx::Clamp(point.y, centre.y - reach.y, centre.y + reach.y)};
}

void JoyStick::OnActionPress(int pointerId)
{
    if (isTouch_) return;
    // Set before `FingerPoint`, which looks the position up by this id. It stays set even when the
    // press is refused below.
    fingerId = pointerId;
    recordInitTouchPos = FingerPoint();
    const Vector2 fromKnob = recordInitTouchPos - CanvasPointOf(*stickTransform);
    // The region is a square around the knob, not a circle: with a radius of 90, a press at (80,
    // 85) counts although it is about 117 away.
    if (ignoreOutBottomPress && std::max(std::abs(fromKnob.x), std::abs(fromKnob.y)) > backgroundRadius) return;
    isTouch_ = true;
    // A hidden stick is placed by `OnShowJoystick` when it appears, which for a press that waits
    // happens only in `OnDrag`.
    hideInNormal && !hideUI ? UpdateJoystickVisible() : InitPosition();
}

void JoyStick::OnActionRelease()
{
    // No zero is reported here; the next `ProcessStick` does that when it finds no finger.
    isTouch_ = checkSprint = false;
    RestoreStick();
}

void JoyStick::InitPosition()
{
    if (isKeyNavigateActive) return;
    // A fixed stick measures the drag from the press itself, so the knob doesn't jump to a finger
    // that lands off its middle.
    centerPoint = isFixed ? recordInitTouchPos : ClampPosition(recordInitTouchPos, backgroundRadius);
    if (isFixed) return;
    PlaceAt(*stickTransform, ClampPosition(FingerPoint(), stickRadius));
    PlaceAt(background->transform(), centerPoint);
}

void JoyStick::ProcessStick()
{
    if (ended()) return;
    if (isTouch_ && IsFingerLost(fingerId)) return OnActionRelease();
    if (!startUpdateStickPress || stickPress2OtherDrag || isKeyNavigateActive) return;
    if (!isTouch_) return NotifyJoyStickZero();
    // A position of exactly zero is taken as no finger at all.
    if (AppFacade::inputManager->GetInputPosition(fingerId) == Vector2::Zero) return OnActionRelease();

    const auto clampKnob = [this](Vector2 point) { return stickIgnoreMoveArea ? point : ClampPosition(point, stickRadius); };
    const bool dragsBase = !isFixed && !lockCenterInPress;
    const float range = adjuestStickRange();
    const Vector2 finger = FingerPoint(), base = CanvasPointOf(background->transform()), drag = finger - centerPoint;
    Vector2 knob = clampKnob(isFixed ? base + drag : finger);
    // Full deflection is 60 with the default radii, 90 less 30. From there on the direction has
    // length 1 and the knob stays at the rim.
    if (drag.SquaredLength() >= range * range) {
        naviValue = drag.Normalized();
        // The base trails behind the finger. With a range of 60, the centre at 0 and the finger at
        // 100, the centre moves to 40 and the knob to 100, as far as the area allows.
        if (dragsBase) centerPoint = ClampPosition(knob - naviValue * range, backgroundRadius);
        knob = clampKnob((isFixed ? base : centerPoint) + naviValue * range);
    } else {
        // A drag of 30 out of 60 to the right gives (1, 0) when normalized, otherwise (0.5, 0).
        naviValue = returnNormalized ? (drag / range).Normalized() : drag / range;
    }

    PlaceAt(*stickTransform, knob);
    if (dragsBase) PlaceAt(background->transform(), centerPoint);
    UpdateLight(drag, knob - base);
    naviValue == Vector2::Zero ? NotifyJoyStickZero() : NotifyNaviChange();
    // At a threshold of 0.8 and a range of 60, the finger has to be more than 48 away. The drag
    // isn't cut at the rim, so the share can exceed 1.
    if (checkSprint && drag.Length() / range > sprintThreshold) StartSprint();
}

void JoyStick::UpdateLight(Vector2 drag, Vector2 baseToKnob) const
{
    if (!stickLight) return;
    stickLight->transform().SetPosition(background->transform().position());
    stickLight->transform().SetLocalEulerAngles({0, 0, Vector2::SignedAngle(Vector2::Up, baseToKnob)});
    stickLight->SetColor(stickLight->color().WithAlpha(drag.Length() / adjuestStickRange()));
}

// ---- The keys

JoyStick::KeySteering JoyStick::ReadKeys()
{
    // Keys that are held when the player begins to type count as released: that takes one more reading.
    const bool areOn = AppFacade::inputManager->enableHotKey();
    if (!std::exchange(wereKeysOn, areOn) && !areOn) return KeySteering::Idle;
    Vector2 direction;
    float flyVertKeyValue = 0, divingVertKeyValue = 0;
    if (areOn && usesMoveKeys)
        AppFacade::inputManager->ProcessMoveKey(direction.x, direction.y, flyVertKeyValue, divingVertKeyValue);
    else if (areOn)
        direction = {DeviceInput::axis(AxisId::Horizontal), DeviceInput::axis(AxisId::Vertical)};
    // Told before the direction is looked at, so that rising and diving also work while no
    // movement key is held.
    TellVerticalKeys(flyVertKeyValue, divingVertKeyValue);

    // Two keys at once give about (0.71, 0.71), so a diagonal isn't faster. This overwrites the
    // finger's direction too, which `ProcessStick` then sets anew in the same frame.
    naviValue = direction.Normalized();
    const bool isSteered = naviValue != Vector2::Zero;
    if (std::exchange(isKeyNavigateActive, isSteered) == isSteered) return isSteered ? KeySteering::Active : KeySteering::Idle;
    if (!isSteered) {
        checkSprint = false;
        RestoreStick();
        if (isTouch_) InitPosition();  // a finger that came meanwhile takes over
        return KeySteering::Ended;
    }
    UpdateJoystickVisible();
    // Repeated here because a stick that was already visible doesn't pass through
    // `OnShowJoystick`. It comes before the placing, which moves the knob chosen by it.
    ShowPressedKnob(true);
    keyChangeStickOffset = isFixed ? Vector2::Zero : Vector2{Random::Range(-10.0f, 60.0f), Random::Range(-50.0f, 50.0f)};
    PlaceAtRest(keyChangeStickOffset);
    return KeySteering::Active;
}

void JoyStick::TellVerticalKeys(float fly, float dive)
{
    const auto me = AppFacade::me();
    if (!me) return;
    me->flyVertKeyValue = fly;
    me->inputDiveVertValue = Mathx::ToInt(dive);
}

void JoyStick::ProcessKey()
{
    const KeySteering steering = ReadKeys();
    // `ProcessStick` is silent while a press waits to be taken over, so the end of the keys is
    // reported here.
    if (steering == KeySteering::Ended) NotifyJoyStickZero();
    if (steering != KeySteering::Active) return;
    OnKeysSteer(naviValue);
    if (ended()) return;
    const Vector3 target = (keyChangeStickOffset + naviValue * adjuestStickRange()).WithZ();
    // The direction is reported in full at once; only the picture glides. At 252 units a second, a
    // deflection of 60 takes about a quarter of a second.
    stickTransform->SetLocalPosition(
        Vector3::MoveTowards(stickTransform->localPosition(), target, Time::deltaTime * keyChangeStickSensitive));
    const Vector2 pushed = stickTransform->localPosition().XY() - keyChangeStickOffset;
    UpdateLight(pushed, pushed);
    NotifyNaviChange();
    if (!checkSprint || ended()) return;
    // Measured on the knob as shown, so a sprint by keys starts only once it has glided past the
    // threshold.
    const float deflection = Vector2::Distance(CanvasPointOf(*stickTransform), CanvasPointOf(background->transform()));
    if (deflection / adjuestStickRange() <= sprintThreshold) return;
    StartSprint();
    // Dropped even when there is no player and `StartSprint` did nothing; under a finger it would
    // be tried again in the next frame.
    checkSprint = false;
}

// ---- Reports

void JoyStick::ResetZeroCount()
{
    if (zeroFilterLimit > 0) zeroContinueCount = 0;
}

bool JoyStick::CountZero()
{
    if (zeroFilterLimit <= 0) return true;
    // The count stops at `INT_MAX` instead of overflowing. It also starts there, so nothing is
    // reported before the first direction. With a limit of 10, the tenth zero after a direction is
    // reported and the eleventh isn't.
    if (zeroContinueCount < INT_MAX) ++zeroContinueCount;
    return zeroContinueCount <= zeroFilterLimit;
}

void JoyStick::NotifyNaviChange()
{
    ResetZeroCount();
    actionNavigateChange(naviValue.x, naviValue.y);
}

void JoyStick::NotifyJoyStickZero()
{
    if (!CountZero()) return;
    actionJoyStickZero();
    // The motor gets the zero directly too, under the same limit as the scripts.
    if (const auto me = AppFacade::me(); me && me->playerMotorView) me->playerMotorView->HandleStickMove(Vector2::Zero);
}

void JoyStick::StartCheckSprint(float range)
{
    // Holds for one sprint: the start of it, a release or the end of the keys drops it, and it has
    // to be asked for again.
    checkSprint = true;
    sprintThreshold = range;
}

void JoyStick::StartSprint()
{
    if (!AppFacade::me()) return;
    actionStartBoost();
    checkSprint = false;
}

}
