-- Gives a character with the customisable face its shape and makeup.

local arrays = require "arrays"

local faces = {
    CUSTOMISABLE = 10000,           -- the face model
    NOSE = 10001, CHEEKS = 10002,   -- its handles
    MOVE = 1, TURN = 2, SCALE = 3,
}

local SKIN, EYEBROW, LIPSTICK = -1, 3, 6  -- kinds of makeup
local BOTH_SIDES = 0
local TEXTURE_SIZE = 512

local function texture(folder, name)
    return ("Character/10004/models/face/10000/%s/textures/10004_10000_%s"):format(folder, name)
end

local function sculpt(view, changes)
    local keys, values = {}, {}
    for i, change in ipairs(changes) do
        local handle, how, by = unpack(change)
        keys[i] = handle * 100 + how * 10 + BOTH_SIDES
        values[3 * i - 2], values[3 * i - 1], values[3 * i] = by.x, by.y, by.z
    end
    local _, keyAccess = arrays.of(keys)
    view:SetAllBoneWithBoneIDKey(keyAccess, arrays.lend(values), #changes)
    view:ApplyBoneChange()
end

local function paint(view, face)
    view:SetMakeUpTexture(texture("mask/lipstick", ("lipstick_%d.tga"):format(face.lipstick)), LIPSTICK, BOTH_SIDES)
    view:SetMakeUpColorByMakeupType(LIPSTICK, face.lipColor, BOTH_SIDES)
    view:SetMakeUpTexture(texture("mask/eyebrow", ("eyebrow_%d.tga"):format(face.eyebrows)), EYEBROW, BOTH_SIDES)
    view:SetDecalTexture(texture("decal", ("decal_%d.png"):format(face.decal)), "")
    view:SetDecalPara(face.decalPlace, face.decalSize, 0, Vector4(1, 1, 1, 1), true)
    view:ApplyColorAndTextureChange()
end

--- `face.shape` lists changes like `{faces.NOSE, faces.SCALE, Vector3(10, 0, 0)}`. `lipColor` is hue, saturation, value and
--- strength; `lipstick`, `eyebrows` and `decal` number their textures.
function faces.apply(model, face)
    model:InitFacialView(TEXTURE_SIZE, false, false)
    sculpt(model.facialView, face.shape)
    paint(model.facialView, face)
end

--- Takes back what `apply` did with that face.
function faces.remove(model, face)
    local view = model.facialView
    for _, change in ipairs(face.shape) do view:SetBoneWithBoneID(change[1], change[2], Vector3(0, 0, 0), BOTH_SIDES) end
    view:ApplyBoneChange()
    view:SetMakeUpTexture("", LIPSTICK, BOTH_SIDES)
    view:SetMakeUpTexture("", EYEBROW, BOTH_SIDES)
    view:SetDecalTexture("", "")
    view:SetNormalDiffuseTexture("", "", SKIN)  -- the merged one may still show
    view:SetShowDefaultFace(true)
end

return faces
