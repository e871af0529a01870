-- Rosa stands by her house. Whoever taps her is answered in a panel.

local actors = require "game.actors"
local controls = require "game.controls"

local village = {}

local TALK = 1  -- the panel's id: any number of one's own
local rosa
local visits = 0

local function talk()
    visits = visits + 1
    local ui = dz.global.ui
    local panel = ui:open(TALK, "Talk")  -- GUI/prefabs/Talk.prefab
    ui.enlarge(panel.transform:Find("Window"))  -- on a phone that is held upright
    ui:part(panel, "Window/Words", "Host.UI.UIText").text = visits == 1 and "Good day! Have you come far?" or "You again! Stay for tea."
    ui:part(panel, "Window/Close", "Host.UI.UIButton").actionClick = function() ui:close(TALK) end
end

function village.enterScene()
    controls.show()
    rosa = actors.Actor("Rosa", Vector4(-1.2, 0, 2.5, 180), 1.5, {body = 2})  -- see game/looks.lua of the library
    rosa.onTap = talk
end

function village.leaveScene()
    dz.global.ui:close(TALK)
    controls.hide()
end

--- For `--check`: runs against the house, walks to her, taps her and closes the panel.
function village.play()
    tour.await("Rosa", function() return rosa.entity and rosa.entity:GetBone("Bip001 Head") end)
    dz.me:holdStick(Vector3(0, 0, 1))
    wait(2)
    dz.me:holdStick()
    tour.checkNear(dz.me.position.z, 3, 0.5, "where the wall stops him")
    tour.check(dz.me:walkTo(Vector3(0, 0, 1)), "he walks to her")
    tour.touch(rosa.entity.positionAgent.gameObject)
    tour.check(dz.global.ui:isShown(TALK), "she answers")
    tour.picture("talk")
    tour.frames(200)  -- for as long as one reads
    dz.global.ui:close(TALK)
    return "the player walked to Rosa, who answered"
end

return village
