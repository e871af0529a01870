#pragma once

#include "character/animation/names.h"
#include "core/containers/ordered_map.h"
#include "entities/entity.h"
#include "entities/movable/damage_shake.h"
#include "entities/movable/entity_state.h"
#include "host/scene/routine.h"

#include <array>

namespace Draxen::Entites
{

class SpaceNavigation;

/// An entity that moves: by the logic's positions, by its motor view, through the air and the water, or attached to another one.
/// It knows other entities only by their ids. The virtual operations that are empty here are filled by the kinds.
class MovableEntity : public Entity
{
public:
    enum class SpaceFollowRoutePointType : int { Invalid, Ground, Water, Sky, DeepWater };
    enum class FlyRideSoundSt : int { None, Normal, Boost };  // which loop plays
    struct MultiPlayerHorseOffset {
        Vector3 posOffset, rotateOffset;
    };
    using FootStepInfo = std::vector<Held<EffectItemInfo>>;

    static constexpr float DEF_MOVE_SPEED = 5;
    static constexpr float RAYCAST_LENGTH = 50, MOVE_RAYCAST_LENGTH = 3, SKILL_MOVE_RAYCAST_LENGTH = 5;
    static constexpr float DUNGEON_POS_CHECK_DIST = 0.4f, PLAYER_CHECK_HEIGHT_LENGTH = 2.5f;
    static constexpr float FREE_FALL_CHECK_LENGTH = 1, FREE_FALL_GRAVITY = 9.8f, FREE_FALL_MAX_SPEED = 16;
    static constexpr float NO_NAV_POS = -9999;  // the w of a map point that wasn't found; else it is 0

    explicit MovableEntity(GameObject* go);
    ~MovableEntity() override;

    // ---- Life

    void CreateDefaultMovableComponents();
    void InitDefaultMovableComponents();
    Ref<Game::MotorView> motorView() const;
    virtual void SetMotorView(Game::MotorView* view);
    void OnAnimatorLoaded() override;
    void CommonUpdate() override;
    virtual void CheckStaticVehicleAction() {}
    virtual void UpdateStaticVehiclePos() {}
    void OnDestroyEntity() override;

    // ---- Speed, and what others ask

    virtual void SetMoveSpeed(float speed);  // only with a motor view
    virtual void OnChangeSpeed() {}
    void SetRunAnimSpeed(float normalSpeed, float combatSpeed, float normalWalk, float combatWalk, float scale);
    void ChangeFollowLeader(bool follow) { isFollowLeader = follow; }
    void SetImmediatelyAdjustCameraOnFlyStart(bool adjust) { immediatelyAdjustCameraOnFlyStart = adjust; }
    virtual bool IsJumping() const { return false; }
    virtual void OnJumpEnd() {}

    Ref<EntityVehicle> GetVehicleEntity() const;
    bool InVisualField() const;
    Vector3 GetHitBonePos() const;
    bool IsFlyRunDoingType() const;
    bool InNpcFollowState() const { return isFollowNpc || playerFollowNpc; }
    bool NeedPlayFootstep() const { return isMainPlayer() || InNpcFollowState() || forceFootstep; }

    // ---- Positions from the logic and the scripts

    void AddActorPositionFilterData() override;
    void RefreshFilterTimeAndPos() override;
    void ForbidPosSync(bool forbid);  // whoever allows it again does so for all but a leader
    bool IsForbidPosSync() const override { return forbidPosSync || attachment || isFollowNpc; }
    void ForceSetPos(float x, float y, float z);  // with the logic's yaw
    virtual void ForceSyncPosition(Vector4 pos);
    void SetServerPosAngle(float angle) override { serverPos.w = angle; }
    float GetServerPosAngle() const { return serverPos.w; }
    void FaceTo(float w);
    void AnimPositionChange(Vector3 deltaPos);

    // ---- Movement states

    ENTITY_STATE entityState() const { return entityState_; }
    /// True when it is in that state afterwards. While the old state is being left, further requests are ignored.
    bool ChangeState(ENTITY_STATE state);
    void LockMove(bool locked);
    bool INIT() const { return entityState_ == ENTITY_STATE::INIT; }
    virtual bool Idle() const { return entityState_ == ENTITY_STATE::IDLE; }
    bool MoveLocked() const { return entityState_ == ENTITY_STATE::LOCKED; }
    bool Chasing() const { return entityState_ == ENTITY_STATE::CHASE; }
    bool StickMoving() const { return entityState_ == ENTITY_STATE::STICK_MOVE; }
    bool InDeadState() const { return entityState_ == ENTITY_STATE::DEAD; }
    bool NaviAgentActive() const { return IsNavigationState(entityState_); }  // by its state, not by its agent
    bool NextEntityStateNaviAgentActive() const { return IsNavigationState(nextEntityState); }

    // ---- Navigation on the mesh

    void InitNaviAgent();
    void NaviTo(Vector3 pos, bool useSpaceNavi);
    void NoStateChangeMove(Vector4 pos);
    void ChaseTo(Vector4 pos);
    void DirectFlyTo(Vector3 pos);
    void StopMove();
    virtual void ForceStopMove();
    void StopMoveOnNaviEnd();
    void SetStoryModeStopDistance(float dist);
    virtual void OnNaviStateChanged(bool inNaving) { isInNaving = inNaving; }
    bool IsInFlyNaving() const;
    bool CanFlyNavi() const;
    bool SameNavTarget(Vector3 pos) const;  // at any height

    bool Reachable(Vector3 desPos) const;
    bool CheckTargetCanNaviTo(Vector3 tgtPos) const;
    void AdsorbToNavMesh();
    Vector3 GetClosetPointOnNavMesh(Vector3 origin, float maxDist) const;
    Vector4 GetMapNavPos(float x, float z) const;                            // the highest point of the mesh there
    Vector4 GetValidMapNavPos(float x, float z, NavPath* targetPath) const;  // the highest to which a way leads
    Vector4 GetValidMapNavPosWithRemainDis(float x, float z, float remainDis) const;

    // ---- Navigation through the air and the water. The speed is the motor view's, whatever is passed.

    bool SpaceNaviToPosition(Vector3 pos, float speed, bool ignoreWater, float maxDistance, bool rotate);
    bool AsyncSpaceNaviToPosition(Vector3 pos, float speed, bool ignoreWater, float maxDistance, bool rotate);
    bool StopSpaceNavi();
    bool InSpaceNavi() const;  // it follows such a way, or one is sought
    void OnUpdateSpaceNav();
    void UpdateAsyncSearching();
    void DoSpaceNaviRotRevert();  // turns it upright
    void StopSpacNaviRotRevert();
    bool CheckSpaceNaviHasPath(Vector3 fromPos, Vector3 toPos, float maxDistance, bool ignoreWater) const;
    int GetSpaceFollowRouteType(Vector3 checkPoint, float skyTolerate, float waterTolerate) const;  // a SpaceFollowRoutePointType

    // ---- The modes. Several may be on at once; whoever changes one keeps them consistent. What else belongs to a mode (its
    // animations, bones, shadow, sounds) follows in the operation that changes it.

    enum class Mode : uint8_t {
        Fly,
        Ride,
        Swim,
        Dive,
        FreeFall,
        Float,      // it hovers on the spot
        FlyCombat,  // in a fighting posture, like the next
        DiveCombat,
        SwimPose,  // what the scripts tell the animator, apart from `Swim`
        Count
    };

    bool isFly() const { return Is(Mode::Fly); }
    bool isInRide() const { return Is(Mode::Ride); }
    bool isSwimming() const { return Is(Mode::Swim); }
    bool isInDiving() const { return Is(Mode::Dive); }
    bool isFreeFall() const { return Is(Mode::FreeFall); }
    bool isDivingCombat() const { return Is(Mode::DiveCombat); }
    virtual bool ShowsFlight() const { return isFly(); }                                    // a pet flies as it walks
    bool HoldsBonesStill() const { return ShowsFlight() || isSwimming() || isInDiving(); }  // its ribbons and skirts
    void RefreshBones() const;                                                              // by its modes
    bool IsAtEase() const;  // its idle and running postures may show

    virtual void ChangeFlyState(bool fly);
    void ChangeBoostState(bool boost);
    bool IsFlyingOrFlown() const;  // by its vehicle
    bool InFreeFly() const { return IsFlyingOrFlown() && !IsHovering(); }
    bool CheckFlyCombatState() const;  // these three only with an animator
    bool CheckFloatingState() const;
    bool IsHovering() const { return CheckFloatingState() || CheckFlyCombatState(); }
    void OnBodyUnloaded();

    void ChangeRideState(bool inRide);
    void ChangeRideBoostState(bool boost);

    virtual void ChangeSwimState(bool swim, bool transition, bool fromJump, float offset);  // the offset lowers the head node
    void ResetSwimToplogo(float offset);
    virtual void ChangeDivingState(bool dive, bool jumpPrepare);
    virtual bool SetDivingSprint(bool sprint);  // true when it changed
    bool CheckDivingCombatState() const;
    virtual void ResetDivingParas() {}
    virtual void OnPrepareDiving() {}

    void SetFreeFall(bool freeFall);
    void ExitFreeFall();  // the scripts aren't told; a main player that lands tells them

    // ---- Their animations

    virtual void StartMoveAnim() {}
    void StopMoveAnim();       // of every mode
    void ResumeOwnMoveAnim();  // once nobody else leads it
    void TryStopFlyMoveAnim();
    virtual void SetMaskMoveAnim(float moveAnimType);
    virtual void SetMaskMoveStop();
    void SetMoveDir(int dir);
    virtual void StopSprintMove(bool reset) {}
    virtual void StartFlyMove(Vector3 direction) {}
    virtual void StopFlyMove() {}
    void ResetFlySpeed() { forwardFlySpeed = {}, verticalFlySpeed = 0; }
    virtual void ChangeBoostAnim(bool boost, bool boostEnd) {}
    virtual void ChangeFlyAnimDir(int wingDir, int entityDir, float weight) {}
    virtual void StartRideMove() {}
    virtual void StopRideMove() {}
    virtual void CheckRideStopAnim() {}
    virtual void ChangeRideBoostAnim(bool boost) {}
    void StartDivingMoveAni();
    void StopDivingMoveAni();
    void SetDivingUpMoveAni(bool enable);
    void SetDivingDownMoveAni(bool enable);
    void ForceQuitDivingAni();
    void PlayFreeFallAnim();
    void StopFreeFallAnim();
    void PlayIceSlideAnim(bool start);
    void BreakSkillAnim();
    void BreakSkillWithTransition(float transitionDuration);
    void ChangeAnimatorCullMode(int mode);

    // ---- The nodes above the head and below the feet. Heights are local ones.

    Ref<Transform> headNode() const override;  // the skeleton's, else its own
    Ref<Transform> footBottomNode() const;
    void CreateHeadNode();
    void UpdateModelScale(Vector3 scale) override;
    void InitDefaultHeadHeight();
    void SetDefaultHeadHeight(bool force);
    void ForceResetDefaultHeadHeight();
    void ResetHeadNode() override;
    void SetHeadNodeHeight(float height);
    void SetFootBottomNodeHeight(float height);
    void AddHeadNodeY(float y);  // to the default height; a passenger keeps that of his seat
    void ChangeHeadNodeToBone(std::string_view boneName, float height);
    void CheckOnFlyChange(bool fly);
    virtual void CheckOnRideChange(bool isEnd);
    void SetMultiplayerHorseToplogo(bool onHorse, float offset);
    void SetMultiplayerHorseFootBottom(bool onHorse, float offset);

    // ---- The body: attachment, hits, colliders and footsteps

    void SetAttachActor(bool isAttach, uint32_t tgtId, float distance);                  // behind the other
    void SetAttachActorEx(bool isAttach, uint32_t tgtId, float xOffset, float zOffset);  // at a fixed place beside it
    void UpdateAttachActor();
    void StartDamageShake(uint32_t sourceEntId, int curveId, float shakeRatio, float time, bool knockDownShake);
    void StopDamageShake();
    void UpdateDamageShake();
    void StartKnockFlyEuler(float x, float y, float z);
    void RestoreKnockFlyEuler(float duration);
    void UpdateKnockFlyEuler();
    void SetColliderEnable(bool enable);
    void SetModelRootCollidersEnable(bool enable);
    const FootStepInfo& GetFootStepInfo(std::string_view fx);  // the first answer of the scripts holds for all entities

    // ---- The ground. The two heights leave its material in `tempMaterialId`, and are `y` where nothing is found.

    float GetPositionHeight(float x, float y, float z, float rayLength);  // `y` too while it isn't on the ground
    float GetMapHeight(float x, float y, float z, float rayLength, bool lerp);
    bool CheckMainPlayerHeight() const;  // colliders count as well as voxels
    void UpdateMaterialId(Vector3 pos);
    int GetPositionMaterial(float x, float y, float z) const;
    bool CheckMapSwim(float x, float y, float z);
    float GetWaterDepth() const;

    static void Describe(TypeBuilder<MovableEntity>& t);

    // ---- Walking
    float moveSpeed = 0;                                   // world units a second
    float normalRunAnimSpeed = 5, combatRunAnimSpeed = 5;  // the speeds at which the clips play unchanged
    float normalWalkAnimSpeed = 5, combatWalkAnimSpeed = 5;
    float modelScale = 1;  // multiplies those
    bool isInNaving = false, isInSprint = false, isInDodge = false;
    bool slideInField = false;  // only scripts use it
    bool inMaskSkillAnim = false;

    bool stick = true;            // it keeps to the ground
    float checkHeightOffset = 1;  // the ground is sought from this much higher
    float lastCheckMoveY = 0;     // last ground height; 0 before the first
    bool forbidFreeFall = false;

    bool isNpc = false, isFollowLeader = false;
    bool isFollowNpc = false;  // the logic's positions don't count meanwhile
    bool playerFollowNpc = false, followNpcWalk = false;
    bool forceFootstep = false;

    // ---- Air and water
    bool isFlyMoveAnimOn = false, isFlyBoost = false, flyForbidMove = false;
    float flyHeight = 2;
    Vector3 forwardFlySpeed;
    float verticalFlySpeed = 0;
    float flyUpDownWeightLimit = 0.6f;
    double changeFloatingTime = 0;
    bool immediatelyAdjustCameraOnFlyStart = false;
    std::string flySound, boostFlySound, boostFlySnapshot;
    int flySoundId = 0, flySnapshotId = 0;
    FlyRideSoundSt flySoundState = FlyRideSoundSt::None;

    float swimOffset = 0;  // its head node is this much lower in the water
    bool isInDivingSprint = false;
    bool isSpaceNav = false;  // it follows a way through the air or the water
    Vector3 spaceNavCurDir;

    // ---- Mounts and vehicles
    bool isRideBoost = false;
    Vector3 rideSpeed;
    float rideMaxSpeed = 6, rideBoostMaxSpeed = 9;
    float rideStopAnimLimit = 5;         // from this speed the mount plays its stop
    float rideBoostNavStopSpeed = 3.8f;  // what is left of such a speed when a navigation stops
    float nearRideCameraOffset = 0.3f, nearRideDistRatio = 1, nearRideHeightRatio = 1;
    RoutineRef specialHorseIdleCoroutine;
    std::string rideSound, boostRideSound, startRideSound;
    int rideSoundId = 0;
    FlyRideSoundSt rideSoundState = FlyRideSoundSt::None;

    OrderedMap<uint32_t, std::string> multiplayerHorseDict;  // its passengers' seat bones
    OrderedMap<uint32_t, MultiPlayerHorseOffset> multiplayerHorseOffsetDict;
    bool onMultiplayerHorse = false;               // it is a passenger itself
    float seatHeadHeight = 0, seatFootHeight = 0;  // of its nodes then

    bool inVehicle = false, hasVehicleEnt = false;
    uint32_t vehicleEntityId = 0;
    int vehicleControllerType = 0;       // a VEHICLE_CONTROL_ value
    bool vehicleForbidMoveAnim = false;  // the vehicle plays the move animations in its place

    Ref<DZ::Animations::PlayableController> addonController;
    bool addonSkip = false;  // the next interactive add-on animation skips its start

    // ---- Heights of the head node
    float defaultHeadHeight = 0;  // counts above 0.1
    float backupToplogoY = 0;     // the default in force; 0 until it is known
    float toplogoFlyOffset = 0;   // while flying

    // ---- Set by the scripts, cleared by the teardown
    Callback<void(bool)> actionChangeFlyMode, actionChangeRideMode, eventVehicleTaskFinished;
    Callback<void(Vector3)> actionSpaceNaviFailed;
    Callback<void(bool, Vector3)> actionSecondWeaponChanged;
    Callback<int(Vector3 from, Vector3 to)> canSpaceNavMove;  // -1 ends the navigation, 0 waits, all else allows the step
    Callback<Held<LuaTable>(std::string_view)> getFootStepInfo;
    Callback<void(int)> getWeaponFollowArgs;
    Callback<float()> getRideToplogoOffset, getRideFootBottomOffset;

protected:
    void Mark(Mode mode, bool on) { modes[static_cast<size_t>(mode)] = on; }

    void ListenToSkeleton();  // needs the model view
    void OnSkeletonEvent();
    virtual void OnModelSkeletonLoaded();  // only with a skeleton root
    Ref<Transform> SkeletonRoot() const;

    Ref<NavAgent> MotorNavAgent() const;
    bool IsNavAgentEnabled() const;  // and active
    void LevelAgent();               // only its yaw stays
    void SetClothMaterial(int index);
    void StandIfLanded();  // once nothing is left that has kept the pose of a flight

private:
    struct Attachment {
        uint32_t targetId = 0;  // 0: he stands where he is
        float distance = 0;     // behind the target; 0 takes the offset instead
        Vector3 offset;
    };
    struct KnockFlyTilt {
        double returnTime = -1;  // when the model begins to right itself; not above 0 while it is upright
        float returnDuration = 0;
        Quaternion rotation;
    };

    bool IsUnderway() const;  // on its own way; a stick moves the legs by itself
    bool Is(Mode mode) const { return modes[static_cast<size_t>(mode)]; }

    void ClearHooks();
    void MoveFiltered(Vector3 pos);

    bool IsRegistered() const;
    void ExitState();
    SpaceNavigation& spaceNavigation();

    void MarkOffGround(Mode mode, bool on);  // flight, swimming or diving, with its shadow and bones
    void TakeOff();
    void Land();
    void Mount();
    void Dismount();
    void EnterWater(bool transition, bool fromJump, float offset);
    void LeaveWater();
    void Dive(bool jumpPrepare);
    void Surface();

    bool HasHeightControlledPhysique() const;
    void PlaceHeadNode(Vector3 localPosition);

    std::optional<float> FindVoxelGround(Vector3 start, bool lerp);
    void Attach(bool isAttach, const Attachment& to);
    float ChooseGround(float voxelHeight, float colliderHeight) const;

    std::array<bool, static_cast<size_t>(Mode::Count)> modes{};
    Held<Game::MotorView> motorView_;
    ENTITY_STATE entityState_ = ENTITY_STATE::NONE;
    ENTITY_STATE nextEntityState = ENTITY_STATE::NONE;  // only while the old state is being left
    std::unique_ptr<SpaceNavigation> spaceNavigation_;  // from the first use on

    Ref<Transform> ownHeadNode;
    Vector3 ownHeadPosition;  // before the model's scale
    std::optional<Attachment> attachment;
    bool forbidPosSync = false;
    DamageShake damageShake;
    KnockFlyTilt knockFlyTilt;
};

}
