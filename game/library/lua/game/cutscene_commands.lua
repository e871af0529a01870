-- What a running cutscene asks of the game. The table is given to `CutsceneManager:LoadCutscene` with the cutscene's name.

local actors = require "game.actors"

local commands = {}

-- ---- actors

local CAPSULE = 1

--- A plain shape plays every part that isn't cast.
local function standIn(name)
    local object = Draxen.Utility.PUtil.CreatePrimitiveGameObject(CAPSULE)
    object.name = name
    return object
end

--- The cutscene takes the copy under its root, and destroys it with that.
function commands:cloneMainPlayer()
    return Draxen.AppFacade.resManager:ResInstantiate(dz.me.entity.modelView.skeletonView.skeletonRoot.gameObject)
end

function commands:createNpc(id) return standIn("character " .. id) end

--- The actor of that name plays himself, as he is dressed.
function commands:createDynamicNpc(bindName)
    for _, actor in ipairs(actors.everyone) do
        if actor.name == bindName and actor.isDressed then
            return Draxen.AppFacade.resManager:ResInstantiate(actor.entity.modelView.skeletonView.skeletonRoot.gameObject)
        end
    end
    return standIn(bindName)
end

function commands:createTargetOnSlot(slot) return standIn("slot " .. slot) end

--- Each track asks for itself, and all have to get the same one.
function commands:getTeamModel(position)
    local name = "team " .. position
    return Host.GameObject.Find(name) or standIn(name)
end

function commands:getTeamModelEntity(position) return nil end

--- The answer comes back with `destroyEntityAndToplogo`.
function commands:createEntityAndToplogo(id, name, transform)
    return {id = id, name = name, transform = transform}
end

local function show(actor, isShown)
    if actor.entity then actor.entity:SetModelVisible(isShown) end
    if actor.plate then actor.plate.logo:SetVisible(isShown) end
end

--- The player stays, unless the cutscene hides him, too.
function commands:hideAllEntity(isHidden, kinds, count)
    for _, actor in ipairs(actors.everyone) do
        if actor ~= dz.me then show(actor, not isHidden) end
    end
end

function commands:hidePlayer(isHidden, kinds, count)
    if dz.me then show(dz.me, not isHidden) end  -- the end of a cutscene may come after his
end

--- By this the cutscene chooses heights.
function commands:getPlayerPhysique() return 1 end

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

-- ---- sounds: each gets a number, by which it is changed and stopped

local sounds = 0

function commands:playFmod(event, target, parameters)
    sounds = sounds + 1
    return sounds
end

function commands:playFmodByTime(event, start, target, parameters)
    return self:playFmod(event, target, parameters)
end

noteCalls(commands, "cutscene:", [[
    creatTeamModel(position, place, angles)
    creatPosTeamModel()
    creatMultiTeamModel()
    destroyEntityAndToplogo(entity)
    hideNpc(isHidden, ids, count)

    addSingleDialog(id, text, seconds)
    showNpcDialog(id, text, seconds)
    showBGDialog(style)
    closeBGDialog()
    showCharacterAppear(id)
    hideCharacterAppear(id)
    showLandscapeNotice(place, mark, text)
    playChat(id)
    playSocialTopLogo(id, name)
    stopSocialTopLogo(id)
    openUIPanel(id, parameter)
    closeUIPanel(id)

    setAudioTimeline(sound, seconds)
    setAudioVolume(sound, volume)
    stopFmod(sound, event)
    prepareVideo(name)
    playVideo(start)
    syncVideo(seconds)
    stopVideo()

    enterCameraControlMast()
    exitCameraControlMast()
    screenShotEvent()
    event_execEvent(entity, event)
    event_showChapter()
]])

return commands
