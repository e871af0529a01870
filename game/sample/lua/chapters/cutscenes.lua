-- Cutscenes. What a running one asks of the game is in game/cutscene_commands.lua.

local guide = require "chapters.guide"
local commands = require "game.cutscene_commands"
local messages = require "messages"

local chapter = {title = "A story"}

local stay = {branch = 1, line = "Welcome home.", ending = "you stayed with the keeper under his dark sky"}
local leave = {branch = 0, line = "Farewell, then.", ending = "the keeper asked you to stay, but you went on your way"}
local ECLIPSE_SKY = "_WeatherSystem/skybox_legacy(Clone)"
local find = Host.GameObject.Find

local playing  -- the chapter's cutscene
local functionKey

local function destroy()
    local cutscene = playing
    playing = nil
    if cutscene then Draxen.AppFacade.cutsceneManager:DestroyCutscene(cutscene) end
end

function chapter.open()
    messages.on("onTimelineEnd", 0, destroy)  -- it has played to its end
    messages.on("setFunctionKey", 1, function(key) functionKey = key end)
end

--- The library's commands, but the story waits for a choice.
local function storyCommands()
    local story = setmetatable({}, {__index = commands})
    function story:chooseBranch(handler)
        self.choice = handler
        return true
    end
    function story:playFmod(event, target)
        self.speaker, self.sound = target.name, commands.playFmod(self, event, target)
        return self.sound
    end
    return story
end

local function showsPlayer()
    local body = dz.me.entity.modelView.skeletonView.skeletonRoot:Find("10004_1_body")
    return body ~= nil and body.gameObject.activeInHierarchy
end

--- What the band at the bottom says, without its tags and the narrow line that keeps it off the edge.
local function subtitle()
    local canvas = find("STORY_CANVAS").transform
    for i = 0, canvas.childCount - 1 do
        local label = canvas:Child(i).gameObject:GetComponent("UIDialogueText")
        if label then return label.text:gsub("%b<>", ""):match("^(.-)%s*$") end
    end
end

local function awaitLine(line)
    tour.await(("the subtitle '%s'"):format(line), function() return subtitle() == line end)
end

--- The cutscene covers the button that ends the tour, so it brings one of its own, which is as large.
local function offerEnd()
    local manager, canvas = Draxen.AppFacade.uiManager, find("STORY_CANVAS")
    local panel = manager:InstantiateItem("GUI/prefabs/StoryEnd.prefab", canvas.transform, true)
    local size = dz.global.ui.zoom * manager.uiRootCanvas.scaleFactor / canvas:GetComponent("Host.UI.Canvas").scaleFactor
    panel.transform.localScale = Vector3(size, size, 1)
    tour.afterwards(function()
        if not IsNull(panel) then manager:DestroyItem(panel) end
    end)
    dz.global.ui:part(panel, "End/Label", "Host.UI.UIText").text = "End the tour"
    dz.global.ui:part(panel, "End", "Host.UI.UIButton").actionClick = guide.toggleChapters
end

--- Lets the player answer, over the cutscene. Who keeps silent stays. Returns what he has chosen.
local function answer()
    local manager, chosen = Draxen.AppFacade.uiManager, nil
    local panel = manager:InstantiateItem("GUI/prefabs/Answers.prefab", find("STORY_CANVAS").transform, true)
    local function close()
        if panel then manager:DestroyItem(panel) end
        panel = nil
    end
    tour.afterwards(close)

    local function offer(name, choice)
        local button = panel.transform:Find(name).gameObject
        button.transform:Find("Label").gameObject:GetComponent("Host.UI.UIText").text = name
        button:GetComponent("Host.UI.UIButton").actionClick = function() chosen = choice end
        return button
    end
    offer("Leave", leave)
    local button = offer("Stay", stay)
    tour.picture("question")
    local hint = dz.global.ui:part(panel, "Hint", "Host.UI.UIText")
    if not tour.isDoneByPlayer("Answer him", function() return chosen end, hint) then
        tour.touch(button)
        tour.checkEqual(chosen, stay, "the player's answer")
    end
    close()
    return chosen
end

function chapter.play()
    local manager, story, isReady = Draxen.AppFacade.cutsceneManager, storyCommands(), false
    local warmed = tour.check(manager:WarmCutsceneTemplate("Cutscene/Actors/Keeper.prefab"), "the keeper, loaded ahead")
    tour.afterwards(function() manager:UnloadCutsceneTemplate(warmed) end)
    playing = tour.check(manager:LoadCutscene("Arrival", story), "the cutscene")
    tour.afterwards(destroy)
    tour.checkEqual(functionKey, "skip", "its function key")
    playing:AsyncPreload(function() isReady = true end)
    tour.await("its characters", function() return isReady end)
    playing:Play()
    offerEnd()

    local clone = tour.check(find("Arrival/CutsceneMainPlayer"), "the player's clone")
    local hips = tour.check(find("Arrival/Keeper(Clone)/Hips"), "the keeper").transform
    local lantern = tour.check(hips.parent:Find("Lantern"), "the lantern").gameObject
    local camera = Draxen.Manager.CameraManager.worldCamera
    local black = tour.check(find("Color"), "the fade"):GetComponent("Image")

    tour.await("the question", function() return story.choice end)
    awaitLine("Will you stay, traveller?")
    tour.checkEqual(story.speaker, "Hips", "where the greeting sounds")
    tour.check(story.sound >= 0, "the greeting plays")
    wait(1.5)
    tour.check(notedCalls["messages.updateDuration"].fraction < 0.5, "the story holds")
    tour.checkNear(clone.transform.localPosition.z, -1, 0.01, "where the player has walked")
    tour.checkNear(camera.transform.position.z, -4, 0.01, "where the camera has moved")
    tour.checkNear(find("CutsceneFrameEdge/top").transform.sizeDelta.y, 80, 0.01, "the height of the bars")
    tour.checkEqual(black.color.a, 0, "the darkness that is left")
    tour.check(find(ECLIPSE_SKY), "the sky of the eclipse")
    tour.check(lantern:GetComponent("Host.SpriteRenderer").isVisible, "the keeper's lantern in the dark")
    tour.check(not showsPlayer(), "that only his clone shows")

    local chosen = answer()
    story.choice:SetBranch(chosen.branch)
    awaitLine(chosen.line)
    tour.check(not lantern.activeSelf, "the lantern is out")

    tour.await("its end", function() return manager.playingCount == 0 end)
    tour.frames(1)
    tour.check(not find("Arrival") and not find("STORY_CANVAS"), "its objects are gone")
    tour.check(camera.fieldOfView ~= 40, "the player has the camera again")
    tour.await("the game's weather", function() return not find(ECLIPSE_SKY) end)
    tour.check(showsPlayer(), "that he is there again")
    return chosen.ending
end

return chapter
