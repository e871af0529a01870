-- The character of the player.

local Actor = require("game.actors").Actor
local conflicts = require("data.state_conflict_data").data

local Player = class(Actor)

function Player:init(place)
    self.speed, self.flySpeed, self.divingSpeed = 4, 8, 3
    self.isInFly, self.isInWater = false, false
    self.currentAppearanceId = {1001}  -- what he wears, by slot
    Actor.init(self, "You", place, self.speed)
    world.SetMainActor(self.id)
    self.body:AddComponent("Host.Sound.StudioListener")
end

--- `position` is always the present one, with the direction as w.
function Player:__index(key)
    if key == "position" then return Vector4(world.Where(self.id)) end
    return Player[key]
end

Player.forceSyncPosition = Actor.place

-- ---- a plain shape stands where he is

local CAPSULE = 1

function Player:appear()
    self.body = Draxen.Utility.PUtil.CreatePrimitiveGameObject(CAPSULE)
    self.body.name = self.name
    self:start(self.moveBody)
end

function Player:moveBody()
    local transform = self.body.transform
    while not IsNull(self.body) do
        local x, y, z, direction = world.Where(self.id)
        transform.position = Vector3(x, y + 1, z)
        transform.eulerAngles = Vector3(0, direction, 0)
        coroutine.yield()
    end
end

function Player:disappear()
    if not IsNull(self.body) then self.body:Destroy() end
end

-- ---- ways to move, each with its own speed

local STAND, FLY, SWIM = 1, 3, 5  -- as the logic calls them

function Player:changeMove()
    local doing, speed = STAND, self.speed
    if self.isInFly then doing, speed = FLY, self.flySpeed end
    if self.isInWater then doing, speed = SWIM, self.divingSpeed end
    world.SetDoing(self.id, doing)
    world.SetSpeed(self.id, speed)
end

function Player:set_speed(speed)
    self.speed = speed
    self:changeMove()
end

function Player:set_flySpeed(speed)
    self.flySpeed = speed
    self:changeMove()
end

function Player:setDivingMoveSpeed(speed)
    self.divingSpeed = speed
    self:changeMove()
end

function Player:onSetFlyState(isFlying)
    self.isInFly = isFlying
    self:changeMove()
end

function Player:enterDiving()
    self:checkStatus_cancel("EVENT_DIVE")
    self.isInWater = true
    self:changeMove()
end

function Player:quitDiving()
    self.isInWater = false
    self:changeMove()
end

noteCalls(Player, "dz.me:", [[
    freewalkJump()
    playDivingUnderWaterEffect(isOn)
    stopDivingUnderWaterEffect()
]])

-- ---- states, and the commands that don't go with them

function Player:isFlying() return self.isInFly end
function Player:isDiving() return self.isInWater end

local cancels = {
    isFlying = function(player) player:onSetFlyState(false) end,
    isDiving = Player.quitDiving,
}

function Player:getCancelMethod(state)
    return cancels[state]
end

--- The states on a command's list that the player is in now.
local function present(player, command, list, exclude)
    local states = {}
    for _, state in ipairs(conflicts[command] and conflicts[command][list] or {}) do
        if player[state](player) and not (exclude and exclude[state]) then states[#states + 1] = state end
    end
    return states
end

--- Whether a command may run now.
function Player:checkStatus_check(command, showMsg, exclude)
    return #present(self, command, "block", exclude) == 0
end

--- Ends the states that a command interrupts.
function Player:checkStatus_cancel(command, exclude)
    for _, state in ipairs(present(self, command, "cancel", exclude)) do self:getCancelMethod(state)(self) end
end

return Player
