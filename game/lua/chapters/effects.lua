-- Effects on characters and in the scene.

local messages = require "messages"

local chapter = {}

--- Asked about a weapon, the third value is a number.
local function getEffectInfo(effect, ...)
    local isWeapon = type(select(2, ...)) == "number"
    return clientUtils[isWeapon and "getWeaponEffectInfo" or "getAppearanceEffectInfo"](effect, ...)
end

function chapter.open()
    messages.note(23, "onDestroyAllEffect(effects)")
    messages.note(24, "onDestroyEffect(effect)")
    messages.answer(25, 3, clientUtils.getAnimEffectInfo)
    messages.answer(26, 4, clientUtils.getWeaponEffectInfo)
    messages.answer(28, 4, getEffectInfo)
end

return chapter
