/*
 * Holds plain data: records whose member initialisers are the values that apply until something
 * writes others. The records that derive from SetDetailQuality pass it a tag, while the texture
 * streaming record has no base and sits by value inside SetCache. Each record declares a static
 * Describe, which fixes the slots of its fields for the scripts, so a new field needs an entry
 * there as well as a declaration here. The records do not check their values, so whoever reads one
 * has to cope with the numbers it finds.
 */
#pragma once

#include "render/quality/set_detail_quality.h"
#include "weather/models/quality_model.h"

// The quality settings of the scene, sound and the caches.

namespace Draxen::Quality
{

struct SetSceneCount : SetDetailQuality {
    // The tag goes into detailType of the base; childDetailType starts as "default".
    SetSceneCount() : SetDetailQuality("scene_count") {}

    // The view and fish scales start at 1, the neutral factor, so an unfilled record neither thins
    // out nor adds anything.
    float sceneViewScale = 1;
    bool runHideSmall = false;
    float hideSmallDistance = 18;
    float fishCountScale = 1;  // of flocks
    float fishCullScale = 1;

    // Nothing here reads these.
    int extraLoadObjectCount = 800;  // synchronous loads beyond the base
    bool streamHighTick = false;
    int prefabInstantiateLimit = 10;  // per frame
    int nogoInstantiateLimit = 10;
    float grassDisplayCutScene = 1;
    float allGrassScale = 1;
    float grassLODScale = 1;
    bool moveLoad = false;

    static void Describe(TypeBuilder<SetSceneCount>& t);
};

struct SetSceneTex : SetDetailQuality {
    SetSceneTex() : SetDetailQuality("scene_tex") {}

    // Nothing here reads these.
    AnisotropicTextures anisotropicTextures = AnisotropicTextures::PerTexture;
    float homeTerrianPixelError = 10;

    static void Describe(TypeBuilder<SetSceneTex>& t);
};

struct SetSceneMat : SetDetailQuality {
    SetSceneMat() : SetDetailQuality("scene_mat") {}

    bool screenSpacePlanarReflection = false;
    bool loadDirectionalTexture = true;
    bool swimWaveOn = false;
    bool flowmapOn = false;
    bool screenSpaceReflection = false;
    bool mirrorReflectionOn = true;
    // Each kind of reflection has a size of its own, so one can be lowered without touching the
    // others. If the factor is applied to both sides, 0.5 turns 1920 x 1080 into 960 x 540, a
    // quarter of the pixels.
    float screenSpaceReflectionRTSize = 0.5f;
    float mirrorReflectionRtSize = 0.5f;
    float ssprRTSize = 1;  // of the planar reflection
    WaterMatLevel waterMatLevel = WaterMatLevel::LV_0_PC_FULL_GRAB_DETPH;
    // ShaderQuality converts this and sceneMatQuality to int, so the numeric values of
    // MaterialQuality matter and not just the names.
    MaterialQuality grassMatQuality = MaterialQuality::Normal;
    MaterialQuality sceneMatQuality = MaterialQuality::Normal;
    LODCrossfadeLevel lodCrossfadeLevel = LODCrossfadeLevel::NONE;
    Weather::QualityModel weatherQuality;
    int pixelLightCount = 0;
    int showModeLightCount = 0;  // per-pixel lights while a character is shown
    bool volumetricLightmapOn = true;
    bool lodOceanOn = true;
    bool fftOceanOn = true;
    bool waterSSROn = false;
    bool causticsEnabled = true;
    bool underWaterParticlesOn = true;

    // Nothing here reads these.
    bool waterRuntimeReflection = false;
    bool zoviWaterReflection = true;
    bool uiAvatarReflection = false;
    CloudscapeQualityLevel cloudscapeLevel = CloudscapeQualityLevel::LV_FULL_RESOLUTION_5000M;
    bool homeRealtimePoint = true;
    bool homeTopViewRainSnow = false;
    int homeTopViewMaxNumOfRendererPerFrame = 50;
    bool homeTopViewBlur = false;
    bool homeTopViewDistort = false;

    static void Describe(TypeBuilder<SetSceneMat>& t);
};

struct SetOther : SetDetailQuality {
    SetOther() : SetDetailQuality("other_default") {}

    QualityLevel audioQuality = QualityLevel::LEVEL_0;
    int maxSoundEffectCount = 50;
    int maxAttachedSoundCount = 10;
    // With DontSync the engine does not wait for the display's vertical blank before it shows a
    // frame.
    VSyncCount vSyncCount = VSyncCount::DontSync;

    // Nothing here reads these.
    QualityLevel voiceQuality = QualityLevel::LEVEL_0;
    float maxLoadingLimitForShader = 5;
    int lod0Dis = 3;
    int lod1Dis = 5;
    int lod0PlayerNum = 5;
    int lod1PlayerNum = 10;
    float lodDisBuff = 0.5f;  // hysteresis

    static void Describe(TypeBuilder<SetOther>& t);
};

/// What the scripts give to the engine's texture streaming. Budgets are in MB.
struct KestalNativeTextureStreamingSet {
    bool textureStreaming = false;

    // Nothing here reads these.
    bool addAllCameras = true;
    float memoryBudget = 1024;
    int renderersPerFrame = 512;
    int maxLevelReduction = 2;
    int maxIORequests = 1024;
    float defaultBudget = 200;
    float charBudget = 20;
    float sceneBudget = 50;
    float effectBudget = 10;
    float layer4Budget = 10;

    static void Describe(TypeBuilder<KestalNativeTextureStreamingSet>& t);
};

struct SetCache : SetDetailQuality {
    SetCache() : SetDetailQuality("cache_default") {}

    int assetBundleCacheSize = 200;
    // Units change from field to field in this record: this one counts instances, cutsceneCharSize
    // counts characters and textureCacheSize is in MB, so the numbers cannot be compared or
    // summed.
    int cacheSize = 100;  // instances
    int entityGoCacheSize = 80;
    int cutsceneCharSize = 8;  // characters in a cutscene
    int effectCacheSize = 100;
    int animClipCacheSize = 250;

    // Nothing here reads these.
    int onlineTexCache = 10;  // downloaded textures
    bool cacheNonStreamTextureBundle = true;
    int meshCacheSize = 80;
    int textureCacheSize = 100;  // MB
    int streamLRUCapacity = 200;
    // Held by value: each SetCache owns its own set, and copying the record copies the budgets
    // with it.
    KestalNativeTextureStreamingSet textureStreamingSet;
    TextureQuality textureQuality = TextureQuality::FullRes;
    float maxSceneViewScale = 1;
    int maxOpenUIPanelCount = 10;
    bool clearMemoryWhenAnimScript = false;

    static void Describe(TypeBuilder<SetCache>& t);
};

}
