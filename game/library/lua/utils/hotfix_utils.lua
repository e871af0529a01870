-- Single files that were mended between two versions. This game mends none.

hotfixUtils = {}

hotfixUtils.getHotfixResMd5 = always("")  -- by bundle

noteCalls(hotfixUtils, "hotfixUtils.", [[
    clearHotfixDownloadRecord(name)
    clearAllHotfixRes()
]])

return hotfixUtils
