-- A restart within the process.

local scene = require "game.scene"

local chapter = {title = "A restart"}

local BONE_SETTINGS = "Adapter/Prefabs/Character/DynamicBonePhysicSettingData.asset"

function chapter.play(restarts)
    if restarts == 0 then
        scene.leave()
        Draxen.CommonInterface.ChangeToGameClean()
        tour.await("the end of these scripts", always(false))
    end
    tour.checkEqual(dz.me.entity.name, "You", "the player's new body")
    -- It stays loaded: otherwise the first gust loads it, by chance before or after a check counts what the tour has left.
    tour.check(Draxen.CommonInterface.LoadAsset(BONE_SETTINGS, Host.Object, ""), "content loads again")
    return "the whole game has started anew, and here you are again"
end

return chapter
