-- Listening to the client's numbered messages. They take the place of calls by path where those would take too long.

local messages = {}

local numbers = {  -- as in src/script/lua_msg_id.h
    useDynamicBone = 10,
    onTimelineEnd = 11,
    onTimelineDestroy = 12,
    updateDuration = 13,
    setFunctionKey = 14,
    onExitBackground = 15,
    onEnterBackground = 16,
    onAppGetFocus = 17,
    onAppLostFocus = 18,
    onQuitGame = 19,
    hideAllUI = 20,
    restoreAllUI = 21,
    getServerConfig = 22,
    onDestroyAllEffect = 23,
    onDestroyEffect = 24,
    getAnimEffectInfo = 25,
    getWeaponEffectInfo = 26,
    getPrefabLanguageData = 27,
    getAppearanceEffectInfo = 28,
}
setmetatable(numbers, {__index = function(_, name) error("the client sends no message " .. tostring(name), 3) end})

function messages.on(name, parameters, listener)
    onMessage(numbers[name], 2 * parameters, listener)
end

function messages.answer(name, parameters, listener)
    onMessage(numbers[name], 2 * parameters + 1, listener)
end

--- For a message that the game has no use for yet: its latest call is kept in `notedCalls["messages.NAME"]`.
function messages.note(signature)
    local functions = {}
    noteCalls(functions, "messages.", signature)
    local name, parameters = signature:match("([%w_]+)(%b())")
    messages.on(name, select(2, parameters:gsub("[%w_]+", "")), functions[name])
end

return messages
