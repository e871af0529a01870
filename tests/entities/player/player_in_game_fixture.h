/*
 * Prepares the running sample game for tests of the main player, with him standing at a fixed
 * place and known to both the scripts and the C++ side. SetUp also gives the scripts a helper that
 * brings further entities into the world. On top of that a test can fix the camera for screen
 * positions, or start a boss shot and ask whether everything it changed has been put back.
 */
#pragma once

#include "camera/camera_manager.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "entities/player/entity_main_player.h"
#include "host/physics/collision_scene.h"
#include "host/physics/dynamic_bone.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "host/scene/transform.h"
#include "support/sample_game.h"

using namespace Draxen;
using namespace host;
using Entites::EntityMainPlayer;
using Game::ShaderView;
using Manager::CameraManager;

/// The sample's player stands still at (0, 0, -20), and is the scripts' `me`.
class PlayerInGameTest : public SampleGame
{
protected:
    void SetUp() override
    {
        // The game has to be running before the scripts can reach its player. A second then passes
        // before me is taken, so he has arrived at his place by the time a test begins.
        SampleGame::SetUp();
        // In bring, the actor is created in the world under its id first, and the model entity
        // that is loaded afterwards is set up with the same id. The entity is returned for the
        // scripts to keep.
        Run(R"(
            dz.me:standAt(Vector4(0, 0, -20, 0))
            me, arrays = dz.me.entity, require "arrays"
            function bring(kind, id, place)
                world.CreateActor(id, place.x, place.y, place.z, 0)
                local entity = Draxen.AppFacade.entityManager:LoadEntityModelSync(kind)
                require("game.entities").setUp(entity, id, "villager")
                entity:SetAgentPos(place)
                return entity
            end)");
        Play(1);
        me = AppFacade::me().Get();
    }

    /// Looks along +z from there, and gives the scripts the screen's `middle`.
    void PlaceCamera(Vector3 position, float pitch = 0)
    {
        AppFacade::cameraManager->SetCameraViewEnable(false);
        const Ref<Camera> camera = CameraManager::worldCamera();
        camera->transform().SetPositionAndRotation(position, Quaternion::Euler(pitch, 0, 0));
        // A point one unit ahead lies on the camera's axis whatever the pitch, so its projection
        // is the middle of the screen.
        const Vector3 middle = camera->WorldToScreenPoint(position + camera->transform().forward());
        Run(Format("middle = Vector2({0}, {1})", middle.x, middle.y));
        CollisionScene::SyncPlacements();
    }

    /// Half a second each of approach and of darkness, the latter at a time scale of 0.5.
    void StartBossShot()
    {
        Run(R"(
            dz.global.ui:open(17002)
            local access
            shot, access = arrays.of {30, 0.5, 0.2, 0, 1, -3, 0, 0, 0, "", 0.5, 0.2, 0.1, 0.3, 0.1}
            me:SetCameraShow(bring("FakeNpc", 20001, Vector3(3, 0, -10)), access))");
    }
    bool IsShotOver()
    {
        // A shot touches the time scale, the dynamic bones, the camera view, the dark world and
        // window 17002. It is over only when all five are back, so one that is forgotten keeps the
        // result false.
        return Time::timeScale == 1 && DynamicBoneSetting::enabled && !AppFacade::cameraManager->disableCameraView &&
               ShaderView::currentDarkWorldPriority == ShaderView::NONE && Lua<bool>("dz.global.ui:isShown(17002)");
    }

    Held<EntityMainPlayer> me;
};
