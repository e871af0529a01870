-- How characters look: their faces and bodies, the effects on their materials, and their light.

local actors = require "game.actors"
local camera = require "game.camera"
local faces = require "game.faces"

local chapter = {title = "Faces and looks", place = Vector4(0, 0, -18, 180)}

local WHOLE_MODEL = 0        -- the target of a glow
local ORDINARY, SLIM = 1, 2  -- the body types

local FACE = {
    shape = {{faces.NOSE, faces.SCALE, Vector3(10, 0, 25)}, {faces.CHEEKS, faces.MOVE, Vector3(0, 0, 100)}},
    lipstick = 1, lipColor = Vector4(0.95, 0.8, 0.7, 1),
    eyebrows = 2,
    decal = 1, decalPlace = Vector2(0.1, 0.2), decalSize = 0.25,
}

local function materialOf(node)
    return node:GetComponent("SkinnedMeshRenderer").sharedMaterial
end

local function textureName(material, property)
    local texture = material:GetTexture(property)
    return texture and texture.name
end

local function makeUpFace(me)
    local model = me.entity.modelView
    me:dress {face = faces.CUSTOMISABLE}
    local face = tour.await("his new face", function() return model.skeletonView.skeletonRoot:Find("10004_10000_face") end)
    faces.apply(model, FACE)
    tour.afterwards(function() faces.remove(model, FACE) end)

    tour.checkNear(me.entity:GetBone("Bn_Nose").localScale, Vector3(1.2, 1, 1.5), 0.001, "the size of his nose")
    tour.checkNear(me.entity:GetBone("Bn_Cheek_R").localPosition.x, 0.09, 0.001, "how far his cheeks stand out")
    local skin = materialOf(face)
    tour.await("the merged makeup", function() return textureName(skin, "_MainTex") == "FacialDiffuseTex" end)
    tour.checkEqual(textureName(skin, "_EyebrowMask"), "10004_10000_eyebrow_2", "his eyebrows")
    tour.checkEqual(skin:GetTextureScale("_DecalTex").x, 4, "the decal's tiling")
end

local function meetSmith()
    local smith = actors.Actor("Hal", Vector4(2, 0, -16, 180), 1, "smith")
    tour.afterwards(function() smith:remove() end)
    local face = tour.await("the smith", function() return smith.entity and smith.entity:GetBone("smith_face") end)
    tour.await("the face from his record", function() return textureName(materialOf(face), "_MainTex") == "weathered" end)
end

local function slimDown(player)
    local model = player.modelView
    tour.afterwards(function() model:SetBodyFatSlimType(ORDINARY) end)
    model:SetBodyFatSlimType(SLIM)
    local body = model.skeletonView.skeletonRoot:Find("10004_1_body")
    tour.check(body:GetComponent("SkinnedMeshRenderer").useSelfScale, "the slimmer body")
end

local function meetVillager(name, place)
    local villager = actors.Actor(name, place, 1)
    tour.afterwards(function() villager:remove() end)
    tour.await(name, function() return villager.entity and villager.entity:GetBone("villager") end)
    return villager.entity
end

--- Both wear the same material, so the glow must not reach the bystander.
local function greet(villager, bystander)
    local material = materialOf(villager:GetBone("villager"))
    villager:PlayGlow("greeting", WHOLE_MODEL)
    tour.await("the full glow", function() return material:GetVector("_RimCompositeParamsB").w == 1 end)
    tour.picture("glow")
    tour.check(material:IsKeywordEnabled("_RIMEFFECT_ON"), "the villager's glow")
    tour.check(not materialOf(bystander:GetBone("villager")):IsKeywordEnabled("_RIMEFFECT_ON"), "no glow on the other one")
    villager:StopGlow(WHOLE_MODEL)
    tour.await("the glow's end", function() return not material:IsKeywordEnabled("_RIMEFFECT_ON") end)
end

local function fadeOutAndIn(villager)
    local skin = villager:GetBone("villager")
    local opaque = materialOf(skin)
    villager:ChangerModeAlphaToZeroWithTime(0.3)
    tour.check(materialOf(skin) ~= opaque, "a transparent copy of her material")
    tour.await("her fading out", function() return materialOf(skin):GetFloat("_Alpha") == 0 end)
    villager:ChangerModeAlphaToOneWithTime(0.3)
    tour.await("her return", function() return materialOf(skin) == opaque end)
end

local function haunt(villager)
    local skin = villager:GetBone("villager")
    local own = materialOf(skin)
    villager:ChangerModeToGhost(Color(0.5, 0.75, 1, 0.4))
    tour.check(materialOf(skin) ~= own, "her ghost")
    tour.checkNear(materialOf(skin):GetColor("_Color").r, 0.5, 0.01, "the ghost's colour")
    tour.picture("ghost")
    tour.show("The ghost of Ada, the twin of Ida")
    villager:ClearGhost()
    tour.check(materialOf(skin) == own, "that she is herself again")
    villager:HighLightModel(0.2, 1, 1, 0, 1)
    tour.checkEqual(own:GetColor("_HighlightColor").r, 1, "her highlight")
    tour.await("the highlight's end", function() return own:GetColor("_HighlightColor").r == 0 end)
end

local function disguise(villager)
    local skin, OTHER = villager:GetBone("villager"), "Character/10004/materials/hair.mat"
    local own = materialOf(skin)
    for _, change in ipairs {
        {function() villager:DirectReplaceMaterial("villager", OTHER, 0) end, function() villager:RecoverDirectReplaceMaterial("villager", 0) end},
        {function() villager:SetReplacementMaterial(OTHER) end, function() villager:SetReplacementMaterial("") end},
    } do
        local putOn, takeOff = unpack(change)
        putOn()
        tour.await("her disguise", function() return materialOf(skin).name == "Hair" end)
        takeOff()
        tour.await("her own looks", function() return materialOf(skin) == own end)
    end
end

local function burnAwayAndRevive(villager)
    local material = materialOf(villager:GetBone("villager"))
    villager:UpdateEntityDeadState(true, 0, 2)
    tour.show("Ada burns away")
    tour.await("her burning away", function() return material:GetVector("_DissolveParam").x >= 1 end)
    tour.check(material:IsKeywordEnabled("_BURNEFFECT_ON"), "the burning")
    wait(1)
    villager:UpdateEntityDeadState(false, 0, 0)
    tour.check(not material:IsKeywordEnabled("_BURNEFFECT_ON"), "that she is whole again")
end

local function lightUp(player)
    TemporalLightController.Initialize()
    local lighting = TemporalLightController.instance
    lighting:AddPointLight(Color(1, 0.6, 0.2, 1), 2, player.positionAgent.position + Vector3(0, 2, 0))
    tour.check(Host.GameObject.Find("Point Light 1"), "the temporary light")
    lighting:DestroyTemperalLighting()
    tour.frames(1)
    tour.check(not Host.GameObject.Find("Point Light 1") and not TemporalLightController.ready, "that it has gone")
end

function chapter.play()
    camera.setView {yaw = 0, distance = 2}
    tour.say("You have a new face")
    makeUpFace(dz.me)
    wait(2)
    camera.setView {yaw = 0, smooth = true}
    tour.say("Hal the smith and two villagers come along")
    slimDown(dz.me.entity)
    meetSmith()
    local greeted, shy = meetVillager("Ida", Vector4(-2.4, 0, -16, 180)), meetVillager("Ada", Vector4(-1.2, 0, -16, 180))
    tour.say("Ida glows, and Ada fades away")
    greet(greeted, shy)
    fadeOutAndIn(shy)
    haunt(shy)
    tour.say("Ada in disguise")
    disguise(shy)
    burnAwayAndRevive(shy)
    lightUp(dz.me.entity)
    return "you got a new face, and Ada burnt away and came back as if nothing had happened"
end

return chapter
