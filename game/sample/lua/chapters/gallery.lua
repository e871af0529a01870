-- Pictures that the game takes of itself: photographs, a mirror, portraits on boards, a firework, a broken screen, frosted glass.

local camera = require "game.camera"
local clock = require "game.clock"
local faces = require "game.faces"
local looks = require "game.looks"

local AppFacade = Draxen.AppFacade

local PANEL = 17103
local LAWN, GALLERY, SKY = Vector4(0, 0, -14, 0), Vector3(0, 0, -8), Vector3(0, 4.2, -3)
local OUT_OF_SIGHT = Vector3(0, -20, 0)
local LINEAR, NO_EASING = 0, 0
local SIDE, MOUNT = 720, Vector2(224, 126)  -- of a square photograph on the canvas, and what is round one
local chapter = {title = "The gallery", place = LAWN}

local MAKEUP = {shape = {}, lipstick = 1, lipColor = Vector4(0.95, 0.8, 0.7, 1), eyebrows = 1, decal = 1,
    decalPlace = Vector2(0.1, 0.2), decalSize = 0.1}

local function open(template) return dz.global.ui:open(PANEL, template) end
local function close() dz.global.ui:close(PANEL) end

local function component(parent, path, class)
    return parent.transform:Find(path).gameObject:GetComponent(class)
end

--- Hangs up what `take(done)` hands to its callback.
local function frame(caption, take)
    local picture
    take(function(taken) picture = taken end)
    tour.await(caption, function() return picture end)
    tour.afterwards(function() picture:Destroy() end)
    local panel = open("Photograph")
    local image = component(panel, "Picture", "Host.UI.RawImage")
    local size = Vector2(picture.width, picture.height) * (SIDE / math.sqrt(picture.width * picture.height))
    image.texture, image.transform.sizeDelta, panel.transform.sizeDelta = picture, size, size + MOUNT
    component(panel, "Caption", "Host.UI.Text").text = caption
    return panel, picture
end

local function photograph()
    local photographer = AppFacade.mobileCameraManager
    local panel, screen = frame("The whole screen", function(done) photographer:CaptureScreenDelaySave(done) end)
    tour.checkEqual(screen.width, Host.Screen.width, "the photograph's width")
    tour.picture("photograph")
    wait(2)
    frame("A photograph of the photograph", function(done) photographer:CaptureRectDelaySave(done, panel.transform) end)
    tour.picture("part")
end

--- Somebody different for each number. The client waits for their makeup.
local function people(count)
    local records = {}
    for i = 1, count do
        records[i] = looks.record {face = faces.CUSTOMISABLE, body = i % 2 + 1, hair = i % 2 + 1}
    end
    return records
end

local function makeUp(models)
    for i = 0, models.Count - 1 do
        local model = models[i]
        tour.await("a face", function()
            local root = model.skeletonView and model.skeletonView.skeletonRoot
            return root and root:Find("10004_10000_face")
        end)
        faces.apply(model, MAKEUP)
    end
end

local function hangMirror(mirror)
    mirror:SetMirrorResolution(280, 512)
    mirror:SetMirrorCamera(Vector3(0, 0, 0), Vector3(0, 180, 0), 25)
end

local function portrayTrainees(show)
    show:SetViewInfos(people(3))
    makeUp(show:GetModelViews())
    show:StartRendering()
end

local function portrayTeam(board)
    board:CreateRenderTexture(640, 480)
    board:SetViewInfos(people(5), {false, false, false, false, false})
    makeUp(board:GetModelViews())
    board:StartRendering()
end

--- Takes a picture of the whole gallery, without the names that would lie over it. On a narrow screen it is seen from behind the
--- player, over his head.
local function pictureGallery(name)
    local ui, cameras, view = AppFacade.uiManager, AppFacade.cameraManager, Draxen.Game.VirtualCameraDialogue.New()
    local function lookAsBefore()
        cameras:PopVirtualCamera(view, 0, LINEAR, NO_EASING)
        ui:RestoreTopLogo()
    end
    tour.afterwards(function()
        lookAsBefore()
        view:Dispose()
    end)
    ui:HideTopLogo()
    local height = Host.Screen.height / Host.Screen.width
    if height > 0.6 then
        view:UpdateCameraState(Vector3(0, 4, -18.6), Vector3(12, 0, 0), math.deg(2 * math.atan(0.39 * height)), 1)
    else
        view:UpdateCameraState(Vector3(0, 1.4, -13.6), Vector3(0, 0, 0), 45, 1)
    end
    cameras:PushVirtualCamera(view, 0, LINEAR, NO_EASING)
    cameras:ForceProcessVirtualCamera()  -- or the gallery would first be seen from the usual view
    wait(4)
    tour.picture(name)
    lookAsBefore()
    tour.frames(1)  -- or the firework would still be seen from there
end

local function exhibit()
    local gallery = tour.place("Gallery/Gallery.prefab")
    gallery.transform.position = OUT_OF_SIGHT  -- until its pictures are painted
    hangMirror(component(gallery, "Mirror", "Draxen.FittingroomCamera"))
    portrayTrainees(component(gallery, "Trainees", "Draxen.Game.AvatarCapture.AvatarCaptureGuildTalentShow"))
    portrayTeam(component(gallery, "Board", "Draxen.Game.AvatarCapture.AvatarCaptureRunTime"))
    wait(0.5)
    gallery.transform.position = GALLERY
    tour.frames(1)  -- until the mirror has seen who stands before it
    close()  -- the photograph, which has hidden the gallery until now
    tour.say("A mirror and portraits stand on the lawn")
    pictureGallery("exhibition")
    gallery.transform.position = OUT_OF_SIGHT  -- its pictures would shine at night
end

local function launchFirework()
    local label, text = open("Writing"), nil
    label:GetComponent("UIText").text = "Hurray!"
    label:GetComponent("Draxen.GraphicUtility.CustomFireworkHelper"):GetTextTexture(function(made) text = made end, 256, 256, false)
    tour.check(text, "a picture of the text")
    tour.afterwards(function() text:Destroy() end)
    close()
    tour.afterwards(function() clock.setHour(clock.DAY, 0) end)
    clock.setHour(clock.NIGHT, 0)
    local firework = tour.place("Gallery/Firework.prefab").transform
    firework.position = SKY
    Draxen.GraphicUtility.CustomFireworkUtility.SetTextureToGameObject(firework:Find("Text").gameObject, text)
    wait(1)
    tour.picture("firework")
    wait(1)
    firework.gameObject:SetActive(false)  -- it would hang there by day
    clock.setHour(clock.DAY, 0)
end

local function breakTheScreen()
    AppFacade.cameraEffectManager:PlayScreenCrushLoop()
    local function isBroken() return Host.GameObject.Find("Shards") ~= nil end
    tour.await("the crack", isBroken)
    tour.frames(2)
    tour.picture("crack")
    tour.await("the whole screen", function() return not isBroken() end)
end

local function lookThroughGlass()
    AppFacade.qualityManager:OnApplyUIBkgBlur(true)  -- only the highest quality has it
    tour.afterwards(function() AppFacade.qualityManager:OnApplyUIBkgBlur(false) end)
    local panel = open("Frosted")
    local glass, title = panel:GetComponent("Host.UI.Image"), panel.transform:Find("Title").gameObject
    title:SetActive(false)
    tour.await("what lies behind the glass", function() return glass.enabled end)
    title:SetActive(true)
    tour.frames(1)
    tour.picture("glass")
    wait(2)
    close()
end

function chapter.play()
    tour.afterwards(close)
    camera.setView {pitch = 10, yaw = 0}
    wait(0.5)
    tour.say("You are photographed")
    photograph()
    exhibit()
    tour.say("A firework writes in the sky")
    launchFirework()
    tour.say("The screen breaks, and is whole again")
    breakTheScreen()
    tour.say("You look through frosted glass")
    lookThroughGlass()
    return "you saw yourself in pictures, a firework wrote in the sky, and the broken screen is whole again"
end

return chapter
