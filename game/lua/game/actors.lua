-- Everyone who walks through the scene. The game logic, `world`, moves them; the scripts say where to.

local entities = require "game.entities"

local Actor = class()
local everyone = {}

local nextId = 10000  -- the client knows ids from here on as actors

--- `place` has the direction as w, in degrees.
function Actor:init(name, place, speed)
    self.name = name
    self.id, nextId = nextId, nextId + 1
    self.routines = setmetatable({}, {__mode = "k"})  -- those that have ended go by themselves
    everyone[#everyone + 1] = self

    world.CreateActor(self.id, place.x, place.y, place.z, place.w)
    world.SetSpeed(self.id, speed)
    self:appear()
end

function Actor:remove()
    for routine in pairs(self.routines) do routine:stop() end
    self:disappear()
    self.hasLeft = true
    for i, actor in ipairs(everyone) do
        if actor == self then table.remove(everyone, i) break end
    end
    world.RemoveActor(self.id)
end

--- Starts a routine that ends with the actor: `mira:start(mira.walkRound, corners, 2)`.
function Actor:start(work, ...)
    self.routines[startRoutine(work, self, ...)] = true
end

--- Puts the actor somewhere else at once.
function Actor:place(place)
    self.walk = {}
    world.Place(self.id, place.x, place.y, place.z, place.w)
end

function Actor:say(text)
    print(self.name .. ": " .. text)
    Host.Sound.RuntimeManager.PlayOneShot("event:/People/hello", Vector3(world.Where(self.id)))
end

function Actor:distanceTo(other)
    if other.hasLeft then return math.huge end
    local x, y, z = world.Where(self.id)
    return Vector3.Distance(Vector3(x, y, z), Vector3(world.Where(other.id)))
end

-- ---- what the client shows of it

--- Asks for its entity. From then on the client follows the logic, and `position` is where it draws the actor.
function Actor:appear()
    self.withdraw = entities.request("FakeNpc", function(entity)
        self.entity = entity
        self.position = entities.setUp(entity, self.id, "villager")
        entity.name = self.name
        entity:ForceToVoxelPos(false)
        Draxen.AppFacade.filterManager:AddFilter(self.id)
    end)
end

function Actor:disappear()
    self.withdraw()
    if not self.entity then return end
    Draxen.AppFacade.filterManager:RemoveFilter(self.id)
    self.entity:OnDestroyEntity()
end

-- ---- routines

--- False when something stood in the way, or he was sent elsewhere.
function Actor:walkTo(place)
    local walk = {}
    self.walk = walk
    world.Walk(self.id, {place})
    waitUntil(function() return walk.hasArrived ~= nil or self.walk ~= walk end)
    return walk.hasArrived == true
end

--- From corner to corner, again and again, with some seconds of rest at each.
function Actor:walkRound(corners, rest)
    while true do
        for _, corner in ipairs(corners) do
            self:walkTo(corner)
            wait(rest)
        end
    end
end

--- Has a word for somebody each time he comes along.
function Actor:greet(other, text)
    while true do
        waitUntil(function() return self:distanceTo(other) < 4 end)
        self:say(text)
        waitUntil(function() return self:distanceTo(other) > 8 end)
    end
end

-- ---- from the logic

local function endWalk(id, hasArrived)
    for _, actor in ipairs(everyone) do
        if actor.id == id then actor.walk.hasArrived = hasArrived end
    end
end

function world.onArrive(id) endWalk(id, true) end
function world.onBlocked(id) endWalk(id, false) end

return {Actor = Actor, everyone = everyone}
