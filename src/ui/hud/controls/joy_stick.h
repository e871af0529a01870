#pragma once

#include "app/base_manager.h"
#include "host/maths/color.h"
#include "host/scene/routine.h"
#include "host/ui/events/event_handlers.h"
#include "host/ui/events/pointer_event.h"
#include "ui/widgets/ui_button.h"

#include <array>
#include <climits>

namespace Draxen::GUIs
{

enum class JoyStickArea : int { LeftDown, FullScreen, LeftFull };

/// The movement stick on the screen. It turns a finger, the mouse or the keys into a direction for the scripts. With
/// `enableRaycastFilter` it lies over other controls, and a press is theirs until it has moved far enough.
/// Lengths are units of the canvas.
class JoyStick : public DZ::Core::DZBehaviour,
                 public IPointerDown,
                 public IPointerUp,
                 public IPointerClick,
                 public IBeginDrag,
                 public IDrag,
                 public IEndDrag,
                 public IBreakByNextRaycastLongPress
{
public:
    Ref<Image> joyStickHandler, background;  // the knob and its base
    Ref<Image> joyStickInPress, stickLight;  // optional: the knob while it is held, and a light towards it
    Ref<Transform> bottomArea;
    Color bkgPressColor, bkgReleaseColor;
    JoyStickArea curJoyStickArea = JoyStickArea::LeftDown;
    float stickRadius = 30, backgroundRadius = 90, stickOutRadius = 0;
    float widthPercent = 0, heightPrecent = 0;  // of the screen; for tools
    bool defaultShowJoyStick = true;            // knob and base show at rest
    bool hideInNormal = false;                  // all of it shows only while it is used
    bool isFixed = true;                        // the base doesn't go to the press
    bool lockCenterInPress = true;              // nor follow the finger from there
    bool returnNormalized = true, stickIgnoreMoveArea = false;
    bool ignoreOutBottomPress = false;  // presses beside the base don't count
    bool enableRaycastFilter = false;
    float startStickPressDisThershold = 50;  // pixels
    int zeroFilterLimit = 10;                // so many zeros are reported after the last direction
    float keyChangeStickSensitive = 252;     // the knob's speed under the keys
    float shekeThreshold = 30, shakeKeyboardFactor = 2.5f;

    Callback<void(float x, float y)> actionNavigateChange;  // in every frame in which it is steered
    Callback<void()> actionJoyStickZero, actionStartJoystick, actionStartBoost, actionInputShake;
    Callback<void(Vector2 screenPosition)> actionClickCross;

    void ProcessPointerDown(PointerEvent& event, bool checkRaycastFilter);
    void OnActionRelease();                // lets go and comes to rest
    void SetJoyStickVisible(bool hidden);  // true hides it
    bool CheckJoyStickVisible() const { return !hideUI; }
    void SetHideInNormal(bool hide);
    void RefreshPosition(bool fix, float x, float y);  // -1 is the coordinate in its template
    void ProcessHotArea(JoyStickArea area);
    void StartCheckSprint(float range);  // a share of the full deflection
    void SetStickOutRange(float proportion) { stickOutRadius = backgroundRadius * proportion; }
    bool isInputShakeActive() const { return shake.isActive; }
    void SetInputShakeActive(bool active);
    bool isTouch() const { return isTouch_; }

    void OnPointerDown(PointerEvent& event) override { ProcessPointerDown(event, true); }
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnBreakByNextRaycastLongPress() override { ignoreCheckMoveByLongPress = true; }

    static void Describe(TypeBuilder<JoyStick>& t);

protected:
    void Awake() override;
    void Start() override { ProcessHotArea(curJoyStickArea); }
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

    virtual void OnKeysSteer(Vector2 direction) {}  // in every frame in which they do, before it is reported
    void ResetZeroCount();
    bool CountZero();  // false once enough have been reported

private:
    enum class KeySteering { Idle, Ended, Active };

    struct Shake {
        bool isActive = false;
        double startTime = 0;
        float accumulate = 0;
        Vector3 lastDir;
    };

    /// The controls that hear of one finger's press and drag.
    struct BehindStick {
        Ref<GameObject> pressGo, dragGo;
    };

    bool Steers(const PointerEvent& event) const { return event.pointerId == fingerId; }
    BehindStick& BehindFor(const PointerEvent& event) { return Steers(event) ? behindSteering : behindOther; }
    float adjuestStickRange() const { return backgroundRadius - stickRadius + stickOutRadius; }  // the full deflection
    Vector2 ClampPosition(Vector2 point, float radius) const;
    Vector2 FingerPoint() const;
    void OnWindowSizeChanged() { ProcessHotArea(curJoyStickArea); }

    void UpdateJoystickVisible();
    void OnShowJoystick();
    void ShowPressedKnob(bool pressed);
    void PlaceAtRest(Vector2 offset) const;
    void RestoreStick();

    void OnActionPress(int pointerId);
    static void TellVerticalKeys(float fly, float dive);
    void InitPosition();
    void ProcessStick();
    void UpdateLight(Vector2 drag, Vector2 baseToKnob) const;
    KeySteering ReadKeys();  // into `naviValue`
    void ProcessKey();
    void NotifyNaviChange();
    void NotifyJoyStickZero();
    void StartSprint();

    template <class Handler>
    Ref<GameObject> FindLevelHitGo(const PointerEvent& event);
    void RestInputShake();
    host::Routine CheckInputShake();

    std::array<Ref<Transform>, 3> moveAreas;  // by `JoyStickArea`
    Vector2 cacheMoveSize;
    Ref<Transform> positionNode, stickTransform;
    Vector2 joystickOrigPosition;
    bool hideUI = false, prevJoystickVisible = true;
    bool usesMoveKeys = false;  // the player's own keys, in place of the device's axes

    bool isTouch_ = false, isInDrag = false;
    int fingerId = 0;  // of the press that steers
    Vector2 recordInitTouchPos, centerPoint;
    Vector2 naviValue;  // where it steers
    bool isKeyNavigateActive = false, wereKeysOn = false;
    Vector2 keyChangeStickOffset;
    int zeroContinueCount = INT_MAX;
    bool checkSprint = false;
    float sprintThreshold = 0;
    Shake shake;

    // While `enableRaycastFilter` passes a press on to the control behind the stick.
    bool startUpdateStickPress = true;        // the stick steers; false until the press has moved far enough
    bool stickPress2OtherDrag = false;        // the control behind wants the drag: the stick never takes over
    bool ignoreCheckMoveByLongPress = false;  // nor when that control waits for a long press
    BehindStick behindSteering, behindOther;
    std::vector<PointerHit> raycastResults;
};

/// The stick of the interface: it also tells the scripts when the direction comes from the keys.
class UIJoyStick : public JoyStick
{
public:
    Callback<void(float x, float y)> actionKeyNavigateChange;

    void NotifyKeyNaviChange(float x, float y);
    void NotifyJoyStickZero();  // not once enough zeros have been reported

    static void Describe(TypeBuilder<UIJoyStick>& t);

protected:
    void OnKeysSteer(Vector2 direction) override;
    void OnDestroy() override;
};

/// Lies over the stick in the tutorial, and hands it its presses.
class GuideJoystick : public DZ::Core::DZBehaviour, public IPointerDown, public IPointerUp
{
public:
    void SetJoystick(JoyStick* stick) { joystick = stick; }
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

    static void Describe(TypeBuilder<GuideJoystick>& t);

private:
    Ref<JoyStick> joystick;
};

}
