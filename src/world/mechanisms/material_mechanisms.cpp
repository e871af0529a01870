/*
 * Turns a numeric state and an optional Lua table into shader values, light colours and shown
 * objects. Where a material is needed, Init finds or copies it first; DoEvent then applies each
 * state to it. Most changes are complete when DoEvent returns, but a dissolve goes on in Update,
 * which works from the start time and duration that DoEvent stored. Missing targets, materials and
 * lights are tested for before use.
 */
#include "world/mechanisms/material_mechanisms.h"

#include "app/app_facade.h"
#include "character/lighting/light_manager.h"
#include "host/object/describe.h"
#include "host/render/light.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/time.h"
#include "render/property_id.h"
#include "world/mechanisms/mechanism_helpers.h"

namespace Draxen::Game
{

// The result is null when the object has no renderer, so callers test it before use.
static Ref<Material> OwnMaterialOf(const GameObject& object)
{
    const Ref<Renderer> renderer = object.GetComponent<Renderer>();
    return renderer ? renderer->material() : nullptr;
}

// Gives the target's renderers copies of their materials, so that a dissolve leaves other users of
// the same sources unchanged. Apply writes to these copies alone.
void DungeonDissolveMechanism::Init()
{
    if (!target) return;
    std::vector<Ref<Renderer>> renderers;
    target->gameObject().Collect(renderers);
    for (const Ref<Renderer>& renderer : renderers) {
        std::vector<Ref<Material>> materials = renderer->sharedMaterials();
        for (Ref<Material>& material : materials) {
            if (!material) continue;
            // Renderers with the same source share one copy: the first to use it creates the copy,
            // the next finds it here. Apply then has to set each copy only once.
            Ref<Material>& copy = materialCache[material];
            if (!copy) copy = New<Material>(*material);
            material = copy;
        }
        renderer->SetSharedMaterials(materials);
    }
}

void DungeonDissolveMechanism::Clear()
{
    // Init made the copies, so they are destroyed here; the sources stay untouched.
    for (const auto& [source, copy] : materialCache) DestroyLater(copy.Get());
    materialCache.clear();
}

void DungeonDissolveMechanism::DoEvent(int state, LuaTable* param, bool)
{
    if (!target) return WarnOfMissingTarget();
    duration = EventParams(param).Float("duration", 1);
    // State 2 starts at the solid value and leaves the rest to Update. Any other state stops a
    // running dissolve and jumps to an end: value 1 below state 2, value 0 above it.
    playingDissolve = state == 2;
    startTime = Time::fixedUnscaledTime;
    Apply(state > 2 ? DISSOLVE_END_VALUE : DISSOLVE_START_VALUE);
}

void DungeonDissolveMechanism::Update()
{
    if (!playingDissolve) return;
    // A duration of zero or less counts as finished at once, which also avoids the division. With
    // a duration of 2, half a second gives progress 0.25 and so the value 0.75.
    const float progress = duration > 0 ? (Time::fixedUnscaledTime - startTime) / duration : 1;
    playingDissolve = progress < 1;
    Apply(Mathx::Lerp(DISSOLVE_START_VALUE, DISSOLVE_END_VALUE, progress));
}

void DungeonDissolveMechanism::SetInverse(bool newInverse)
{
    inverse = newInverse;
    // Writes the present value again in the new direction: 0.75 reaches the shader as 0.25 once
    // inverse is set. Before the first state there is nothing to write.
    if (curDissolveValue) Apply(*curDissolveValue);
}

void DungeonDissolveMechanism::Apply(float value)
{
    curDissolveValue = value;
    for (const auto& [source, copy] : materialCache) {
        if (copy) copy->SetFloat("_Effect_Range"_id, inverse ? 1 - value : value);
    }
}

void DungeonBreathingLampMechanism::Init()
{
    lampMaterial = OwnMaterialOf(gameObject());
    if (lampMaterial) emission = lampMaterial->GetVector("_EmissionParam"_id);
}

void DungeonBreathingLampMechanism::DoEvent(int state, LuaTable* param, bool)
{
    const EventParams params(param);
    const std::array values{params.Float("brightness", 1), params.Float("frequency", 1), params.Float("threshold", 1)};
    // A repeated state is skipped, but outside state 0 only if its three values are unchanged too.
    // As curState begins at 0, a first state 0 leaves the material's own emission in place.
    if (state == curState && (state == 0 || values == curValues)) return;
    curState = state;
    curValues = values;

    // State 0 resets x alone and keeps the last y and z; state 1 replaces all three and keeps w.
    // Other states are remembered but don't change the material.
    if (state == 0)
        emission.x = defaultBrightness;
    else if (state == 1)
        emission = {values[0], values[1], values[2], emission.w};
    else
        return;
    if (lampMaterial) lampMaterial->SetVector("_EmissionParam"_id, emission);
}

Ref<Light> DungeonLxLightMechanism::mainLight()
{
    // Looked up on first need and tried again on later calls while no light has been found.
    if (!mainLight_ && AppFacade::lightManager) mainLight_ = AppFacade::lightManager->target;
    return mainLight_;
}

void DungeonLxLightMechanism::DoEvent(int state, LuaTable*, bool)
{
    const size_t pairs = std::max(effList.size(), pointList.size()) / 2;
    if (pairs == 0) return;
    // With 8 objects there are 4 pairs: state 3 lights 2 of them, so the first 4 objects show and
    // the colour is half-way. State 1 gives 0 pairs and the minimum colour. The 64-bit type keeps
    // the subtraction and the doubling from overflowing.
    const int64_t litPairs = int64_t{state} - 1;
    const Color color = Color::Lerp(minLightColor, maxLightColor, static_cast<float>(litPairs) / static_cast<float>(pairs));
    if (const Ref<Light> light = mainLight()) light->color = color;
    ShowFirst(effList, litPairs * 2);
    ShowFirst(pointList, litPairs * 2);
}

void MaterialChangeMechanism::Init()
{
    material = OwnMaterialOf(gameObject());
}

void MaterialChangeMechanism::DoEvent(int, LuaTable* param, bool)
{
    const EventParams params(param);
    const auto property = params.Get<std::string>("propName");
    if (!material || property.empty()) return;
    // Starting from the current vector keeps the parts that aren't given: with only propY = 3, (1,
    // 2, 0, 1) becomes (1, 3, 0, 1).
    Vector4 value = material->GetVector(property);
    for (int part = 0; const char* key : {"propX", "propY", "propZ", "propW"}) {
        if (const float given = params.Float(key, defalutPropValue); given != defalutPropValue) value[part] = given;
        ++part;
    }
    material->SetVector(property, value);
}

void DungeonDissolveMechanism::Describe(TypeBuilder<DungeonDissolveMechanism>& t)
{
    t.Name("Draxen.Game.DungeonDissolveMechanism").Base<DungeonMechanism>();
    t.Saved("target", &DungeonDissolveMechanism::target);
}

void DungeonBreathingLampMechanism::Describe(TypeBuilder<DungeonBreathingLampMechanism>& t)
{
    t.Name("Draxen.Game.DungeonBreathingLampMechanism").Base<DungeonMechanism>();
    t.Saved("defaultBrightness", &DungeonBreathingLampMechanism::defaultBrightness);
}

void DungeonLxLightMechanism::Describe(TypeBuilder<DungeonLxLightMechanism>& t)
{
    t.Name("Draxen.Game.DungeonLxLightMechanism").Base<DungeonMechanism>();
    t.Saved("minLightColor", &DungeonLxLightMechanism::minLightColor);
    t.Saved("maxLightColor", &DungeonLxLightMechanism::maxLightColor);
    t.Saved("effList", &DungeonLxLightMechanism::effList);
    t.Saved("pointList", &DungeonLxLightMechanism::pointList);
}

void MaterialChangeMechanism::Describe(TypeBuilder<MaterialChangeMechanism>& t)
{
    t.Name("Draxen.Game.MaterialChangeMechanism").Base<DungeonMechanism>();
    t.Saved("defalutPropValue", &MaterialChangeMechanism::defalutPropValue);
}

static const Registered<DungeonDissolveMechanism, DungeonBreathingLampMechanism, DungeonLxLightMechanism, MaterialChangeMechanism>
    registered;

}
