/*
 * Describes the scene, miscellaneous and cache groups of the quality settings, so that their
 * fields can be reached by name and by position. Each Describe gives the type's full name, its
 * base if it has one, and its fields in order. The registration at the end makes all six types
 * known at start-up. Nothing is applied here; these functions only list members.
 */
#include "render/quality/scene_settings.h"

#include "host/object/describe.h"

// The order of these lists is the order of the slots in the scripts' flat array.

namespace Draxen::Quality
{

// Thirteen fields. Counting from 0 within this list, sceneViewScale is at 0, streamHighTick at 2
// and fishCullScale at 12. A field inserted in the middle moves all later ones by one, so the
// scripts would have to change with it.
void SetSceneCount::Describe(TypeBuilder<SetSceneCount>& t)
{
    t.Name("Draxen.Quality.SetSceneCount").Base<SetDetailQuality>();
    t.Field("sceneViewScale", &SetSceneCount::sceneViewScale);
    t.Field("extraLoadObjectCount", &SetSceneCount::extraLoadObjectCount);
    t.Field("streamHighTick", &SetSceneCount::streamHighTick);
    t.Field("prefabInstantiateLimit", &SetSceneCount::prefabInstantiateLimit);
    t.Field("nogoInstantiateLimit", &SetSceneCount::nogoInstantiateLimit);
    t.Field("grassDisplayCutScene", &SetSceneCount::grassDisplayCutScene);
    t.Field("allGrassScale", &SetSceneCount::allGrassScale);
    t.Field("runHideSmall", &SetSceneCount::runHideSmall);
    t.Field("hideSmallDistance", &SetSceneCount::hideSmallDistance);
    t.Field("grassLODScale", &SetSceneCount::grassLODScale);
    t.Field("moveLoad", &SetSceneCount::moveLoad);
    t.Field("fishCountScale", &SetSceneCount::fishCountScale);
    t.Field("fishCullScale", &SetSceneCount::fishCullScale);
}

// A short list, but the rule is the same: swapping the two lines swaps their slots.
void SetSceneTex::Describe(TypeBuilder<SetSceneTex>& t)
{
    t.Name("Draxen.Quality.SetSceneTex").Base<SetDetailQuality>();
    t.Field("anisotropicTextures", &SetSceneTex::anisotropicTextures);
    // The string repeats the member's spelling exactly. Correcting it on one side only would
    // separate the name from the one that others look up.
    t.Field("homeTerrianPixelError", &SetSceneTex::homeTerrianPixelError);
}

// The longest list, with 31 fields, and not sorted by kind: switches, sizes and levels are mixed.
// The reflection sizes, for example, come after all the reflection switches except waterSSROn,
// which stands much later. Don't regroup them for tidiness, since that would move slots.
void SetSceneMat::Describe(TypeBuilder<SetSceneMat>& t)
{
    t.Name("Draxen.Quality.SetSceneMat").Base<SetDetailQuality>();
    t.Field("waterRuntimeReflection", &SetSceneMat::waterRuntimeReflection);
    t.Field("screenSpacePlanarReflection", &SetSceneMat::screenSpacePlanarReflection);
    t.Field("loadDirectionalTexture", &SetSceneMat::loadDirectionalTexture);
    t.Field("swimWaveOn", &SetSceneMat::swimWaveOn);
    t.Field("flowmapOn", &SetSceneMat::flowmapOn);
    t.Field("zoviWaterReflection", &SetSceneMat::zoviWaterReflection);
    t.Field("uiAvatarReflection", &SetSceneMat::uiAvatarReflection);
    t.Field("screenSpaceReflection", &SetSceneMat::screenSpaceReflection);
    t.Field("mirrorReflectionOn", &SetSceneMat::mirrorReflectionOn);
    // The three sizes stand together at positions 10 to 12 of this list, counted from 0, and not
    // beside the switches they resemble.
    t.Field("screenSpaceReflectionRTSize", &SetSceneMat::screenSpaceReflectionRTSize);
    t.Field("mirrorReflectionRtSize", &SetSceneMat::mirrorReflectionRtSize);
    t.Field("ssprRTSize", &SetSceneMat::ssprRTSize);
    t.Field("waterMatLevel", &SetSceneMat::waterMatLevel);
    t.Field("grassMatQuality", &SetSceneMat::grassMatQuality);
    t.Field("sceneMatQuality", &SetSceneMat::sceneMatQuality);
    t.Field("lodCrossfadeLevel", &SetSceneMat::lodCrossfadeLevel);
    t.Field("weatherQuality", &SetSceneMat::weatherQuality);
    t.Field("pixelLightCount", &SetSceneMat::pixelLightCount);
    t.Field("showModeLightCount", &SetSceneMat::showModeLightCount);
    t.Field("volumetricLightmapOn", &SetSceneMat::volumetricLightmapOn);
    t.Field("lodOceanOn", &SetSceneMat::lodOceanOn);
    t.Field("fftOceanOn", &SetSceneMat::fftOceanOn);
    t.Field("waterSSROn", &SetSceneMat::waterSSROn);
    t.Field("cloudscapeLevel", &SetSceneMat::cloudscapeLevel);
    t.Field("causticsEnabled", &SetSceneMat::causticsEnabled);
    t.Field("underWaterParticlesOn", &SetSceneMat::underWaterParticlesOn);
    t.Field("homeRealtimePoint", &SetSceneMat::homeRealtimePoint);
    t.Field("homeTopViewRainSnow", &SetSceneMat::homeTopViewRainSnow);
    t.Field("homeTopViewMaxNumOfRendererPerFrame", &SetSceneMat::homeTopViewMaxNumOfRendererPerFrame);
    t.Field("homeTopViewBlur", &SetSceneMat::homeTopViewBlur);
    t.Field("homeTopViewDistort", &SetSceneMat::homeTopViewDistort);
}

// Eleven fields. The values for sound come first, then the synchronization and shader limits, then
// the levels of detail.
void SetOther::Describe(TypeBuilder<SetOther>& t)
{
    t.Name("Draxen.Quality.SetOther").Base<SetDetailQuality>();
    t.Field("audioQuality", &SetOther::audioQuality);
    t.Field("voiceQuality", &SetOther::voiceQuality);
    t.Field("maxSoundEffectCount", &SetOther::maxSoundEffectCount);
    t.Field("maxAttachedSoundCount", &SetOther::maxAttachedSoundCount);
    t.Field("vSyncCount", &SetOther::vSyncCount);
    t.Field("maxLoadingLimitForShader", &SetOther::maxLoadingLimitForShader);
    // The distances for both levels come before the player numbers for both levels, so the two
    // values of one level aren't neighbours: lod0Dis is at position 6 and lod0PlayerNum at 8,
    // counted from 0.
    t.Field("lod0Dis", &SetOther::lod0Dis);
    t.Field("lod1Dis", &SetOther::lod1Dis);
    t.Field("lod0PlayerNum", &SetOther::lod0PlayerNum);
    t.Field("lod1PlayerNum", &SetOther::lod1PlayerNum);
    t.Field("lodDisBuff", &SetOther::lodDisBuff);
}

// The only type here without SetDetailQuality as its base, so it has just the eleven fields listed
// below.
void KestalNativeTextureStreamingSet::Describe(TypeBuilder<KestalNativeTextureStreamingSet>& t)
{
    t.Name("Draxen.Quality.KestalNativeTextureStreamingSet");
    t.Field("textureStreaming", &KestalNativeTextureStreamingSet::textureStreaming);
    t.Field("addAllCameras", &KestalNativeTextureStreamingSet::addAllCameras);
    t.Field("memoryBudget", &KestalNativeTextureStreamingSet::memoryBudget);
    t.Field("renderersPerFrame", &KestalNativeTextureStreamingSet::renderersPerFrame);
    t.Field("maxLevelReduction", &KestalNativeTextureStreamingSet::maxLevelReduction);
    t.Field("maxIORequests", &KestalNativeTextureStreamingSet::maxIORequests);
    // The five budgets that start here are separate from memoryBudget above, which has its own
    // slot at position 2, counted from 0.
    t.Field("defaultBudget", &KestalNativeTextureStreamingSet::defaultBudget);
    t.Field("charBudget", &KestalNativeTextureStreamingSet::charBudget);
    t.Field("sceneBudget", &KestalNativeTextureStreamingSet::sceneBudget);
    t.Field("effectBudget", &KestalNativeTextureStreamingSet::effectBudget);
    t.Field("layer4Budget", &KestalNativeTextureStreamingSet::layer4Budget);
}

// Sixteen fields. Most are sizes, but some switches and a quality value stand between them, so the
// type of a slot can't be told from its neighbours.
void SetCache::Describe(TypeBuilder<SetCache>& t)
{
    t.Name("Draxen.Quality.SetCache").Base<SetDetailQuality>();
    t.Field("onlineTexCache", &SetCache::onlineTexCache);
    t.Field("assetBundleCacheSize", &SetCache::assetBundleCacheSize);
    t.Field("cacheNonStreamTextureBundle", &SetCache::cacheNonStreamTextureBundle);
    t.Field("cacheSize", &SetCache::cacheSize);
    t.Field("entityGoCacheSize", &SetCache::entityGoCacheSize);
    t.Field("cutsceneCharSize", &SetCache::cutsceneCharSize);
    t.Field("effectCacheSize", &SetCache::effectCacheSize);
    t.Field("meshCacheSize", &SetCache::meshCacheSize);
    t.Field("textureCacheSize", &SetCache::textureCacheSize);
    t.Field("streamLRUCapacity", &SetCache::streamLRUCapacity);
    t.Field("animClipCacheSize", &SetCache::animClipCacheSize);
    // At position 11 in this list, counted from 0. It lies between plain cache values, so moving
    // it would also shift the four fields after it.
    t.Field("textureStreamingSet", &SetCache::textureStreamingSet);
    t.Field("textureQuality", &SetCache::textureQuality);
    t.Field("maxSceneViewScale", &SetCache::maxSceneViewScale);
    t.Field("maxOpenUIPanelCount", &SetCache::maxOpenUIPanelCount);
    t.Field("clearMemoryWhenAnimScript", &SetCache::clearMemoryWhenAnimScript);
}

// Constructed during static initialization. A type that has a Describe but is missing from this
// list isn't registered by this file's code.
static const Registered<SetSceneCount, SetSceneTex, SetSceneMat, SetOther, KestalNativeTextureStreamingSet, SetCache> registered;

}
