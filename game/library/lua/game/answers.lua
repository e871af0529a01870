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

    messages.answer(10, 0, always(true))  -- whether the characters of cutscenes have dynamic bones
    messages.note(11, "onTimelineEnd()")
    messages.note(12, "onTimelineDestroy(cutscene)")
    messages.note(13, "updateDuration(fraction)")
    messages.note(14, "setFunctionKey(key)")

    messages.note(15, "onExitBackground()")
    messages.note(16, "onEnterBackground()")
    messages.note(17, "onAppGetFocus()")
    messages.note(18, "onAppLostFocus()")
    messages.on(19, 0, scene.leave)  -- the game quits: in `close` it would be too late to take people away
    messages.on(20, 0, function() ui:hideAllUIByUid("client") end)
    messages.on(21, 0, function() ui:restoreAllUIByUid("client") end)
    messages.answer(22, 1, function(key) return config[key] end)

    messages.on(23, 1, function(guids)
        for i = 0, guids.Count - 1 do effects.giveBack(guids[i]) end
    end)
    messages.on(24, 1, function(guid) effects.giveBack(guid) end)
    messages.answer(25, 3, clientUtils.getAnimEffectInfo)
    messages.answer(26, 4, clientUtils.getWeaponEffectInfo)
    messages.answer(27, 0, clientUtils.getPrefabLanguageData)
    messages.answer(28, 4, getEffectInfo)
end

return answers
