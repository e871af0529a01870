-- The logic library moves the actors.

local actors = require "game.actors"

local chapter = {title = "A walk", place = Vector4(2, 0, 0, 0)}

function chapter.play()
    local guest = actors.Actor("Ann", Vector4(0, 0, 4), 4)
    tour.afterwards(function() guest:remove() end)

    tour.say("Ann walks to the house")
    local door = Vector3(0, 0, 8)
    tour.check(guest:walkTo(door), "Ann reaches the door")
    tour.await("her there, too", function()  -- she is drawn a little behind the logic
        return Vector3.Distance(guest.entity.positionAgent.position, door) < 0.05
    end)
    tour.check(not guest:walkTo(Vector3(0, 0, 17)), "the house is in her way")
    return "Ann walked to the house, and its wall stopped her"
end

return chapter
