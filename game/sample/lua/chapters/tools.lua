-- The developers' tools: the console, profilers, debug windows and the camera tool.

local AppFacade = Draxen.AppFacade
local console = require "game.console"

local chapter = {title = "For developers"}

local function useConsole()
    tour.checkEqual(console.run("6 * 7\r\n\0\0"), "42", "the console's answer")
    tour.checkEqual(console.run("print(1, nil) return 2"), "1\tnil\n2", "what a script prints in the console")
    for thing, member in pairs {["Draxen.AppFacade"] = "luaManager", ["dz.me.entity"] = "actionClickInteractive", world = "Walk"} do
        tour.check(console.run(("members(%s)"):format(thing)):find(member), ("the console lists %s of %s"):format(member, thing))
    end
    console.run("log on")
    tour.check(AppFacade.socketManager.logTrace, "the log is mirrored")
    console.run("dump")
    tour.check(not AppFacade.socketManager.logTrace, "a dump ends the mirroring")
end

local function profileTimers()
    local PATH, SCENE, SLOW = 1, 1, 0.5
    local profiler = AppFacade.timerProfilerManager
    profiler:AddTracebackPath(PATH, "chapters/tools.lua: profileTimers")
    for cost = 1, 4 do profiler:RecordTickCost(PATH, cost / 4, SLOW) end
    profiler:RecordSceneTimerCount(SCENE, 4)
    profiler:OutputRecord()
end

local function showMemory()
    local toggle = Draxen.Profile.ClientProfileRecorder.ToggleMemoryProfilePanel
    toggle()
    local isOpen = Host.GameObject.Find("memoryWindow") ~= nil
    toggle()
    tour.check(isOpen, "the memory window opens")
end

local CAPTIONS = {  -- in place of the tool's own, which are Chinese
    ["Btns/Save"] = "Save", ["Btns/Load"] = "Load", ["Btns/Key"] = "Set key", ["Btns/ShowUI"] = "Panels",
    ["Btns/Curve"] = "Curve", ["Btns/Line"] = "Line", ["Btns/FreeCamera"] = "Free view", ["Btns/GameCamera"] = "Game view",
    handheld = "By hand",
}

local function keyShot()
    local ui = dz.global.ui
    console.run("camera")
    tour.afterwards(function() ui:close(ui.CAMERA_TOOL) end)
    local tool = Host.GameObject.Find("TimeLineArea").transform.parent.parent
    tool.anchoredPosition = Vector2(10000, 0)  -- out of sight until its captions are English
    tour.frames(1)
    local function child(path) return tool:Find("Content/" .. path).gameObject end
    for button, caption in pairs(CAPTIONS) do child(button .. "/Text"):GetComponent("Host.UI.UIText").text = caption end
    child("KeyFrameInfo"):SetActive(false)
    tool.anchoredPosition = Vector2(0, 0)

    tour.touch(child("TimeLineArea/TopArea/TimeInfo/bg"))
    tour.touch(child("Btns/Key"))
    tour.touch(child("TimeLineArea/TopArea/play"))
    local path = child("TimeLineArea/Tracks/PosTrack/KeyFrames").transform
    tour.checkEqual(path.childCount, 2, "the number of position keys")
    tour.picture("camera_tool")
    wait(2)
    tour.touch(child("Close"))
    tour.check(not ui:isShown(ui.CAMERA_TOOL), "the tool closes")
end

function chapter.play()
    useConsole()
    profileTimers()
    showMemory()
    tour.say("A shot for the camera is set up")
    keyShot()
    return "the game answered a developer's questions, and a camera shot was made"
end

return chapter
