/*
 * Gives the game and its scripts one object through which they steer the world camera, and keeps
 * the frame logic behind it private. Many calls only set a flag or a goal, such as the wanted
 * distance, and the frame update acts on it later; others set goal and current value together and
 * so leave nothing to blend. CommonUpdate runs the frame, and it needs Init to have run. The pose
 * is written through one member, which the follow view and the foreign shots share. Static members
 * hold what belongs to the world and not to one camera.
 */
#pragma once

#include "app/base_manager.h"
#include "camera/view/camera_obstacle_avoidance_solver.h"
#include "camera/view/camera_view_state.h"
#include "camera/view/own_pose.h"
#include "camera/virtual/override_camera.h"
#include "entities/names.h"
#include "host/object/event.h"
#include "script/names.h"

#include <optional>
#include <span>

namespace Draxen
{
// Declared in the outer namespace, where it belongs. A reference parameter needs no more than the
// name, so this header doesn't have to include its definition.
struct SlotCursor;
}

namespace Draxen::Game
{

/// Drives the world camera. Each frame it runs one special mode or else follows the main player, and then offers its pose to
/// the virtual cameras, which may override it for that frame. Its fields are in camera_view_state.h.
class CameraView : public DZ::Core::DZBehaviour, public OverridableCamera, public ViewState::All
{
public:
    static constexpr float MIN_CAMERA_TO_WATER_Y_DIS = 0.3f, RAYCAST_UNDERWATER_CHECK_DIS = 1.2f;
    static constexpr float areaFadingSmoothTime = 1;
    static constexpr float nearModeNearPlane = 0.2f, normalModeNearPlane = 0.3f;
    // Stands for a miss where a plain vector is returned. Callers have to compare with it before
    // they use the point, or they would work with a place a million units away.
    static constexpr Vector3 NoGroundHit{1000000, 1000000, 1000000};

    inline static bool EnableDebug = false;
    inline static bool movableWorldActive = false;  // the player stands on a platform that turns the camera with it
    static Quaternion movableWorldRotation() { return movableWorldRotation_; }
    // Sets the rotation alone. Whether the camera turns with it is decided by movableWorldActive,
    // and near mode switches that off even while the flag is set.
    static void SetMovableWorldRotation(const Quaternion& rotation) { movableWorldRotation_ = rotation; }
    Quaternion WithinMovableWorld(const Quaternion& rotation) const;  // the wanted rotation is relative to a platform

    Event<> OnEnterCloseShot, OnLeaveCloseShot;

    // ---- Set-up and frame
    void Init(Transform* cameraLookAt, Transform* positionAgent, float height);
    void CommonUpdate() { InnerUpdate(); }
    // The frame update already calls this. A second call in the same frame compares the pose with
    // the one just saved and finds needMovingCamera cleared, so cameraMoving falls back to false.
    void CheckCameraMoving();
    void RecordCameraViewResult() { showsOther = false; }  // what it shows counts as its own pose
    // Belongs after the virtual cameras have been processed, and does nothing if none of them has
    // taken over the view.
    void PostUpdateVirtualCamera();
    static bool IsCameraStateJumpy(const CameraState& s1, const CameraState& s2);
    Vector3 forward() const;  // horizontal; zero when looking straight up or down
    void PushVirtualCamera(const CameraState& state) override;

    // ---- Distance and target point
    float currentSavedDistance() const;  // the player's preference
    void SetCurrentSavedDistance(float distance);
    // This is the distance the camera is meant to have. The one it really stands at is kept in
    // lastCameraDistance and can be shorter.
    float GetCurrentDistance() const { return currentDistance; }
    // With goal and current value equal and the speed at 0 there is no way left to go: after a
    // call with 4 both are 4, and HasWorkLeft sees the distance as reached. The value is taken as
    // it is, without limits.
    void ResetDistance(float dist) { targetDistance = currentDistance = forceCameraDistance = dist, curScaleSpeed = 0; }
    void refreshDistance();
    void ScaleCamera(float delta);
    void OnZoom(float delta);  // by the player; a display stage that is open zooms its own camera
    void OnPlayJump(bool jump);
    void SetIKOffsetY(float offsetY, int type);  // 0 when grounding starts, 1 when it stops, any other in between
    void SetSocketSpeed(float x, float y, float z);
    void SetEnableSocketForceSpeed(bool enable) { enableSocketForceSpeed = enable; }
    void SetSocketSpeedMulti(float multi) { socketSpeedMulti = multi; }

    // ---- Rotation and placement
    float yaw() const;
    void SetYaw(float yaw);
    float pitch() const;
    void SetPitch(float pitch);
    Vector4 GetCameraTargetPosition() const;  // the wanted angles and distance
    void SetCameraPosition(Vector3 angle, float distance);
    // The type of the second argument picks the overload. With a number the first vector holds
    // angles; with two vectors the first is a place and the second holds the angles.
    void SetCameraPosition(Vector3 position, Vector3 angle);
    void SetCameraPositionImmediately(Vector3 angle, float distance);
    void SetEffectTargetRotation(Vector3 euler, float z);
    void ResetCamera(bool immediate, bool defaultDis);
    void ResetToMainPlayerForward(float y);
    void ResetToCurrent();
    void ForceUpdateCamera();
    void SetFaceToCamera(float dis);
    void SetFollowBone(std::string_view bone);
    void SetRotAndDist(float x, float y, float z, float dist, bool forbid, bool relative, float moveSpeed);
    void ResetRotAndDist();

    // ---- The scripts' parameters
    void OnChangeViewMode(const LuaJitArrAccess* luaParams);
    // The index is a copy, so the caller's own doesn't move on. InitFlyParams takes its index by
    // reference and can hand back how far it has read.
    void SetCameraParameter(const LuaJitArrAccess* luaParams, int index);
    float GetMaxTimeInChangeViewMode() const;

    // ---- Field of view and shakes
    void SetCameraFov(float fov);
    // A scene value counts only above 0. With a scene value of 45 and an initial one of 60 this
    // gives 45; with 0 in the scene it gives 60.
    float GetLuaFov() const { return luaSceneFov > 0 ? luaSceneFov : luaInitFOV; }
    void SetSceneCameraFov(float fov);
    void ResetCameraFov();
    // Exactly -1 stands for the usual targetFOV. Any other number, 0 and other negative ones
    // included, is passed on unchanged.
    void StopAdjustCameraFov(float tempTargetFOV) { SetCameraFov(tempTargetFOV == -1 ? targetFOV : tempTargetFOV); }
    void SetIsOrthograhicCamera(bool orthographic, float size);
    void ShowProjection(bool orthographic, float size);  // for a while, in place of its own
    // Goes back to the projection kept in isOrthographic and ownOrthographicSize. A temporary
    // projection must therefore leave these two alone, or there would be nothing to return to.
    void ShowOwnProjection() { ShowProjection(isOrthographic, ownOrthographicSize); }
    void InitFOVCurve();
    void ApplyFOVCurveParam(const LuaTable* table, bool isInit);
    // HasWorkLeft doesn't look at this switch, so the call itself marks the camera as about to
    // move. The mark lasts until CheckCameraMoving works it out anew.
    void SetEvaluateFovByDistanceOn(bool on) { evaluateFovByDistanceOn = on, cameraWillMoving = true; }
    void SetCameraShakeCurve(CameraSkillCurve* curve);
    void StartCurveShake(int curveId, float time);
    void StopCurveShake();
    void StartFovShake(int curveId, float time);
    void StopFovShake();
    void PlayCameraShake(std::string_view clip, float speed, float reduction);
    void PlayCameraShake(AnimationClip* shakeClip, float reduction);
    void StopCameraShake();
    void StopShake();
    void ResumeShake();
    void SetPlayerEuler();

    // ---- Collision and probes
    void AdjustCameraPositionWithCollider();
    bool NeedAdjustCameraPositionWithCollider() const;
    static int GetCameraColliderLayer();
    void SetCOAEnable(bool enable) { enableCOASovler = enable; }
    // The four switches come in the order of the solver's input fields. They are all of type bool,
    // so the compiler doesn't notice when two are swapped.
    void SetCOASubFunctionEnable(bool violenceModel, bool smoothCross, bool multiCheck, bool slowRecover);
    // The three speeds share one type and don't follow the order of the solver's input, where
    // moving out comes before crossing. The first is a factor, the other two are metres a second.
    void SetCOAParam(float recoverSpeedMulti, float crossSpeed, float pasteOutSpeed, int rayCount);
    void CheckCameraUnderWater(bool forceCheck);
    void ForceCheckCameraUnderWater() { CheckCameraUnderWater(true); }
    bool CheckRaycastToCamera(Vector3 pos) const;
    // An empty result means that nothing stands in the way, which differs from an obstacle whose
    // name is an empty string.
    std::optional<std::string> CheckRaycast(Vector3 pos) const;  // the name of what stands in the way
    uint32_t CheckScreenRaycastEntity(Vector2 pos) const;
    Ray ScreenPointToRayWithScale(Vector2 pos) const;
    Vector2 WorldToScreenPositon(Vector3 pos) const;

    // ---- Drags
    void OnDragCameraStart();
    void OnDragCamera(Vector2 delta);
    // Clears the flag and nothing else, so the wanted rotation stays where the drag has left it.
    void OnDragCameraEnd() { cameraDragging = false; }
    void DragCamera(Vector2 delta);
    bool CheckDivingCameraDrag(Vector2 delta);
    bool IsCameraDragging() const;
    void ResetMoveCameraForward();
    // Saves the rotation that FloatRotateCamera starts from. Since each step begins there and not
    // at the last result, x and y are totals since this call: 10 and then 15 end at 15, not at 25.
    void BeginFloatScaleCamera() { floatBackUpRot = targetRotation; }
    // Forgets the saved rotation but doesn't turn the camera back. The next float move needs
    // BeginFloatScaleCamera again, or it would start from no rotation at all.
    void ExitFloatScaleCamera() { floatBackUpRot = Quaternion::Identity; }
    float FloatRotateCamera(float x, float y);  // from the saved rotation; returns the new yaw

    // ---- Automatic rotation
    void SetCameraAutoRatate(float x, float y, float z);
    void StopCameraAutoRatate() { needAutoRotate = false, rotateStartTime = 0; }
    bool InAutoRotate() const;
    void OnNaviStart();
    void OnNaviStop();
    void OnNaviPause();

    // ---- Fixed camera, look-at point and status
    void SetFixCamera(const LuaTable* cameraData);
    void SetFixCameraParams(float px, float py, float pz, float ax, float ay, float az, float fov);
    // Leaves the pose as it is. From the next update on, the frame no longer ends early, and the
    // moving check and the virtual cameras run again.
    void SetCameraUnFix() { inFixCameraMode = fixCameraSmooth = false; }
    void SetPlayersLookAt(Transform& point);  // comes with each body
    void ChangeCameraLookAt(Transform* trans);
    void RestoreCameraLookAt();
    void StopCameraLookAt();
    void StartBite(Transform* trans);
    void StopBite();
    Vector3 GetCameraRotationAngle() const;
    void ShowCameraStatus();
    void ResetCameraStatus();

    // ---- What the main player does
    void OnChangeSwimState();
    void OnChangeRideState();
    void OnChangeDivingState();
    void OnChangeVehicle(bool inVehicle, float tgtY);
    void InteractiveActionFixing(float cameraY);
    void OnChangeInstrumentOffset(bool reset, float offsetY);
    void ChangeCameraTarget(Transform* target);
    void ResetCameraTarget();
    float GetTargetY(float dist) const;  // in the world
    void OnStartDodgeDash();
    void OnStopDodgeDash(float time);
    void onStartDodgeJumpCamera(float targetYRatio, float degree, float time);
    void onResetDodgeJumpCamera(float time);
    void StopDodgeJumpCamera(bool fromDrag);
    void EnterSocialPlatform(float dist);
    // Changes the goal and not the current distance, so the camera has a way to go unless both are
    // already equal. The distance to return to must have been stored before.
    void ExitSocialPlatform() { targetDistance = socialBackDistance; }
    void BeginMonsterScaleCamera(float cameraDisScale, float angleX);
    void ExitMonsterScaleCamera();
    void SetAreaRecommandDistance(float dist);
    void EnterInsightCamera(float yOffsetAngle, float yOffsetHeight, float distance, float duration);
    void QuitInsightCamera(float duration);
    void SetCameraDelay(float speed);
    void ResetCameraDelay() { inCameraDelayMode = false; }

    // ---- Flight
    void InitFlyParams(const LuaJitArrAccess* luaParams, int& index);
    void OnFlyStart();
    void OnFlyEnd();
    void BreakUpdateFlyTargetY() { needUpdateExitFlyTargetY = false; }
    void EnterFlyBoostMove();
    void ExitFlyBoostMove();
    void ChangeFlyCombat(bool state, float lerpDuration, float offsetX, float offsetY, float rotateSpeed, float distance,
                         float nearest, float farthest);
    Vector3 GetTargetFlyCombatPos() const;

    // ---- Strategy map
    void StartSlgMode(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis, float moveSpeed);
    void ForceSetSlgMoveConfig(Vector3 lookAtPos, Vector3 angle, float defaultDis, float minDis, float maxDis, float moveSpeed);
    // Drops only the flag. The pose stays as the map left it until another mode writes it.
    void EndSlgMode() { isSlgMode = false; }
    void ForceSetSlgCameraPos(Vector3 pos);
    // Scales the drag before it moves the camera: a delta of (10, 0) at speed 0.5 becomes (5, 0).
    // A direct call to OnMoveSlgCamera isn't scaled here, so its delta has to be in final units
    // already.
    void OnDragSlgCamera(Vector2 delta) { OnMoveSlgCamera(delta * slgMoveSpeed); }
    void OnMoveSlgCamera(Vector2 delta);
    Vector3 GetSlgClickPositionInGround(Vector2 screenPos) const;  // or `NoGroundHit`

    // ---- Dialogues and the gyroscope
    void InitQuestCameraParams(float fov, float px, float py, float pz, float ax, float ay, float az, float duration);
    // Ends the mode by its flag alone; nothing here moves the camera back to where it was before.
    void ExitQuestCamera() { questCameraMode = false; }
    void AdjustCameraRot(float angles, float duration, float dir);
    void StopAdjustCameraRot();
    void SetQuestDialogCamera(float x, float y, float z, float yawLimit, float pitchLimit, float sensitivity);
    void SetEnableQuestGyro(bool isEnable) { isEnableQuestGyro = isEnable; }
    void AttachGyro();

    // ---- Scripted moves
    void LoadCameraShakeClip(std::string_view clipPath, std::string_view clipName);
    void PlayCameraAnim(std::string_view clipName, float enterTime);
    void ResetCameraAnim(float exitTime);
    void SetTimeScale(Vector4 position, float dutation, float timeScale, float angle, bool tween);
    void StopTimeScale();
    void SetQteTimelineCameraMode(bool inMode);
    void InitQteClipParam(bool quit, float fov, float px, float py, float pz, float ax, float ay, float az, float duration);
    void PlayMinigameCameraMove(const LuaTable* fromConfig, const LuaTable* targetConfig, float transferTime);
    void ResetMinigameCameraMove(float transferTime);

    // ---- Photographs
    void EnterPhotographMode(const LuaJitArrAccess* value);
    void InitPhotographCameraParams(const LuaJitArrAccess* value, int index);
    void OutPhotographMode();
    void OpenBloomAndSuperResolution(bool on);
    // Both conditions count, so outside photograph mode the answer is false whatever curCameraView
    // holds. The same goes for IsInTPD, and a false answer from one therefore doesn't mean that
    // the other is true.
    bool IsInFPD() const { return isInPhotographMode && curCameraView == CameraViewType::FPD; }
    void SwitchCameraView(CameraViewType cameraViewType);
    void OnCapturePictureShow(bool value);
    void UpdatePhotographCameraDistance(float cameraFoucsVlua);
    void UpdatePhotographCameraFOV(float max, float min, float defaultValue);
    Vector4 GetPhotographCameraFreeOffset() const;
    void UpdatePhotographCameraFreeOffset(float cameraYOffAngle, float cameraYOffHeight, float scaleDir, float targetRotZ);
    // Clears the goal together with the current value, so the camera doesn't roll back over
    // several frames and no old goal pulls it away again.
    void ResetCameraRotateZ() { currentRotateZ = targetRotateZ = 0; }
    void ClearFreeCamera();
    void ResetPhotographCamera();
    void OnDragCameraInPhotograph(Vector2 delta);
    void OnDragCameraPhotographYAxis(Vector2 delta);
    void OnDragCameraPhotographRightZAxis(Vector2 delta);
    // Mirrors the right-hand handler by negating the delta, so both sides keep the same speed and
    // limits: (3, 0) on the left acts as (-3, 0) on the right.
    void OnDragCameraPhotographLeftZAxis(Vector2 delta) { OnDragCameraPhotographRightZAxis(-delta); }
    void UpdatePlayerDirection(float angle) {}
    float GetDistanceInFirstModel(Vector3 pos) const;  // at which `pos` would look as large at `baseFOV`
    bool IsInScreen(Vector3 pos) const;
    bool IsTooFarOrNearAtCameraDiscern(Vector3 pos) const;
    bool IsTooFarOrNearAtQuestDiscern(Vector3 pos) const;

    // ---- Near mode and stick move
    bool IsInNearMode() const { return inNearMode; }
    void NewEnterNearMode();
    void NewOutNearMode(bool showOutAnimation);
    void NewOutNearModeAnimation();
    void StartCameraStickMove(float dampFactor);
    void HandleCameraStickMove(Vector2 pan);
    void EndCameraStickMove();

    static void Describe(TypeBuilder<CameraView>& t);

protected:
    void OnDestroy() override;
    // Hands the base class the node that Init has stored, as PoseCamera does with the camera.
    // Neither is set before Init.
    Transform* PoseNode() const override;
    Camera* PoseCamera() const override;

private:
    // The pose object is built on this camera and may reach its private members, so a change to
    // them can affect it too.
    friend class OwnPose;
    struct Mode;

    // camera_view_modes.cpp
    static std::span<const Mode> Modes();  // the earlier one runs
    void UpdateActiveMode();
    void StandStill() {}

    // camera_view.cpp
    void InnerUpdate();
    // Compares the goals with the values saved on an earlier frame, so its answer is of use only
    // before CheckCameraMoving saves the new ones.
    bool HasWorkLeft() const;
    Vector3 LookAtPosition() const;  // the target point once the look-at object is gone
    void PlaceBehindTarget(float distance);
    float ShownFov() const;
    EulerShot CurrentEulerShot() const;  // what shows, also a virtual camera's: a move begins there
    QuaternionShot CurrentShot() const;
    // Stays the same while foreign shots are showing, because it then returns the saved view and
    // not the pose. A move that asks halfway through still gets the true way back.
    QuaternionShot ShotBeforeOthers() const;  // the player's own view, where a move leads back to
    void Show(const EulerShot& shot);
    // The pose must be written through this for such shots, since it also saves the player's view
    // and makes the player visible. The Euler version converts its angles and ends here.
    void Show(const QuaternionShot& shot);

    // camera_view_follow.cpp
    void UpdateMainPlayerCamera();
    void UpdateCameraSpeed();
    void SetTargetPosition();
    void CheckDivingCameraHeight(Vector3 lag);
    void UpdateCameraDistance();
    void UpdateCameraDistanceWithTargetDistance();
    void UpdateCameraDistanceWithSpeed();
    void FadeToAreaDistance();
    void LimitDistancesToReturnTo(float least);
    void UpdateInsightParams();

    // camera_view_height.cpp
    void UpdateLerpTargetY();
    void UpdateFootIKYOffset();
    void UpdateTempTargetY();
    void SetCurveChange();
    void SetLookAtHeight(float height);
    void PlaceTargetY(float height);
    void HoldTargetY(float height);
    void ReleaseTargetY();
    float UsualTargetY() const;
    float CloseViewTargetY() const;

    // camera_view_rotation.cpp
    bool TurnsWithMovableWorld() const { return movableWorldActive && !inNearMode; }
    // The wanted rotation is relative to the platform, so the actual one has to be brought into
    // the same frame before they are compared. WantedRotation goes the other way, into the world.
    // Mixing the two would take the platform's own turn for a rotation still to be done.
    Quaternion RotationInMovableWorld() const;
    Quaternion WantedRotation() const;  // in the world
    void UpdateCameraRotate();
    void SetCameraRotate();
    void UpdateCameraZ();
    void UpdateCameraPosition();
    void SetTargetPitch(float degrees);
    void FaceAtOnce(const Quaternion& rotation);
    void SnapToTarget(float distance);
    void SaveWantedPose();

    // camera_view_parameters.cpp
    Vector3 ReadCameraAngle(SlotCursor& slots);
    void SetLuaFov(float fov);
    void UpdateCameraPositionInChangeViewMode();

    // camera_view_lens.cpp, camera_view_shake.cpp
    void SetOwnFov(float fov);
    void UpdateDefaultFOV();
    int CheckedFovOrigin() const;
    void UpdateShake();
    void ApplyClipShake(float strength);
    // While a shake runs and the camera may be changed, the frame calls this before the active
    // mode, so that the mode doesn't start from the shaken state.
    void ResetCameraTransform();

    // camera_view_collision.cpp, camera_view_probes.cpp
    void AdjustCameraPositionWithCOASovler();
    void AdjustCameraPositionWithSingleLineCheck();
    float PullInFrontOfObstacle();
    void NoteCameraDistance(float distance);
    // There are three answers: no value, false and true. Testing the result like a bool only tells
    // whether there is a value, so the value itself has to be read separately.
    std::optional<bool> KeepOffWaterSurface(const Entites::EntityMainPlayer& me);

    // camera_view_drag.cpp, camera_view_auto_rotate.cpp, camera_view_dodge.cpp
    bool IsAtWaterSurface() const;
    Quaternion RotationUnderDrag() const;
    Quaternion DragFrom(const Quaternion& actual, float yawStep);
    void UpdateAutoRotate();
    bool NeedAutoRotateAngle(bool start, float& angle) const;
    void DoAotuRotateCamera(Vector3 planePos, float angle);
    void RotateWithTarget();
    void RotateInNavi(const Entites::EntityMainPlayer& me);
    void WaitForSteadyHeading();
    bool UpdateCameraInForbidChange();
    // Runs after the active mode and before the frame decides whether the camera is held, since
    // that decision reads dodgeLerpChanged.
    void UpdateDodgeCameraLerp();

    // The modes, each in the file of its name
    Routine AdjustCameraOnFlyStart();
    void UpdateFov();
    void UpdateFlyCameraZ();
    void UpdateFlyCombatCamera();
    void BeginFixCamera(const QuaternionShot& shot);
    void TakeOwnFov();
    void UpdateFixCamera();
    void UpdateSlgCamera();
    void UpdateDialogueCamera();
    void UpdateGyroscope();
    void UpdateCameraRot();
    void UpdateQuestCamera();
    Quaternion DeviceRotation() const;
    void UpdateCameraAnim();
    QuaternionShot SampleCameraAnim(float time);
    void UpdateTimeScaleModeCamera();
    void UpdateTimeScale();
    void UpdateQteLerpCamera();
    void UpdateMinigame();
    bool IsInTPD() const { return isInPhotographMode && curCameraView == CameraViewType::TPD; }
    void EnterTPDModelAnimation();
    void SwitchToFPDAnimation();
    void SwitchToTPDAnimation();
    void UpdateFPDCameraSlider();
    void UpdateTPDCameraSlider();
    void UpdateCameraRotateInFPDMode();
    void CheckPhotographFTDCameraPitch(float angle);
    void CheckEnterNearMode();
    void UpdateCameraStickMove();
    void UpdateCameraStickMoveScaleWithSpeed();
    Vector3 StickMovePosition() const;

    static void DescribeOperations(TypeBuilder<CameraView>& t);

    // Shared by all cameras, like the flag that goes with it. Clearing the flag leaves the last
    // rotation in place, so it has to be set anew before the flag is raised for another platform.
    inline static Quaternion movableWorldRotation_;

    // Receives the camera while that is still being built. Its constructor may keep the reference
    // but must not use the members declared below, which don't exist yet.
    OwnPose pose{*this};
    // Empty until a preference has been written, which keeps that case apart from a written
    // distance of 0.
    std::optional<float> preferredDistance;  // the preference as last written
    // Keeps its state from frame to frame, such as whether the camera is pressed against an
    // obstacle. Init replaces it as a whole.
    CameraObstacleAvoidanceSolver obstacleAvoidanceSolver;
    // OnDestroy hands these clips back to the resource manager, so a clip that is loaded for this
    // camera has to be entered here or it won't be unloaded there.
    std::vector<Ref<AnimationClip>> loadedClips;
};

}
