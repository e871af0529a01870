-- Free walks through a scene, without a server.

clientEntityUtils = {}

--- From the panel where one chooses, which gives way to that of the walk.
function clientEntityUtils.freewalkEnterScene(name, place)
    local scene, manager = require "game.scene", Draxen.AppFacade.freewalkManager
    scene.change(scene.find(name), place)
    manager:CloseLoginPanel()
    startRoutine(function()
        waitUntil(scene.isShown)
        manager:OpenHudPanel()
    end)
end

function clientEntityUtils.destroyEntity(actor)
    actor:remove()
end

noteCalls(clientEntityUtils, "clientEntityUtils.", "genFreeWalkEntity()")

return clientEntityUtils
