-- Shadows and post-processing.

local camera = require "game.camera"

local AppFacade, ShaderGlobals = Draxen.AppFacade, Host.ShaderGlobals

local chapter = {title = "Shadows", place = Vector4(0, 0, 2, 0)}

local HOUSE = "Village/House"
local CASCADES, ATLAS_SIZE, SHADOW_DISTANCE = 2, 2048, 60

--- The house's shadow is drawn ahead, into an atlas.
local function openCascades()
    local cascades = AppFacade.cascadeShadowManager
    tour.check(cascades:UpdateMainLightDir(), "there is a sun")
    cascades:SetShadowDistance(SHADOW_DISTANCE)
    cascades:SetLightOffset(100)
    cascades:SetShadowSoftness(0.01)
    cascades:SetShadowType(0)  -- what the scene's shaders make of it
    cascades:SetDynamicCascadeShadowOpen(true)
    cascades:OpenCascadeShadow(CASCADES, ATLAS_SIZE)
    tour.afterwards(function()
        cascades:SetDynamicCascadeShadowOpen(false)
        cascades:ClearAll()
    end)
    cascades:SetShadowPercentMeter(Vector3(15, 0, 0))
    tour.check(cascades:AddRenderers(Host.GameObject.Find(HOUSE)), "the house casts its shadow there")
    cascades:TriggerRenderCascadeShadow(Vector3(0, 0, 0), CASCADES - 1)  -- the largest stays where it is put
    cascades:TriggerMainPlayerCascadeRender()
    cascades:SetIsTriggerMainPlayerCascade(true)
    tour.await("the cascades' atlas", function() return ShaderGlobals.GetTexture("_StaticShadowTex") end)
end

local function checkPicture()
    local eye = Host.Camera.main
    tour.checkEqual(eye:GetComponent("SceneRenderTarget").height, eye.pixelHeight, "the lines of the scene's targets")
    tour.check(ShaderGlobals.GetTexture("_CameraDepthTexture"), "the scene's depth")
    tour.check(ShaderGlobals.GetTexture("_GrabWater"), "the water's copy of the picture")
    tour.checkEqual(ShaderGlobals.GetTexture("_BloomTex").width, math.floor(eye.pixelWidth / 2), "the width of the meadow's bloom")
    tour.checkEqual(ShaderGlobals.GetFloat("_RenderViewportScaleFactor"), 1, "what the colour grading sets")
end

local function checkShadows()
    local function hasBlob() return dz.me.entity.positionAgent:Find("shadowLowReceivePlane") ~= nil end
    local model = dz.me.entity.modelView.instanceId
    clientQualityUtils.setLevel("low")
    tour.await("the blob under the player", hasBlob)
    tour.picture("blob")
    tour.show("A round shadow, which is quick to draw")
    AppFacade.shadowManager:SetForceRealTimeShadow(model, true, true)
    tour.afterwards(function() AppFacade.shadowManager:SetForceRealTimeShadow(model, false, false) end)
    tour.await("his real-time shadow in its place", function() return not hasBlob() end)
    tour.picture("shadow")
    tour.show("A shadow of your own shape")
end

local function mowAndShelter()
    local mow, mask = AppFacade.mowManager, AppFacade.topViewMaskManager
    mow:AddCutInfos({1, 2}, {Vector3(3, 0, 3), Vector3(4, 0, 3)}, {0.8, 0.8})
    tour.afterwards(function() mow:RemoveCutInfos({1, 2}) end)

    mask:EnableTopViewRendering()
    tour.afterwards(function() mask:DisableTopViewRendering() end)
    tour.check(mask:AddRenderer(Host.GameObject.Find(HOUSE)), "the house keeps off the rain")
end

local function warmShadersUp()
    local shaders, path = Draxen.Utility.ShaderVariantsCollectionAsset, "Shader/Assets/DZShaderCollection.asset"
    shaders.SetPatchWarmLevelLimit(path, 500)
    local count = shaders.GetTotalShaderNum(path)
    tour.checkEqual(shaders.SyncWarmUpWithProgress(path, 5, 0), count - 1, "the last shader variant that is warm")
end

function chapter.play()
    tour.drawAt("high")
    camera.setView {pitch = 30, distance = 5}
    tour.frames(2)
    checkPicture()
    openCascades()
    checkShadows()
    mowAndShelter()
    warmShadersUp()
    tour.check(AppFacade.staticRenderMgr.FpsState, "the full frame rate")
    Host.PostProcessing.DynamicResolutionManager.Instance:EnableLerpMode(false, 0)
    return "you had a round shadow, and then one of your own shape"
end

return chapter
