#pragma once

#include "character/animation/footsteps_manager.h"
#include "entities/combat/combat_entity.h"

namespace Draxen::Entites
{

/// The character of a player. It has no model until the scripts ask for one.
class EntityPlayer : public CombatEntity
{
public:
    using CombatEntity::CombatEntity;

    bool isPlayer() const override { return true; }

    // ---- Life and model

    void CreateViewComponents() override { CreateDefaultMovableComponents(); }
    void InitializeViewComponents() override { InitDefaultMovableComponents(); }
    virtual void CustomizedInitializeComponents();
    void CustomizedLoadResources(bool forceSync);
    void CustomizedUnloadResources();
    virtual void OnPlayerSkeletonLoaded() { OnSkeletonEvent(); }  // also when the body couldn't be loaded
    void CommonLateUpdate() override;
    void OnDestroyEntity() override;

    void SetTransparentAlpha(float alpha);
    void SetEntityplayerLayer(int layer);
    void VoxelFixHeight(int voxelHeight);
    void OnReveiveGMHttpURL(std::string_view url) {}

    // ---- Jumps, dodges and death

    void PlayJumpAction(bool second, bool fromSwim);
    void SetJumpState(bool jumping);
    void OnJumpEnd() override { SetJumpState(false); }
    bool IsJumping() const override { return isJumping; }
    bool StickInputing() const;
    bool InSwimDongType() const;

    virtual void StartSprint() { isInSprint = true; }
    virtual void StopDodge();
    void PlaySprintJump();
    void PlayDodgeJump();
    void PlayDodgeCrash();
    virtual void OnDodgeEnd(bool crash);
    void ChangeSwimSprint(bool sprint);

    void UpdateEntityDeadState(bool state, float delay, float duration) override;
    void PlayReborn();
    void OnAliveAction();

    // ---- Mounts, their passengers, and vehicles

    virtual void SetRideProperty(LuaJitArrAccess* luaParams);
    virtual void SetRideProperty(LuaJitArrAccess* luaParams, int& index);  // reads five slots
    void UpdateRideAnimSpeed();
    void SetRideJumpAnim(std::string_view anim, bool multi);
    void PlayFlyInterActiveAction(std::string_view action);

    void SetMultiplayerHorse(uint32_t entId, std::string_view bone, float offset, float footBottomOffset);
    void SetMultiplayerHorseOffset(uint32_t entId, Vector3 posOffset, Vector3 rotateOffset);
    void DeleteMultiplayerHorse(uint32_t entId);
    void DeleteAllMultiplayerHorse();
    void UpdateMultiplayerHorse();

    virtual void SetVehicleStatus(bool inside, int controlType, float targetY);
    bool InDivingVehicle() const;
    virtual void OnLoadVehicle(float speedP, float speedB, Vector3 scale);
    virtual void OnUnloadVehicle(Vector3 scale) { UpdateModelScale(scale); }

    // ---- Diving

    void OnPrepareDiving() override;
    void ResetDivingParas() override;
    bool SetDivingSprint(bool sprint) override;
    void SetDivingAirLess(bool airLess);
    void SetDivingChocking(bool chocking, bool needChockingMove);
    /// Looks from "startPos" along "dir" for water with room to surface; writes "hasResult", "targetPos" and "waterSurface".
    void CheckExitDivingRoomPos(LuaTable* paras);

    // ---- Footsteps and sounds

    void InitWeightLevel(int weight) { weightLevel = weight; }
    void PlayFootsteps(int right) override;
    virtual void PlayFootSound() {}
    virtual Ref<Transform> GetFootstepRideTrans(int right) { return nullptr; }
    void SetSpecialFootsteps(bool isSpecial, int soundKey, std::string_view effectLeft, std::string_view effectRight);
    void PlayJump() override;
    void PlayFall() override;

    static void Describe(TypeBuilder<EntityPlayer>& t);

    int weightLevel = 0;  // the key of its sounds
    bool isJumping = false;
    bool isDivingAirLess = false, isDivingChock = false;
    float recordRideAnimSpeed = 6, recordRideAnimSpeedBoost = 12;
    int rideJumpAnimHash = 0, rideJumpHAnimHash = 0;                       // of the rider and of the passengers; 0 for none
    std::optional<Manager::FootstepsManager::Footsteps> specialFootsteps;  // in place of the ground's
    Callback<void()> actionSkillAnimEnd;

protected:
    static float WeatherAudioParam(bool on);

private:
    Ref<Game::PlayerMotorView> PlayerMotor() const;  // only the main player has one
    void PrepareJump();
    void PlayRideJump();
    void PlayGroundJump(bool second, bool fromSwim);
    void EndRideJump();
    void StartDodge(int stateHash);
    void PlayFootstepEffects(int right);
    void RefreshGroundAudioParams(NameMap<float>& params) const;

    NameMap<float> jumpAudioParams, fallAudioParams;
};

}
