-- How much the device draws. The client asks for each part when it is time to apply it.

clientQualityUtils = {}

clientQualityUtils.getEnableCharacterShadowAlwaysOn = always(false)

noteCalls(clientQualityUtils, "clientQualityUtils.", [[
    initQuality()
    onApplyNativeShadowsSettings()
    onApplyShadowQuality()
    onApplyFpsLimit()
    setFps(framesPerSecond)
    enableCustomShadow(isOn)
    loadSwitchShader()
    setFreeWalkQuality(platform, quality)
]])

return clientQualityUtils
