-- For functions that the client calls and the game has little to say to.

--- A function that always answers the same.
function always(answer)
    return function() return answer end
end

--- The latest call of each function that this game has no use for yet, by its path:
--- `notedCalls["dz.cmd.onTempChange"].temperature`, and how many `times` it was called. To use such a function, take it off
--- its list and write it.
notedCalls = {}

local weak = {__mode = "v"}  -- a note keeps no object of the client alive

--- Gives `owner` the functions of a list of signatures. `path` is the way to them, up to the dot or colon.
function noteCalls(owner, path, signatures)
    local isMethod = path:sub(-1) == ":"
    for name, parameters in signatures:gmatch("([%w_]+)(%b())") do
        local names, call = {}, setmetatable({times = 0}, weak)
        if isMethod then names[1] = "self" end
        for parameter in parameters:gmatch("[%w_]+") do names[#names + 1] = parameter end

        notedCalls[path .. name] = call
        owner[name] = function(...)
            call.times = call.times + 1
            for i = 1, #names do call[names[i]] = (select(i, ...)) end
        end
    end
end
