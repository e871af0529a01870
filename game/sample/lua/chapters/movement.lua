-- Areas that name the place where the player is, a cast line and a thrown bouquet.

local actors = require "game.actors"
local arrays = require "arrays"
local camera = require "game.camera"

local chapter = {title = "Fish and flowers", place = Vector4(0, 0, 4, 0)}

local HAND = "Bip001 R Hand"

local function prop(path, place)
    local object = tour.place(path).transform
    object.position = place
    return object
end

local PLACES, CIRCLE, POLYGON = 1, 1, 2
local GREEN, DOORSTEP = 11, 12

local function namePlaces()
    local areas, place = Draxen.AppFacade.areaManager, nil
    local facts = {
        1,
        2, PLACES, 0,  -- two areas, of which one counts at a time
        POLYGON, DOORSTEP, 0, 0, 0, 0, 4, -2, 7, 2, 7, 2, 14, -2, 14,
        CIRCLE, GREEN, 0, 0, 4, 0, 6,
    }
    areas:CreateAreas(arrays.lend(facts))
    areas:RegisterCallback(function(_, _, area) place = area end, function() place = nil end, function() end)
    tour.afterwards(function() areas:ClearAll() end)

    areas:RegisterListener(PLACES, dz.me.id)
    tour.await("the player on the green", function() return place == GREEN end)
    dz.me:walkTo(Vector3(0, 0, 9))
    tour.await("the player on the doorstep", function() return place == DOORSTEP end)
end

--- Puts the player where he and the camera see what happens.
local function watchFrom(place, distance)
    dz.me:forceSyncPosition(place)
    camera.setView {distance = distance}
end

--- Once the body shows, too: else what is put there hangs in the air.
local function awaitHand(actor, body)
    return tour.await("the hand of " .. actor.name, function()
        local root = actor.entity and actor.entity.modelView.skeletonView.skeletonRoot
        local shape = root and root:Find(body)
        return shape and shape.gameObject.activeInHierarchy and actor.entity:GetBone(HAND)
    end)
end

local function castLine()
    watchFrom(Vector4(-15, 0, -0.8, 0), 5.5)
    local finn = actors.Actor("Finn", Vector4(-16.5, 0, 0.3, 20), 1, "fisher")
    tour.afterwards(function() finn:remove() end)
    function finn:turnTo() end  -- whatever happens, he minds his line
    local hand = awaitHand(finn, "10004_3_body")
    wait(0.5)  -- until he stands as he should
    local model = prop("Props/Rod.prefab", hand.position)
    model.localEulerAngles = Vector3(0, 135, 0)  -- over the water
    model:SetParent(hand)
    local rod, splashed, fish = Draxen.PhysicRod.FishRodComponent(), false, nil
    rod:Init(model, 1, 0, false)
    tour.afterwards(function() rod:Destroy() end)
    rod.OnInWaterCallBack = function() splashed = true end
    rod.OnRopeBackCallBack = function(hook) fish.position = hook end

    local spot = Vector3(-16, -0.65, 5.5)
    rod:SetRopeThrow(spot, 4)
    tour.await("the float in the water", function() return splashed end)
    tour.say("A fish has bitten")
    fish = prop("Props/Fish.prefab", spot)
    rod:SetRopeFishTigh(fish)
    wait(0.3)
    tour.picture("fish")
    rod:SetRopeBack(1, 0.5)
    tour.await("the fish below the rod", function() return Vector3.Distance(fish.position, model:Find("HP_lastPoint").position) < 2 end)
    wait(2)
end

--- The player catches it, and is seen from the front with it.
local function throwBouquet()
    local me = Vector4(5, 0, -2, 20)
    watchFrom(me)
    local flora = actors.Actor("Flora", Vector4(8, 0, -0.5, 245), 1, "gardener")
    tour.afterwards(function() flora:remove() end)
    local start = awaitHand(flora, "10004_2_body").position
    local flowers, target = prop("Props/Bouquet.prefab", start), Vector3(me.x, 1.2, me.z)
    wait(1)
    local throw, caught = Draxen.PhysicThrowable.WeddingBouquetThrowableComponent(), false
    throw:Init(flowers)
    tour.afterwards(function() throw:Destroy() end)
    throw.OnReachTargetCallBack = function() caught = true end
    local way = throw:SimulateBouquetThrow(target, 4, 10)
    tour.checkNear(way[0], flowers.position, 0.01, "where the throw will begin")
    tour.checkNear(way[way.Count - 1], target, 0.01, "where it will end")
    throw:SetBouquetThrow(target, 4, Vector3(0, 360, 0), 1)
    wait(0.5)
    tour.picture("bouquet")
    tour.await("the catch", function() return caught end)
    tour.checkNear(flowers.position, target, 0.01, "where the bouquet is")

    local hand = dz.me.entity:GetBone(HAND)
    flowers:SetParent(hand)
    flowers.position = hand.position + Vector3(0, 0.1, 0)
    camera.setView {yaw = me.w + 180, distance = 4}
    wait(2)
end

function chapter.play()
    tour.say("You walk to the doorstep")
    namePlaces()
    tour.say("Finn goes fishing")
    castLine()
    tour.say("Flora throws you a bouquet")
    throwBouquet()
    return "Finn caught a fish, and Flora threw you a bouquet"
end

return chapter
