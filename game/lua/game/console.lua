-- What the developers' console understands. Connect to it by `nc 127.0.0.1 8890`.

local socket = dz.global.socketMgr

local console = {}

local commands = {
    ["log on"] = function() socket.logTrace = true end,
    ["log off"] = function() socket.logTrace = false end,
    ["dump"] = function() socket:SendFullLog() end,
    ["quit"] = function() socket:Enable(false) end,
}

local function describe(...)
    local texts = {}
    for i = 2, select("#", ...) do texts[i - 1] = tostring((select(i, ...))) end
    return table.concat(texts, "\t")
end

--- One of the commands above; anything else is Lua. Returns the values of an expression, or the error, as a text.
function console.run(message)
    local text = message:match("^%Z*"):match("^%s*(.-)%s*$")  -- it comes padded with NULs
    local chunk, problem = commands[text] or loadstring("return " .. text, "=console")
    if not chunk then chunk, problem = loadstring(text, "=console") end
    return chunk and describe(pcall(chunk)) or problem
end

function console.answer(message)
    local reply = console.run(message)
    socket:SendString(reply == "" and ">" or reply .. "\r\n>")
end

return console
