-- Lua values as JSON text, and back.

local json = {}

local escapes = {['"'] = '\\"', ["\\"] = "\\\\", ["\n"] = "\\n", ["\r"] = "\\r", ["\t"] = "\\t"}

--- Ids are written in full. JSON has no infinity and no NaN.
local function digits(number)
    if number - number ~= 0 then return "null" end
    return (number % 1 == 0 and "%.17g" or "%.14g"):format(number)
end

local function quoted(text)
    return '"' .. text:gsub('[%c"\\]', function(c) return escapes[c] or ("\\u%04x"):format(c:byte()) end) .. '"'
end

--- A table with a first element is a list, and so is an empty one. The members of others come in the order of their names.
function json.encode(value)
    if type(value) == "string" then return quoted(value) end
    if type(value) == "number" then return digits(value) end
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

-- ---- reading. Each function gets the text and where to begin, and returns a value and where that ends.

local read
local unescaped = {b = "\b", f = "\f", n = "\n", r = "\r", t = "\t"}  -- the others stand for themselves

local function fail(text, at) error(("no JSON from letter %d on: %s"):format(at, text:sub(at, at + 20)), 0) end

local function utf8(code)
    if code < 0x80 then return string.char(code) end
    local bytes, room = "", 64
    repeat
        bytes = string.char(0x80 + code % 64) .. bytes
        code, room = math.floor(code / 64), room / 2
    until code < room
    return string.char(0x100 - 2 * room + code) .. bytes
end

--- Behind "\u". What lies beyond 16 bits comes as two.
local function readCode(text, at)
    local high = tonumber(text:match("^%x%x%x%x", at) or fail(text, at), 16)
    local low = high >= 0xD800 and high < 0xDC00 and text:match("^\\u([dD][c-fC-F]%x%x)", at + 4)
    if not low then return utf8(high), at + 4 end
    return utf8(0x10000 + (high - 0xD800) * 0x400 + tonumber(low, 16) - 0xDC00), at + 10
end

--- Behind the opening quote.
local function readText(text, at)
    local parts = {}
    while true do
        local plain, mark, after = text:match('^([^"\\]*)(["\\])()', at)
        parts[#parts + 1] = plain or fail(text, at)
        if mark == '"' then return table.concat(parts), after end
        local letter = text:sub(after, after)
        if letter == "u" then
            parts[#parts + 1], at = readCode(text, after + 1)
        else
            parts[#parts + 1], at = unescaped[letter] or letter, after + 1
        end
    end
end

--- Behind the opening bracket.
local function readTable(text, at, isList)
    local values, count, last = {}, 0, isList and "]" or "}"
    local after = text:match("^%s*%" .. last .. "()", at)
    while not after do
        count = count + 1
        local key = count
        if not isList then
            key, at = readText(text, text:match('^%s*"()', at) or fail(text, at))
            at = text:match("^%s*:()", at) or fail(text, at)
        end
        values[key], at = read(text, at)
        after = text:match("^%s*%" .. last .. "()", at)
        at = after or text:match("^%s*,()", at) or fail(text, at)
    end
    return values, after
end

local words = {["true"] = true, ["false"] = false}

function read(text, at)
    local start = text:find("%S", at) or fail(text, at)
    local mark = text:sub(start, start)
    if mark == '"' then return readText(text, start + 1) end
    if mark == "{" or mark == "[" then return readTable(text, start + 1, mark == "[") end
    local word, after = text:match("^(%l+)()", start)
    if word == "null" or words[word or ""] ~= nil then return words[word], after end
    word, after = text:match("^(%-?%d[%d.eE+-]*)()", start)
    return tonumber(word or "") or fail(text, start), after
end

--- What is null is missing. A text that isn't JSON is an error.
function json.decode(text)
    local value, after = read(text, 1)
    if text:find("%S", after) then fail(text, after) end
    return value
end

return json
