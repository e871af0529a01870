/*
 * Drives the dissolve effect of the renderers that an adapter collects when it is enabled. The
 * materials are shared, so they only get the keyword, and a static multiset records which adapters
 * still burn with them. The values go into each renderer's property block instead, at limited
 * intervals. The subclasses supply the amount, one from a field and the other from the time since
 * it was enabled.
 */
#include "effects/components/materials/dissolve_adapters.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"
#include "render/shader_values.h"

#include <algorithm>
#include <unordered_set>

namespace Draxen
{

static const PropertyKey DISSOLVE_PARAM_KEY("_DissolveParam"), BURN_PARAM_KEY("_BurnParam");
static const PropertyKey BURN_LOOKUP_KEY("_BurnRamp"), BURN_DISSOLVE_KEY("_BurnDissolveTex");
constexpr std::string_view BurnKeyword = "_BURNEFFECT_ON";

void DissolveAdapter::OnEnable()
{
    gameObject().Collect(rendererCache);
    EnableDissolve(true);
    RefreshEvery(-1);  // without their parameters the renderers would stand there whole
}

void DissolveAdapter::EnableDissolve(bool on)
{
    static auto& users = *new std::unordered_multiset<Ref<Material>>;  // adapters may end after the statics
    // Gives up this adapter's own entries first and empties the list, so switching on twice does
    // not count a material twice.
    std::vector<Ref<Material>> before = std::exchange(burning, {});
    // Erases by iterator, which removes a single entry; erasing by value would also drop those of
    // other adapters.
    for (const Ref<Material>& material : before) users.erase(users.find(material));
    for (const Ref<Renderer>& renderer : rendererCache) {
        if (!renderer) continue;
        // When switching off, the renderers' present materials join the old ones, so that
        // materials exchanged in the meantime lose the keyword too.
        std::ranges::copy(renderer->sharedMaterials(), std::back_inserter(on ? burning : before));
        if (!on) renderer->SetPropertyBlock(nullptr);
    }
    for (const Ref<Material>& material : burning) {
        users.insert(material);
        if (material) EnableDissolve(*material, true);
    }
    // Runs after the new entries are in, so a material that is still used keeps its keyword. If
    // two adapters share one, the first to stop leaves one entry and the keyword stays; the second
    // leaves none and it goes.
    for (const Ref<Material>& material : before) {
        if (material && !users.contains(material)) EnableDissolve(*material, false);
    }
}

void DissolveAdapter::EnableDissolve(Material& material, bool on)
{
    SwitchKeyword(material, BurnKeyword, on);
    // Each renderer's block supplies both textures, so the shared material keeps none, whether it
    // is switched on or off.
    material.SetTexture(BURN_LOOKUP_KEY, nullptr);
    material.SetTexture(BURN_DISSOLVE_KEY, nullptr);
}

void DissolveAdapter::refreshDissolveParam() const
{
    const Vector4 param = GetDissolveParam();
    for (const Ref<Renderer>& renderer : rendererCache) {
        if (!renderer) continue;
        PropertyValues& block = renderer->EditBlock();
        block.SetVector(DISSOLVE_PARAM_KEY, param);
        block.SetVector(BURN_PARAM_KEY, {dissolveEdgeStrength, 0, 0, 0});
        block.SetTexture(BURN_DISSOLVE_KEY, dissolveTex ? dissolveTex.Get() : Texture2D::white().Get());
        block.SetTexture(BURN_LOOKUP_KEY, burnLookUpTex ? burnLookUpTex.Get() : Texture2D::black().Get());
    }
}

void DissolveAdapter::RefreshEvery(float seconds)
{
    // A refresh at 10 s with 0.06 allows the next one after 10.06 s. The -1 from OnEnable sets the
    // time one second back, so the following refresh is not held up.
    if (seconds >= 0 && Time::time <= nextUpdateTime) return;
    refreshDissolveParam();
    nextUpdateTime = Time::time + seconds;
}

// The edge must not be zero. Amount 0.5 and edge 0.1 give (0.5, 0.6, -10, 5). The last two are the
// slope and offset of a line that is 0 at the amount and -1 at the amount plus the edge.
Vector4 DissolveAdapter::ParamOf(float amount, float edge)
{
    return {amount, amount + edge, -1 / edge, amount / edge};
}

// ---- By a given amount

void CharacterDissolveAdapter::SetRefreshRate(RefreshRate rate)
{
    // In the order of RefreshRate, which indexes it; -1 stands for every frame. A rate outside the
    // table is stored but leaves the interval unchanged.
    static constexpr float intervals[] = {0.06f, 0.033f, 0.016f, -1};
    refreshRate_ = rate;
    if (const auto row = static_cast<size_t>(rate); row < std::size(intervals)) updateTime = intervals[row];
}

Vector4 CharacterDissolveAdapter::GetDissolveParam() const
{
    // Raises zero and negative edges alike, since ParamOf divides by the edge.
    return ParamOf(dissolveAmount, std::max(dissolveEdge, 0.001f));
}

void CharacterDissolveAdapter::OnEnable()
{
    // Must precede the base call, which already writes the amount to the renderers.
    if (NeedRecover) dissolveAmount = InitDissolveAmount;
    DissolveAdapter::OnEnable();
}

// ---- By time

Vector4 CharacterFormDisDissolveAdapter::GetDissolveParam() const
{
    // From 0.2 to 1 in 2 s, the amount is 0.6 after 1 s and 1.4 after 3 s, as progress has no
    // upper limit. With a time of 0 the final amount holds at once.
    const float progress = dissolveTime != 0 ? std::max(Time::time - startTime, 0.0) / dissolveTime : 1;
    return ParamOf(Mathx::LerpUnclamped(dissolveStartAmount, dissolveAmount, progress),
                   dissolveEdge != 0 ? dissolveEdge : 0.0001f);
}

void CharacterFormDisDissolveAdapter::OnEnable()
{
    // Set before the base call, whose first refresh already reads it.
    startTime = Time::time;
    DissolveAdapter::OnEnable();
}

// The base is given as Component, so the fields of DissolveAdapter are listed here and again in
// the other adapter. A new saved field there belongs in both.
void CharacterDissolveAdapter::Describe(TypeBuilder<CharacterDissolveAdapter>& t)
{
    using T = CharacterDissolveAdapter;
    t.Name("CharacterDissolveAdapter").Base<Component>();
    t.Saved("dissolveAmount", &T::dissolveAmount);
    t.Saved("dissolveEdge", &T::dissolveEdge);
    t.Saved("dissolveEdgeStrength", &T::dissolveEdgeStrength);
    t.Saved("NeedRecover", &T::NeedRecover);
    t.Saved("InitDissolveAmount", &T::InitDissolveAmount);
    t.Saved("dissolveTex", &T::dissolveTex);
    t.Saved("burnLookUpTex", &T::burnLookUpTex);
    // Goes through the setter, so that the interval follows the rate.
    t.SavedProperty("_refreshRate", &T::refreshRate, &T::SetRefreshRate);
}

void CharacterFormDisDissolveAdapter::Describe(TypeBuilder<CharacterFormDisDissolveAdapter>& t)
{
    t.Name("CharacterFormDisDissolveAdapter").Base<Component>();
    t.Saved("dissolveTime", &CharacterFormDisDissolveAdapter::dissolveTime);
    t.Saved("dissolveStartAmount", &CharacterFormDisDissolveAdapter::dissolveStartAmount);
    t.Saved("dissolveAmount", &CharacterFormDisDissolveAdapter::dissolveAmount);
    t.Saved("dissolveEdge", &CharacterFormDisDissolveAdapter::dissolveEdge);
    t.Saved("dissolveEdgeStrength", &CharacterFormDisDissolveAdapter::dissolveEdgeStrength);
    t.Saved("dissolveTex", &CharacterFormDisDissolveAdapter::dissolveTex);
    t.Saved("burnLookUpTex", &CharacterFormDisDissolveAdapter::burnLookUpTex);
}

static const Registered<CharacterDissolveAdapter, CharacterFormDisDissolveAdapter> registered;

}
