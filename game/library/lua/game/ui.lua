-- Which panels are open, and which of them show.

local const = require "helpers.const.ui_const"

local ui = {
    CAMERA_TOOL = 17002,  -- a panel that the client knows by this id
    LEAVE = 9001,         -- the panel that asks whether to leave the game
    CONTROLS = 9003,      -- the stick and the pad of game/controls.lua
    zoom = 1,             -- see `fitScreen`
}

local CURTAIN = 9002  -- a panel
local READABLE = 0.5  -- pixels in a unit of a text

local open = {}    -- ids, the last one on top
local panels = {}  -- by id: the objects of those that were opened with a template
local staying = {} -- by id: whether Escape leaves it open
local hiders = {}  -- by who hides: the ids that go on showing

local function find(id)
    for i, other in ipairs(open) do
        if other == id then return i end
    end
end

--- With the name of a template it returns the panel's object. Pictures that are loaded under `id` go when it closes. Escape closes
--- the last one that doesn't stay.
function ui:open(id, template, stays)
    self:close(id)
    open[#open + 1] = id
    staying[id] = stays or id == const.UI_ID_HUD or id == const.UI_ID_JOYSTICK
    if not template then return end
    local manager = Draxen.AppFacade.uiManager
    local path = "GUI/prefabs/" .. template .. ".prefab"
    manager:AddAssetRef(path, id)
    panels[id] = manager:InstantiateItem(path, manager.uiRootCanvas.transform, true)
    if not panels[id] then error("there is no panel " .. path, 2) end
    panels[id]:SetActive(self:isShown(id))
    return panels[id]
end

--- Of a panel's object: `ui:part(panel, "Window/Close", "Host.UI.UIButton")`.
function ui:part(panel, path, class)
    local node = panel.transform:Find(path)
    if not node then error(("%s has no part %s"):format(panel.name, path), 2) end
    return node.gameObject:GetComponent(class) or error(("%s of %s has no %s"):format(path, panel.name, class), 2)
end

--- Sizes a panel by `fit(its transform)`, also when the window is turned. A listener to the window would outlast it.
function ui.keepFitting(panel, fit)
    local canvas = Draxen.AppFacade.uiManager.uiRootCanvas.transform
    startRoutine(function()
        while not IsNull(panel) do
            local room = canvas.rect.z
            fit(panel.transform)
            waitUntil(function() return IsNull(panel) or canvas.rect.z ~= room end)
        end
    end)
end

--- On an upright screen a small panel is drawn larger, as there is room across.
function ui.enlarge(panel)
    ui.keepFitting(panel, function(transform)
        local isUpright = Host.Screen.height > Host.Screen.width
        local zoom = isUpright and math.max(math.min(1200 / transform.rect.z, 2), 1) or 1
        transform.localScale = Vector3(zoom, zoom, 1)
    end)
end

function ui:close(id)
    local place, panel = find(id), panels[id]
    if place then table.remove(open, place) end
    if not panel then return end
    panels[id] = nil
    Draxen.AppFacade.uiManager:DestroyItem(panel)
    Draxen.AppFacade.uiManager:RemoveAssetRef(id)
end

--- For a restart: the canvas outlasts it, and the manager has gone by then.
function ui:destroyAll()
    for _, panel in pairs(panels) do panel:Destroy() end
    open, panels = {}, {}
    local window = Draxen.AppFacade.winSizeManager
    if window then window.onWindowSizeChanged = window.onWindowSizeChanged - self.fitScreen end
end

--- False when none is open but those that stay.
function ui:closeLast()
    for i = #open, 1, -1 do
        if not staying[open[i]] then
            self:close(open[i])
            return true
        end
    end
    return false
end

--- Hides a scene that isn't ready, with the panels that are open by now.
function ui:closeCurtain() self:open(CURTAIN, "Curtain", true) end
function ui:openCurtain() self:close(CURTAIN) end
function ui:isCurtainClosed() return find(CURTAIN) ~= nil end

function ui:isShown(id)
    if self:isHidden(id) and id ~= CURTAIN then return false end  -- nobody hides panels to show a scene that isn't ready
    return find(id) ~= nil
end

local function showPanels()
    for id, panel in pairs(panels) do panel:SetActive(ui:isShown(id)) end
end

--- Hides all panels, also those to come, until the same one restores them. `except` has the ids that stay.
function ui:hideAllUIByUid(who, except)
    hiders[who] = except or {}
    showPanels()
end

function ui:restoreAllUIByUid(who)
    hiders[who] = nil
    showPanels()
end

--- On an upright screen there is less room across for the same panels, so they are drawn larger: else nobody could read them.
--- What lies over the world and must be read in a small window, too, is drawn `zoom` times as large.
function ui.fitScreen()
    local width, height = Host.Screen.width, Host.Screen.height
    local room = Vector2(height > width and 1320 or 1920, 1080)  -- in units
    local manager = Draxen.AppFacade.uiManager
    local notch = manager.IsNotch and manager.NotchSize or Vector2()  -- asked for upright, too: the first answer fits the canvas
    if width > height and width / height < 1.777 then room = room + notch end  -- as the client does
    ui.zoom = math.max(READABLE / math.min(width / room.x, height / room.y), 1)
    local scaler = manager.uiRootCanvas.gameObject:GetComponent("Host.UI.CanvasScaler")
    if scaler.referenceResolution.x ~= room.x then require("game.camera").fitScreen() end
    scaler.referenceResolution = room
end

--- Fits the canvas now, and whenever the window has another size. Each scene asks for it, and it is listened to once.
function ui:followScreen()
    self.fitScreen()
    Host.UI.Canvas.ForceUpdateCanvases()  -- before anybody places something on it
    local window = Draxen.AppFacade.winSizeManager
    window.onWindowSizeChanged = window.onWindowSizeChanged + self.fitScreen
end

--- Escape leaves the text field then, and nothing else.
function ui:isTyping()
    local selected = Draxen.AppFacade.uiManager.eventSystem.currentSelectedGameObject
    if IsNull(selected) then return false end
    local field = selected:GetComponent("Host.UI.InputField")
    return not IsNull(field) and field.isFocused
end

--- Whether somebody hides all panels. One with this id may be excepted.
function ui:isHidden(id)
    for _, except in pairs(hiders) do
        if not except[id] then return true end
    end
    return false
end

ui.hud, ui.toplogo, ui.video_player = {}, {}, {}

--- By "Hide UI" in a free walk: in spite of the name, the client passes whether the game's panels show.
--- One can walk on without them.
function ui.hud:hideHudComponentInEditor(isShown)
    if isShown then return ui:restoreAllUIByUid(self) end
    ui:hideAllUIByUid(self, {[ui.LEAVE] = true, [ui.CONTROLS] = true})
end

noteCalls(ui.toplogo, "dz.global.ui.toplogo:", "hideAllTopLogo() restoreAllTopLogo()")
noteCalls(ui.video_player, "dz.global.ui.video_player:", "onPlayVideo(video)")

return ui
