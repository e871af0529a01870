-- The sample game. The client runs this file, then `main`, and asks for the first scene by `dz.cmd.changeScene`.

require "utils.calls"
require "utils.client_utils"
require "utils.client_entity_utils"
require "utils.client_quality_utils"
require "utils.hotfix_utils"
require "utils.permission_utils"
require "dz"
require "tour"

local subjects = require "subjects"
subjects.load()

--- Everything is ready for the scripts.
function main()
    require("arrays").open()
    subjects.tell("open")
    Draxen.AppFacade.gameManager:ClearGameConfig()  -- switches that were read too early are asked for again
end

--- The last call before the virtual machine closes: at the end, and for a restart.
function close()
    require("game.scene").leave()
    subjects.tellBackwards("close")
end
