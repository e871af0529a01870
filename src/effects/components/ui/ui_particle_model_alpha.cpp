/*
 * Passes one opacity to the renderers collected in Awake, through their property blocks, whenever
 * it changes; renderers added later are not reached.
 */
#include "effects/components/ui/ui_particle_model_alpha.h"

#include "host/object/describe.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/property_id.h"

namespace Draxen
{

void UIParticleModelAlpha::Awake()
{
    gameObject().Collect(renderers, true);
    std::erase_if(renderers, [this](const Ref<Renderer>& renderer) { return &renderer->gameObject() == &gameObject(); });
}

void UIParticleModelAlpha::Update()
{
    // Compares before clamping, and the start at -1 makes the first frame apply an opacity from 0
    // to 1.
    if (std::exchange(lastOpacityValue, opacity) != opacity) Apply(Mathx::Clamp01(opacity));
}

void UIParticleModelAlpha::Apply(float alpha) const
{
    for (const Ref<Renderer>& renderer : renderers) {
        if (renderer) renderer->EditBlock().SetFloat("_DesignAlpha"_id, alpha);
    }
}

void UIParticleModelAlpha::Describe(TypeBuilder<UIParticleModelAlpha>& t)
{
    t.Name("UIParticleModelAlpha").Base<Component>();
    t.Saved("opacity", &UIParticleModelAlpha::opacity);
    // Back to -1, so the next Update writes the opacity again even if it hasn't changed.
    t.Method<Access::None>("OnShelved", [](UIParticleModelAlpha& alpha) { alpha.lastOpacityValue = -1; });
}

static const Registered<UIParticleModelAlpha> registered;

}
