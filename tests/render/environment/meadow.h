/*
 * Puts the player and the world camera into a known scene with a quality whose switches a test may
 * change, and reads back what single frames draw. A test changes something, plays time so that it
 * takes effect, then calls Record and filters the draws. The recording device and the quality
 * manager are global, so settings made here reach every helper and the code under test alike.
 */
#pragma once

#include "camera/camera_manager.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "render/pipeline/scene_render_target.h"
#include "render/quality/quality_manager.h"
#include "support/sample_game.h"

/// The sample's meadow with its scenery, the default quality applied, and the player standing south of the grass.
class Meadow : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Draxen::AppFacade::qualityManager->current = host::Make<Draxen::Quality::CustomDetailQuality>();
        camera = Draxen::Manager::CameraManager::worldCamera();
        device.level = host::RecordingDevice::Level::Values;
        StandAt(0, -18);
    }

    // Moves the player by script and resets the camera after that, so the view starts from the new
    // place. The time played lets triggers, culling and fades catch up before a test looks.
    static void StandAt(float x, float z)
    {
        Run("dz.me:standAt(Vector4(" + std::to_string(x) + ", 0, " + std::to_string(z) + ", 0))");
        Run("Draxen.AppFacade.cameraManager:ResetCameraViewPosition()");
        Play(1.5);
    }

    static Draxen::Quality::SetSceneMat& quality() { return Draxen::AppFacade::qualityManager->current->sceneMat; }
    static host::GameObject& Scenery(const std::string& name) { return *host::GameObject::Find("Scenery/" + name); }

    Draxen::RenderPipeline::SceneRenderTarget& sceneTarget() const
    {
        return *camera->gameObject().GetComponent<Draxen::RenderPipeline::SceneRenderTarget>();
    }

    /// An inactive cube with a material of its own, to add components to.
    static host::GameObject& Cube(host::Vector3 position = {0, 1, -10}, std::string_view shader = "Standard")
    {
        host::GameObject& cube = *host::GameObject::Create("Cube");
        // It stays inactive until the caller has added components and filled their fields, so
        // their hooks don't run on half-set values.
        cube.SetActive(false);
        cube.transform().SetPosition(position);
        cube.AddComponent<host::MeshFilter>()->sharedMesh = host::Mesh::Primitive(host::Primitive::Cube);
        cube.AddComponent<host::MeshRenderer>()->SetSharedMaterial(
            host::New<host::Material>(host::Shader::Find(shader).Get()).Get());
        return cube;
    }

    static host::Ref<host::Material> MaterialOf(const host::GameObject& object)
    {
        return object.GetComponent<host::Renderer>()->sharedMaterial();
    }

    /// Plays one frame, which alone stays recorded.
    std::vector<host::DrawRecord> Record(const host::RecordingDevice::Filter& filter = {})
    {
        // Forgetting comes before the step, so the device then holds this frame alone. The filter
        // narrows just the returned list; a test may ask device.Draws for other draws of the same
        // frame.
        device.Forget();
        host::FrameLoop::Step(FRAME);
        return device.Draws(filter);
    }

    host::Ref<host::Camera> camera;
    host::RecordingDevice& device = host::RecordingDevice::Get();
};
