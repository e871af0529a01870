-- The settings of a quality level with their usual values, in the order of the flat array's slots, and the two formats in
-- which the client takes them.

local format = {}

local function record(fields) return {fields = fields} end
local function tagged(fields) return {fields = fields, isTagged = true} end  -- two unused slots follow it

local weather = record {
    {"rainDropReduce", 1}, {"rainMistReduce", 1}, {"rainSplashReduce", 1}, {"rainScreenReduce", 1}, {"snowDropReduce", 1},
}

local nativeShadows = record {
    {"shadows", 0}, {"shadowResolution", 0}, {"shadowProjection", 0}, {"shadowDistance", 10}, {"shadowmaskMode", 0},
    {"shadowNearPlaneOffset", 2}, {"shadowCascades", 0}, {"shadowCascade2Split", 0.333},
    {"shadowCascade4Split", {0.067, 0.2, 0.467}},
}

local textureStreaming = record {
    {"textureStreaming", false}, {"addAllCameras", true}, {"memoryBudget", 1024}, {"renderersPerFrame", 512},
    {"maxLevelReduction", 2}, {"maxIORequests", 1024}, {"defaultBudget", 200}, {"charBudget", 20}, {"sceneBudget", 50},
    {"effectBudget", 10}, {"layer4Budget", 10},
}

local layout = record {
    {"resolutionScreen", tagged {
        {"resolution", 264}, {"staticRenderRTSize", 0.75}, {"uiAvatarSizeLevel", 2}, {"uiAvatarSizeScale", 1},
        {"uiAvatarMSAALevel", 1}, {"superResolution", false}, {"forceAnisotropy", false}, {"enableDynamicResolution", true},
        {"savingPowerDynamicResolution", 0.85}, {"effectDynamicResolution", 0.85}, {"effectMaxDynamicResolution", 0.9},
        {"effectMinDynamicResolution", 0.75}, {"guildTalentShowSceneAvatarRTLevel", 0}, {"uiAvatarRTResize", 0.5},
    }},
    {"resolutionShadow", tagged {
        {"useShadowMapDecalPlane", false}, {"shadowMapDecalMaxSoftness", 0.002}, {"shadowMapDecalMinSoftness", 0.002},
        {"shadowMapDecalLengthMul", 3}, {"characterShadowQuality", 2}, {"extraShadowMapResolution", 2},
        {"lowShadowQuality", 0}, {"shadowDistanceMax", 15}, {"shadowDistanceMin", 10}, {"bossShadowDistanceMul", 0},
        {"shadowDistanceCutScene", 25}, {"shadowDistanceDialog", 10}, {"shadowCastingOnEntityLimit", 10}, {"shadowQuality", 1},
        {"zoviShadowResolution", 1}, {"dialogueShadowResolution", 1}, {"uiAvatarShadowResolution", 1},
        {"shadowMapDecalSoftShadowLevel", 0}, {"closeSoftShadowLevel", 0}, {"farSoftShadowLevel", 2},
        {"staticShadowMaxAABBTestPerFrameConut", 30}, {"staticShadowMaxRenderPerFrameConut", 30},
        {"staticShadowMaxCameraRenderObjectPerFrameCount", 4}, {"staticShadowMaxCameraRenderGroundPerFrameCount", 4},
        {"staticShadowMapSize", 2048}, {"staticShadowCascadeCount", 4}, {"staticShadowBiasVector4", {0, 0, 0, 0}},
        {"staticShadowSoftness", 0.001}, {"staticShadowCascadeMeter", {0, 0, 0}}, {"staticShadowSoftnessLevel", 2},
        {"inHomeShadowDistanceMul", 0}, {"inHomeCascadeShadowCount", 0}, {"inHomeCascadeShadowPercent", {0, 0, 0}},
        {"kestalNativeShadowSet", nativeShadows},
    }},
    {"charCount", tagged {
        {"characterLimit", 25}, {"battleCharacterScale", 2}, {"npcLimit", 20}, {"monsterLimit", 20},
        {"toplogoUpdateLimitCount", 200}, {"aoiCharacterLimit", 150}, {"battleToplogoUpdateLimitCount", 150},
        {"battleAOICharacterLimit", 150}, {"socialPlatformLimit", 3}, {"musicBoxLimit", 2}, {"musicSpriteLimit", 5},
        {"entityShellInstantiateLimit", 10},
    }},
    {"charMeshTex", tagged {
        {"mainPlayerLod1Distance", 6}, {"mainPlayerLod2Distance", 20}, {"otherPlayerLod1Distance", 6},
        {"otherPlayerLod2Distance", 15}, {"specialNpcLod1Distance", 6}, {"specialNpcLod2Distance", 15},
        {"furShaderLod0MaxCount", 2}, {"furShaderLOD1Distance", 8}, {"furShaderLOD2Distance", 15}, {"furShaderLevel", 1},
        {"mainPlayerRideFlyLOD1Distance", 6}, {"mainPlayerRideFlyLOD2Distance", 20}, {"rideFlyLOD1Distance", 0},
        {"rideFlyLOD2Distance", 15}, {"mainPlayerWeaponLOD1Distance", 15}, {"weaponLOD1Distance", 15},
        {"mainPlayerDecorationLOD1Distance", 15}, {"decorationLOD1Distance", 15}, {"decorationCullDistance", 25},
        {"UIAvatarHDHair", true}, {"photographHDHair", true}, {"cutsceneHDMainPlayer", true}, {"npcHDHair", false},
        {"mainPlayerEffectLevelLimit", 1}, {"mainPlayerEffectMaterialLimit", 1}, {"zoviCloseCamera", true},
        {"zoviHighQualityCollision", true}, {"uiavatarTriangleSortOn", false}, {"zoviTriangleSortOn", false},
        {"closeShotTriangleSortOn", false}, {"localNpcTriangleSortOn", false}, {"bigWorldHairTriangleSortOn", false},
    }},
    {"charMat", tagged {
        {"characterMatQuality", 3}, {"characterSkinSSS", 0}, {"characterSkinSSSInGame", false}, {"volumetricLightmapOn", true},
        {"volumetricShadowmapOn", true},
    }},
    {"charAnim", tagged {
        {"isOpenFootIK", true}, {"quadIKLevel", 1}, {"quadIKNum", 1}, {"dynamicBoneQuality", 2},
        {"dynamicBoneEntityCount", 10}, {"dynamicBoneHighCollisionEntityCount", 10}, {"dynamicBoneLOD0SkipFrame", 1},
        {"dynamicBoneLOD1SkipFrame", 1}, {"dynamicBoneLOD2SkipFrame", 1}, {"clothEntityCount", 1},
        {"clothSolverMaxPartcileCount", 1000}, {"clothSolverMinPartcileCount", 500}, {"clothSolverMaxFrequency", 240},
        {"clothSolverMinFrequency", 120}, {"clothSolverMaxFrequencyInUI", 240}, {"clothSolverMinFrequencyInUI", 120},
        {"clothUsePreUpdateSimulation", false}, {"clothEnableGroundCollision", false}, {"clothUseVirtualParticleCount", 500},
        {"clothEnableContinueCollisionCount", 500}, {"ropeQuality", 2}, {"lod0BoneNum", 4}, {"lod1BoneNum", 2},
        {"lod2BoneNum", 1}, {"animationSperateFrameInit", false}, {"animationMaxInitTime", 0}, {"animatorLodLevel", 0},
        {"animatorLodMaxMSPerFrame", 0}, {"animatorLodMaxSkipFrame", 0}, {"animatorLod2SkipFrameDisatnce", 0},
        {"animatorLod3SkipFrameDisatnce", 0}, {"animationQuality", 0}, {"blendWeights", 1},
    }},
    {"sceneCount", tagged {
        {"sceneViewScale", 1}, {"extraLoadObjectCount", 800}, {"streamHighTick", false}, {"prefabInstantiateLimit", 10},
        {"nogoInstantiateLimit", 10}, {"grassDisplayCutScene", 1}, {"allGrassScale", 1}, {"runHideSmall", false},
        {"hideSmallDistance", 18}, {"grassLODScale", 1}, {"moveLoad", false}, {"fishCountScale", 1}, {"fishCullScale", 1},
    }},
    {"sceneTex", tagged {
        {"anisotropicTextures", 1}, {"homeTerrianPixelError", 10},
    }},
    {"sceneMat", tagged {
        {"waterRuntimeReflection", false}, {"screenSpacePlanarReflection", false}, {"loadDirectionalTexture", true},
        {"swimWaveOn", false}, {"flowmapOn", false}, {"zoviWaterReflection", true}, {"uiAvatarReflection", false},
        {"screenSpaceReflection", false}, {"mirrorReflectionOn", true}, {"screenSpaceReflectionRTSize", 0.5},
        {"mirrorReflectionRtSize", 0.5}, {"ssprRTSize", 1}, {"waterMatLevel", 0}, {"grassMatQuality", 3},
        {"sceneMatQuality", 3}, {"lodCrossfadeLevel", 0}, {"weatherQuality", record {{"_settings", weather}}},
        {"pixelLightCount", 4}, {"showModeLightCount", 0}, {"volumetricLightmapOn", true}, {"lodOceanOn", true},
        {"fftOceanOn", true}, {"waterSSROn", false}, {"cloudscapeLevel", 25105288}, {"causticsEnabled", true},
        {"underWaterParticlesOn", true}, {"homeRealtimePoint", true}, {"homeTopViewRainSnow", false},
        {"homeTopViewMaxNumOfRendererPerFrame", 50}, {"homeTopViewBlur", false}, {"homeTopViewDistort", false},
    }},
    {"effect", tagged {
        {"particleSystemLimit", 20}, {"effectMaxCount", 100}, {"effetCountLevel", 1}, {"ufxIsPlayable", true},
        {"effectMatQuality", 3}, {"maxSkillEffectCount", 30}, {"maxHitEffectcount", 6}, {"maxDamageNumberCount", 20},
        {"lowDeviceMode", false}, {"maxHitCount", 3}, {"uiBkgBlur", false}, {"uiGodRay", false}, {"uiHalo", false},
        {"uiFabric", false},
    }},
    {"postProcess", tagged {
        {"radialBlurOn", true}, {"gaussianBlur", false}, {"simpleBlindness", false}, {"simpleUnderWater", false},
        {"sunShaftsOn", false}, {"sunShaftsLevel", 0}, {"sunShaftsCloudOcclusion", true}, {"bloomQuality", 4},
        {"zoviBloom", 2}, {"zoviAO", false}, {"gtaoLevel", 0}, {"specialFXAA", false}, {"ssgiLevel", 0},
        {"postFXMatQuality", 3}, {"photographSuperResolution", 1}, {"uvnoiseLevel", 0}, {"clearcolorLevel", 0},
        {"dissolveConvertDepthOn", false},
    }},
    {"other", tagged {
        {"audioQuality", 0}, {"voiceQuality", 0}, {"maxSoundEffectCount", 50}, {"maxAttachedSoundCount", 10},
        {"vSyncCount", 0}, {"maxLoadingLimitForShader", 5}, {"lod0Dis", 3}, {"lod1Dis", 5}, {"lod0PlayerNum", 5},
        {"lod1PlayerNum", 10}, {"lodDisBuff", 0.5},
    }},
    {"cache", tagged {
        {"onlineTexCache", 10}, {"assetBundleCacheSize", 200}, {"cacheNonStreamTextureBundle", true}, {"cacheSize", 100},
        {"entityGoCacheSize", 80}, {"cutsceneCharSize", 8}, {"effectCacheSize", 100}, {"meshCacheSize", 80},
        {"textureCacheSize", 100}, {"streamLRUCapacity", 200}, {"animClipCacheSize", 250},
        {"textureStreamingSet", textureStreaming}, {"textureQuality", 0}, {"maxSceneViewScale", 1},
        {"maxOpenUIPanelCount", 10}, {"clearMemoryWhenAnimScript", false},
    }},
    {"dofOpen", true}, {"bloomOpen", true}, {"rtcoreOpen", true}, {"rayTracingOpen", true},
}

local function isRecord(value) return type(value) == "table" and value.fields ~= nil end

local function fill(part, changes)
    local named = {}
    for _, field in ipairs(part.fields) do
        local name, usual = field[1], field[2]
        if isRecord(usual) then
            named[name] = fill(usual, changes[name] or {})
        elseif changes[name] ~= nil then
            named[name] = changes[name]
        else
            named[name] = usual
        end
    end
    return named
end

local function flatten(part, named, slots)
    for _, field in ipairs(part.fields) do
        local value = named[field[1]]
        if isRecord(field[2]) then
            flatten(field[2], value, slots)
        elseif type(value) == "table" then
            for _, number in ipairs(value) do table.insert(slots, number) end
        else
            table.insert(slots, value)
        end
    end
    for _ = 1, part.isTagged and 2 or 0 do table.insert(slots, 0) end
    return slots
end

--- All settings by name: the usual ones, but for `changes`.
function format.named(changes) return fill(layout, changes) end

function format.flat(named) return flatten(layout, named, {}) end

return format
