-- For the person in front of the window: a line that says how to play, the bag, silence, and the tour behind a button.

local bag = require "game.bag"
local subjects = require "subjects"
local prefs = Draxen.Utility.PrefsUtil

local guide = {}

local HELP = "Walk: W A S D or the stick     Look: drag     Zoom: wheel\nTalk: click somebody     Full screen: F11     Leave: Escape"

local MENU = 1901  -- the chapters count as a panel, so that Escape closes them
local BUTTON, FONT_SIZE, HELP_WIDTH, HELP_LINE, GAP = Vector2(240, 68), 28, 1320, 840, 16

local HELP_SECONDS = 60

local panel

function guide.part(path) return panel.transform:Find(path).gameObject end
local part = guide.part

local function labelOf(button) return button.transform:Find("Label").gameObject:GetComponent("Host.UI.UIText") end

local function setUp(button, text, act)
    labelOf(button).text = text
    button:GetComponent("Host.UI.UIButton").actionClick = act
end

local function order(chapters)
    while dz.global.ui:closeLast() do end
    tour.order(chapters)
end

local function listChapters()
    local grid = part("Chapters/Grid").transform
    for _, name in ipairs(subjects.names) do
        local chapter = subjects.byName[name]
        if chapter.play then
            local button = Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/GuideButton.prefab", grid, true)
            setUp(button, chapter.title or name, function() order(name) end)
        end
    end
    setUp(part("Chapters/All"), "All of it", function() order(tour.contents()) end)
    part("Chapters/Close"):GetComponent("Host.UI.UIButton").actionClick = function() dz.global.ui:close(MENU) end
end

--- Who sits at the window walks by himself: nobody strolls for him.
local function handOver(me)
    if me.strolling then me.strolling:stop() end
    if me.hand then me.hand.liftThumb() end
    me.strolling, me.resumeStroll = nil
    me.entity:StopMove()
end

--- The list of chapters takes what room there is, in three columns or four.
local function fitList(canvas)
    local list, columns = part("Chapters").transform, canvas.w > canvas.z and 3 or 4
    local size = Vector2(60 + 260 * columns, 160 + 80 * math.ceil(part("Chapters/Grid").transform.childCount / columns))
    local zoom = math.min(canvas.z / (size.x + 40), canvas.w / (size.y + 200))
    list.sizeDelta, list.localScale = size, Vector3(zoom, zoom, 1)
end

--- What always shows can be read in a small window, too.
local function fit()
    local zoom, canvas = dz.global.ui.zoom, panel.transform.rect
    local button, help = BUTTON * zoom, part("Help").transform
    local place = part("Tour").transform.anchoredPosition
    for _, name in ipairs {"Tour", "Bag", "Sound"} do
        labelOf(part(name)).fontSize = math.floor(FONT_SIZE * zoom)
        part(name).transform.sizeDelta, part(name).transform.anchoredPosition = button, place
        place = place - Vector2(0, button.y + GAP)
    end
    help.sizeDelta = Vector2(math.min(HELP_WIDTH * zoom, canvas.z - 2 * GAP), help.sizeDelta.y)  -- its height is that of the text
    labelOf(part("Help")).fontSize = math.floor(FONT_SIZE * math.min(zoom, help.sizeDelta.x / HELP_LINE))  -- two lines leave the stick free
    fitList(canvas)
end

--- That of the village, until a chapter plays its own.
function guide.playMusic()
    if panel then Draxen.AppFacade.bgmManager:PlayBgm("event:/Music/bgm_shore", {}, Vector3(0, 0, 0)) end
end

--- The line at the bottom says what plays. The button that ends it stays above whatever the chapter opens.
local function followTour()
    local line, seconds = nil, 0
    while true do
        local caption = tour.caption()
        if line ~= (caption or HELP) then
            line, seconds = caption or HELP, 0
            labelOf(part("Help")).text = line
            labelOf(part("Tour")).text = caption and "End the tour" or "Tour"
            part("Bag"):SetActive(not caption)
            part("Sound"):SetActive(not caption)
        end
        if caption then panel.transform:SetAsLastSibling() end
        part("Chapters"):SetActive(dz.global.ui:isShown(MENU))
        part("Help"):SetActive((caption ~= nil or seconds < HELP_SECONDS) and not dz.global.ui:isShown(MENU))
        panel:SetActive(caption ~= nil or not dz.global.ui:isShown(dz.global.ui.CAMERA_TOOL))
        local _, passed = coroutine.yield()
        seconds = seconds + passed
    end
end

local function toggleBag()
    if dz.global.ui:isShown(bag.ID) then return dz.global.ui:close(bag.ID) end
    dz.global.ui:close(MENU)
    guide.bag = bag.open()
end

local function setVolume(volume)
    Draxen.AppFacade.audioManager:SetVolumeMain(volume)
    prefs.SetInt("volume", volume)
    setUp(part("Sound"), volume == 0 and "Sound on" or "Sound off", function() setVolume(1 - volume) end)
end

--- Ends the chapter that plays. The list follows, also when it ends under the finger, or leaves the scene.
function guide.toggleChapters()
    if tour.caption() then tour.order("stop") end
    if dz.global.ui:isShown(MENU) then return dz.global.ui:close(MENU) end
    dz.global.ui:close(bag.ID)  -- it would lie over the list
    dz.global.ui:open(MENU)
end

local function show()
    handOver(dz.me)
    local manager = Draxen.AppFacade.uiManager
    panel = manager:InstantiateItem("GUI/prefabs/Guide.prefab", manager.uiRootCanvas.transform, true)
    listChapters()
    setUp(part("Bag"), "Bag", toggleBag)
    setVolume(prefs.GetInt("volume", 1))
    setUp(part("Tour"), "Tour", guide.toggleChapters)
    fit()
    local window = Draxen.AppFacade.winSizeManager
    window.onWindowSizeChanged = window.onWindowSizeChanged + fit
    guide.playMusic()
    guide.following = startRoutine(followTour)
end

function guide.enterScene()
    dz.me:start(function()
        waitUntil(function() return tour.hasPlayer end)
        show()
    end)
end

function guide.leaveScene()
    if not panel then return end
    guide.following:stop()
    local window = Draxen.AppFacade.winSizeManager
    window.onWindowSizeChanged = window.onWindowSizeChanged - fit
    dz.global.ui:close(bag.ID)
    Host.Object.Destroy(panel)
    panel = nil
end

return guide
