-- The character of the player.

local AppFacade = Draxen.AppFacade
local actors = require "game.actors"
local arrays = require "arrays"
local camera = require "game.camera"
local conflicts = require("data.state_conflict_data").data
local effects = require "game.effects"
local entities = require "game.entities"
local looks = require "game.looks"
local tuning = require "data.tuning"

local Actor = actors.Actor
local Player = class(Actor)

local SCHOOL, HEIGHT = 1, 1.8
local HORSE, WINGS = 40001, 40002
local SPRINT_SPEED, RIDE_SPEED = tuning.dodge[1], tuning.ride[4]

local AT_FIRST = {look = {}, speed = 4, flySpeed = 8, divingSpeed = 3}

--- `former` is who he was in the last scene: he keeps his clothes and speeds, but a free walk begins with the usual speeds, from
--- which its panel counts. `entity` and `motor` come a few frames after him.
function Player:init(place, former)
    former = former or AT_FIRST
    local speeds = FREE_WALK and AT_FIRST or former
    self.flySpeed, self.divingSpeed = speeds.flySpeed, speeds.divingSpeed
    self.mode, self.pace, self.isSprinting, self.isOffstage = "walk", 0, false, false
    self.currentAppearanceId = {1001}  -- what he wears, by slot
    self.walk = {}
    Actor.init(self, "You", place, speeds.speed, former.look)
    world.SetMainActor(self.id)
end

-- ---- what the client shows of him

function Player:appear()
    if FREE_WALK then return self:appearOffline() end
    self.withdraw = entities.request("MainPlayer", function(entity)
        entity:SetProxy(self.id, looks.record(self.look))
        self:setUp(entity)
        AppFacade.filterManager:AddFilter(self.id)
        entity:onBornInNewSpace()
        entity:DetectGround()
    end)
end

function Player:disappear()
    AppFacade.cameraManager:OutNearMode()
    if self.entity then self.entity:OnLeaveSpace() end
    Actor.disappear(self)
end

--- In a free walk the client makes the entity and moves it itself.
function Player:appearOffline()
    local manager = AppFacade.freewalkManager
    manager.actionShellCreated = function(entity) self:setUp(entity) end
    self.withdraw = function()
        manager.actionShellCreated = function(entity) entity:OnDestroyEntity() end
    end
    manager:CreateFreeWalkPlayer {id = self.id, position = self.bornAt, viewInfo = looks.record(self.look)}
end

function Player:setUp(entity)
    self.entity = entity
    local drawnAt, access = share(4)
    local facts, factsAccess = arrays.of {SCHOOL, HEIGHT}
    entity:RegisterMainPlayer()
    entity:RegPosAccess(access)
    entity:SetShareMemArr(factsAccess)
    entity.actionSkeletonLoaded = function()  -- his camera is set up with his first skeleton
        entity.actionSkeletonLoaded = nil
        camera.setView()
        self:fitSteps(self.speed)
    end
    entity:PreInitialize()
    entity:InitializeComponents()
    entity:UpdateEntityDeadState(false, 0, 0)  -- alive and idle, or his feet would meet no slope before his first step
    entity:CustomizedLoadResources(true)
    self.isDressed = true
    entity:ChangeRideFlyAnimCache(true, "10004/ani/10004_ani")  -- or he would stand on his horse until his seat is loaded
    entity.name = self.name
    self.motor, self.drawnAt, self.facts = entity.playerMotorView, drawnAt, facts
    self.body = entity.positionAgent.gameObject
    self.ears = self.body.transform:Find("Ears")
    self.ears.gameObject:AddComponent("Host.Sound.StudioListener")  -- it turns with the camera
    entity:RefreshSkillSpecialEffSetting(1)  -- effects may darken and tint the world
    entity:InitAnimAudio({[1] = "event:/Fx/Character/CharacterMount/hoof"}, {})  -- what the clips of mounts play, by number
    AppFacade.audioManager:WarmUpEvent("event:/Fx/Character/CharacterFootSteps/ft_0")  -- or his first steps would come all at once
    self:sendTuning()
    self:listen()
    self:changeMove()
    self:start(self.keepPace)
    self:start(self.hearCutscenes)
end

--- His legs follow the way that he makes: whoever runs against a wall stands there, and whoever is put elsewhere hardly stirs.
function Player:keepPace()
    local LEGS = 10  -- how fast they follow, a second
    local at = self.drawnAt
    local x, z = at[1], at[3]
    while true do
        local seconds = coroutine.yield()
        if seconds > 0 then  -- else the game pauses
            local speed = math.min(math.sqrt((at[1] - x) ^ 2 + (at[3] - z) ^ 2) / seconds, SPRINT_SPEED)
            self.pace = self.pace + (speed - self.pace) * math.min(LEGS * seconds, 1)
            self.entity:SetAnimatorFloat("pace", self.pace)
            -- The client looks for waters near him by itself only where it moves him, not the logic.
            if speed > 0 then AppFacade.voxelManager:NotifyMainPlayerMove(self.position) end
        end
        x, z = at[1], at[3]
        if camera.closeUp and not self:isPosing() then AppFacade.cameraManager:OutNearMode() end
    end
end

--- Whether he stands where a close-up can show him.
function Player:isPosing()
    local stands = self.mode == "walk" and self.pace < 0.5 and not self.entity:NaviAgentActive()
    return stands and camera.hasRoomRound(self.body.transform.position)
end

--- While there is a cutscene with a camera of its own, he hears from where the camera is.
function Player:hearCutscenes()
    local atHome = self.ears.localPosition
    while true do
        waitUntil(function() return AppFacade.cutsceneManager.controlCameraCount > 0 end)
        while AppFacade.cutsceneManager.controlCameraCount > 0 do
            local camera = Draxen.Manager.CameraManager.worldCamera
            if not IsNull(camera) then self.ears.position = camera.transform.position end
            coroutine.yield()
        end
        self.ears.localPosition = atHome
    end
end

function Player:sendTuning()
    local entity = self.entity
    entity:InitDodgeParams(arrays.lend(tuning.dodge))
    entity:SetRideProperty(arrays.lend(tuning.ride))
    entity:InitFlyParams(arrays.lend(tuning.flight))
    entity:SetFlyProperty(arrays.lend(tuning.flightSpeeds))
    entity:InitDivingParams(arrays.lend(tuning.diving))
end

function Player:listen()
    local motor = self.motor
    local function isFree() return not dz.global.ui:isShown(dz.global.ui.LEAVE) end
    motor.checkStickMove = function()
        local moves = isFree()
        if moves and self.entity:NaviAgentActive() then self.entity:StopMove() end  -- it takes him off his way
        return moves
    end
    motor.actionStickMoveChanged = function(begins)
        if begins then self.entity:StopOuterAction() end  -- or he would glide
    end
    motor.releaseStick = true  -- or nobody would hear of the first push
    motor.checkStickFly, motor.postCheckDiving = isFree, always(true)
    motor.checkSprintState = function() return self.isSprinting end
    motor.actionTryStopDodge = function() self:setSprint(false) end  -- at a wall
    motor.actionNaviStopped = function(hasArrived) self.walk.hasArrived = hasArrived end
    local entity = self.entity
    entity.checkNearModeAvailable = function() return self:isPosing() end
    entity.getRideCameraOffset = always(0.3)  -- a horse lifts his head
    entity.canSpaceNavMove, entity.getSpaceNaviMaxDistance = always(1), always(100)
    entity.actionStopSpaceNavi = function() entity:StopSpaceNavi() end
    entity.actionUpdateNavDest = function() self.walk.hasOtherEnd = true end  -- before what is in the way, or on the mesh
    entity.getFootStepInfo = function(print) return print ~= "" and {effects.describeLasting(print)} or {} end
end

--- `look` as for game/looks.lua, or a name of `data.looks`. His mount or wings stay.
function Player:dress(look)
    look = looks.find(look)
    self.look = look
    local own = {mount = self.mode == "ride" and HORSE, wings = self.mode == "fly" and WINGS}  -- others may wear the same look
    self.entity:ChangeModel(looks.record(setmetatable(own, {__index = look})))
end

-- ---- going somewhere

--- His way ends there.
function Player:place(place)
    if self.entity and self.entity:NaviAgentActive() then self.entity:StopMove() end
    Actor.place(self, place)
end

function Player:forceSyncPosition(place)
    place = Vector4(place.x, place.y, place.z, place.w or self.position.w)
    self:place(place)
    self.entity:ForceSyncPosition(place)
    self.entity:ClearLastDivingDir()  -- or a diver would turn back to where he swam
    AppFacade.filterManager:ClearFilterData(self.id)  -- or he would glide on where he was, until the logic's next frame
    AppFacade.cameraManager:ResetCameraViewPosition()  -- or it would fly after him, through all that is between
end

--- False when there is no way, or he was stopped. On the ground he goes as near as he can, in the air he has to be there.
local function goTo(self, place, isInAir)
    self.entity:StopMove()
    self.entity:StopOuterAction()
    local walk = {}
    self.walk = walk
    self.entity:NaviTo(place, isInAir)
    if not self.entity:NaviAgentActive() then walk.hasArrived = walk.hasArrived == true end  -- the dead stay silently
    waitUntil(function() return walk.hasArrived ~= nil or self.walk ~= walk or self.hasLeft end)
    return walk.hasArrived == true and not (isInAir and walk.hasOtherEnd)
end

--- Along the navigation mesh.
function Player:walkTo(place) return goTo(self, place, false) end

--- Through the air, round whatever is in the way.
function Player:flyTo(place) return goTo(self, place, true) end

--- How to push the stick so that he heads that way, wherever the camera looks.
function Player:stickFor(direction)
    local ahead, right = self.motor:GetMoveForward(Vector2(0, 1)), self.motor:GetMoveForward(Vector2(1, 0))
    direction = direction:Normalized()
    return Vector2(Vector3.Dot(direction, right), Vector3.Dot(direction, ahead))
end

--- Without a direction it is released.
function Player:holdStick(direction)
    self.motor:HandleStickMove(direction and self:stickFor(direction) or Vector2(0, 0))
end

--- Straight there by the stick, at any height.
function Player:steerTo(place)
    self.entity:StopMove()
    waitUntil(function()
        if self.hasLeft then return true end
        local way = Vector3(place.x - self.position.x, 0, place.z - self.position.z)
        local isThere = way:Length() < 1
        self:holdStick(not isThere and way or nil)
        return isThere
    end)
end

--- To each corner and home, again and again: by the finger of his `hand` while the stick shows, else he finds his own way.
function Player:stroll(corners, home)
    self.strolling = self:start(function()
        while true do
            for _, corner in ipairs(corners) do
                if self.hand then self.hand.steerTo(corner) else self:walkTo(corner) end
                wait(1)
            end
            if self.hand then self.hand.steerTo(home) else self:steerTo(home) end
            wait(1)
        end
    end)
    self.resumeStroll = function() self:stroll(corners, home) end
end

--- Stops the stroll and puts him there, with the camera behind him. Returns a function that lets him go on as he was, and gives
--- his view back.
function Player:standAt(place)
    local before, look, view = self.position, self.look, camera.view()
    local function stop(at)
        self:holdStick(nil)
        self.entity:ForceStopMove()
        self:forceSyncPosition(at)
    end
    if self.strolling then self.strolling:stop() end
    if self.hand then self.hand.liftThumb() end
    stop(place)
    camera.setView()
    return function()
        if self.hasLeft then return end
        self:setSprint(false)
        self.look = look
        self:setMode("walk")
        stop(before)
        camera.setView(view)
        if self.resumeStroll then self.resumeStroll() end
    end
end

-- ---- ways to move, each with its own speed. The logic and the client are both told.

local doing = {walk = 1, ride = 1, fly = 3, dive = 5}  -- as the logic calls them

--- `mode` is a key of `doing`.
function Player:setMode(mode)
    if (mode == "fly") ~= self:isFlying() then self.entity:StopMove() end  -- nobody would tell a walk that it ends in the air
    self.mode = mode
    self.entity:ChangeRideState(mode == "ride")
    self.entity:ChangeFlyState(mode == "fly")  -- he can move once the wings have unfolded
    self.entity:ChangeDivingState(mode == "dive", mode == "dive")
    self:dress(self.look)
    self:changeMove()
end

function Player:changeMove()
    local speeds = {walk = self.speed, ride = RIDE_SPEED, fly = self.flySpeed, dive = self.divingSpeed}
    local speed = speeds[self.mode]
    self.entity:SetAnimatorBool("dive_end", self.mode ~= "dive")
    world.SetDoing(self.id, doing[self.mode])
    world.SetSpeed(self.id, self.isSprinting and SPRINT_SPEED or speed)
    self:fitSteps(speed)
    self.entity:AddHeadNodeY(({dive = -1.4, ride = -0.45})[self.mode] or 0)  -- his name stays near him
    self.entity:ChangeDivingSpeed(self.divingSpeed)
end

function Player:set_speed(speed)
    self.speed = math.max(speed, 0)
    self:changeMove()
end

function Player:set_flySpeed(speed)
    self.flySpeed = math.max(speed, 0)
    self:changeMove()
end

function Player:setDivingMoveSpeed(speed)
    self.divingSpeed = math.max(speed, 0)
    self:changeMove()
end

function Player:setSprint(isSprinting)
    if isSprinting == self.isSprinting then return end
    self.isSprinting = isSprinting
    if isSprinting then self.entity:StartSprint() else self.entity:StopDodge() end
    self:changeMove()
end

--- Whoever moves in another mode goes on in it when this one is ended.
local function switch(self, mode, isOn)
    if isOn or self.mode == mode then self:setMode(isOn and mode or "walk") end
end

function Player:setRide(isRiding) switch(self, "ride", isRiding) end
function Player:onSetFlyState(isFlying) switch(self, "fly", isFlying) end

function Player:enterDiving()
    self:checkStatus_cancel("EVENT_DIVE")
    self:setMode("dive")
end

function Player:quitDiving() switch(self, "dive", false) end

function Player:freewalkJump()
    if not FREE_WALK or self.isJumping then return end  -- only there the client ends a jump
    local UPWARD_SPEED, GRAVITY = 5, 10
    self.isJumping = true
    self.entity.actionEndSpecialJump = function() self.isJumping = false end
    self.entity:SetSpecialJump(UPWARD_SPEED, GRAVITY)
    self.entity:PlayJumpAction(false, false)
end

noteCalls(Player, "dz.me:", [[
    playDivingUnderWaterEffect(isOn)
    stopDivingUnderWaterEffect()
]])

-- ---- states, and the commands that don't go with them

function Player:isFlying() return self.mode == "fly" end
function Player:isDiving() return self.mode == "dive" end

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
