/*
 * Provides a bare scene for render tests, with a camera and a recording device but without the
 * sample game. Components are made asleep, filled and then woken, after which Frames steps the
 * loop and leaves the last frame's draws to be read. Scenes, device capabilities and the recording
 * level are global, so the destructor puts them back for the next test.
 */
#pragma once

#include "core/text.h"
#include "host/device/whole_file.h"
#include "host/render/camera.h"
#include "host/render/device/recording_device.h"
#include "host/render/device_caps.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/render/textures/render_texture.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "support/clean_log.h"
#include "support/run_folder.h"

#include <filesystem>

/// A main camera two units above the origin that looks along z, and a device that records its draws.
class Stage : public testing::Test
{
protected:
    Stage()
    {
        camera->gameObject().tag = "MainCamera";
        device.level = host::RecordingDevice::Level::Values;
    }

    // Scenes go first and the ended objects are freed after them, while the device still has this
    // test's settings. Resetting the capabilities undoes what a test may have chosen.
    ~Stage() override
    {
        host::Scenes::UnloadAll();
        host::FreeEnded();
        host::DeviceCaps::current() = host::DeviceCaps::Headless();
        device.level = host::RecordingDevice::Level::Counts;
    }

    /// The component's hooks wait for `Wake`, so that its fields can be filled.
    template <class T>
    static host::Ref<T> Asleep(host::Vector3 position = {})
    {
        const auto object = host::GameObject::Create("Scenery");
        object->SetActive(false);
        object->transform().SetPosition(position);
        return object->AddComponent<T>();
    }

    // Activates the whole object, so other components added to it meanwhile wake as well. Returns
    // its argument to allow chaining.
    template <class T>
    static host::Ref<T> Wake(const host::Ref<T>& component)
    {
        component->gameObject().SetActive(true);
        return component;
    }

    template <class T>
    static host::Ref<T> Place(host::Vector3 position = {})
    {
        return Wake(Asleep<T>(position));
    }

    static host::Ref<host::Material> MaterialOf(std::string_view shader, std::string_view name = "Scenery")
    {
        const auto material = host::New<host::Material>(host::Shader::Find(shader).Get());
        material->name = name;
        return material;
    }

    // The renderer takes the given material itself, so later changes to it show on the cube.
    static host::Ref<host::MeshRenderer> ShowCube(host::GameObject& object, const host::Ref<host::Material>& material)
    {
        object.AddComponent<host::MeshFilter>()->sharedMesh = host::Mesh::Primitive(host::Primitive::Cube);
        const auto renderer = object.AddComponent<host::MeshRenderer>();
        renderer->SetSharedMaterial(material.Get());
        return renderer;
    }

    static void WriteFile(const std::string& path, std::string_view bytes)
    {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        host::ReplaceFile(path, bytes);
    }

    /// Only the last of them stays recorded.
    void Frames(int count = 1)
    {
        // With a count of 0 nothing is forgotten and the former record stays.
        for (int i = 0; i < count; ++i) {
            device.Forget();
            host::FrameLoop::Step(0.04f);
        }
    }

    // Members are built in this order and destroyed in reverse, so the log exists before the
    // camera is made and outlasts it.
    const CleanLog log;
    host::RecordingDevice& device = host::RecordingDevice::Get();
    const host::Ref<host::Camera> camera = Place<host::Camera>({0, 2, 0});
};
