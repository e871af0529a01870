/*
 * Moves an amount from one value to another and writes it to the effect's renderers, as a factor
 * on their colour's alpha or, in particle mode, as a plain float. The `Play` overloads set range
 * and speed, `Update` advances the delay and then the progress, and `Sample` writes the result.
 * The renderers are collected by the first sample and kept until `OnShelved` drops them.
 */
#include "effects/components/playback/effect_fade.h"

#include "effects/manager/effect_data.h"
#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>
#include <limits>

namespace Draxen::Utility
{

static const PropertyKey ID_TINTCOLOR("_TintColor"), ID_COLOR("_Color"), ID_VERTEX_ALPHA("_VertexAlpha");

void EffectFade::Play(int generatorId, Game::EffectData* data, FadeFinishCallback callback)
{
    Play([=, ownerData = Ref<Game::EffectData>(data)] { callback(generatorId, ownerData.Get()); });
}

void EffectFade::Play(Callback<void()> finished)
{
    onFinished = std::move(finished);
    lifeTime = 0;
    from = 1;
    to = 0;
    if (delay < 0 || duration < 0) return;

    // This comes before the delay is counted, so the systems that don't fade emit nothing new
    // during it.
    for (const ParticleSystemAlphaTuple& tuple : psTuples) {
        if (isParticle && !tuple.isFade && tuple.ps) tuple.ps->Stop();
    }
    isPlaying = true;
    progress = 0;
    // The delay is counted as a fraction: 0.5 s gives a growth of 2 by the second, which takes
    // `delayTime` from 1 to 0 in half a second.
    if (delay > 0) {
        delayTime = 1;
        delayGrowth = 1 / delay;
    }
    // Avoids a division by zero: with a duration of 0, an ordinary frame's step already carries
    // the progress past 1.
    growth = duration > 0 ? 1 / duration : std::numeric_limits<float>::max();
}

void EffectFade::Play(float start, float end, float seconds, Callback<void()> finished)
{
    onFinished = std::move(finished);
    from = start;
    to = end;
    duration = std::max(0.0f, seconds);

    isPlaying = duration > 0;
    // The first value is written at once instead of in the next `Update`. Without a positive
    // duration the end value is written, and the callback runs before this returns.
    amount = isPlaying ? from : to;
    Sample();
    if (!isPlaying) return onFinished();
    growth = 1 / duration;
    progress = 0;
}

void EffectFade::ResetFade()
{
    onFinished = nullptr;
    isPlaying = false;
    progress = 1;
    Sample();
}

void EffectFade::OnShelved()
{
    onFinished = nullptr;
    isPlaying = false;
    // `GetAllRenderer` can only raise `maxLifeTime`, so it has to go back to 0 before other
    // systems are measured.
    delayTime = lifeTime = maxLifeTime = 0;
    materialTuples.clear();  // the next use may show others
}

void EffectFade::Update()
{
    if (!isPlaying) return;
    // The frame that uses up the delay doesn't move the fade yet; that begins with the next one.
    if (delayTime > 0) {
        delayTime -= Time::deltaTime * delayGrowth;
        return;
    }
    progress += Time::deltaTime * growth;
    lifeTime += Time::deltaTime;
    amount = Mathx::Lerp(from, to, progress);
    Sample();
    // Both times must be over. A fade of 1 s beside unfaded particles that live 3 s ends after
    // about 3 s; in material mode `maxLifeTime` is 0 and only the progress counts.
    if (progress <= 1 || lifeTime < maxLifeTime) return;

    isPlaying = false;
    // Particle mode ends with the alpha back at 1, whatever `to` was, while material mode keeps
    // the last value.
    if (isParticle) {
        progress = amount = 1;
        Sample();
    }
    onFinished();
}

void EffectFade::GetAllRenderer()
{
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) {
        if (isParticle) {
            const auto particles = renderer->gameObject().GetComponent<ParticleSystem>();
            // A system that doesn't fade only lengthens the wait and is never sampled. The white
            // in the other branch is a filler, since `Sample` reads no colour in this mode.
            if (particles && !GetParticleSystemIsFade(particles.Get()))
                maxLifeTime = std::max(maxLifeTime, particles->main.startLifetime.constant);
            else
                materialTuples.push_back({renderer, ID_VERTEX_ALPHA, Color::White});
        } else if (const Ref<Material> material = renderer->sharedMaterial()) {
            // The tint colour wins if a material has both properties; a material with neither is
            // skipped.
            const PropertyKey key = material->HasProperty(ID_TINTCOLOR) ? ID_TINTCOLOR : ID_COLOR;
            if (material->HasProperty(key)) materialTuples.push_back({renderer, key, material->GetColor(key)});
        }
    }
}

void EffectFade::Sample()
{
    if (materialTuples.empty()) GetAllRenderer();
    for (const auto& [renderer, key, color] : materialTuples) {
        if (!renderer) continue;
        // The alpha is scaled from the colour that was collected, not from the last result, so the
        // steps don't add up: 0.8 at an amount of 0.5 gives 0.4.
        if (isParticle)
            renderer->EditBlock().SetFloat(key, amount);
        else
            renderer->EditBlock().SetColor(key, color.WithAlpha(color.a * amount));
    }
}

void EffectFade::RefreshPSTuple()
{
    std::vector<Ref<ParticleSystem>> systems;
    gameObject().Collect(systems);
    // Earlier choices are lost: each system that is found is set to fade.
    psTuples.clear();
    for (const Ref<ParticleSystem>& system : systems) psTuples.push_back({system, true});
}

bool EffectFade::GetParticleSystemIsFade(const ParticleSystem* ps) const
{
    const auto found = std::ranges::find_if(psTuples, [ps](const auto& tuple) { return tuple.ps.Get() == ps; });
    // A system that isn't in the list counts as not faded.
    return found != psTuples.end() && found->isFade;
}

void EffectFade::ParticleSystemAlphaTuple::Describe(TypeBuilder<ParticleSystemAlphaTuple>& t)
{
    t.Name("Draxen.Utility.EffectFade.ParticleSystemAlphaTuple");
    t.Saved("ps", &ParticleSystemAlphaTuple::ps);
    t.Saved("isFade", &ParticleSystemAlphaTuple::isFade);
}

void EffectFade::Describe(TypeBuilder<EffectFade>& t)
{
    t.Name("Draxen.Utility.EffectFade").Base<Component>();
    t.Saved<Access::None>("psTuples", &EffectFade::psTuples);
    t.Saved<Access::None>("isParticle", &EffectFade::isParticle);
    t.Saved<Access::None>("duration", &EffectFade::duration);
    t.Saved<Access::None>("delay", &EffectFade::delay);
    t.Method<Access::None>("OnShelved", &EffectFade::OnShelved);
}

static const Registered<EffectFade::ParticleSystemAlphaTuple, EffectFade> registered;

}
