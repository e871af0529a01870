-- Pictures from servers and from the phone.

local chapter = {title = "Pictures"}

local SITE = "https://web.game.example/"
local PANEL, WIDTH, SIDE = 17104, 960, 540  -- of the picture on the canvas; a code is square

--- Calls `start` with a callback and returns what `keep` makes of that callback's arguments.
local function answerTo(what, start, keep)
    local answer
    start(function(...) answer = keep(...) end)
    return tour.await(what, function() return answer end)
end

local function textOf(result) return result.json or result.errorMessage end

--- Saves a photograph of the screen into the phone's album, and finds it there.
local function findInAlbum()
    local album, photographer = Draxen.AppFacade.picEditManager, Draxen.AppFacade.mobileCameraManager
    local photograph = answerTo("a photograph", function(done) photographer:CaptureScreenDelaySave(done) end,
        function(taken) return taken end)
    tour.afterwards(function() photograph:Destroy() end)
    local saved = answerTo("the album", function(done) album:SaveImageToAlbum(photograph, done) end, tostring)
    tour.checkEqual(saved, "true", "saving into the album")
    local choice = answerTo("the player's choice", function(done) album:OpenImageAlbum(1, done) end,
        function(_, _, list) return list end)
    tour.checkEqual(choice.Count, 1, "the number of picked pictures")
    local picked = album:LoadTextureByPicInfo(choice[0])
    tour.afterwards(function() picked:Destroy() end)
    tour.checkEqual(picked.width, photograph.width, "the picked picture's width")
    return picked
end

--- A panel that stays until the chapter's end. Returns its picture and its caption.
local function hangUp(picture, text)
    local panel = dz.global.ui:open(PANEL, "Photograph")
    tour.afterwards(function() dz.global.ui:close(PANEL) end)
    local image = dz.global.ui:part(panel, "Picture", "Host.UI.RawImage")
    local caption = dz.global.ui:part(panel, "Caption", "Host.UI.Text")
    image.texture, caption.text = picture, text
    image.transform.sizeDelta = Vector2(picture.width, picture.height) * math.min(WIDTH / picture.width, SIDE / picture.height)
    return image, caption
end

local function drawAndScan(image)
    image.transform.sizeDelta = Vector2(SIDE, SIDE)
    local codes, scanned = Draxen.AppFacade.qrCodeManager, nil
    codes:DrawQRCode(image, SITE)
    local code = image.texture
    tour.afterwards(function() code:Destroy() end)
    codes.onScanned = function(text) scanned = text end
    tour.check(codes:ScanTexture(code), "a code is found")
    tour.checkEqual(scanned, SITE, "the code's text")
    tour.picture("code")
    return code
end

--- Lets the scripted network answer from a folder. False on the real network.
local function openSite(picture)
    local folder = Draxen.Utility.PUtil.temporaryCachePath .. "/site/"
    Draxen.AppFacade.textureManager:SaveTextureByPath(folder .. "poster.jpg", picture)
    for name, text in pairs({notice = "The fair opens tonight.", store = "stored"}) do
        local file = assert(io.open(folder .. name, "wb"))
        file:write(text)
        file:close()
    end
    Draxen.CommonInterface.RegisterUrl("FileStoreUrl", SITE .. "store")
    return Host.ScriptedTransport.Serve(SITE, folder)
end

local function useSite(image)
    local http, textures = Draxen.AppFacade.httpManager, Draxen.AppFacade.textureManager
    local notice = answerTo("the notice", function(done) http:SendGetRequest(SITE .. "notice", done, false) end, textOf)
    tour.checkEqual(notice, "The fair opens tonight.", "the notice")
    local receipt = answerTo("the upload", function(done) http:AsyncUploadTextToS3("token", "A song", done) end, textOf)
    tour.checkEqual(receipt, "stored", "the file store's answer")

    local url = SITE .. "poster.jpg"
    local poster = answerTo("the poster", function(done) textures:GetTexture(url, false, done) end,
        function(info) return info end)
    image.texture = poster.texture
    tour.checkEqual(image.texture.width, 540, "the poster's width")
    tour.picture("poster")
    tour.afterwards(function() textures:DestroyTexture(url) end)
end

function chapter.play()
    local image, caption = hangUp(findInAlbum(), "From your album")
    tour.picture("album")
    tour.show("A photograph of the meadow, which your phone has kept")
    caption.text = "Scan it for the fair's notices."
    local code = drawAndScan(image)
    if openSite(code) then useSite(image) end
    return "your phone kept a photograph, and here is a picture code"
end

return chapter
