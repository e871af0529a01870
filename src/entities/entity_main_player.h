#pragma once

#include "entities/player/entity_player.h"
#include "host/object/callback.h"

#include <set>

namespace Draxen::Entites
{

enum class VerticalBtnState : int { Down = -1, None, Up };

/// The player of this client.
class EntityMainPlayer : public EntityPlayer
{
public:
    using EntityPlayer::EntityPlayer;

    bool isMainPlayer() const override { return true; }
    void OnDestroyEntity() override;

    // TODO(entities): keep the feet of the mount
    void InitRideFootTrans(Transform* mount) {}
    void ClearRideFootTrans() {}

    // TODO(entities/player): the camera comes close, and leaves again
    void OnEnterCloseShot() {}
    void OnExitCloseShot() {}

    static inline bool logicControl = false;  // the native logic moves the main player
    static void SetLogicControlFlag(bool control) { logicControl = control; }

    // TODO(entities/player): ride on moving platforms and vehicles, and roll in special flights
    void EnterMobilePlatform(Entity* platform) {}
    void ExitMobilePlatform(Entity* platform) {}
    void HangOnVehicle(EntityVehicle* vehicleEnt, Transform* vehicleTransform, bool vehicleToMan, std::string_view bone,
                       Transform* vehicleBone, float vehicleScale)
    {}
    void HangOffVehicle(Transform* vehicleParent) {}
    float GetSpecialRotZ() const { return 0; }

    bool CheckMoveOnDungeon(Vector3& pos) { return true; }  // TODO(entities/player): in a dungeon, ask the navigation mesh

    static void Describe(TypeBuilder<EntityMainPlayer>& t);

    bool isInSurfing = false, isInSkiing = false;
    bool updateToplogoHeight = false;  // the name plate follows the head bone
    Ref<Transform> cameraTarget;
    Callback<void(uint32_t, int)> actionTriggerEnter, actionTriggerExit;      // with the owner's id and the trigger's type
    Callback<void(bool)> actionNearWaterArea;                                 // near water with a trigger
    Callback<void(int)> actionKeyDown, actionPanelKeyDown, actionPanelKeyUp;  // with the action of a hot key
    Callback<void()> actionPosReset;                                          // the logic has placed it at once
    Callback<void(bool)> actionFlyShowModelVisible, actionFlyShowWingVisible;
    Callback<std::string()> getFlyShowWhaleClipName;
    Callback<void()> actionFlyShowCameraEnd;

    std::set<std::string> preloadAnimClips, preloadAnimLayers;  // states and layers whose clips are loaded with its controller
    bool inDungeon = false;
    bool deformed = false;  // in another shape

    Ref<MainPlayerConfig> config;  // null without its asset
    bool inMobileArea = false;     // near moving platforms

    // Requests of the GM page: the command's name and its arguments.
    Callback<void(std::string_view, std::string_view)> actionGMBridgeFunc1;
    Callback<void(std::string_view, std::string_view, std::string_view)> actionGMBridgeFunc2;

    // ---- What its motor reads, writes and calls
    // TODO(entities/player): add the keyboard to the buttons, and fill the empty bodies
    VerticalBtnState flyVertSt() const { return flyVertBtnSt; }
    VerticalBtnState floatVertSt() const { return floatVertBtnSt; }
    VerticalBtnState divingVertSt() const { return divingVertBtnSt; }
    bool InMoveGuide() const { return false; }
    bool NavAgentActive() const { return IsNavAgentEnabled(); }
    bool CheckCanMoveOnNavMesh(Vector3& target) { return false; }
    void CheckFreeFall(float x, float y, float z, float checkLength) {}
    void SetLogicWorldPos(Vector3 pos, float yaw) {}
    bool ForwardToCamera() const { return true; }
    bool IsNewFlyCombatMode() const { return false; }
    void SetDivingDirAniWeight(float weight) {}
    void SetDivingGoAniWeight(float weight) {}

    VerticalBtnState flyVertBtnSt = VerticalBtnState::None, floatVertBtnSt = VerticalBtnState::None,
                     divingVertBtnSt = VerticalBtnState::None;
    bool bulletTime = false, flyShow = false, forbidHighFly = false, rideMoving = false;
    bool inUnderWaterScene = false;
    float flySpeedAngle = 0, specialRotZ = 0, diveYOffset = 1;
    uint32_t platformEntId = 0;
    Vector3 platformOffset;
    int diveActionState = 0;
    Callback<void(Vector3)> actionUpdateNavDest;
    Callback<void(bool)> actionStopSpaceNavi;
    Callback<float()> getSpaceNaviMaxDistance;
    Callback<bool()> checkSpaceNaviExtendDirect;
};

}
