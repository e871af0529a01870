-- The phone, accounts, servers and cloud games.

local account = require "game.account"

local chapter = {title = "The phone"}

local SHARE_WITH_FRIEND = 101

local function describePhone()
    local phone = Draxen.SDK.SdkDeviceInfo
    local address = tour.awaitCall("dz.cmd.onGetAddress", phone.GetAddressAsync).address
    tour.checkEqual(phone.GetAddress().ipv4, address.ipv4, "the phone's address")
    local brightness = DeviceInfo.GetBrightness()
    DeviceInfo.SetBrightness(255)
    tour.checkEqual(DeviceInfo.GetBrightness(), brightness, "the system's brightness, which the game's window leaves alone")
    Draxen.AppFacade.vibrateManager:playOneShot(200, 255)
    return ("%s with %d cores and %s"):format(phone.OSName(), phone.AndroidProcessorCount(), phone.Network())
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

    local permission = tour.awaitCall("dz.cmd.onLbsAuthorizationStatus", function()
        Draxen.AppFacade.locationManager:CheckLbsAuthorization()
    end)
    tour.check(permission.isAllowed, "the player allows the location")

    tour.awaitCall("dz.cmd.onSdkLogoutDone", function() kit:Logout() end)
    tour.checkEqual(tour.awaitCall("dz.cmd.OnLoginDone", function() kit:TryLogin() end).code, 0, "the second login's result")
    return ("you are %s on the server %s, and play on %s"):format(account.role, account.server.serverName, describePhone())
end

return chapter
