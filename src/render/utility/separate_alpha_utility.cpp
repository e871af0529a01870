/*
 * Switches the blend state of materials so that colour and alpha can be drawn apart, and switches
 * it back. Each Change function takes a snapshot before it writes and returns it; applying that
 * snapshot to the same material undoes the switch. Where nothing could be changed, the snapshot is
 * marked so that applying it does nothing, and callers need no failure branch. SetSeparateAlphaMat
 * works differently: it leaves the material alone and picks or makes another one for the coverage.
 * The shared coverage material and the error records last until Clear.
 */
#include "render/utility/separate_alpha_utility.h"

#include "app/app_facade.h"
#include "app/const/shader_config_data.h"
#include "core/game_log.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "render/utility/texture_baking.h"

#include <algorithm>
#include <array>

namespace Draxen::GraphicUtility
{

using Const::ShaderConfigData;
using DZ::Utils::GameLog;
using MaterialBlendInfo = SeparateAlphaUtility::MaterialBlendInfo;

namespace
{

constexpr int AlphaTestQueue = 2450;
constexpr int OpAdd = 0;
constexpr int FactorZero = 0, FactorOne = 1, FactorSrcAlpha = 5, FactorOneMinusSrcAlpha = 10;

// Snapshots walk All and savedValues with one index, so a key added or moved here needs the same
// change there.
struct BlendKeys {
    PropertyKey op, opAlpha, src, dst, srcAlpha, dstAlpha;

    std::array<PropertyKey, 6> All() const { return {op, opAlpha, src, dst, srcAlpha, dstAlpha}; }
};
const BlendKeys plainKeys{"_BlendOp", "_BlendOpAlpha", "_SrcBlend", "_DstBlend", "_SrcBlendAlpha", "_DstBlendAlpha"};
const BlendKeys tmpKeys{"_BlendOp_tmp",  "_BlendOpAlpha_tmp",  "_SrcBlend_tmp",
                        "_DstBlend_tmp", "_SrcBlendAlpha_tmp", "_DstBlendAlpha_tmp"};

// In the order of `BlendKeys::All`.
constexpr std::array savedValues{&MaterialBlendInfo::blendOpColor,  &MaterialBlendInfo::blendOpAlpha,
                                 &MaterialBlendInfo::blendSrcColor, &MaterialBlendInfo::blendDstColor,
                                 &MaterialBlendInfo::blendSrcAlpha, &MaterialBlendInfo::blendDstAlpha};

const BlendKeys& Keys(bool useTmp)
{
    return useTmp ? tmpKeys : plainKeys;
}

std::string ShaderName(const Material& mat)
{
    return mat.shader() ? mat.shader()->name : std::string();
}

// The first flag makes the constructor skip reading and ApplyToMaterial skip writing.
MaterialBlendInfo Unchanged(const Material& mat)
{
    return {mat, true, false, false};
}

MaterialBlendInfo ReportMissingBlend(std::string_view prefix, const Material& mat, const Renderer* renderer)
{
    const auto appearance = AppFacade::instance().InvokeLua<std::string>("clientUtils.getcurrentAppearanceId");
    GameLog::Error("{0}{1} renderer: {2} curAppearance: {3}", prefix, ShaderName(mat),
                   renderer ? renderer->name() : std::string(), appearance);
    return Unchanged(mat);
}

// Changes the colour factors only, and only under the plain names. The snapshot is taken in safe
// mode because just the source factor has been tested for.
MaterialBlendInfo ChangeFactors(Material& mat, int source, int destination)
{
    if (!mat.HasProperty(plainKeys.src)) {
        GameLog::Error("Shader Dont Have Blend Prop:{0}", ShaderName(mat));
        return Unchanged(mat);
    }
    const MaterialBlendInfo saved(mat, false, true, false);
    mat.SetInt(plainKeys.src, source);
    mat.SetInt(plainKeys.dst, destination);
    return saved;
}

// Leaves the target as plain coverage when there is no texture or no cutoff; a cutoff of -1 counts
// as none. The burn values are copied only if the source has that effect switched on.
void CopyAlphaTest(const Material& from, Material& to)
{
    const Ref<Texture> texture = from.GetTexture(from.HasProperty("_MainTex") ? "_MainTex" : "_Maintex");
    if (!texture || !from.HasProperty("_Cutout") || from.GetFloat("_Cutout") == -1) return;
    to.SetRenderQueue(AlphaTestQueue);
    to.SetMainTexture(texture.Get());
    to.SetFloat("_Cutout", from.GetFloat("_Cutout"));
    to.EnableKeyword("_ALPHATEST_ON");

    if (!from.IsKeywordEnabled("_BURNEFFECT_ON")) return;
    to.SetColor("_DissolveColor", from.GetColor("_DissolveColor"));
    to.SetVector("_BurnParam", from.GetVector("_BurnParam"));
    to.SetTexture("_BurnDissolveTex", from.GetTexture("_BurnDissolveTex").Get());
    to.SetTexture("_BurnRamp", from.GetTexture("_BurnRamp").Get());
    to.SetFloat("_DissUV1Toggle", from.GetFloat("_DissUV1Toggle"));
    to.EnableKeyword("_BURNEFFECT_ON");
}

}

MaterialBlendInfo::MaterialBlendInfo(const Material& mat, bool sameRGBABlend, bool safeMode, bool useTmpPropName)
    : useTmpPropName(useTmpPropName), sameRGBABlend(sameRGBABlend)
{
    if (sameRGBABlend) return;
    const auto keys = Keys(useTmpPropName).All();
    for (size_t i = 0; i < keys.size(); ++i) {
        // Outside safe mode the properties are read untested, so the caller must have checked for
        // them. In safe mode an absent one is stored as Missing, which ApplyToMaterial passes
        // over.
        this->*savedValues[i] = safeMode && !mat.HasProperty(keys[i]) ? Missing : mat.GetInt(keys[i]);
    }
}

void MaterialBlendInfo::ApplyToMaterial(Material& mat) const
{
    if (sameRGBABlend) return;
    const auto keys = Keys(useTmpPropName).All();
    for (size_t i = 0; i < keys.size(); ++i) {
        if (const int value = this->*savedValues[i]; value != Missing) mat.SetInt(keys[i], value);
    }
}

bool MaterialBlendInfo::CheckMaterialHasSameRGBABlend(const Material& mat)
{
    return mat.shader() && ShaderConfigData::IsSameRGBABlendShader(*mat.shader());
}

bool MaterialBlendInfo::CheckMaterialHasBlendProps(const Material& mat)
{
    return std::ranges::all_of(plainKeys.All(), [&](PropertyKey key) { return mat.HasProperty(key); });
}

// Looks at one property and takes it as the sign for the whole "_tmp" set.
bool MaterialBlendInfo::CheckMaterialHasTmpBlendProps(const Material& mat)
{
    return mat.HasProperty(tmpKeys.op);
}

Ref<Material> SeparateAlphaUtility::geometryReplaceMaterial()
{
    const Ref<Material> material = MakeOnce(geometryReplaceMaterial_, ShaderConfigData::instance()->separateAlphaShader);
    // Set at each call, so a colour given to the shared material elsewhere does not last.
    if (material) material->SetMainColor({1, 0, 0, 1});  // red is the coverage
    return material;
}

// The caller must compare the result with `mat` to know whether it owns it. A plain opaque
// material in queue 2000 gets a new coverage material, while one in queue 3000 comes back itself
// unless its shader is CharacterPBR.
void SeparateAlphaUtility::SetSeparateAlphaMat(Material* mat, Ref<Material>& separateAlphaMat)
{
    // The answer for all the early returns below, also when there is no coverage material.
    separateAlphaMat = mat;
    if (!mat) return;
    const int queue = mat->renderQueue();
    const bool blends =
        queue >= AlphaTestQueue || (mat->shader() && ShaderConfigData::IsBlendEnabledOpaqueShader(*mat->shader()));
    const std::string shaderName = ShaderName(*mat);
    // The slash keeps out shaders whose names merely end in the same letters.
    if (blends && shaderName != "CharacterPBR" && !shaderName.ends_with("/CharacterPBR")) return;

    const Ref<Material> coverage = geometryReplaceMaterial();
    if (!coverage) return;
    // A copy, since the cutoff and textures set next belong to this one material and must not
    // reach the shared one.
    separateAlphaMat = New<Material>(*coverage);
    // Queue 2450 already counts as blending above, so only CharacterPBR materials get this far
    // with it.
    if (queue == AlphaTestQueue && mat->IsKeywordEnabled("_ALPHATEST_ON")) CopyAlphaTest(*mat, *separateAlphaMat);
}

// Makes the colour blend the way the alpha does. With colour factors 5 and 10 and alpha factors 1
// and 10, the colour factors become 1 and 10; the alpha settings stay.
MaterialBlendInfo SeparateAlphaUtility::ChangeToSeparateAlphaMode(Material& mat)
{
    if (MaterialBlendInfo::CheckMaterialHasSameRGBABlend(mat)) return Unchanged(mat);
    if (!MaterialBlendInfo::CheckMaterialHasBlendProps(mat)) {
        // Keeps the first entry for a material name; later failures under that name change
        // nothing.
        materialErrorRecord.try_emplace(mat.name, ShaderName(mat));
        return Unchanged(mat);
    }
    const MaterialBlendInfo saved(mat, false, false, false);
    mat.SetInt(plainKeys.op, saved.blendOpAlpha);
    mat.SetInt(plainKeys.src, saved.blendSrcAlpha);
    mat.SetInt(plainKeys.dst, saved.blendDstAlpha);
    return saved;
}

// Only the colour's source factor becomes zero, so the material's own colour is no longer added
// while its effect on the background remains. The snapshot remembers which set of names was used.
MaterialBlendInfo SeparateAlphaUtility::ChangeToSeparateAlphaMode2(Material& mat, const Renderer* renderer)
{
    const bool useTmp = mat.HasProperty(tmpKeys.src);
    if (!useTmp && !mat.HasProperty(plainKeys.src)) return ReportMissingBlend("Shader Dont Have Blend Prop:", mat, renderer);
    const MaterialBlendInfo saved(mat, false, true, useTmp);
    mat.SetInt(Keys(useTmp).src, FactorZero);
    return saved;
}

MaterialBlendInfo SeparateAlphaUtility::ChangeAlphaBlendToOffScreenMode(Material& mat, const Renderer* renderer)
{
    const bool useTmp = MaterialBlendInfo::CheckMaterialHasTmpBlendProps(mat);
    if (!useTmp && !MaterialBlendInfo::CheckMaterialHasBlendProps(mat)) {
        return ReportMissingBlend("Shader Dont Have Blend Prop for RGBA mode:", mat, renderer);
    }
    const MaterialBlendInfo saved(mat, false, true, useTmp);

    // The colour stays; the alpha is multiplied by what the material lets through of the background.
    const BlendKeys& keys = Keys(useTmp);
    mat.SetInt(keys.op, OpAdd);
    mat.SetInt(keys.src, FactorZero);
    mat.SetInt(keys.dst, FactorOne);
    mat.SetInt(keys.opAlpha, OpAdd);
    mat.SetInt(keys.srcAlpha, FactorZero);
    // Taken from the snapshot, as the property itself was overwritten above. With factor 10, a
    // background alpha of 1 and a source alpha of 0.25 leave 0.75.
    mat.SetInt(keys.dstAlpha, saved.blendDstColor);
    // This value is global to all materials, and ApplyToMaterial does not put it back.
    if (mat.shader()->NameEquals("Effect/ParticleAddHDR"))
        ShaderGlobals::SetInt("_DstBlendAlphaParticleAddHDR", saved.blendDstColor);
    return saved;
}

MaterialBlendInfo SeparateAlphaUtility::ChangeToOneSrcAlpha(Material& mat)
{
    return ChangeFactors(mat, FactorOne, FactorSrcAlpha);
}

// Here alpha is the opacity: with additive blending, colour 0.8 and alpha 0.25 over 0.4 give 0.2 +
// 0.3 = 0.5.
MaterialBlendInfo SeparateAlphaUtility::ChangeToDefault(Material& mat)
{
    return ChangeFactors(mat, FactorSrcAlpha, FactorOneMinusSrcAlpha);
}

// The reference is emptied as well, so the next request makes a new material. Copies handed out by
// SetSeparateAlphaMat stay with their owners.
void SeparateAlphaUtility::Clear()
{
    DestroyLater(std::exchange(geometryReplaceMaterial_, nullptr).Get());
    materialErrorRecord.clear();
}

}
