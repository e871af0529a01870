-- Asks the client for entities and sets them up.

local arrays = require "arrays"
local lookData = require "data.looks"
local looks = require "game.looks"

local entities = {}

local lastTask = 0
local waiting = {}  -- who gets the shell, by task

function entities.onShellCreate(task, entity)
    local receive = waiting[task]
    waiting[task] = nil
    if receive then receive(entity) end
end

--- `receive` gets the shell in a later frame. Returns a function that withdraws the request.
function entities.request(kind, receive)
    local manager = Draxen.AppFacade.entityManager
    lastTask = lastTask + 1
    local task = lastTask
    waiting[task] = receive
    manager:LoadEntityModelAsync(task, kind)
    return function()
        waiting[task] = nil
        manager:StopAsyncLoadById(kind, task)
    end
end

--- Binds a shell and dresses it: `look` is the name of a row of `data.looks`, or such a row itself. `facts` fill the shared array
--- of the kinds that have one. Returns the array in which the client keeps its x, y, z and direction.
function entities.setUp(entity, id, look, facts)
    local position, access = share(4)
    entity:RegPosAccess(access)
    if type(look) ~= "table" then
        look = assert(lookData[look or "nothing"], ("there is no look %s in data/looks.lua"):format(look))
    end
    entity:SetProxy(id, looks.record(look))
    if facts then entity:SetShareMemArr(arrays.lend(facts)) end
    entity:PreInitialize()
    entity:InitializeComponents()
    entity:LoadDefaultResources()
    return position
end

return entities
