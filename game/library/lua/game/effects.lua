-- Plays the effects of `data.effects`. Each takes a shared array, which the client reads until it reports the effect's end.

local data = require "data.effects"

local effects = {outstanding = 0}

local SLOT_COUNT = 71
local SLOTS = {  -- a vector takes three
    freezeWithAnimator = 1, createNewInstance = 2, trail = 3, replaceMesh = 4, needLight = 5, hasModelScript = 12, delay = 14,
    duration = 15, speed = 16, layer = 18, mountType = 19, skillType = 20, bone = 21, path = 23, position = 24, rotation = 27,
    scale = 30, linkEndOffset = 36, linkLength = 39, effectGuid = 40, audioParam3P = 44, audioParamFocus = 45, priority = 46,
    fadeinTime = 47, fadeoutTime = 48, lastTime = 49, lifetimeExceedEntity = 51, appearanceId = 53, linkChangeLength = 54,
    luaCallback = 55, screenAutoAdjust = 59, effectAlphaChangeOn = 60, effectAlpha = 61, anim = 63,
}
local DEFAULTS = {speed = 1, scale = Vector3(1, 1, 1), layer = -1, appearanceId = -1, audioParam3P = -1, audioParamFocus = -1}

local spare, lent, lasting = {}, {}, {}  -- descriptions; `lent` has them by guid
local lastGuid = 0

local function fill(slots, values)
    for name, value in pairs(values) do
        local slot, kind = SLOTS[name], type(value)
        if kind == "number" or kind == "string" then
            slots[slot] = value
        elseif kind == "boolean" then
            slots[slot] = value and 1 or 0
        else
            slots[slot], slots[slot + 1], slots[slot + 2] = value.x, value.y, value.z
        end
    end
end

local function newDescription()
    local slots, access = share(SLOT_COUNT)
    local info = Draxen.Entites.EffectItemInfo.New()
    info.shareMem = access
    return {slots = slots, info = info}
end

local function write(slots, name, changes)
    for slot = 1, SLOT_COUNT do slots[slot] = 0 end
    fill(slots, DEFAULTS)
    fill(slots, assert(data[name], "there is no such effect"))
    fill(slots, changes or {})
end

--- Returns what the client takes, and the guid under which it reports the end. `changes` go over the effect's own values.
function effects.describe(name, changes)
    local description = table.remove(spare) or newDescription()
    write(description.slots, name, changes)

    lastGuid = lastGuid + 1
    description.slots[SLOTS.effectGuid] = lastGuid
    lent[lastGuid] = description
    effects.outstanding = effects.outstanding + 1
    return description.info, lastGuid
end

--- For an effect that the client keeps and plays again and again, such as a footprint. It never reports an end.
function effects.describeLasting(name)
    local description = newDescription()
    write(description.slots, name)
    lasting[#lasting + 1] = description
    return description.info
end

function effects.giveBack(guid)
    local description = lent[guid]
    if not description then return end
    lent[guid] = nil
    effects.outstanding = effects.outstanding - 1
    description.info:Reset()
    spare[#spare + 1] = description
end

--- Returns the effect's id on that entity, whose key is its name. A link leads to `linkEnd`.
function effects.play(entity, name, changes, linkEnd)
    if not entity:IsEffectGeneratorAvailable() then return end
    local info = effects.describe(name, changes)
    info.linkEndTrans = linkEnd
    return entity:PlayEffect(name, info, true)
end

--- False while another effect has its layer.
function effects.playOnScreen(name, changes)
    local info, guid = effects.describe(name, changes)
    local isPlaying = Draxen.AppFacade.screenEffectManager:PlayEffect(name, info)
    if not isPlaying then effects.giveBack(guid) end
    return isPlaying
end

return effects
