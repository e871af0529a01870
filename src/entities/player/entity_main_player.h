#pragma once

#include "app/const/sound.h"
#include "entities/player/entity_player.h"
#include "entities/player/main_player_hooks.h"
#include "host/physics/ray_hit.h"
#include "script/share_mem.h"

#include <array>
#include <set>

namespace Draxen::Game
{
class CameraHitCheck;
}

namespace Draxen::IK
{
class ILookatView;
}

namespace Draxen::TopLogos
{
class TopLogo;
}

namespace Draxen::Entites
{

class BossDeadCamera;

enum class VerticalBtnState : int { Down = -1, None, Up };

/// The player of this client. Its motor moves it; it holds the state that motor, camera and scripts share, jumps and falls
/// where the logic doesn't, and answers what lies under a screen point or along a way.
class EntityMainPlayer : public EntityPlayer, public MainPlayerHooks
{
public:
    static constexpr int CLICK_HIT_MAX = 20;
    static constexpr int MAX_PATH_CORNERS = 20;
    static constexpr float NOT_FOUND = 9999;  // in place of a distance or a height
    static constexpr std::array<std::string_view, 4> FOOTSTEP_PARAM_NAMES{
        GameConst::FOOTSTEP_PARAM_NAME_SURFACE, GameConst::FOOTSTEP_PARAM_NAME_FTCOUNTER,
        GameConst::FOOTSTEP_PARAM_NAME_WEATHER_RAIN, GameConst::FOOTSTEP_PARAM_NAME_WEATHER_SNOW};

    explicit EntityMainPlayer(GameObject* go);
    ~EntityMainPlayer() override;

    // ---- Life

    bool isMainPlayer() const override { return true; }
    void RegisterMainPlayer();
    void SetShareMemArr(LuaJitArrAccess* arr) override;
    void CreateViewComponents() override;
    void InitializeViewComponents() override;
    void SetMotorView(Game::MotorView* view) override;  // any but a player's counts as null
    void CustomizedInitializeComponents() override;
    void OnPlayerSkeletonLoaded() override;
    void CommonUpdate() override;
    void OnDestroyEntity() override;

    void LightShowMode(bool open);
    void SetTriangleSortBitMask(uint32_t mask);
    void SetPreloadAnim(LuaTable* clips, LuaTable* layers, LuaTable* normalClips);
    bool NeedKeepAnimSpeed() const override;
    bool IsNewFlyCombatMode() const;

    bool IsInReplay() const { return isInReplay; }
    void SetReplayState(bool enable) { isInReplay = enable; }
    void NotifyReplaySpeed(float speed) { isReplayUnderNormalSpeed = speed < 0.999f; }
    float GetReplayModeDeltaTime() const;

    // ---- The logic's position

    static void SetLogicControlFlag(bool control);
    bool NeedUpdateActorPos() const override;
    void DetectGround();
    void onBornInNewSpace();
    void OnLeaveSpace();
    void ForceSyncPosition(Vector4 pos) override;
    void SetLogicWorldPos(Vector3 pos, float angle);
    bool InMoveGuide() const;
    void ResetCurrentSpeed();
    void UpdateCurrentSpeed(float now);

    // ---- Skills and facing

    void EnterSkillState(bool maskMove) override;
    void ChangeBulletTime(bool start, float speed);
    void PlaySkillMaskAnim(int skillAnimHash, float transitionDuration, float speed) override;
    void StopMaskMove() override;
    void RegLockIdAccess(LuaArrAccess* access);
    uint32_t lockedId() const;

    void ForceStopMove() override;
    bool NavAgentActive() const { return IsNavAgentEnabled(); }  // the agent; `NaviAgentActive` asks the state
    bool CheckCanMoveTo(float length);
    float GetFaceTo() const;
    void FaceToTarget(const Transform& target);
    void DeltaFaceTo(float degrees);
    void SetRotateBeforeRoll();
    float GetJoyStickRotation() const;

    // ---- Jumps and falls of its own, near moving platforms and in the free walk

    void SetSpecialJump(float jumpStartSpeed, float gravity);
    void OnJumpEnd() override;
    void ForceJumpEnd();
    void SetMobileAreaFreeFallParam(float gravity, float maxFallSpeed);  // 0 takes the default
    bool FreeFallPreCheck() const;
    void CheckFreeFall(float x, float y, float z, float checkLength);
    void CheckMobileFreeFall();

    Ref<Transform> PlatformAgent() const;  // its height is the deck's
    void RebasePlatformOffset();           // after he was put elsewhere, or the platform would take him back
    void SetInMobileArea(bool inArea);
    void EnterMobilePlatform(Entity* platform);
    void ExitMobilePlatform(Entity* platform);

    // ---- Air and water. A pressed button wins over the keyboard.

    VerticalBtnState flyVertSt() const;
    VerticalBtnState floatVertSt() const;
    VerticalBtnState divingVertSt() const;

    void ChangeFloatingState(bool state) override;
    void ChangeFlyCombatState(bool state) override;
    void ChangeFlyState(bool fly) override;
    void InitFlyParams(LuaJitArrAccess* luaParams);
    void SetFlyProperty(LuaJitArrAccess* luaParams);
    void SetFlySound(std::string_view fSound, std::string_view boostSound, std::string_view boostSnapshot) override;
    void SetForbidHighFly(bool forbid, float heightLimit, float lerp);
    bool InRideFlyMoving() const;

    void ChangeSwimState(bool swim, bool transition, bool fromJump, float offset) override;
    float GetCurrentWaterSurface() const;
    void ChangeDivingState(bool dive, bool jumpPrepare) override;
    void InitDivingParams(LuaJitArrAccess* luaParams);
    void SetDivingDirAniWeight(float weight);
    void SetDivingGoAniWeight(float weight);

    // ---- Mounts and footsteps

    using EntityPlayer::SetRideProperty;
    void SetRideProperty(LuaJitArrAccess* luaParams) override;
    void ChangeRideFlyAnimCache(bool isRide, std::string_view animCtrl);
    void CheckOnRideChange(bool isEnd) override;
    void InitRideFootBones(LuaTable* names);
    void InitRideFootTrans(Transform* mount);
    void ClearRideFootTrans() { rideFootTrans.clear(); }
    Ref<Transform> GetFootstepRideTrans(int right) override;  // from 1
    void PlayFootSound() override;

    // ---- Vehicles

    void OnLoadVehicle(float speedP, float speedB, Vector3 scale) override;
    void OnUnloadVehicle(Vector3 scale) override;
    void SetVehicleStatus(bool inside, int controlType, float targetY) override;
    /// Once the model's loads are done, the vehicle hangs on the player's `bone`, or else the player on `vehicleBone`.
    void HangOnVehicle(EntityVehicle* vehicleEnt, Transform* vehicleTransform, bool vehicleToMan, std::string_view bone,
                       Transform* vehicleBone, float vehicleScale);
    void HangOffVehicle(Transform* vehicleParent);

    // ---- Sprint and dodge, currents and winds

    void InitDodgeParams(LuaJitArrAccess* luaParams);
    void StartSprint() override;
    void ResetDodge();
    void StopDodge() override;
    void SprintJump();
    void DodgeJump();
    void DodgeCrash();
    void OnDodgeEnd(bool crash) override;
    float GetSpecialRotZ() const { return isInDodge ? specialRotZ : 0; }

    void EnterEnvMechanism(Vector3 dir, float speed, int speedType, float maxSpeed, float minSpeed);
    void ChangeEnvMechanismPara(Vector3 dir, float speed, int speedType, float maxSpeed, float minSpeed);

    // ---- The camera

    bool hasCameraViewInit() const { return cameraViewInit; }
    Ref<IK::ILookatView> lookAtView() const;
    void SetCameraHitCheckEnable(bool isEnable);
    void SetCameraHitCheckDistance(float distance);
    void ResetCameraHitCheckDistance() { SetCameraHitCheckDistance(1); }

    void OnEnterCloseShot();
    void OnExitCloseShot();
    void EnableCloseShotLookAt(bool enable);
    void ExitCloseShotLookAt();
    bool EnterCloseShotWithRide();  // false when the mount has no collider for it
    void ExitCloseShotWithRide();
    void OnEnterPhotographMode();
    void OnExitPhotographMode();

    bool ForwardToCamera() const;
    bool HasRotateStartCamera() const;
    void ResetRotateStartCamera();
    void SetCameraShow(Entity* monster, LuaJitArrAccess* luaParams);  // the shot at a boss's death

    // ---- What lies under a screen point

    bool OnClickToplogo(Vector2 pos);
    static Ref<TopLogos::TopLogo> TryGetToplogoByColliderGo(const GameObject& touched);
    bool OnClickHomeObject(Vector2 pos, int layerMask, int count, int minDist, int maxDist);  // only the first `count` counts
    bool OnClickGameGround(Vector2 pos);
    void SetHitIdsArray(LuaArrAccess* array);
    int OnClickLockTarget(Vector2 pos);  // returns how many ids it wrote, each to the slot of its hit
    uint32_t CheckClickGameNpc(Vector2 pos);
    Vector3 GetFloatSkillPos(float rayLength) const;
    Vector3 GetFlySkillEmptyPos(float rayLength) const;

    // ---- Flocks

    bool OnCheckSceneBoids(LuaTable* groups) const;
    bool OnCheckBoidsCullingInfo(Boids::BoidsGroup* group, LuaTable* info, float maxCulDis) const;
    bool OnCheckBoidsCullingInfoNew(Boids::BoidsGroup* group, LuaArrAccess* info, float maxCulDis) const;
    void OnNotifyNewBoidsGroupCreated(Boids::BoidsGroup* group) const;
    void OnNotifyBoidsGroupDestroy(Boids::BoidsGroup* group) const;

    // ---- Ways on the navigation mesh

    bool CheckCanMoveOnNavMesh(Vector3& target);  // may move the target onto the mesh, also when it fails
    bool CheckMoveOnDungeon(Vector3& target) { return !inDungeon || CheckCanMoveOnNavMesh(target); }
    bool HasPathTo(Vector3 dest);
    float GetNaviDist(Vector3 from, Vector3 to);
    float CalcTargetNavDist(Entity* target);  // a partial way counts too
    void AddNavLink(Vector3 startPos, Vector3 endPos);
    void RemoveAllNavLink();

    void RegNaviPathAccess(LuaArrAccess* access);
    void RefreshNaviPathData();  // slots 1 to 60: the corners; 61: their number
    void SetupPathPoint(std::string_view assetPath, float interval, int maxCount);
    void UpdatePathPoint(bool clear);
    int RefreshPathPointEffectList();  // returns how many markers to show, or -1 for a single corner
    void PlayRouteSteps(Vector3 startPos, Vector3 stopPos, LuaTable* leftInfoTable, LuaTable* rightInfoTable, float interval,
                        bool ignoreNavMeshPath);
    void StopRouteSteps(LuaTable* leftInfoTable, LuaTable* rightInfoTable);

    // ---- Following, and skill ranges

    void StartFollowEntity(uint32_t entityId) { followEntityId = entityId; }
    void StopFollowEntity() { followEntityId = 0; }
    void ChangeNpcFollow(bool follow);
    bool CanNpcFollowNear(float searchRange) const;
    Vector4 GetNpcFollowNear(float searchRange);
    void ForceSyncFollowNpc(MovableEntity* npc, float searchRange);
    void SetNpcFollowWalk(bool follow);
    bool InSkillRange(Vector3 startPos, Vector3 targetPos, float range);
    bool InSkillChaseRange(Entity* entity, float range);

    static void Describe(TypeBuilder<EntityMainPlayer>& t);

    static inline bool logicControl = false;           // the native logic moves the main player
    static inline bool enableSkillSpecialEff = false;  // skills may darken and tint the world
    static inline float currentPlayerSpeed = 0;

    Ref<Game::PlayerMotorView> playerMotorView;
    LuaCSMemory::ShareMemMainPlayer shareMem;
    Ref<MainPlayerConfig> config;                               // null without its asset
    std::set<std::string> preloadAnimClips, preloadAnimLayers;  // states and layers whose clips are loaded with its controller
    uint32_t triangleSortBitMask = 64;                          // the parts that are sorted in the open world: the hair

    // ---- As the scripts and the interface tell
    int physiqueId = 0;
    bool deformed = false;  // in another shape
    bool isInSurfing = false, isInSkiing = false, isInSkating = false;
    bool inLoadingFlag = false, inDungeon = false, inUnderWaterScene = false;
    bool isUsingSkill = false;  // a skill button is held
    bool bulletTime = false;

    // ---- Platforms and jumps
    bool inMobileArea = false;  // near moving platforms
    /// There the client moves him, whoever has control.
    bool IsCarried() const { return inMobileArea && !IsHovering() && (platformEntId != 0 || isJumping || isFreeFall()); }
    uint32_t platformEntId = 0;
    Vector3 platformOffset;            // from the platform to the player
    bool updateToplogoHeight = false;  // the name plate follows the head bone
    float jumpToplogoOffset = 0.4f;    // this far above it

    // ---- Air and water
    VerticalBtnState flyVertBtnSt = VerticalBtnState::None, floatVertBtnSt = VerticalBtnState::None;
    float flyVertKeyValue = 0;
    int diveYBtnValue = 0, inputDiveVertValue = 0;
    bool flyMoving = false;  // it is being steered
    bool flyShow = false, forbidHighFly = false;
    float flySpeedAngle = 0;
    float gyroMinX = 0.17f, gyroUpMaxY = -0.85f, gyroDownMinY = -0.5f, gyroDownMaxY = -0.1f, gyroX = 3, gyroY = 2;
    int diveActionState = 0;
    float diveYOffset = 1;

    // ---- Mounts and dodges
    bool rideMoving = false;
    float specialRotZ = 0;  // the roll
    float dodgeTargetY = 1, dodgeJumpCameraDegree = 0, dodgeJumpCameraTime = 0;

    // ---- The camera
    Ref<Transform> cameraTarget;
    bool inCameraCloseShot = false;
    bool navSmartCamera = true;  // it turns with a navigation
    bool forbidCameraAutoRotate = false, forbidCameraAutoInFight = false;
    bool isInDialogue = false, isInNpcInteract = false;

private:
    struct Ground {
        float height;
        int materialId;
    };
    struct Boarding {
        uint32_t number, vehicleId;
        Ref<Transform> vehicle, vehicleBone;
        bool vehicleToMan;
        std::string bone;
        float scale;
    };

    static void DescribeHooks(TypeBuilder<EntityMainPlayer>& t);
    static void DescribeMovement(TypeBuilder<EntityMainPlayer>& t);
    static void DescribeQueries(TypeBuilder<EntityMainPlayer>& t);

    void LoadConfigData();
    void ReleaseAssets();
    void OnCoverSnowChanged(bool coverSnow) { actionCoverSnow(coverSnow); }
    bool IsShadowAlwaysOn() const;
    void UpdateHairTriangleSort();
    void StopHairTriangleSort();
    void UpdateSkillMaskAnim();

    void UpdateJump();
    void Rise(float step);
    void Descend(float step);
    void LandJump(float height, float offsetHeight);
    void ResetJumpCamera();
    void UpdateFreeFall();
    void LandFreeFall();
    static std::optional<Ground> VoxelGround(Vector3 origin, float length);
    void SetAgentHeight(float y, bool updateMaterialId);
    void BoardPlatform();
    void UpdatePlatformOffsetY(float newY);
    void UpdateToplogoHeight();
    void After(uint32_t milliseconds, Callback<void()> step);  // unless it is torn down by then

    void SetToSwimToplogoHeight(float offset);
    void ResetSwimCameraDelay();
    void ResetOutSwimCameraDelay();
    Routine OnChangeSwimCamera(bool swim);

    void InnerLoadVehicleEnt(const Boarding& boarding);

    void LoadMainCamera();
    void OnCameraViewCreated();
    void OnDestroyCameraView();
    void SetSkinScattering(bool on);
    void SortTrianglesForCloseUp();
    Ref<GameObject> NearCameraCollider() const;

    int InnerCheckClick(const Ray& ray, uint32_t layerMask);

    bool HasCompletePath(Vector3 from, Vector3 to);
    void UpdateFollowEntity();

    Ref<GameObject> configPrefab, configObject, cameraPrefab, cameraBody, curvePrefab;
    bool preBigWorldHairTriangleSortOnState = false;
    bool isInReplay = false, isReplayUnderNormalSpeed = false;

    Vector3 lastPlayerPosition;
    float lastPlayerPositionTime = 0;
    int64_t skillLockFrame = 0;  // in this logic frame a skill of the whole body began
    bool inSkillMaskMove = false;
    Held<LuaArrAccess> luaLockedIdAccess;

    float jumpSpeed = 0, jumpGravity = 0;  // upwards and downwards
    float freeFallSpeed = 0;               // downwards
    float freeFallGravity = FREE_FALL_GRAVITY, freeFallMaxSpeed = FREE_FALL_MAX_SPEED;

    std::vector<std::string> rideFootBones;
    std::vector<Ref<Transform>> rideFootTrans;
    int ftCount = 1;  // steps in a row on one surface
    float prevFootstepSurface = -1;
    double prevFootstepTime = 0;
    Ref<Transform> vehicleTrans, vehicleHome;  // the vehicle that hangs here, and its former parent
    uint32_t boardingsCancelled = 0;           // a boarding from before the last cancellation doesn't happen

    bool cameraViewInit = false;
    bool cameraHitCheckEnable = true;
    std::unique_ptr<Game::CameraHitCheck> cameraHitCheck;
    std::vector<Held<BossDeadCamera>> bossShots;

    std::array<RayHit, CLICK_HIT_MAX> hitResults;
    std::optional<std::vector<RayHit>> homeHitResults;
    Held<LuaArrAccess> hitIdsArr;

    Held<NavPath> naviPath;  // of the queries
    Held<LuaArrAccess> naviPathAccess;
    std::array<Vector3, MAX_PATH_CORNERS> pathCorners;
    int pathCornerCount = 0;
    float pathPointInterval = 0;
    std::vector<Vector3> pathPoints;  // as many as there may be markers
    uint32_t followEntityId = 0;
};

}
