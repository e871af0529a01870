-- What a running cutscene asks of the game. The table is given to `CutsceneManager:LoadCutscene` with the cutscene's name.
-- Cutscenes that are loaded at the same time need one each: `setmetatable({}, {__index = commands})`.

local actors = require "game.actors"
local arrays = require "arrays"
local Plate = require "game.plates"

local commands = {}

-- ---- actors

local VILLAGER = "Character/30101/prefabs/30101_skeleton.prefab"
local IDLE = "Character/10004/ani/10004_idle.FBX"
local CHARACTERS = 12  -- the layer that a cutscene's own light shines on

--- A plain villager plays every part that isn't cast.
local function standIn(name)
    local template = Draxen.CommonInterface.LoadAsset(VILLAGER, Host.GameObject, "")
    local object = Draxen.AppFacade.resManager:ResInstantiate(template)
    object.name = name
    Host.TransformEx.ChangeLayersRecursively(object.transform, CHARACTERS)
    return object
end

--- As he is dressed, also of one who is hidden until then, but standing. The cutscene takes it under its root, and destroys it with that.
local function copy(actor)
    local wasVisible = actor.entity.isModelVisible  -- not one in somebody's jaws
    actor.entity:SetModelVisible(true)
    local body = actor.entity.modelView.skeletonView.skeletonRoot.gameObject
    local animator = body:GetComponent("Host.Animator")
    if not IsNull(animator) then                  -- a cart has none
        actor.entity.modelView:RebindAnimator(0)  -- with his head and hands as they are animated
        animator:Rebind()                         -- upright, also one who flies or dives
    end
    local object = Draxen.AppFacade.resManager:ResInstantiate(body)
    -- The cutscene's clips may leave out the legs of one who runs or sits, or the arm of one who waves.
    if not actor.look.model then Draxen.CommonInterface.LoadAsset(IDLE, Host.AnimationClip, ""):SampleAnimation(object, 0) end
    object.name = actor.name
    actor.entity:SetModelVisible(wasVisible)
    return object
end

function commands:cloneMainPlayer() return copy(dz.me) end
function commands:createNpc(id) return standIn("character " .. id) end

--- The actor of that name plays himself.
function commands:createDynamicNpc(bindName)
    for _, actor in ipairs(actors.everyone) do
        if actor.name == bindName and actor.isDressed then return copy(actor) end
    end
    return standIn(bindName)
end

--- The transform below which all objects of the cutscene with these commands stand. None while it ends.
local function rootOf(commands)
    local cutscenes = Draxen.AppFacade.cutsceneManager:GetAllCutscene()
    for i = cutscenes.Count - 1, 0, -1 do
        if cutscenes[i].cmd == commands then return cutscenes[i].cutsceneRoot end
    end
end

--- He stands where the cutscene begins, and goes with it.
function commands:createTargetOnSlot(slot)
    local target = standIn("slot " .. slot)
    target.transform:SetParent(rootOf(self), false)
    return target
end

--- Each track asks for itself, and all of a cutscene have to get the same one. He goes with its root.
function commands:getTeamModel(position)
    local root, name = rootOf(self), "team " .. position
    if not root then return end
    local member = root:Find(name) or standIn(name).transform
    member.parent = root
    return member.gameObject
end

--- The client asks twice for each.
function commands:creatTeamModel(position, place, angles)
    local transform = self:getTeamModel(position).transform
    transform.localPosition, transform.localEulerAngles = place, angles
end

function commands:getTeamModelEntity(position) return nil end

local plates = {}  -- of those over whose heads a track writes, by the ids of their transforms

--- The answer comes back with `destroyEntityAndToplogo`.
function commands:createEntityAndToplogo(id, name, transform)
    local plate = Plate.isOpen() and Plate {id = 0, name = ""}
    if plate then plate:hangOver(transform) end
    plates[id] = plate
    return {id = id, plate = plate}
end

function commands:destroyEntityAndToplogo(speaker)
    if speaker.plate then speaker.plate:remove() end
    if plates[speaker.id] == speaker.plate then plates[speaker.id] = nil end
end

function commands:addSingleDialog(id, text, seconds)
    if plates[id] then plates[id]:say(text, seconds) end
end

--- An emotion is a word in the bubble. When it ends, he finishes what he has begun to say since.
function commands:playSocialTopLogo(id, name)
    self:addSingleDialog(id, name, math.huge)
    if plates[id] then plates[id].emotion = plates[id].saying end
end

function commands:stopSocialTopLogo(id)
    local plate = plates[id]
    if plate and plate:isSaying() and plate.saying == plate.emotion then plate:fallSilent() end
end

--- How many clips hide them now, of all cutscenes: "everybody", "player", or an actor.
local hides = setmetatable({}, {__mode = "k"})

--- Whether they are still hidden. One who came after a clip had begun isn't.
local function countHides(who, isHidden)
    hides[who] = math.max((hides[who] or 0) + (isHidden and 1 or -1), 0)
    return hides[who] > 0
end

--- The player stays, unless the cutscene hides him, too.
function commands:hideAllEntity(isHidden, kinds, count)
    actors.Actor.isOffstage = countHides("everybody", isHidden)
    for _, actor in ipairs(actors.everyone) do
        if actor ~= dz.me then actor:showOrHide() end
    end
end

function commands:hideNpc(isHidden, ids, count)
    for i = 0, count - 1 do
        local actor = actors.find(ids[i])
        if actor and actor ~= dz.me then
            actor.isOffstage = countHides(actor, isHidden) or nil  -- nil: as everybody
            actor:showOrHide()
        end
    end
end

function commands:hidePlayer(isHidden, kinds, count)
    local isOffstage = countHides("player", isHidden)
    if not dz.me then return end  -- the end of a cutscene may come after his
    dz.me.isOffstage = isOffstage
    dz.me:showOrHide()
end

--- By this the cutscene chooses heights.
function commands:getPlayerPhysique() return dz.me and dz.me.entity and dz.me.entity.modelView.physiqueId or 0 end

-- ---- texts

--- A story that branches takes its first way unless the game answers true and chooses by `handler:SetBranch(index)`.
function commands:chooseBranch(handler, branch) return false end

function commands:dialogueTextParse(text) return text end
function commands:getExtraInfoInputSubtitleText(index) return nil end
function commands:getExtraInfoMouthText(index) return nil end
--- Of a font of 30 units, where the screen is 720 high: a line has room for as many letters on an upright screen.
function commands:getSubtitleRuntimeScale() return math.min(1.2, 1.85 * Host.Screen.width / Host.Screen.height) end
function commands:emptyTable() return {} end

--- Subtitles and fades go there. The sample has no panel of its own for them.
function commands:getCanvasTransform()
    local canvas = Host.GameObject.Find("STORY_CANVAS")
    return canvas and canvas.transform
end

-- ---- panels on the cutscene's canvas, with which they go. Their templates are in GUI/prefabs/story_panel/

local function open(commands, template, text)
    local canvas = commands:getCanvasTransform()
    local path = "GUI/prefabs/story_panel/" .. template .. ".prefab"
    local panel = canvas and Draxen.AppFacade.uiManager:InstantiateItem(path, canvas, true)
    if panel and text then dz.global.ui:part(panel, "Text", "Host.UI.UIText").text = text end
    return panel
end

local function close(panel)
    if not IsNull(panel) then Draxen.AppFacade.uiManager:DestroyItem(panel) end
end

--- What each table of commands has opened: also one that has the rest from another table.
local shown = setmetatable({}, {__mode = "k", __index = function(shown, commands)
    shown[commands] = {lines = {}}
    return shown[commands]
end})

--- `place` is in units from the middle of the screen. A line takes the place of the last one with its `name`.
local function showLine(commands, name, text, seconds, place)
    local lines = shown[commands].lines
    close(lines[name])
    local line = open(commands, "Line", text)
    lines[name] = line
    if not line then return end
    line.transform.anchoredPosition = place
    dz.global.ui:part(line, "Text", "Host.UI.UIText").fontSize = 25 * commands:getSubtitleRuntimeScale()
    startRoutine(function() wait(seconds) close(line) end)
end

--- One at a time: the player may skip the rest of a line.
function commands:showNpcDialog(id, text, seconds) showLine(self, "speech", text, seconds, Vector2(0, -200)) end

--- Again after a pause.
function commands:showLandscapeNotice(place, mark, text) showLine(self, text, text, 3, place) end

function commands:showBGDialog(style)
    self:closeBGDialog()
    local page = open(self, "Page", style.text)
    shown[self].page = page
    if not page then return end
    local text = dz.global.ui:part(page, "Text", "Host.UI.UIText")
    text.fontSize, text.color = style.fontSize, style.color
end

function commands:closeBGDialog()
    close(shown[self].page)
    shown[self].page = nil
end

local function playerOf(film) return dz.global.ui:part(film, "Picture", "Draxen.VideoPlayerController") end

--- A film of `AssetsExtra/`, or of an address, fills the screen. Until it is played, it waits at its first picture, unseen.
function commands:prepareVideo(name)
    close(shown[self].nextFilm)
    local film = open(self, "Film")
    shown[self].nextFilm = film
    if not film then return end
    film.transform.localScale = Vector3()
    local video = playerOf(film)
    video.OnVideoReadyToPlay = function()
        film:GetComponent("Host.UI.Image").enabled = true  -- until then one sees the scene
        if shown[self].nextFilm == film then video:Pause() end
    end
    video:MuteAudio(true)
    if video:PreloadLocalVideoFile(name, false, name:find("^https?://") ~= nil) then video:Play() end
end

function commands:playVideo()
    local film = shown[self].nextFilm
    shown[self].film, shown[self].nextFilm = film, nil
    if not film then return end
    local video = playerOf(film)
    shown[self].video = video
    video:MuteAudio(false)
    video:Resume()
end

--- Asked in each frame. The film is seen once it is at its place.
function commands:syncVideo(seconds)
    local video, place = shown[self].video, seconds * 1000
    if not video then return end
    if math.abs(video:GetCurrentTimeMs() - place) <= 300 then
        shown[self].film.transform.localScale = Vector3(1, 1, 1)
    elseif place < video:GetDurationMs() then
        video:Seek(place)
    end
end

function commands:stopVideo()
    close(shown[self].film)
    shown[self].film, shown[self].video = nil, nil
end

-- ---- sounds: each gets a number, by which it is changed and stopped. One without a place is heard where the player's ears are.

local audio = Draxen.AppFacade.audioManager
local AS_INTERFACE = 2  -- the type whose sounds are never left out in a crowd

--- It goes with whom it is bound to: when a cutscene begins, he isn't at his place yet. Where too many sounds go with somebody
--- already, this one stays where it begins.
function commands:playFmod(event, target, parameters)
    local place = target or dz.me and dz.me.ears
    local count = parameters and arrays.lendParameters(parameters) or 0
    local sound = place and audio:PlayAudioBind(event, place, count, nil, AS_INTERFACE) or -1
    if sound >= 0 or place and Host.Sound.RuntimeManager.GetEventIsOneShot(event) then return sound end
    return audio:PlayAudioAt(event, place and place.position or Vector3(), count, nil, AS_INTERFACE)
end

function commands:playFmodByTime(event, start, target, parameters)
    local sound = self:playFmod(event, target, parameters)
    self:setAudioTimeline(sound, start)
    return sound
end

function commands:setAudioTimeline(sound, seconds) audio:SetTimelineById(sound, seconds) end
function commands:setAudioVolume(sound, volume) audio:SetVolumeById(sound, volume) end
function commands:stopFmod(sound) audio:StopAudio(sound) end

noteCalls(commands, "cutscene:", [[
    creatPosTeamModel()
    creatMultiTeamModel()

    showCharacterAppear(id)
    hideCharacterAppear(id)
    playChat(id)
    openUIPanel(id, parameter)
    closeUIPanel(id)

    enterCameraControlMast()
    exitCameraControlMast()
    screenShotEvent()
    event_execEvent(entity, event)
    event_showChapter()
]])

return commands
