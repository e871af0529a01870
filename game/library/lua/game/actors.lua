-- Everyone who walks through the scene. The game logic, `world`, moves them; the scripts say where to.

local entities = require "game.entities"
local looks = require "game.looks"

local Actor = class()
local everyone = {}
local actors = {Actor = Actor, everyone = everyone}

local FIRST_ID = 10000  -- the client knows ids from here on as actors
local lastId
local EARSHOT = 4
local WAVE, LOOK, LOOK_SECONDS = "10004_wave", "dialogue/Lookat_10004", 4

--- `place` has the direction as w, in degrees. `look` is a row of `data.looks` or its name; without it he is a plain villager.
function Actor:init(name, place, speed, look)
    self.name, self.speed, self.look, self.bornAt = name, speed, looks.find(look or "villager"), place
    lastId = everyone[1] and lastId + 1 or FIRST_ID  -- the same in each scene, for the `idMap` of cutscenes
    self.id, self.isDressed = lastId, false
    self.routines = setmetatable({}, {__mode = "k"})  -- those that have ended go by themselves
    everyone[#everyone + 1] = self

    world.CreateActor(self.id, place.x, place.y, place.z, place.w)
    world.SetSpeed(self.id, speed)
    self:appear()
end

--- `position` is where the client draws him, with the direction as w.
function Actor:__index(key)
    if key ~= "position" then return getmetatable(self)[key] end
    return self.drawnAt and Vector4(unpack(self.drawnAt, 1, 4)) or self.bornAt
end

function Actor:remove()
    if self.hasLeft then return end  -- another may have his id by now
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
    local routine = startRoutine(work, self, ...)
    self.routines[routine] = true
    return routine
end

--- Puts the actor somewhere else at once.
function Actor:place(place)
    self.walk = {hasArrived = true}
    world.Place(self.id, place.x, place.y, place.z, place.w)
end

function Actor:say(text)
    self.lastWords = text
    if self.plate then self.plate:say(text) end
    print(self.name .. ": " .. text)
    Host.Sound.RuntimeManager.PlayOneShot("event:/People/hello", Vector3(world.Where(self.id)))
end

--- For the game to replace.
function Actor:onTap()
    print(self.name .. " was tapped, but has no onTap")
end

--- While its bubble shows.
function Actor:isSpeaking()
    return self.plate ~= nil and self.plate:isSaying()
end

--- Stops and turns there. On its round it rests then, speaks to the end and walks on.
function Actor:turnTo(place)
    local at = Vector3(world.Where(self.id))
    self:place(Vector4(at.x, at.y, at.z, math.deg(math.atan2(place.x - at.x, place.z - at.z))))
end

--- `line` has the `dialogue` and the `index` in it, and how many `seconds` it takes to say.
function Actor:moveLips(line)
    Draxen.AppFacade.facialAnimationManager:PlayDialogueFacialAnimation(self.entity, line.dialogue, line.index, "", true, line.seconds)
end

-- ---- what the client shows of it

--- Asks for its entity. From then on the client follows the logic.
function Actor:appear()
    self.withdraw = entities.request("FakeNpc", function(entity)
        self.entity = entity
        entity.actionSkeletonLoaded = function()
            Draxen.AppFacade.lookatManager:LoadConfig(entity, LOOK)
            self:set_speed(self.speed)
            if self:isWalking() then entity:StartMoveAnim() end
        end
        entity.actionChangeRideMode = function()  -- it sets a runner going again, who may just have arrived
            if not self:isWalking() then entity:StopMoveAnim() end
        end
        self.drawnAt = entities.setUp(entity, self.id, self.look)
        entity:ChangeRideState(self.look.mount ~= nil)
        entity.modelView.eventFinishTask = function()
            if self.isDressed then return end  -- he only changes his clothes
            self.isDressed = true
            self:showPlate()
            self:start(self.greetPlayer)
        end
        entity.name = self.name
        self:showOrHide()
        if FREE_WALK then  -- the client doesn't follow the logic then
            entity:SetAgentPositionAndRotation(Vector4(world.Where(self.id)))
        else
            entity:ForceToVoxelPos(false)
        end
        Draxen.AppFacade.filterManager:AddFilter(self.id)
    end)
end

function Actor:disappear()
    self.withdraw()
    if self.plate then actors.onDisappear(self) end
    if not self.entity then return end
    Draxen.AppFacade.filterManager:RemoveFilter(self.id)
    self.entity:OnDestroyEntity()
end

Actor.isHidden = false    -- for the game to set, before `showOrHide`, and while he is in somebody's jaws
Actor.isOffstage = false  -- of all but the player at once, also of those to come: a cutscene sets it

function Actor:isShown() return not self.isHidden and not self.isOffstage end

function Actor:showOrHide()
    if self.entity then
        self.entity:SetModelVisible(self:isShown())
        self.entity:SeModelVisibleIgnoreBlock(self:isShown())  -- for taps
    end
    self:showPlate()
end

--- His name waits until he is dressed, as one doesn't see him before.
function Actor:showPlate()
    if self.plate then self.plate.logo:SetVisible(self.isDressed and self:isShown()) end
end

function Actor:set_speed(speed)
    self.speed = speed
    world.SetSpeed(self.id, speed)
    if not self.entity then return end
    self:fitSteps(speed)
    self.entity:SetAnimatorFloat("pace", math.max(speed, 1))  -- any slower, he would stand still
end

--- The walking and running clips are blended to his pace, so they play as they were made.
function Actor:fitSteps(speed)
    self.entity:SetRunAnimSpeed(speed, speed, speed, speed, 1)
    self.entity:SetMoveSpeed(speed)
end

--- Of several greetings the first, which goes to the end of the list.
local function takeTurn(greeting)
    if type(greeting) == "string" then return greeting end
    table.insert(greeting, table.remove(greeting, 1))
    return greeting[#greeting]
end

--- He stops, waves and looks at the other for a while.
function Actor:greet(other)
    local looks, entity = Draxen.AppFacade.lookatManager, self.entity
    self:turnTo(other.positionAgent.position)
    self:say(takeTurn(self.greeting))
    if self.line then self:moveLips(self.line) end
    if not self.look.mount then entity:PlayOuterAction("", WAVE, true, false, 0.1, false) end  -- a rider would stand up for it
    looks:SetLookAtTarget(entity, other:GetBone("Bip001 Head"), 1)
    self:start(function()
        wait(LOOK_SECONDS)
        looks:DisableLookat(entity, 0)
    end)
end

--- `place` is like `drawnAt`. Heights count twice, so that nobody greets through a ceiling.
local function isPlayerNear(place, metres)
    local at = dz.me.drawnAt
    local x, y, z = at[1] - place[1], at[2] - place[2], at[3] - place[3]
    return not dz.me.hasLeft and x * x + 4 * y * y + z * z < metres * metres
end

--- Whoever has a `greeting` says it each time the player comes along, but not again to one who stays where he was greeted, nor
--- to one whom a cutscene hides.
function Actor:greetPlayer()
    local scene = require "game.scene"
    while true do
        waitUntil(function()
            return self.greeting and self:isShown() and scene.isShown() and dz.me:isShown() and
                isPlayerNear(self.drawnAt, EARSHOT)
        end)
        local place = {unpack(dz.me.drawnAt, 1, 3)}
        self:greet(dz.me.entity)
        waitUntil(function() return not (isPlayerNear(self.drawnAt, 1.5 * EARSHOT) or isPlayerNear(place, EARSHOT)) end)
    end
end

-- ---- routines

function Actor:isWalking()
    return self.walk ~= nil and self.walk.hasArrived == nil
end

--- False when something stood in the way, or he was sent elsewhere.
function Actor:walkTo(place)
    local walk = {}
    self.walk = walk
    world.Walk(self.id, {place})
    if self.entity then
        self.entity:StopOuterAction()  -- or he would glide
        self.entity:StartMoveAnim()
    end
    local function hasEnded() return walk.hasArrived ~= nil or self.walk ~= walk or self.hasLeft end
    self:start(function()  -- his legs rest then, also when the routine that sent him was stopped
        waitUntil(hasEnded)
        if self.entity and not self:isWalking() then self.entity:StopMoveAnim() end
    end)
    waitUntil(hasEnded)
    return walk.hasArrived == true
end

--- From corner to corner, again and again, with some seconds of rest at each.
function Actor:walkRound(corners, rest)
    while true do
        for _, corner in ipairs(corners) do
            self:walkTo(corner)
            wait(rest)
            waitUntil(function() return not self:isSpeaking() end)
        end
    end
end

-- ---- from the client and the logic

function actors.find(id)
    for _, actor in ipairs(everyone) do
        if actor.id == id then return actor end
    end
end

local function endWalk(id, hasArrived)
    local actor = actors.find(id)
    if actor and actor.walk then actor.walk.hasArrived = hasArrived end  -- a crowd also blocks those who stand
end

function world.onArrive(id) endWalk(id, true) end
function world.onBlocked(id) endWalk(id, false) end

return actors
