#pragma once

#include "app/const/interface.h"
#include "camera/names.h"
#include "camera/view/shot_blend.h"
#include "character/model/kept_bone.h"
#include "host/maths/curve.h"
#include "host/object/object.h"

// The fields of `CameraView`, one record for each of its subjects. Angles are degrees, distances metres, times seconds.
// A moment (`...StartTime`) is one of game time, `Time::time`, unless its line says unscaled or real. Those two clocks go on
// while the game is paused.

namespace Draxen::Game
{

enum class CameraViewType : int { None, FPD, TPD };  // of a photograph: first or third person
enum class PhotographEnterType : int { None, Normal, Near, QuickPhotograph, AutoShotMode, ApcInteraction, FishMode, ScreenShow };

namespace ViewState
{

/// The scene objects that the view moves and looks at. The holder carries the view; the engine camera hangs below it.
struct Nodes {
    Ref<Camera> targetCamera;
    Ref<Transform> cachedTransform;  // the holder; null before `Init`
    Ref<Transform> cameraTransform;  // the engine camera's; shakes move it inside the holder
    Ref<Transform> displayCameraSetting;
    Ref<Transform> playerBody;
    Ref<Transform> lookAtTransform;        // what the follow camera circles around
    Ref<Transform> originLookAtTransform;  // the player's own, while another replaces it
    std::optional<KeptNode> otherLookAt;   // that other one, whose body may still load
    Ref<Transform> tempLookAtTransform;    // made by `StopCameraLookAt`
    Ref<Transform> lookAtHeadTransform, lookAtTopTransform, lookAtBottomTransform;
};

/// The wanted and the present pose of the follow camera.
struct Follow {
    int gameViewMode = GameConst::LANDSCAPE_3D;
    Vector3 defaultAngle{40, 0, 0};
    Quaternion defaultRotation;
    Quaternion targetRotation;    // relative to the moving world while there is one
    Quaternion tmpLocalRotation;  // this frame's step towards it
    float cameraEulerYDiff = 0;   // the yaw of that step
    float currentRotateZ = 0, targetRotateZ = 0;
    float cameraYOffsetAngle = 0, cameraYOffsetHeight = 0;  // shift the player out of the picture's centre
    AnimationCurve dragCameraAngle2Time, battleAngle2Time;  // degrees a second by the angle left

    Vector3 targetPosition;  // trails the look-at point
    bool cameraSpeedInit = false;
    AnimationCurve socketSmoothSpeedCurveX, socketSmoothSpeedCurveY, socketSmoothSpeedCurveZ;  // speed by lag
    bool enableSocketForceSpeed = false;                                                       // the fixed speeds instead
    float socketSmoothSpeedX = 100, socketSmoothSpeedY = 100, socketSmoothSpeedZ = 100;
    float socketSpeedMulti = 1;
    bool inCameraDelayMode = false;  // it trails at `cameraSpeed` instead
    float cameraSpeed = 30;
    AnimationCurve cameraSpeedCurve;  // by lag
    Vector3 lastPlayerPos;
    bool playerDown = false;
};

/// The distance of the follow camera, and the zoom.
struct Distance {
    float defaultDistance = 10;
    float currentDistance = 6, targetDistance = 0;
    float minDistance = 1.6f, maxDistance = 15;  // the scripts' limits times their scales
    float originMinDistance = 1.6f, originMaxDistance = 15;
    float minDistanceScale = 1, maxDistanceScale = 1;
    AnimationCurve scaleCameraDistance2Speed, battleDistance2Speed;  // speed by the distance left; the first also by zoom input
    AnimationCurve scaleSpeed2DecTime;                               // time to come to rest by zoom speed
    float curScaleSpeed = 0;
    float scaleDirection = 0;        // 1 zooms out, -1 in
    bool forceDistanceMode = false;  // frozen for a jump
    float forceCameraDistance = 0;
    float socialBackDistance = 0;

    bool monsterScalingCamera = false;
    double monsterScalingCameraTime = 0;
    float monsterMaxDistance = -1;

    float areaRecommandDistance = 0, areaFadingVelocity = 0;
    bool isFadingToAreaRecommand = false;  // until it is there or the distance is changed otherwise
};

/// The height of the look-at point above the player.
struct Height {
    float targetY = 0;
    float luaTargetY = 0, threeDTargetY = 0;      // the scripts' usual one, and that for close views of the 2.5D layout
    float curveDistance = 0;                      // the curves apply up to it
    AnimationCurve threeDYCurve, twoPFiveYCurve;  // factor by distance
    AnimationCurve twoPFiveEulerCurve;            // pitch by distance
    float originEulerX = 0;                       // pitch beyond the curve
    KeptNode tempTraget;                          // dictates the height while it is set
    float footIKActiveTargetY = 0, footIKOffsetY = 0;
    float swimTargetY = 0, divingTargetY = 0, flyTargetY = 0;
    float vehicleTargetY = 0, actionTargetY = 0, instrumentOffsetY = 0;  // while they ask for one, else 0
    bool needUpdateSwimTargetY = false, needUpdateDivingTargetY = false;
    bool needUpdateEnterFlyTargetY = false, needUpdateExitFlyTargetY = false;
};

/// What tells whether the follow camera may rest.
struct Motion {
    bool cameraMoving = false;      // in this frame
    bool cameraWillMoving = true;   // the follow camera has work left; while it rests, most of its steps are skipped
    bool needMovingCamera = false;  // forces one more moving frame
    bool isFollowing = false;       // in this frame; another mode leaves the camera in a place of its own
    bool hasReturned = true;        // to the player's own tilt, after another mode or a script
    Vector3 lastCameraPos, lastLookAtPosition;
    Quaternion lastCameraRot, lastTargetRot;
    float lastTargetDistance = 0, lastTargetY = 0;
    float lastCameraYOffsetAngle = 0, lastCameraYOffsetHeight = 0;
};

/// A script steers the follow camera in the player's place.
struct ScriptControl {
    bool forbidManual = false;
    Ref<Transform> followBone;
    std::string followBoneName;        // by which it is found again in a new body
    Vector3 dungeonOriginEuler;        // the wanted pose to return to
    float dungeonOriginDist = -1;      // negative while there is none
    float configScaleCameraSpeed = 0;  // replaces the speed curves
    double configScaleTime = 0;        // when it was set
};

struct Drag {
    float pitchSensitivity = -0.18f, yawSensitivity = 0.5f, nearYawSensitivity = 0.26f;  // degrees a pixel
    float minPitch = -30, maxPitch = 60;
    float minDragDegree = 4;
    float dragDelayTime = 0.1f;
    AnimationCurve speedDragCurve;  // `dragSpeedRatio` by the player's speed
    float dragSpeedRatio = 1;
    float divingWaterSurfaceOffset = 0.5f;  // a diver's camera stays this far below the surface
    Vector2 divingOutOfWaterAvoidDragDelta{0, 3};
    bool lockXMode = false;  // the pitch stays
    bool cameraDragging = false;
    int lastDragDir = 0;
    double lastDragStartTime = 0, forbidDragTime = 0;  // unscaled
    bool floatCameraRotating = false;
    Quaternion floatBackUpRot;
};

struct Lens {
    bool isOrthographic = false;
    float ownOrthographicSize = 0;
    float targetFOV = 0;
    float luaInitFOV = 0, luaSceneFov = 0;  // the scene's counts when it is positive
    AnimationCurve FOVCurve;                // by distance
    int FOVCurveOrigin = 0;                 // its key at distance 0
    bool evaluateFovByDistanceOn = false;
};

struct Shake {
    AnimationCurve shakeScaleCurve{CurvePoint{0, 1}};  // strength by distance
    Ref<ClipPlayer> shakeAni;
    Ref<Transform> shakeTarget;  // what the clips animate
    Ref<CameraSkillCurve> shakeCurve;
    float shakeReduction = 1;
    float playerEuler = 0;  // the player's yaw when the shake or camera animation began
    bool cameraShaking = false, fovShaking = false, forbidShake = false;
};

struct Collision {
    float cameraRadius = 0.36f;
    float minDistanceMoveCamera = 0.8f;  // any nearer, the player is hidden
    float cameraDistanceJumpThreshold = 4;
    float lastCameraDistance = 0;  // after collisions
    Vector3 lastCheckInWaterPos;

    bool enableCOASovler = true;
    bool coaViolenceModel = false, enableSmoothCross = true, enableMultiCheck = true, coaSlowRecover = true;
    float coaPasteOutSpeed = 6, adjustRecoverSpeedMulti = 1, crossObstacleSpeed = 200;
    int coaRayCount = 4;
    AnimationCurve cameraAdjustRecoverSpeed;  // by the time since the last collision
};

/// Turns towards a target, and along the path of a navigation.
struct AutoRotation {
    float autoRotateLeftStartAngle = 30, autoRotateRightStartAngle = 30;
    float autoRotateLeftStopAngle = 10, autoRotateRightStopAngle = 10;
    float autoRotateStartDistance = 0.04f, autoRotateStartUpPercent = 0.4f, autoRotateStopUpPercent = 0.2f;  // of the viewport
    float rotateSpeedUpTime = 0.2f, autoRotateSpeedScale = 1;
    AnimationCurve autoRotateSpeedCurve;  // share of the angle left a second, by that angle
    float newFlyCombatAngleXDivider = 10;
    bool needAutoRotate = false;
    Vector3 selfPos, targetPos;
    double rotateStartTime = 0;  // real time

    float naviRotateAngle = 30, naviRotateStartAngle = 30;
    float naviRotateStartTime = 1;  // the wait before a turn
    bool needNaviRotate = false, naviRotateStart = false, naviRotating = false;
    float naviW = 0;       // the player's yaw when the wait began
    double naviWTime = 0;  // real time, likewise
    bool pausedW = false;
};

/// The transition to new camera parameters.
struct ViewChange {
    AnimationCurve dis2TimeInCVM, pos2TimeInCVM, rotateAngle2TimeInCVM, fov2TimeInCVM;  // progress by scaled time
    float disScaleTimeInCVM = 1, posScaleTimeInCVM = 1, rotateAngleScaleTimeInCVM = 1, fovScaleTimeInCVM = 1;
    float maxTimeInCVM = 5;
    bool changeViewMode = false;
    double startTimeInCVM = 0;
    float startDisInCVM = 0, endDisInCVM = 0, startFOV = 0;
    Vector3 startPosInCVM;
    Quaternion startRotationInCVM;
};

/// The holds during a dodge, in real time.
struct Dodge {
    bool forbidChangeCamera = false;  // a dash holds the camera
    double dodgeCameraResetStartTime = 0;
    float dodgeCameraResetTime = 0;
    bool dodgeLerpChanged = false;  // a jump holds the pitch
    bool inDodgeCameraLerp = false, dodgeCameraLerpReset = false;
    float dodgeLerpDegree = 0, dodgeLerpTime = 0;
    double dodgeLerpStartTime = 0;
};

struct Insight {
    bool insightMode = false;
    float insightMovedTime = 0, insightMovingDuration = 0;
    float insightRecoverDistance = 0, insightYOffsetAngle = 0, insightYOffsetHeight = 0;
    float insightScaleCameraSpeed = 0, insightYAngleSpeed = 0, insightYHeightSpeed = 0;
};

struct Flight {
    float flyTargetYRatio = 1.5f, enterFlyTargetYWait = 0.5f;
    float enterFlyTargetYLerp = 0.2f,
          exitFlyTargetYLerp = 0.2f;  // shares of the rest a frame, see `FrameShare`; so are the next two lines
    float flyZStartLerp = 0.1f, flyZStopLerp = 0.05f;
    float revertBoostFOVSpeed = 0.04f;
    AnimationCurve enterBoostFOVCurve;  // by the real time since the boost began
    bool enterFOVLerp = false, exitFOVLerp = false;
    double enterFOVTime = 0;  // real
    float enterFOVVal = 0, lerpFOVRatio = 1;

    bool inFlyCombat = false, inFlyCombatLerping = false;
    double flyCombatLerpingStartTime = 0, flyCombatLerpingEndTime = 0;
    Vector2 flyCombatOffset;                                        // of the look-at point: to the camera's right, and up
    float flyCombatRotateSpeed = 0, flyCombatScaleCameraSpeed = 0;  // the second in a blend, of game time
    float flyCombatStartDistance = 0, flyCombatDistance = 0, flyCombatMinDistance = 0, flyCombatMaxDistance = 0;
};

struct Fixed {
    bool inFixCameraMode = false, fixCameraSmooth = false;
    double fixSmoothStartTime = 0;
    QuaternionBlend fixBlend;
    float fovAfterShot = 0;           // the player's view takes it back when it runs again; 0 once it has
    QuaternionShot shotBeforeOthers;  // where that view was, until then
};

struct StrategyMap {
    bool isSlgMode = false;
    Vector3 slgLookAtPosition, slgAngle;
    float slgCurDis = 50, slgMinDis = 10, slgMaxDis = 100;
    float slgMoveSpeed = 10, slgDisChangeSpeed = 10;  // for a pixel of drag; at most for one zoom event
};

/// The three moves during a dialogue: a blend to a shot, a timed turn, and the sway with the device.
struct Dialogue {
    bool isTalking = false;  // in the last frame
    bool questCameraMode = false;
    double questStartTime = 0;
    EulerBlend questBlend;

    bool isAdjustRot = false;
    double rotStartTime = 0;
    float rotDuration = 0;
    float rotDir = 0;                                 // 0 and 1 lower and raise the pitch, 2 and 3 the yaw
    float startYawX = 0, startYaw = 0, deltaYaw = 0;  // pitch and yaw at the start; the size of the turn

    bool isEnableQuestGyro = false;
    Vector3 rotateCenter;
    float gyroSensitive = 0.5f, yawRestraint = 20, pitchRestraint = 20;
    Quaternion gyroRotation;  // filtered
    float lastPitch = 0, lastYaw = 0;
    float deltaX = 0, deltaY = 0;  // the whole sway in pitch and yaw
};

/// Relates the device's attitude to the scene.
struct GyroFrame {
    Quaternion cameraBase, calibration;  // the headings of holder and device when the gyroscope was attached
    Quaternion referanceRotation;
};

struct Qte {
    bool qteTimelineCameraMode = false, qteClipCameraMode = false, qteAutoQuitClip = false, qteLerpCamera = false;
    double qteLerpStartTime = 0;
    EulerBlend qteBlend;
};

/// A moment of slow motion.
struct TimeScale {
    bool timeScaleMode = false;
    double timeScaleStartTime = 0;  // game time
    float timeScaleDutation = 0;
    float timeScaleStartY = 0, timeScaleAngle = 90;
    Vector3 timeScaleModelTargetMonsterPosition;
    bool timeScaleTween = false;  // the speed falls to `targetTimeScale` and rises again
    float targetTimeScale = 0;
    double readTimeScaleStartTime = 0;  // real, as the next
    float realTimeDuration = 0;
};

/// The camera animation and the mini-game camera.
struct ScriptedMoves {
    bool resettingCamera = false, resettingMinigame = false;  // on its way back

    bool isPlayingCameraAnim = false;
    Ref<AnimationClip> playingClip;
    float animTimer = 0;
    EulerBlend animBlend;  // to the clip's first pose, later back

    bool isPlayingMinigame = false;
    float minigameTimer = 0;
    QuaternionBlend minigameBlend;
};

struct Photograph {
    float baseFOV = 45, defaultFOV = 45, minFov = 10, maxFov = 70;
    float defaultEnterDistance = 4, enterAnimationDistance = 2, resetDistance = 4;
    float fpdCameraDisatnce = 0, lastTPDDistance = 0;
    float cameraDiscernMin = 0, cameraDiscernMax = 0, questDiscernMin = 0, questDiscernMax = 0;
    float boundRatio = 0.8f;
    float gyroMaxPatch = 60, angleWarningLimit = 45;  // the highest pitch; the band around it that warns
    float cameraDragSensitivity = 3, cameraYOffsetAngleSensitivity = 0.1f, cameraYOffsetHeightSensitivity = 0.01f;
    bool isInPhotographMode = false;
    CameraViewType curCameraView = CameraViewType::None;
    bool isInPhotographShow = false;  // a taken picture is being shown
    bool photoGraphPatchWaring = false;
};

struct Near {
    float enterNearModeDist = 3.3f, nearModeDist2 = 3.3f;
    float outNearResetSpeed = 6;
    bool inNearMode = false, nearModeRideCollider = false;
};

struct StickMove {
    bool isInCameraStickMove = false;
    float stickMoveDampFactor = 0.1f;  // metres for one call
    Vector3 stickMoveLastPos;
    float stickMoveLastFov = 0, stickMoveLastDistance = 0;
};

/// Values that scripts, assets and tools keep with the view, and that it doesn't read itself.
struct Kept {
    float maxRotateAngle = 720, moveSmoothTime = 0.1f, maxScaleSpeed = 0, closeShotDistance = 5;
    float accelerationSpeed = 0, accelerationMin = 0, accelerationMax = 0;
    AnimationCurve portaitYCurve, portaitEulerCurve, zoomSpeedCurve;
    Vector3 xOffset{0, 0, 0.5f};
    float maxLerpRangeForCamera = 0.72f, minLerpRangeForCamera = 0.05f;
    float flyDelay = 7, revertBoostMoveDelay = 0.08f, flyZRotate = 1.8f;
    float flyNearModeTargetY = 1.7f, nearModeDist1 = 1.5f, nearModeDist3 = 8;
    float nearModeHeight1 = 1.7f, nearModeHeight2 = 1.46f, flyNearModeHeight1 = 1.7f, flyNearModeHeight2 = 1.46f;
    float nearModeFov1 = 38, nearModeFov2 = 42;
    bool isOutNearModeEnable = true;
};

struct All : Nodes,
             Follow,
             Distance,
             Height,
             Motion,
             ScriptControl,
             Drag,
             Lens,
             Shake,
             Collision,
             AutoRotation,
             ViewChange,
             Dodge,
             Insight,
             Flight,
             Fixed,
             StrategyMap,
             Dialogue,
             GyroFrame,
             Qte,
             TimeScale,
             ScriptedMoves,
             Photograph,
             Near,
             StickMove,
             Kept {};

}

}
