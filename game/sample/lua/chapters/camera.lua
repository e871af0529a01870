-- The camera that follows the player.

local camera = require "game.camera"

local LAWN, DOORSTEP = Vector4(0, 0, -10, 0), Vector4(0, 0, 11, 180)
local HOUSE_WALL, EYE_HEIGHT = 14, 1.5
local STOMP = 1  -- a skill's curve

local chapter = {title = "The camera", place = LAWN}

local function cameras() return Draxen.AppFacade.cameraManager end
local function holder() return cameras():GetCameraParentTrans() end

local function distanceFrom(me)
    return Vector3.Distance(holder().position, Vector3(me.position.x, me.position.y + EYE_HEIGHT, me.position.z))
end

local function followAndKeepOutOfTheHouse(me)
    tour.say("The camera follows you")
    camera.setView {pitch = 10, smooth = true}
    me:walkTo(Vector3(0, 0, -4))
    wait(0.7)
    tour.checkNear(distanceFrom(me), 8, 0.1, "the camera's distance")

    tour.say("It keeps out of the house")
    me:forceSyncPosition(DOORSTEP)
    camera.setView {pitch = 10, yaw = 180, distance = 2}
    camera.setView {pitch = 10, yaw = 180, smooth = true}  -- back into the house, if it could
    wait(0.7)
    tour.check(holder().position.z < HOUSE_WALL and distanceFrom(me) < 3, "the house pulls the camera in")
    me:walkTo(Vector3(0, 0, 3))
    tour.await("the camera's way back out", function() return distanceFrom(me) > 7.9 end)
end

local function shakeWithASkill()
    tour.say("It shakes, and frames you for a photograph")
    local function offset() return cameras():GetMainCameraLocalPosition():Length() end
    cameras():StartCameraShakeCurve(STOMP, 1)
    tour.await("a shake", function() return offset() > 0 end)
    tour.await("its end", function() return offset() == 0 end)
end

local function takeAPhotograph(me)
    tour.awaitCall("dz.cmd.onCameraDistanceChanged", camera.beginPhotograph)
    cameras():ResetPhotographCamera()
    tour.await("the photographer's distance", function() return math.abs(distanceFrom(me) - 4) < 0.1 end)
    local face = Vector3(me.position.x, me.position.y + EYE_HEIGHT, me.position.z)
    local isTaken = cameras():IsInScreen(face) and cameras():CheckRaycast(face) == nil
    tour.picture("photograph")
    cameras():OutPhotographMode()
    tour.check(isTaken, "he is in the picture")
end

function chapter.play()
    local me = dz.me
    followAndKeepOutOfTheHouse(me)
    shakeWithASkill()
    takeAPhotograph(me)
    return "the camera followed you, kept out of the house and framed you for a photograph"
end

return chapter
