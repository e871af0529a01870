#pragma once

#include "entities/movable/movable_entity.h"

namespace Draxen::Entites
{

/// An entity that carries weapons and plays skills. It keeps little state: most orders of the scripts become settings of its
/// views, and do nothing while those are missing.
class CombatEntity : public MovableEntity
{
public:
    using MovableEntity::MovableEntity;

    void CommonUpdate() override;
    void OnDestroyEntity() override;

    // ---- Combat and body states

    bool InCombat() const { return inCombat; }
    void OnEnterCombat();
    void OnLeaveCombat();
    void ForceQuitCombat();
    void EnterEngage(bool forceEngage);  // the ready stance, which only the animator knows
    void QuitEngage();
    virtual void UpdateEntityDeadState(bool state, float delay, float duration);
    void UpdateEntitySwimState(bool state);
    virtual void ChangeFloatingState(bool state);
    virtual void ChangeFlyCombatState(bool state);
    void ChangeDivingCombatState(bool state);
    bool IsSpecIdleState() const { return isSpeIdle; }

    // ---- Weapons. In a mask 1 keeps the main weapon shown, 2 the others, 3 both.

    bool HasWeapon() const;
    void SetWeaponMask(int inCombatMask, int outCombatMask) override;
    void HideWeaponVisibleByMask(int equipId) override;
    void SetWeaponAnim(int weaponId, DZ::Animations::PlayableController* controller, Animator* anim, bool fullAnim);
    void DestroyWeaponAnim();
    void PlayWeaponFullAnim(int animHash, float transitionDuration);
    void SetWeaponFullAnim(int pType, int hash, float floatVal, bool boolVal);  // a `ParameterType`
    Vector3 GetSecondaryWeaponPos() const;

    // ---- Outer actions: clips chosen by path, played over the controller's own states

    void StopOuterAction();
    void PauseAnim();
    void ResumeAnim();
    void JumpOuterFrame(int frameCount);
    int GetOutClipStatus() const;
    float GetOuterAnimSpeed() const;
    int GetOuterFrame() const;    // -1 while none plays
    double GetOuterTime() const;  // likewise

    // ---- Skills

    virtual void EnterSkillState(bool maskMove);
    bool IsSkillState() const { return entityState() == ENTITY_STATE::SKILL; }
    virtual void OnSkillAnimEnd();
    void OnAnimatorLoaded() override;
    void PlaySkillAnim(int skillAnimHash, float transitionDuration, float speed);
    virtual void PlaySkillMaskAnim(int skillAnimHash, float transitionDuration, float speed);  // on the upper body
    void StartMaskMove() { SetMaskMoving(true); }
    virtual void StopMaskMove() { SetMaskMoving(false); }
    void StopSkillMaskTime();
    void InitSkillYDir(float yDir, int versionId) override;
    void AdjustSkillYDir(float yDir) override;

    void ChangeAnimSpeed(float speed);   // unless frozen or paused
    void ChangeSkillSpeed(float speed);  // of the effects too
    void RestoreSkillSpeed();
    void FrameFreeze(float duration);
    void StartFrameFreeze();
    void StopFrameFreeze();

    // ---- Where skills begin and end, in the world. The paths return the last reachable point, with the target's w.

    Vector3 GetBonePos(std::string_view bone) const;
    float GetHitHeight(bool isDamageNumber);
    Vector3 GetLocalToWorldOffset(float x, float y, float z) const;
    Vector3 GetClientForward() const;
    Vector3 GetEmptyCastPos(float targetDist);
    Vector4 GetMoveSkillPos(Vector3 startPos, Vector4 tgtPos);
    Vector4 GetInstantMoveSkillPos(Vector4 startPos, Vector4 tgtPos, float rayCastHeight);
    Vector4 CalculateParabola(Vector3 direction, Vector2 speed, float gravity);  // w is the time of flight
    Vector3 GetParabolaNextPoint(Vector3 curPos, Vector3 tempPos, bool& hit, bool& firstMove);

    // ---- The model and its materials

    void SetModelVisible(bool visible) override;
    void SetGPUSkinning(bool enabled);
    void SetAnimDebug(bool open) {}
    void ChangeAnimator(ViewInfoEntity* info);
    bool ResetReplaceClipInfo(bool loadAll, bool noResetBake);
    void AddMatAndAnim(int matId, std::string_view bone, std::string_view mat, std::string_view anim, int submeshId);
    void RemoveMatAndAnim(int matId, std::string_view bone, std::string_view mat, int submeshId);
    void AddExtraMat(std::string_view target, std::string_view mat, int submeshId, float fadeIn);
    void RemoveExtraMat(std::string_view target, std::string_view mat, int submeshId, float fadeOut);

    // ---- Locomotion

    void StartMoveAnim() override;
    void OnChangeSpeed() override;
    virtual bool NeedKeepAnimSpeed() const;
    void StartSprintMove();
    void StopSprintMove(bool reset) override;

    void StartFlyMove(Vector3 delta) override;
    void StopFlyMove() override;
    void ChangeFlyAnimDir(int wingDir, int entityDir, float weight) override;
    void ChangeBoostAnim(bool boost, bool boostEnd) override;
    void ChangeFlyShow(bool start, std::string_view wingAnim);
    void SetDoubleFly(bool together, CombatEntity* npcEnt);

    void StartRideMove() override;
    void StopRideMove() override;
    void CheckRideStopAnim() override;
    void ChangeRideBoostAnim(bool boost) override;
    void CheckMultiPlayerHorseAnimBool(int hash, bool value);  // sets it on the passengers

    // ---- The animators and sounds of mount and wings. Vehicle type 0 is the mount, every other the wings.

    void PlayVehicleAnim(std::string_view wingAnim);
    void LuaSetVehicleTrigger(int trigger, bool value, int vehicleType);
    void LuaSetVehicleFloat(int nameHash, float value, int vehicleType);
    void LuaSetVehicleInteger(int nameHash, int value, int vehicleType);
    void LuaSetVehicleBool(int nameHash, bool value, int vehicleType);
    void LuaPlayVehcleAnim(std::string_view state, int vehicleType);
    bool CheckVehicleAnimControllerReady(int vehicleType) const;
    bool LuaPlayVehicleOuterAnim(std::string_view path, std::string_view clip, int vehicleType, bool quitLoop, bool forceLoop,
                                 float fadeInTime);
    void LuaStopVehicleOuterAnim(int vehicleType);

    virtual void SetFlySound(std::string_view fSound, std::string_view boostSound, std::string_view boostSnapshot) {}
    void PlayFlySound();
    void StopFlySound();
    void PlayRideSound();
    void StopRideSound();
    void PlayMountAudio(int audioId) override;

    // ---- Vehicles that follow it, and static ones on which it sits

    void InitVehicleEnt(EntityVehicle* vehicle, std::string_view playerBone, Vector3 offset);
    void InitVehicleCopy(uint32_t vehicleId);
    void RemoveVehicleEnt();
    void UpdateVehicleEnt();

    /// Seats it on the static vehicle at that position, with its bone `attachNode` on the vehicle's `hangNode`.
    void LoadStaticVehicle(float x, float y, float z, std::string_view hangNode, std::string_view attachNode, bool needUpdatePos);
    void UnloadStaticVehicle();
    void CheckStaticVehicleAction() override;
    void UpdateStaticVehiclePos() override;

    // ---- Paired actions, interactive add-ons and bites

    void StartDoubleInteractiveAction(CombatEntity* ent, bool needMoveAnim);
    void StopDoubleInteractiveAction();
    void UpdateInteractiveAction();
    void ProcessInteractiveEntMove();
    void StopFlyMoveWithAll();
    void ResetToAnimPos();

    void SkipInteractiveAddonStart();
    void OnInitAddon();
    void PlayInteractiveAddonEnding();
    void SetInteractiveAddonInt(std::string_view paramName, int value);
    void PlayInteractiveAddonOuterClip(std::string_view path, std::string_view clipName, bool quitLoop, bool forceLoop);

    void StartBitten(CombatEntity* other, std::string_view boneName);  // a copy of the model hangs in the other's bone
    void OnInstantiateBiteBody(Ref<GameObject> copy, std::string_view boneName);
    Vector3 StopBitten();  // returns where the copy was

    static void Describe(TypeBuilder<CombatEntity>& t);

    bool inCombat = false;
    bool isSpeIdle = false;
    int weaponMaskInCombat = 3, weaponMaskOutCombat = 3;
    bool doubleFly = false;

    Ref<CombatEntity> interactiveActionEnt;
    bool interactiveActionMoveAnim = false;  // the partner's move animation follows its own
    bool inInteractiveAction = false;        // on both partners of such an action

protected:
    void UnloadModel();  // with its root, its views and its effects; the entity stays
    void SetWeaponTrigger(int hash, bool value);

private:
    /// Its bone that a carried vehicle follows.
    struct VehicleBone {
        std::string name;
        Ref<Transform> bone;
        Vector3 offset;
    };
    struct SeatNodes {
        std::string hang, attach;
    };
    struct StaticSeat {
        Ref<Transform> vehicle;
        Vector3 place;                            // where the vehicle is found, also the one that replaces it
        RoutineRef search;                        // while the vehicle hasn't appeared
        std::optional<SeatNodes> awaitingAction;  // the bone is in place only once an outer action plays
        std::optional<SeatNodes> following;       // it is placed again in every frame
    };

    void SetInCombat(bool combat);
    void SetMaskMoving(bool moving);
    bool InOuterAction() const;
    float GroundMoveAnimSpeed() const;
    void StartMoveAnimOf(CombatEntity& other);
    void SetRideAnimBool(int hash, bool value);
    template <class CanStep>
    Vector4 WalkTowards(Vector3 start, Vector4 target, float stepLength, CanStep canStep);

    Routine CheckStaticVehicleObj(Vector3 position, SeatNodes nodes);
    void EndStaticVehicleSearch();
    void InnerLoadStaticVehicle(Ref<Transform> vehicle, const SeatNodes& nodes);
    void FindReplacedVehicle();
    void PlaceOnSeat(const SeatNodes& nodes);
    void SetSeatedPhysics(bool seated);

    Ref<Transform> hpHeadHit, hpHead1;
    VehicleBone vehicleBone;
    StaticSeat seat;
    Ref<GameObject> bodyCopy;
    int biteTaskId = 0;              // which makes the copy; 0 when nobody bites it
    bool forbidReStartMove = false;  // keeps two partners from restarting each other without end
};

}
