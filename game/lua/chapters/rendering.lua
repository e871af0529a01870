-- Quality, shadows and post-processing.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onEnterSuperRender(isOn)
]])

return chapter
