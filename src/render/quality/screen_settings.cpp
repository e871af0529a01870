/*
 * Tells the type system about the records of resolution, shadows, effects and post-processing, so
 * that scripts can fill them. Each Describe gives the type its script name, links it to its base
 * where it has one, and then pairs each field's name with a member pointer. The Registered
 * constant at the end names the six types and is what ties these functions to the program. Nothing
 * here reads or changes a setting; the one thing to protect is the sequence of the Field calls,
 * which has to match what the scripts send.
 */
#include "render/quality/screen_settings.h"

#include "host/object/describe.h"

// The order of these lists is the order of the slots in the scripts' flat array.

namespace Draxen::Quality
{

void SetResolutionScreen::Describe(TypeBuilder<SetResolutionScreen>& t)
{
    // Base brings in detailType and childDetailType, whose slots come after the fields listed
    // here. Counting from 0, resolution is slot 0, uiAvatarRTResize is slot 13, and the two tags
    // take 14 and 15.
    t.Name("Draxen.Quality.SetResolutionScreen").Base<SetDetailQuality>();
    t.Field("resolution", &SetResolutionScreen::resolution);
    // The second slot, although the header declares this member much further down. The header
    // groups fields by use, so its order must not be copied into this list, nor this one into the
    // header.
    t.Field("staticRenderRTSize", &SetResolutionScreen::staticRenderRTSize);
    t.Field("uiAvatarSizeLevel", &SetResolutionScreen::uiAvatarSizeLevel);
    t.Field("uiAvatarSizeScale", &SetResolutionScreen::uiAvatarSizeScale);
    t.Field("uiAvatarMSAALevel", &SetResolutionScreen::uiAvatarMSAALevel);
    t.Field("superResolution", &SetResolutionScreen::superResolution);
    t.Field("forceAnisotropy", &SetResolutionScreen::forceAnisotropy);
    t.Field("enableDynamicResolution", &SetResolutionScreen::enableDynamicResolution);
    t.Field("savingPowerDynamicResolution", &SetResolutionScreen::savingPowerDynamicResolution);
    t.Field("effectDynamicResolution", &SetResolutionScreen::effectDynamicResolution);
    t.Field("effectMaxDynamicResolution", &SetResolutionScreen::effectMaxDynamicResolution);
    t.Field("effectMinDynamicResolution", &SetResolutionScreen::effectMinDynamicResolution);
    t.Field("guildTalentShowSceneAvatarRTLevel", &SetResolutionScreen::guildTalentShowSceneAvatarRTLevel);
    t.Field("uiAvatarRTResize", &SetResolutionScreen::uiAvatarRTResize);
}

void KestalNativeShadowSet::Describe(TypeBuilder<KestalNativeShadowSet>& t)
{
    // There is no Base call because the struct derives from nothing, so it has no tags and its
    // list ends with the last field below.
    t.Name("Draxen.Quality.KestalNativeShadowSet");
    t.Field("shadows", &KestalNativeShadowSet::shadows);
    t.Field("shadowResolution", &KestalNativeShadowSet::shadowResolution);
    t.Field("shadowProjection", &KestalNativeShadowSet::shadowProjection);
    t.Field("shadowDistance", &KestalNativeShadowSet::shadowDistance);
    t.Field("shadowmaskMode", &KestalNativeShadowSet::shadowmaskMode);
    t.Field("shadowNearPlaneOffset", &KestalNativeShadowSet::shadowNearPlaneOffset);
    t.Field("shadowCascades", &KestalNativeShadowSet::shadowCascades);
    // Both splits are always described, whichever number of cascades is chosen. Two cascades need
    // one boundary, hence a float; four need three, hence the Vector3 on the next line.
    t.Field("shadowCascade2Split", &KestalNativeShadowSet::shadowCascade2Split);
    t.Field("shadowCascade4Split", &KestalNativeShadowSet::shadowCascade4Split);
}

void SetResolutionShadow::Describe(TypeBuilder<SetResolutionShadow>& t)
{
    // The longest list of the file, with many neighbours of the same type. Swapping two ints or
    // two levels here still compiles, and the values then land in each other's members without an
    // error.
    t.Name("Draxen.Quality.SetResolutionShadow").Base<SetDetailQuality>();
    t.Field("useShadowMapDecalPlane", &SetResolutionShadow::useShadowMapDecalPlane);
    t.Field("shadowMapDecalMaxSoftness", &SetResolutionShadow::shadowMapDecalMaxSoftness);
    t.Field("shadowMapDecalMinSoftness", &SetResolutionShadow::shadowMapDecalMinSoftness);
    t.Field("shadowMapDecalLengthMul", &SetResolutionShadow::shadowMapDecalLengthMul);
    t.Field("characterShadowQuality", &SetResolutionShadow::characterShadowQuality);
    t.Field("extraShadowMapResolution", &SetResolutionShadow::extraShadowMapResolution);
    t.Field("lowShadowQuality", &SetResolutionShadow::lowShadowQuality);
    t.Field("shadowDistanceMax", &SetResolutionShadow::shadowDistanceMax);
    t.Field("shadowDistanceMin", &SetResolutionShadow::shadowDistanceMin);
    t.Field("bossShadowDistanceMul", &SetResolutionShadow::bossShadowDistanceMul);
    t.Field("shadowDistanceCutScene", &SetResolutionShadow::shadowDistanceCutScene);
    t.Field("shadowDistanceDialog", &SetResolutionShadow::shadowDistanceDialog);
    t.Field("shadowCastingOnEntityLimit", &SetResolutionShadow::shadowCastingOnEntityLimit);
    t.Field("shadowQuality", &SetResolutionShadow::shadowQuality);
    t.Field("zoviShadowResolution", &SetResolutionShadow::zoviShadowResolution);
    t.Field("dialogueShadowResolution", &SetResolutionShadow::dialogueShadowResolution);
    t.Field("uiAvatarShadowResolution", &SetResolutionShadow::uiAvatarShadowResolution);
    t.Field("shadowMapDecalSoftShadowLevel", &SetResolutionShadow::shadowMapDecalSoftShadowLevel);
    t.Field("closeSoftShadowLevel", &SetResolutionShadow::closeSoftShadowLevel);
    t.Field("farSoftShadowLevel", &SetResolutionShadow::farSoftShadowLevel);
    // The string is the name that gets registered and is separate from the member pointer.
    // Renaming the member leaves the scripts' name alone, while editing the string changes it, so
    // its spelling has to stay as the scripts know it.
    t.Field("staticShadowMaxAABBTestPerFrameConut", &SetResolutionShadow::staticShadowMaxAABBTestPerFrameConut);
    t.Field("staticShadowMaxRenderPerFrameConut", &SetResolutionShadow::staticShadowMaxRenderPerFrameConut);
    t.Field("staticShadowMaxCameraRenderObjectPerFrameCount",
            &SetResolutionShadow::staticShadowMaxCameraRenderObjectPerFrameCount);
    t.Field("staticShadowMaxCameraRenderGroundPerFrameCount",
            &SetResolutionShadow::staticShadowMaxCameraRenderGroundPerFrameCount);
    t.Field("staticShadowMapSize", &SetResolutionShadow::staticShadowMapSize);
    t.Field("staticShadowCascadeCount", &SetResolutionShadow::staticShadowCascadeCount);
    t.Field("staticShadowBiasVector4", &SetResolutionShadow::staticShadowBiasVector4);
    t.Field("staticShadowSoftness", &SetResolutionShadow::staticShadowSoftness);
    t.Field("staticShadowCascadeMeter", &SetResolutionShadow::staticShadowCascadeMeter);
    t.Field("staticShadowSoftnessLevel", &SetResolutionShadow::staticShadowSoftnessLevel);
    t.Field("inHomeShadowDistanceMul", &SetResolutionShadow::inHomeShadowDistanceMul);
    t.Field("inHomeCascadeShadowCount", &SetResolutionShadow::inHomeCascadeShadowCount);
    t.Field("inHomeCascadeShadowPercent", &SetResolutionShadow::inHomeCascadeShadowPercent);
    // A whole record as one field. Its type has a Describe of its own and is registered in the
    // list at the end of the file.
    t.Field("kestalNativeShadowSet", &SetResolutionShadow::kestalNativeShadowSet);
}

void SetEffect::Describe(TypeBuilder<SetEffect>& t)
{
    // Fourteen fields come before the tags. The two that the header declares first,
    // effectMatQuality and lowDeviceMode, are the fifth and the ninth here.
    t.Name("Draxen.Quality.SetEffect").Base<SetDetailQuality>();
    t.Field("particleSystemLimit", &SetEffect::particleSystemLimit);
    t.Field("effectMaxCount", &SetEffect::effectMaxCount);
    t.Field("effetCountLevel", &SetEffect::effetCountLevel);
    t.Field("ufxIsPlayable", &SetEffect::ufxIsPlayable);
    t.Field("effectMatQuality", &SetEffect::effectMatQuality);
    t.Field("maxSkillEffectCount", &SetEffect::maxSkillEffectCount);
    t.Field("maxHitEffectcount", &SetEffect::maxHitEffectcount);
    t.Field("maxDamageNumberCount", &SetEffect::maxDamageNumberCount);
    t.Field("lowDeviceMode", &SetEffect::lowDeviceMode);
    t.Field("maxHitCount", &SetEffect::maxHitCount);
    t.Field("uiBkgBlur", &SetEffect::uiBkgBlur);
    t.Field("uiGodRay", &SetEffect::uiGodRay);
    t.Field("uiHalo", &SetEffect::uiHalo);
    t.Field("uiFabric", &SetEffect::uiFabric);
}

void SetPostProcess::Describe(TypeBuilder<SetPostProcess>& t)
{
    // Eighteen fields come before the tags. An insertion in the middle shifts each later one: a
    // new entry after radialBlurOn would move bloomQuality from slot 7 to slot 8, and scripts
    // still sending the old layout would fill the wrong members.
    t.Name("Draxen.Quality.SetPostProcess").Base<SetDetailQuality>();
    t.Field("radialBlurOn", &SetPostProcess::radialBlurOn);
    t.Field("gaussianBlur", &SetPostProcess::gaussianBlur);
    t.Field("simpleBlindness", &SetPostProcess::simpleBlindness);
    t.Field("simpleUnderWater", &SetPostProcess::simpleUnderWater);
    t.Field("sunShaftsOn", &SetPostProcess::sunShaftsOn);
    t.Field("sunShaftsLevel", &SetPostProcess::sunShaftsLevel);
    t.Field("sunShaftsCloudOcclusion", &SetPostProcess::sunShaftsCloudOcclusion);
    t.Field("bloomQuality", &SetPostProcess::bloomQuality);
    t.Field("zoviBloom", &SetPostProcess::zoviBloom);
    t.Field("zoviAO", &SetPostProcess::zoviAO);
    t.Field("gtaoLevel", &SetPostProcess::gtaoLevel);
    t.Field("specialFXAA", &SetPostProcess::specialFXAA);
    t.Field("ssgiLevel", &SetPostProcess::ssgiLevel);
    // The level that ShaderQuality later picks up as its postFXMatQuality.
    t.Field("postFXMatQuality", &SetPostProcess::postFXMatQuality);
    t.Field("photographSuperResolution", &SetPostProcess::photographSuperResolution);
    t.Field("uvnoiseLevel", &SetPostProcess::uvnoiseLevel);
    t.Field("clearcolorLevel", &SetPostProcess::clearcolorLevel);
    t.Field("dissolveConvertDepthOn", &SetPostProcess::dissolveConvertDepthOn);
}

void SetClassicPostProcess::Describe(TypeBuilder<SetClassicPostProcess>& t)
{
    // The base is declared here as for the other records, so the type has the two tags even though
    // the scripts send only the four switches. With the tags placed after the fields, the switches
    // keep slots 0 to 3 either way.
    t.Name("Draxen.Quality.SetClassicPostProcess").Base<SetDetailQuality>();
    t.Field("dofOpen", &SetClassicPostProcess::dofOpen);
    t.Field("bloomOpen", &SetClassicPostProcess::bloomOpen);
    t.Field("rtcoreOpen", &SetClassicPostProcess::rtcoreOpen);
    t.Field("rayTracingOpen", &SetClassicPostProcess::rayTracingOpen);
}

// A constant at namespace scope is initialised without a call from this file. A type left out of
// the list would still compile, but its Describe would have no use here. KestalNativeShadowSet
// stands before SetResolutionShadow, which has a field of that type.
static const Registered<SetResolutionScreen, KestalNativeShadowSet, SetResolutionShadow, SetEffect, SetPostProcess,
                        SetClassicPostProcess>
    registered;

}
