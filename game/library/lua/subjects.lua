-- The modules that a game consists of, in the order in which they were added. Each is a table that may have:
--   open()            the client is ready: share arrays, listen to messages
--   enterScene(data)  the scene and its people are there; `data` is its entry in data/scenes.lua
--   leaveScene(data)  they are about to go
--   close()           the scripts end
--   play(restarts)    its chapter of the tour, see tour.lua; `title` is its name for players

local subjects = {names = {}, byName = {}}

--- `name` is that of its chapter.
function subjects.add(name, module)
    assert(type(module) == "table", ("the module of %s returns no table"):format(name))
    subjects.names[#subjects.names + 1] = name
    subjects.byName[name] = module
end

local failure  -- the modules' errors: they keep neither the others from hearing nor a scene from being left

local function tell(place, event, ...)
    local listener = subjects.byName[subjects.names[place]][event]
    if not listener then return end
    local isFine, message = xpcall(listener, debug.traceback, ...)
    if not isFine then failure = (failure and failure .. "\n" or "") .. tostring(message) end
end

--- Raises the errors since the last call. It runs in every frame, and as the scripts begin and end.
function subjects.raiseFailure()
    local message = failure
    failure = nil
    if message then error(message, 0) end
end

function subjects.tell(event, ...)
    for place = 1, #subjects.names do tell(place, event, ...) end
end

function subjects.tellBackwards(event, ...)
    for place = #subjects.names, 1, -1 do tell(place, event, ...) end
end

return subjects
