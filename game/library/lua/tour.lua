-- The tour shows each subject and checks what it sees. A chapter is the function `play` of a module (subjects.lua). It runs as a
-- routine once the player stands at the module's `place`, and returns one line that says what it showed. It fails by a Lua error,
-- and by any error in the log that it didn't announce. If it restarts the scripts, it is called again with the number of restarts.

local InputDriver = Host.InputDriver
local camera = require "game.camera"
local entities = require "game.entities"
local scene = require "game.scene"
local subjects = require "subjects"

tour = {}

local playing  -- the present chapter: {title, line, routine, report, reading, expectedErrors, tidying}

-- ---- checks. `what` names the thing or the claim, for the message.

local function fail(message, ...)
    error(message:format(...), 3)  -- at the chapter's line
end

local function describe(value)
    if type(value) ~= "table" or not value.x then return tostring(value) end
    return ("(%g, %g, %g)"):format(value.x, value.y, value.z or 0)
end

--- Returns `value`.
function tour.check(value, what)
    if not value then fail("not so: %s", what) end
    return value
end

function tour.checkEqual(value, expected, what)
    if value ~= expected then fail("%s: %s, not %s", what, describe(value), describe(expected)) end
end

--- For numbers, and for vectors by their x, y and z.
function tour.checkNear(value, expected, tolerance, what)
    local distance
    if type(expected) == "number" then
        distance = math.abs(value - expected)
    else
        distance = Vector3.Distance(Vector3(value.x, value.y, value.z), Vector3(expected.x, expected.y, expected.z))
    end
    if not (distance <= tolerance) then
        fail("%s: %s, not within %g of %s", what, describe(value), tolerance, describe(expected))
    end
end

--- Announces one error line with this text in it. The chapter fails if none comes.
function tour.expectError(text)
    table.insert(playing.expectedErrors, text)
end

--- `tidy()` runs when the chapter ends, also after a failure; the last one given runs first.
function tour.afterwards(tidy)
    table.insert(playing.tidying, 1, tidy)
end

--- Keeps a picture of the present frame under this name, when the tour is played with pictures.
function tour.picture(name)
    playing.wantedPicture = name
    coroutine.yield()
end

-- ---- waits. `wait(seconds)` serves too.

function tour.frames(count)
    for _ = 1, count do coroutine.yield() end
end

local LONGEST_FRAME = 0.05  -- a slow machine has more time

local function poll(test, seconds)
    local answer, left = test(), seconds or 10
    while not answer and left > 0 do
        local _, unscaled = coroutine.yield()
        answer, left = test(), left - math.min(unscaled, LONGEST_FRAME)
    end
    return answer
end

--- Returns the first true answer of `test()`. Fails when `seconds` (10 by default) pass without one.
function tour.await(what, test, seconds)
    local answer = poll(test, seconds)
    if not answer then fail("waited in vain for %s", what) end
    return answer
end

--- Runs `cause()`, waits until the client calls a function that the game only notes, and returns the note with its arguments:
--- `tour.awaitCall("dz.cmd.onTempChange", heatUp).temperature`.
function tour.awaitCall(path, cause, seconds)
    local note = notedCalls[path]
    if not note then fail("%s is not noted", path) end
    local before = note.times
    if cause then cause() end
    if not poll(function() return note.times > before end, seconds) then fail("waited in vain for a call of %s", path) end
    return note
end

-- ---- what several chapters do

local FINGER = 0

--- Where a finger touches an object of a panel or of the world.
local function pointOn(object)
    if not IsNull(object:GetComponent("RectTransform")) then return InputDriver.CentreOf(object) end
    return Draxen.AppFacade.cameraManager:WorldToScreenPositon(object.transform.position + Vector3(0, 1, 0))
end

--- Puts a finger on an object or a point of the screen, moves it by each of the steps, frame by frame, and lifts it.
function tour.touch(target, steps)
    local isPoint = getmetatable(target) == Vector2
    InputDriver.TouchDown(FINGER, isPoint and target or pointOn(target))
    tour.frames(2)
    for _, step in ipairs(steps or {}) do
        InputDriver.TouchMove(FINGER, step)
        tour.frames(1)
    end
    InputDriver.TouchUp(FINGER)
    tour.frames(2)
end

--- A copy of a template, until the chapter's end.
function tour.place(path)
    local template = tour.check(Draxen.CommonInterface.LoadAsset(path, Host.GameObject, ""), "there is a template " .. path)
    local object = Draxen.AppFacade.resManager:ResInstantiate(template)
    tour.afterwards(function()
        object:Destroy()
        Draxen.CommonInterface.UnloadAsset(template, -1)
    end)
    return object
end

--- Draws as on that quality level, until the chapter's end: lower ones leave some things out.
function tour.drawAt(level)
    local own = clientQualityUtils.levelName
    tour.afterwards(function() clientQualityUtils.setLevel(own) end)
    clientQualityUtils.setLevel(level)
end

--- An entity without an actor of the scripts, until the chapter's end.
function tour.bring(kind, id, look, facts)
    local entity
    tour.afterwards(entities.request(kind, function(shell) entity = shell end))
    tour.await("the shell of a " .. kind, function() return entity ~= nil end)
    tour.afterwards(function() entity:OnDestroyEntity() end)
    entities.setUp(entity, id, look, facts)
    return entity
end

-- ---- for the person in front of the window, whose game it is

local READING = 4    -- seconds for the line at a chapter's end
local LOOKING = 2    -- and for what it shows in passing
local WAITING = 12   -- to begin what it asks for
local PATIENCE = 30  -- and to go on with it

local SETTLING = 10  -- seconds for what a tour has started to load, to fade or to store

local ordered = ""

--- Shows them chapters: their names with blanks between them. "stop" ends the one that plays.
function tour.order(chapters)
    ordered = chapters
end

--- Says what there is to see from now on, in place of the chapter's title.
function tour.say(line)
    playing.line = line
end

--- Says it while they have time to look at it.
function tour.show(line)
    tour.say(line)
    wait(LOOKING)
end

--- What a chapter asks for, like "Light the lamp", is theirs to do. True once `isDone()`; false when nobody is there, or they have
--- left it alone for a while: then the chapter does it itself. `label` says so, too, where something covers the guide's line.
function tour.isDoneByPlayer(task, isDone, label)
    local left = tour.hasPlayer and WAITING or 0
    while left > 0 and not isDone() do
        playing.line = ("%s, or watch in %d"):format(task, math.ceil(left))
        if label then label.text = playing.line end
        local _, seconds = coroutine.yield()
        local isAtIt = Draxen.AppFacade.gameManager:GetIdleTimeInterval() == 0  -- a key, a finger or a mouse button is down
        left = isAtIt and PATIENCE or left - seconds
    end
    playing.line = nil
    return left > 0
end

--- What to write on the screen: the chapter's title, and at its end what it has shown. Nil while none plays.
function tour.caption()
    if not playing then return nil end
    if not playing.routine:hasEnded() then return (playing.line or playing.title) .. "     End it: Escape" end
    return playing.report and playing.report:gsub("^%l", string.upper) .. "." or playing.title .. " can't be shown here."
end

local closePanel = dz.cmd.keyEscapeDown

--- Ends their chapter. Else it is for the panels.
function dz.cmd.keyEscapeDown()
    if tour.hasPlayer and playing and not dz.global.ui:isTyping() then return tour.order("stop") end
    closePanel()
end

-- ---- for the program that leads the tour (src/programs/client/tour.cpp)

--- The chapters' names, with blanks between them.
function tour.contents()
    local names = {}
    for _, name in ipairs(subjects.names) do
        if subjects.byName[name].play then names[#names + 1] = name end
    end
    return table.concat(names, " ")
end

--- Brings the player there until the chapter's end. Then he has his own place and view again, in whatever scene he is by then.
local function visit(place)
    local me, home, before, view = dz.me, scene.id, dz.me.position, camera.view()
    local leave = me:standAt(place or before)
    tour.afterwards(function()
        if dz.me == me then return leave() end
        if not scene.isShown() or scene.id ~= home then return scene.change(home, before, view) end
        dz.me:forceSyncPosition(before)
        camera.setView(view)
    end)
    scene.teleport(place or before)
end

local home, leaving  -- between two tours

--- What a tour has left behind is counted once this returns true. Everybody has gone by then: who is near, and what he is doing,
--- is different each time. After the first tour the scene comes anew before, so that what a later one leaves in it counts, too.
function tour.leave(isFirst)
    leaving = leaving or startRoutine(function()
        waitUntil(scene.isShown)
        home = {scene.id, dz.me.position, camera.view()}
        if isFirst then
            scene.change(unpack(home))
            waitUntil(scene.isShown)
        end
        scene.leave()
        wait(SETTLING)
        Draxen.AppFacade.resManager:ClearCache()  -- of what panels gave back as the scene was left
        Draxen.Load.AssetBundles.AssetBundleManager.ClearCache()
        Draxen.TopLogos.TopLogoManager.ClearTopLogoCache(true)  -- only those of spare plates that have spoken hold a text
    end)
    return leaving:hasEnded()
end

function tour.play(name, restarts)
    local chapter = subjects.byName[name]
    if leaving then scene.change(unpack(home)) end
    leaving = nil
    tour.hasBegun = true
    playing = {title = chapter.title or name, expectedErrors = {}, tidying = {}}
    Draxen.AppFacade.inputManager.enableHotKey = false  -- the chapter leads the player, and his view
    playing.routine = startRoutine(function()
        coroutine.yield()  -- from here on it runs within the frames
        tour.await("the player in a scene", scene.isShown, 30)
        visit(chapter.place)
        local report = chapter.play(restarts) or "played"
        tour.await("an end that can be seen", scene.isShown, 30)
        playing.report = report
    end)
end

--- There is a person, and this is what they have ordered since the last call.
function tour.takeOrder()
    local order = ordered
    tour.hasPlayer, tour.hasBegun, ordered = true, true, ""
    return order
end

function tour.state()
    if not playing then return "idle" end
    if not playing.routine:hasEnded() then return "playing" end
    playing.reading = playing.reading or startRoutine(wait, tour.hasPlayer and READING or 0)
    return playing.reading:hasEnded() and "over" or "playing"
end

function tour.takeWantedPicture()
    local name = playing and playing.wantedPicture
    if name then playing.wantedPicture = nil end
    return name or ""
end

--- Whether the chapter announced this error line.
function tour.excuses(line)
    for i, text in ipairs(playing and playing.expectedErrors or {}) do
        if line:find(text, 1, true) then
            table.remove(playing.expectedErrors, i)
            return true
        end
    end
    return false
end

--- Ends the chapter, tidies up after it and returns its line: nil if it didn't come through.
function tour.finish()
    local chapter = playing
    playing = nil
    chapter.routine:stop()
    Draxen.AppFacade.inputManager.enableHotKey = true
    InputDriver.TouchUp(FINGER)  -- it may have been stopped in the middle of a touch
    if chapter.reading then chapter.reading:stop() end
    for _, tidy in ipairs(chapter.tidying) do tidy() end
    if chapter.report and chapter.expectedErrors[1] then error("this error was never logged: " .. chapter.expectedErrors[1], 0) end
    return chapter.report
end

--- How many values the client keeps from being collected. A free place of the registry holds a number.
function tour.countReferences()
    local count = 0
    for key, value in pairs(debug.getregistry()) do
        if type(key) == "number" and type(value) ~= "number" then count = count + 1 end
    end
    return count
end
