/*
 * Gathers the names, render queues, cutoffs and keywords that tell the client's shaders apart, and
 * declares static tests that take a shader. `_instance` holds the one shared object, which callers
 * reach through `instance()` and drop with `Clear()`. The ordinary fields belong to that object
 * and start from the defaults written here, while the `constexpr` ones are fixed at build time and
 * need no object.
 */
#pragma once

#include "host/object/data_asset.h"

namespace host
{
// Declaring the class is enough, because the functions below take shaders by reference. It keeps
// the header of the shader class out of the files that include this one.
class Shader;
}

namespace Draxen::Const
{
using namespace host;

/// Names, queues and limits by which the client recognises its shaders and sets them up. The shipped asset may say otherwise
/// than the defaults. Tests by name need the asset, but for the four of hair, which are false without it.
class ShaderConfigData : public DataAsset
{
public:
    static Ref<ShaderConfigData> instance();  // loads it at the first use after the resources manager is there
    // Drops the reference that the class itself holds. A `Ref` that a caller has taken before is
    // not touched, so such a caller goes on with the old object.
    static void Clear() { _instance = nullptr; }
    // Goes through `instance()` and not through `_instance`, so that asking may itself load the
    // asset.
    static bool Valid() { return static_cast<bool>(instance()); }

    // hair
    std::string hairShader = "Velmara Shaders/Character/Hair/Hair";
    std::string hairSimpleShader = "Velmara Shaders/Character/Hair/HairLOD1";
    std::string hairUltraOpaqueShader = "Velmara Shaders/Character/Hair/HairUltraOpaque";
    std::string hairUltraTransparentShader = "Velmara Shaders/Character/Hair/HairUltraTransparent";
    std::string hairPPLLShader = "Velmara Shaders/Character/Hair/HairPPLL";
    // The underwater pair differs from the default pair in both queue and cutoff: 2500 and 0.5
    // against 3000 and 0.99. Whoever switches between them has to set both values.
    int defaultHairQueue = 3000;
    int underWaterHairQueue = 2500;
    float underWaterHairCutoff = 0.5f;
    // An alpha test drops the pixels whose alpha is below the cutoff. At 0.99 only nearly opaque
    // ones pass: a pixel of alpha 0.6 fails here, but passes at the 0.5 above and at the 0.45
    // below.
    float defaultHairCutoff = 0.99f;
    float lod1HairCutoff = 0.45f;
    // The ultra hair is split over two shaders. The opaque part has the lower queue, 2450 against
    // 3000, and so comes before the transparent part in the order of queues.
    int ultraHairOpaqueRenderQueue = 2450;
    int ultraHairTransparentRenderQueue = 3000;

    // fur, body, face and special characters
    std::string furHDShader = "Velmara Shaders/Character/FurShaderHD";
    std::string fur1Shader = "Velmara Shaders/Character/FurShader";
    // The digit in the field runs one ahead of the LOD in the name: `fur2Shader` is LOD1 and
    // `fur3Shader` is LOD2, while `fur1Shader` has no suffix.
    std::string fur2Shader = "Velmara Shaders/Character/FurShaderLOD1";
    std::string fur3Shader = "Velmara Shaders/Character/FurShaderLOD2";
    std::string characterShader = "Velmara Shaders/Character/CharacterPBR";
    std::string characterSkinShader = "Velmara Shaders/Character/CharacterSkin";
    std::string eyelashShader = "Velmara Shaders/Character/Eyelash";
    std::string beardShader = "Velmara Shaders/Character/Beard";
    std::string eyewetnessShader = "Velmara Shaders/Character/Eyewetness";
    std::string eyeballShader = "Velmara Shaders/Character/EyeBall";
    std::string characterHolographicShader = "Velmara Shaders/Character/CharacterHolographic";
    std::string characterGhost = "Velmara Shaders/Character/CharacterGhost";
    // Not the same as `characterGhost` above: that one names CharacterGhost, this one
    // CharacterPhantom.
    std::string ghostShader = "Velmara Shaders/Character/CharacterPhantom";
    // Has the same default as the constant `characterTwoPassBlendShader` below. The asset can
    // change this one but not the constant, so the two agree only while the asset keeps the
    // default.
    std::string charaterPreZTransparentShader = "Velmara Shaders/Character/CharacterTwoPassBlend";
    std::string characterSkinTransparentShader = "Velmara Shaders/Character/CharacterSkinTransparent";
    std::string outlineShader = "Velmara Shaders/SceneProp/Outline";
    std::string silhouetteShader = "Velmara Shaders/Util/SimpleColor";
    // `Hidden/` is part of the name. Like `skinCharacterPBRShader` below, this name does not begin
    // with `Velmara Shaders/`, so that prefix can't tell whether a shader is one of those listed
    // here.
    std::string separateAlphaShader = "Hidden/Velmara Shaders/Util/Separate Alpha Geometry";
    std::string separableSSSShader = "Velmara Shaders/Character/SeparableSubsurfaceScatter";
    std::string sceneShader = "Velmara Shaders/SceneProp/ScenePBR";

    // render queues of the ghost and transparency effects
    int defaultGhostEffectRenderQueue = 3000;
    // Hair, face and eyeballs have rising queues, 3000, 3001 and 3002, so the queues alone fix
    // their order. Equal numbers would leave it to whatever else sorts the draws.
    int ghostEffectHairRenderQueue = 3000;
    int ghostEffectFaceRenderQueue = 3001;
    int ghostEffectEyeballRenderQueue = 3002;
    // The same steps as for the ghost effect, in fields of their own, so that the asset can move
    // one effect without the other.
    int defaultTransparentEffectRenderQueue = 3000;
    int transparentEffectHairRenderQueue = 3000;
    int transparentEffectFaceRenderQueue = 3001;
    int transparentEffectEyeballRenderQueue = 3002;

    // textures and properties of water caustics and the ocean
    std::string causticsBasePath = "scene/terrain/models/textures/caustic/";
    std::string causticsOriginalTexBasePath = "scene/terrain/models/textures/";
    // The index is padded to three digits in the .NET manner: 7 gives `caustics_007.tga`.
    std::string causticsGlobalFileFormat = "caustics_{0:D3}.tga";
    int fftTexNumber = 20;
    std::string fftBasePath = "Scene/hdtex/textures/FFTOcean/";
    // Ends in a dot, as it is a folder and the beginning of a file name. The rest of the name
    // follows directly, and no separator is needed in front, since `fftBasePath` ends in a slash.
    std::string fftDisSubPath = "FoceanLodDis/fftOcean.rop_comp1.dis.";
    std::string fftNormalSubPath = "FoceanLodNormal/fftOcean.rop_comp3.normal.";
    std::string fftFoamSubPath = "FoceanLodFoam/fftOcean.rop_comp2.foam.";
    std::string fftHighLodCenterStr = "_HighLodCenter";
    std::string fftDisTexStr0 = "_DisTex0";
    std::string fftDisTexStr1 = "_DisTex1";
    std::string fftNormalTexStr0 = "_NormalTex0";
    std::string fftNormalTexStr1 = "_NormalTex1";
    std::string fftFoamTexStr0 = "_FoamTex0";
    std::string fftFoamTexStr1 = "_FoamTex1";
    std::string fftShapeLerpStr = "_ShapeLerp";

    float crossfadeDuration = 0.17f;  // seconds

    // lists behind the tests below
    std::vector<std::string> crossfadeShaders, lodShaders, disableTransparentDepthShaders, blendEnabledOpaqueShaders,
        dyeEffectShaders, sameRGBABlendShaders, otherEnableChangeColor, topViewOcclutionShaders, needOITShaders, ppllOITShaders;
    // Unlike the lists above, this one is given entries where it is declared.
    std::vector<std::string> crossfadeShaderClass{"build", "stone", "big"};  // words in the names of big objects

    // These are views of literals, so they stay valid for the whole run. They can be read without
    // the asset and can't be changed by it.
    static constexpr std::string_view hqCharacterShader = "Velmara Shaders/Character/HQCharacterPBR";
    static constexpr std::string_view characterTransparentShader = "Velmara Shaders/Character/CharacterPBRTransparent";
    static constexpr std::string_view skinCharacterPBRShader = "SimpleGPUSkinning/Character/CharacterPBR";
    static constexpr std::string_view characterTwoPassBlendShader = "Velmara Shaders/Character/CharacterTwoPassBlend";

    // keywords
    static constexpr std::string_view DYE_KEYWORLD = "_DYE_ON";
    static constexpr std::string_view DECAL_KEYWORLD = "_DECAL_ON";
    static constexpr std::string_view FACIAL_MERGE_KEYWORD = "_FACIAL_MERGE_ON";
    static constexpr std::string_view SILK_KEYWORLD = "_SILK_ON";
    // Ends in the whole of `_SILK_ON`, as `_SPECIAL_SHOW_MODE` below ends in `_SHOW_MODE`. Compare
    // keywords whole, since a search for part of the text would take one for the other.
    static constexpr std::string_view SILK_DECAL_KEYWORLD = "_DECAL_SILK_ON";
    static constexpr std::string_view HAIR_FASHION_KEYWORLD = "_FASHION_ON";
    static constexpr std::string_view HAIR_EFFECT_KEYWORD = "_HAIR_EFFECT";
    static constexpr std::string_view HAIR_HAT_KEYWORLD = "_HAT_ON";
    static constexpr std::string_view SPARK_KEYWORD = "_SPARKLE_SKIN_ON";
    static constexpr std::string_view SHOW_MODE_KEYWORD = "_SHOW_MODE";
    static constexpr std::string_view LOW_EYE_KEYWORD = "_LOW_EYE";
    static constexpr std::string_view VERTEX_SKINNING_KEYWORD = "VERTEX_SKINNING";
    static constexpr std::string_view EYEBALL_SPECIAL_SHOW_MODE_KEYWORD = "_SPECIAL_SHOW_MODE";
    static constexpr std::string_view REALTIME_LIGHT_SHADOW_KEYWORD = "_REALTIME_LIGHT_SHADOW";
    static constexpr std::string_view ALPHATEST_FADE_ON_KEYWORD = "_ALPHATEST_FADE_ON";
    static constexpr std::string_view FOX_DYE_KEYWORLD = "_FOX_ON";

    ShaderConfigData();

    /// With `includeMobile` also the variants of lesser quality, whose names end like that.
    static bool IsShader(const Shader& shader, std::string_view shaderName, bool includeMobile);
    static bool IsInShaderList(const Shader& shader, const std::vector<std::string>& shaderList, bool includeMobile);

    // False from one of the four hair tests may also mean that the asset is not there. Ask
    // `Valid()` first where the difference matters.
    static bool IsHair(const Shader& shader);
    static bool IsHairSimple(const Shader& shader);
    static bool IsHairUltraOpaque(const Shader& shader);
    static bool IsHairUltraTransparent(const Shader& shader);
    static bool IsCharacterPBR(const Shader& shader, bool includeHQ);
    static bool IsCharacterPBRTransparent(const Shader& shader);
    static bool IsSkinCharacterPBR(const Shader& shader);
    static bool IsCharacterTwoPassBlendShader(const Shader& shader);
    static bool IsCharacterSkin(const Shader& shader);
    static bool IsEyelash(const Shader& shader);
    static bool IsBeard(const Shader& shader);
    static bool IsFur(const Shader& shader);
    static bool IsScenePBR(const Shader& shader);
    static bool IsSupportCrossfadeShader(const Shader& shader);
    static bool IsSupportLodShader(const Shader& shader);
    static bool IsDisableTransparentDepth(const Shader& shader);
    static bool IsBlendEnabledOpaqueShader(const Shader& shader);
    static bool IsDyeEffectShader(const Shader& shader);
    static bool IsSameRGBABlendShader(const Shader& shader);
    static bool IsChangeColorShader(const Shader& shader);
    static bool IsTopViewOcclutionShader(const Shader& shader);
    /// The variant that sorts its transparent pixels; empty where there is none.
    static std::string GetPPLLShader(const Shader& shader);

    static void Describe(TypeBuilder<ShaderConfigData>& t);

private:
    // `inline` lets the header define the variable, so that all sources share the one object.
    inline static Ref<ShaderConfigData> _instance;
};

}
