-- The quality levels, each as its changes to the usual settings (utils/quality_format.lua).

local CLOSE, FXAA_85, MSAA = 0, 2, 4
local SHADOW_2048, SHADOW_1024, SHADOW_512 = 1, 2, 3
local PLANE_SHADOWS, NO_PLANE_SHADOWS, HALF_BLOOM, QUARTER_BLOOM, QUICK_BLOOM = 1, 2, 0, 2, 3
local ON_HIMSELF = 0  -- the player's shadows, in a close-up
local EVERYTHING = 2  -- that is streamed
local NO_DYNAMIC_BONES, SHARP_SKIN = 0, 2
local FULL_WATER, DEPTH_ONLY_WATER, PLAIN_WATER, CLOUDS_OFF = 1, 3, 4, -2147483648

local function nativeShadows(distance)
    return {shadows = 2, shadowResolution = 3, shadowProjection = 1, shadowDistance = distance}
end
local function mediumShadows(lowShadowQuality)
    return {shadowQuality = SHADOW_1024, lowShadowQuality = lowShadowQuality, shadowDistanceMin = 40, shadowDistanceMax = 40,
            kestalNativeShadowSet = nativeShadows(40)}
end
local cache = {cacheSize = 60, meshCacheSize = 1000, textureCacheSize = 0, entityGoCacheSize = 60, assetBundleCacheSize = 500}

return {
    low = {
        platform = 3, number = 1, fps = 30, antiAliasing = CLOSE,
        resolutionScreen = {resolution = 264},
        resolutionShadow = {shadowQuality = SHADOW_512, lowShadowQuality = PLANE_SHADOWS, shadowCastingOnEntityLimit = 0,
                            kestalNativeShadowSet = nativeShadows(15)},
        charAnim = {dynamicBoneQuality = NO_DYNAMIC_BONES, clothEntityCount = 0},
        sceneCount = {allGrassScale = 0.5, fishCountScale = 0.5},
        sceneMat = {waterMatLevel = DEPTH_ONLY_WATER, cloudscapeLevel = CLOUDS_OFF, mirrorReflectionOn = false},
        effect = {lowDeviceMode = true},
        postProcess = {bloomQuality = QUICK_BLOOM, specialFXAA = true},
        cache = cache,
    },
    -- Without a graphics card each pass over the whole screen counts, and little else.
    software = {
        platform = 2, number = 2, fps = 30, antiAliasing = FXAA_85,
        resolutionScreen = {resolution = 400},
        resolutionShadow = mediumShadows(NO_PLANE_SHADOWS),
        charMat = {characterSkinSSS = SHARP_SKIN},
        charAnim = {clothEntityCount = 5},
        sceneMat = {waterMatLevel = PLAIN_WATER, cloudscapeLevel = CLOUDS_OFF},
        postProcess = {bloomQuality = QUARTER_BLOOM},
        cache = cache,
    },
    high = {
        platform = 2, number = 3, fps = 30, antiAliasing = FXAA_85,
        resolutionScreen = {resolution = 400},
        resolutionShadow = mediumShadows(PLANE_SHADOWS),
        charAnim = {clothEntityCount = 5},
        sceneMat = {waterMatLevel = FULL_WATER, lodCrossfadeLevel = EVERYTHING, screenSpacePlanarReflection = true},
        postProcess = {bloomQuality = HALF_BLOOM, gaussianBlur = true, sunShaftsOn = true},
        cache = cache,
    },
    super = {
        platform = 1, number = 5, fps = 60, antiAliasing = MSAA,
        resolutionScreen = {resolution = 400, superResolution = true},
        resolutionShadow = {shadowQuality = SHADOW_2048, shadowDistanceMin = 40, shadowDistanceMax = 60,
                            characterShadowQuality = ON_HIMSELF, kestalNativeShadowSet = nativeShadows(60)},
        charAnim = {clothEntityCount = 10},
        sceneMat = {waterMatLevel = FULL_WATER, lodCrossfadeLevel = EVERYTHING, screenSpacePlanarReflection = true, flowmapOn = true,
                    swimWaveOn = true},
        effect = {uiBkgBlur = true, uiGodRay = true, uiHalo = true, uiFabric = true},
        postProcess = {bloomQuality = HALF_BLOOM, gaussianBlur = true, sunShaftsOn = true, gtaoLevel = 2},
        cache = cache,
    },
}
