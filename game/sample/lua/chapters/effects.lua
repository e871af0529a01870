-- Effects on characters, in the world and on the screen.

local AppFacade = Draxen.AppFacade
local actors = require "game.actors"
local camera = require "game.camera"
local effects = require "game.effects"

local chapter = {title = "Effects", place = Vector4(0, 0, -18, 180)}

local function carrySpark(player)
    tour.afterwards(function() player:StopEffect("spark", false) end)
    local id = effects.play(player, "spark")
    local spark = tour.await("the spark", function() return player:GetEffect(id) end)
    tour.checkEqual(spark.parent.name, "HP_hand_right", "the spark's bone")
    tour.show("A spark in your hand")
    tour.picture("spark")
    player:StopEffect("spark", true)
    tour.check(player:HasEffect("spark"), "that it fades first")
    tour.await("its end", function() return not player:HasEffect("spark") end)
end

local function beGreeted(me)
    local ida = actors.Actor("Ida", Vector4(1, 0, -12, 180), 1)
    ida.greeting = "Good day!"
    tour.afterwards(function() ida:remove() end)
    tour.await("Ida", function() return ida.entity and ida.entity:GetBone("villager") end)
    me:forceSyncPosition(Vector4(0, 0, -14, 0))
    camera.setView()
    local id = effects.play(ida.entity, "greeting", {duration = 3}, me.entity.positionAgent)
    local ribbon = tour.await("the ribbon between them", function() return ida.entity:GetEffect(id) end)
    tour.await("it between them", function()
        return Vector3.Distance(ribbon.position, Vector3(0.5, ribbon.position.y, -13)) < 0.1
    end)
    tour.checkNear(ribbon.localScale.z, 2.24, 0.1, "its length")
    tour.picture("greeting")
    tour.show("A string of pearls between you and Ida")
    return ida
end

local function leaveEmbers(actor)
    tour.say("She leaves embers behind")
    local id = effects.play(actor.entity, "embers")
    local embers = tour.await("the embers", function() return actor.entity:GetEffect(id) end).gameObject
    actor:remove()
    tour.frames(2)
    tour.check(embers.activeSelf, "that they outlive her")
    tour.await("their dying down", function() return not embers.activeSelf end)
end

local function frostScreen(player)
    tour.check(effects.playOnScreen("frost"), "frost on the screen")
    tour.check(not effects.playOnScreen("frost"), "that a second one has to wait")
    local sheet, block = player:GetAllEffectsByKey("frost")[0]:GetComponent("MeshRenderer"), Host.PropertyBlock.New()
    local function alpha()
        sheet:GetPropertyBlock(block)
        return block:GetColor("_TintColor").a
    end
    tour.checkEqual(alpha(), 0, "its alpha at first")
    tour.await("its fading in", function() return alpha() == 1 end)
    tour.picture("frost")
    tour.show("Frost on the screen")
    tour.await("its fading out", function() return alpha() < 0.5 end)
    tour.await("its end", function() return not player:HasEffect("frost") end)
end

local function changeColours(looks)
    tour.afterwards(function() looks:SetColorFilter("NORMAL", 0, 0) end)
    looks:SetColorFilter("GRAY", 0, 0)
    looks:SetColorFilter("BRIGHT", 0.3, 0)
    tour.checkEqual(looks:GetSaturation(), 0, "the grey while it fades out")
    tour.await("the bright style", function() return looks:GetSaturation() == 2 end)
    tour.show("The meadow in bright colours")
    looks:SetColorFilter("NORMAL", 0.3, 0)
end

function chapter.play()
    camera.setView {yaw = 0, distance = 4}  -- before his face
    carrySpark(dz.me.entity)
    tour.say("Ida comes to greet you")
    leaveEmbers(beGreeted(dz.me))
    frostScreen(dz.me.entity)
    changeColours(AppFacade.cameraEffectManager)
    return "you carried a spark, Ida greeted you, and frost crept over the screen"
end

return chapter
