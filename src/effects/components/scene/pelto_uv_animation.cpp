/*
 * Moves the main texture's offset in ticks of at least a thirtieth of a second. Awake finds the
 * renderer and sets the tiling once; UpdateFrame gathers frame time, and when a tick is due it
 * advances the running offset and writes it to each material. The running offset is kept apart
 * from the start offset, and the two are added only when written.
 */
#include "effects/components/scene/pelto_uv_animation.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/property_id.h"

namespace Draxen
{

// Switching on also enables the component, since a disabled one gets no Update. Switching off only
// clears the flag, and the next Update then disables the component.
void PeltoUvAnimation::SetIsEnable(bool enable)
{
    isEnable_ = enable;
    if (enable) SetEnabled(true);
}

void PeltoUvAnimation::Awake()
{
    renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) return;
    for (const Ref<Material>& material : renderer->materials()) {
        if (material) material->SetTextureScale("_MainTex"_id, {fTilingX, fTilingY});
    }
}

void PeltoUvAnimation::UpdateFrame()
{
    constexpr float tickInterval = 1 / 30.0f;
    tickPassed += Time::deltaTime;
    if (tickPassed < tickInterval || !renderer) return;
    // Takes all the time gathered, not just one interval, so slow frames lose no way: after 0.05
    // seconds a speed of 2 scrolls by 0.1.
    const float seconds = std::exchange(tickPassed, 0);
    // The tick is already used up here, so a negative duration is logged once a tick, not every
    // frame.
    if (fDurationTime < 0) return Log::Write(LogType::Message, "'fDurationTime' is wrong!");

    // With a duration the curve's value is added as it is on each tick. For 10 seconds and the
    // default curve, it is 0.5 at game time 5, so a speed of 0.2 adds 0.1 a tick.
    const float amount = fDurationTime > 0 ? scrollCurve.Evaluate(Time::time / fDurationTime) : seconds;
    offsetX += fScrollSpeedX * amount;
    offsetY += fScrollSpeedY * amount;
    const auto isContent = [](const Ref<Material>& material) { return material && material->isAsset; };
    if (std::ranges::any_of(renderer->sharedMaterials(), isContent)) renderer->materials();  // copies: others show it, too
    for (const Ref<Material>& material : renderer->sharedMaterials()) {                      // its model may have replaced them
        if (material) material->SetTextureOffset("_MainTex"_id, {fStartOffsetX + offsetX, fStartOffsetY + offsetY});
    }
}

void PeltoUvAnimation::Describe(TypeBuilder<PeltoUvAnimation>& t)
{
    t.Name("PeltoUvAnimation").Base<Component>();
    t.Saved("fTilingX", &PeltoUvAnimation::fTilingX);
    t.Saved("fTilingY", &PeltoUvAnimation::fTilingY);
    t.Saved("fStartOffsetX", &PeltoUvAnimation::fStartOffsetX);
    t.Saved("fStartOffsetY", &PeltoUvAnimation::fStartOffsetY);
    t.Saved("fScrollSpeedX", &PeltoUvAnimation::fScrollSpeedX);
    t.Saved("fScrollSpeedY", &PeltoUvAnimation::fScrollSpeedY);
    t.Saved("fDurationTime", &PeltoUvAnimation::fDurationTime);
    t.Saved("scrollCurve", &PeltoUvAnimation::scrollCurve);
    t.Property("isEnable", &PeltoUvAnimation::isEnable, &PeltoUvAnimation::SetIsEnable);
    // Scrolling starts over from the start offset, also when it had been switched off.
    t.Method<Access::None>("OnShelved", [](PeltoUvAnimation& animation) {
        animation.isEnable_ = true;
        animation.offsetX = animation.offsetY = 0;
    });
}

static const Registered<PeltoUvAnimation> registered;

}
