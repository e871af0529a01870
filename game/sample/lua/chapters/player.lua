-- The player finds his way, is steered by the stick, sprints, rides, flies and dives. The client reports, the logic moves him.

local actors = require "game.actors"
local camera = require "game.camera"

local NORTH, WEST = Vector3(0, 0, 1), Vector3(-1, 0, 0)
local EAST = 90  -- a direction in degrees
local DOWN, UP = -1, 1
local FRONT_YARD = Vector4(0, 0, 10, 0)
local CORNER, BACKYARD = Vector4(3, 0, 9, 20), Vector3(6, 0, 25)  -- the house is in between, and never before the camera
local PIER = Vector4(-13, 0, 7, 270)
local ROOF_HEIGHT = 5

local chapter = {title = "Ride, fly, swim", place = FRONT_YARD}

local function goRoundTheHouse(me)
    local widest = 0
    me:forceSyncPosition(CORNER)
    camera.setView()
    me:start(me.walkTo, BACKYARD)
    tour.await("the end of his way", function()
        widest = math.max(widest, math.abs(me.position.x))
        return me.walk.hasArrived ~= nil
    end, 15)
    tour.check(me.walk.hasArrived and widest > 4, "he went round the house")
    tour.await("him where he goes", function() return Vector3.Distance(me.position, BACKYARD) < 1.5 end)  -- drawn a little later
end

--- As a spectator, who is where she is and can't be seen.
local function watchVillager(me)
    me:forceSyncPosition(Vector4(4, 0, -21, 0))
    camera.setView()
    local eve = actors.Actor("Eve", Vector4(4, 0, -18, 0), me.speed, "citizen")
    local body = tour.await("Eve", function() return eve.entity end).positionAgent
    tour.afterwards(function()
        me.entity:SetModelVisible(true)
        eve:remove()
    end)
    me.entity:SetModelVisible(false)
    me.entity:StartFollowEntity(eve.id)
    tour.check(eve:walkTo(Vector3(4, 0, -8)), "that she leads him")
    tour.await("him where she is", function() return Vector3.Distance(me.position, body.position) < 1.2 end)
    me.entity:StopFollowEntity()
    me.entity:SetModelVisible(true)
end

--- By the stick, over the lawn.
local function run(me, how)
    me:forceSyncPosition(Vector4(0, 0, -20, 0))
    tour.await(how, function()
        me:holdStick(NORTH)  -- again, where the player's own finger lets go of the stick
        return me.position.z > -5
    end)
    me:holdStick(nil)
end

local function runAndRide(me)
    run(me, "his run")
    me:setSprint(true)
    run(me, "his sprint")
    me:setSprint(false)

    me:setRide(true)
    tour.await("his seat", function() return me.entity.modelView.skeletonView.skeletonRoot.parent.name == "HP_ride" end)
    run(me, "his ride")
    tour.picture("rider")
    me:setRide(false)
end

local function flyOverTheHouse(me)
    me:forceSyncPosition(Vector4(FRONT_YARD.x, 0, FRONT_YARD.z, EAST))
    me:onSetFlyState(true)
    local ceiling, warnings = ROOF_HEIGHT + 4, 0
    me.motor.actionFlyOverLimit = function() warnings = warnings + 1 end
    me.entity:InitFlyLimitY(ceiling, -100)
    me.entity:OnFlyUpDown(true, true)
    tour.await("the warning at the ceiling", function() return warnings > 0 end)
    tour.await("him at the ceiling", function() return math.abs(me.position.y - ceiling) < 0.1 end)
    tour.await("him looking east, up there", function() return math.abs(me.position.w - EAST) < 2 end)
    tour.picture("flight")
    me.entity:OnFlyUpDown(false, true)
    me.entity:InitFlyLimitY(100, -100)

    local lowest = math.huge
    tour.await("the air behind the house", function()
        me:holdStick(NORTH)
        lowest = math.min(lowest, me.position.y)
        return me.position.z > 20
    end)
    me:holdStick(nil)
    tour.check(lowest > ROOF_HEIGHT and math.abs(me.position.x) < 4, "he flew over the roof")

    local garden = Vector3(-10, ROOF_HEIGHT + 2, 20)
    me:flyTo(garden)
    me:holdStick(WEST)
    tour.await("his way on from there", function() return me.position.x < garden.x - 0.5 end)
    me:holdStick(nil)
    local doorstep = Vector3(0, 2, 10)
    me.entity:NaviTo(doorstep, true)
    tour.await("his way round the house", function() return Vector3.Distance(me.position, doorstep) < 4 end)
    me:onSetFlyState(false)
end

--- Just below the surface: the pond hides who is deeper.
local function swimInThePond(me)
    me:enterDiving()
    me:forceSyncPosition(Vector4(-15, -0.75, 8, 270))  -- off the end of the jetty
    camera.setView {yaw = 0, pitch = 15, distance = 5}
    tour.await("his way through the water", function()
        me:holdStick(WEST)
        return me.position.x < -18.5  -- further on he could stand
    end)
    tour.check(me.position.y < me.entity:GetCurrentWaterSurface(), "he is below the surface")
    tour.checkNear(me.entity:GetCurrentWaterSurface(), -0.65, 0.02, "the pond's surface")

    me:holdStick(nil)
    me:forceSyncPosition(Vector4(-16, -0.75, 8, EAST))
    me.entity.diveYBtnValue = DOWN
    tour.await("the depth", function() return me.position.y < -0.8 end)
    local hasSurfaced = false
    me.motor.actionDivingOutWater = function() hasSurfaced = true end
    me.entity.diveYBtnValue = UP
    tour.await("the surface", function() return hasSurfaced end)
    tour.await("him looking east, up and down", function() return math.abs(me.position.w - EAST) < 2 end)  -- he came from the west
    me.entity.diveYBtnValue = 0

    me.entity:SetDivingChocking(true, true)
    tour.await("his way up for air", function() return me.position.y > -0.7 end)
    me:quitDiving()
    me:forceSyncPosition(PIER)
    camera.setView()
    wait(1)
end

function chapter.play()
    local me = dz.me
    tour.say("You find your way round the house")
    goRoundTheHouse(me)
    tour.say("You watch Eve on her way")
    watchVillager(me)
    tour.say("You run, ever faster, and ride")
    runAndRide(me)
    tour.say("You fly over the house")
    flyOverTheHouse(me)
    tour.say("You swim in the pond")
    swimInThePond(me)
    return "you ran past the house, rode a horse, flew over the roof and swam in the pond"
end

return chapter
