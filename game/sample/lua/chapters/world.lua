-- The streamed world and what stands in it.

local AppFacade, GameObject = Draxen.AppFacade, Host.GameObject
local scene = require "game.scene"
local sceneryShadows = require "game.scenery_shadows"

local chapter = {title = "The valley"}

local DOOR, LAMP = 1, 2  -- mechanism ids
local OPEN, BREATHING = 2, 1
local DOOR_HEIGHT = 3

local boards = {}  -- by their ids

function dz.cmd.onTerritoryBoardEnable(board, id) boards[id] = board end
function dz.cmd.onTerritoryBoardDisable(id) boards[id] = nil end

local function find(path)
    local object = GameObject.Find("root/scenery/" .. path)
    return not IsNull(object) and object or nil
end

local function doorHeight()
    return find("door/door_0/Leaf").transform.localPosition.y
end

local function goTo(id)
    scene.change(id)
    tour.await("the next scene", scene.isShown, 20)
end

local function openDoor()
    tour.await("the door and the board", function() return find("door/door_0") and next(boards) end)
    tour.checkNear(doorHeight(), 0, 0.01, "the closed door")
    tour.picture("door")
    wait(1)
    AppFacade.mechanismManager:OnStateChanged(DOOR, OPEN, nil, false)
    sceneryShadows.expectMotion(2)
    AppFacade.mechanismManager:OnStateChanged(LAMP, BREATHING, {brightness = 1}, false)
    tour.await("the door to open", function() return doorHeight() > DOOR_HEIGHT - 0.01 end)
end

local function watchSwallows()
    local flocks = {}
    dz.me.entity:OnCheckSceneBoids(flocks)
    local _, swallows = next(flocks)
    tour.check(swallows and swallows.currentCount > 0, "the swallows fly")
end

local function watchFerns()
    local fern = tour.await("the ferns", function() return find("fern/fern_4") end)
    tour.check(not fern:GetComponent("SkinnedMeshRenderer").enabled, "that the crowd draws the fern")
end

local function watchTrees()
    local leaves = tour.await("a tree", function() return find("tree/tree_27") end):GetComponent("MeshRenderer").sharedMaterial
    tour.await("the wind in its leaves", function() return leaves:GetVector("_ST_WindAnimation").x > 0 end)
end

--- Through the gate and on until it is out of range, then back.
local function runThroughGate()
    dz.me:setSprint(true)
    tour.check(dz.me:walkTo(Vector3(0, 0, 20)), "the player runs on the scene's own navigation mesh")
    tour.await("a flower on his way", function() return find("flower/flower_119") end)
    tour.say("You run until the gate is out of sight")
    dz.me:walkTo(Vector3(0, 0, 60))
    tour.await("the door and the board to go", function() return not find("door/door_0") and not next(boards) end)
    tour.say("You run back to it")
    dz.me:walkTo(Vector3(0, 0, 16))
    tour.await("the door to return", function() return find("door/door_0") end)
    tour.checkNear(doorHeight(), DOOR_HEIGHT, 0.01, "the door, which stands open at once")
    tour.picture("gate")
    dz.me:walkTo(Vector3(0, 0, -5))
    dz.me:setSprint(false)
end

function chapter.play()
    local home = scene.id
    tour.afterwards(function() AppFacade.mechanismManager:RemoveCachedData() end)
    tour.say("You go to the valley")
    goTo(scene.find("valley"))
    dz.me:standAt(Vector4(0, 0, -5, 0))
    tour.check(find("sky/sky_0/Weather") and not IsNull(Host.RenderSettings.sun), "the weather and the sun of the valley")
    tour.say("The gate opens for you")
    openDoor()
    watchSwallows()
    watchFerns()
    watchTrees()
    tour.picture("valley")

    runThroughGate()

    tour.say("You go back to the meadow")
    goTo(home)
    tour.check(not AppFacade.jobStreamManager.running and not next(boards), "nothing is left of the valley")
    return "you ran through the gate of the valley, and it stayed open for you"
end

return chapter
