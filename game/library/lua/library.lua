-- What every game stands on: the client's questions have answers, its news are noted, and people can stand in a scene.
-- A game's main.lua requires this first, and then adds what is its own: see subjects.lua.

require "utils.calls"
require "utils.client_utils"
require "utils.client_entity_utils"
require "utils.client_quality_utils"
require "utils.hotfix_utils"
require "utils.permission_utils"
require "dz"

local scene = require "game.scene"
local subjects = require "subjects"

--- Everything is ready for the scripts. In tests most managers are nil.
function main()
    UpdateBeat:Add(subjects.raiseFailure)  -- first, as only the first error of a frame is raised
    require("arrays").open()
    require("data.pose_limits")()
    require("game.looks").open()
    require("game.answers").open()
    require("game.settings").open()
    subjects.tell("open")
    Draxen.AppFacade.gameManager:ClearGameConfig()  -- switches that were read too early are asked for again
    subjects.raiseFailure()
end

--- The last call before the virtual machine closes: at the end, and for a restart.
function close()
    scene.leave()
    subjects.tellBackwards("close")
    dz.global.ui:destroyAll()
    subjects.raiseFailure()
end
