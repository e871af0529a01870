-- What the developers' console understands. Connect to it by `nc 127.0.0.1 8890`.

local socket = dz.global.socketMgr

local console = {}

local commands = {
    ["log on"] = function() socket.logTrace = true end,
    ["log off"] = function() socket.logTrace = false end,
    ["dump"] = function() socket:SendFullLog() end,
    ["quit"] = function() socket:Enable(false) end,
}

--- The names of an object's or a class's methods and readable values. They are in upvalues of src/script/binding/class_lookups.h.
local function members(thing)
    local _ = type(thing) == "table" and thing.New  -- a class is filled at its first use
    local index = getmetatable(thing).__index
    local names = {}
    for i = 1, 2 do
        local _, byName = debug.getupvalue(index, i)
        for name in pairs(byName) do names[#names + 1] = name end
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
    setfenv(chunk, setmetatable({print = print, members = members}, {__index = _G, __newindex = _G}))
    local result = join(select(2, pcall(chunk)))
    if result ~= "" then lines[#lines + 1] = result end
    return table.concat(lines, "\n")
end

function console.answer(message)
    local reply = console.run(message)
    socket:SendString(reply == "" and ">" or reply .. "\r\n>")
end

return console
