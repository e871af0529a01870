/*
 * Crossfades between two backdrop slots. A change loads the new backdrop into the slot that isn't
 * current and starts a fade, which raises that slot, lowers the other and clears it at the end.
 * Update holds both slots at the camera. Separately, PaintingSkyLayer parts enrol in a static list
 * while enabled and compare their own layer with the context's.
 */
#include "weather/effects/painting_sky.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "weather/weather_const.h"
#include "weather/weather_system.h"
#include "weather/weather_utils.h"

namespace Draxen::Weather
{

constexpr float FULL_ALPHA = 0.8f;
constexpr float BACKDROP_SCALE = 27;

void PaintingSky::UpdateFade(float t, float amount, Path path)
{
    if (inPrefabPreview) return;
    // Clearing also forgets resPath, so the same path later loads and fades in afresh.
    if (amount <= 0) return Clear();
    if (resPath != path) ChangePaintingSky(path);
    UpdatePaintingSkyFade(t);
}

void PaintingSky::ChangePaintingSky(Path path)
{
    resPath = path;
    // Flips between 0 and 1. If the last fade was cut off, this slot still holds the backdrop that
    // was fading out.
    resSlot = 1 - resSlot;
    skyRes[resSlot].Load(path.value_or(""));
    // A new instance comes with its template's layers, so the chosen one has to be set again.
    if (layer) skyRes[resSlot].SetLayer(*layer);
    // Must follow the load, which sets a new instance's alpha to 0: the fade starts from the
    // alphas it finds here.
    BeginFade();
}

void PaintingSky::BeginFade()
{
    for (PaintingSkyRes& slot : skyRes) slot.alphaFrom = slot.alpha;
    progress = 0;
    isFading = true;
}

void PaintingSky::ChangePaintingSkyImmediatly(Path path)
{
    ChangePaintingSky(path);
    // A t of 1 ends the fade in one step: the new slot gets full alpha and the old one is cleared.
    UpdatePaintingSkyFade(1);
}

void PaintingSky::UpdatePaintingSkyFade(float t)
{
    if (!isFading) return;
    // A t that went back means that a new fade has begun, so it starts from the present alphas.
    if (t < progress) BeginFade();
    progress = t;
    PaintingSkyRes &next = skyRes[resSlot], &last = skyRes[1 - resSlot];
    // From an alpha of 0.2, a t of 0.5 gives 0.5, halfway to 0.8.
    next.SetAlpha(Mathx::LerpUnclamped(next.alphaFrom, FULL_ALPHA, t));
    last.SetAlpha(Mathx::LerpUnclamped(last.alphaFrom, 0, t));
    isFading = t < 1;
    if (!isFading) last.Clear();
}

void PaintingSky::Update(float deltaTime) const
{
    for (const PaintingSkyRes& slot : skyRes) {
        if (slot.root) slot.root->transform().SetPosition(WeatherSystem::context().cameraPos);
    }
}

void PaintingSky::ChangeLayer(int newLayer)
{
    layer = newLayer;
    for (const PaintingSkyRes& slot : skyRes) slot.SetLayer(newLayer);
}

void PaintingSky::Clear()
{
    resPath.reset();
    for (PaintingSkyRes& slot : skyRes) slot.Clear();
}

void PaintingSky::PaintingSkyRes::Load(std::string_view path)
{
    // Keeps the instance and its alpha, so turning back in the middle of a fade brings the old
    // backdrop up from where it stood.
    if (path == prefabPath) return;
    Clear();
    if (path.empty()) return;
    root = WeatherUtils::InstantiateObject(WeatherUtils::TryLoadResources<GameObject>(path).Get());
    if (!root) return;
    // Set only once there is an instance, so a later load of the same path tries again after a
    // failure.
    prefabPath = path;
    root->transform().SetLocalScale(root->transform().localScale() * BACKDROP_SCALE);
    PrepareMaterials();
    SetAlpha(0);
}

void PaintingSky::PaintingSkyRes::Clear()
{
    for (Ref<Material>& material : std::exchange(materials, {})) WeatherUtils::DestroyRuntimeMaterial(material);
    WeatherUtils::DestroyObject(root);
    // The template goes last, after the instance made from it.
    if (!prefabPath.empty()) WeatherUtils::UnloadResources(prefabPath);
    prefabPath.clear();
}

void PaintingSky::PaintingSkyRes::PrepareMaterials()
{
    std::vector<Ref<Renderer>> renderers;
    root->Collect(renderers, true);
    for (const Ref<Renderer>& renderer : renderers) materials.push_back(WeatherUtils::GetRuntimeMaterial(renderer.Get()));
}

void PaintingSky::PaintingSkyRes::SetAlpha(float newAlpha)
{
    alpha = newAlpha;
    for (const Ref<Material>& material : materials) {
        if (material) material->SetFloat(Ids::PAINTING_SKY_ALPHA, alpha);
    }
}

void PaintingSky::PaintingSkyRes::SetLayer(int layer) const
{
    if (root) root->Visit(true, [layer](GameObject& object) { object.layer = layer; });
}

void PaintingSkyLayer::OnEnable()
{
    gameObject().Collect(renderers);
    Refresh();
    layers.push_back(this);
}

void PaintingSkyLayer::OnDisable()
{
    std::erase(layers, Ref(this));
    // Undoes the hiding, since a part that has left the list no longer hears of layer changes.
    Show(true);
}

void PaintingSkyLayer::Refresh() const
{
    Show(layer == WeatherContext::paintingSkyLayer);
}

void PaintingSkyLayer::RefreshAll()
{
    for (const Ref<PaintingSkyLayer>& part : layers) part->Refresh();
}

void PaintingSkyLayer::Show(bool on) const
{
    for (const Ref<Renderer>& renderer : renderers) {
        if (renderer) renderer->SetEnabled(on);
    }
}

void PaintingSkyLayer::Describe(TypeBuilder<PaintingSkyLayer>& t)
{
    t.Name("Draxen.Weather.PaintingSkyLayer").Base<Component>();
    t.Saved("layer", &PaintingSkyLayer::layer);
}

static const Registered<PaintingSkyLayer> registered;

}
