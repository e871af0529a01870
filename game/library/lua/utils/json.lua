-- Lua values as JSON text.

local json = {}

local escapes = {['"'] = '\\"', ["\\"] = "\\\\", ["\n"] = "\\n", ["\r"] = "\\r", ["\t"] = "\\t"}

local function quoted(text)
    return '"' .. text:gsub('[%c"\\]', function(c) return escapes[c] or ("\\u%04x"):format(c:byte()) end) .. '"'
end

--- A table with a first element is a list, and so is an empty one. The members of others come in the order of their names.
function json.encode(value)
    if type(value) == "string" then return quoted(value) end
    if type(value) == "number" then return ("%.14g"):format(value) end
    if type(value) ~= "table" then return value == nil and "null" or tostring(value) end

    local parts = {}
    if value[1] ~= nil or next(value) == nil then
        for i, item in ipairs(value) do parts[i] = json.encode(item) end
        return "[" .. table.concat(parts, ",") .. "]"
    end
    for name, item in pairs(value) do parts[#parts + 1] = quoted(tostring(name)) .. ":" .. json.encode(item) end
    table.sort(parts)
    return "{" .. table.concat(parts, ",") .. "}"
end

return json
