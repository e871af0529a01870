-- Characters walk, bow, greet and look around. Their steps leave prints, their feet find the ground, and a doll follows one.

local AppFacade = Draxen.AppFacade
local actors = require "game.actors"
local arrays = require "arrays"
local camera = require "game.camera"

local chapter = {title = "Bows and steps", place = Vector4(0, 0, -18, 180)}

local BOW = -1743366741     -- the hash of the state "bow"
local CUBE, GROUND = 3, 10  -- a shape, and the layer that feet stand on
local DOLL = 19201          -- an id of the logic
local SOUTH = Vector3(0, 0, -1)

local function tilt(bone)
    local angle = bone.localEulerAngles.x
    return math.min(angle, 360 - angle)
end

--- Until the leg has swung further than that, in degrees.
local function awaitSwing(entity, degrees, whose)
    local leg = entity:GetBone("Bip001 L Thigh")
    tour.await(("the swing of %s leg by %d degrees"):format(whose, degrees), function() return tilt(leg) > degrees end)
end

--- The particle system of the footprints, once there was one.
local function prints()
    local node = AppFacade.gameManager.transform:Find("footprint(Clone)/Prints")
    return node and node:GetComponent("ParticleSystem")
end

local function runAndBow(me)
    if prints() then prints():Clear() end
    local start = me.position.z
    tour.await("his run towards the camera", function()
        me:holdStick(SOUTH)  -- in each frame, as a finger does
        return me.position.z < start - 0.5
    end)
    awaitSwing(me.entity, 30, "the runner's")
    if not AppFacade.qualityManager:LowDeviceMode() then  -- a weak device leaves them out
        tour.await("his prints", function() return prints() and prints().particleCount >= 2 end)
    end

    local spine, leg = me.entity:GetBone("Bip001 Spine"), me.entity:GetBone("Bip001 L Thigh")
    tour.await("a bow on the run", function()  -- he bows until a frame shows it
        me.entity:PlaySkillAnim(BOW, 0.1, 1)
        wait(0.5)
        return tilt(spine) > 30 and tilt(leg) > 5
    end)
    me:holdStick(nil)
    tour.await("the end of the bow", function() return tilt(spine) < 1 end)
end

local function watchStroller()
    local jon = actors.Actor("Jon", Vector4(1, 0, -14), 1, "fisher")
    tour.afterwards(function() jon:remove() end)
    jon:start(jon.walkRound, {Vector3(1, 0, -4)}, 1)
    tour.await("his legs", function() return jon.entity and jon.entity:GetBone("Bip001 L Thigh") end)
    awaitSwing(jon.entity, 15, "a stroller's")
end

local function getGreeted(me)
    local host = actors.Actor("Nora", Vector4(0, 0, -8, 180), 1, "neighbour")
    tour.afterwards(function() host:remove() end)
    host.greeting = "Lovely weather!"
    local head = tour.await("her head", function() return host.entity and host.entity:GetBone("Bip001 Head") end)
    me:start(me.walkTo, Vector3(2, 0, -10))
    tour.await("her wave", function() return host.entity:GetOuterAnimName() == "10004_wave" end)
    tour.await("her glance", function()
        local toGuest = me.entity:GetBone("Bip001 Head").position - head.position
        return me.walk.hasArrived and Vector3.Dot(head.forward, toGuest:Normalized()) > 0.98
    end)
    tour.await("the end of it", function() return not AppFacade.lookatManager:IsLookingAt(host.entity) end)
    tour.checkNear(head.forward, host.entity.positionAgent.forward, 0.02, "where she looks afterwards")
end

--- One clip after another, with a pause in the first.
local function waveAndBow(player)
    player:PlayOuterActions({"", ""}, {"10004_wave", "10004_bow"}, false, 0.1)
    tour.await("the wave", function() return player:GetOuterTime() > 0.2 end)
    tour.afterwards(function() player:ResumeAnim() end)
    player:PauseAnim()
    local pausedAt = player:GetOuterTime()
    wait(0.3)
    tour.checkEqual(player:GetOuterTime(), pausedAt, "the time of the paused wave")
    player:ResumeAnim()
    player:JumpOuterTime(0.9)
    tour.await("the bow", function() return player:GetOuterAnimName() == "10004_bow" end, 0.5)
    tour.await("its end", function() return player:GetOuterFrame() == -1 end)
    tour.frames(1)  -- until then he still stands as the bow has left him
end

local function reachOut(player)
    local LEFT, goal = true, player:GetBone("Bip001 Head").position - Vector3(0.2, 0.2, 0.3)
    local function lower() player:SetHandIKWeight(0, 0, LEFT) end
    tour.afterwards(lower)
    player:InitHandIK("Bip001 L Hand", "Bip001 L Forearm", "Bip001 L UpperArm", LEFT)
    player:SetHandIKTarget(goal, Quaternion.Euler(0, 0, 0), LEFT)
    player:SetHandIKWeight(1, 0, LEFT)
    tour.frames(2)
    tour.checkNear(player:GetBone("Bip001 L Hand").position, goal, 0.01, "where his hand is")
    wait(1)
    lower()
end

--- On his way east a slab lies where his left foot will stand, and later his horse's fore feet.
local function standOnStep(me)
    local HEIGHT, way = 0.2, me.position.z
    local slab = Draxen.Utility.PUtil.CreatePrimitiveGameObject(CUBE)
    tour.afterwards(function() slab:Destroy() end)
    slab.layer = GROUND
    slab:GetComponent("MeshRenderer").sharedMaterial = Host.GameObject.Find("Pier"):GetComponent("MeshRenderer").sharedMaterial
    slab.transform.localScale = Vector3(1, HEIGHT, 1)

    --- He feels for the ground when he has just moved. Where a long frame was all he had for it, he comes once more.
    local function walkOntoStep(x, what, isFelt)
        tour.await(what, function()
            me:walkTo(Vector3(x - 1, 0, way))
            me:walkTo(Vector3(x, 0, way))
            wait(1)
            return isFelt()
        end)
    end

    slab.transform.position = Vector3(4, HEIGHT / 2, way + 0.5)
    local left, right = me.entity:GetBone("Bip001 L Foot"), me.entity:GetBone("Bip001 R Foot")
    walkOntoStep(4, "his feet side by side, the left one on the slab", function()
        return Vector3.Distance(left.position - right.position, Vector3(0, HEIGHT, 0.2)) < 0.01
    end)
    local knee, hip = me.entity:GetBone("Bip001 L Calf").position, me.entity:GetBone("Bip001 L Thigh").position
    tour.check(knee.x > (hip.x + left.position.x) / 2 + 0.02, "his knee bends ahead")
    tour.picture("step")
    me:walkTo(Vector3(5.5, 0, way))
    tour.await("both feet on the lawn", function() return math.abs(left.position.y - right.position.y) < 0.001 end)

    slab.transform.position = Vector3(7, HEIGHT / 2, way + 0.5)
    me:setRide(true)
    local rider = me.entity.modelView.skeletonView.skeletonRoot
    tour.await("his seat", function() return rider.parent.name == "HP_ride" end)
    local horse = rider.parent.parent
    walkOntoStep(6.3, "the horse, tilted by the slab", function() return math.abs(horse.forward.y - HEIGHT / 1.4) < 0.01 end)
    me:setRide(false)
end

local function beFollowed(me)
    local at = me.position
    world.CreateActor(DOLL, at.x - 2, 0, at.z, 0)
    tour.afterwards(function() world.RemoveActor(DOLL) end)
    local doll = tour.bring("Pet", DOLL, "villager")
    doll:CustomizedLoadResources()
    tour.await("its body", function() return doll:GetBone("villager") end)
    local follower = doll.modelView:CreateDollFollowerModelView(me.id)
    local _, access = arrays.of {0, 0}  -- neither a ball nor on a way of its own
    follower:RegStatuesAccess(access)
    follower:StartUpdateBall()
    me:walkTo(Vector3(at.x + 3, 0, at.z))
    tour.await("the doll at his side", function()
        return Vector3.Distance(doll.positionAgent.position, me.entity.positionAgent.position) < 0.7
    end)
end

function chapter.play()
    local me = dz.me
    camera.setView {yaw = 0}  -- before his face
    tour.say("You wave, bow and reach out")
    waveAndBow(me.entity)
    reachOut(me.entity)
    tour.say("Jon strolls by, and Nora waves at you")
    watchStroller()
    getGreeted(me)
    tour.say("Your feet find a stone slab, and so do your horse's")
    standOnStep(me)
    tour.say("You run, and bow as you run")
    runAndBow(me)
    tour.say("A villager comes along with you")
    beFollowed(me)
    return "you bowed on the run, Nora waved at you, and a villager kept you company"
end

return chapter
