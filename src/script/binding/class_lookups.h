#pragma once

#include <string_view>

namespace Draxen
{

/// How scripts look up the members of a class: Lua functions over plain tables, so that the virtual machine's compiler sees
/// through them. The chunk answers three of them, for `LuaBinder`.
inline constexpr std::string_view ClassLookups = R"lua(
local tostring, type, error, rawset = tostring, type, error, rawset

local function forObjects(metatable, name, methods, getters, setters)
    function metatable.__index(object, key)
        local method = methods[key]
        if method ~= nil then return method end
        local get = getters[key]
        if get then return get(object) end
        if methods.get_Item and type(key) == "number" then return methods.get_Item(object, key) end
        error(name .. " has no " .. tostring(key) .. " to read", 2)
    end
    function metatable.__newindex(object, key, value)
        local set = setters[key]
        if not set then error(name .. " has no " .. tostring(key) .. " to write", 2) end
        return set(object, value)
    end
end

local function forClass(metatable, name, methods, getters, setters)
    function metatable.__index(class, key)
        local method = methods[key]
        if method ~= nil then return method end
        local get = getters[key]
        if get then return get() end
    end
    function metatable.__newindex(class, key, value)
        local set = setters[key]
        if set then return set(nil, value) end
        rawset(class, key, value)
    end
    function metatable.__call(class, ...)
        return methods.New(...)
    end
end

-- Members whose vectors pass as numbers. `params` has a letter for each parameter, "." for no vector.
local fields = {["2"] = {"x", "y"}, ["3"] = {"x", "y", "z"}, ["4"] = {"x", "y", "z", "w"}, q = {"x", "y", "z", "w"}, c = {"r", "g", "b", "a"}}
local classes = {["2"] = "Vector2", ["3"] = "Vector3", ["4"] = "Vector4", q = "Quaternion", c = "Color"}
local makers = {}

local function refuse(value, expected, place, name, first)
    local subject = first and ("bad argument %d of %s"):format(place - first, name) or name
    error(("%s: %s expected, got %s"):format(subject, expected, type(value)), 3)
end

-- `first` is 1 for methods of an object, which comes before the parameters, 0 for others and false for values to write.
local function withVectors(member, params, result, name, first)
    local maker, parts = makers[params .. result], fields[result]
    if not maker then
        local names, numbers, checks = {}, {}, {}
        for i = 1, #params do
            names[i] = "a" .. i
            local class = classes[params:sub(i, i)]
            if class then
                checks[#checks + 1] = ("if type(a%d) ~= 'table' then refuse(a%d, '%s', %d, name, first) end "):format(i, i, class, i)
            end
            for _, field in ipairs(fields[params:sub(i, i)] or {false}) do
                numbers[#numbers + 1] = field and names[i] .. "." .. field or names[i]
            end
        end
        local call = "member(" .. table.concat(numbers, ", ") .. ")"
        if parts then
            local list, sets = table.concat(parts, ", "), {}
            for i, part in ipairs(parts) do sets[i] = part .. " = " .. part end
            -- An optional result that is absent stays nil.
            call = ("local %s = %s return %s and setmetatable({%s}, class)"):format(list, call, parts[1], table.concat(sets, ", "))
        else
            call = "return " .. call
        end
        local text = "local member, name, first, class, setmetatable, type, refuse = ... return function(" .. table.concat(names, ", ") .. ") "
            .. table.concat(checks) .. call .. " end"
        maker = assert(loadstring(text, "=member"))
        makers[params .. result] = maker
    end
    return maker(member, name, first, parts and _G[classes[result]], setmetatable, type, refuse)
end

return forObjects, forClass, withVectors
)lua";

}
