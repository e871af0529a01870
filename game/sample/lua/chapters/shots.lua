-- Virtual cameras take the picture away from the player's camera and hand it back.

local LAWN, BEHIND_HIM = Vector4(0, 0, -10, 0), Vector3(0, 0, -17)
local LINEAR, EASE_IN_OUT = 0, 3  -- paths of a blend
local NO_EASING = 0

local chapter = {title = "Camera shots", place = LAWN}

local function cameras() return Draxen.AppFacade.cameraManager end
local function eye() return Draxen.Manager.CameraManager.worldCamera.transform end
local function isAt(place) return Vector3.Distance(eye().position, place) < 0.01 end

local function push(camera, seconds)
    cameras():PushVirtualCamera(camera, seconds, EASE_IN_OUT, NO_EASING)
    tour.afterwards(function()
        cameras():PopVirtualCamera(camera, 0, LINEAR, NO_EASING)
        camera:Dispose()
    end)
end

local function blendBack(camera, home)
    cameras():PopVirtualCamera(camera, 0.4, LINEAR, NO_EASING)
    tour.await("the player's own camera", function() return isAt(home) end, 1)
end

local function greet(home)
    local shoulder, fov = Vector3(0.6, 1.6, -11), 30
    if Host.Screen.height > 0.6 * Host.Screen.width then shoulder, fov = Vector3(0.5, 1.6, -11.6), 65 end  -- less room beside him
    local dialogue = Draxen.Game.VirtualCameraDialogue.New()
    dialogue:UpdateCameraState(shoulder, Vector3(0, -8, 0), fov, 1)
    push(dialogue, 0.4)
    tour.await("the shot over his shoulder", function() return isAt(shoulder) end, 1)
    tour.picture("shoulder")
    dialogue:AdjustFov(20, 0.3)
    wait(0.4)
    tour.checkNear(cameras():GetCurrentFOV(), 20, 0.01, "the field of view on the greeter")
    blendBack(dialogue, home)
end

local function flyOverTheMeadow(home)
    local last = Vector3(12, 9, -20)
    local track = Draxen.Game.TrackVirtualCamera.New()
    track:Configure({
        {time = 0.5, position = Vector3(-12, 6, -20), euler = Vector3(20, 45, 0), fov = 55},
        {time = 1.5, position = last, euler = Vector3(30, -45, 0), fov = 55},
    }, nil)
    push(track, 0)
    tour.await("the end of the track", function() return isAt(last) end, 2)
    tour.picture("flight")
    blendBack(track, home)
end

local function playAClip(home)
    cameras():PlayVirtualCameraAnimation("adapter/ani/rise.anim", 0, BEHIND_HIM, Vector3(15, 0, 0), 0)
    tour.await("the crane's rise", function() return eye().position.y > home.y + 0.2 end, 1.1)
    tour.await("the clip's end", function() return isAt(home) end, 1)
end

function chapter.play()
    cameras():ResetCameraViewPosition()
    wait(2)
    local home = eye().position
    tour.say("The camera looks over your shoulder")
    greet(home)
    tour.say("It flies over the meadow")
    flyOverTheMeadow(home)
    tour.say("It rises like a crane")
    playAClip(home)
    return "the camera looked over your shoulder, flew over the meadow and rose like a crane"
end

return chapter
