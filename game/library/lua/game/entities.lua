-- Asks the client for entities and sets them up.

local arrays = require "arrays"
local looks = require "game.looks"

local entities = {}

local GROUPS = {MainPlayer = "MainPlayer", Player = "Player", MonsterLeader = "Monster"}  -- roots by kind: see `gather`

local lastTask = 0
local waiting = {}  -- who gets the shell, by task

function entities.onShellCreate(task, entity)
    local receive = waiting[task]
    waiting[task] = nil
    if receive then receive(entity) end
end

--- The client hides crowds by their roots: `perfManager:SetHidePlayerFlag`.
local function gather(entity, group)
    local root = Host.GameObject.Find("/" .. group)
    if not root then
        root = Host.GameObject.Create(group)
        root.transform.parent = entity.transform
        root.transform.parent = nil  -- so it stays when the scene goes, as shells do
    end
    entity.transform:SetParent(root.transform, false)
end

--- `receive` gets the shell in a later frame. Returns a function that withdraws the request.
function entities.request(kind, receive)
    local manager = Draxen.AppFacade.entityManager
    lastTask = lastTask + 1
    local task = lastTask
    waiting[task] = function(entity)
        if GROUPS[kind] then gather(entity, GROUPS[kind]) end
        receive(entity)
    end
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
    entity:SetProxy(id, looks.record(looks.find(look or "nothing")))
    if facts then entity:SetShareMemArr(arrays.lend(facts)) end
    entity:PreInitialize()
    entity:InitializeComponents()
    entity:LoadDefaultResources()
    return position
end

return entities
