-- The logic library moves the actors.

local actors = require "game.actors"

local chapter = {}

function chapter.play()
    local guest = actors.Actor("Ann", Vector4(0, 0, 4), 4)
    tour.afterwards(function() guest:remove() end)

    local door = Vector3(0, 0, 8)
    tour.check(guest:walkTo(door), "Ann reaches the door")
    tour.frames(1)
    tour.checkNear(guest.body.transform.position, door + Vector3(0, 1, 0), 0.01, "the middle of her body")
    tour.check(not guest:walkTo(Vector3(0, 0, 17)), "the house is in her way")
    return "Ann walked to the house, and its wall stopped her"
end

return chapter
