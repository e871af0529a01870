-- Pictures from servers and from the phone.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onStartCompressTexture()
    getNewWelfareImage(info)
    onDenyPhotoPermission()
    onSelectEmptyNativeImage()
]])

return chapter
