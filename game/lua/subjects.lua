-- The game is one module for each subject, in chapters/. Loading one defines its callbacks. Its table may have:
--   open()            the client is ready: share arrays, listen to messages. In tests most managers are nil
--   enterScene(data)  the scene and its people are there; `data` is its entry in data/scenes.lua
--   leaveScene(data)  they are about to go
--   close()           the scripts end
--   play(restarts)    its chapter of the tour, see tour.lua

local subjects = {names = require "chapters", byName = {}}

function subjects.load()
    for _, name in ipairs(subjects.names) do subjects.byName[name] = require("chapters." .. name) end
end

local function tell(place, event, ...)
    local listener = subjects.byName[subjects.names[place]][event]
    if listener then listener(...) end
end

function subjects.tell(event, ...)
    for place = 1, #subjects.names do tell(place, event, ...) end
end

function subjects.tellBackwards(event, ...)
    for place = #subjects.names, 1, -1 do tell(place, event, ...) end
end

return subjects
