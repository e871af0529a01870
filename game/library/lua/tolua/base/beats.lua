-- Functions that run in every frame, or in every fixed step.

local Beat = class()

function Beat:init()
    self.listeners = {}
end

--- Calls `listener(owner, ...)`, or `listener(...)` without an owner, from the next run on.
function Beat:Add(listener, owner)
    self.listeners[#self.listeners + 1] = {call = listener, owner = owner}
end

function Beat:Remove(listener, owner)
    for i, entry in ipairs(self.listeners) do
        if entry.call == listener and entry.owner == owner then
            entry.call = nil  -- the list may be in use
            table.remove(self.listeners, i)
            return
        end
    end
end

--- One listener's error doesn't keep the others from running. The first one is raised at the end.
function Beat:Run(...)
    local failure
    local now = {unpack(self.listeners)}
    for i = 1, #now do
        local entry, done, message = now[i], true
        if entry.call and entry.owner then
            done, message = xpcall(entry.call, debug.traceback, entry.owner, ...)
        elseif entry.call then
            done, message = xpcall(entry.call, debug.traceback, ...)
        end
        if not done then failure = failure or message end
    end
    if failure then error(failure, 0) end
end

UpdateBeat, LateUpdateBeat, FixedUpdateBeat = Beat(), Beat(), Beat()
