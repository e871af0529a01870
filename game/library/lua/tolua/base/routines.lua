-- Work that takes many frames, written as one function: `wait` and `waitUntil` return when it may go on.

local Routine = class()
local running = {}  -- a set of routines

--- Starts `work(...)`. It runs now up to its first wait, and then in every frame.
function startRoutine(work, ...)
    local routine = Routine()
    routine.thread = coroutine.create(function(...)
        work(...)
        routine:stop()
    end)
    running[routine] = true
    UpdateBeat:Add(routine.resume, routine)
    routine:resume(...)
    return routine
end

--- How many have been started and have neither ended nor been stopped.
function countRoutines()
    local count = 0
    for _ in pairs(running) do count = count + 1 end
    return count
end

--- The work doesn't go on after its present wait.
function Routine:stop()
    running[self] = nil
    UpdateBeat:Remove(self.resume, self)
end

--- It has returned, or failed.
function Routine:hasEnded()
    return coroutine.status(self.thread) == "dead"
end

function Routine:resume(...)
    local fine, message = coroutine.resume(self.thread, ...)
    if fine then return end
    self:stop()
    error(debug.traceback(self.thread, message), 0)
end

--- Seconds of game time.
function wait(seconds)
    while seconds > 0 do seconds = seconds - coroutine.yield() end
end

--- Until `test()` gives something, which is the answer.
function waitUntil(test)
    local answer = test()
    while not answer do
        coroutine.yield()
        answer = test()
    end
    return answer
end
