-- Turns a description of how somebody looks into the client's record, by way of the shared arrays.

local arrays = require "arrays"
local data = require "data.looks"

local looks = {}

--- By these records the client learns how somebody looks. Each has an array for itself, filled again for every entity.
local records = {
    viewInfoAcc = 6, modelInfoAcc = 9, skinInfoAcc = 7, npcMakeupAcc = 6,
    hairColorAcc = 43, hairBalayageColorAcc = 17,
    bodyColorAcc = 29, bodyParamAcc = 7, bodyDecalAcc = 16,
    colorfulColorAcc = 7, oneAreaColorfulColorAcc = 4 + 4 * 8,  -- 8 areas
    effectColorAcc = 12, effectParticleNamesAcc = 11,
    hangAcc = 24, weaponAcc = 8, addonAcc = 8, foxPartAcc = 14,
    decorationAcc = 10, decorationColorAcc = 22,
    instrumentAcc = 9, instrumentAddonAcc = 5,
    vehicleAcc = 5, rideFlyAcc = 6,
}

function looks.open()
    local manager = Draxen.AppFacade.entityManager
    if not manager then return end
    for record, size in pairs(records) do
        if has("Draxen.Manager.EntityManager", record) then
            arrays[record], manager[record] = share(size)
        end
    end
end

local PHYSIQUE = 10004
local HEAD = 1                    -- the type of a decoration
local HAT_LINE = 1.74             -- above the feet: dyed hair ends there
local MOVES_WITH_PLAYER = 4       -- a flag of an instrument
local IS_WING = 4                 -- a flag of a mount
local HAS_PLACE = 2               -- a flag of a weapon that is put away as its record says

--- Writes the values from slot 1 on, and zeros behind them.
local function fill(record, ...)
    local array, values = arrays[record], {...}
    for slot = 1, #array do array[slot] = values[slot] or 0 end
end

local function hang(inUse, putAway)
    fill("hangAcc", inUse, putAway, 0, 1)
    for slot = 14, 18 do arrays.hangAcc[slot] = "" end
end

local function addParts(record, look)
    fill("modelInfoAcc", PHYSIQUE, 0, look.body or 1, look.face or 1, look.hair or 1, 1, "", 0, "")
    arrays.modelInfoAcc[8] = false
    record:InflateModelInfo(true, true)
    local dye = look.hairColor or look.hat and Color(1, 1, 1, 1)  -- only dyed hair ends below a hat
    if not dye then return end
    fill("hairColorAcc", dye.r, dye.g, dye.b)
    arrays.hairColorAcc[43] = ""
    record.modelInfo:InflateHairColor(14)  -- bits 1 to 3: a bit for each slot that counts
end

local function addHat(record, hat)
    hang("", "Bip001 Head")
    fill("addonAcc", hat, 0, 0, 0, 0, 1, "")
    fill("decorationAcc", hat, HEAD, "", 1, HAT_LINE)
    record:AddToDecorationInfo(true)
end

local function addWeapon(record, weapon)
    hang("HP_hand_right", "HP_back")
    local slots = arrays.hangAcc  -- put away, it lies across the back, with the hilt behind the right shoulder
    slots[5], slots[6], slots[7], slots[11], slots[13] = 0.13, -0.04, 0.01, 9, 153
    fill("weaponAcc", weapon, 0, 0, 0, 1, 0, "", HAS_PLACE)
    record:AddToWeaponsInfo(true)
    fill("weaponAcc", 0, 0, 0, 0, 1, 0, "")  -- the second hand stays empty
    record:AddToWeaponsInfo(false)
end

local function addMount(record, mount, bone, flags)
    hang(bone, "")
    fill("rideFlyAcc", mount, 0, 1, string.format("%d/ani/%d_ani", mount, mount), flags)
    arrays.rideFlyAcc[6] = false  -- no stack
    record:InflateRideFlyInfo(true, true)
end

local function addInstrument(record, instrument)
    hang("", "HP_player")
    fill("instrumentAcc", instrument, 0, 0, 0, 0, 0, instrument .. "_ani", 1, MOVES_WITH_PLAYER)
    record:InflateInstrumentInfo(true, true)
end

--- A row of `data.looks` by its name. A row itself comes back as it is.
function looks.find(look)
    return type(look) == "table" and look or assert(data[look], ("there is no look %s in data/looks.lua"):format(look))
end

--- `look` has `model` for a whole model, with `isAnimated` where that has clips of its own, else `body`, `face`, `hair` and
--- `hairColor`; and the ids of `hat`, `weapon`, `mount`, `wings` and `instrument`. All may be missing.
function looks.record(look)
    local record = Draxen.Entites.ViewInfoEntity.New()
    if look.model then
        local physique, controller = 0, ""
        if look.isAnimated then physique, controller = look.model, look.model .. "_ani" end
        fill("viewInfoAcc", look.model, 0, 1, physique, controller)
    else
        fill("viewInfoAcc", 0, 0, 1, PHYSIQUE, PHYSIQUE .. "_ani")
    end
    record:Inflate()
    if not look.model then addParts(record, look) end
    if look.hat then addHat(record, look.hat) end
    if look.weapon then addWeapon(record, look.weapon) end
    if look.mount then addMount(record, look.mount, "HP_ride", 0) end
    if look.wings then addMount(record, look.wings, "HP_back", IS_WING) end
    if look.instrument then addInstrument(record, look.instrument) end
    return record
end

return looks
