-- The meadow's scenery: grass, the sea, a cloud, falling leaves and a mirror.

local AppFacade, ShaderGlobals = Draxen.AppFacade, Host.ShaderGlobals
local SSPRLutCompute = Draxen.ScreenSpacePlanarReflection.SSPRLutCompute

local chapter = {title = "The scenery", place = Vector4(2, 0, -12, 0)}

local TUFTS = Vector3(4, 0.5, -8)
local AT_THE_MIRROR, BEHIND_HIM, FAR_AWAY = Vector4(0, 0, 11, 0), Vector3(0.5, 1.6, 9), Vector3(0, 1.6, -20)
local LINEAR, NO_EASING = 0, 0
local CUT = 16  -- any id

local function scenery(name) return Host.GameObject.Find("Scenery/" .. name) end
local function materialOf(name) return scenery(name):GetComponent("MeshRenderer").sharedMaterial end

local function mow()
    local mower = AppFacade.mowManager
    tour.check(mower:IsPositionHasGrass(TUFTS, 0.5), "grass beside the path")
    tour.check(mower:IsGrassCuttable(TUFTS, 0.5), "it stands")
    mower:AddCutInfo(CUT, TUFTS, 2)
    tour.afterwards(function() mower:ClearCutsInfo() end)
    tour.await("its fall", function() return not mower:IsGrassCuttable(TUFTS, 0.5) end, 1)
    tour.show("A place in the grass is mown")
end

local function switchTheSeasReflection()
    local wasOff = SSPRLutCompute.FallBack2Grab
    tour.afterwards(function() SSPRLutCompute.FallBack2Grab = wasOff end)
    for _, on in ipairs {false, true} do
        SSPRLutCompute.EnableSSPR(on)
        tour.frames(2)
        tour.checkEqual(ShaderGlobals.IsKeywordEnabled("_SSPR"), on, "the sea's reflection")
    end
    tour.check(ShaderGlobals.GetTexture("_SSPR_ColorRT"), "the picture of it")
end

local function lookIntoTheMirror()
    local function isLive() return materialOf("Mirror").shader.name:find("HighQualityMirror") ~= nil end
    local cameras, view = AppFacade.cameraManager, Draxen.Game.VirtualCameraDialogue.New()
    dz.me:standAt(AT_THE_MIRROR)
    cameras:PushVirtualCamera(view, 0, LINEAR, NO_EASING)
    tour.afterwards(function()
        cameras:PopVirtualCamera(view, 0, LINEAR, NO_EASING)
        view:Dispose()
    end)
    local yaw = Host.Screen.height > Host.Screen.width and -7 or 0  -- upright, there is less room beside the mirror
    for _, eye in ipairs {FAR_AWAY, BEHIND_HIM} do
        view:UpdateCameraState(eye, Vector3(0, yaw, 0), 45, 1)
        cameras:ForceProcessVirtualCamera()  -- or he would first be seen from where the usual view is
        tour.await("the mirror to follow the camera", function() return isLive() == (eye == BEHIND_HIM) end, 1)
        if isLive() then
            tour.frames(2)  -- its first picture is what the camera saw before
            tour.picture("mirror")
            wait(1)
        end
    end
end

function chapter.play()
    tour.drawAt("high")
    tour.await("the cloud's picture", function() return ShaderGlobals.GetTexture("_CloudRenderTarget") end, 3)
    tour.await("the first leaf", function() return scenery("Leaves"):GetComponent("ParticleSystem").particleCount > 0 end, 4)
    mow()
    switchTheSeasReflection()
    tour.say("You meet yourself in the mirror")
    lookIntoTheMirror()
    return "leaves fell, the grass was mown, and you met yourself in the mirror"
end

return chapter
