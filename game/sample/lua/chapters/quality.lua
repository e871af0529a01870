-- The quality level, and a change to another in the middle of the game.

local AppFacade = Draxen.AppFacade
local camera = require "game.camera"

local PLACE = Vector4(-16, 0, -1, 5)
local chapter = {title = "Quality", place = PLACE}

local NO_ANTI_ALIASING, FXAA = 0, 1

local function checkLevel(name, caption, mostLines, antiAliasing, shadowMap)
    local camera = Draxen.Manager.CameraManager.worldCamera
    tour.frames(2)
    tour.check(camera:GetComponent("SceneRenderTarget").height <= mostLines, "the scene has fewer lines at " .. name)
    tour.checkEqual(camera:GetComponent("PostProcessLayer").antialiasingMode, antiAliasing, "the anti-aliasing at " .. name)
    tour.checkEqual(Host.RenderSettings.sun.customShadowResolution, shadowMap, "the sun's shadow map at " .. name)
    tour.picture(name)
    tour.show(caption)
end

function chapter.play()
    camera.setView {yaw = PLACE.w}  -- the same for both pictures
    tour.drawAt("high")
    checkLevel("high", "With all its shadows", Host.Screen.height, FXAA, 1024)
    tour.check(not AppFacade.qualityManager:LowDeviceMode(), "a switch that the flat array leaves off")

    tour.checkEqual(clientQualityUtils.setLevel("low", true), "high", "the level before")
    local mostLines = math.max(0.7 * Host.Screen.height, 650)  -- small screens keep that many
    checkLevel("low", "As on a small phone: without the far shadows", mostLines, NO_ANTI_ALIASING, 512)
    tour.check(AppFacade.qualityManager:LowDeviceMode(), "the mode for weak devices")
    tour.check(Host.ShaderGlobals.IsKeywordEnabled("_NO_GRAB"), "water without a copy of the picture")

    tour.check(not AppFacade.qualityManager:IsSupportRTCore(), "this phone traces no rays")
    tour.check(not AppFacade.qualityManager:IsSupportFRC(), "and converts no frame rate")
    return "you saw the pond with all its shadows, and without the far ones, as on a small phone"
end

return chapter
