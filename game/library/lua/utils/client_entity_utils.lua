-- Free walks through a scene, without a server.

clientEntityUtils = {}

--- From the panel where one chooses.
function clientEntityUtils.freewalkEnterScene(name, place)
    local scene = require "game.scene"
    scene.change(scene.find(name), place)
end

function clientEntityUtils.destroyEntity(actor)
    actor:remove()
end

noteCalls(clientEntityUtils, "clientEntityUtils.", "genFreeWalkEntity()")

return clientEntityUtils
