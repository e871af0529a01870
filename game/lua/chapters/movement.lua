-- A way round the house, areas that name the place where one is, a cast line and a thrown bouquet.

local actors = require "game.actors"
local entities = require "game.entities"

local chapter = {}

local SPHERE = 0

--- A plain shape, until the chapter's end.
local function prop(name, place, parent)
    local object = Draxen.Utility.PUtil.CreatePrimitiveGameObject(SPHERE)
    object.name = name
    object.transform.position = place
    if parent then object.transform:SetParent(parent) else tour.afterwards(function() object:Destroy() end) end
    return object.transform
end

local PET = 19101

local function walkRoundTheHouse()
    local pet
    world.CreateActor(PET, 0, 0, 12, 0)
    tour.afterwards(function() world.RemoveActor(PET) end)
    tour.afterwards(entities.request("Pet", function(shell) pet = shell end))
    tour.await("the shell of a pet", function() return pet ~= nil end)
    tour.afterwards(function() pet:OnDestroyEntity() end)
    local position = entities.setUp(pet, PET)

    local backyard, widest = Vector3(0, 0, 22), 0
    pet:SetAgentPos(Vector3(0, 0, 12))
    pet:NpcFollow(5, backyard, false)  -- the client moves it meanwhile, not the logic
    tour.await("the end of its way", function()
        widest = math.max(widest, math.abs(position[1]))
        return not pet:NaviAgentActive()
    end, 15)
    tour.checkNear(pet.positionAgent.position, backyard, 0.3, "where the pet is")
    tour.check(widest > 4, "it went round the house")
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
    local slots, access = share(#facts)
    for i, fact in ipairs(facts) do slots[i] = fact end
    areas:CreateAreas(access)
    areas:RegisterCallback(function(_, _, area) place = area end, function() place = nil end, function() end)
    tour.afterwards(function() areas:ClearAll() end)

    local guest = actors.Actor("Ann", Vector4(0, 0, 4), 4)
    tour.afterwards(function() guest:remove() end)
    areas:RegisterListener(PLACES, guest.id)
    tour.await("Ann on the green", function() return place == GREEN end)
    guest:walkTo(Vector3(0, 0, 8))
    tour.await("Ann on the doorstep", function() return place == DOORSTEP end)
end

local function castLine()
    local model = prop("Rod", Vector3(-8, 1, 6))
    prop("HP_firstPoint", Vector3(-8, 1, 6), model)
    prop("HP_lastPoint", Vector3(-9, 3, 6), model)
    local rod, splashed, hook = Draxen.PhysicRod.FishRodComponent(), false, nil
    rod:Init(model, 1, 0, false)
    tour.afterwards(function() rod:Destroy() end)
    rod.OnInWaterCallBack = function() splashed = true end
    rod.OnRopeBackCallBack = function(place) hook = place end

    local spot = Vector3(-14, 0, 6)
    rod:SetRopeThrow(spot, 4)
    tour.await("the float in the water", function() return splashed end)
    rod:SetRopeFishTigh(prop("Fish", spot))
    wait(0.3)
    rod:SetRopeBack(1, 0.5)
    tour.await("the fish below the rod", function() return hook ~= nil and hook.x > -10 end)
end

local function throwBouquet()
    local flowers, target = prop("Bouquet", Vector3(6, 1.5, 2)), Vector3(10, 1, 6)
    local throw, caught = Draxen.PhysicThrowable.WeddingBouquetThrowableComponent(), false
    throw:Init(flowers)
    tour.afterwards(function() throw:Destroy() end)
    throw.OnReachTargetCallBack = function() caught = true end
    throw:SetBouquetThrow(target, 4, Vector3(0, 360, 0), 1)
    tour.await("the catch", function() return caught end)
    tour.checkNear(flowers.position, target, 0.01, "where the bouquet is")
end

function chapter.play()
    walkRoundTheHouse()
    namePlaces()
    castLine()
    throwBouquet()
    return "a pet went round the house, areas named Ann's place, a fish was reeled in, and a bouquet was caught"
end

return chapter
