-- What the client asks the game.

clientUtils = {}

--- Who closes the window has decided already.
function clientUtils.confirmAppQuit()
    Draxen.Utility.PUtil.QuitGame()
end

--- The interface's texts in the player's language, by the text that stands in the template.
function clientUtils.getPrefabLanguageData()
    return require_ex("data.texts." .. Draxen.AppFacade.localeManager:GetCurLocaleName(), true) or {}
end

--- For reports of crashes.
function clientUtils.getDumpExtrInfo()
    local scene = require "game.scene"
    return ("scene %d, %d characters"):format(scene.id, #dz.entities)
end

-- ---- looks

--- What the player wears. Slots may be free.
function clientUtils.getcurrentAppearanceId()
    local ids = {}
    for _, id in pairs(dz.me and dz.me.currentAppearanceId or {}) do ids[#ids + 1] = id end
    return table.concat(ids, " ")
end

clientUtils.checkEnableSoftCloth = always(true)

-- Effects by name or number: each answers the effect's parts as a list of `EffectItemInfo`. This game's characters wear none.

function clientUtils.getAppearanceEffectInfo(effect, appearance, isBody, lodKind)
    return {}
end

function clientUtils.getWeaponEffectInfo(effect, slot, lodKind, entityId)
    return {}
end

function clientUtils.getAnimEffectInfo(effect, model, lodKind)
    return {}
end

--- The field of view in degrees by the camera's distance.
function clientUtils.getFOVCurve()
    return {[4] = 45, [10] = 50, [20] = 55}
end

-- ---- the device

--- The cut-outs of screens that the phone itself doesn't report, by device model: width and height in pixels.
local notches = {}

function clientUtils.getDeviceIsNotch(deviceModel)
    return notches[deviceModel] ~= nil
end

function clientUtils.getDeviceNotchSize(deviceModel)
    return notches[deviceModel] or Vector2()
end

clientUtils.checkIsCloudGame = always(false)
clientUtils.checkIsCloudGameWithPCState = always(false)

-- ---- sound: all of it comes with the game

clientUtils.getFmodPatchInfo = always({strBanks = {}})
clientUtils.checkEnableRemoteSound = always(false)
clientUtils.checkEnableRemoteBank = always(false)
clientUtils.getRemoteSoundUrl = always("")
clientUtils.getRemoteBankUrl = always("")
clientUtils.getRemoteSoundConfig = always({
    banks = {}, extPackBanks = {}, events = {}, persistentList = {}, persistentPattern = {},
    delOldFilePerFrame = 1,
    resTimeLimit = 3,  -- days
})

noteCalls(clientUtils, "clientUtils.", [[
    onRecordFinishedCallBack(name, info)
    onUploadFinishedCallBack(name, info)
    onTranslateFinishedCallBack(name, info)
    onDownloadFinishedCallBack(name, info)
    onPlayFinishedCallBack(name, info)
    onStartInstallResult(kind, code)
    onDynamicPatchListRefreshed(isDone)
    onDynamicPatchDownloadFail(bundle)
    onDynamicPatchDownloadFinished(url, path, md5)
    onDynamicPatchDownloadFailByFilePath(path)
    chargeOrderFailed()
    onQuillonServer(text)
]])

return clientUtils
