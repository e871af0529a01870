-- The phone, accounts, servers and cloud games.

local account = require "game.account"

local chapter = {title = "The phone"}

local SHARE_WITH_FRIEND = 101
local PANEL = 17104

--- The code stays in sight until the chapter's end.
local function showCode(text)
    local panel = dz.global.ui:open(PANEL, "Photograph")
    local picture = panel.transform:Find("Picture").gameObject:GetComponent("Host.UI.RawImage")
    picture.transform.sizeDelta = Vector2(540, 540)
    Draxen.AppFacade.qrCodeManager:DrawQRCode(picture, text)
    local code = picture.texture
    tour.afterwards(function()
        dz.global.ui:close(PANEL)
        code:Destroy()
    end)
    panel.transform:Find("Caption").gameObject:GetComponent("Host.UI.Text").text = "Scan it, and come along!"
    tour.picture("code")
end

local function describePhone()
    local phone = Draxen.SDK.SdkDeviceInfo
    local address = tour.awaitCall("dz.cmd.onGetAddress", phone.GetAddressAsync).address
    tour.checkEqual(phone.GetAddress().ipv4, address.ipv4, "the phone's address")
    local brightness = DeviceInfo.GetBrightness()
    DeviceInfo.SetBrightness(255)
    tour.checkEqual(DeviceInfo.GetBrightness(), brightness, "the system's brightness, which the game's window leaves alone")
    Draxen.AppFacade.vibrateManager:playOneShot(200, 255)
    tour.checkEqual(phone.OSName(), "Android", "the phone's system")
    return ("A device with %d cores, online by %s"):format(phone.AndroidProcessorCount(), phone.Network())
end

function chapter.play()
    local kit = Draxen.AppFacade.hubSdkManager
    tour.checkEqual(account.name, "headless@ad.kerrow.game.example", "the account")
    tour.checkEqual(account.server.serverName, "Meadow", "the first server, as the other is in maintenance")
    tour.checkEqual(kit:GetPropStr("USERINFO_NAME"), account.role, "the role that the kit knows")

    local code = tour.awaitCall("dz.cmd.onCreateQRCodeDone", function() kit:CreateQRCode(account.name, 200, 200) end)
    tour.checkEqual(code.code, 0, "the result of drawing a QR code")
    tour.awaitCall("dz.cmd.onShareSuccess", function()
        kit:LinkShare(SHARE_WITH_FRIEND, "https://game.example", "Come along", account.role, code.path, false)
    end)

    showCode("https://game.example")

    local permission = tour.awaitCall("dz.cmd.onLbsAuthorizationStatus", function()
        Draxen.AppFacade.locationManager:CheckLbsAuthorization()
    end)
    tour.check(permission.isAllowed, "the player allows the location")

    tour.awaitCall("dz.cmd.onSdkLogoutDone", function() kit:Logout() end)
    tour.checkEqual(tour.awaitCall("dz.cmd.OnLoginDone", function() kit:TryLogin() end).code, 0, "the second login's result")
    tour.show(describePhone())
    return "here is the code by which your friends find you"
end

return chapter
