-- The developers' consoles.

local chapter = {}

noteCalls(dz.cmd, "dz.cmd.", [[
    onSocketConnected()
    onSocketData(text)
    onRecvProtocol(name, parameters)
]])

return chapter
