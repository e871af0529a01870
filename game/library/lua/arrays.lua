-- Arrays that the client and the scripts read and write in place. The client keeps an accessor to each.
-- These two serve everyone; a subject adds its own in its module's `open`.

local arrays = {}

function arrays.open()
    local access
    arrays.messages, access = share(32)
    Draxen.AppFacade.luaManager:SetMsgBufferAccess(access)

    arrays.common, access = share(256)  -- tables of any kind, read within the next call
    Draxen.Utility.PUtil.SetCommonArrAccess(access)
end

--- A new shared array with these values, and its accessor. The client can read it for as long as the array is kept.
function arrays.of(values)
    local slots, access = share(#values)
    for i, value in ipairs(values) do slots[i] = value end
    return slots, access
end

--- The accessor of such an array, for a call that reads it at once. It is kept until the next one is lent.
function arrays.lend(values)
    local access
    arrays.lent, access = arrays.of(values)
    return access
end

--- Hands over values for a sound's parameters, by their names. Returns how many, for the call that plays it.
function arrays.lendParameters(parameters)
    local names, values = {}, {}
    for name, value in pairs(parameters) do names[#names + 1], values[#values + 1] = name, value end
    local nameAccess, valueAccess
    arrays.parameterNames, nameAccess = arrays.of(names)
    arrays.parameterValues, valueAccess = arrays.of(values)
    Draxen.AppFacade.audioManager:RegAudioParamAccess(nameAccess, valueAccess)
    return #names
end

return arrays
