#pragma once

#include "app/base_manager.h"
#include "entities/names.h"
#include "host/maths/vectors.h"
#include "script/names.h"

namespace Draxen::FreeWalk
{

/// Builds the main player of a free walk and gives it its keys: space jumps, F6 flies, Q rises and E sinks.
class FreeWalkSceneEntity : public DZ::Core::DZBehaviour
{
public:
    static constexpr float MOVE_SPEED = 4, FLY_SPEED_Y = 5;

    void SetProxy(LuaTable& table);  // with the player's "id" and "viewInfo"
    void OnHudOpen(GameObject& hud);
    void ToggleFly();
    bool ToggleDiving();  // returns the new state
    void PlayJump();
    void ComeToGround();  // who flies or dives only from below it
    void EnableNavAgent(bool enable);
    void EnableStick(bool enable);
    static void SetPlayerMoveSpeed(Entites::EntityMainPlayer& player, float speed);
    static void SetPlayerFlySpeed(Entites::EntityMainPlayer& player, float flySpeed);

    static void Describe(TypeBuilder<FreeWalkSceneEntity>& t);

    Vector4 initPosition;
    bool inFlying = false, inDiving = false;

protected:
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void CreatePlayer();
    void Fly();
    void ShowFlight();

    Held<LuaTable> proxy;
    Ref<GameObject> avatarPrefab;
    Ref<Entites::EntityMainPlayer> p;
    Ref<Text> heightText, flySpeedText;
};

}
