/*
 * Times the update of 200 shader views, a tenth of them glowing, against writing the same kind of
 * glow values straight into materials. Crowd builds the manager, views, skins and shared materials
 * for both benchmarks and takes them down in a fixed order. The baseline borrows the crowd's
 * materials and never runs the manager.
 */
#include "character/render/entity_shader_manager.h"
#include "character/render/shader_view.h"
#include "host/render/materials/shader.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/scene/game_object.h"
#include "ratio.h"

#include <benchmark/benchmark.h>

using namespace Draxen;
using namespace Draxen::Game;

namespace
{

// This makes 1200 renderers and 20 glowing views, numbers 0, 10, 20 and so on up to 190.
constexpr size_t Views = 200, Renderers = 6, GlowEvery = 10;
constexpr float Frame = 1 / 30.0f;  // each view gets its low tick in every second frame

struct Crowd {
    // Members are built in the order they are declared, and `info` takes the manager, so the
    // manager has to stand above it.
    const Held<Manager::EntityShaderManager> manager = Make<Manager::EntityShaderManager>();
    const Held<DZ::Core::ManagerInfo> info = Make<DZ::Core::ManagerInfo>(manager.Get(), 0.0f);
    const Ref<RimConfig> config = New<RimConfig>();
    const Ref<GameObject> root = GameObject::Create("Crowd");
    std::vector<Held<ShaderView>> views;
    Materials shared;

    Crowd()
    {
        manager->SetInfo(info.Get());
        // The frame time is fixed here because no frame loop runs to set it.
        info->deltaTime = Frame;
        for (size_t i = 0; i < Renderers; ++i)
            shared.push_back(New<Material>(Shader::Find("Velmara Shaders/Character/CharacterPBR").Get()));
        for (size_t i = 0; i < Views; ++i) {
            ShaderView& view = *views.emplace_back(Make<ShaderView>());
            manager->RegisterEntity(&view);
            // Each view gets six skins of its own, one for each shared material, so the same six
            // materials serve all 200 views.
            for (const Ref<Material>& material : shared) view.RegisterRenderer(NewSkin(material), ModelPart::Body);
            if (i % GlowEvery == 0) view.PlayGlow(*config, ModelPart::All);
        }
    }
    ~Crowd()
    {
        // The views let go first, then the pool is emptied, and only then do the shared materials,
        // the skins and the glow's config go.
        for (const auto& view : views) view->OnDestroy();
        ShaderView::ClearMaterialPool();
        for (const auto& material : shared) DestroyNow(material.Get());
        DestroyNow(root.Get());
        DestroyNow(config.Get());
    }
    Renderer* NewSkin(const Ref<Material>& material) const
    {
        const auto skin = GameObject::Create("skin")->AddComponent<SkinnedMeshRenderer>();
        // Under the root, so that destroying the root ends the skins as well.
        skin->transform().SetParent(&root->transform());
        skin->SetSharedMaterial(material.Get());
        return skin.Get();
    }
};

void TickShaderViews(benchmark::State& state)
{
    const Crowd crowd;
    for (auto _ : state) crowd.manager->CommonUpdate();
}

/// The same values, to half of the glowing characters in each frame.
void WriteGlowValues(benchmark::State& state)
{
    const Crowd crowd;
    const RimConfig& config = *crowd.config;
    std::vector<std::vector<Material*>> glowing;
    for (size_t i = 0; i < Views; i += GlowEvery) {
        auto& materials = glowing.emplace_back();
        // Takes the first material that the view keeps for each renderer, so a renderer without
        // one would break this line. Done before the loop, it leaves the table walk out of the
        // timing.
        for (const auto& [renderer, info] : crowd.views[i]->rendererTable) materials.push_back(info.materials[0].Get());
    }
    // The keys are made once, so that turning names into keys isn't timed.
    const PropertyKey blend = "_RimColorBlend", add = "_RimColorAdd", paramsA = "_RimCompositeParamsA",
                      paramsB = "_RimCompositeParamsB";
    size_t frame = 0;
    for (auto _ : state) {
        const float elapsed = static_cast<float>(++frame) * Frame;
        // Odd frames take glowing views 1, 3, 5 and so on, even frames 0, 2, 4. That is 10
        // characters with 6 materials each, 60 materials a frame.
        for (size_t i = frame % 2; i < glowing.size(); i += 2) {
            // The curves are evaluated once for each character, and its six materials share the
            // result.
            const Vector4 animated{1, config.breathCurve.Evaluate(elapsed), config.flowCurve.Evaluate(elapsed), 1};
            for (Material* material : glowing[i]) {
                material->EnableKeyword("_RIMEFFECT_ON");
                material->SetColor(blend, config.rimColorBlend);
                material->SetColor(add, config.rimColorAdd);
                material->SetVector(paramsA, Vector4::One);
                material->SetVector(paramsB, animated);
            }
        }
    }
}

BENCHMARK(TickShaderViews);
BENCHMARK(WriteGlowValues);
// The aim is twice the baseline, but it counts only once an update takes more than 200
// microseconds.
const Ratio tickingRatio("TickShaderViews", "WriteGlowValues", 2, Ratio::Unnoticed);

}
