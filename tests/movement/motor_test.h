/*
 * Sets up a player whose motor can be stepped alone and records what it sends to the logic. The
 * constructor points three native calls at global lists, spawns the player under client control
 * and answers the motor's questions with yes. Tests then add boxes, bake a mesh if they navigate,
 * and advance time with Run. Hooks, logicControl and the navigation world outlive a test, so the
 * destructor has to put them back.
 */
#pragma once

#include "app/const/entities.h"
#include "entities/player/main_player_config.h"
#include "host/navigation/nav_agent.h"
#include "host/navigation/nav_baker.h"
#include "host/navigation/nav_data.h"
#include "host/physics/collision_scene.h"
#include "host/physics/primitive_colliders.h"
#include "movement/checks/move_util.h"
#include "movement/motor/player_motor_view.h"
#include "script/logic/core_dll.h"
#include "support/allocations.h"
#include "support/entity_test.h"

using namespace host;
using Draxen::Core::CoreDll;
using Draxen::Entites::ENTITY_STATE;
using Draxen::Game::PlayerMotorView;
using Draxen::Utility::MoveUtil;

using NativeCall = std::vector<int>;
// Global, so that the hooks can fill them without a capture. The constructor empties them for each
// test.
inline std::vector<NativeCall> joystickCalls, goCalls, navCalls;

/// The main player on the sand, moved by the client. What it sends to the logic is recorded.
class MotorTest : public EntityTest
{
protected:
    MotorTest()
    {
        joystickCalls = goCalls = navCalls = {};
        CoreDll::setPlayerJoystickDirAndDirectlyMove.function = [](auto... args) { joystickCalls.push_back({args...}); };
        CoreDll::PlayerGoDirection.function = [](auto... args) { goCalls.push_back({args...}); };
        CoreDll::PlayerNavMove.function = [](auto... args) { navCalls.push_back({args...}); };
        me = Spawn<EntityMainPlayer>(1);
        EntityMainPlayer::logicControl = false;
        motor = static_cast<PlayerMotorView*>(me->motorView().Get());
        motor->SetSpeed(5);
        motor->checkStickMove = motor->checkStickFly = motor->checkSprintState = [] { return true; };
        motor->postCheckDiving = [](Vector3) { return true; };
        // One entry for each navigation that ends: true on arrival, false if it was broken off. A
        // test that sets its own callback has to fill the list itself.
        motor->actionNaviStopped = [this](bool arrived) { stops.push_back(arrived); };
    }
    ~MotorTest() override
    {
        CoreDll::setPlayerJoystickDirAndDirectlyMove.function = nullptr;
        CoreDll::PlayerGoDirection.function = nullptr;
        CoreDll::PlayerNavMove.function = nullptr;
        EntityMainPlayer::logicControl = false;
        NavWorld::RemoveAll();
        // Runs before the members are destroyed, so the player is still there when the boxes go.
        // He must not keep pointers to components of the scenery.
        DestroyNow(scenery.Get());
    }

    // The size gives full edge lengths: a box at height -0.5 with size 1 has its top at 0.
    void AddBox(Vector3 center, Vector3 size, Vector3 euler = {})
    {
        const auto node = AddNode("box", scenery->transform(), center);
        node->SetLocalEulerAngles(euler);
        node->SetLocalScale(size);
        node->gameObject().AddComponent<BoxCollider>();
    }

    /// A mesh from 12 to 40 on both axes, with a house between (20, 20) and (30, 20).
    void BuildMesh()
    {
        // 26 - 14 = 12 and 26 + 14 = 40, with the top level with the sand.
        AddBox({26, -0.5f, 26}, {28, 1, 28});
        // Covers x from 24 to 26 and z from 17 to 23.
        AddBox({25, 1.5f, 20}, {2, 3, 6});
        BakeMesh();
    }

    // Takes in the colliders that exist now; a box added later blocks him but isn't in the mesh.
    void BakeMesh()
    {
        const auto baker = scenery->AddComponent<NavBaker>();
        baker->geometry = NavBaker::Colliders;
        baker->Build();
        NavWorld::Add(baker->data.Get());
        // The agent has to exist before the motor looks for it, and starts disabled so that it
        // doesn't hold him while he walks by stick.
        me->positionAgent->gameObject().AddComponent<NavAgent>()->SetEnabled(false);
        motor->InitNaviAgent();
    }

    /// Steps only the motor, so that the logic's positions don't interfere.
    void Run(float seconds)
    {
        // Rounds to whole frames, so 0.26 s are 13. It stops early if a callback has torn the
        // player down, since his motor must not be stepped after that.
        for (int frames = Mathx::RoundToInt(seconds / FRAME); frames > 0 && !me->isTornDown(); --frames) {
            FrameLoop::Step(FRAME);
            Draxen::Entites::ActorRenderData& block = me->clientWorldData;  // voxel tests start from here
            voxels->ChangePos2VoxelPos(Position(), block.x, block.y, block.z);
            motor->CommonUpdate();
        }
    }
    Vector3 Position() const { return me->positionAgent->position(); }

    Ref<GameObject> scenery = GameObject::Create("scenery");
    Held<EntityMainPlayer> me;
    Held<PlayerMotorView> motor;
    std::vector<bool> stops;
};
