/*
 * Decides how strongly each particle effect shows and hands that to its renderer. For ordinary
 * tags it is the weather's amount times what the area allows the effect's layer; the layer amounts
 * are shared and move from one area's mask to the next. A fade needs `SetFadeParticleLayerMask`
 * and `BeginFade` first, then `UpdateAllParticleFade` with a rising `t`. Wonders have a clock of
 * their own, which `UpdateAllParticle` advances. Particles that start or are enabled late go
 * through `CatchUp`.
 */
#include "weather/effects/weather_particle.h"

#include "core/containers/ordered_map.h"
#include "host/object/describe.h"
#include "weather/weather_system.h"

#include <array>

namespace Draxen::Weather
{

namespace
{

struct WonderFade {
    float from = 0, to = 0;
    float duration = 0, time = 0;  // seconds
};

/// How far the area allows each layer, from 0 to 1.
using LayerAmounts = std::array<float, 32>;

constexpr LayerAmounts AmountsOf(LayerMask mask)
{
    LayerAmounts amounts{};
    // A layer in the mask becomes 1, another 0. The default mask of 1023 has its ten lowest bits
    // set, so layers 0 to 9 begin at 1 and 10 to 31 at 0.
    for (int layer = 0; layer < std::ssize(amounts); ++layer) amounts[layer] = mask.Contains(layer);
    return amounts;
}

OrderedMap<int, Ref<WeatherParticle>> particles;  // the enabled ones by id
LayerMask particleLayerTo = WeatherParticle::PARTICLE_LAYER_MASK_DEFAULT;
LayerAmounts layerAmounts = AmountsOf(WeatherParticle::PARTICLE_LAYER_MASK_DEFAULT);  // now
LayerAmounts layerAmountsFrom = layerAmounts;                                         // when the fade began

std::optional<WonderFade> wonderFade;  // it stays after its end

}

void WeatherParticle::Start()
{
    renderer.root = &transform();
    if (effect) renderer.particleObj = effect;
    renderer.SetParticlePath(particlePath);
    // Must be set before `CatchUp`, because `Show` ignores calls until then.
    hasStarted = true;
    CatchUp();
}

void WeatherParticle::OnEnable()
{
    particles.Set(Id(), this);
    if (hasStarted) CatchUp();
}

void WeatherParticle::CatchUp()
{
    // Each of the three checks the tag itself, so they can be called for a particle of any kind.
    UpdateParticleFade();
    UpdateUnderWaterChanged();
    UpdateWonderFade();
}

void WeatherParticle::OnDisable()
{
    particles.Remove(Id());
}

void WeatherParticle::Show(float newAmount)
{
    // Before the start not even `amount` is stored, so the saved value survives until the renderer
    // is set up.
    if (!hasStarted) return;
    amount = newAmount;
    renderer.Apply(amount);
}

void WeatherParticle::SetFadeParticleLayerMask(int mask)
{
    particleLayerTo = mask;
}

void WeatherParticle::BeginFade()
{
    layerAmountsFrom = layerAmounts;
}

void WeatherParticle::UpdateAllParticleFade(float t)
{
    // Blends from the amounts at the fade's beginning, not the present ones, so `t` is the share
    // of the whole fade: a layer that goes from 1 to 0 stands at 0.75 when `t` is 0.25. The blend
    // isn't clamped; `t` has to stay within 0 and 1.
    for (int layer = 0; layer < std::ssize(layerAmounts); ++layer)
        layerAmounts[layer] = Mathx::LerpUnclamped(layerAmountsFrom[layer], particleLayerTo.Contains(layer), t);
    for (const auto& [id, particle] : particles) particle->UpdateParticleFade();
}

void WeatherParticle::UpdateParticleFade()
{
    // Wonders are left to `UpdateWonderFade`.
    if (visibleTag == VisiableTag::TagWonder) return;
    // The mask keeps the index within the 32 entries.
    const float allowed = layerAmounts[particleLayer & 31];
    // Rain at 0.5 on a layer at 0.5 shows at 0.25. `Show` may store that product, since the next
    // step asks the weather afresh. The last case has nothing to ask, so it leaves `amount` alone;
    // storing 0.8 * 0.5 = 0.4 there would make the next step 0.2.
    if (const auto onSideOfWater = IsOnSideOfWater(visibleTag))
        Show(*onSideOfWater * allowed);
    else if (const auto byWeather = AmountOf(visibleTag))
        Show(*byWeather * allowed);
    else if (hasStarted)
        renderer.Apply(amount * allowed);  // the amount is the author's
}

void WeatherParticle::UpdateAllParticle(float deltaTime)
{
    // Wonders go first, so that the renderers are updated with this frame's amount.
    UpdateAllWonderFade(deltaTime);
    for (const auto& [id, particle] : particles) particle->UpdateParticle(deltaTime);
}

void WeatherParticle::UpdateParticle(float deltaTime)
{
    if (renderer.isPlaying() && transformType == TransformType::FollowCamera)
        renderer.SetPosition(WeatherSystem::context().cameraPos + transform().position());
    renderer.Update(deltaTime);
    // Read back after the update, so that `effect` follows what the renderer holds now.
    effect = renderer.particleObj;
}

void WeatherParticle::UpdateAllUnderWaterChanged()
{
    for (const auto& [id, particle] : particles) particle->CatchUp();  // under water it neither rains nor snows
}

void WeatherParticle::UpdateUnderWaterChanged()
{
    if (const auto on = IsOnSideOfWater(visibleTag)) Show(*on ? 1 : 0);
}

void WeatherParticle::SetEffectLevel(int level)
{
    WeatherParticleRenderer::currentLevel = level;
    for (const auto& [id, particle] : particles) particle->renderer.RefreshEffectLevel();
}

void WeatherParticle::ChangeTransformType(TransformType type)
{
    // Before the start the new type is stored, but there is no effect to keep in place.
    if (std::exchange(transformType, type) == type || !hasStarted) return;
    const Vector3 position = renderer.GetPosition();
    // With the effect at (10, 5, 0) and the camera at (10, 0, 0), following the camera makes this
    // object's position the offset (0, 5, 0). The renderer's root is this transform, so the effect
    // is put back afterwards.
    transform().SetPosition(type == TransformType::FollowCamera ? position - WeatherSystem::context().cameraPos : position);
    renderer.SetPosition(position);
}

// ---- Wonders

void WeatherParticle::PlayWonder(int tag, float fadeTime)
{
    // Playing the wonder that already shows goes on from its present amount, say 0.4, while
    // another one begins at 0.
    const bool shows = std::exchange(WeatherContext::wonderTag, tag) == tag;
    wonderFade = WonderFade{.from = shows ? WeatherContext::wonderAmount : 0, .to = 1, .duration = fadeTime};
}

void WeatherParticle::StopWonder(float fadeTime)
{
    // The tag stays for now, or the particles would no longer match it and vanish at once instead
    // of fading.
    wonderFade = WonderFade{.from = WeatherContext::wonderAmount, .to = 0, .duration = fadeTime};
}

void WeatherParticle::ClearWonder()
{
    WeatherContext::wonderTag = -1;
    wonderFade.reset();
}

void WeatherParticle::SetWonderVisible(bool visible)
{
    wonderVisible = visible;
    for (const auto& [id, particle] : particles) particle->UpdateWonderFade();
}

void WeatherParticle::UpdateAllWonderFade(float deltaTime)
{
    if (!wonderFade) return;
    wonderFade->time += deltaTime;
    const bool isRunning = wonderFade->time < wonderFade->duration;
    // A duration of 0 counts as finished straight away, so nothing is divided by it.
    const float progress = isRunning ? wonderFade->time / wonderFade->duration : 1;
    WeatherContext::wonderAmount = Mathx::Lerp(wonderFade->from, wonderFade->to, progress);
    // The tag is given up when the way down has ended. The finished fade remains, so this repeats
    // each frame until another fade replaces it or `ClearWonder` drops it.
    if (wonderFade->to == 0 && !isRunning) WeatherContext::wonderTag = -1;
    for (const auto& [id, particle] : particles) particle->UpdateWonderFade();
}

void WeatherParticle::UpdateWonderFade()
{
    if (visibleTag != VisiableTag::TagWonder) return;
    // Looks at the mask the area fade leads to, not at the blended layer amounts, so a change of
    // area switches a wonder at once.
    const bool shows = wonderVisible && wonderTag == WeatherContext::wonderTag && particleLayerTo.Contains(particleLayer);
    Show(shows ? WeatherContext::wonderAmount : 0);
}

void WeatherParticle::Describe(TypeBuilder<WeatherParticle>& t)
{
    t.Name("Draxen.Weather.WeatherParticle").Base<Component>();
    t.Saved("particlePath", &WeatherParticle::particlePath);
    t.Saved("visibleTag", &WeatherParticle::visibleTag);
    t.Saved("wonderTag", &WeatherParticle::wonderTag);
    t.Saved("particleAreaMask", &WeatherParticle::particleAreaMask);
    t.Saved("amount", &WeatherParticle::amount);
    t.Saved("transformType", &WeatherParticle::transformType);
    t.Saved("particleLayer", &WeatherParticle::particleLayer);
    t.Saved<Access::None>("effect", &WeatherParticle::effect);
    t.Method<Access::None>("OnShelved", &WeatherParticle::ReleaseParticle);
}

static const Registered<WeatherParticle> registered;

}
