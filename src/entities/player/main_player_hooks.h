#pragma once

#include "entities/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "script/names.h"

#include <optional>
#include <string>
#include <vector>

namespace Draxen::Boids
{
class BoidsGroup;
}

namespace Draxen::Entites
{

/// What the scripts install on the main player. All rooms that have news of the player call these.
struct MainPlayerHooks {
    // ---- Movement
    Callback<void()> actionPosReset;  // the logic has placed it at once
    Callback<void(uint32_t platformId, Vector3 offset)> actionEnterMobilePlatform;
    Callback<void(uint32_t platformId)> actionExitMobilePlatform;
    Callback<void(bool)> actionSpecialFreeFall;
    Callback<void()> actionEndSpecialJump;
    Callback<void(uint32_t ownerId, int triggerType)> actionTriggerEnter, actionTriggerExit;
    Callback<void(bool)> actionNearWaterArea;  // near water with a trigger
    Callback<void(Vector3)> actionUpdateNavDest;
    Callback<void(bool)> actionStopSpaceNavi;
    Callback<float()> getSpaceNaviMaxDistance;
    Callback<bool()> checkSpaceNaviExtendDirect;

    // ---- Input
    Callback<void(Vector3)> actionClickMove;
    Callback<void(int pickedId, const std::vector<int>& idsInRange)> actionClickHomeObject;
    Callback<void(int entityId, int interactionId)> actionClickInteractive;
    Callback<void(int entityId, std::optional<std::vector<int>> hiddenIds)> actionShowInteractive;  // -1 and none: hide the list
    Callback<void(int)> actionKeyDown, actionPanelKeyDown, actionPanelKeyUp;  // with the action of a hot key

    // ---- Camera and looks
    Callback<float()> getRideCameraOffset;
    Callback<bool()> checkNearModeAvailable, checkRotateBossTarget;
    Callback<void(float yaw)> actionUpdateFlyCombatCameraDir;
    Callback<bool()> getEnableCharacterShadowAlwaysOn;
    Callback<void(bool)> actionFlyShowModelVisible, actionFlyShowWingVisible;
    Callback<std::string()> getFlyShowWhaleClipName;
    Callback<void()> actionFlyShowCameraEnd;

    // ---- The world
    Callback<void(int)> actionWindLevelChanged, actionBaseWindLevelChanged, actionWindDirectionChanged;
    Callback<void(bool)> actionInShelterChanged, actionCoverSnow;
    Callback<void(Boids::BoidsGroup* group, int instanceId)> actionRegBoidsGroup;
    Callback<void(int instanceId)> actionUnRegBoidsGroup;
    Callback<void(std::string_view effect, Vector3 position)> actionPlayWhaleEffect;

    // ---- Requests of the GM page: the command's name and its arguments
    Callback<void(std::string_view, std::string_view)> actionGMBridgeFunc1;
    Callback<void(std::string_view, std::string_view, std::string_view)> actionGMBridgeFunc2;

    // ---- Set by the scripts, but never called
    Callback<int()> underWaterEffectPostCheck;
    Callback<Held<LuaTable>()> getPrefabLanguageData, getAnimEffectInfo;
};

}
