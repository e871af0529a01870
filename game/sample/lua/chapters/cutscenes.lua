-- Cutscenes. What a running one asks of the game is in game/cutscene_commands.lua.

local commands = require "game.cutscene_commands"
local messages = require "messages"

local chapter = {title = "A story"}

local STAY = 1  -- the second branch
local INTERFACE_SOUND = 2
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
    messages.on(11, 0, destroy)  -- it has played to its end
    messages.on(14, 1, function(key) functionKey = key end)
end

--- The sample's commands, but the story waits for a choice and its sounds are really played.
local function storyCommands()
    local story, audio = setmetatable({}, {__index = commands}), Draxen.AppFacade.audioManager
    function story:chooseBranch(handler)
        self.choice = handler
        return true
    end
    function story:playFmod(event, target)
        self.speaker, self.sound = target.name, audio:PlayAudioAt(event, target.position, 0, nil, INTERFACE_SOUND)
        return self.sound
    end
    function story:stopFmod(sound) audio:StopAudio(sound) end
    return story
end

--- What the band at the bottom shows, without its tags and the letters still to come.
local function typedLine()
    local canvas = find("STORY_CANVAS").transform
    for i = 0, canvas.childCount - 1 do
        local label = canvas:Child(i).gameObject:GetComponent("UIDialogueText")
        if label then return (label.text:gsub("<color=#00000000>.*", ""):gsub("%b<>", "")) end
    end
end

local function awaitLine(line)
    tour.await(("the subtitle '%s'"):format(line), function() return (typedLine() or ""):find(line, 1, true) == 1 end)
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

    local clone = tour.check(find("Arrival/CutsceneMainPlayer"), "the player's clone")
    local hips = tour.check(find("Arrival/Keeper(Clone)/Hips"), "the keeper").transform
    local lantern = tour.check(hips.parent:Find("Lantern"), "the lantern").gameObject
    local camera = Draxen.Manager.CameraManager.worldCamera
    local black = tour.check(find("Color"), "the fade"):GetComponent("Image")
    tour.await("the keeper without a light", function() return not lantern.activeSelf end)
    awaitLine("Will you")
    tour.await("the keeper's hop", function() return hips.localPosition.y > 1.3 end)
    tour.checkEqual(story.speaker, "Hips", "where the greeting sounds")
    tour.check(story.sound >= 0, "the greeting plays")
    awaitLine("Will you stay, traveller?")
    tour.picture("greeting")

    tour.await("the question", function() return story.choice end)
    wait(1.5)
    tour.check(notedCalls["messages.updateDuration"].fraction < 0.5, "the story holds")
    tour.checkNear(clone.transform.localPosition.z, -1, 0.01, "where the player has walked")
    tour.checkNear(camera.transform.position.z, -4, 0.01, "where the camera has moved")
    tour.checkNear(find("CutsceneFrameEdge/top").transform.sizeDelta.y, 80, 0.01, "the height of the bars")
    tour.checkEqual(black.color.a, 0, "the darkness that is left")
    tour.check(find(ECLIPSE_SKY), "the sky of the eclipse")
    tour.check(lantern:GetComponent("Host.SpriteRenderer").isVisible, "the keeper's lantern in the dark")
    tour.picture("question")
    story.choice:SetBranch(STAY)
    awaitLine("Welcome home.")
    tour.check(not lantern.activeSelf, "the lantern is out")

    tour.await("its end", function() return manager.playingCount == 0 end)
    tour.frames(1)
    tour.check(not find("Arrival") and not find("STORY_CANVAS"), "its objects are gone")
    tour.check(camera.fieldOfView ~= 35, "the player has the camera again")
    tour.await("the game's weather", function() return not find(ECLIPSE_SKY) end)
    tour.checkEqual(notedCalls["cutscene:hideAllEntity"].isHidden, false, "whether bystanders are hidden")
    return "under an eclipse and between black bars, the player's clone met a hopping keeper, read a typed question and chose to stay"
end

return chapter
