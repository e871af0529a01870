-- Characters are put together from their appearance.

local looks = require "game.looks"

local chapter = {}

local HAT, SWORD, HORSE, ZITHER, VILLAGER = 6001, 5001, 40001, 50001, 30101

local function awaitChange(model, change)
    local isDone = false
    model.eventFinishTask = function() isDone = true end
    change()
    tour.await("the changed model", function() return isDone end)
    model.eventFinishTask = nil
end

local function dress(model, look)
    awaitChange(model, function() model:ChangeModel(looks.record(look)) end)
end

local function showBubble()
    local template = Draxen.CommonInterface.LoadAsset("Props/Bubble.prefab", Host.GameObject, "")
    local surface = Draxen.AppFacade.resManager:ResInstantiate(template)
    tour.afterwards(function()
        surface:Destroy()
        Draxen.CommonInterface.UnloadAsset(template, -1)
    end)
    local bubble = surface:GetComponent("SceneAvatarBubble")
    bubble:InitAvatar(looks.record {}, 256, 256, Vector3(0, 0, 0))
    local model = bubble:GetModelView()
    awaitChange(model, function() end)
    return model
end

local function changeHairAndHat(model)
    dress(model, {hair = 2, hairColor = Color(0.8, 0.2, 0.1, 1), hat = HAT, weapon = SWORD})
    local skeleton = model.skeletonView
    tour.check(skeleton:GetBone("Bn_Braid"), "the braid's own bones")
    tour.checkEqual(model:GetDecorationTransform(HAT).parent.name, "Bip001 Head", "where the hat sits")
    tour.checkEqual(skeleton:GetBone("HP_back").childCount, 1, "weapons on the back")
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
    dress(model, {instrument = ZITHER})
    model:SetAddonAnimationPlayState(true)
    local zither = model:GetInstrumentTransform():Find("zither")
    tour.await("the zither's movement", function() return zither.localPosition.y > 0.71 end)
end

function chapter.play()
    local model = showBubble()
    changeHairAndHat(model)
    ride(model)
    makeMusic(model)
    dress(model, {model = VILLAGER})
    tour.check(model.skeletonView:GetBone("villager"), "the whole model")
    return "an avatar in a bubble dyed his hair, wore hat and sword, rode, played the zither and became a villager"
end

return chapter
