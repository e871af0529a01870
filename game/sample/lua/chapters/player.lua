-- The player finds his way, is steered by the stick, sprints, rides, flies and dives. The client reports, the logic moves him.

local actors = require "game.actors"

local NORTH, WEST = Vector3(0, 0, 1), Vector3(-1, 0, 0)
local FRONT_YARD, BACKYARD = Vector4(0, 0, 10, 0), Vector3(0, 0, 23)
local ROOF_HEIGHT = 5

local chapter = {title = "Ride, fly, dive", place = FRONT_YARD}

local function goRoundTheHouse(me)
    local widest = 0
    me:forceSyncPosition(FRONT_YARD)
    me:start(me.walkTo, BACKYARD)
    tour.await("the end of his way", function()
        widest = math.max(widest, math.abs(me.position.x))
        return me.walk.hasArrived ~= nil
    end, 15)
    tour.check(me.walk.hasArrived and widest > 4, "he went round the house")
    tour.await("him where he goes", function() return Vector3.Distance(me.position, BACKYARD) < 0.5 end)  -- drawn a little later
end

local function followVillager(me)
    local guide = actors.Actor("Eve", Vector4(4, 0, -18, 0), 2)
    tour.afterwards(function() guide:remove() end)
    local body = tour.await("his guide", function() return guide.entity end).positionAgent
    me.entity:StartFollowEntity(guide.id)
    guide:walkTo(Vector3(4, 0, -14))
    wait(0.3)  -- the client draws him a little later than the logic moves him
    tour.checkNear(me.position, body.position, 0.1, "where he was led")
    me.entity:StopFollowEntity()
end

--- Holds the stick for a while, and returns how many metres he comes in a second.
local function measurePace(me)
    me:forceSyncPosition(Vector4(0, 0, -20, 0))
    me:holdStick(NORTH)
    wait(0.7)
    local before, seconds = me.position.z, 0
    repeat seconds = seconds + coroutine.yield() until seconds > 1
    me:holdStick(nil)
    return (me.position.z - before) / seconds
end

local function runAndRide(me)
    tour.checkNear(measurePace(me), 4, 1.5, "his pace on foot")

    me:setSprint(true)
    tour.checkNear(measurePace(me), 8, 2.4, "his pace in a sprint")
    me:setSprint(false)

    me:setRide(true)
    tour.await("his seat", function() return me.entity.modelView.skeletonView.skeletonRoot.parent.name == "HP_ride" end)
    tour.picture("rider")
    tour.checkNear(measurePace(me), 7, 2, "his pace on horseback")
    me:setRide(false)
end

local function flyOverTheHouse(me)
    me:forceSyncPosition(FRONT_YARD)
    me:onSetFlyState(true)
    local ceiling, warnings = ROOF_HEIGHT + 4, 0
    me.motor.actionFlyOverLimit = function() warnings = warnings + 1 end
    me.entity:InitFlyLimitY(ceiling, -100)
    me.entity:OnFlyUpDown(true, true)
    tour.await("the warning at the ceiling", function() return warnings > 0 end)
    wait(0.5)
    tour.checkNear(me.position.y, ceiling, 0.1, "how high he came")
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

    local garden = Vector3(-10, me.position.y, 20)
    me:flyTo(garden)
    me:holdStick(WEST)
    wait(0.15)
    me:holdStick(nil)
    tour.checkNear(me.position, garden, 2, "where he flies on from")
    me:flyTo(Vector3(0, 2, 10))  -- the house is in the way
    me:onSetFlyState(false)
end

local function diveInThePond(me)
    me:enterDiving()
    me:forceSyncPosition(Vector4(-13, -1.2, 8, 270))
    tour.await("a stroke under water", function()
        me:holdStick(WEST)
        return me.position.x < -14.5
    end)
    tour.check(me.position.y < me.entity:GetCurrentWaterSurface(), "he is below the surface")
    tour.checkNear(me.entity:GetCurrentWaterSurface(), -0.5, 0.02, "the pond's surface")

    me:holdStick(nil)
    me.entity:SetDivingChocking(true, true)
    tour.await("his way up for air", function() return me.position.y > -0.55 end)
end

function chapter.play()
    local me = dz.me
    goRoundTheHouse(me)
    followVillager(me)
    runAndRide(me)
    flyOverTheHouse(me)
    diveInThePond(me)
    return "the player went round the house, followed a villager, ran, sprinted, rode, flew over the roof and dived in the pond"
end

return chapter
