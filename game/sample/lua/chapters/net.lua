-- Pictures from servers and from the phone.

local chapter = {title = "Pictures"}

local SITE = "https://web.game.example/"
local PANEL = 17104

--- Calls `start` with a callback and returns what `keep` makes of that callback's arguments.
local function answerTo(what, start, keep)
    local answer
    start(function(...) answer = keep(...) end)
    return tour.await(what, function() return answer end)
end

local function textOf(result) return result.json or result.errorMessage end

--- A picture in a panel, which stays until the chapter's end.
local function newImage()
    local panel = dz.global.ui:open(PANEL, "Photograph")
    tour.afterwards(function() dz.global.ui:close(PANEL) end)
    dz.global.ui:part(panel, "Caption", "Host.UI.Text").text = "Scan it for the fair's notices."
    local picture = dz.global.ui:part(panel, "Picture", "Host.UI.RawImage")
    picture.transform.sizeDelta = Vector2(540, 540)
    return picture
end

local function drawAndScan(image)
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

local function pickFromAlbum(picture)
    local album = Draxen.AppFacade.picEditManager
    local saved = answerTo("the album", function(done) album:SaveImageToAlbum(picture, done) end, tostring)
    tour.checkEqual(saved, "true", "saving into the album")
    local choice = answerTo("the player's choice", function(done) album:OpenImageAlbum(1, done) end,
        function(_, _, list) return list end)
    tour.checkEqual(choice.Count, 1, "the number of picked pictures")
    local picked = album:LoadTextureByPicInfo(choice[0])
    tour.checkEqual(picked.width, picture.width, "the picked picture's width")
    picked:Destroy()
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
    local image = newImage()
    local code = drawAndScan(image)
    pickFromAlbum(code)
    if openSite(code) then useSite(image) end
    return "you drew a picture code, and found it again in your album"
end

return chapter
