-- What the game answers to the client's numbered messages. A game that wants to do more listens itself: the latest listener counts.

local config = require "data.server_config"
local effects = require "game.effects"
local messages = require "messages"
local scene = require "game.scene"

local answers = {}

--- Asked about a weapon, the third value is a number.
local function getEffectInfo(effect, ...)
    local isWeapon = type(select(2, ...)) == "number"
    return clientUtils[isWeapon and "getWeaponEffectInfo" or "getAppearanceEffectInfo"](effect, ...)
end

function answers.open()
    local ui = dz.global.ui

    messages.answer("useDynamicBone", 0, always(true))  -- whether the characters of cutscenes have dynamic bones
    messages.note("onTimelineEnd()")
    messages.note("onTimelineDestroy(cutscene)")
    messages.note("updateDuration(fraction)")
    messages.note("setFunctionKey(key)")

    messages.note("onExitBackground()")
    messages.note("onEnterBackground()")
    messages.note("onAppGetFocus()")
    messages.note("onAppLostFocus()")
    messages.on("onQuitGame", 0, scene.leave)  -- the game quits: in `close` it would be too late to take people away
    messages.on("hideAllUI", 0, function() ui:hideAllUIByUid("client") end)
    messages.on("restoreAllUI", 0, function() ui:restoreAllUIByUid("client") end)
    messages.answer("getServerConfig", 1, function(key) return config[key] end)

    messages.on("onDestroyAllEffect", 1, function(guids)
        for i = 0, guids.Count - 1 do effects.giveBack(guids[i]) end
    end)
    messages.on("onDestroyEffect", 1, function(guid) effects.giveBack(guid) end)
    for name, parameters in pairs {getAnimEffectInfo = 3, getWeaponEffectInfo = 4, getPrefabLanguageData = 0} do
        messages.answer(name, parameters, function(...) return clientUtils[name](...) end)  -- the game may put others there
    end
    messages.answer("getAppearanceEffectInfo", 4, getEffectInfo)
end

return answers
