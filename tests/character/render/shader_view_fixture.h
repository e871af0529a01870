/*
 * Sets up a scene in which a ShaderView can be exercised: a camera installed as the world camera,
 * a recording graphics device and one freshly initialised view. Tests build materials with Shared,
 * dress a new renderer in them through Wear, and then read back the renderer's slots, the recorded
 * draws, the attached command buffers or an asset's reference count. Wear, Drawn and Attached use
 * the view and camera made by SetUp, so they only work after it has run.
 */
#pragma once

#include "camera/camera_manager.h"
#include "character/render/entity_shader_manager.h"
#include "character/render/shader_view.h"
#include "host/render/camera.h"
#include "host/render/command_buffer.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "support/model_test.h"

using namespace Draxen;
using namespace Draxen::Game;

/// The sample game with a world camera of its own, in front of which hand-made renderers stand.
class ShaderViewTest : public ModelTest
{
protected:
    static constexpr char ClothAsset[] = "Character/10004/materials/Cloth.mat";
    static constexpr char EyeAsset[] = "Character/10004/materials/Eye.mat";

    void SetUp() override
    {
        ModelTest::SetUp();
        camera = GameObject::Create("Camera")->AddComponent<Camera>();
        camera->transform().SetPosition(Stage + Vector3{0, 0, -5});
        AppFacade::cameraManager->SetCameraViewEnable(false);
        Manager::CameraManager::SetWorldCamera(camera.Get());
        // The outline test reads _Color out of a draw record, so records have to carry property
        // values.
        RecordingDevice::Get().level = RecordingDevice::Level::Values;
        view = NewView();
    }

    static Held<ShaderView> NewView()
    {
        const auto made = Make<ShaderView>();
        made->InitShaderView(NewModel().Get());
        return made;
    }
    /// Stands for a shared asset.
    static Ref<Material> Shared(const std::string& shader, const std::string& name = "shared")
    {
        // Each call makes a new material, so two renderers share an asset only if the test gives
        // both the same Ref.
        const auto material = New<Material>(&*Manager::ResourcesManager::LoadShader("Velmara Shaders/Character/" + shader));
        material->name = name;
        return material;
    }
    static SkinnedMeshRenderer* NewSkin(const Materials& materials, std::string_view name = "skin")
    {
        const auto skin = GameObject::Create(name)->AddComponent<SkinnedMeshRenderer>();
        skin->transform().SetPosition(Stage);
        skin->sharedMesh = Mesh::Primitive(Primitive::Cube);
        skin->SetSharedMaterials(materials);
        return skin.Get();
    }
    // The materials are on before the view sees the skin. A test that needs a component, mask or
    // shadow mode in place by then calls NewSkin and registers the skin itself.
    SkinnedMeshRenderer* Wear(ModelPart part, const Materials& materials, std::string_view name = "skin") const
    {
        SkinnedMeshRenderer* skin = NewSkin(materials, name);
        view->RegisterRenderer(skin, part);
        return skin;
    }

    /// The last part of the name of each slot's shader.
    static std::string Shaders(const Renderer* renderer)
    {
        std::string names;
        for (const auto& material : renderer->sharedMaterials()) {
            const std::string name = material && material->shader() ? material->shader()->name : "-";
            // "Velmara Shaders/Character/Hair/Hair" yields "Hair". Without a slash rfind gives
            // npos, and npos + 1 is 0, so a plain name or the "-" of an empty slot is kept whole.
            names += (names.empty() ? "" : " ") + name.substr(name.rfind('/') + 1);
        }
        return names;
    }
    /// What a command buffer draws in the next frame.
    std::vector<DrawRecord> Drawn(std::string_view buffer) const
    {
        // Earlier records are dropped first, so the result covers this one frame.
        RecordingDevice::Get().Forget();
        Play(FRAME);
        return RecordingDevice::Get().Draws({.camera = camera.Get(), .buffer = buffer});
    }
    size_t Attached(std::string_view buffer) const
    {
        // Counts buffers by the start of their name over the events before None, whether or not
        // they draw anything.
        size_t count = 0;
        for (int event = 0; event < int(CameraEvent::None); ++event)
            count += std::ranges::count_if(camera->CommandBuffers(CameraEvent(event)),
                                           [&](auto& b) { return b->name.starts_with(buffer); });
        return count;
    }
    /// Apart from the caller's own.
    template <class T>
    static int Holds(const Ref<T>& asset)
    {
        const auto cache =
            std::is_same_v<T, Material> ? AppFacade::resManager->materialCache : AppFacade::resManager->textureCache;
        int count = 0;
        cache->TryGetAssetRefCount(asset, count);
        return count - 1;
    }
    template <class T>
    static Ref<T> Load(std::string_view path)
    {
        return AppFacade::resManager->LoadAsset<T>(path, -1);
    }

    // Far from the origin, so moving a renderer to {} takes it 500 units away from the camera.
    static constexpr Vector3 Stage{0, 500, 0};
    Ref<Camera> camera;
    Held<ShaderView> view;
};
