-- Nell stands before a panel that types her greeting. It shows a chat line and a song, counts down, turns a page and closes.

local InputDriver = Host.InputDriver
local actors = require "game.actors"

local LAWN, BESIDE_THE_BOOK = Vector4(0, 0, -10, 0), Vector4(-1.1, 0, -10.7, 180)

local chapter = {title = "Nell's book", place = LAWN}

local panel

local function part(path, class)
    return panel.transform:Find(path).gameObject:GetComponent(class)
end

local function open()
    local window = panel.transform:Find("Window")
    part("Window", "GyroLight"):StartPlay(1)
    tour.frames(1)
    tour.await("the open window", function() return window.localScale.y == 1 end)
end

--- Returns her body.
local function bringNell()
    local nell = actors.Actor("Nell", BESIDE_THE_BOOK, 1, "neighbour")
    tour.afterwards(function() nell:remove() end)
    return tour.await("Nell's body", function()
        local root = nell.entity and nell.entity.modelView.skeletonView.skeletonRoot
        local face = root and root:Find("10004_10000_face")
        return face and face.gameObject.activeInHierarchy and root
    end)
end

--- Draws her in front of the panel, which the world's camera shows meanwhile. Returns what ends that.
local function showNell(body)
    local home = panel.transform.parent
    local stage = Draxen.SceneUI.SceneUIObject.CreateUIObject(panel.transform, body.gameObject, true)
    stage.silhouetteColor = Color(0, 0, 0, 0.25)  -- her shadow on the panel, which is dark itself
    local ui = Draxen.AppFacade.uiManager
    dz.global.ui:hideAllUIByUid("story")  -- what the interface draws would lie over the panel
    ui:HideTopLogo()
    local function hideNell()
        dz.global.ui:restoreAllUIByUid("story")
        ui:RestoreTopLogo()
        if stage then stage.gameObject:Destroy() end
        stage = nil
    end
    tour.afterwards(hideNell)
    stage:StartRendereringInUI()
    tour.check(panel.transform.parent ~= home, "the panel has left the interface's canvas")
    return function()
        hideNell()
        tour.frames(2)
        tour.checkEqual(panel.transform.parent, home, "where the panel returns")
    end
end

local function greet()
    local label, typewriter = part("Window/Line", "UIDialogueText"), part("Window/Line", "UITextTypeEffect")
    local isTyped = false
    typewriter.endAction = function() isTyped = true end
    typewriter:ShowText("[ruby@Nell's journal:a book of songs]:/stop <color=#ffd700>hello</color>!")
    tour.check(not label.text:find("!"), "the greeting begins with its first letters")
    tour.await("the whole greeting", function() return isTyped end)
    tour.check(label.text:find("!$") and not label.text:find("/stop"), "all letters show, and no stop mark")
    tour.picture("dialogue")
end

local function chat()
    local label = part("Window/Chat", "RichText")
    local tapped
    label:SetClickAction(function(link) tapped = link end)
    label.text = "<#101000> <a=mill>Meet me at the mill</a>"
    tour.frames(2)
    local emoji = part("Window/Chat/Image", "Host.UI.Image")
    local firstFrame = emoji.sprite.name
    tour.await("the emoji's next frame", function() return emoji.sprite.name ~= firstFrame end)

    tour.touch(label.gameObject)
    tour.checkEqual(tapped, "mill", "the tapped link")
end

local function sing()
    local song = part("Window/Song", "LyricRollPage")
    local verse = {"Round ", "and ", "round ", "the ", "mill"}
    local lines = {}
    for i = 1, 3 do
        lines[i] = {startTime = i - 1, endTime = i, lyrics = verse, lyricsTime = {0.2, 0.2, 0.2, 0.2, 0.2}}
    end
    song:SetLyricPage(lines, 0)
    song:SetCurTime(1.3, true)
    local function sungPart(line)
        local row = panel.transform:Find("Window/Song/Lines/Content"):Child(line - 1)
        return row:Find("Sung").sizeDelta.x / row:Find("Words").sizeDelta.x
    end
    tour.await("half of the second line", function() return sungPart(2) > 0.5 end)
    tour.picture("song")
    tour.await("the third line", function() return sungPart(3) > 0 end)
    tour.checkEqual(sungPart(2), 0, "what shows as sung of a line that is over")
    tour.await("the song's end", function() return sungPart(3) > 0.99 end)
    song:StopPlaying()
end

local function countDown()
    local label, clock = part("Window/Clock", "Host.UI.Text"), part("Window/Clock", "Draxen.GUIs.BaseCount")
    clock.textFormat = "The page turns in {0}"
    clock:StartCountDown(world.ServerTime() / 1000 + 1.5, 1.5, 0, true)
    tour.await("the countdown", function() return label.text ~= "" end)
    tour.await("its end", function() return label.text == "" end)
end

local function openBook()
    local isOpen = false
    part("Window/Book", "FlipBook"):OpenBook(0, function() isOpen = true end)
    tour.await("the open book", function() return isOpen end)
    tour.picture("book")
end

--- Unless the player has turned it.
local function turnPage()
    local book = part("Window/Book", "FlipBook")
    local from = InputDriver.CentreOf(panel.transform:Find("Window/Book/RightEdge").gameObject)
    local to = InputDriver.CentreOf(panel.transform:Find("Window/Book/LeftEdge").gameObject)
    local steps = {}
    for i = 1, 30 do steps[i] = (to - from) / 30 end  -- the page follows slowly
    tour.await("the turned page", function()  -- it falls back where the mouse or a long frame comes between
        if book:GetCurrentPaper() == 0 then
            tour.touch(from, steps)
            wait(1)
        end
        return book:GetCurrentPaper() > 0
    end)
    wait(3)  -- to read it
end

local function close()
    local effect = panel:GetComponent("PanelEffect")
    local hasFinished, isHidden = false, false
    effect.OnAniFinsh = function() hasFinished = true end
    part("Window", "GyroLight").OnHide = function() isHidden = true end
    effect:StartPlay(2)
    tour.await("the closed panel", function() return hasFinished and isHidden end)
end

function chapter.play()
    local ui, body = Draxen.AppFacade.uiManager, bringNell()
    panel = ui:InstantiateUIView("Story", false, false)
    tour.afterwards(function() ui:DestroyUIView(panel) end)
    tour.frames(1)
    open()
    local sendNellAway = showNell(body)
    tour.say("Nell's book greets you")
    greet()
    sendNellAway()
    part("Window/Line", "UIDialogueText").text = ""  -- with its greeting
    openBook()
    chat()
    tour.say("It sings of the mill")
    sing()
    countDown()
    tour.say("Its page turns")
    turnPage()
    close()
    return "Nell's book greeted you, sang of the mill and turned its page"
end

return chapter
