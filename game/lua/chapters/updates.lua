-- Updates and packs.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onFuncResMissing(kind)
    versionForceUpdate(result, goesOn)
    versionRecheck(result, goesOn)
    nextVersionCheck(result)
    getPackageDownloadUrl(url, shopUrl)
    onFileIndexLoad()
]])

return chapter
