-- The name plate above an actor: name and health, a bubble, and what the player can do with him.

local TopLogoManager = Draxen.TopLogos.TopLogoManager

local Plate = class()

local INFO, DIALOG = 28, 29                                        -- the name ids of the nodes
local NAME, HP_PROGRESS, BUFF, BUFF_PROGRESS, HP = 1, 5, 6, 8, 22  -- the keys of their elements; a game with buffs turns theirs on
local WORDS = 100
local NAME_SIZE = 1.2  -- of its font: were that larger, the outlines would tear on a small screen
local SHOW_ITEMS_WITHOUT_NAME = 3
local LINE = 24  -- letters that have room in a line of a bubble

local strings = {
    "GUI/prefabs/toplogo_panel/info.prefab", "GUI/prefabs/toplogo_panel/dialog.prefab",
    "Name", "Hp", "Hp/Progress", "Buff", "Buff/Progress", "PosOffsetNode/Words",
}
local stringIds, arguments = {}, nil

function Plate.open()
    local access
    arguments, access = share(32)
    TopLogoManager.SetToplogoArgAccess(access)
    TopLogoManager.SetDistanceConfig(10, 0.5, 20, 0, 60)
    TopLogoManager.SetDistanceConfigCutscene(10, 0.5, 20, 0, 60)
    TopLogoManager.ResetStaticStrSize(#strings + 1)
    for id, text in ipairs(strings) do
        TopLogoManager.SetStaticStr(id, text)
        stringIds[text] = id
    end
end

--- Calls a bulk operation of a node with records of a key and one value.
local function send(node, operation, values)
    local count = 0
    for key, value in pairs(values) do
        count = count + 1
        arguments[2 * count], arguments[2 * count + 1] = key, value
    end
    arguments[1] = count
    node[operation](node)
end

--- Games without plates don't open them.
function Plate.isOpen() return arguments ~= nil end

function Plate:init(actor)
    local id = stringIds
    self.info = TopLogoManager.NewTopLogoNode(id["GUI/prefabs/toplogo_panel/info.prefab"])
    send(self.info, "FindTextMeshs", {[NAME] = id.Name, [HP_PROGRESS] = id["Hp/Progress"], [BUFF_PROGRESS] = id["Buff/Progress"]})
    send(self.info, "FindGameObjects", {[HP] = id.Hp, [BUFF] = id.Buff})
    send(self.info, "RefreshTextMeshs", {[NAME] = actor.name})
    self.dialog = TopLogoManager.NewTopLogoNode(id["GUI/prefabs/toplogo_panel/dialog.prefab"])
    send(self.dialog, "FindTextMeshs", {[WORDS] = id["PosOffsetNode/Words"]})
    self.bubble = self.dialog:GetTextMesh(WORDS).transform.parent
    self.bubble.gameObject:SetActive(false)  -- in a crowd most never speak

    local logo = TopLogoManager.GetTopLogoInstance()
    self.logo, self.actor = logo, actor
    local function setUp(id, isBeforeEverything) logo:SetTopLogoProp(id, false, 0.05, isBeforeEverything, -1, false, false, 0.3) end
    self.dialog:SetNodeInfo(2)  -- above the names and the map
    logo:OnGet()
    logo:SetVisible(actor.isDressed ~= false and not actor.isHidden and not actor.isOffstage)
    setUp(0, true)  -- what he says is read also when somebody stands before him; his name isn't
    logo:AttachNode(DIALOG, self.dialog, false)
    setUp(actor.id, false)
    logo:ResetAttachInfo()
    logo:AttachEntity()
    logo:AttachNode(INFO, self.info, true)
    self:setHealth(100)
    self:fit()
end

--- To the screen: call it again when that may have changed.
function Plate:fit()
    local zoom = dz.global.ui.zoom
    if zoom == self.zoom then return end
    self.zoom = zoom
    local size = NAME_SIZE * zoom ^ 1.5  -- names are also read from afar
    self.info:GetTextMesh(NAME).transform.localScale = Vector3(size, size, 1)
    self.bubble.localScale = Vector3(zoom, zoom, 1)
end

--- Of 100. Its bar shows only on who is hurt.
function Plate:setHealth(health)
    self.health = health
    send(self.info, "SetGameObjectsActive", {[HP] = health < 100 and 1 or 0})
    send(self.info, "RefreshTextMeshsFillAmount", {[HP_PROGRESS] = health / 100})
end

--- Into two lines that are about equally long, unless it has lines of its own.
local function divide(text)
    if #text <= LINE or #text > 2 * LINE or text:find("\n") then return text end
    local place, middle = 0, #text / 2
    for blank in text:gmatch("() ") do
        if math.abs(blank - middle) < math.abs(place - middle) then place = blank end
    end
    return place == 0 and text or text:sub(1, place - 1) .. "\n" .. text:sub(place + 1)
end

--- Over somebody without an entity, such as an actor of a cutscene, while he is there.
function Plate:hangOver(transform)
    self.logo:ResetAttachInfo()
    self.logo:AttachTransform(transform:Find("HP_head1") or transform)
    self.hanging = startRoutine(function()
        while true do
            self:fit()
            self.logo:SetVisible(not IsNull(transform) and transform.gameObject.activeInHierarchy)
            coroutine.yield()
        end
    end)
end

function Plate:say(text, seconds)
    if self.saying then self.saying:stop() end
    self.bubble.gameObject:SetActive(true)
    self.saying = startRoutine(function()
        send(self.dialog, "RefreshTextMeshs", {[WORDS] = divide(text)})
        self.logo:StartDialogAlpha(0, 1, 0.2)
        wait(seconds or 4)
        self:fallSilent()
    end)
end

function Plate:fallSilent()
    self.logo:StartDialogAlpha(1, 0, 0.2)
    if self.saying then self.saying:stop() end  -- none yet when the words last no time
    self.saying = nil
end

function Plate:isSaying()
    return self.saying ~= nil and not self.saying:hasEnded()
end

--- Its icon shows from 8 metres, and can be tapped within 3.
function Plate:offer(interactionId, icon, text)
    self.logo:SetInteractionConfig(SHOW_ITEMS_WITHOUT_NAME, 0)
    self.logo:AddInteractiveInfo(1, interactionId, icon, false, false, 8, 3, 12, text, true)
end

function Plate:remove()
    if self.saying then self.saying:stop() end
    if self.hanging then self.hanging:stop() end
    for nameId, node in pairs {[INFO] = self.info, [DIALOG] = self.dialog} do
        self.logo:DetachNode(nameId)
        TopLogoManager.ReturnTopLogoNode(node)
    end
    self.logo:OnRecycle()
    TopLogoManager.ReturnTopLogoInstance(self.logo)
end

return Plate
