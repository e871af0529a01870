-- The application's life: pauses, settings from the server, and a restart within the process.

local config = require "data.server_config"
local messages = require "messages"
local scene = require "game.scene"

local chapter = {}

local BONE_SETTINGS = "Adapter/Prefabs/Character/DynamicBonePhysicSettingData.asset"

function chapter.open()
    messages.note(15, "onExitBackground()")
    messages.note(16, "onEnterBackground()")
    messages.note(17, "onAppGetFocus()")
    messages.note(18, "onAppLostFocus()")
    messages.on(19, 0, scene.leave)  -- the game quits
    messages.answer(22, 1, function(key) return config[key] end)
end

function chapter.play(restarts)
    if restarts == 0 then
        scene.leave()
        Draxen.CommonInterface.ChangeToGameClean()
        tour.await("the end of these scripts", always(false))
    end
    tour.checkEqual(dz.me.entity.name, "You", "the player's new body")
    -- It stays loaded: otherwise the first gust loads it, by chance before or after a check counts what the tour has left.
    tour.check(Draxen.CommonInterface.LoadAsset(BONE_SETTINGS, Host.Object, ""), "content loads again")
    return "all managers and the scripts ended and started again"
end

return chapter
