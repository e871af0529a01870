-- How much the device draws. A level is handed to the client in one block; the appliers then push it to where it acts.

local arrays = require "arrays"
local format = require "utils.quality_format"
local levels = require "data.quality_levels"

local AppFacade = Draxen.AppFacade

clientQualityUtils = {}

local level, settings  -- the one in force, and all its values by name
local usualLevel       -- the name of the one to which the game returns after free walks

local function drawsBySoftware()
    local device = Draxen.SDK.SdkDeviceInfo.AndroidGraphicsDeviceName()
    return device:find("^llvmpipe") ~= nil or device:find("^softpipe") ~= nil
end

local function levelForThisDevice()
    local quality = AppFacade.qualityManager
    if drawsBySoftware() then return "software" end
    if quality:IsEmulator() or quality:GetDPI() < 300 then return "low" end
    return quality:CheckIsAndroidPad() and "super" or "high"
end

local function applyScreen(quality, screen, post)
    quality:OnApplyStaticRenderQuality(screen.staticRenderRTSize)
    quality:OnApplySavingPowerDynamicResolutionQuality(screen.savingPowerDynamicResolution)
    quality:OnApplyEffectDynamicResolutionQuality(screen.effectDynamicResolution)
    quality:OnApplyEffectMaxDynamicResolutionQuality(screen.effectMaxDynamicResolution)
    quality:OnApplyEffectMinDynamicResolutionQuality(screen.effectMinDynamicResolution)
    quality:OnApplyBloomQuality(post.bloomQuality, settings.bloomOpen)
    quality:OnApplyDepthOfField(settings.dofOpen)
    quality:OnApplyAOQuality(post.gtaoLevel)
    quality:OnApplyScreenSpaceGI(post.ssgiLevel)
    quality:OnApplySunShafts(post.sunShaftsOn, post.sunShaftsLevel)
    quality:OnApplyRadialBlur(post.radialBlurOn)
    quality:OnApplyGaussianBlur(post.gaussianBlur)
    quality:OnApplyUnderWaterQuality(post.simpleUnderWater)
end

local function applyEffects(quality, effect)
    AppFacade.effectManager:InitMaxSkillEffect(effect.maxSkillEffectCount, effect.maxHitEffectcount, false)
    quality:OnApplyUIBkgBlur(effect.uiBkgBlur)
    quality:OnApplyUIGodray(effect.uiGodRay)
    quality:OnApplyUIHalo(effect.uiHalo)
    quality:OnApplyUIFabric(effect.uiFabric)
end

local function applyScene(quality, count, look)
    quality:OnApplySceneViewScale(count.sceneViewScale)
    quality:OnApplyExtraLoadObjectCount(count.extraLoadObjectCount)
    quality:OnApplyInstantiateLimit(count.prefabInstantiateLimit, count.nogoInstantiateLimit,
                                    settings.charCount.entityShellInstantiateLimit)
    quality:OnApplyGrassQuality(count.grassDisplayCutScene, count.allGrassScale, count.grassLODScale)
    quality:OnApplyFishCountQualityChanged()
    quality:OnApplyLoadDirectionalTexture(look.loadDirectionalTexture)
    quality:OnApplyCloudscapeQualityLevel(look.cloudscapeLevel)
    quality:OnApplyFlowmap(look.flowmapOn)
    quality:OnApplyWaterSSR(look.waterSSROn)
    quality:OnApplyScreenSpaceReflectionLevel(look.screenSpaceReflection)
    Draxen.ScreenSpacePlanarReflection.SSPRLutCompute.EnableSSPR(look.screenSpacePlanarReflection)
    quality:OnApplyWeatherQuality()
    quality:EnableCustomPointLight(look.homeRealtimePoint)
    quality:OnApplyTerrainPixelErrorLevel(settings.sceneTex.homeTerrianPixelError)
end

local function applyCharacters(quality, anim, look)
    quality:OnApplyCharacterLodDistance()
    quality:OnApplyDynamicBoneQuality(anim.dynamicBoneQuality)
    quality:OnApplyAnimationQuality(anim.animationQuality)
    quality:RefreshApplyAnimatorLOD()
    Draxen.TopLogos.TopLogoManager.InitConfig(settings.charCount.toplogoUpdateLimitCount, 2)
    quality:OnApplySeparableSSS(look.characterSkinSSS)
    quality:OnApplyVolumetricLightmap(look.volumetricLightmapOn, look.volumetricShadowmapOn, settings.sceneMat.volumetricLightmapOn)
end

local function applyShaders(s)
    AppFacade.resManager:SetShaderQuality(Draxen.Quality.ShaderQuality.New(s.effect.effectMatQuality, s.sceneMat.grassMatQuality,
        s.sceneMat.sceneMatQuality, s.charMat.characterMatQuality, s.postProcess.postFXMatQuality))
end

--- What lives on the world camera, and so is lost with it.
function clientQualityUtils.applyToCamera()
    local quality = AppFacade.qualityManager
    quality:InitResolutionLevel()
    quality:OnApplyAAQuality(level.antiAliasing)
    quality:OnApplyWaterMat(settings.sceneMat.waterMatLevel)
    quality:OnDepthSamplingStateChanged()
    quality:OnMainLightChanged(Host.RenderSettings.sun)  -- the display stage leaves its own light in its place
    quality:InitShadowLevel()
end

--- The client only remembers it.
local function applyFps(quality, framesPerSecond)
    quality:SetFps(framesPerSecond)
    Host.Application.targetFrameRate = framesPerSecond
end

--- Hands a level over as a flat array, or `byName` as a table, and applies it. Returns the name of the one before.
function clientQualityUtils.setLevel(name, byName)
    local quality, before = AppFacade.qualityManager, clientQualityUtils.levelName
    level, settings, clientQualityUtils.levelName = levels[name], format.named(levels[name]), name
    if byName then
        quality:ApplyQuality(settings)
    else
        quality:ApplyQualityNew(arrays.lend(format.flat(settings)))
    end
    quality:SetPlatform(level.platform)
    quality:ChangeQualityLevel(level.number)
    applyFps(quality, level.fps)

    applyShaders(settings)
    applyScreen(quality, settings.resolutionScreen, settings.postProcess)
    applyEffects(quality, settings.effect)
    applyScene(quality, settings.sceneCount, settings.sceneMat)
    applyCharacters(quality, settings.charAnim, settings.charMat)
    clientQualityUtils.applyToCamera()
    quality:OnCustomQualityApply()
    return before
end

--- Called at the start, and by the client for each new main player but that of a free walk.
function clientQualityUtils.initQuality()
    if usualLevel or not level then clientQualityUtils.setLevel(usualLevel or levelForThisDevice()) end
    usualLevel = nil
    AppFacade.qualityManager:InitAction()
end

--- For free walks: `quality` is from 0 to 5, and the next level below it counts. Without a graphics card there is none above
--- that for such devices.
function clientQualityUtils.setFreeWalkQuality(platform, quality)
    if drawsBySoftware() then quality = math.min(quality, levels.software.number) end
    local chosen = "low"
    for name, other in pairs(levels) do
        if other.number <= quality and other.number > levels[chosen].number then chosen = name end
    end
    usualLevel = usualLevel or clientQualityUtils.levelName
    clientQualityUtils.setLevel(chosen)
    AppFacade.qualityManager:SetPlatform(platform)
end

function clientQualityUtils.applyCacheSizes()
    local cache = settings.cache
    AppFacade.qualityManager:OnApplyCacheSize(cache.cacheSize, cache.effectCacheSize, cache.meshCacheSize, cache.textureCacheSize,
        cache.streamLRUCapacity, cache.entityGoCacheSize, cache.assetBundleCacheSize, cache.cacheNonStreamTextureBundle,
        cache.animClipCacheSize)
end

function clientQualityUtils.onApplyNativeShadowsSettings()
    local shadows, engine = settings.resolutionShadow.kestalNativeShadowSet, Draxen.Quality.QualitySettingReType
    engine.shadows, engine.shadowResolution = shadows.shadows, shadows.shadowResolution
    engine.shadowProjection, engine.shadowmaskMode = shadows.shadowProjection, shadows.shadowmaskMode
    Host.QualitySettings.shadowDistance = shadows.shadowDistance
end

function clientQualityUtils.onApplyShadowQuality() AppFacade.qualityManager:OnApplyShadowQuality() end

function clientQualityUtils.setFps(framesPerSecond)
    applyFps(AppFacade.qualityManager, framesPerSecond)
    clientQualityUtils.onApplyFpsLimit()
end

clientQualityUtils.getEnableCharacterShadowAlwaysOn = always(false)

noteCalls(clientQualityUtils, "clientQualityUtils.", [[
    onApplyFpsLimit()
    enableCustomShadow(isOn)
    loadSwitchShader()
]])

return clientQualityUtils
