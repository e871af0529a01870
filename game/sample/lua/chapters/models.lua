-- Characters are put together from their appearance.

local camera = require "game.camera"
local looks = require "game.looks"

local chapter = {title = "Clothes and hats", place = Vector4(2, 0, 2, 180)}

local HAT, SWORD, HORSE, ZITHER, VILLAGER = 6001, 5001, 40001, 50001, 30101
local STAGE = Vector3(0, -100, 0)  -- where the avatars of SceneUI3DModel.prefab stand
local MUSICIAN, NEIGHBOUR = 9102, 9103  -- ids below those of the logic's actors

--- `cause()` may begin them; the player's end within it.
local function awaitLoads(model, cause)
    local isDone = false
    model.eventFinishTask = function() isDone = true end
    if cause then cause() end
    tour.await("the changed model", function() return isDone end)
    model.eventFinishTask = nil
end

local function dress(model, look)
    awaitLoads(model, function() model:ChangeModel(looks.record(look)) end)
end

--- An entity that the logic doesn't know, until the chapter's end.
local function bring(id, look, position)
    local entity = Draxen.AppFacade.entityManager:LoadEntityModelSync("Npc")
    tour.afterwards(function() entity:OnDestroyEntity() end)
    entity:SetProxy(id, looks.record(look))
    entity:SetAgentPos(position)
    entity:SetAgentRotation(Quaternion.Euler(0, 180, 0))
    entity:PreInitialize()
    entity:InitializeComponents()
    entity:CustomizedLoadResources(false)
    awaitLoads(entity.modelView)
    return entity
end

local function showBubble()
    local bubble = tour.place("Props/Bubble.prefab"):GetComponent("SceneAvatarBubble")
    bubble.transform.position = Vector3(0, -20, 0)  -- out of sight while it is empty
    bubble:InitAvatar(looks.record {hat = HAT}, 256, 256, STAGE)
    local model = bubble:GetModelView()
    awaitLoads(model)
    tour.check(model:GetDecorationTransform(HAT), "the avatar's hat")
    bubble:SetDefaultOuterAction("", "10004_wave", true, false)
    local hand, head = model.skeletonView:GetBone("Bip001 R Hand"), model.skeletonView:GetBone("Bip001 Head")
    tour.await("the avatar's wave", function() return hand.position.y > head.position.y end)
    bubble.transform.position = Vector3(0.6, 1.6, 4.5)
end

local function changeHairAndHat(model)
    dress(model, {hair = 2, hairColor = Color(0.8, 0.2, 0.1, 1), hat = HAT, weapon = SWORD})
    tour.check(model.skeletonView:GetBone("Bn_Hair_Braid"), "the braid's own bones")
    tour.checkEqual(model:GetDecorationTransform(HAT).parent.name, "Bip001 Head", "where the hat sits")
    tour.picture("hat")
    tour.show("You have red hair and a hat")
end

local function drawSword(entity)
    tour.checkEqual(entity:GetBone("HP_back").childCount, 1, "weapons on the back")
    entity:ChangeWeaponState(0, true)
    local hand = entity:GetBone("HP_hand_right")
    tour.checkEqual(hand.childCount, 1, "weapons in the hand")
    for _, isShown in ipairs {false, true} do
        entity:SetWeaponVisible(0, isShown)
        tour.checkEqual(hand:Child(0).gameObject.activeSelf, isShown, "whether the sword shows")
    end
end

--- His head, and the hat on it.
local function swellHead(entity)
    local head, hat = entity:GetBone("Bip001 Head"), entity.modelView:GetDecorationTransform(HAT)
    entity:AddBoneScaleInfo("Bip001 Head", 2, 2, 2)
    entity:ChangeDecorationVisible(HAT, false)
    tour.show("Your head outgrows the hat")
    tour.checkEqual(head.localScale.x, 2, "the scale of his head")
    tour.check(not hat.gameObject.activeSelf, "the hat is hidden")
    entity:RemoveBoneScaleInfo("Bip001 Head")
    entity:ChangeDecorationVisible(HAT, true)
    tour.checkEqual(head.localScale.x, 1, "the scale of his head afterwards")
    tour.check(hat.gameObject.activeSelf, "the hat is back")
end

local function ride(player)
    local model = player.modelView
    local skeleton = model.skeletonView.skeletonRoot
    dress(model, {hair = 2, mount = HORSE})
    tour.checkEqual(skeleton.parent.name, "HP_ride", "where the rider sits")
    wait(1)
    tour.picture("rider")
    tour.check(not model:GetDecorationTransform(HAT), "the hat has gone")
    dress(model, {hair = 2})
    tour.checkEqual(skeleton.parent.name, "ModelRoot", "where he stands afterwards")
end

local function makeMusic(musician)
    local model = musician.modelView
    musician:PlayOuterAction("", "10004_pluck", true, true, 0.1, false)
    model:SetAddonAnimationPlayState(true)
    local zither = model:GetInstrumentTransform():Find("zither")
    tour.await("the zither's movement", function() return zither.localPosition.y > 0.01 end)
    model:SetInstrumentEndTrigger(true)
end

--- Before the people's faces, so many metres from the player.
local function look(distance, smooth)
    camera.setView {yaw = 0, distance = distance, smooth = smooth}
end

--- Seen from afar, both are drawn with less detail.
local function loseDetail(player, neighbour)
    for _, view in ipairs {{distance = 5, player = 0, neighbour = 1}, {distance = 15, player = 1, neighbour = 2}} do
        look(view.distance, true)
        tour.await(("their levels of detail from %d metres"):format(view.distance), function()
            return player.modelView:GetLodLevel() == view.player and neighbour.modelView:GetLodLevel() == view.neighbour
        end)
    end
    look(5, true)
end

function chapter.play()
    local me, player = dz.me, dz.me.entity
    tour.afterwards(function()  -- wherever it is broken off
        player:RemoveBoneScaleInfo("Bip001 Head")
        player:ChangeWeaponState(0, false)
        player:ChangeModel(looks.record(me.look))
    end)
    look(5)
    changeHairAndHat(player.modelView)
    drawSword(player)
    swellHead(player)
    tour.say("You ride a horse")
    ride(player)
    tour.say("A villager plays the zither")
    makeMusic(bring(MUSICIAN, {body = 3, instrument = ZITHER}, Vector3(3.2, 0, 4.5)))
    local neighbour = bring(NEIGHBOUR, {model = VILLAGER}, Vector3(5, 0, 3.5))
    tour.check(neighbour:GetBone("villager"), "the whole model")
    tour.say("From afar, everybody is drawn more simply")
    loseDetail(player, neighbour)
    tour.say("A picture of you waves")
    showBubble()
    wait(1)
    return "you dyed your hair, put on a hat and rode a horse, while a villager played the zither"
end

return chapter
