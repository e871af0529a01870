-- What the developers' console understands. Connect to it by `nc 127.0.0.1 8890`.

local controls = require "game.controls"
local socket, ui = dz.global.socketMgr, dz.global.ui

local console = {}

local ROOM = 760  -- units: as little as the camera tool needs across

--- On an upright screen it is as large as there is room across.
local function fit(tool)
    local screen = tool.parent.rect
    local zoom = screen.w > screen.z and screen.z / ROOM or 1
    local margin = (1 - 1 / zoom) / 2
    tool.localScale = Vector3(zoom, zoom, 1)
    tool.anchorMin, tool.anchorMax = Vector2(margin, margin), Vector2(1 - margin, 1 - margin)
end

--- Its own stick and pad serve while it shows the player's view.
local function openCameraTool()
    local tool = ui:open(ui.CAMERA_TOOL, "CameraTool").transform
    tool:Find("Content/handheld/Text").gameObject:GetComponent("Host.UI.UIText").text = "开启手持"  -- until it is pressed
    controls.connect(tool:Find("touchPanel").gameObject)
    ui.keepFitting(tool, fit)
    tool:Find("Content/Close").gameObject:GetComponent("Host.UI.UIButton").actionClick = function() ui:close(ui.CAMERA_TOOL) end
end

local commands = {
    ["camera"] = openCameraTool,
    ["log on"] = function() socket.logTrace = true end,
    ["log off"] = function() socket.logTrace = false end,
    ["dump"] = function() socket:SendFullLog() end,
    ["quit"] = function()  -- hangs up, and listens for the next one
        socket:Enable(false)
        socket:Enable(true)
    end,
}

--- What src/script/binding/class_lookups.h keeps for a class of the client's, by the name of the variable there.
local function kept(lookup, variable)
    local i = 1
    while type(lookup) == "function" do
        local name, value = debug.getupvalue(lookup, i)
        if not name or name == variable then return value end
        i = i + 1
    end
end

--- For a class or an object of the client's: its methods and values, and what can only be written, such as callbacks.
local function clientMembers(metatable, names)
    local methods, getters = kept(metatable.__index, "methods"), kept(metatable.__index, "getters")
    if not methods then return false end
    for _, members in ipairs {methods, getters} do
        for name in pairs(members) do names[#names + 1] = name end
    end
    for name in pairs(kept(metatable.__newindex, "setters")) do
        if not getters[name] then names[#names + 1] = name .. " (only to write)" end
    end
    return true
end

--- The names in a table or an object, one on each line.
local function members(thing)
    local _ = type(thing) == "table" and thing.New  -- a class of the client's is filled at its first use
    local names, metatable = {}, getmetatable(thing)
    if not (metatable and clientMembers(metatable, names)) then
        local part = thing
        while type(part) == "table" do  -- the object, its class, and the classes above
            for name in pairs(part) do names[#names + 1] = tostring(name) end
            metatable = getmetatable(part)
            part = metatable and (part == thing and metatable or metatable.__index)
        end
    end
    table.sort(names)
    return table.concat(names, "\n")
end

local function join(...)
    local texts = {}
    for i = 1, select("#", ...) do texts[i] = tostring((select(i, ...))) end
    return table.concat(texts, "\t")
end

--- One of the commands above; anything else is Lua, which may also call `members`. Returns as a text what it prints, and then
--- the values of an expression, or the error.
function console.run(message)
    local text = message:match("^%Z*"):match("^%s*(.-)%s*$")  -- it comes padded with NULs
    if commands[text] then return commands[text]() or "" end
    local chunk = loadstring("return " .. text, "=console")
    local problem
    if not chunk then chunk, problem = loadstring(text, "=console") end
    if not chunk then return problem end

    local lines = {}
    local function print(...) lines[#lines + 1] = join(...) end
    local environment = setmetatable({print = print, members = members}, {__index = _G, __newindex = _G})
    setfenv(chunk, environment)
    local result = join(select(2, pcall(chunk)))
    environment.print = nil  -- what its callbacks print later goes to the log
    if result ~= "" then lines[#lines + 1] = result end
    return table.concat(lines, "\n")
end

function console.answer(message)
    local reply = console.run(message)
    socket:SendString(reply == "" and ">" or reply .. "\r\n>")
end

-- How the recorder of state conflicts, which a desktop tool sends through the console, shows the player a notice.
facade, messageName, noticeDef = {}, {SHOW_NOTICE = "showNotice"}, {STATE_CONFLICT = 1}
noteCalls(facade, "facade:", "SendMessageCommand(message, arguments)")

return console
