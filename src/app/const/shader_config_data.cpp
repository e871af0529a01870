/*
 * Tells which family a shader belongs to by comparing its name with names and lists kept in one
 * shared asset. The constructor supplies default lists, `Describe` ties the fields to their saved
 * names, and `instance` loads the asset on first use and keeps it. The tests then compare in one
 * of three ways: the whole name, the end of the name, or a word anywhere in it. Which one a test
 * uses decides whether platform variants count, so check that before adding a name to a list.
 */
#include "app/const/shader_config_data.h"

#include "app/app_facade.h"
#include "host/object/describe.h"
#include "host/render/materials/shader.h"
#include "resources/resources_manager.h"

namespace Draxen::Const
{

// Sets the defaults of a new object; lists that the asset has saved take their place on loading.
ShaderConfigData::ShaderConfigData()
{
    // Whole names, with the "Mobile/" and "Low/" variants written out, because the crossfade and
    // blend tests compare exactly. A variant that is not listed does not count: "Mobile/Velmara
    // Shaders/Tree/StaticLeaf" fails although the plain StaticLeaf passes.
    const std::vector<std::string> sceneShaders = {
        "Velmara Shaders/SceneProp/ScenePBR",     "Mobile/Velmara Shaders/SceneProp/ScenePBR",
        "Low/Velmara Shaders/SceneProp/ScenePBR", "Velmara Shaders/Tree/WaveGrass",
        "Mobile/Velmara Shaders/Tree/WaveGrass",  "Velmara Shaders/Tree/TreeLeaf",
        "Mobile/Velmara Shaders/Tree/TreeLeaf",   "Velmara Shaders/Tree/StaticLeaf",
        "Velmara Shaders/Tree/TreeBillboard",     "Velmara Shaders/Tree/TreeLOD2"};
    crossfadeShaders = sceneShaders;
    blendEnabledOpaqueShaders = sceneShaders;
    // Goes into this list only: `crossfadeShaders` is a separate copy and keeps its ten names.
    blendEnabledOpaqueShaders.push_back("Effect/Special/MirrorWorldMask");
    // Words, not whole names: "ScenePBR" also covers "Low/Velmara Shaders/SceneProp/ScenePBR" and
    // "Velmara Shaders/SceneProp/ScenePBRBlend".
    lodShaders = {"ScenePBR", "StaticLeaf"};
    disableTransparentDepthShaders = {"Hair", "FurShader", "Eyewetness"};
    dyeEffectShaders = {"Effect/BlendDistortionWithShadow",
                        "Effect/Universal Effect",
                        "Effect/Vfx_Modulate",
                        "Effect/ParticleComBlendCutoff",
                        "Effect/ParticleBlendFresnelWithOutline",
                        "Effect/ParticleAddHDR",
                        "Effect/ParticleBlendDistortion"};
    sameRGBABlendShaders = {"Velmara Shaders/Character/CharacterPhantom"};
    // Compared exactly, so each LOD shader needs its own entry; the first name alone would not
    // cover "FurShaderLOD1".
    otherEnableChangeColor = {"Velmara Shaders/Character/FurShader", "Velmara Shaders/Character/FurShaderLOD1",
                              "Velmara Shaders/Character/FurShaderLOD2"};
    topViewOcclutionShaders = {"Velmara Shaders/SceneProp/ScenePBRBlend"};
    needOITShaders = {"Velmara Shaders/Character/CharacterPBRTransparent"};
    // Parallel to `needOITShaders`: entry i here replaces entry i there, so names have to be added
    // to both lists at the same position.
    ppllOITShaders = {"Velmara Shaders/Character/CharacterPBRTransparentPPLL"};
}

// Loads the asset once and shares it from then on. Until `AppFacade::resManager` exists the result
// is null, and as long as `_instance` stays empty the next call tries again, so an early call does
// no lasting harm but its result must be checked.
Ref<ShaderConfigData> ShaderConfigData::instance()
{
    if (!_instance && AppFacade::resManager) {
        _instance = AppFacade::resManager->LoadAsset<ShaderConfigData>("Shader/Assets/ShaderConfigData.asset", -1);
    }
    return _instance;
}

// With `includeMobile` only the end of the name has to match, which lets platform prefixes
// through: "Mobile/Velmara Shaders/Tree/TreeLeaf" ends with "Velmara Shaders/Tree/TreeLeaf".
// Without it the whole name must be equal. A suffix such as "LOD1" fails both ways.
bool ShaderConfigData::IsShader(const Shader& shader, std::string_view shaderName, bool includeMobile)
{
    return includeMobile ? shader.NameEndsWith(shaderName) : shader.NameEquals(shaderName);
}

// Stops at the first match; an empty list gives false.
bool ShaderConfigData::IsInShaderList(const Shader& shader, const std::vector<std::string>& shaderList, bool includeMobile)
{
    return std::any_of(shaderList.begin(), shaderList.end(),
                       [&](const auto& name) { return IsShader(shader, name, includeMobile); });
}

// The loosest comparison: a word may stand anywhere, so variants match whether they add a prefix
// or a suffix. Short words therefore catch a lot.
static bool ContainsOneOf(const Shader& shader, const std::vector<std::string>& words)
{
    return std::any_of(words.begin(), words.end(), [&](const auto& word) { return shader.NameContains(word); });
}

// `Valid()` has to come first because `_instance` is then read directly. When it fails, the answer
// is false, which means "not known to be hair" rather than "not hair".
bool ShaderConfigData::IsHair(const Shader& shader)
{
    return Valid() && IsShader(shader, _instance->hairShader, true);
}

// Compares another field than `IsHair`. Code that means hair of any kind has to ask this and the
// two ultra tests as well.
bool ShaderConfigData::IsHairSimple(const Shader& shader)
{
    return Valid() && IsShader(shader, _instance->hairSimpleShader, true);
}

bool ShaderConfigData::IsHairUltraOpaque(const Shader& shader)
{
    return Valid() && IsShader(shader, _instance->hairUltraOpaqueShader, true);
}

bool ShaderConfigData::IsHairUltraTransparent(const Shader& shader)
{
    return Valid() && IsShader(shader, _instance->hairUltraTransparentShader, true);
}

// Needs the asset: the result of `instance()` is used without a null check, unlike in the hair
// tests. The same holds for the tests below that read a field through `instance()`.
bool ShaderConfigData::IsCharacterPBR(const Shader& shader, bool includeHQ)
{
    // The second name is tried only if the first fails and `includeHQ` is set. `hqCharacterShader`
    // is not among the fields in `Describe`, so the asset cannot change it.
    return IsShader(shader, instance()->characterShader, true) || (includeHQ && IsShader(shader, hqCharacterShader, true));
}

// Does not go through `instance()`, so asking this does not load the asset.
bool ShaderConfigData::IsCharacterPBRTransparent(const Shader& shader)
{
    return IsShader(shader, characterTransparentShader, true);
}

bool ShaderConfigData::IsSkinCharacterPBR(const Shader& shader)
{
    return IsShader(shader, skinCharacterPBRShader, true);
}

bool ShaderConfigData::IsCharacterTwoPassBlendShader(const Shader& shader)
{
    return IsShader(shader, characterTwoPassBlendShader, true);
}

bool ShaderConfigData::IsCharacterSkin(const Shader& shader)
{
    return IsShader(shader, instance()->characterSkinShader, true);
}

bool ShaderConfigData::IsEyelash(const Shader& shader)
{
    return IsShader(shader, instance()->eyelashShader, true);
}

bool ShaderConfigData::IsBeard(const Shader& shader)
{
    return IsShader(shader, instance()->beardShader, true);
}

// Uses a fixed word instead of the asset's fur fields, so it needs no asset and covers
// "FurShader", "FurShaderLOD1" and "FurShaderLOD2" alike.
bool ShaderConfigData::IsFur(const Shader& shader)
{
    return shader.NameContains("FurShader");
}

bool ShaderConfigData::IsScenePBR(const Shader& shader)
{
    return IsShader(shader, instance()->sceneShader, true);
}

// Exact comparison: a mobile shader counts only if its full name is in the list.
bool ShaderConfigData::IsSupportCrossfadeShader(const Shader& shader)
{
    return IsInShaderList(shader, instance()->crossfadeShaders, false);
}

bool ShaderConfigData::IsSupportLodShader(const Shader& shader)
{
    return ContainsOneOf(shader, instance()->lodShaders);
}

bool ShaderConfigData::IsDisableTransparentDepth(const Shader& shader)
{
    return ContainsOneOf(shader, instance()->disableTransparentDepthShaders);
}

// With the default lists this accepts what `IsSupportCrossfadeShader` accepts, and
// "Effect/Special/MirrorWorldMask" besides.
bool ShaderConfigData::IsBlendEnabledOpaqueShader(const Shader& shader)
{
    return IsInShaderList(shader, instance()->blendEnabledOpaqueShaders, false);
}

bool ShaderConfigData::IsDyeEffectShader(const Shader& shader)
{
    return IsInShaderList(shader, instance()->dyeEffectShaders, false);
}

bool ShaderConfigData::IsSameRGBABlendShader(const Shader& shader)
{
    return IsInShaderList(shader, instance()->sameRGBABlendShaders, false);
}

// Looks only at the extra list, not at the character shader fields, so false does not rule out a
// shader that another test accepts.
bool ShaderConfigData::IsChangeColorShader(const Shader& shader)
{
    return IsInShaderList(shader, instance()->otherEnableChangeColor, false);
}

// Compares endings, unlike the list tests above, so a "Mobile/" variant counts although only the
// plain name is listed.
bool ShaderConfigData::IsTopViewOcclutionShader(const Shader& shader)
{
    return IsInShaderList(shader, instance()->topViewOcclutionShaders, true);
}

// Finds the PPLL partner of a shader by its position in the two lists. An empty string means that
// there is none, so callers have to check before looking the name up.
std::string ShaderConfigData::GetPPLLShader(const Shader& shader)
{
    const ShaderConfigData& config = *instance();
    // The lists are saved separately and may differ in length; the shorter one sets the limit.
    // With 3 and 2 names, only the first 2 pairs are used and the third shader gets no partner.
    const size_t count = std::min(config.needOITShaders.size(), config.ppllOITShaders.size());
    for (size_t i = 0; i < count; ++i) {
        // A "Mobile/" shader matches too, but gets the partner as listed, without the prefix. A
        // shader that already is the partner does not match, since its name ends in "PPLL", and so
        // gives an empty string.
        if (IsShader(shader, config.needOITShaders[i], true)) return config.ppllOITShaders[i];
    }
    return {};
}

// Links the fields to the names under which the asset stores them. The strings are the saved
// format: a member can be renamed freely, but a changed string no longer finds the value already
// saved.
void ShaderConfigData::Describe(TypeBuilder<ShaderConfigData>& t)
{
    // The type's name is part of the saved format too and does not follow a renamed class or
    // namespace by itself.
    t.Name("Draxen.Const.ShaderConfigData").Base<DataAsset>();
    t.Saved<Access::None>("_hairShader", &ShaderConfigData::hairShader);
    t.Saved<Access::None>("_hairSimpleShader", &ShaderConfigData::hairSimpleShader);
    t.Saved<Access::None>("_hairUltraOpaqueShader", &ShaderConfigData::hairUltraOpaqueShader);
    t.Saved<Access::None>("_hairUltraTransparentShader", &ShaderConfigData::hairUltraTransparentShader);
    t.Saved<Access::None>("_hairPPLLShader", &ShaderConfigData::hairPPLLShader);
    // The saved names follow no single style, some starting with a capital after the underscore
    // and some not, so copy them exactly.
    t.Saved<Access::None>("_DefaultHairQueue", &ShaderConfigData::defaultHairQueue);
    t.Saved<Access::None>("_UnderWaterHairQueue", &ShaderConfigData::underWaterHairQueue);
    t.Saved<Access::None>("_UnderWaterHairCutoff", &ShaderConfigData::underWaterHairCutoff);
    t.Saved<Access::None>("_DefaultHairCutoff", &ShaderConfigData::defaultHairCutoff);
    t.Saved<Access::None>("_Lod1HairCutoff", &ShaderConfigData::lod1HairCutoff);
    t.Saved<Access::None>("_ultraHairOpaqueRenderQueue", &ShaderConfigData::ultraHairOpaqueRenderQueue);
    t.Saved<Access::None>("_ultraHairTransparentRenderQueue", &ShaderConfigData::ultraHairTransparentRenderQueue);
    t.Saved<Access::None>("_furHDShader", &ShaderConfigData::furHDShader);
    t.Saved<Access::None>("_fur1Shader", &ShaderConfigData::fur1Shader);
    t.Saved<Access::None>("_fur2Shader", &ShaderConfigData::fur2Shader);
    t.Saved<Access::None>("_fur3Shader", &ShaderConfigData::fur3Shader);
    t.Saved<Access::None>("_characterShader", &ShaderConfigData::characterShader);
    t.Saved<Access::None>("_characterSkinShader", &ShaderConfigData::characterSkinShader);
    t.Saved<Access::None>("_eyelashShader", &ShaderConfigData::eyelashShader);
    t.Saved<Access::None>("_beardShader", &ShaderConfigData::beardShader);
    t.Saved<Access::None>("_eyewetnessShader", &ShaderConfigData::eyewetnessShader);
    t.Saved<Access::None>("_eyeballShader", &ShaderConfigData::eyeballShader);
    t.Saved<Access::None>("_characterHolographicShader", &ShaderConfigData::characterHolographicShader);
    t.Saved<Access::None>("_characterGhost", &ShaderConfigData::characterGhost);
    t.Saved<Access::None>("_ghostShader", &ShaderConfigData::ghostShader);
    // The spelling "charater" is part of the saved name as well.
    t.Saved<Access::None>("_charaterPreZTransparentShader", &ShaderConfigData::charaterPreZTransparentShader);
    t.Saved<Access::None>("_characterSkinTransparentShader", &ShaderConfigData::characterSkinTransparentShader);
    t.Saved<Access::None>("_outlineShader", &ShaderConfigData::outlineShader);
    t.Saved<Access::None>("_silhouetteShader", &ShaderConfigData::silhouetteShader);
    t.Saved<Access::None>("_separateAlphaShader", &ShaderConfigData::separateAlphaShader);
    t.Saved<Access::None>("_separableSSSShader", &ShaderConfigData::separableSSSShader);
    t.Saved<Access::None>("_sceneShader", &ShaderConfigData::sceneShader);
    t.Saved<Access::None>("_defaultGhostEffectRenderQueue", &ShaderConfigData::defaultGhostEffectRenderQueue);
    // Hair, face and eyeballs have queues of their own beside the default one, so their drawing
    // order can be set apart from the rest of the body.
    t.Saved<Access::None>("_ghostEffectHairRenderQueue", &ShaderConfigData::ghostEffectHairRenderQueue);
    t.Saved<Access::None>("_ghostEffectFaceRenderQueue", &ShaderConfigData::ghostEffectFaceRenderQueue);
    t.Saved<Access::None>("_ghostEffectEyeballRenderQueue", &ShaderConfigData::ghostEffectEyeballRenderQueue);
    t.Saved<Access::None>("_defaultTransparentEffectRenderQueue", &ShaderConfigData::defaultTransparentEffectRenderQueue);
    t.Saved<Access::None>("_transparentEffectHairRenderQueue", &ShaderConfigData::transparentEffectHairRenderQueue);
    t.Saved<Access::None>("_transparentEffectFaceRenderQueue", &ShaderConfigData::transparentEffectFaceRenderQueue);
    t.Saved<Access::None>("_transparentEffectEyeballRenderQueue", &ShaderConfigData::transparentEffectEyeballRenderQueue);
    t.Saved<Access::None>("_causticsBasePath", &ShaderConfigData::causticsBasePath);
    t.Saved<Access::None>("_causticsOriginalTexBasePath", &ShaderConfigData::causticsOriginalTexBasePath);
    t.Saved<Access::None>("_causticsGlobalFileFormat", &ShaderConfigData::causticsGlobalFileFormat);
    t.Saved<Access::None>("_fftTexNumber", &ShaderConfigData::fftTexNumber);
    t.Saved<Access::None>("_fftBasePath", &ShaderConfigData::fftBasePath);
    t.Saved<Access::None>("_fftDisSubPath", &ShaderConfigData::fftDisSubPath);
    t.Saved<Access::None>("_fftNormalSubPath", &ShaderConfigData::fftNormalSubPath);
    t.Saved<Access::None>("_fftFoamSubPath", &ShaderConfigData::fftFoamSubPath);
    t.Saved<Access::None>("_fftHighLodCenterStr", &ShaderConfigData::fftHighLodCenterStr);
    t.Saved<Access::None>("_fftDisTexStr0", &ShaderConfigData::fftDisTexStr0);
    t.Saved<Access::None>("_fftDisTexStr1", &ShaderConfigData::fftDisTexStr1);
    t.Saved<Access::None>("_fftNormalTexStr0", &ShaderConfigData::fftNormalTexStr0);
    t.Saved<Access::None>("_fftNormalTexStr1", &ShaderConfigData::fftNormalTexStr1);
    t.Saved<Access::None>("_fftFoamTexStr0", &ShaderConfigData::fftFoamTexStr0);
    t.Saved<Access::None>("_fftFoamTexStr1", &ShaderConfigData::fftFoamTexStr1);
    t.Saved<Access::None>("_fftShapeLerpStr", &ShaderConfigData::fftShapeLerpStr);
    t.Saved<Access::None>("_crossfadeDuration", &ShaderConfigData::crossfadeDuration);
    // Once an asset has saved this list, a shader added only in the constructor does not reach it;
    // the asset has to be changed as well.
    t.Saved<Access::None>("_CrossfadeShaders", &ShaderConfigData::crossfadeShaders);
    t.Saved<Access::None>("_CrossfadeClass", &ShaderConfigData::crossfadeShaderClass);
    t.Saved<Access::None>("_LodShaders", &ShaderConfigData::lodShaders);
    t.Saved<Access::None>("_disableTransparentDepthShaders", &ShaderConfigData::disableTransparentDepthShaders);
    t.Saved<Access::None>("_BlendEnabledOpaqueShaders", &ShaderConfigData::blendEnabledOpaqueShaders);
    t.Saved<Access::None>("_DyeEffectShaders", &ShaderConfigData::dyeEffectShaders);
    t.Saved<Access::None>("_SameRGBABlendShaders", &ShaderConfigData::sameRGBABlendShaders);
    t.Saved<Access::None>("_OtherEnableChangeColor", &ShaderConfigData::otherEnableChangeColor);
    t.Saved<Access::None>("_TopViewOcclutionShaders", &ShaderConfigData::topViewOcclutionShaders);
    // Saved apart from its partner list below, so an edit to the asset has to keep both in the
    // same order.
    t.Saved<Access::None>("_NeedOITShaders", &ShaderConfigData::needOITShaders);
    t.Saved<Access::None>("_PPLL_OIT_Shaders", &ShaderConfigData::ppllOITShaders);
}

// Nothing refers to this object; it is there for its constructor, which runs during static
// initialisation and registers the type. Without it the description above would not be put to use.
static const Registered<ShaderConfigData> registered;

}
