-- What the client tells the game. Each module in chapters/ adds the functions of its subject.

local scene = require "game.scene"

local cmd = dz.cmd

function cmd.changeScene(id)
    scene.change(id)
end

--- Whether the pack with the files of a feature is there. This game has all it needs.
function cmd.isFuncResInstalled(kind)
    return true
end

function cmd.keyEscapeDown()
    if not dz.global.ui:closeLast() then clientUtils.confirmAppQuit() end
end
