-- The scene in which the game plays.

local AppFacade, CommonInterface = Draxen.AppFacade, Draxen.CommonInterface
local scenes = require "data.scenes"
local account = require "game.account"
local actors = require "game.actors"
local camera = require "game.camera"
local clock = require "game.clock"
local Player = require "game.player"
local sceneryShadows = require "game.scenery_shadows"
local subjects = require "subjects"

local scene = {id = 1, name = nil}  -- the launcher's at first; without a name while it is on its way

local SETTLING = 24  -- frames until the sky is there and everybody stands as he should
local PATIENCE = 5   -- seconds more for everybody to be dressed
local FADE = 0.2     -- seconds in which the things of a streamed scene fade in

local change  -- the routine of the latest one, whether to another scene or to none
local thread  -- the coroutine of the latest one that has begun

local player  -- also while no scene is shown, and during a free walk, which leaves him as he was

local function bringPeople(data, start)
    local me = Player(start, player)
    if not FREE_WALK then player = me end
    waitUntil(function() return me.entity end)  -- nobody moves before he is born
    dz.me = me
    if FREE_WALK then return end

    if data.stroll then player:stroll(data.stroll, data.start) end
    for _, who in ipairs(data.characters or {}) do
        local character = actors.Actor(who.name, who.round[1], who.speed, who.look or "farmer")
        character:start(character.walkRound, who.round, who.rest)
        character.greeting = who.says
    end
end

local function isEverybodyDressed()
    for _, actor in ipairs(actors.everyone) do
        if not actor.isDressed then return false end
    end
    return true
end

--- The logic's own view of the scene. A free walk does without it.
local function enterVoxels(name)
    local voxels = AppFacade.voxelManager
    local ground, x, y, z = world.EnterScene(name)
    voxels:UpdateSceneSetting(x, y, z)
    voxels:InitScene(ground)
    voxels:NotifySceneLoadingStateChange(false)
end

local function await(request)
    waitUntil(function() return request.isDone end)
end

local level  -- the request for the latest one

--- A level of an earlier change comes first: otherwise it might take the place of this one.
local function loadLevel(name)
    if level then await(level) end
    level = AppFacade.resManager:LoadLevel(name, false)
    await(level)
end

--- A streamed scene takes the place of the empty scene "loading", which has cleared away the last one.
local function streamLevel(name, place)
    loadLevel("loading")
    await(AppFacade.resManager:JobStreamLoadLevel(name, Vector3(place.x, place.y, place.z)))
end

local function enter(id, place, view)
    local data = scenes[id]
    dz.global.ui:followScreen()
    dz.global.ui:closeCurtain()
    scene.id = id
    account.enter()
    CommonInterface.OnSceneWillChange(id)
    AppFacade.voxelManager:NotifySceneLoadingStateChange(true)

    if AppFacade.jobStreamManager:CheckStreamScene(data.name) then
        streamLevel(data.name, place or data.start)
        sceneryShadows.begin()
    else
        loadLevel(data.name)
    end
    scene.name = data.name
    AppFacade.gameManager:OnEnterScene(scene.name)
    CommonInterface.SyncSceneId(id)
    if not FREE_WALK then enterVoxels(data.name) end

    bringPeople(data, place or data.start)
    clientQualityUtils.applyToCamera()
    clock.setHour(clock.hour, 0)  -- also for this scene's lamps
    clock.setWeather(clock.weather, 0)
    subjects.tell("enterScene", data)
    print(("scene %d, %s: %d characters"):format(id, data.name, #actors.everyone))

    dz.global.ui:closeCurtain()  -- again, over the panels that have been opened meanwhile
    for _ = 1, SETTLING do coroutine.yield() end
    local left = PATIENCE
    while left > 0 and not isEverybodyDressed() do left = left - select(2, coroutine.yield()) end
    camera.setView(view or {yaw = (place or data.start).w})
    dz.global.ui:openCurtain()
end

local function leave()
    dz.global.ui:openCurtain()
    if dz.me then
        subjects.tellBackwards("leaveScene", scenes[scene.id])
        local cutscenes = AppFacade.cutsceneManager
        while cutscenes.playingCount > 0 do cutscenes:DestroyCutscene(cutscenes.currentCutscene) end
    end
    while #actors.everyone > 0 do actors.everyone[#actors.everyone]:remove() end  -- one who goes may take others along
    dz.me = nil
    sceneryShadows.stop()
    if not scene.name then return end
    AppFacade.effectManager:ClearGeneratorsOnChangeScene()
    AppFacade.gameManager:OnLeaveScene(scene.name)
    AppFacade.resManager:ClearCache()  -- with the footprints on its ground
    world.LeaveScene()
    scene.name = nil
end

--- Below this call the change leaves the last scene or enters the next one.
local function isAtWork()
    local status = thread and coroutine.status(thread)
    return status == "running" or status == "normal"
end

--- Takes the place of a change that is on its way. Without `id` it leads to no scene.
local function go(id, place, view)
    if change then change:stop() end
    change = startRoutine(function()
        coroutine.yield()
        thread = coroutine.running()
        leave()
        if id then enter(id, place, view) end
    end)
    if not isAtWork() then change:resume() end  -- else others still hear of the last change, and this one begins in the next frame
end

--- Goes to a scene, and there to `place`, or where one usually arrives. `view` is as for game/camera.lua; without it the camera
--- is behind the player.
function scene.change(id, place, view)
    local row = assert(scenes[id], "data/scenes.lua has no scene " .. tostring(id))
    id = row.leadsTo or id
    local data = assert(scenes[id], ("data/scenes.lua has no scene %s, to which another leads"):format(id))
    assert(data.name and data.start, ("data/scenes.lua: scene %s needs a name and a start, or leadsTo"):format(id))
    go(id, place, view)
end

function scene.leave() go() end

--- In a routine: puts the player at a far place. In a streamed scene he is behind the curtain until its surroundings are there,
--- also if the routine is stopped.
function scene.teleport(place)
    local player = dz.me
    player:forceSyncPosition(place)
    if not AppFacade.jobStreamManager:CheckStreamScene(scene.name) then return end
    dz.global.ui:closeCurtain()
    local request = AppFacade.resManager:JobStreamLoadSameLevel(Vector3(place.x, place.y, place.z))
    local arrival = startRoutine(function()
        local left = FADE
        while left > 0 and dz.me == player do  -- another teleport makes it wait again
            local wasThere, _, seconds = request.isDone, coroutine.yield()  -- unscaled seconds, as the fades go by
            left = wasThere and request.isDone and left - seconds or FADE
        end
        if dz.me == player then dz.global.ui:openCurtain() end  -- else another scene has begun, and the request is never done
    end)
    waitUntil(function() return arrival:hasEnded() end)
end

--- Whether the player sees the scene, which is behind a curtain at first.
function scene.isShown()
    return dz.me ~= nil and not dz.global.ui:isCurtainClosed()
end

function scene.find(name)
    for id, data in pairs(scenes) do
        if data.name == name then return id end
    end
end

return scene
