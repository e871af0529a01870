/*
 * Burns a model away or back by moving an amount between 0, whole, and 1, gone, and writing it to
 * the drawn materials. PlayDissolve and SetDissolveMode set the state, ShowDissolve turns on the
 * keyword and binds the textures, UpdateDissolve then rewrites just the vector that changes, and
 * ResetDissolve takes everything off again. The two textures are shared by all views and are
 * loaded when a burn is first shown.
 */
#include "character/render/shader_view.h"

#include "app/const/res_const.h"
#include "character/model/model_view.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "render/shared_assets.h"
#include "render/utility/render_with_outline.h"

namespace Draxen::Game
{

static constexpr std::string_view _BURNEFFECT_ON = "_BURNEFFECT_ON";
static constexpr float DISSOLVE_EDGE = 0.1f;  // the width of the burning band

static const PropertyId dissolveParamId = PropertyKey("_DissolveParam").id;
static const PropertyId dissolveTexId = PropertyKey("_BurnDissolveTex").id;
static const PropertyId burnLookUpId = PropertyKey("_BurnRamp").id;

static Ref<Texture> dissolveTex, burnLookUpTex;

void ShaderView::UnloadDissolveTextures()
{
    SharedAssets::Unload(std::exchange(burnLookUpTex, nullptr));
    SharedAssets::Unload(std::exchange(dissolveTex, nullptr));
}

Vector4 ShaderView::GetDissolveParam() const
{
    const float from = dissolve.amount, to = from + DISSOLVE_EDGE;
    const float slope = -1 / (to - from);
    // For an amount of 0.5 this is about (0.5, 0.6, -10, 5). The last number is chosen so that v *
    // slope + w is 0 at the near edge of the band and -1 at the far edge.
    return {from, to, slope, -from * slope};
}

/// Without a duration the amount jumps to its end, and an animation that is running goes on from there.
void ShaderView::PlayDissolve(float duration, bool revertPlay)
{
    // The sign of the duration is dropped. Two seconds give 0.5 a second, or -0.5 in reverse; zero
    // gives infinity, which selects the jump below.
    const float speed = 1 / std::abs(duration);
    if (std::isfinite(speed))
        dissolve = {.isPlaying = true, .amount = revertPlay ? 1.0f : 0.0f, .speed = revertPlay ? -speed : speed};
    else
        dissolve.amount = revertPlay ? 0 : 1;
    ShowDissolve();
}

void ShaderView::SetDissolveMode(bool isOn)
{
    if (!isOn) return ResetDissolve();
    dissolve.amount = 1;
    dissolve.isPlaying = false;
    ShowDissolve();
}

/// The blob below a burning model goes, and so does its outline.
void ShaderView::RefreshSurroundings()
{
    if (modelView) modelView->RefreshLowShadow();
    if (IsOutlineEnabled()) UpdateOutline();
    ForEachRenderer([&](Renderer& renderer, const RendererInfo& info) {
        if (renderer.gameObject().InParents<Utility::RenderWithOutline>()) ShowCurrentMaterials(renderer, info);
    });
}

void ShaderView::ShowDissolve()
{
    RefreshSurroundings();
    if (materialCache.empty()) return;
    SharedAssets::LoadOnce(dissolveTex, ResShaderConst::DISSOLVE_TEX_PATH);
    SharedAssets::LoadOnce(burnLookUpTex, ResShaderConst::BURN_LOOKUP_TEX_PATH);
    const Vector4 param = GetDissolveParam();
    const auto burn = [&](Material& material) {
        material.EnableKeyword(_BURNEFFECT_ON);
        material.SetTexture(dissolveTexId, dissolveTex.Get());
        material.SetTexture(burnLookUpId, burnLookUpTex.Get());
        material.SetVector(dissolveParamId, param);
    };
    ForEachDrawnMaterial(burn);
}

void ShaderView::ResetDissolve()
{
    // Cleared first, so that the shadow and the outline are refreshed for a model that no longer
    // burns.
    dissolve = {};
    RefreshSurroundings();
    const auto stop = [](Material& material) {
        material.DisableKeyword(_BURNEFFECT_ON);
        material.SetTexture(dissolveTexId, nullptr);
        material.SetTexture(burnLookUpId, nullptr);
    };
    ForEachDrawnMaterial(stop);
}

void ShaderView::UpdateDissolve(float deltaTime)
{
    dissolve.amount += dissolve.speed * deltaTime;
    const Vector4 param = GetDissolveParam();
    const auto burnOn = [&](Material& material) { material.SetVector(dissolveParamId, param); };
    ForEachDrawnMaterial(burnOn);
    // Burning back ends in a full reset, while burning away only stops the clock and leaves the
    // keyword and textures on, so the model stays gone. The amount is not clamped and may end
    // slightly above 1.
    if (dissolve.speed < 0 && dissolve.amount <= 0)
        ResetDissolve();
    else if (dissolve.speed >= 0 && dissolve.amount >= 1)
        dissolve.isPlaying = false;
}

}
