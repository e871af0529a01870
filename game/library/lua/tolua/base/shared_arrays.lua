-- Arrays that the client reads and writes where they lie.

local API = LuaCSMemory.LuaArrAccessAPI
local new = require("table.new")

--- A table with exactly the slots 1 to `size`, all `fill` (0 by default), and the accessor to give to the client.
--- Every slot must stay filled and none be appended, or the table would move its slots elsewhere.
function share(size, fill)
    if fill == nil then fill = 0 end
    local array = new(size, 1)
    for i = 1, size do array[i] = fill end

    local access = API.CreateLuaShareAccess()
    API.PinFunction(API.AddressOf(array), access)

    -- The client must let go before the memory does. The guard's last act still holds the array.
    local guard = newproxy(true)
    getmetatable(guard).__gc = function()
        access:OnGC()
        array = nil
    end
    array.guard = guard
    return array, access
end

API.Init(true)
do
    local probe, access = share(3)
    probe[1], probe[2], probe[3] = 32167, 9527.5, -2000000
    access:AutoDetectArch()
end
