-- How characters look.

local actors = require "game.actors"
local faces = require "game.faces"

local chapter = {}

local FACE = {
    shape = {{faces.NOSE, faces.SCALE, Vector3(10, 0, 25)}, {faces.CHEEKS, faces.MOVE, Vector3(0, 100, 0)}},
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
    tour.checkNear(me.entity:GetBone("Bn_Cheek_R").localPosition.z, 0.09, 0.001, "how far his cheeks stand out")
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

function chapter.play()
    tour.afterwards(dz.me:standAt(Vector4(0, 0, -18, 0)))
    makeUpFace(dz.me)
    meetSmith()
    return "the player had his face sculpted and made up, and met a smith who looks as his record says"
end

return chapter
