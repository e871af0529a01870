-- Entering and leaving scenes.

local effects = require "game.effects"
local scene = require "game.scene"

local JETTY = Vector4(-13, 0, 7, 270)
local chapter = {title = "Scenes"}

local entered, left = 0, 0

function chapter.enterScene(data) entered = entered + 1 end
function chapter.leaveScene(data) left = left + 1 end

function chapter.play()
    local enteredBefore, leftBefore, body = entered, left, dz.me.body
    effects.play(dz.me.entity, "spark")
    effects.play(dz.me.entity, "spark", {delay = 60})
    tour.say("You leave the meadow, and come back to it by the pond")
    scene.change(scene.id, JETTY)
    tour.checkEqual(effects.outstanding, 0, "effects that outlive their scene")
    tour.await("the scene", function() return entered > enteredBefore end)

    tour.checkEqual(left, leftBefore + 1, "scenes left")
    tour.check(IsNull(body), "the player's old body has gone with its scene")
    tour.checkNear(dz.me.position, JETTY, 0.5, "the player's place")
    tour.await("the end of its settling", scene.isShown)
    return "here you are again, on the jetty"
end

return chapter
