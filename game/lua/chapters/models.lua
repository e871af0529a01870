-- Characters are put together from their appearance.

local looks = require "game.looks"

local chapter = {}

local HAT, SWORD, HORSE, ZITHER, VILLAGER = 6001, 5001, 40001, 50001, 30101
local RIDER, MUSICIAN, NEIGHBOUR = 9101, 9102, 9103  -- ids below those of the logic's actors

local function awaitLoads(model)
    local isDone = false
    model.eventFinishTask = function() isDone = true end
    tour.await("the changed model", function() return isDone end)
    model.eventFinishTask = nil
end

local function dress(model, look)
    model:ChangeModel(looks.record(look))
    awaitLoads(model)
end

--- An entity that the logic doesn't know, until the chapter's end.
local function bring(id, look, position)
    local entity = Draxen.AppFacade.entityManager:LoadEntityModelSync("Npc")
    tour.afterwards(function() entity:OnDestroyEntity() end)
    entity:SetProxy(id, looks.record(look))
    entity:SetAgentPos(position)
    entity:PreInitialize()
    entity:InitializeComponents()
    entity:CustomizedLoadResources(false)
    awaitLoads(entity.modelView)
    return entity
end

local function showBubble()
    local template = Draxen.CommonInterface.LoadAsset("Props/Bubble.prefab", Host.GameObject, "")
    local surface = Draxen.AppFacade.resManager:ResInstantiate(template)
    tour.afterwards(function()
        surface:Destroy()
        Draxen.CommonInterface.UnloadAsset(template, -1)
    end)
    local bubble = surface:GetComponent("SceneAvatarBubble")
    bubble:InitAvatar(looks.record {hat = HAT}, 256, 256, Vector3(0, 0, 0))
    local model = bubble:GetModelView()
    awaitLoads(model)
    tour.check(model:GetDecorationTransform(HAT), "the avatar's hat")
end

local function changeHairAndHat(model)
    dress(model, {hair = 2, hairColor = Color(0.8, 0.2, 0.1, 1), hat = HAT, weapon = SWORD})
    tour.check(model.skeletonView:GetBone("Bn_Braid"), "the braid's own bones")
    tour.checkEqual(model:GetDecorationTransform(HAT).parent.name, "Bip001 Head", "where the hat sits")
end

local function drawSword(entity)
    tour.checkEqual(entity:GetBone("HP_back").childCount, 1, "weapons on the back")
    entity:ChangeWeaponState(0, true)
    tour.checkEqual(entity:GetBone("HP_hand_right").childCount, 1, "weapons in the hand")
end

local function ride(model)
    local skeleton = model.skeletonView.skeletonRoot
    dress(model, {hair = 2, mount = HORSE})
    tour.checkEqual(skeleton.parent.name, "HP_ride", "where the rider sits")
    tour.check(not model:GetDecorationTransform(HAT), "the hat has gone")
    dress(model, {hair = 2})
    tour.checkEqual(skeleton.parent.name, "ModelRoot", "where he stands afterwards")
end

local function makeMusic(model)
    model:SetAddonAnimationPlayState(true)
    local zither = model:GetInstrumentTransform():Find("zither")
    tour.await("the zither's movement", function() return zither.localPosition.y > 0.71 end)
end

function chapter.play()
    local rider = bring(RIDER, {}, Vector3(2, 0, 2))
    changeHairAndHat(rider.modelView)
    drawSword(rider)
    ride(rider.modelView)
    makeMusic(bring(MUSICIAN, {instrument = ZITHER}, Vector3(4, 0, 2)).modelView)
    tour.check(bring(NEIGHBOUR, {model = VILLAGER}, Vector3(6, 0, 2)):GetBone("villager"), "the whole model")
    showBubble()
    return "one dyed his hair, put on a hat, drew a sword and rode; one played the zither; a bubble showed an avatar"
end

return chapter
