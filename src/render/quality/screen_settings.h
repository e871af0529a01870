/*
 * Holds the default values for the scene's resolution, its shadows, effects and post-processing,
 * as records without behaviour. The ones derived from SetDetailQuality carry a tag from their
 * constructor, and KestalNativeShadowSet is a plain part of SetResolutionShadow. SetPostProcess
 * says how strongly an effect is drawn, while SetClassicPostProcess says whether it may be drawn
 * at all, so the two have to be read together. Members are grouped by use, and the slot order for
 * scripts is set only by the Describe functions.
 */
#pragma once

#include "render/quality/set_detail_quality.h"

// The quality settings of resolution, shadows, effects and post-processing.

namespace Draxen::Quality
{

struct SetResolutionScreen : SetDetailQuality {
    SetResolutionScreen() : SetDetailQuality("resolution_screen") {}

    // An enum used as a number. ShowQualityInfo::ChangeResolution adds to the value and casts
    // back, so a reader must accept values without an enumerator: 264 plus 10 gives 274, which the
    // overlay shows as a bare number.
    ResolutionLevel resolution = ResolutionLevel::PPI_264;  // pixels per inch of the scene target
    float uiAvatarSizeScale = 1;
    UIAvatarMSAALevel uiAvatarMSAALevel = UIAvatarMSAALevel::NO_MSAA;
    bool superResolution = false;  // close-ups get 10 % more
    GuildTalentShowSceneAvatarRTLevel guildTalentShowSceneAvatarRTLevel = GuildTalentShowSceneAvatarRTLevel::High;
    float uiAvatarRTResize = 0.5f;

    // Nothing here reads these.
    float staticRenderRTSize = 0.75f;  // scale of the target while saving power
    UIAvatarSizeLevel uiAvatarSizeLevel = UIAvatarSizeLevel::Middle;
    bool forceAnisotropy = false;
    bool enableDynamicResolution = true;
    float savingPowerDynamicResolution = 0.85f;
    float effectDynamicResolution = 0.85f;
    float effectMaxDynamicResolution = 0.9f;
    float effectMinDynamicResolution = 0.75f;

    static void Describe(TypeBuilder<SetResolutionScreen>& t);
};

/// What the scripts give to the engine's shadow settings.
struct KestalNativeShadowSet {
    int shadows = 0;
    int shadowResolution = 0;
    int shadowProjection = 0;
    float shadowDistance = 10;
    int shadowmaskMode = 0;
    float shadowNearPlaneOffset = 2;
    ShadowCascades shadowCascades = ShadowCascades::NoCascades;
    // The single boundary between two cascades, as a fraction of the shadow distance: at the
    // default distance of 10 the near cascade ends at 3.33.
    float shadowCascade2Split = 0.333f;
    // Three rising boundaries for four cascades, measured from the camera and not from each other.
    // At a distance of 10 they lie at 0.67, 2 and 4.67, and the last cascade runs on to 10.
    Vector3 shadowCascade4Split{0.067f, 0.2f, 0.467f};

    static void Describe(TypeBuilder<KestalNativeShadowSet>& t);
};

struct SetResolutionShadow : SetDetailQuality {
    SetResolutionShadow() : SetDetailQuality("resolution_shadow") {}

    bool useShadowMapDecalPlane = false;
    // Equal to the minimum by default, which leaves no range: whatever lies between the two is
    // 0.002 as well.
    float shadowMapDecalMaxSoftness = 0.002f;
    float shadowMapDecalMinSoftness = 0.002f;
    float shadowMapDecalLengthMul = 3;
    CharacterShadowQualityLevel characterShadowQuality = CharacterShadowQualityLevel::ALWAYS_OFF;
    // A higher level number means a smaller map, so comparing levels as numbers runs against
    // quality. LEVEL_2_1024 has a quarter of the texels of LEVEL_1_2048 if the map is square.
    ShadowQualityLevel extraShadowMapResolution = ShadowQualityLevel::LEVEL_2_1024;
    LowShadowQuality lowShadowQuality = LowShadowQuality::DEPTH_DECAL;
    float shadowDistanceMax = 15;  // at the far camera distance
    float shadowDistanceMin = 10;  // at the near one
    int shadowCastingOnEntityLimit = 10;
    ShadowQualityLevel shadowQuality = ShadowQualityLevel::LEVEL_1_2048;
    ShadowQualityLevel zoviShadowResolution = ShadowQualityLevel::LEVEL_1_2048;  // "zovi" is the stage that displays a character
    ShadowQualityLevel dialogueShadowResolution = ShadowQualityLevel::LEVEL_1_2048;
    ShadowQualityLevel uiAvatarShadowResolution = ShadowQualityLevel::LEVEL_1_2048;
    CharacterSoftShadowLevel shadowMapDecalSoftShadowLevel = CharacterSoftShadowLevel::SAMPLE_36;
    CharacterSoftShadowLevel closeSoftShadowLevel = CharacterSoftShadowLevel::SAMPLE_36;
    // Far shadows start with far fewer samples than close ones, 8 against 36, which is less than a
    // quarter of the texture reads for each shaded pixel.
    CharacterSoftShadowLevel farSoftShadowLevel = CharacterSoftShadowLevel::SAMPLE_8;
    // A limit per frame, so a longer queue has to spread over several frames: ten objects at 4 a
    // frame need three.
    int staticShadowMaxCameraRenderObjectPerFrameCount = 4;
    int staticShadowMaxCameraRenderGroundPerFrameCount = 4;

    // Nothing here reads these.
    ShadowQualityMulLevel bossShadowDistanceMul = ShadowQualityMulLevel::NO;
    float shadowDistanceCutScene = 25;
    float shadowDistanceDialog = 10;
    int staticShadowMaxAABBTestPerFrameConut = 30;
    int staticShadowMaxRenderPerFrameConut = 30;
    int staticShadowMapSize = 2048;
    int staticShadowCascadeCount = 4;
    Vector4 staticShadowBiasVector4;
    float staticShadowSoftness = 0.001f;
    Vector3 staticShadowCascadeMeter;
    CharacterSoftShadowLevel staticShadowSoftnessLevel = CharacterSoftShadowLevel::SAMPLE_8;
    ShadowQualityMulLevel inHomeShadowDistanceMul = ShadowQualityMulLevel::NO;
    int inHomeCascadeShadowCount = 0;
    Vector3 inHomeCascadeShadowPercent;
    KestalNativeShadowSet kestalNativeShadowSet;

    static void Describe(TypeBuilder<SetResolutionShadow>& t);
};

struct SetEffect : SetDetailQuality {
    SetEffect() : SetDetailQuality("effect_default") {}

    // Becomes the first of the five numbers in ShaderQuality, converted to int.
    MaterialQuality effectMatQuality = MaterialQuality::Normal;
    bool lowDeviceMode = false;

    // Nothing here reads these.
    int particleSystemLimit = 20;
    int effectMaxCount = 100;
    EffectCountLevel effetCountLevel = EffectCountLevel::High;
    bool ufxIsPlayable = true;
    int maxSkillEffectCount = 30;
    int maxHitEffectcount = 6;
    int maxDamageNumberCount = 20;
    int maxHitCount = 3;
    bool uiBkgBlur = false;
    bool uiGodRay = false;
    bool uiHalo = false;
    bool uiFabric = false;

    static void Describe(TypeBuilder<SetEffect>& t);
};

struct SetPostProcess : SetDetailQuality {
    SetPostProcess() : SetDetailQuality("postProcess_default") {}

    bool radialBlurOn = true;
    bool sunShaftsOn = false;
    // Holds a level even while sunShaftsOn is false, so the switch can be turned on without
    // choosing a level first.
    SunShaftsQualityLevel sunShaftsLevel = SunShaftsQualityLevel::Mobile;
    // The default level is none, so permission from SetClassicPostProcess::bloomOpen does not by
    // itself bring bloom. The character stage has a separate level in zoviBloom, which does start
    // with one.
    BloomQualityLevel bloomQuality = BloomQualityLevel::LV_4_NONE;
    BloomQualityLevel zoviBloom = BloomQualityLevel::LV_2_QUARTER_FULL;
    GTAOQualityLevel gtaoLevel = GTAOQualityLevel::None;
    bool specialFXAA = false;  // close-ups and photographs use FXAA while anti-aliasing is off
    ssgiQualityLevel ssgiLevel = ssgiQualityLevel::None;
    MaterialQuality postFXMatQuality = MaterialQuality::Normal;
    float photographSuperResolution = 1;
    UVNoiseQualityLevel uvnoiseLevel = UVNoiseQualityLevel::None;
    ClearColorQualityLevel clearcolorLevel = ClearColorQualityLevel::NoClear;
    bool dissolveConvertDepthOn = false;

    // Nothing here reads these.
    bool gaussianBlur = false;
    bool simpleBlindness = false;
    bool simpleUnderWater = false;
    bool sunShaftsCloudOcclusion = true;
    bool zoviAO = false;

    static void Describe(TypeBuilder<SetPostProcess>& t);
};

/// What is allowed at all. Scripts give these switches without a sub-table and without tags.
struct SetClassicPostProcess : SetDetailQuality {
    // Since the scripts send no tags for this record, detailType keeps the value given here and
    // childDetailType keeps "default".
    SetClassicPostProcess() : SetDetailQuality("classicPostProcess_default") {}

    bool dofOpen = true;
    bool bloomOpen = true;
    bool rtcoreOpen = true;  // the device maker's ray tracing
    bool rayTracingOpen = true;

    static void Describe(TypeBuilder<SetClassicPostProcess>& t);
};

}
