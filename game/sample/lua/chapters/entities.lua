-- Entities: somebody who walks, a cart, a fence, a wisp, a coin and a pet. All stay where the player's camera sees them.

local actors = require "game.actors"
local arrays = require "arrays"
local camera = require "game.camera"

local chapter = {title = "Carts and pets", place = Vector4(0, 0, -18, 0)}

local CART, FENCE, WISP = 9001, 9002, 9003  -- ids below those of the logic's actors
local PET = 19101
local SEAT, RIDE = Vector3(0, 0.6, 0), 4  -- in the cart, and seconds of its way
local HOSTILE_MARKS = 84
local GREETING = "Welcome! Here comes a coin for you."

local function drawnAt(actor)
    return Vector3(actor.position.x, actor.position.y, actor.position.z)
end

local function meetVillager()
    local villager = actors.Actor("Bo", Vector4(2, 0, 1), 4, "shepherd")
    tour.afterwards(function() villager:remove() end)
    tour.await("his skeleton", function() return villager.entity and villager.entity:GetBone("Bip001 Head") ~= nil end)

    -- The logic moves him in jumps; he is drawn somewhere else in every frame.
    local goal = Vector3(2, 0, -3)
    villager:start(villager.walkTo, goal)
    wait(0.3)
    for _ = 1, 5 do
        local before = drawnAt(villager)
        tour.frames(1)
        tour.check(drawnAt(villager).z < before.z or not villager:isWalking(), "he glides")
    end
    tour.await("his arrival", function() return Vector3.Distance(drawnAt(villager), goal) < 0.05 end)
    return villager
end

local function rideCart(rider)
    local cart, start, there = tour.bring("Vehicle", CART, "cart"), Vector3(2, 0, -4), Vector3(2, 0, 5)
    cart:SetAgentPos(start)  -- before he takes his seat, or he would be elsewhere for a frame
    cart:VehicleLoadPlayer(rider.entity, "", "HP_seat", Vector3(0, 0, 0), false, false, false)
    local seconds = 0
    repeat
        seconds = seconds + coroutine.yield()
        cart:SetAgentPos(Vector3.Lerp(start, there, math.min(seconds / RIDE, 1)))
    until seconds >= RIDE
    tour.frames(1)
    tour.checkNear(drawnAt(rider), there + SEAT, 0.01, "the rider's place")
    tour.picture("cart")
    cart:VehicleUnloadPlayer(rider.id, rider.entity, false)
    tour.checkNear(drawnAt(rider), Vector3(world.Where(rider.id)), 0.05, "his place after the ride")
end

local function fencePond()
    local manager = Draxen.AppFacade.entityManager
    local before = manager:GetTriggerCount()
    local fence = tour.bring("RangeWall", FENCE, nil, {16, 3, 16, -16, 0, 8, 0})
    tour.checkNear(fence.transform:Find("Left").position, Vector3(-24, 1.5, 8), 0.01, "the fence's left wall")
    tour.checkEqual(manager:GetTriggerCount(), before + 4, "the number of triggers")
end

local function lockWisp()
    local manager = Draxen.AppFacade.simpleEntityManager
    local wisp = manager:CreateSimpleEntity(WISP)
    tour.afterwards(function()
        manager:SetLockedId(0)
        manager:SetLockedEffectMask(0)
        manager:RemoveSimpleEntity(WISP)
    end)
    manager:UpdateSimpleEntityPosition(WISP, -1, 0, -4, 0)
    manager:SetLockedEffectMask(HOSTILE_MARKS)
    manager:SetLockedId(WISP)
    tour.await("the three friendly marks", function() return wisp.childCount == 3 end)
    wait(1)
    tour.picture("wisp")
end

local function getGreeted(me)
    local host = actors.Actor("Ida", Vector4(-1.5, 0, -10, 180), 1, "gardener")
    tour.afterwards(function() host:remove() end)
    host.greeting = GREETING
    tour.await("Ida", function() return host.entity end)
    tour.frames(3)
    tour.check(not host.lastWords, "she keeps quiet while he is far")
    me:walkTo(Vector3(0, 0, -12))
    tour.await("her greeting", function() return host.lastWords end)
    tour.checkEqual(host.lastWords, GREETING, "what she said")
    return host
end

local function throwCoin(giver)
    local ID, COIN, QUALITY, SECONDS_ON_GROUND = 5, 60005, 1, 0.5
    local drops, steps = Draxen.AppFacade.dropItemManager, {}
    local function note(step) return function() steps[#steps + 1] = step end end
    drops.OnGround, drops.OnFollow, drops.OnAquire = note("landed"), note("flew"), note("arrived")
    tour.afterwards(function() drops.OnGround, drops.OnFollow, drops.OnAquire = nil, nil, nil end)

    local from = drawnAt(giver)
    local coin = drops:CreateDropItem(arrays.lend({"coin", ID, COIN, QUALITY, SECONDS_ON_GROUND, from.x, from.y, from.z}))
    tour.await("the end of the coin", function() return IsNull(coin) end)
    tour.checkEqual(table.concat(steps, ", "), "landed, flew, arrived", "what the coin did")
end

--- Over the hill: the dog keeps to the ground and looks where it goes.
local function leadPet(me)
    local EAST, TOP = 90, 1.7
    me:forceSyncPosition(Vector4(7, 0, -16, EAST))
    camera.setView {yaw = 30}
    world.CreateActor(PET, 5, 0, -16, 0)
    tour.afterwards(function() world.RemoveActor(PET) end)
    local pet = tour.bring("Pet", PET, "dog")
    pet:CustomizedLoadResources()
    local body, highest = pet.positionAgent, 0
    local function follow()
        pet:NpcFollow(5, me.entity.positionAgent.position - Vector3(1, 0, 0), false)
        highest = math.max(highest, body.position.y)
    end
    me:start(me.walkTo, Vector3(17, 2, -16))
    tour.await("the dog on the hill", function()
        follow()
        return highest > TOP
    end)
    tour.checkNear(body.eulerAngles.y, EAST, 10, "where the dog looks")
    tour.picture("pet")
    me:start(me.walkTo, Vector3(22, 0, -16))
    tour.await("the dog at his heels, behind the hill", function()
        follow()
        return me.walk.hasArrived and Vector3.Distance(body.position, me.position) < 1.5
    end)
    me:forceSyncPosition(chapter.place)
    camera.setView()
end

function chapter.play()
    local me = dz.me
    tour.say("Ida has a coin for you")
    throwCoin(getGreeted(me))
    tour.say("A dog comes along with you")
    leadPet(me)
    tour.say("Bo gets a ride in a cart")
    rideCart(meetVillager())
    fencePond()
    tour.say("A wisp dances over the path")
    lockWisp()
    return "Ida gave you a coin, you led a pet on a walk, and Bo got a ride in a cart"
end

return chapter
