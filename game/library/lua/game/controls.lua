-- The player's hands: the stick by which he walks, and the pad behind everything, by which he looks around and taps.
-- They are the parts of GUI/parts/Controls.prefab, which a panel may include.

local actors = require "game.actors"
local camera = require "game.camera"

local controls = {}

--- Whether the camera sees his feet, his waist or his head. The client also finds who stands behind a wall.
local function isInSight(actor)
    local feet = actor.entity.positionAgent.position
    for height = 0.2, 1.6, 0.7 do
        if not Draxen.AppFacade.cameraManager:CheckRaycast(feet + Vector3(0, height, 0)) then return true end
    end
    return false
end

--- Who or what was tapped? A name plate's icon tells the client's `actionClickInteractive`, a person its own `onTap`.
local function tap(place)
    local me = dz.me
    if not me or me.entity:OnClickToplogo(place) then return end
    local actor = actors.find(me.entity:CheckClickGameNpc(place))
    if actor and isInSight(actor) then actor:onTap() end
end

--- Lets a panel's stick and pad steer the player, also that of a later scene. Returns both.
function controls.connect(panel)
    local function part(name, class) return panel.transform:Find(name).gameObject:GetComponent(class) end
    local input = Draxen.AppFacade.inputManager

    --- A chapter of the tour leads the player and the view itself. Between two scenes there is no player.
    local function unlessLed(act)
        return function(...) if dz.me and not (tour and tour.caption()) then act(...) end end
    end

    local stick = part("JoyStick", "Draxen.GUIs.JoyStick")
    stick.actionNavigateChange = unlessLed(function(x, y)
        if camera.closeUp then return Draxen.AppFacade.cameraManager:OutNearMode() end  -- then he sets off by the usual view
        local isAsked = dz.global.ui:isShown(dz.global.ui.LEAVE)  -- a horse would gallop on the spot
        dz.me.motor:HandleStickMove(isAsked and Vector2(0, 0) or Vector2(x, y))
    end)
    stick.actionJoyStickZero = unlessLed(function() dz.me:holdStick(nil) end)  -- or he would walk on after a key
    stick.actionClickCross = tap  -- on somebody behind the stick

    local pad = part("TouchPan", "Draxen.GUIs.TouchPan")
    pad.actionDragBegin = function() input:InGameCameraDragStart(pad) end
    pad.actionDrag = unlessLed(function(delta) input:InGameCameraDrag(delta) end)
    pad.actionZoom = unlessLed(function(amount) input:InGameCameraZoom(amount) end)
    pad.actionDragEnd = function() input:InGameCameraDragEnd() end
    pad.actionClick = function() tap(pad.pos) end
    return stick, pad
end

--- Shows the two alone, for a game without a head-up display of its own. Until the scene is left.
function controls.show()
    local ui = dz.global.ui
    controls.panel = ui:open(ui.CONTROLS, "Controls", true)
    controls.panel.transform:SetAsFirstSibling()  -- below every other panel
    controls.connect(controls.panel)
end

function controls.hide()
    if not IsNull(controls.panel) then controls.panel:SetActive(false) end  -- it lets go at once, not at the frame's end
    dz.global.ui:close(dz.global.ui.CONTROLS)
    controls.panel = nil
end

return controls
