#pragma once

#include <string_view>

namespace Draxen
{

/// Has functions that assign to an upvalue interpreted, because older releases of LuaJIT compile the assignment wrongly. Code
/// that was compiled while the upvalue's variable was on the stack of another coroutine has no write barrier, and still runs
/// after that coroutine has ended. The garbage collector then frees the assigned value and crashes in a later cycle. The test
/// `LuaStateTest.AssignedUpvaluesOutliveTheirCoroutine` fails where this happens.
inline constexpr std::string_view InterpretUpvalueStores = R"lua(
local soundRelease = 1737090214  -- or earlier: no release between the betas and this one was tried
local release = tonumber(jit.version:match "^LuaJIT 2%.1%.(%d+)$") or 0
if release >= soundRelease or not jit.status() then return end

local util, band = require "jit.util", bit.band
local function operation(code, place) return band(util.funcbc(code, place), 255) end

local upvalue
local assignValue = operation(function(value) upvalue = value end, 1)
local assignText = operation(function() upvalue = "" end, 1)

-- Called for each function in a script that is loaded as text, before the function first runs.
jit.attach(function(code)
    for place = 1, util.funcinfo(code).bytecodes - 1 do
        local found = operation(code, place)
        if found == assignValue or found == assignText then return jit.off(code) end
    end
end, "bc")
)lua";

}
