-- The client's numbered messages. They take the place of calls by path where those would take too long.

local config = require "data.server_config"
local ui = require "game.ui"

--- Asked about a weapon, the third value is a number.
local function getEffectInfo(effect, ...)
    local isWeapon = type(select(2, ...)) == "number"
    return clientUtils[isWeapon and "getWeaponEffectInfo" or "getAppearanceEffectInfo"](effect, ...)
end

-- What this game has no use for yet.
local noted = {
    [11] = "onTimelineEnd()",
    [12] = "onTimelineDestroy(cutscene)",
    [13] = "updateDuration(fraction)",
    [14] = "setFunctionKey(key)",
    [15] = "onExitBackground()",
    [16] = "onEnterBackground()",
    [17] = "onAppGetFocus()",
    [18] = "onAppLostFocus()",
    [19] = "onQuitGame()",
    [23] = "onDestroyAllEffect(effects)",
    [24] = "onDestroyEffect(effect)",
}

local function on(id, parameters, listener)
    onMessage(id, 2 * parameters, listener)
end

local function answer(id, parameters, listener)
    onMessage(id, 2 * parameters + 1, listener)
end

local messages = {}

function messages.listen()
    answer(10, 0, always(true))  -- whether the characters of cutscenes have dynamic bones
    on(20, 0, function() ui:hideAllUIByUid("client") end)
    on(21, 0, function() ui:restoreAllUIByUid("client") end)
    answer(22, 1, function(key) return config[key] end)
    answer(25, 3, clientUtils.getAnimEffectInfo)
    answer(26, 4, clientUtils.getWeaponEffectInfo)
    answer(27, 0, clientUtils.getPrefabLanguageData)
    answer(28, 4, getEffectInfo)

    local functions = {}
    for id, signature in pairs(noted) do
        noteCalls(functions, "messages.", signature)
        on(id, signature:find("()", 1, true) and 0 or 1, functions[signature:match("%w+")])
    end
end

return messages
