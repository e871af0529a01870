-- How much the device draws. The client asks for each part when it is time to apply it.

clientQualityUtils = {}

clientQualityUtils.getEnableCharacterShadowAlwaysOn = always(false)

local NORMAL_SHADERS = 3

function clientQualityUtils.initQuality()
    local level = NORMAL_SHADERS
    Draxen.AppFacade.resManager:SetShaderQuality(Draxen.Quality.ShaderQuality.New(level, level, level, level, level))
end

function clientQualityUtils.applyCacheSizes()
    local instances, effects, meshes, textureMegabytes, streamed, entities, bundles, clips = 60, 100, 1000, 0, 0, 60, 500, 250
    Draxen.AppFacade.qualityManager:OnApplyCacheSize(instances, effects, meshes, textureMegabytes, streamed, entities, bundles, true,
                                                     clips)
end

noteCalls(clientQualityUtils, "clientQualityUtils.", [[
    onApplyNativeShadowsSettings()
    onApplyShadowQuality()
    onApplyFpsLimit()
    setFps(framesPerSecond)
    enableCustomShadow(isOn)
    loadSwitchShader()
    setFreeWalkQuality(platform, quality)
]])

return clientQualityUtils
