/*
 * Times two parts of rendering, each next to a plain loop of the same size. The first blends the
 * settings of eight volumes and records the post-processing commands, against recording as many
 * passes with constant values. The second places the shadows of 150 moving models, against only
 * casting a ray to the ground for each. Helper structs build the scenes and take them down again,
 * so that each benchmark starts with its own.
 */
#include "app/const/game_config.h"
#include "app/const/layer_define.h"
#include "app/game_manager.h"
#include "booted_game.h"
#include "host/physics/collision_scene.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "ratio.h"
#include "render/postprocess/effects/all_effects.h"
#include "render/postprocess/post_process_layer.h"
#include "render/postprocess/post_process_manager.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/shadow_manager.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using namespace Draxen::PostProcessing;

namespace
{

// ---- Post-processing

struct RecordingLayer : PostProcessLayer {
    // Calls the two camera callbacks by hand, in the order of a render, so that blending and
    // recording can be timed without rendering a camera.
    void Record() { OnPreCull(), OnPreRender(); }
};

/// Eight volumes that each ask for the same six effects.
struct EffectStack {
    Ref<Camera> camera;
    Ref<RecordingLayer> layer;
    std::vector<Ref<PostProcessVolume>> volumes;

    EffectStack()
    {
        BootedGame::Ensure();
        camera = GameObject::Create("camera")->AddComponent<Camera>();
        // The camera sees no layer, so scene objects add nothing to the draws that CountDraws
        // finds.
        camera->cullingMask = 0;
        layer = camera->gameObject().AddComponent<RecordingLayer>();
        for (int i = 0; i < 8; ++i) {
            PostProcessProfile& profile =
                *volumes.emplace_back(PostProcessManager::instance().QuickVolume(PostProcessPriority(i)))->profile();
            // A different value for each volume, 0.1 for the first up to 0.8 for the eighth, so
            // there is something to blend between.
            const float value = 0.1f * static_cast<float>(i + 1);
            profile.AddSettings<Bloom>()->intensity.Override(value);
            profile.AddSettings<ColorGrading>()->contrast.Override(value);
            profile.AddSettings<DepthOfField>()->focusDistance.Override(value);
            profile.AddSettings<GTAO>()->radius.Override(value);
            profile.AddSettings<Vignette>()->intensity.Override(value);
            profile.AddSettings<RadialBlur>()->blurStrength.Override(value);
        }
    }
    ~EffectStack()
    {
        for (const auto& volume : volumes) RuntimeUtilities::DestroyVolume(volume, true, true);
        DestroyLater(&camera->gameObject());
        // The camera was only marked to be destroyed later; stepping a frame lets that happen
        // before the next benchmark.
        FrameLoop::Step(BootedGame::Frame);
    }

    // The device's counter runs on, so the draws of one render are the difference before and
    // after. It needs the recording device to be the one that is drawn to.
    int CountDraws() const
    {
        const int before = RecordingDevice::Get().counts.draws;
        camera->Render();
        return RecordingDevice::Get().counts.draws - before;
    }
};

void BlendAndRecordEffects(benchmark::State& state)
{
    const EffectStack stack;
    for (auto _ : state) stack.layer->Record();
}
BENCHMARK(BlendAndRecordEffects);

/// As many passes, each into a temporary, with ten values for each of the six effects.
void RecordConstantPasses(benchmark::State& state)
{
    // The temporary stack lives just for this line, so its volumes and camera are gone before the
    // timing starts.
    const int draws = EffectStack().CountDraws();
    const Ref<Material> material = RuntimeUtilities::blitMaterial();
    const Ref<Mesh> triangle = RuntimeUtilities::fullscreenTriangle();
    std::vector<PropertyId> ids;
    // The first three ids do double duty below: ids[0] names the temporary target, ids[1] and
    // ids[2] the global texture and its source.
    for (int i = 0; i < 10; ++i) ids.push_back(PropertyKey("constant" + std::to_string(i)).id);
    CommandBuffer cmd;
    PropertyValues block;
    for (auto _ : state) {
        // Empties the buffer in each iteration; otherwise it would grow for as long as the
        // benchmark runs. The commands are recorded here and never executed.
        cmd.Clear();
        for (int effect = 0; effect < 6; ++effect) {
            cmd.BeginSample("effect");
            block.Clear();
            for (const PropertyId id : ids) block.SetVector(id, Vector4::One);
            // Deals the passes out over the six effects, each taken once. With 20 draws, effect 0
            // gets 0, 6, 12 and 18, effect 2 gets 2, 8 and 14.
            for (int pass = effect; pass < draws; pass += 6) {
                cmd.GetTemporary(ids[0], {.width = 960, .height = 540});
                cmd.SetRenderTarget(ids[0], LoadAction::DontCare);
                cmd.SetGlobalTexture(ids[1], ids[2]);
                cmd.DrawMesh(triangle.Get(), Matrix4::Identity, material.Get(), 0, pass, &block);
            }
            cmd.EndSample("effect");
        }
    }
}
BENCHMARK(RecordConstantPasses);

const Ratio effectsRatio("BlendAndRecordEffects", "RecordConstantPasses", 3, Ratio::Unnoticed);

// ---- Shadows

/// Models on the meadow's lawn that a camera has seen. Each step moves them far enough for a new ground ray.
struct Walkers {
    // Set out in 15 rows of 10: x from -5 to 4, z from -10 to 4.
    static constexpr int Count = 150;

    Ref<GameObject> root;
    std::vector<Ref<Renderer>> bodies;
    float stride = 0.2f;

    Walkers()
    {
        BootedGame::Ensure();
        root = GameObject::Create("walkers");
        // The root only carries the camera, set back from the models. They aren't its children, so
        // the destructor has to destroy them one by one.
        root->transform().SetPosition({0, 0, -60});
        for (int i = 0; i < Count; ++i) {
            const Ref<GameObject> body = GameObject::Create("walker");
            body->transform().SetPosition({static_cast<float>(i % 10 - 5), 0.5f, static_cast<float>(i / 10 - 10)});
            body->AddComponent<MeshFilter>()->sharedMesh = Mesh::Primitive(Primitive::Cube);
            bodies.push_back(body->AddComponent<MeshRenderer>());
        }
        // Rendered once, after all the models exist.
        root->AddComponent<Camera>()->Render();
    }
    ~Walkers()
    {
        for (const Ref<Renderer>& body : bodies) DestroyNow(&body->gameObject());
        DestroyNow(root.Get());
    }

    void Step()
    {
        // The sign flips on every call, so the models swing between two places 0.2 apart and never
        // leave the lawn.
        stride = -stride;
        for (const Ref<Renderer>& body : bodies) body->transform().Translate({stride, 0, 0}, Space::World);
    }
};

void PlaceShadows(benchmark::State& state)
{
    Walkers walkers;
    // The quality is replaced only while the shadow manager reads its settings. Once
    // UpdateShadowQuality has run, the former one goes back, before the timing.
    const auto former = std::exchange(AppFacade::qualityManager->current, Make<Quality::CustomDetailQuality>());
    AppFacade::qualityManager->current->resolutionShadow.useShadowMapDecalPlane = true;
    AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_SHADOW_MAP_DECAL);
    AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_SHADOW_MAP_DECAL, true);
    const Held<Manager::ShadowManager> shadows = Make<Manager::ShadowManager>();
    shadows->UpdateShadowQuality();
    AppFacade::qualityManager->current = former;
    for (const Ref<Renderer>& body : walkers.bodies) {
        // The renderer's id is the key in all three calls and again in the check at the end. The
        // model has to be registered before a renderer is added to it.
        shadows->RegisteShadowModel(body.Id(), &body->transform(), {});
        shadows->AddModelRenderer(body.Id(), body.Get());
        shadows->SetForceRealTimeShadow(body.Id(), true, true);
    }
    for (auto _ : state) {
        walkers.Step();
        // No frame loop runs here, so the frame count is raised by hand; without it every
        // iteration would look like the same frame.
        ++Time::frameCount;
        shadows->CommonLateUpdate();
    }
    // Without a ground hit the loop would have timed less work than intended. The last model
    // stands for all.
    if (!shadows->FindModel(walkers.bodies.back().Id())->isHitGround) state.SkipWithError("no shadow was placed");
    shadows->ClearAllCache();
}
BENCHMARK(PlaceShadows);

void CastGroundRays(benchmark::State& state)
{
    Walkers walkers;
    RayHit hit;
    for (auto _ : state) {
        walkers.Step();
        for (const Ref<Renderer>& body : walkers.bodies) {
            // Starts half a unit above the model's position, at a height of 1, and goes straight
            // down. Only the ground layer counts, so the ray can't end on other things, and
            // triggers are ignored.
            benchmark::DoNotOptimize(CollisionScene::CastRay({body->transform().position() + Vector3::Up * 0.5f, Vector3::Down},
                                                             hit, 11, LayerDefine::MaskOf(LayerDefine::LAYER_GROUND),
                                                             TriggerRule::Ignore));
        }
    }
}
BENCHMARK(CastGroundRays);

const Ratio shadowsRatio("PlaceShadows", "CastGroundRays", 3);

}
